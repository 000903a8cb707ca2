// Pictures from web addresses and of cards.
#include "cards/new_card_resource_manager.h"
#include "core/logger.h"
#include "engine/base/hash.h"
#include "engine/canvas/image.h"
#include "engine/render/material.h"
#include "net/http/http_helper.h"
#include "net/http/web_texture_image.h"
#include "net/http/web_texture_manager.h"
#include "resources/resource_exceptions.h"
#include "resources/resource_manager_asset.h"
#include "ui/manager/asset_targets.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Loads pictures from web addresses and card names and puts them on images, in three ways. The
// first downloads a texture for one widget, where forLatest drops answers that a newer request has
// overtaken. The second goes through WebTextureImage or WebTextureManager, whose textures are
// shared and are told apart from a widget's own by having a name. The third asks
// NewCardResourceManager under a fresh identifier and compares the answer with newestCards.
// Answers may come long after the call, so callbacks check their widget again before they touch
// it. Where a hotfix is set for a method, it runs instead of the body.
constexpr const char* kNoImage = "no image or rawimage attach to object: ";

std::string textOf(Object* o) { return o ? o->toText() : ""; }

// Tries Image first and then RawImage, so the callers can treat both as a Graphic. Null means that
// neither was found, and the error line has been written by then.
Graphic* findPicture(Object* o) {
  if (auto* image = targetOf<Image>(o)) return image;
  if (auto* image = targetOf<RawImage>(o)) return image;
  D::LogError(kNoImage + textOf(o));
  return nullptr;
}

// Hands over the texture, or none, while the graphic still waits for it.
HTTPHelper::OnTexture forLatest(const std::string& url, Graphic& graphic,
                                const UIManager::OnTexture& action) {
  // LatestRequest is made here, before the download starts, so the order of the calls decides
  // which one is the latest, not the order of the answers.
  return [action, graphic = Ref<Graphic>(&graphic),
          request = LatestRequest(graphic.object(), url)](const Ref<Texture2D>& texture) {
    if (!graphic) return;
    if (request.isLatest()) return action(texture);
    // The overtaken texture has no taker, so it is destroyed here and the action isn't told. If A
    // and then B are asked for on one graphic, a late A ends here and B is shown.
    destroy(texture);
  };
}

}  // namespace

// --- Downloads, of which each widget has its own ---

void UIManager::Motor_QGUIImageLoadUIMaterialByURL(Object* o, const std::string& url,
                                                   const std::string& defaultPath,
                                                   const Value& owner, const OnTexture& callBack) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIImageLoadUIMaterialByURL>) {
    return fix(o, url, defaultPath, owner, callBack);
  }
  // Without a picture the callback gets null at once. Without a manager, two lines further down,
  // it isn't called.
  const Ref<Graphic> picture = findPicture(o);
  if (!picture) return callBack(nullptr);
  if (!instance) return;
  const Ref<Object> target = o;
  instance->LoadMateralByURL(url, picture, [=](const Ref<Texture>& texture) {
    if (texture && picture) {
      // The old texture has to go first: Motor_DestroyWebTexture works on what the graphic shows
      // at that moment, so after showTexture it would meet the new one.
      Motor_DestroyWebTexture(picture);
      showTexture(*picture, texture);
    } else if (!defaultPath.empty()) {
      // The default is asked for with the original object, not with the graphic found on it. The
      // callback below doesn't wait for its result and gets the null texture of the failed
      // download.
      Motor_QGUIImageLoadUIMaterial(target, defaultPath, owner);
    }
    callBack(texture);
  });
}

// Works like the method above, but goes through the cached download and has no default picture:
// after a failure the old picture stays and the callback gets null.
static void Motor_QGUIImageLoadUIMaterialByURLCache(Object* o, const std::string& url,
                                                    const UIManager::OnTexture& callBack) {
  const Ref<Graphic> picture = findPicture(o);
  if (!picture) return callBack(nullptr);
  if (!UIManager::instance) return;
  UIManager::instance->LoadMateralByURLCache(url, picture, [=](const Ref<Texture>& texture) {
    if (texture && picture) {
      UIManager::Motor_DestroyWebTexture(picture);
      showTexture(*picture, texture);
    }
    callBack(texture);
  });
}

