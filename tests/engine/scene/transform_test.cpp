/*
 * Checks scene transforms and layout rectangles against positions, scales and angles worked out by
 * hand. A test builds a small tree with the fixture's helpers, changes a link or a value, and
 * reads the result back in local and world terms, so that one view tests the other. Steps within a
 * test build on the state left by earlier ones, so their order matters.
 */
#include "engine/scene/scene_fixture.h"

namespace engine {
namespace {

void expectNear(Vec3 a, Vec3 b) {
  EXPECT_LT(glm::distance(a, b), 1e-4f) << toText(a) << " is not " << toText(b);
}
// Compares the x, y and z of the four columns, three axes and the translation; the bottom row is
// left out.
void expectNear(const Mat4& a, const Mat4& b) {
  for (int i = 0; i < 4; ++i) expectNear(Vec3(a[i]), Vec3(b[i]));
}

class TransformTest : public SceneTest {
 protected:
  Transform& object(Transform* parent = nullptr, const std::string& name = "") {
    return SceneObject::create(name, parent)->transform();
  }
  // A rectangle's size is its parent's size times the anchor span, plus the delta. Without a
  // parent the delta alone is the size.
  RectTransform& rect(Transform* parent, Vec2 anchorMin, Vec2 anchorMax, Vec2 delta) {
    RectTransform& rect = object(parent).makeRect();
    rect.setAnchorMin(anchorMin);
    rect.setAnchorMax(anchorMax);
    rect.setSizeDelta(delta);
    return rect;
  }
};

TEST_F(TransformTest, NewParentKeepsTheWorldPlacementOrTheLocalOne) {
  Transform &parent = object(), &a = object(), &b = object();
  parent.setPosition({10, 0, 0});
  parent.setLocalScale(Vec3(2));
  a.setPosition({4, 0, 0});
  b.setPosition({4, 0, 0});
  // a stays at world x 4, so its local x is (4 - 10) / 2 = -3 and its scale 1 / 2. b keeps local x
  // 4 and lands at 10 + 2 * 4 = 18.
  a.setParent(&parent);
  b.setParent(&parent, false);
  EXPECT_EQ(a.localPosition(), Vec3(-3, 0, 0));
  EXPECT_EQ(a.localScale(), Vec3(0.5f));
  EXPECT_EQ(b.localPosition(), Vec3(4, 0, 0));
  EXPECT_EQ(b.localScale(), Vec3(1));
  EXPECT_EQ(b.position(), Vec3(18, 0, 0));
}

// Turned, mirrored and uneven parents: the whole matrix has to stay.
TEST_F(TransformTest, WorldPlacementSurvivesMirrors) {
  Transform &above = object(), &mirror = object(&above), &moved = object(&mirror);
  above.setLocalEuler({20, 30, 40});
  mirror.setLocalScale({-2, 2, 2});
  mirror.setLocalPosition({1, 2, 3});
  moved.setLocalEuler({50, 60, 70});
  moved.setLocalScale({1, 3, -1});
  moved.setLocalPosition({4, 5, 6});
  const Mat4 before = moved.toWorld();
  // The parents' scales have one magnitude on the three axes, so they mirror but don't shear, and
  // a local rotation with a signed scale can hold the result.
  moved.setParent(nullptr);
  expectNear(moved.toWorld(), before);
  Transform& other = object();
  other.setLocalEuler({0, 90, 0});
  other.setLocalScale({1, -1, 1});
  moved.setParent(&other);
  expectNear(moved.toWorld(), before);
  moved.setRotation(fromEuler({10, 20, 30}));
  expectNear(moved.euler(), {10, 20, 30});
}

TEST_F(TransformTest, AFlatParentBreaksNothing) {
  Transform &window = object(), &item = object();
  window.setLocalScale(Vec3(0));
  item.setLocalPosition({1, 2, 3});
  // A parent of scale 0 has no inverse. The local scale has to stay 1 and the position come out as
  // 0, not as infinity or NaN.
  item.setParent(&window);
  item.setPosition({5, 5, 5});
  window.setLocalScale(Vec3(1));
  EXPECT_EQ(item.localScale(), Vec3(1));
  EXPECT_EQ(item.position(), Vec3(0));
}

TEST_F(TransformTest, MovesAndTurns) {
  Transform &parent = object(), &child = object(&parent);
  parent.setLocalEuler({90, 90, 0});
  // The x turn comes first and takes up to forward, then the y turn takes forward to right.
  expectNear(parent.rotation() * kUp, kRight);
  // -1030 + 3 * 360 = 50.
  parent.setLocalEuler({-1030, 0, 0});
  expectNear(parent.localEuler(), {50, 0, 0});

  parent.setLocalEuler({0, 90, 0});
  child.setLocalPosition(kForward);
  expectNear(child.position(), kRight);
  uint32_t version = child.version();
  EXPECT_EQ(child.version(), version);
  parent.move({0, 0, 2});  // along its own axis, which is +x
  expectNear(child.position(), {3, 0, 0});
  EXPECT_NE(child.version(), version);
  parent.move({0, 0, 2}, true);
  expectNear(child.position(), {3, 0, 2});
  expectNear(parent.pointToLocal({3, 0, 2}), kForward);
  // The child lies one unit along +x from the pivot, and a quarter turn about up takes that to -z.
  child.rotateAround({2, 0, 2}, kUp, 90);
  expectNear(child.position(), {2, 0, 1});
  child.lookAt({2, 5, 1}, kForward);
  expectNear(child.forward(), kUp);
  child.setPosition({7, 8, 9});
  expectNear(child.position(), {7, 8, 9});
}

TEST_F(TransformTest, TreeOrderAndPaths) {
  Transform& root = object(nullptr, "root");
  Transform &a = object(&root, "a"), &b = object(&root, "b"), &a2 = object(&root, "a");
  Transform& leaf = object(&a2, "leaf");
  a2.object().setActive(false);
  EXPECT_EQ(root.find("a"), &a);
  // The first a has no leaf, so the search must go on to the second one, which is inactive.
  EXPECT_EQ(root.find("a/leaf"), &leaf);
  EXPECT_EQ(root.find(""), &root);
  EXPECT_EQ(root.find("a/none"), nullptr);
  b.setSiblingIndex(0);
  EXPECT_EQ(root.child(0), &b);
  b.setSiblingIndex(99);
  EXPECT_EQ(b.siblingIndex(), 2);
  // Each knows its place, whoever has gone or moved before it.
  a.setParent(nullptr);
  Transform& last = object(&root, "last");
  last.setSiblingIndex(1);
  a.setParent(&root);
  // The order is now a2, last, b, a.
  for (int i = 0; i < root.childCount(); ++i) EXPECT_EQ(root.child(i)->siblingIndex(), i);
  EXPECT_THROW(root.child(4), std::out_of_range);
  // leaf is below root, so this would close a loop. It is refused with a log line, and root stays
  // without a parent.
  root.setParent(&leaf);
  log.expect("below itself");
  EXPECT_EQ(root.parent(), nullptr);
}

TEST_F(TransformTest, RectanglesFollowTheirParents) {
  RectTransform& screen = rect(nullptr, Vec2(0), Vec2(1), {800, 600});
  // Stretched, 10 smaller on each side.
  RectTransform& panel = rect(&screen, Vec2(0), Vec2(1), Vec2(-20));
  // Both anchors are the panel's upper right corner, so the delta is the size itself. Seen from
  // the panel's centre that corner is (390, 290), which puts the button at (390 - 60, 290 - 30).
  RectTransform& button = rect(&panel, Vec2(1), Vec2(1), {100, 50});
  button.setAnchoredPosition({-60, -30});
  EXPECT_EQ(panel.size(), Vec2(780, 580));
  EXPECT_EQ(button.localPosition(), Vec3(330, 260, 0));
  EXPECT_EQ(button.offsetMin(), Vec2(-110, -55));
  EXPECT_EQ(button.offsetMax(), Vec2(-10, -5));

  screen.setSizeDelta({1000, 600});
  EXPECT_EQ(panel.size(), Vec2(980, 580));
  EXPECT_EQ(button.position(), Vec3(430, 260, 0));
  Vec3 corners[4];
  button.worldCorners(corners);
  EXPECT_EQ(corners[0], Vec3(380, 235, 0));
  EXPECT_EQ(corners[1], Vec3(380, 285, 0));
  EXPECT_EQ(corners[2], Vec3(480, 285, 0));
  EXPECT_EQ(corners[3], Vec3(480, 235, 0));

  // The local position is another view of the anchored one.
  button.setLocalPosition({400, 260, 5});
  EXPECT_EQ(button.anchoredPosition3D(), Vec3(-90, -30, 5));
  // The panel's origin moves to its lower left, so the anchor corner becomes (980, 580). The
  // anchored position stays and the local one turns into (980 - 90, 580 - 30).
  panel.setPivot({0, 0});
  EXPECT_EQ(button.anchoredPosition(), Vec2(-90, -30));
  EXPECT_EQ(button.localPosition(), Vec3(890, 550, 5));
  button.setPivot({1, 1});
  EXPECT_EQ(button.sizeDelta(), Vec2(100, 50));

  button.setAnchorMin({0, 0});
  button.setOffsetMin({1, 2});
  button.setOffsetMax({-3, -4});
  EXPECT_EQ(button.size(), Vec2(976, 574));
  button.setSize({10, 20});
  EXPECT_EQ(button.size(), Vec2(10, 20));
}

TEST_F(TransformTest, BecomingARectangleKeepsEverythingElse) {
  RectTransform& screen = rect(nullptr, Vec2(0), Vec2(1), {800, 600});
  Transform& plain = object(&screen, "plain");
  Transform& child = object(&plain);
  plain.setLocalPosition({10, 20, 30});
  // A reference taken while it was a plain transform has to lead to the rectangle afterwards.
  Ref<Transform> before = &plain;
  EXPECT_EQ(plain.rect(), nullptr);
  EXPECT_EQ(plain.object().get<RectTransform>(), nullptr);
  auto* rect = plain.object().add<RectTransform>();
  EXPECT_EQ(before, rect);
  EXPECT_EQ(plain.object().get<Transform>(), rect);
  EXPECT_EQ(rect->localPosition(), Vec3(10, 20, 30));
  EXPECT_EQ(rect->anchoredPosition(), Vec2(10, 20));
  EXPECT_EQ(rect->size(), Vec2(100));
  EXPECT_EQ(child.parent(), rect);

  // With the local placement kept, a rectangle keeps its place in the new parent's rectangle.
  RectTransform& small = this->rect(nullptr, Vec2(0), Vec2(1), {80, 60});
  rect->setAnchorMin({0, 0});
  rect->setAnchorMax({0, 0});
  // The anchored (10, 20) is kept and counts from the new parent's lower left corner, (-40, -30),
  // which gives (-30, -10).
  rect->setParent(&small, false);
  EXPECT_EQ(rect->anchoredPosition(), Vec2(10, 20));
  EXPECT_EQ(rect->localPosition(), Vec3(-30, -10, 30));
  rect->setParent(&screen);
  EXPECT_EQ(rect->localPosition(), Vec3(-30, -10, 30));
  EXPECT_EQ(rect->anchoredPosition(), Vec2(370, 290));
}

}  // namespace
}  // namespace engine
