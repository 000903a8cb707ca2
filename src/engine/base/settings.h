// The device's store of small values by name, kept between starts. No place for secrets.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>

namespace engine {

class Settings {
 public:
  // Reads the file when there is one. A damaged one is logged, put aside and counts as empty. One
  // that can't be opened now is tried again at every call, and isn't written before it was read.
  // Without a path the values live in memory only. `access` is that of a new file.
  explicit Settings(std::string path, int access = 0666);

  bool has(const std::string& key);
  // The default also stands for a value of the other kind.
  std::string getText(const std::string& key, const std::string& otherwise = "");
  int32_t getInt(const std::string& key, int32_t otherwise = 0);
  void set(const std::string& key, const std::string& value);
  void set(const std::string& key, int32_t value);
  void remove(const std::string& key);

  // Writes the file; a failure is logged.
  void save();
  // The same when something has changed since the last save. The frame ends with it.
  void saveIfChanged();

 private:
  // Nothing stands for what was removed before the file could be read.
  using Values = std::map<std::string, std::variant<std::monostate, int32_t, std::string>>;

  // False while the file can't be opened.
  bool read();

  std::string path_;
  int access_;
  Values values_;
  bool isRead_ = false, failureTold_ = false;
  bool changed_ = false;
};

// The application's store, "settings.json" in the persistent data folder; read at its first use.
Settings& settings();

}  // namespace engine