void UIManager::LoadMateralByURL(const std::string& url, Graphic* grap, const OnTexture& action) {
  if (auto& fix = hotfix<&UIManager::LoadMateralByURL>) return fix(this, url, grap, action);
  if (!grap) return;
  OnTexture arrived = action;
  // Without an action the texture is simply shown. The graphic isn't tested again in there,
  // because forLatest does that right before it calls.
  if (!action) {
    arrived = [graphic = Ref<Graphic>(grap)](const Ref<Texture>& texture) {
      if (texture) showTexture(*graphic, texture);
    };
  }
  startRoutine(*this, HTTPHelper::LoadTextureFromURL(url, forLatest(url, *grap, arrived)));
}

// Has no step of its own that shows the texture; that is left to the action, as
// Motor_QGUIImageLoadUIMaterialByURLCache does it.
void UIManager::LoadMateralByURLCache(const std::string& url, Graphic* grap,
                                      const OnTexture& action) {
  if (auto& fix = hotfix<&UIManager::LoadMateralByURLCache>) return fix(this, url, grap, action);
  if (!grap) return;
  startRoutine(*this, HTTPHelper::LoadTextureFromURLCache(url, forLatest(url, *grap, action)));
}

void UIManager::Motor_DestroyWebTexture(Object* o) {
  if (auto& fix = hotfix<&UIManager::Motor_DestroyWebTexture>) return fix(o);
  if (Graphic* picture = findPicture(o)) SafeDestroyOldWebTexture(picture);
}

// Decides by owner what may be destroyed. The white texture stays, a WebTextureImage cleans up its
// own picture, and of the rest just a texture with an empty name is destroyed. One that
// LoadWebTextureByURL has named after its address is therefore spared.
void UIManager::SafeDestroyOldWebTexture(Graphic* grap) {
  if (auto& fix = hotfix<&UIManager::SafeDestroyOldWebTexture>) return fix(grap);
  D::guarded([&] {
    Texture* texture = grap ? grap->mainTexture() : nullptr;
    if (!texture || texture == whiteTexture()) return;
    if (auto* shared = grap->object().get<WebTextureImage>())
      return shared->CleanMaterialAndImage();
    if (texture->name().empty()) destroy(texture);  // others belong to somebody
  });
}

// Puts the texture on as it is, null included, and leaves the one shown before alone; a caller
// that owns the old one has to destroy it.
void UIManager::Motor_QGUIRawImageSetTexture(Object* o, Texture* tex) {
  if (auto& fix = hotfix<&UIManager::Motor_QGUIRawImageSetTexture>) return fix(o, tex);
  auto* image = targetOf<RawImage>(o);
  if (!image) return D::LogError("Motor_QGUIRawImageSetTexture: img is null!");
  image->setTexture(tex);
}

// --- Pictures that all who show an address share ---

namespace {

// The object whose web picture is meant, or a line.
SceneObject* findWebObject(Object* o, const char* missing) {
  if (!o) {
    D::LogError(missing);
    return nullptr;
  }
  // Takes either an Image, whose object is then meant, or the object itself. What casts to neither
  // is logged and gives null.
  auto* image = cast<Image>(o);
  SceneObject* object = image ? &image->object() : cast<SceneObject>(o);
  if (!object) D::LogError("LoadWebTextureByURL go == null");
  return object;
}

}  // namespace

static void ClearLRUWebTexture() { WebTextureLRU::Instance()->ClearCache(); }

// Needs an Image on the object and adds the WebTextureImage itself if there is none yet. When the
// object or the Image is missing, an error is logged and the action isn't called.
void UIManager::ReplaceMainTextureByURL_New(Object* o, const std::string& url, const Value& owner,
                                            bool addToLRU, bool cacheToDisk,
                                            const std::string& playfabKey,
                                            const Callback<void(bool)>& action) {
  if (auto& fix = hotfix<&UIManager::ReplaceMainTextureByURL_New>) {
    return fix(o, url, owner, addToLRU, cacheToDisk, playfabKey, action);
  }
  SceneObject* go = findWebObject(o, kNoImage);
  if (!go) return;
  if (!go->get<Image>()) return D::LogError("no Image attach to object: " + go->toText());
  go->getOrAdd<WebTextureImage>()->LoadWebTexture(url, addToLRU, cacheToDisk, playfabKey, action);
}

