/*
 * Gives scripts one set of helpers for scene objects, renderers, numbers, texts, times, web
 * requests and archives. Each member except describe first asks for a hotfix and, where one is
 * set, hands it the whole call; the file-local functions have no such step. Recursive members call
 * themselves through their public name, so a hotfix is asked for again at every child. Null is
 * treated in two ways: helpers that go through present throw, while those that test the pointer
 * return quietly. describe puts members and file-local functions under the same class name.
 */
#include "core/helpers/extensions.h"

#include <charconv>

#include "core/logger.h"
#include "engine/base/files.h"
#include "engine/base/hash.h"
#include "engine/base/scalars.h"
#include "engine/base/text.h"
#include "engine/base/zip.h"
#include "engine/device/device.h"
#include "engine/frame/clock.h"
#include "engine/render/renderer.h"
#include "engine/scene/scene_object.h"
#include "engine/web/host_names.h"
#include "engine/web/web_request.h"
#include "ui/manager/ui_manager.h"

namespace kvrn {

namespace {

// Throws for a missing object.
template <class T>
T& present(T* object) {
  // The check lies in following the Ref, which throws when it is empty; following the bare null
  // pointer would be undefined.
  return *Ref<T>(object);
}

// Runs the work on the objects right below, one by one.
template <class Work>
void eachChild(SceneObject& go, const Work& work) {
  // The count is read anew each round, so children that the work appends are visited too. The work
  // must not remove its child: the next one would move into that place and be skipped.
  for (int i = 0; i < go.transform().childCount(); ++i) work(&go.transform().child(i)->object());
}

void removeChild(Transform& child) {
  // Detached first, so that the parent's count falls at once. DestroyChildren loops until that
  // count is 0 and must not depend on when the destruction takes effect.
  child.setParent(nullptr);
  destroy(&child.object());
}

void moveQueue(Material& material, int32_t move) {
  // The offset within the thousand is kept: 3050 with move -1 becomes 2050, and 2050 with move 1
  // becomes 3050. Other moves, and queues outside the range for that move, change nothing.
  int queue = material.queue();
  if (move == -1 && queue >= 3000 && queue < 4000) material.setQueue(queue - 1000);
  if (move == 1 && queue >= 2000 && queue < 3000) material.setQueue(queue + 1000);
}

// The nearest number that fits; the value is whole.
int32_t toInt(float value) {
  // This is 2 to the 31st, which a float holds exactly; INT32_MAX itself would be rounded up to
  // it. Casting a float beyond the range of int32_t is undefined, so both ends are tested first.
  // NaN fails both tests and gives INT32_MIN.
  constexpr float end = 2147483648.f;
  if (value >= end) return INT32_MAX;
  return value >= -end ? static_cast<int32_t>(value) : INT32_MIN;
}

}  // namespace

// --- Scene objects and transforms ---

void Extensions::SetLayer(SceneObject* go, int32_t layer) {
  if (auto& fix = hotfix<&Extensions::SetLayer>) return fix(go, layer);
  present(go).setLayer(layer);
  eachChild(*go, [&](SceneObject* child) { SetLayer(child, layer); });
}

void Extensions::SetLayerRecursively(SceneObject* go, int32_t layer) {
  if (auto& fix = hotfix<&Extensions::SetLayerRecursively>) return fix(go, layer);
  // A hotfix for SetLayer therefore reaches this name too, while one for this name leaves SetLayer
  // alone.
  SetLayer(go, layer);
}

// Takes the first child again and again instead of counting up, since every removal moves the
// others down by one place.
void Extensions::DestroyChildren(Transform* transform) {
  if (auto& fix = hotfix<&Extensions::DestroyChildren>) return fix(transform);
  while (present(transform).childCount() > 0) removeChild(*transform->child(0));
}

void Extensions::RemoveAllChildren(Transform* transform) {
  if (auto& fix = hotfix<&Extensions::RemoveAllChildren>) return fix(transform);
  // The null test is the difference from DestroyChildren, which throws for a missing transform.
  if (transform) DestroyChildren(transform);
}

void Extensions::RemoveLastChild(Transform* transform) {
  if (auto& fix = hotfix<&Extensions::RemoveLastChild>) return fix(transform);
  if (transform && transform->childCount() > 0) {
    removeChild(*transform->child(transform->childCount() - 1));
  }
}

void Extensions::SetActiveIfNecessary(SceneObject* go, bool active) {
  if (auto& fix = hotfix<&Extensions::SetActiveIfNecessary>) return fix(go, active);
  // An object already in the wanted state is left alone, which spares whatever setActive would set
  // off.
  if (present(go).activeSelf() != active) go->setActive(active);
}

void Extensions::SetLocalPositionX(Transform* transform, float x) {
  if (auto& fix = hotfix<&Extensions::SetLocalPositionX>) return fix(transform, x);
  // All three coordinates are written at once, so the other two are read first and put back
  // unchanged.
  Vec3 old = present(transform).localPosition();
  transform->setLocalPosition({x, old.y, old.z});
}

static void SetLocalPositionY(Transform* transform, float y) {
  Vec3 old = present(transform).localPosition();
  transform->setLocalPosition({old.x, y, old.z});
}

void Extensions::SetLocalPositionZ(Transform* transform, float z) {
  if (auto& fix = hotfix<&Extensions::SetLocalPositionZ>) return fix(transform, z);
  Vec3 old = present(transform).localPosition();
  transform->setLocalPosition({old.x, old.y, z});
}

static void SetPositionX(Transform* transform, float x) {
  Vec3 old = present(transform).position();
  transform->setPosition({x, old.y, old.z});
}

static void SetPositionY(Transform* transform, float y) {
  Vec3 old = present(transform).position();
  transform->setPosition({old.x, y, old.z});
}

static void SetPositionZ(Transform* transform, float z) {
  Vec3 old = present(transform).position();
  transform->setPosition({old.x, old.y, z});
}

static void SetLocalPositionXYZ(SceneObject* go, float x, float y, float z) {
  present(go).transform().setLocalPosition({x, y, z});
}

static void SetLocalScaleXYZ(SceneObject* go, float x, float y, float z) {
  present(go).transform().setLocalScale({x, y, z});
}

static void GetLocalPosXYZ(SceneObject* go, float& x, float& y, float& z) {
  Vec3 position = present(go).transform().localPosition();
  x = position.x, y = position.y, z = position.z;
}

static void GetLocalScaleXYZ(SceneObject* go, float& x, float& y, float& z) {
  Vec3 scale = present(go).transform().localScale();
  x = scale.x, y = scale.y, z = scale.z;
}

// The angles about the other two axes become 0.
static void SetLocalRotationX(Transform* transform, float degrees) {
  present(transform).setLocalEuler({degrees, 0, 0});
}

// As with X, the other two angles are lost: (30, 40, 50) set to 90 becomes (0, 90, 0).
void Extensions::SetLocalRotationY(Transform* transform, float degrees) {
  if (auto& fix = hotfix<&Extensions::SetLocalRotationY>) return fix(transform, degrees);
  present(transform).setLocalEuler({0, degrees, 0});
}

void Extensions::SetLocalRotationZ(Transform* transform, float degrees) {
  if (auto& fix = hotfix<&Extensions::SetLocalRotationZ>) return fix(transform, degrees);
  present(transform).setLocalEuler({0, 0, degrees});
}

static bool IsNull(SceneObject* go) { return !go; }

// Whether it is a scene object, a component or an asset that still exists.
static bool IsMotorObjectValid(const Value& object) {
  Object* held = object.object();
  return cast<SceneObject>(held) || cast<Component>(held) || cast<Asset>(held);
}

// --- Renderers ---

void Extensions::SetGoRenderQueue(SceneObject* go, int32_t queue) {
  if (auto& fix = hotfix<&Extensions::SetGoRenderQueue>) return fix(go, queue);
  if (!go) return;
  if (auto* renderer = go->get<Renderer>()) {
    for (Material* material : renderer->ownMaterials()) {
      if (material) material->setQueue(queue);
    }
  }
  // Reached without a renderer as well, so an object that merely groups others does not stop the
  // walk.
  eachChild(*go, [&](SceneObject* child) { SetGoRenderQueue(child, queue); });
}

void Extensions::SetRenderQueueRecursively(SceneObject* go, int32_t queue) {
  if (auto& fix = hotfix<&Extensions::SetRenderQueueRecursively>) return fix(go, queue);
  SetGoRenderQueue(go, queue);
}

void Extensions::EnableRender(SceneObject* go, bool enabled) {
  if (auto& fix = hotfix<&Extensions::EnableRender>) return fix(go, enabled);
  if (!go) return;
  // Below an inactive object nothing is active, but its own renderers count.
  for (Renderer* renderer : go->isActive() ? go->getAllBelow<Renderer>() : go->getAll<Renderer>()) {
    if (renderer->enabled() != enabled) renderer->setEnabled(enabled);
  }
}

void Extensions::SetShaderFloatProp(SceneObject* go, int32_t property, float value,
                                    int32_t queueMove) {
  if (auto& fix = hotfix<&Extensions::SetShaderFloatProp>) {
    return fix(go, property, value, queueMove);
  }
  // A missing object throws here, unlike in SetGoRenderQueue; a missing renderer is passed over.
  auto* renderer = present(go).get<Renderer>();
  if (!renderer) return;
  for (Material* material : renderer->ownMaterials()) {
    if (!material) continue;
    material->setNumber(property, value);
    moveQueue(*material, queueMove);
  }
}

void Extensions::SetShaderFloatPropR(SceneObject* go, int32_t property, float value,
                                     int32_t queueMove) {
  if (auto& fix = hotfix<&Extensions::SetShaderFloatPropR>) {
    return fix(go, property, value, queueMove);
  }
  // An object without a renderer makes this call return early, but its children are still visited
  // below.
  SetShaderFloatProp(go, property, value, queueMove);
  eachChild(*go,
            [&](SceneObject* child) { SetShaderFloatPropR(child, property, value, queueMove); });
}

void Extensions::SetShaderFloatPropRecursive(SceneObject* go, int32_t property, float value,
                                             int32_t queueMove) {
  if (auto& fix = hotfix<&Extensions::SetShaderFloatPropRecursive>) {
    return fix(go, property, value, queueMove);
  }
  SetShaderFloatPropR(go, property, value, queueMove);
}

static Color SetColorFromRGBA32(Color, int32_t r, int32_t g, int32_t b, int32_t a) {
  // Clamped before narrowing: 300 becomes 255, where the bare cast would give 44, and -1 becomes 0
  // instead of 255.
  auto channel = [](int32_t value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); };
  return toColor(Color32{channel(r), channel(g), channel(b), channel(a)});
}

