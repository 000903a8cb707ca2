// Widgets as scripts use them.
#include "engine/canvas/canvas_fixture.h"
#include "engine/script/script_env.h"
#include "engine/widgets/scroll_view.h"

namespace engine {
namespace {

// gtest makes a new fixture for each test, so globals and listeners that one script leaves in env
// don't reach the next.
class WidgetScriptTest : public CanvasTest {
 protected:
  // Hands back the first value the script returns, as text, so a test gathers its findings in one
  // string. The name "test" turns up again in script errors as [string "test"].
  std::string run(std::string_view text) { return env->run(text, "test").at(0).toText(); }
  Ref<ScriptEnv> env = make<ScriptEnv>();
};

TEST_F(WidgetScriptTest, ListenByFunction) {
  // click is added twice, so press() is heard twice; remove() takes away one of the two, and
  // raise() gives the third "click nil". The final Submit reaches both the toggle, which turns off
  // again ("on false"), and the EventTrigger, which adds 7. The button stays silent because of
  // removeAll().
  EXPECT_EQ(run(R"(
    local heard = {}
    local function note(text) return function(value)
      heard[#heard + 1] = text .. tostring(value)
    end end
    local object = SceneObject.create("widget")
    local button, toggle = object:add(Button), object:add(Toggle)
    local click = note("click ")
    button.click:add(click)
    button.click:add(click)
    button:press()
    button.click:remove(click)
    button.click:raise()
    button.click:removeAll()
    toggle.changed:add(note("on "))
    toggle.isOn = true
    local slider = object:add(Slider)
    slider.changed:add(note("at "))
    slider.value = 0.5
    object:add(EventTrigger):add(PointerKind.Submit):add(function(event)
      heard[#heard + 1] = event.pointerId
    end)
    local event = PointerEvent()
    event.pointerId = 7
    PointerEvents.execute(object, PointerKind.Submit, event)
    return table.concat(heard, ", ")
  )"),
            "click nil, click nil, click nil, on true, at 0.5, on false, 7");
}

TEST_F(WidgetScriptTest, ReachLayoutsAndHandlers) {
  auto* view = add<ScrollView>(canvas, "view", {0, 0}, {100, 100});
  view->content = add<Image>(view, "content", {0, 0}, {100, 300})->transform().rect();
  // The pointer goes from y 250 to 270, so the content moves by 20. That is read before the column
  // exists, since a column places its children itself. The column has one child 300 high, so the
  // spacing of 10 adds nothing and the preferred height is 300.
  EXPECT_EQ(run(R"(
    local view = SceneObject.find("Canvas/view"):get(ScrollView)
    local event = PointerEvent()
    event.position = Vector2(500, 250)
    view:onBeginDrag(event)
    event.position = Vector2(500, 270)
    view:onDrag(event)
    view:onEndDrag(event)
    local dragged = view.content.anchoredPosition.y
    local column = view.object:add(ColumnLayout)
    column.spacing = 10
    local rect = column.object.transform
    LayoutElement.rebuildNow(rect)
    return dragged .. " " .. LayoutElement.preferredSizeOf(rect, 1)
  )"),
            "20 300");
}

TEST_F(WidgetScriptTest, BuildAWindow) {
  EXPECT_EQ(run(R"(
    local object = SceneObject.create("window")
    local label = SceneObject.create("text", object.transform):add(Label)
    local down = object:add(DropDown)
    local option, padding, tints, rows = DropDownOption(), Padding(), TintColors(), RowSource()
    option.text = "first"
    down.options = {option}
    down.label = label
    padding.left = 5
    local column = object:add(ColumnLayout)
    column.padding = padding
    tints.seconds = 0
    down.tints = tints
    rows.poolSize = 2
    local list = SceneObject.create("list", object.transform):add(LoopList)
    list.source = rows
    local _, message = pcall(function() label.fontSize = {} end)
    return table.concat({label.text, column.padding.left, down.tints.seconds, list.source.poolSize,
                         tostring(TextAnchor.Center), tostring(Bundle.find("a.png", Texture)), message},
                        "; ")
  )"),
            "first; 5; 0; 2; nil; nil; "
            "[string \"test\"]:17: field 'fontSize': number expected, got table");
  // The two nil values in the result come from an unknown constant and an asset that isn't found;
  // both are logged and don't stop the script.
  log.expect("TextAnchor has no constant Center");
  log.expect("no open bundle has the Texture \"a.png\"");
}

}  // namespace
}  // namespace engine
