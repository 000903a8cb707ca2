/*
 * Turns a tree of nodes into copies of a template, joined by lines that are made of copied pieces.
 * Refresh first measures the widths from the leaves up, then places the nodes from the root down,
 * and both passes share m_LayoutData, keyed by the node's id. The lines are worked out from those
 * places and drawn before the items are added. Copies are recorded in two lists, through which
 * ClearUIAndData destroys them. Refresh only adds copies, so a new picture starts with
 * SetTreeData, which clears the old one.
 */
#include "ui/layout/auto_tree_layout_group.h"

#include "core/defines.h"
#include "core/logger.h"
#include "engine/canvas/image.h"
#include "engine/device/device.h"

namespace kvrn {

// --- NodeData ---

static bool isBelow(const AutoTreeLayoutGroup::NodeData& node,
                    const AutoTreeLayoutGroup::NodeData& top) {
  // A node counts as below itself, which also stops it from becoming its own child. The search
  // ends only because the tree holds no cycle.
  return &node == &top || std::ranges::any_of(top.ChildNodes, [&](const auto& child) {
    return isBelow(node, *child);
  });
}

void AutoTreeLayoutGroup::NodeData::AddChild(NodeData* node) {
  if (!node) return D::LogError("AutoTreeLayoutGroup: there is no node to add");
  // If this node already lies under the new one, adding it would close a circle, and the
  // recursions of findWidth, place and addLines would never end.
  if (isBelow(*this, *node)) {
    return D::LogErrorFormat("AutoTreeLayoutGroup: node {0} would come to lie below itself",
                             node->Id);
  }
  ChildNodes.emplace_back(node);
}

void AutoTreeLayoutGroup::NodeData::setChildNodes(const std::vector<Ref<NodeData>>& nodes) {
  ChildNodes.clear();
  // Each node passes the checks of AddChild, so a null or circular one is logged and left out
  // while the rest are kept.
  for (auto& node : nodes) AddChild(node);
}

// --- The tree ---

void AutoTreeLayoutGroup::SetTreeData(NodeData* data) {
  ClearUIAndData();
  // Without data the empty node made by the clearing stays, so m_NodeData can be dereferenced in
  // Refresh.
  if (data) m_NodeData = data;
}

void AutoTreeLayoutGroup::ClearUIAndData() {
  for (auto* list : {&m_GoList, &m_PointsGoList}) {
    // The member list is emptied before the first object is destroyed, so the loop runs over a
    // list that nothing else can change.
    for (auto& go : std::exchange(*list, {})) destroy(go);
  }
  m_NodeData = make<NodeData>();
  m_LayoutData.clear();
}

void AutoTreeLayoutGroup::Refresh() {
  // Must run before place, which reads the needed widths of the children.
  const float width = findWidth(*m_NodeData, ItemWidth);
  place(*m_NodeData, {0, 0, ItemWidth, ItemHeight});
  resizeContent(width);

  // The lines lie under the nodes.
  std::vector<Line> lines;
  addLines(*m_NodeData, lines);
  for (const Line& line : lines) draw(line);

  for (size_t i = 1; TemplateGo && i <= m_LayoutData.size(); ++i) {
    add(TemplateGo, m_GoList).setName("Item" + std::to_string(i));
  }
  for (auto& [id, node] : m_LayoutData) {
    // An Index of 0, or one beyond the number of items, has no object to move.
    if (node.index < 1 || node.index > std::ssize(m_GoList)) continue;
    if (auto* rect = m_GoList[node.index - 1]->transform().rect()) {
      rect->setAnchoredPosition(Vec2(node.rect.x, node.rect.y) + Vec2(Offset));
    }
  }
}

// What the node needs with all below it.
float AutoTreeLayoutGroup::findWidth(const NodeData& node, float width) {
  // The growing width is handed down. With 248 and 15, a root needs 263 if it is alone; two leaves
  // below it take 278 each, which makes 556 for the root.
  const float own = width + SpacingX;
  float children = 0;
  for (const auto& child : node.ChildNodes) children += findWidth(*child, own);
  const float needed = node.ChildNodes.empty() ? own : children;
  // Nodes need ids of their own, since a second node with the same id would overwrite this entry.
  // The rectangle stays blank until place fills it.
  m_LayoutData[node.Id] = {node.Index, {}, needed};
  return needed;
}

// The children spread evenly below their parent.
void AutoTreeLayoutGroup::place(const NodeData& node, const Rect& rect) {
  m_LayoutData[node.Id].rect = rect;
  float left = rect.x;
  // Starts half of the children's total width to the left. For two leaves of 278 under a root at
  // 0, left is -278 and the leaves come to stand at -139 and 139.
  for (const auto& child : node.ChildNodes) left -= m_LayoutData[child->Id].neededWidth / 2;
  for (const auto& child : node.ChildNodes) {
    const float needed = m_LayoutData[child->Id].neededWidth;
    place(*child, {left + needed / 2, rect.y - rect.height - SpacingY, rect.width, rect.height});
    left += needed;
  }
}

void AutoTreeLayoutGroup::resizeContent(float needed) {
  RectTransform* own = transform().rect();
  RectTransform* parent = transform().parent() ? transform().parent()->rect() : nullptr;
  if (!own || !parent) return;
  const float screen = Device::screenWidth;
  const float height = own->size().y, view = std::max<float>(screen, Setting::eScreenStdWidth);
  parent->setSize({view, height});
  // The height is kept. On a screen 1920 wide, a tree that needs 2000 gets 2200, and one that
  // needs 1900 gets 1920.
  own->setSize({needed > screen ? needed + 200 : screen, height});
  parent->setLocalPosition({-view / 2, parent->localPosition().y, 0});
}

// One child hangs on a line of its own; several hang on a bar.
void AutoTreeLayoutGroup::addLines(const NodeData& node, std::vector<Line>& lines) const {
  if (node.ChildNodes.empty()) return;
  const Rect& parent = m_LayoutData.at(node.Id).rect;
  auto topOf = [&](const NodeData& child) {
    const Rect& rect = m_LayoutData.at(child.Id).rect;
    return Vec2(rect.x + rect.width / 2, rect.y);
  };
  const NodeData &first = *node.ChildNodes.front(), &last = *node.ChildNodes.back();
  if (node.ChildNodes.size() == 1) {
    lines.push_back({{parent.x + parent.width / 2, parent.y - parent.height}, topOf(first)});
  } else {
    // This is the middle of the parent's height: with a parent at 0, a height of 154 and a spacing
    // of 40, the children's tops are at -194 and the bar at -77.
    const float bar = topOf(first).y + SpacingY + parent.height / 2;
    lines.push_back({{topOf(first).x, bar}, {topOf(last).x, bar}, Dot2, Dot3});
    for (const auto& child : node.ChildNodes) {
      const Vec2 top = topOf(*child);
      const auto& end = child == &first ? Dot4 : child == &last ? Dot5 : Ref<SceneObject>();
      lines.push_back({top, {top.x, bar}, nullptr, end});
    }
  }
  for (const auto& child : node.ChildNodes) addLines(*child, lines);
}

// Whole pieces, so that the picture isn't cut, with the caps beyond them.
void AutoTreeLayoutGroup::draw(const Line& line) {
  const Vec2 from = line.from + Vec2(Offset), to = line.to + Vec2(Offset);
  const float distance = glm::length(to - from);
  const Vec2 piece = Dot1 ? Dot1->transform().rect()->size() : Vec2(0);
  // Without a piece that has a width there is nothing to divide the distance by.
  if (distance == 0 || piece.x <= 0) return;
  auto widthOf = [](SceneObject* cap) { return cap ? cap->transform().rect()->size().x : 0; };
  const float startWidth = widthOf(line.start), endWidth = widthOf(line.end);

  const float pieces = std::floor(distance / piece.x);
  // Two caps take the room of one piece. Over a distance of 100, pieces of 30 fill 90 with a
  // margin of 5, or 60 with a margin of 20 between two caps.
  const float length = piece.x * (pieces - (line.start && line.end ? 1 : 0));
  const float margin = (distance - length) / 2;
  // Only upright lines with an end cap are moved down, the pieces by the cap's width and the cap
  // by half of it.
  const float drop = from.x == to.x ? -endWidth : 0;
  auto put = [&](SceneObject* source, Vec2 position) {
    RectTransform& rect = *add(source, m_PointsGoList).transform().rect();
    rect.setAnchoredPosition(position);
    return &rect;
  };
  if (line.start) put(line.start, {from.x + margin - startWidth / 2, from.y});
  if (line.end) put(line.end, {to.x - margin + endWidth / 2, to.y + drop / 2});
  RectTransform* rect = put(&Dot1->object(), (from + to) / 2.f + Vec2(0, drop));
  rect->setSize({length, piece.y});
  // The pieces run along their own x axis, so an upright line is turned by 90 degrees.
  rect->setLocalEuler({0, 0, glm::degrees(std::atan2(to.y - from.y, to.x - from.x))});
}

SceneObject& AutoTreeLayoutGroup::add(SceneObject* source, std::vector<Ref<SceneObject>>& list) {
  SceneObject* made = copy(source, &transform());
  // Whatever is copied has to be in one of the lists, or ClearUIAndData won't find it.
  list.push_back(made);
  made->setActive(true);
  return *made;
}

void AutoTreeLayoutGroup::NodeData::describe(Class<NodeData>& c) {
  c.name("AutoTreeLayoutGroup.NodeData").base<Object>().constructor<>();
  c.fields<&NodeData::Index, &NodeData::Id, &NodeData::ParentId>();
  // The getter returns a copy of the list, so changing that copy leaves the node as it was.
  c.property<[](const NodeData& node) { return node.ChildNodes; }, &NodeData::setChildNodes>(
      "ChildNodes");
  c.method<&NodeData::AddChild>();
}

void AutoTreeLayoutGroup::describe(Class<AutoTreeLayoutGroup>& c) {
  using T = AutoTreeLayoutGroup;
  c.name("AutoTreeLayoutGroup").base<Component>();
  c.fields<&T::SpacingX, &T::SpacingY, &T::ItemWidth, &T::ItemHeight, &T::Offset, &T::TemplateGo,
           &T::Dot1, &T::Dot2, &T::Dot3, &T::Dot4, &T::Dot5>();
  c.methods<&T::SetTreeData, &T::Refresh, &T::ClearUIAndData>();
}

}  // namespace kvrn