// --- Numbers and texts ---

float Extensions::Truncate(float value, int32_t digits) {
  if (auto& fix = hotfix<overload<float(float, int32_t)>(&Extensions::Truncate)>) {
    return fix(value, digits);
  }
  // to_chars writes no terminating zero; the zeros that fill the array from the start serve as
  // one.
  char text[40] = "";
  // Going through seven significant digits gives the double the decimal number that the float
  // stands for. 0.7f widened directly is about 0.69999999, which cut to one digit would give 0.6;
  // by way of the text 7.000000e-01 it gives 0.7.
  std::to_chars(text, std::end(text), value, std::chars_format::scientific, 6);
  return static_cast<float>(Truncate(readNumber<double>(text), digits));
}

double Extensions::Truncate(double value, int32_t digits) {
  if (auto& fix = hotfix<overload<double(double, int32_t)>(&Extensions::Truncate)>) {
    return fix(value, digits);
  }
  // With 2 digits 1.239 becomes 123.9, then 123, then 1.23. The cut is toward zero, so -1.239
  // gives -1.23. Negative digits cut before the point: -2 turns 1234 into 1200.
  double unit = std::pow(10, digits);
  return std::trunc(value * unit) / unit;
}

static int32_t RoundToInt(float value) {  // halves to the even number
  // So 2.5 gives 2 and 3.5 gives 4.
  return toInt(roundHalfEven(value));
}

