// What any player can write into a chat, and everybody there sees.
#include "../controls/window_fixture.h"
#include "engine/base/log.h"
#include "engine/base/random.h"
#include "engine/canvas/child_layout.h"
#include "engine/canvas/draw_slot.h"
#include "engine/canvas/fit_to_content.h"
#include "engine/canvas/label.h"
#include "engine/canvas/mesh_modifier.h"
#include "engine/render/textures/sprite.h"
#include "engine/render/textures/texture.h"
#include "engine/widgets/immediate_panel.h"
#include "engine/widgets/text_input.h"
#include "support/allocations.h"
#include "support/fonts.h"
#include "support/rounds.h"
#include "ui/text/right_to_left.h"

namespace kvrn {
namespace {

constexpr size_t kLongest = 500;  // bytes

// The upper end of rangeInt is left out: with 6 it gives 0 to 5, so one case in six is true. oneOf
// relies on the same for its index.
bool oneIn(int count, Random& random) { return random.rangeInt(0, count) == 0; }
const auto& oneOf(const auto& list, Random& random) {
  return list[random.rangeInt(0, static_cast<int>(std::size(list)))];
}

// A few things, each of them often: letters and marks of many scripts, and all tags that there are
// with any value.
std::string anyMessage(Random& random) {
  // Two of these are not valid UTF-8, the encoded surrogate and the byte ff. The last is a lone
  // sign that could be taken for the start of a tag.
  static const std::string letters[] = {
      "W",      "i",      "words ",       "7",          "(",
      "_",      "\u05d0", "\u05d0\u05d1", "\u0628",     "\u0639\u0627",
      "\u4e2d", "\u0301", "\u064b",       "\U0001f600", "\xed\xa0\x80",
      "\xff",   " ",      "\u00a0",       "\t",         "\n",
      "<"};
  static const std::string marks[] = {"\u202a", "\u202b", "\u202c", "\u202d", "\u202e", "\u2066",
                                      "\u2067", "\u2068", "\u2069", "\u2029", "\r",     "\u200d"};
  static const std::string values[] = {"",        "=",        "=0",    "=-7",        "=99999999999",
                                       "=nan",    "=red",     "=#f00", "=#ff000080", "=<b>",
                                       " href=x", " href='x'"};
  // One to four letters and up to four marks are drawn first and then used again and again, so a
  // message has many of the same few things instead of a little of everything.
  std::vector<std::string> pieces;
  for (int i = random.rangeInt(1, 5); i > 0; --i) pieces.push_back(oneOf(letters, random));
  for (int i = random.rangeInt(0, 5); i > 0; --i) pieces.push_back(oneOf(marks, random));
  std::vector<std::pair<std::string, std::string>> tags;
  for (int kind = 0; kind < Tag::kKinds; ++kind) {
    if (oneIn(2, random)) continue;
    const std::string end = endTag(static_cast<Tag::Kind>(kind));
    // A power of two from 1 to 1073741824. The shift goes up to 30, since one more would leave the
    // range of an int.
    const std::string number = "=" + std::to_string(1 << random.rangeInt(0, 31));
    const std::string& value = oneIn(3, random) ? oneOf(values, random) : number;
    const auto place = tags.begin() + random.rangeInt(0, static_cast<int>(tags.size()) + 1);
    // Cuts the name out of the end tag: the one for size has 7 characters, and the 7 - 3 = 4
    // behind the slash are the name. The random place varies which tags enclose which.
    tags.emplace(place, "<" + end.substr(2, end.size() - 3) + value + ">", end);
  }

  std::string message, ends;
  auto add = [&](const std::string& begin, const std::string& end) {
    // The end tags still owed are counted too, so closing them can't take the message over the
    // limit. New ones go in front of them, so that what was opened last is closed first.
    if (message.size() + begin.size() + end.size() + ends.size() > kLongest) return false;
    message += begin;
    ends = end + ends;
    return true;
  };
  for (auto& [begin, end] : tags) add(begin, end);
  const int tagAfter = random.rangeInt(1, 31);
  while (true) {
    // With tagAfter at 10, one round in 20 closes what is open and one in 10 opens another tag, so
    // tags also nest deeply. Moving ends into the message leaves the sum that add checks as it
    // was.
    if (oneIn(2 * tagAfter, random)) message += std::exchange(ends, "");
    const bool isTag = !tags.empty() && oneIn(tagAfter, random);
    // The choice is a pair by value in either case, and the reference keeps it alive for the rest
    // of the round.
    const auto& [begin, end] =
        isTag ? oneOf(tags, random) : std::pair(oneOf(pieces, random), std::string());
    // Neither pieces nor start tags are empty, so the message grows until something no longer
    // fits, and the loop ends.
    if (!add(begin, end)) return message + ends;
  }
}

// A list of bubbles, one for each kind of text.
struct Strangers : TouchedWindow {
  Ref<Font> font = loadRealFont();
  Ref<ImmediatePanel> panel = SceneObject::create("Panel")->add<ImmediatePanel>();
  Ref<RectTransform> list;
  std::vector<Ref<Component>> texts;

  RectTransform& addRect(const std::string& name, Transform& parent) {
    return SceneObject::create(name, &parent)->transform().makeRect();
  }

