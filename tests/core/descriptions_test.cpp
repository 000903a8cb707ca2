// Casts, searches and scripts trust the descriptions: each must name the classes that its own one
// derives from. Nobody has to list a class here.
#include <cxxabi.h>
#include <gtest/gtest.h>

#include <set>
#include <typeindex>

#include "engine/object/description.h"

namespace engine {
namespace {

using Names = std::set<std::string_view>;

// The nearest described classes above a C++ class.
void addBases(const std::type_info& type, Names& names) {
  static const auto described = [] {
    std::map<std::type_index, std::string_view> result;
    for (auto* kind : ClassInfo::all()) result.emplace(kind->cppType(), kind->fullName());
    return result;
  }();
  auto add = [&](const std::type_info& base) {
    auto found = described.find(base);
    if (found != described.end())
      names.insert(found->second);
    else
      addBases(base, names);
  };
  if (auto* one = dynamic_cast<const abi::__si_class_type_info*>(&type)) {
    add(*one->__base_type);
  } else if (auto* many = dynamic_cast<const abi::__vmi_class_type_info*>(&type)) {
    const abi::__base_class_type_info* bases = many->__base_info;
    for (unsigned i = 0; i < many->__base_count; ++i) add(*bases[i].__base_type);
  }
}

TEST(Descriptions, NameTheBasesOfTheirClass) {
  for (const ClassInfo* kind : ClassInfo::all()) {
    Names actual, described;
    addBases(kind->cppType(), actual);
    if (kind->base()) described.insert(kind->base()->fullName());
    for (auto* interface : kind->interfaces()) described.insert(interface->fullName());
    EXPECT_EQ(described, actual) << kind->fullName();
  }
}

}  // namespace
}  // namespace engine
