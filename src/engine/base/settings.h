// The device's store of small values by name, kept between starts. No place for secrets.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>

namespace engine {

class Settings {
 public:
  // Reads the file when there is one. A damaged one is logged, put aside and counts as empty.
  // Without a path the values live in memory only.
  explicit Settings(std::string path);

  bool has(const std::string& key) const { return values_.count(key) > 0; }
  // The default also stands for a value of the other kind.
  std::string getText(const std::string& key, const std::string& otherwise = "") const;
  int32_t getInt(const std::string& key, int32_t otherwise = 0) const;
  void set(const std::string& key, const std::string& value);
  void set(const std::string& key, int32_t value);
  void remove(const std::string& key);

  // Writes the file; a failure is logged.
  void save();
  // The same when something has changed since the last save. The frame ends with it.
  void saveIfChanged();

 private:
  std::string path_;
  std::map<std::string, std::variant<int32_t, std::string>> values_;
  bool changed_ = false;
};

// The application's store, "settings.json" in the persistent data folder; read at its first use.
Settings& settings();

}  // namespace engine
