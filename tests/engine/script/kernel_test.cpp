// The engine's own types, used the way scripts use them.
#include "engine/scene/scene_object.h"
#include "engine/script/class_binding.h"
#include "engine/script/interpreter.h"
#include "script_fixture.h"
#include "support/test_clock.h"

namespace engine {
namespace {

struct KernelFromScripts : ScriptTest {
  TestClock clock;
};

TEST_F(KernelFromScripts, BuildsAndMovesScenes) {
  // The table moves after the cards were placed, and they go with it: the first card is at 10 + 1
  // = 11. Vector3 with two numbers leaves z at 0.
  run(R"(
    desk = SceneObject.create("Table")
    fan = SceneObject.create("Fan", desk.transform)
    for i = 1, 3 do
      local card = SceneObject.create("Card" .. i, fan.transform)
      card.transform.localPosition = Vector3(i, 0, 0)
      card:add(PositionConstraint)
      card:add("ParentConstraint").translationOffset = Vector3(i, 0)
    end
    desk.transform.position = Vector3(10, 0, 0)
    first = desk.transform:find("Fan/Card1"))");
  EXPECT_EQ(text("first.position, fan.transform.childCount, first.object.name, first.parent == "
                 "fan.transform"),
            "(11, 0, 0) 3 Card1 true");
  EXPECT_EQ(text("#desk:getAllBelow(PositionConstraint), "
                 "first.object:get('ParentConstraint').translationOffset"),
            "3 (1, 0, 0)");
  run(R"(
    for _, constraint in pairs(fan:getAllBelow(PositionConstraint)) do
      constraint.object:setActive(constraint.object.name ~= "Card2")
    end
    copy = SceneObject.copy(fan, nil)
    copy.name = "Copy")");
  // The card switched off before the copy is off in the copy too: 2 are found, 3 with inactive
  // ones counted.
  EXPECT_EQ(
      text("#copy:getAllBelow(PositionConstraint), #copy:getAllBelow(PositionConstraint, true)"),
      "2 3");
  EXPECT_EQ(text("SceneObject.find('Table/Fan') == fan, SceneObject.find('Card2')"), "true nil");
  // Destruction waits for the end of the frame, which the clock's step brings. The copy has no
  // parent, so it outlives the table.
  run("SceneObject.destroy(desk)");
  EXPECT_EQ(text("first.object.name"), "Card1");  // until the frame ends
  clock.step(0.1);
  EXPECT_EQ(text("desk, SceneObject.find('Copy').name"), "null Copy");
}

TEST_F(KernelFromScripts, MistakesEndInTheScript) {
  run("o = SceneObject.create('Card')");
  for (std::string mistake :
       {"o:get(Missing)", "o:add(Missing)", "o:getAllBelow(Missing)",
        "SceneObject.findComponents(Missing)", "o:add(ParticleSystem):triggered(9)",
        "SceneObject.create():add(Canvas).transform:setSize(2, 5)", "DateTime.utcNow() - -1e300"}) {
    // The outer parentheses keep pcall's first result alone. The mistake has to end as false there
    // and as a line in the log, with the test process still running.
    EXPECT_EQ(text("(pcall(function() return " + mistake + " end))"), "false") << mistake;
    log.expect("Exception: ");
  }
  EXPECT_EQ(text("Input.keyDown(-1), #Texture2D(2, 1, 9).pixels"), "false 2");
  run("SceneObject.create():add(Canvas).mode = 9");
}

// Whatever is described can be bound.
TEST_F(ScriptTest, EveryClassHasItsTables) {
  lua_State* L = script::interpreter->main;
  for (const ClassInfo* kind : ClassInfo::all()) {
    script::pushMetatable(L, *kind);
    script::pushClass(L, *kind);
    EXPECT_EQ(script::classAt(L, -1), kind) << kind->fullName();
    // An unknown member must read as nil. This call isn't protected, so an error here would be a
    // Lua panic.
    EXPECT_EQ(lua_getfield(L, -1, "noSuchMember"), LUA_TNIL) << kind->fullName();
    // Drops the round's values, since a loop over the classes could outgrow the stack.
    lua_settop(L, 0);
  }
}

}  // namespace
}  // namespace engine
