// Operations that other types lack. A missing object is the caller's error, and throws, unless said
// otherwise.
#pragma once

#include "engine/canvas/ui_event.h"
#include "engine/scene/scene_object.h"

namespace engine {
class WebRequest;
}  // namespace engine

namespace kvrn {

using namespace engine;

class Extensions {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<Extensions>& c);

  // --- Scene objects and transforms ---
  static void SetLayer(SceneObject* go, int32_t layer);  // of everything below, too
  static void SetLayerRecursively(SceneObject* go, int32_t layer);
  // The children leave at once and are destroyed when the frame ends.
  static void DestroyChildren(Transform* transform);
  static void RemoveAllChildren(Transform* transform);  // none is fine
  static void RemoveLastChild(Transform* transform);    // none is fine
  static void SetActiveIfNecessary(SceneObject* go, bool active);

  static void SetLocalPositionX(Transform* transform, float x);
  static void SetLocalPositionZ(Transform* transform, float z);
  // The angles about the other two axes become 0.
  static void SetLocalRotationY(Transform* transform, float degrees);
  static void SetLocalRotationZ(Transform* transform, float degrees);

  // --- Renderers, each with materials of its own ---
  static void SetGoRenderQueue(SceneObject* go, int32_t queue);  // below, too; none is fine
  static void SetRenderQueueRecursively(SceneObject* go, int32_t queue);
  static void EnableRender(SceneObject* go, bool enabled);  // below, too; none is fine
  // A move of -1 puts transparent materials among the solid ones, 1 brings them back, 0 leaves
  // them.
  static void SetShaderFloatProp(SceneObject* go, int32_t property, float value, int32_t queueMove);
  static void SetShaderFloatPropR(SceneObject* go, int32_t property, float value,
                                  int32_t queueMove);  // below, too
  static void SetShaderFloatPropRecursive(SceneObject* go, int32_t property, float value,
                                          int32_t queueMove);

  // --- Numbers and texts ---
  // Cut to that many decimals. A float is taken as the seven digits that it is good for.
  static float Truncate(float value, int32_t digits);
  static double Truncate(double value, int32_t digits);

  // --- Times ---
  static std::string FormatDateTimeNow(const std::string& pattern);

  // --- Web and network ---
  static std::string GetVersionName();  // of the application
  // The device's first IPv4 address, "" without one. Blocks while names are resolved.
  static std::string GetLocalIp();
  static bool IsOK(WebRequest* request);
  // Makes a web address one that no cache knows. Never fails.
  static std::string MakeTimestampURL(const std::string& url);
  static bool IsExceptURL(const std::string& url);
  static bool IsParameterURL(const std::string& url);
  // Hosts of profile pictures, whose addresses are signed as they are.
  static inline std::vector<std::string> URL_EXCEPTIONS = {"https://graph.facebook.com/",
                                                           "https://platform-lookaside.fbsbx.com/"};

  // --- Lists, buttons, archives ---
  // Whether a list that has reached its bottom may tell: not again within so many frames.
  static bool FilterLoopRectBottom(SceneObject* list);
  static inline int32_t FilterFrames = 5;
  // While the callback runs, the click counts as one that is being recorded. Answers the listener,
  // by which the event can remove it; a script in place of this needn't.
  static std::optional<ListenerId> AddListenerExt(UiEvent<>* click, Callback<void()> callback);
  // Throws at a file that exists, unless it may be replaced.
  static void ExtractToDirectory(const std::string& archive, const std::string& folder,
                                 bool overwrite);

 private:
  static inline std::unordered_map<Value, int64_t, ValueHash> _loopRectDict;  // by frame
};

}  // namespace kvrn