// Expects a WebTextureImage that is there already, unlike ReplaceMainTextureByURL_New, which adds
// one. The action gets two flags: whether the web picture is shown, and whether the default took
// its place.
void UIManager::LoadWebTextureByURL_New(Object* o, const std::string& url,
                                        const std::string& defaultPath, const Value& owner,
                                        bool addToLRU, bool cacheToDisk,
                                        const std::string& playfabKey,
                                        const Callback<void(bool, bool)>& action) {
  if (auto& fix = hotfix<&UIManager::LoadWebTextureByURL_New>) {
    return fix(o, url, defaultPath, owner, addToLRU, cacheToDisk, playfabKey, action);
  }
  const Ref<SceneObject> go = findWebObject(o, kNoImage);
  if (!go) return;
  auto* picture = go->get<WebTextureImage>();
  if (!picture) return D::LogError("no WebTextureImage attach to object: " + go->toText());
  picture->LoadWebTexture(url, addToLRU, cacheToDisk, playfabKey, [=](bool isShown) {
    // Something newer keeps its place.
    const auto* stamp = go ? go->get<KeyInfo>() : nullptr;
    // The key on the object tells which address it stands for now. If A fails while the key
    // already says B, the default of A must not cover B, and the action gets false twice.
    const bool isLatest = stamp && stamp->m_KeyValue == url;
    if (isShown || defaultPath.empty() || !isLatest) return action(isShown, false);
    // The action waits for the default here, so its second flag is the real result of that load.
    Motor_QGUIImageLoadUIMaterial(go, defaultPath, owner,
                                  [=](bool fallbackResult) { action(false, fallbackResult); });
  });
}

// A missing object is logged, but an object without WebTextureImage is passed over quietly, as
// there is nothing to clean.
void UIManager::DestroyWebTexture_New(Object* o) {
  if (auto& fix = hotfix<&UIManager::DestroyWebTexture_New>) return fix(o);
  SceneObject* go = findWebObject(o, "o == NULL");
  if (auto* picture = go ? go->get<WebTextureImage>() : nullptr) picture->CleanMaterialAndImage();
}

// Loads a shared texture without a widget and hands it to the action, which has to show it.
void UIManager::LoadWebTextureByURL(const std::string& url, const Value& owner, bool cacheToDisk,
                                    const Callback<void(bool, const Ref<Texture>&)>& action) {
  if (auto& fix = hotfix<&UIManager::LoadWebTextureByURL>) {
    return fix(url, owner, cacheToDisk, action);
  }
  WebTextureManager::Instance()
      ->GetWWWTexture(url, owner, cacheToDisk)
      ->OnPromiseEvent(
          [=](const Ref<Texture>& texture) {
            // Others hold it too: only nameless ones are a widget's own.
            if (texture) texture->setName(url);
            action(true, texture);
          },
          [=](const Failure& failure) {
            // A cancelled load ends without a call, so the action must not be relied on for
            // clean-up. Other failures give false and null.
            if (!failure.as<ResourceCancelException>()) action(false, nullptr);
          });
}

// Names the asset by address and owner, the same pair that LoadWebTextureByURL takes.
void UIManager::DestroyWebTexture(const std::string& url, const Value& owner) {
  if (auto& fix = hotfix<&UIManager::DestroyWebTexture>) return fix(url, owner);
  ResourceManagerAsset::Instance().DestroyAsset(url, owner);
}

// --- Cards ---

namespace {

// The newest request of each image; forgotten when it is answered.
std::map<ObjectId, std::string> newestCards;

// Calls back with the texture that was asked for under this identifier.
void askForCard(const std::string& name, const std::string& guid,
                const UIManager::OnTexture& action) {
  // Without a card manager the action isn't called, so what the caller has noted for the answer
  // stays noted.
  auto* cards = NewCardResourceManager::Instance();
  if (!cards) return;
  cards->GetTextureAsync(name, guid, [=](const std::string& answered, const Ref<Texture>& texture) {
    if (answered == guid) action(texture);
  });
}

// Shows one card on one image, where the newest request wins. With card A and then card B, the
// entry holds B's identifier, so A's answer is dropped whichever comes first.
void showCard(RawImage* img, const std::string& name, std::optional<Color> tint) {
  const Ref<RawImage> image = img;
  const std::string guid = newGuid();
  // Noted before asking, so that an answer given within the call already finds its entry.
  if (image) newestCards[image.id()] = guid;
  askForCard(name, guid, [=](const Ref<Texture>& texture) {
    auto newest = newestCards.find(image.id());
    if (newest == newestCards.end() || newest->second != guid) return;
    // The entry is erased before the image is tested, so that it also goes when the image has
    // ended meanwhile.
    newestCards.erase(newest);
    if (!image) return;
    image->setTexture(texture);
    if (tint) image->setColor(*tint);
  });
}

}  // namespace