static int32_t CeilToInt(float value) { return toInt(std::ceil(value)); }

// Rounds down for negative numbers too: -1.5 gives -2, while CeilToInt gives -1.
static int32_t FloorToInt(float value) { return toInt(std::floor(value)); }

static bool IsNumeric(const std::string& text) {  // 0 to 9 and nothing else
  // The empty text has to be ruled out by itself, as the search finds no wrong character in it.
  // "-5" and "1.5" are not numeric here.
  return !text.empty() && text.find_first_not_of("0123456789") == std::string::npos;
}

static std::string NumericString(const std::string& text) {
  std::string digits;
  // Walks by characters and not by bytes, since one character may take several. takeCharacter
  // shortens the rest, which is what ends the loop; "a1b2" gives "12".
  for (std::string_view rest = text; !rest.empty();) {
    char32_t character = takeCharacter(rest);
    if (isDigit(character)) appendCharacter(digits, character);
  }
  return digits;
}

// Removes the plain space alone; tabs and line breaks stay.
static std::string RemoveBlank(const std::string& text) { return replaceAll(text, " ", ""); }

// --- Times ---

static DateTime UnixTimeStampToDateTime(double seconds) {  // a local one
  return DateTime::fromUnixSeconds(seconds).toLocal();
}

static double DateTimeToUnixTimeStamp(const DateTime& time) { return time.unixSeconds(); }

