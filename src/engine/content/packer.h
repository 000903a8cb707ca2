// Packs files into bundles. Source files only: it brings JSON along.
#pragma once

#include <map>
#include <string>

#include "engine/base/bytes.h"
#include "engine/base/json.h"

namespace engine {

// `list` says what goes where:
//   {"assets/card.assetbundle": {"assets": ["Assets/Card/Front.png", {...}]}}
// An asset that is only a name is the file of that name below `folder`, packed as what such files
// usually hold. More can be said:
//   {"name": "Assets/Card/Front.png",     the name it is loaded by
//    "file": "card/front.png",            when the file is called otherwise
//    "content": {...} or "text",          in place of a file
//    "kinds": {"Sprite": {"border": [8, 8, 8, 8]}}}   what it can be loaded as, with stored fields
// A folder stands for all files in it; what is said of it holds for each.
//
// References between the assets tell which bundle needs which others. "dependencies" beside
// "assets" says it instead, in the order that the manifest is to have.
//
// Answers the bundles by name, with the manifest's bundle "assetbundles". The same input gives the
// same bytes. Throws for a reference to an asset that is nowhere, and for files that can't be read.
std::map<std::string, Bytes> packBundles(const Json& list, const std::string& folder = "");

// The same, written as files below `target`.
void packBundles(const Json& list, const std::string& folder, const std::string& target);

}  // namespace engine