// Passes each answer on without comparing identifiers; GetCardTextureWithCheck does compare them.
static void GetCardTexture(const std::string& path, const UIManager::OnTexture& action) {
  auto* cards = NewCardResourceManager::Instance();
  if (!cards) return;
  cards->GetTextureAsync(path, newGuid(),
                         [=](const std::string&, const Ref<Texture>& texture) { action(texture); });
}

static void GetCardTextureWithCheck(const std::string& path, const UIManager::OnTexture& action) {
  askForCard(path, newGuid(), action);
}

void UIManager::UpdateCardTexture(RawImage* imgBg, RawImage* imgContext,
                                  const std::string& cardFrontBg,
                                  const std::string& cardFrontContent,
                                  const std::string& cardFrontColor) {
  if (auto& fix = hotfix<&UIManager::UpdateCardTexture>) {
    return fix(imgBg, imgContext, cardFrontBg, cardFrontContent, cardFrontColor);
  }
  showCard(imgBg, cardFrontBg, {});
  // A colour that can't be parsed becomes white. The background above gets no tint, so its image
  // keeps the colour it has.
  showCard(imgContext, cardFrontContent, parseColor(cardFrontColor).value_or(kWhite));
}

void UIManager::UpdateMat4Card(Image* img, const std::string& cardFrontBg,
                               const std::string& cardFrontContent) {
  if (auto& fix = hotfix<&UIManager::UpdateMat4Card>) {
    return fix(img, cardFrontBg, cardFrontContent);
  }
  if (!img) {
    return D::LogErrorFormat("img is null in UpdateMat4Card,front:{0},content:{1}", cardFrontBg,
                             cardFrontContent);
  }
  // Gathers the two textures, which may arrive in either order. Both callbacks share one of these,
  // and it lives as long as they do.
  struct Face {
    Ref<Texture> background, content;
    int arrived = 0;
  };
  auto face = std::make_shared<Face>();
  const Ref<Image> image = img;
  // One identifier covers both halves, so a newer call for this image makes both old answers void
  // together. It is separate from the two identifiers sent with the questions.
  const std::string request = newestCards[img->id()] = newGuid();
  auto take = [=](Ref<Texture> Face::*part) {
    return [=](const Ref<Texture>& texture) {
      auto newest = newestCards.find(image.id());
      if (newest == newestCards.end() || newest->second != request) return;
      (*face).*part = texture;
      // The first answer takes the count to 1 and stops here, the second takes it to 2 and goes
      // on. An answer without a texture counts too.
      if (++face->arrived < 2) return;
      newestCards.erase(newest);
      if (!image) return;
      // The textures are set on a new material made from the present one, not on the present one
      // itself.
      const Ref<Material> material = make<Material>(image->material());
      material->setTexture("_BackGroundTex", face->background);
      material->setTexture("_DecoTex1", face->content);
      image->setMaterial(material);
    };
  };
  // The callback in askForCard keeps its own copy of the identifier, so a later call may overwrite
  // this field while an answer is still due.
  _cardFrontBgGuid = newGuid();
  askForCard(cardFrontBg, _cardFrontBgGuid, take(&Face::background));
  _cardFrontContentGuid = newGuid();
  askForCard(cardFrontContent, _cardFrontContentGuid, take(&Face::content));
}

void UIManager::describeWebTextures(Class<UIManager>& c) {
  c.fields<&UIManager::_cardFrontBgGuid, &UIManager::_cardFrontContentGuid>();
  c.methods<&UIManager::Motor_QGUIImageLoadUIMaterialByURL,
            &Motor_QGUIImageLoadUIMaterialByURLCache, &UIManager::LoadMateralByURL,
            &UIManager::LoadMateralByURLCache, &UIManager::Motor_DestroyWebTexture,
            &UIManager::SafeDestroyOldWebTexture, &UIManager::Motor_QGUIRawImageSetTexture,
            &ClearLRUWebTexture, &UIManager::ReplaceMainTextureByURL_New,
            &UIManager::LoadWebTextureByURL_New, &UIManager::DestroyWebTexture_New,
            &UIManager::LoadWebTextureByURL, &UIManager::DestroyWebTexture, &GetCardTexture,
            &GetCardTextureWithCheck, &UIManager::UpdateCardTexture, &UIManager::UpdateMat4Card>();
}

}  // namespace kvrn