static int32_t GetUTCTomorrowSeconds() {  // until the next midnight
  DateTime now = DateTime::utcNow();
  // A day less the time since midnight UTC: at 23:59:30 that leaves 30. Parts of a second are
  // rounded down, so the last second of the day gives 0.
  Ticks rest = std::chrono::days(1) - (now - now.date());
  return static_cast<int32_t>(std::chrono::floor<std::chrono::seconds>(rest).count());
}

static std::string FormatSeconds(int64_t duration) {  // "01:02:03", without whole days
  // 90061 seconds are a day, an hour, a minute and a second, and give "01:01:01".
  return formatText("{0:00}:{1:00}:{2:00}",
                    {duration / 3600 % 24, duration / 60 % 60, duration % 60});
}

std::string Extensions::FormatDateTimeNow(const std::string& pattern) {
  if (auto& fix = hotfix<&Extensions::FormatDateTimeNow>) return fix(pattern);
  return DateTime::localNow().text(pattern);
}

static std::string FormatDateTimeUtcNow(const std::string& pattern) {
  return DateTime::utcNow().text(pattern);
}

// --- Web and network ---

std::string Extensions::GetVersionName() {
  if (auto& fix = hotfix<&Extensions::GetVersionName>) return fix();
  return Device::applicationVersion;
}

std::string Extensions::GetLocalIp() {
  if (auto& fix = hotfix<&Extensions::GetLocalIp>) return fix();
  for (auto& address : resolve(hostName())) {
    // IPv6 addresses are written with colons and IPv4 ones are not, so this picks the first IPv4
    // address.
    if (address.find(':') == std::string::npos) return address;
  }
  return "";
}

bool Extensions::IsOK(WebRequest* request) {
  if (auto& fix = hotfix<&Extensions::IsOK>) return fix(request);
  // The error text is the whole test, so the request decides what counts as an error.
  return present(request).errorText().empty();
}

static std::string WebRequestAuthHeader(const std::string& user, const std::string& password) {
  // The header value of HTTP Basic authentication: "a" and "b" are joined to "a:b", which is
  // "YTpi" in base64. A user name must not contain a colon, because the receiver splits at the
  // first one.
  return "Basic " + base64(singleBytes(user + ":" + password, 0x100));
}

std::string Extensions::MakeTimestampURL(const std::string& url) {
  if (auto& fix = hotfix<&Extensions::MakeTimestampURL>) return fix(url);
  // A failure is logged and answered with the URL as it came, so the caller still has an address
  // to ask.
  try {
    bool isWeb = url.starts_with("http://") || url.starts_with("https://");
    if (!isWeb || IsExceptURL(url)) return url;
    // A URL that already has a "?" gets a further parameter after "&". The tick count changes with
    // time, so a later request differs from the one before.
    return url + (IsParameterURL(url) ? "&" : "?") +
           "timestamp=" + std::to_string(DateTime::localNow().ticks().count());
  } catch (const std::exception& error) {
    D::LogErrorFormat("MakeTimestampURL ex: {0}", error.what());
    return url;
  }
}

bool Extensions::IsExceptURL(const std::string& url) {
  if (auto& fix = hotfix<&Extensions::IsExceptURL>) return fix(url);
  // The comparison minds the case of letters, and the first prefix that fits ends the search.
  return std::any_of(URL_EXCEPTIONS.begin(), URL_EXCEPTIONS.end(),
                     [&](const std::string& prefix) { return url.starts_with(prefix); });
}

bool Extensions::IsParameterURL(const std::string& url) {
  if (auto& fix = hotfix<&Extensions::IsParameterURL>) return fix(url);
  return contains(url, "?");
}

// --- Lists, buttons, archives ---

