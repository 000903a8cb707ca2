// The game's tables of numbers and texts, from one binary file. All numbers in it are
// little-endian, all offsets count from its start. Nothing in it is trusted.
#pragma once

#include <optional>
#include <unordered_map>

#include "engine/base/bytes.h"
#include "engine/object/description.h"

namespace kvrn {

using namespace engine;

class DesignDataFile {
 public:
  DesignDataFile() = default;
  explicit DesignDataFile(Bytes bytes) : bytes_(std::move(bytes)) {}

  // None and 0 when they reach beyond the file.
  std::optional<int32_t> integer(int64_t offset) const;
  double number(int64_t offset) const;
  // None when it reaches beyond the file, or is longer than 4 MiB.
  std::optional<std::string> text(int64_t offset, int64_t length) const;

  // Texts are scrambled by their place in the file; doing it twice brings them back.
  static void scramble(std::span<char> text, int64_t offset);

 private:
  bool contains(int64_t offset, int64_t length) const;

  Bytes bytes_;
};

// The file: 20 bytes of which nothing is needed, the number of tables N, for each of them (id,
// rows, 0), a 0, and for the tables 1 to N their rows as (key, offset). A row is its size and its
// cells; a cell is a double or the offset of a text, which is its length and its bytes.
class CBinDesignDataLoaderV2 final : public Object {
 public:
  static void describe(Class<CBinDesignDataLoaderV2>& c);
  static CBinDesignDataLoaderV2* Instance();

  // For the scripts of games that ship the file. Without it, every table is unknown.
  void Init();
  // Throws when the tables' numbers aren't 1 to N.
  void load(Bytes file);

  // A cell by its place in the row. What can't be read is logged, and is 0 or no text.
  double ReadDataNumber(int32_t tableId, int32_t keyId, int32_t offset) const;
  std::optional<std::string> ReadDataString(int32_t tableId, int32_t keyId, int32_t offset) const;

  // None when the content lacks the file.
  static std::optional<Bytes> GetDesignDataBytes();

 private:
  // The place of a cell of that size.
  std::optional<int64_t> cell(int32_t tableId, int32_t keyId, int32_t offset, int size) const;

  DesignDataFile file_;
  std::unordered_map<int32_t, std::unordered_map<int32_t, int32_t>> rows_;
};

// An older form of the same file: the number of rows C, for each of them (name, offset), a 0, the
// offset T of the texts. There, their number M and the M + 1 offsets between which they lie. The
// name of a row is the text "table@key".
class CBinDesignDataLoader final : public Object {
 public:
  static void describe(Class<CBinDesignDataLoader>& c);
  static CBinDesignDataLoader* GetInstance();

  void Init();
  void load(Bytes file);

  // The cell's type is 0 for numbers and 1 for texts. A row that is missing isn't logged.
  double ReadDataNumber(const std::string& table, int64_t key, int32_t offset, int32_t type) const;
  std::optional<std::string> ReadDataString(const std::string& table, int64_t key, int32_t offset,
                                            int32_t type) const;

 private:
  std::optional<int64_t> row(const std::string& table, int64_t key) const;
  std::optional<std::string> text(int32_t id) const;

  DesignDataFile file_;
  std::unordered_map<std::string, std::unordered_map<int64_t, int32_t>> rows_;
  int32_t texts_ = 0;  // the offset of their table
  int32_t textCount_ = 0;
};

}  // namespace kvrn