  // With any of its switches on.
  static Component* addAny(SceneObject& object, const ClassInfo& kind, Random& random) {
    Component* made = object.add(kind);
    // The bases are walked as well, to reach the switches that they declare. enabled is left
    // alone, as a component that is off would cost nothing and prove nothing.
    for (const ClassInfo* part = &kind; part; part = part->base()) {
      for (const FieldInfo& field : part->fields()) {
        if (field.isStored && field.type->kind == TypeKind::Bool && field.name != "enabled") {
          setField(*made, field.name, oneIn(2, random));
        }
      }
    }
    return made;
  }

  void addBubble(const ClassInfo& kind, Random& random) {
    RectTransform& bubble = addRect("Bubble", *list);
    auto* image = bubble.object().add<Image>();
    image->setSprite(
        make<Sprite>(make<Texture2D>(9, 9), Rect{0, 0, 9, 9}, Vec2(0.5f), 100.f, Vec4(3)));
    // A tiled picture needs more vertices the larger it gets, so a bubble that grows too far also
    // shows in their number.
    image->setType(oneIn(2, random) ? ImageType::Tiled : ImageType::Sliced);
    auto* row = bubble.object().add<RowLayout>();
    row->setControlsWidth(oneIn(2, random));
    row->setControlsHeight(true);
    auto* fit = bubble.object().add<FitToContent>();
    fit->setVertical(FitMode::Preferred);
    if (oneIn(2, random)) fit->setHorizontal(FitMode::Preferred);

    SceneObject& text = addRect("Text", bubble).object();
    text.transform().rect()->setSize({300, 100});
    // The cast holds because the test passes only kinds that are labels.
    auto* label = static_cast<Label*>(addAny(text, kind, random));
    label->setFont(font);
    texts.emplace_back(label);
    // Of the parts that are drawn, those stay that have a field for a label, which is then set to
    // this one, or that change a mesh. Those with a text field of their own are written to as
    // well.
    for (const ClassInfo* other : ClassInfo::all()) {
      if (!other->isA(classOf<Component>()) || !other->canMake() || !oneIn(6, random)) continue;
      const auto shown = std::ranges::find_if(other->fields(), [](const FieldInfo& field) {
        return field.type->kind == TypeKind::Object &&
               field.type->described().isA(classOf<Label>());
      });
      if (shown == other->fields().end() && !other->isA(classOf<MeshModifier>())) continue;
      Component* made = addAny(text, *other, random);
      if (shown != other->fields().end()) setField(*made, shown->name, Value(Ref<Object>(label)));
      if (other->field("text")) texts.emplace_back(made);
    }
    if (auto* turned = text.get<LocalizeLayoutText>()) turned->SetForceFix(oneIn(2, random));
    if (text.get<TextInput>()) PointerEvents::current()->select(&text);
  }

  struct Cost {
    int64_t bytes = 0;
    size_t vertices = 0;
    float room = 0;  // of all parts together
  };
  Cost write(const std::string& message) {
    Cost cost;
    // The peak covers setting the texts as well as two frames in which they are laid out and the
    // panel shows the same message in its own controls.
    cost.bytes = mostBytesDuring([&] {
      for (auto& text : texts) {
        // Some refuse it.
        guarded({}, [&] { setField(*text, "text", message); });
      }
      for (int frame = 0; frame < 2; ++frame) {
        panel->show({0, 0, 600, 600}, [&] {
          panel->label(message);
          panel->button(message);
          panel->textField(message, {}, Vec2(0));
        });
        clock.step(0.1);
      }
    });
    for (Component* slot : findComponents(classOf<DrawSlot>())) {
      cost.vertices += static_cast<DrawSlot*>(slot)->mesh().vertices.size();
    }
    for (auto* part : list->object().getAllBelow<RectTransform>()) {
      // A size that is not a number spoils the whole sum, and EXPECT_LT fails with it, so one
      // broken place can't hide among the others.
      cost.room += glm::length(part->size()) + glm::length(part->localPosition());
    }
    return cost;
  }
};

TEST_F(Strangers, MessagesCostWhatTheirLengthMayCost) {
  for (int seed = 0; seed < rounds(12); ++seed) {
    Random random(seed);
    list = &addRect("List", window->transform());
    list->object().add<ColumnLayout>()->setControlsHeight(true);
    list->object().add<FitToContent>()->setVertical(FitMode::Preferred);
    // Lets go of the texts of the last round, which write would otherwise go on setting.
    texts.clear();
    for (const ClassInfo* kind : ClassInfo::all()) {
      if (kind->isA(classOf<Label>()) && kind->canMake()) addBubble(*kind, random);
    }
    // What the parts of this round cost with 500 wide letters and with 500 line breaks. The parts
    // differ from seed to seed, so the limits for vertices and room are multiples of these.
    const Cost wide = write(std::string(kLongest, 'W')), high = write(std::string(kLongest, '\n'));
    for (int i = 0; i < 10; ++i) {
      const std::string message = anyMessage(random);
      // The seed repeats the choice of parts and messages, so the trace is enough to bring a
      // failure back.
      SCOPED_TRACE("seed " + std::to_string(seed) + ": " + testing::PrintToString(message));
      const Cost cost = write(message);
      // 64 MiB at the peak, a fixed limit whatever parts were drawn.
      EXPECT_LT(cost.bytes, 64 << 20);
      EXPECT_LT(cost.vertices, 10 * std::max(wide.vertices, high.vertices));
      EXPECT_LT(cost.room, 100 * std::max(wide.room, high.room));
    }
    log.take();  // parts of whole windows miss the rest of theirs
    destroy(&list->object());
    clock.step(0.1);
  }
}

}  // namespace
}  // namespace kvrn
