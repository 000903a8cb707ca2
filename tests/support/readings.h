// All that scripts can read of an object and of what is below it. Two of them tell what a second
// use has left behind, or whether another way to open a window ends elsewhere:
//
//   EXPECT_THAT(differences(readAll(*fresh), readAll(*used)), IsEmpty());
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"

// "0 Card/1 Face: Label.text", and its value. References within the tree read as the way there.
using Readings = std::map<std::string, engine::Value>;

Readings readAll(const engine::SceneObject& root,
                 engine::Search search = engine::Search::InactiveToo);

// Numbers may differ as much as nobody sees.
bool areAlike(const engine::Value& a, const engine::Value& b);

// A line for each value that isn't alike.
std::vector<std::string> differences(const Readings& expected, const Readings& found);
