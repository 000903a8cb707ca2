/*
 * Answers questions about the build and the language, and logs instances that are about to be
 * doubled. Apart from describe, each method runs its replacement if one is set, and its own code
 * otherwise.
 */
#include "core/utilities.h"

#include "core/logger.h"

namespace kvrn {

std::string Utilities::GetPackageChannel() {
  if (auto& fix = hotfix<&Utilities::GetPackageChannel>) return fix();
  return "UseEvtq";
}

bool Utilities::IsEvtq() {
  if (auto& fix = hotfix<&Utilities::IsEvtq>) return fix();
  // Asks through the method, so a replaced GetPackageChannel changes this answer too.
  return GetPackageChannel() == "UseEvtq";
}

bool Utilities::IsDevelopment() {
  if (auto& fix = hotfix<&Utilities::IsDevelopment>) return fix();
  return false;
}

void Utilities::CheckMultipleInst(Object* instance) {
  if (auto& fix = hotfix<&Utilities::CheckMultipleInst>) return fix(instance);
  // Null is the normal case: no earlier instance is there. One that is gets logged and is
  // otherwise left alone.
  if (!instance) return;
  D::LogErrorFormat("Multiple Instance {0} type: {1} found, Please Check", instance->name(),
                    instance->classInfo().fullName());
}

std::string Utilities::GetSystemLanguage() {
  if (auto& fix = hotfix<&Utilities::GetSystemLanguage>) return fix();
  return "EN";
}

void Utilities::describe(Class<Utilities>& c) {
  c.name("Utilities");
  c.method<&Utilities::GetPackageChannel>("GetPackageChannel");
  c.method<&Utilities::IsEvtq>("IsEvtq");
  c.method<&Utilities::IsDevelopment>("IsDevelopment");
  c.method<&Utilities::CheckMultipleInst>("CheckMultipleInst");
  c.method<&Utilities::GetSystemLanguage>("GetSystemLanguage");
}

}  // namespace kvrn
