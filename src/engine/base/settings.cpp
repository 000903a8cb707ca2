/*
 * Keeps named texts and numbers in a map and mirrors them in a JSON file. Getters, remove() and
 * save() first go through read(), which loads the file once and tries again on later calls while
 * it can't be opened. set() touches the map alone, so a value may be set before the file was read
 * and then wins over the stored one. Changes raise a flag, which saveIfChanged() turns into a
 * write of the whole map.
 */
#include "engine/base/settings.h"

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/json.h"
#include "engine/base/log.h"

namespace engine {

Settings::Settings(std::string path, int access) : path_(std::move(path)), access_(access) {
  read();
}

bool Settings::read() {
  if (isRead_) return true;
  std::string text;
  bool isThere = fileExists(path_);
  try {
    if (isThere) text = readText(path_);
  } catch (const FileError& error) {
    // Logged once, although later calls keep trying to read.
    if (!std::exchange(failureTold_, true)) log::error(error.what());
    return false;
  }
  isRead_ = true;
  try {
    // Filled apart from values_, so that an exception halfway lets nothing of a damaged file in.
    Values stored;
    const Json json = isThere ? parseOwnJson(text) : Json::object();
    for (auto& [key, value] : json.items()) {
      if (value.is_string()) {
        stored[key] = jsonGet<std::string>(json, key);
      } else {
        stored[key] = jsonGet<int32_t>(json, key);
      }
    }
    values_.merge(stored);  // what was set meanwhile stays
  } catch (const std::exception& error) {
    log::error("the settings are damaged and start empty: " + path_ + ": " + error.what());
    guarded({}, [&] { moveFile(path_, path_ + ".damaged"); });
  }
  // The empty entries from remove() have kept their stored values out of the merge and can go now.
  std::erase_if(values_, [](auto& entry) { return entry.second.index() == 0; });
  return true;
}

bool Settings::has(const std::string& key) {
  read();
  auto found = values_.find(key);
  return found != values_.end() && found->second.index() != 0;
}

std::string Settings::getText(const std::string& key, const std::string& otherwise) {
  read();
  auto found = values_.find(key);
  auto* text = found == values_.end() ? nullptr : std::get_if<std::string>(&found->second);
  return text ? *text : otherwise;
}

int32_t Settings::getInt(const std::string& key, int32_t otherwise) {
  read();
  auto found = values_.find(key);
  auto* number = found == values_.end() ? nullptr : std::get_if<int32_t>(&found->second);
  return number ? *number : otherwise;
}

void Settings::set(const std::string& key, const std::string& value) {
  values_[key] = value;
  changed_ = true;
}

void Settings::set(const std::string& key, int32_t value) {
  values_[key] = value;
  changed_ = true;
}

void Settings::remove(const std::string& key) {
  if (read()) {
    changed_ |= values_.erase(key) > 0;
  } else {
    // The file may still hold this key; the empty entry stops the later merge from bringing it
    // back.
    values_[key] = {};
    changed_ = true;
  }
}

void Settings::save() {
  // Writing now would replace stored values that were never loaded. changed_ stays set, so
  // saveIfChanged() tries again.
  if (!read()) return;
  // Also after a failure: the next change or the next save tries again, not every frame.
  changed_ = false;
  if (path_.empty()) return;
  Json json = Json::object();
  for (auto& [key, value] : values_) {
    if (auto* number = std::get_if<int32_t>(&value)) json[key] = *number;
    if (auto* text = std::get_if<std::string>(&value)) json[key] = *text;
  }
  guarded({}, [&] { replaceFile(path_, jsonText(json, 2), access_); });
}

void Settings::saveIfChanged() {
  if (changed_) save();
}

Settings& settings() {
  static Settings store(folders.persistentData.empty() ? ""
                                                       : folders.persistentData + "/settings.json");
  return store;
}

}  // namespace engine
