// Shows a tree, such as the rounds of a tournament, from its root down.
#pragma once

#include "engine/scene/scene_object.h"

namespace engine {
class Image;
}

namespace kvrn {

using namespace engine;

class AutoTreeLayoutGroup final : public Component {
 public:
  static void describe(Class<AutoTreeLayoutGroup>& c);

  struct NodeData final : Object {
    static void describe(Class<NodeData>& c);

    int32_t Index = 0;  // the node is shown by the object "Item" with this number, from 1 on
    int32_t Id = 0;
    int32_t ParentId = 0;  // 0 for the root
    std::vector<Ref<NodeData>> ChildNodes;

    void AddChild(NodeData* node);
    void setChildNodes(const std::vector<Ref<NodeData>>& nodes);
  };

  float SpacingX = 15;  // each level makes its leaves wider by this much
  float SpacingY = 40;
  float ItemWidth = 248, ItemHeight = 154;
  Vec3 Offset{0};
  Ref<SceneObject> TemplateGo;  // of a node
  Ref<Image> Dot1;              // a piece of a line: its length and thickness
  // The ends of lines: of level ones left and right; the upper ends of the first and last child's.
  Ref<SceneObject> Dot2, Dot3, Dot4, Dot5;

  void SetTreeData(NodeData* data);
  // Makes the objects of the tree.
  void Refresh();
  void ClearUIAndData();

 private:
  // Where a node stands: x is the left edge, y the top edge.
  struct Place {
    int32_t index;
    Rect rect;
    float neededWidth;
  };
  struct Line {
    Vec2 from, to;
    Ref<SceneObject> start, end;  // the caps
  };
  float findWidth(const NodeData& node, float width);
  void place(const NodeData& node, const Rect& rect);
  void resizeContent(float needed);
  void addLines(const NodeData& node, std::vector<Line>& lines) const;
  void draw(const Line& line);
  SceneObject& add(SceneObject* source, std::vector<Ref<SceneObject>>& list);

  Ref<NodeData> m_NodeData = make<NodeData>();
  std::map<int32_t, Place> m_LayoutData;  // by the node's id
  std::vector<Ref<SceneObject>> m_GoList, m_PointsGoList;
};

}  // namespace kvrn
