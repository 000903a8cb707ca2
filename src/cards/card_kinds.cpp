// What is made by EnumROType for the card table. A new effect is one more row.
#include "cards/card_render_object.h"

namespace kvrn {

static const bool known = RenderObjectKind::add({
    {.type = EnumROType::eCard,
     .component = &classOf<CCardRenderObject>,
     .source = &CRenderObject::CCardROResourceNew},
    {.type = EnumROType::eCardAction,
     .component = &classOf<CCardActionRenderObject>,
     .source = &CRenderObject::CCardActionROResourceNew,
     .isPooled = false},
    {.type = EnumROType::eTornado,
     .component = &classOf<CVIPCardEffectRenderObject>,
     .path = "Assets/Res/Character/NPC/InGameEffect/Prefab/Tornado.prefab",
     .source = &CRenderObject::AssetTornado},
    {.type = EnumROType::eBlackHole,
     .component = &classOf<CVIPCardEffectRenderObject>,
     .path = "Assets/Res/Character/NPC/InGameEffect/Prefab/BlackHole.prefab",
     .source = &CRenderObject::AssetBlackHole},
});

}  // namespace kvrn
