#include "engine/base/settings.h"

#include "engine/base/files.h"
#include "engine/base/folders.h"
#include "engine/base/json.h"
#include "engine/base/log.h"

namespace engine {

Settings::Settings(std::string path) : path_(std::move(path)) {
  if (!fileExists(path_)) return;
  try {
    Json values = parseJson(readText(path_));
    for (auto& [key, value] : values.items()) {
      if (value.is_string()) {
        values_[key] = jsonGet<std::string>(values, key);
      } else {
        values_[key] = jsonGet<int32_t>(values, key);
      }
    }
  } catch (const std::exception& error) {
    values_.clear();
    log::error("the settings are damaged and start empty: " + std::string(error.what()));
    guarded({}, [&] { moveFile(path_, path_ + ".damaged"); });
  }
}

std::string Settings::getText(const std::string& key, const std::string& otherwise) const {
  auto found = values_.find(key);
  auto* text = found == values_.end() ? nullptr : std::get_if<std::string>(&found->second);
  return text ? *text : otherwise;
}

int32_t Settings::getInt(const std::string& key, int32_t otherwise) const {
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

void Settings::remove(const std::string& key) { changed_ |= values_.erase(key) > 0; }

void Settings::save() {
  // Also after a failure: the next change or the next save tries again, not every frame.
  changed_ = false;
  if (path_.empty()) return;
  Json::object_t values;
  for (auto& [key, value] : values_) {
    std::visit([&](auto& plain) { values.emplace_back(key, plain); }, value);
  }
  guarded({}, [&] { replaceFile(path_, jsonText(std::move(values), 2)); });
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
