// Texts with links, seen by the fingers that touch them.
#include "../controls/window_fixture.h"
#include "support/fonts.h"
#include "ui/text/rich_text.h"
#include "ui/text/rich_text_link.h"

namespace kvrn {
namespace {

using testing::ElementsAre;

// The hub calls back for a clicked link and the callback collects it in heard; tap plays the
// finger, and touched turns what was heard into a map of letters.
struct Links : TouchedWindow {
  Ref<Font> font = makeFixedFont();

  Links() {
    hub->RichText_OnRichTextHrefClick = [this](const std::string& link) { heard.push_back(link); };
  }
  // Letters of 20 x 20 pixels, ten on a line; the text begins in the top left at (200, 350).
  template <class T>
  T* text(Vec2 pivot = Vec2(0.5f)) {
    SceneObject* object = SceneObject::create("Text", &window->transform());
    object->setLayer(window->layer());
    RectTransform& rect = object->transform().makeRect();
    rect.setPivot(pivot);
    rect.setSize({200, 100});
    // Shifts the box by as much as its pivot is off the middle, so that it covers the same pixels
    // with either pivot: (0, 1) gives (-100, 50).
    rect.setAnchoredPosition((pivot - 0.5f) * Vec2(200, 100));
    T* made = object->add<T>();
    made->setFont(font);
    made->setFontSize(20);
    return made;
  }
  // The links under the letters of the first lines.
  std::vector<std::string> touched(int lines) {
    std::vector<std::string> names;
    for (int line = 0; line < lines; ++line) {
      std::string letters;
      for (int letter = 0; letter < 10; ++letter) {
        heard.clear();
        tap({210 + 20 * letter, 340 - 20 * line});
        // A link is heard as href=x or href='x', so its first letter is at 5, or at 6 behind a
        // quote.
        letters += heard.empty() ? '.' : heard[0].at(heard[0][5] == '\'' ? 6 : 5);
      }
      names.push_back(letters);
    }
    return names;
  }
};

TEST_F(Links, AreWhereTheirLettersAre) {
  for (Vec2 pivot : {Vec2(0.5f), Vec2(0, 1)}) {
    auto* label = text<RichTextLink>(pivot);
    label->setText(
        "go <a href='x'>one</a><color=#f00><a href='y'>two</a></color> or <b><a href='z'>far "
        "away</a></b>");
    clock.step(0.1, 2);
    // Ten letters make a line, so the text breaks into "go onetwo", "or far" and "away". The blank
    // at which the last link wraps answers no tap.
    EXPECT_THAT(touched(3), ElementsAre("...xxxyyy.", "...zzz....", "zzzz......"));
    EXPECT_EQ(label->GetUnderlineCount(), 4);  // the last one wraps
    EXPECT_EQ(label->GetHrefInfoAtUnderlineIndex(1)->color, Color(1, 0, 0, 1));
    EXPECT_EQ(label->GetHrefInfoAtUnderlineIndex(3)->hrefToLua, "href='z'");
    EXPECT_THROW(label->GetRectAtUnderlineIndex(4), std::out_of_range);
    // The next round puts its text on the same pixels, where the old one would still take the
    // taps.
    destroy(&label->object());
    clock.step(0.1);
  }
}

TEST_F(Links, HaveLinesBelowThem) {
  auto* label = text<RichTextLink>();
  auto shown = [&label] {
    int count = 0;
    for (auto* line : label->object().getAllBelow<Image>()) count += line->isActive();
    return count;
  };
  label->setText("<a href='x'>one</a> <a href='y'>two</a>");
  clock.step(0.1, 2);
  EXPECT_EQ(shown(), 2);
  const auto* line = label->transform().child(1)->rect();
  EXPECT_EQ(line->sizeDelta(), Vec2(60, 4));
  // The letters of "two" take 80 to 140 of the 200 pixels; their middle, 110, is 10 to the right
  // of the box's middle. The top is at 50, so the line lies 25 below it.
  EXPECT_EQ(line->anchoredPosition(), Vec2(10, 25));
  // A copy takes over the lines that came along.
  auto* original = label;
  // shown holds label by reference, so it now counts below the copy. Had the copy made new lines
  // besides those it came with, there would be four.
  label = copy(&label->object(), &window->transform())->get<RichTextLink>();
  clock.step(0.1, 2);
  EXPECT_EQ(shown(), 2);
  destroyNow(&label->object());
  label = original;
  label->setText("none");
  clock.step(0.1, 2);
  EXPECT_EQ(shown(), 0);
  // Narrower than before, and filled while it is hidden.
  label->object().setActive(false);
  label->setText("<a href='x'>one two</a>");
  // Four letters fit on a line now, so "one two" wraps and its single link needs two lines.
  label->transform().rect()->setSize({80, 100});
  label->object().setActive(true);
  clock.step(0.1, 2);
  EXPECT_EQ(shown(), 2);
}

TEST_F(Links, HaveTheirLinesAtOneHeight) {
  font = loadRealFont();
  auto* quoted = text<RichTextLink>();
  // The letters of "ace" stay above the baseline while "gap" reaches below it; lines placed by the
  // boxes of the letters would be at two heights.
  quoted->setText("<a href='x'>ace</a> <a href='y'>gap</a>");
  auto* plain = text<RichText>();
  plain->setText("<a href=x>ace</a> <a href=y>gap</a>");
  clock.step(0.1, 3);
  for (Label* label : {static_cast<Label*>(quoted), static_cast<Label*>(plain)}) {
    ASSERT_EQ(label->transform().childCount(), 2);
    EXPECT_EQ(label->transform().child(0)->localPosition().y,
              label->transform().child(1)->localPosition().y);
  }
}

// Scripts fill a window before they show it for the first time.
TEST_F(Links, AreFoundInTextsThatWereNeverShown) {
  window->setActive(false);
  text<RichTextLink>()->setText("<a href='x'>one</a>");
  window->setActive(true);
  clock.step(0.1, 2);
  EXPECT_THAT(touched(1), ElementsAre("xxx......."));
}

TEST_F(Links, GetTheirColorsInside) {
  auto* label = text<RichTextLink>();
  // Pairs of what is set and what text() returns. A link gets the colour around it inside, or
  // #ffffffff where there is none, and the outer tag goes if it held nothing but that link. A text
  // without links isn't touched.
  for (auto& [given, kept] : std::vector<std::pair<std::string, std::string>>{
           {"plain", "plain"},
           {"<color=#f00>a</color>", "<color=#f00>a</color>"},
           {"<color=red><a href='x'>X</a></color>", "<a href='x'><color='#ff0000ff'>X</color></a>"},
           {"<color=#0f0><a href='x'>X</a></color>",
            "<a href='x'><color=\"#00ff00ff\">X</color></a>"},
           {"<a href='x'>X</a> or <a href='y'>Y</a>",
            "<a href='x'><color='#ffffffff'>X</color></a> or "
            "<a href='y'><color='#ffffffff'>Y</color></a>"},
           {"<a href='x'><a href='y'>Y</a>",
            "<a href='x'><a href='y'><color='#ffffffff'>Y</color></a>"},
           {"<color=red>see <a href='x'>X</a><a href='y'>Y</a></color>",
            "<color='#ff0000ff'>see <a href='x'><color='#ff0000ff'>X</color></a>"
            "<a href='y'><color='#ff0000ff'>Y</color></a></color>"},
           {"<color=red><a href='x'>X</a> more</color>",
            "<color='#ff0000ff'><a href='x'><color='#ff0000ff'>X</color></a> more</color>"},
           // What isn't known as a colour, or as a tag, is ordinary text.
           {"<color=pink>a</color> <color=>b <a href='x'>X</a>",
            "<color=pink>a</color> <color=>b <a href='x'><color='#ffffffff'>X</color></a>"},
           {"a < b > c >> <a href='x'>X</a> << d",
            "a < b > c >> <a href='x'><color='#ffffffff'>X</color></a> << d"}}) {
    label->setText(given);
    EXPECT_EQ(label->text(), kept);
    // What was rewritten once must pass a second time unchanged, or colours would pile up in a
    // text that is read and set again.
    label->setText(kept);
    EXPECT_EQ(label->text(), kept);
  }
  const std::string before = label->text();
  const std::string wrong = "<color=#12><a href='x'>X</a></color>";
  EXPECT_ANY_THROW(label->setText(wrong));
  // Repeated, since a setter that stores the text before it fails could take the second call for
  // no change.
  EXPECT_ANY_THROW(label->setText(wrong));
  EXPECT_EQ(label->text(), before);
}

TEST_F(Links, MayBeWrittenWithoutQuotes) {
  auto* label = text<RichText>();
  label->setText("Go <color='#ff0000ff'><a href=shop>to the shop</a></color> <a href=q>?</a>");
  clock.step(0.1, 3);
  EXPECT_THAT(touched(2), ElementsAre("...ssssss.", "ssss.q...."));
  const auto& links = label->hrefInfos();
  ASSERT_EQ(links.size(), 2u);
  EXPECT_EQ(links[0].name, "href=shop");
  EXPECT_EQ(links[0].content, "totheshop");
  // One box for "to the" and one for "shop"; content has the words without their blanks.
  EXPECT_EQ(links[0].boxes.size(), 2u);
  std::vector<std::string> lines;
  for (auto* line : label->object().getAllBelow<Label>()) {
    if (line != label && line->isActive()) lines.push_back(line->text());
  }
  EXPECT_THAT(lines, ElementsAre("______", "_"));  // the first line of a link has one

  label->setText("The shop is closed");
  // links refers to the label's own list, so setText has to empty it at once, before a step.
  EXPECT_TRUE(links.empty());
}

// Everybody in a chat sees them.
TEST_F(Links, OfHugeLettersHaveShortLines) {
  auto* label = text<RichText>();
  label->setTruncate(false);
  label->setText("<size=2000000><a href=x>W</a></size>");
  clock.step(0.1, 3);
  ASSERT_EQ(label->transform().childCount(), 1);
  // Ten underscores of 20 pixels are the 200 of the box; a line as wide as the letter, 2000000
  // pixels, would take 100000 of them.
  EXPECT_EQ(label->transform().child(0)->object().get<Label>()->text(), std::string(10, '_'));
}

}  // namespace
}  // namespace kvrn