bool Extensions::FilterLoopRectBottom(SceneObject* list) {
  if (auto& fix = hotfix<&Extensions::FilterLoopRectBottom>) return fix(list);
  // Drops entries whose list is gone; the map would otherwise grow with each list that ever asked.
  std::erase_if(_loopRectDict, [](auto& entry) { return entry.first.isNone(); });
  int64_t now = engine::clock().frame();
  // Enters the current frame for a new list and leaves the stored frame of a known one alone, in a
  // single lookup.
  auto [entry, isNew] = _loopRectDict.try_emplace(&present(list), now);
  // If FilterFrames were 10, a list accepted in frame 100 would be refused up to frame 110 and
  // accepted in 111. A refusal does not touch the stored frame, so constant calls cannot put the
  // next acceptance off.
  if (!isNew && now - entry->second <= FilterFrames) return false;
  entry->second = now;
  return true;
}

std::optional<ListenerId> Extensions::AddListenerExt(UiEvent<>* click, Callback<void()> callback) {
  if (auto& fix = hotfix<&Extensions::AddListenerExt>) return fix(click, callback);
  // The callback is captured by value, since the listener runs long after this call has returned.
  return present(click).add([callback] {
    UIManager::setInInUIClickedRecording(true);
    try {
      callback();
    } catch (...) {
      // Lowered here as well, because the line after the try block is not reached when the
      // callback throws, and the flag would stay up after the click.
      UIManager::setInInUIClickedRecording(false);
      throw;
    }
    UIManager::setInInUIClickedRecording(false);
  });
}

void Extensions::ExtractToDirectory(const std::string& archive, const std::string& folder,
                                    bool overwrite) {
  if (auto& fix = hotfix<&Extensions::ExtractToDirectory>) return fix(archive, folder, overwrite);
  // With overwrite a file that is already there is replaced; without it, it makes the extraction
  // fail.
  const auto existing = overwrite ? ZipExisting::Replace : ZipExisting::Fail;
  ZipArchive::openFile(archive)->extract(overwrite ? ownPath(folder) : folder, existing);
}

void Extensions::describe(Class<Extensions>& c) {
  c.name("Extensions");
  c.methods<&Extensions::SetLayer, &Extensions::SetLayerRecursively, &Extensions::DestroyChildren,
            &Extensions::RemoveAllChildren, &Extensions::RemoveLastChild,
            &Extensions::SetActiveIfNecessary, &Extensions::SetLocalPositionX, &SetLocalPositionY,
            &Extensions::SetLocalPositionZ, &SetPositionX, &SetPositionY, &SetPositionZ,
            &SetLocalPositionXYZ, &SetLocalScaleXYZ, &GetLocalPosXYZ, &GetLocalScaleXYZ,
            &SetLocalRotationX, &Extensions::SetLocalRotationY, &Extensions::SetLocalRotationZ,
            &IsNull, &IsMotorObjectValid>();

  c.methods<&Extensions::SetGoRenderQueue, &Extensions::SetRenderQueueRecursively,
            &Extensions::EnableRender, &Extensions::SetShaderFloatProp,
            &Extensions::SetShaderFloatPropR, &Extensions::SetShaderFloatPropRecursive,
            &SetColorFromRGBA32>();

  // Each overload is named by its signature, here as in its hotfix test, so one can be replaced
  // without the other.
  c.method<overload<float(float, int32_t)>(&Extensions::Truncate)>();
  c.method<overload<double(double, int32_t)>(&Extensions::Truncate)>();
  c.methods<&RoundToInt, &CeilToInt, &FloorToInt, &IsNumeric, &NumericString, &RemoveBlank>();

  c.methods<&UnixTimeStampToDateTime, &DateTimeToUnixTimeStamp, &GetUTCTomorrowSeconds,
            &FormatSeconds, &Extensions::FormatDateTimeNow, &FormatDateTimeUtcNow>();

  c.methods<&Extensions::GetVersionName, &Extensions::GetLocalIp, &Extensions::IsOK,
            &WebRequestAuthHeader, &Extensions::MakeTimestampURL, &Extensions::IsExceptURL,
            &Extensions::IsParameterURL>();
  c.field<&Extensions::URL_EXCEPTIONS>();

  c.fields<&Extensions::_loopRectDict, &Extensions::FilterFrames>();
  c.methods<&Extensions::FilterLoopRectBottom, &Extensions::AddListenerExt,
            &Extensions::ExtractToDirectory>();
}

}  // namespace kvrn
