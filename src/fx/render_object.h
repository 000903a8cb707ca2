// The root of every 3-D object that the game shows by itself: cards, players' figures, prizes.
#pragma once

#include "engine/scene/scene_object.h"

namespace kvrn {

using namespace engine;

// What a render object is made as.
enum class EnumROType : int32_t {
  eCard,
  eCardAction,
  eChangeColorModel,
  eGameHallMode,
  ePlayerModel,
  eLuckWheel,
  eTreasureBox,
  eCalcScore,
  eEarthFx,
  eEffect3D,
  eTrapModel,
  eColourReboundModel,
  eCustomModel,
  eTornado,
  eBlackHole,
};

class CRenderObject : public Component {
 public:
  static void describe(Class<CRenderObject>& c);

  // An empty one of the kinds that hold a model.
  static CRenderObject* CreateRenderObject(EnumROType type, SceneObject* parent,
                                           const std::string& name, int32_t batch);

  Ref<SceneObject> m_LocalTransform;  // holds the model
  Ref<SceneObject> m_MainObject;      // the model

  // Of itself and all below.
  int32_t Layer() const { return m_Layer; }
  void setLayer(int32_t layer);

  virtual void Destroy();

 private:
  int32_t m_Layer = 0;
};

}  // namespace kvrn
