/*
 * Moves one property of an object from a start to an end value over time. Play looks up the
 * components, may take the current value as the start, and begins at once or after a delay. From
 * then on onUpdate adds up the time and show turns it into a value and writes it. At the end
 * finish either plays again, for the loops, or tells the listeners. The static functions set up
 * such animations and take one that already exists for the same property before they add another.
 */
#include "ui/motion/ui_animation.h"

#include "core/logger.h"
#include "engine/canvas/fade_group.h"
#include "engine/canvas/label.h"
#include "engine/frame/clock.h"
#include "engine/scene/renewal.h"

namespace kvrn {

namespace {

using Type = UIAnimation::Type;
using Loop = UIAnimation::LoopType;
using Style = UIAnimation::Style;
// These names also appear in the error of findTarget and become the names of the short functions
// in describeShort.
static const Enumeration typeNames(
    "UIAnimation.Type",
    constants<Type::PositionX, Type::PositionY, Type::PositionZ, Type::ScaleX, Type::ScaleY,
              Type::RotationZ, Type::Width, Type::Height, Type::Color, Type::Alpha, Type::Bezier>);
static const Enumeration loopNames("UIAnimation.LoopType",
                                   constants<Loop::None, Loop::Repeat, Loop::Reverse>);
static const Enumeration styleNames(
    "UIAnimation.Style", constants<Style::Linear, Style::EaseIn, Style::EaseOut, Style::Custom>);

// Where the types of a single number find it, in their order.
struct Place {
  Vec3 (*get)(const RectTransform&);
  void (*set)(RectTransform&, Vec3);
  // Which component of the vector is animated; get and set always handle the whole vector.
  int axis;
};
template <auto Get, auto Set>
constexpr Place along(int axis) {
  return {[](const RectTransform& rect) { return Vec3((rect.*Get)()); },
          [](RectTransform& rect, Vec3 value) { (rect.*Set)(value); }, axis};
}
constexpr auto position = along<&RectTransform::anchoredPosition3D,  //
                                &RectTransform::setAnchoredPosition3D>;
constexpr auto scale = along<&Transform::localScale, &Transform::setLocalScale>;
constexpr auto rotation = along<&Transform::localEuler, &Transform::setLocalEuler>;
// A size has two numbers. The third is filled with 0 for reading and dropped again for writing.
constexpr Place size(int axis) {
  return {[](const RectTransform& rect) { return Vec3(rect.size(), 0); },
          [](RectTransform& rect, Vec3 value) { rect.setSize(Vec2(value)); }, axis};
}
// Indexed by the number of Type, so the order must follow its first eight values. A new
// single-number type has to be inserted at the same position in both.
constexpr Place places[] = {position(0), position(1), position(2), scale(0),
                            scale(1),    rotation(2), size(0),     size(1)};

// Null for Color, Alpha and Bezier, which lie beyond the table; callers then handle these by
// themselves.
const Place* placeOf(Type type) {
  const auto number = static_cast<size_t>(type);
  return number < std::size(places) ? &places[number] : nullptr;
}

}  // namespace

// --- One run ---

void UIAnimation::Play() {
  // Also ends a delay that is still running, which would otherwise call begin in the middle of the
  // new run.
  Stop();
  if (!findTarget()) return;
  // Read before the delay, so what moves the object while it waits doesn't change the start value.
  if (useCurrentFrom) takeCurrent();
  if (startOnFirstFrame) show(0);
  if (startDelay > 0)
    waiting_ = startRoutine(*this, wait(this, startDelay));
  else
    begin();
}

void UIAnimation::Stop() {
  // Nothing is written to the property and no listener is called, so a stopped animation stays
  // where it was.
  stopRoutine(std::exchange(waiting_, nullptr));
  isPlaying = false;
}

static const ListenerId renewing = onRenewed<UIAnimation>([](UIAnimation& self) { self.Stop(); });

Routine UIAnimation::wait(Ref<UIAnimation> self, float delay) {
  co_await seconds(delay);
  self->begin();
}

void UIAnimation::begin() {
  isPlaying = true;
  elapsedTime = 0;
}

// Looks the components up anew for each run. Scale and rotation belong to every transform and need
// no rectangle; position, size and the curve do. On false an error is logged and Play leaves the
// animation stopped.
bool UIAnimation::findTarget() {
  rectT = transform().rect();
  graphic = object().get<Graphic>();
  canvasGroup = object().get<FadeGroup>();
  const char* missing = nullptr;
  if (type == Type::Color) {
    if (!graphic) missing = "Graphic";
  } else if (type == Type::Alpha) {
    if (!canvasGroup) missing = "CanvasGroup";
  } else if (!rectT && type != Type::ScaleX && type != Type::ScaleY && type != Type::RotationZ) {
    missing = "RectTransform";
  }
  if (!missing) return true;
  D::LogErrorFormat(
      object(),
      "[UIAnimation] Cannot play {0} animation on GameObject {1}: There is no {2} component.",
      typeNames.name(static_cast<int64_t>(type)), object().name(), missing);
  return false;
}

void UIAnimation::takeCurrent() {
  // Every transform can be read as a rectangle.
  if (const Place* place = placeOf(type)) {
    // Overwrites the start field itself, so a value set there before is lost.
    fromValue = place->get(static_cast<RectTransform&>(transform()))[place->axis];
  } else if (type == Type::Color) {
    fromColor = graphic->color();
  } else if (type == Type::Alpha) {
    fromValue = canvasGroup->alpha();
  } else if (type == Type::Bezier) {
    bezierFromPos = rectT->anchoredPosition3D();
  }
}

void UIAnimation::show(float time) {
  // Time beyond the end is cut off, so a late frame still lands on the end. A duration of 0 or
  // less counts as done and avoids a division by zero.
  float way = duration > 0 ? std::min(time, duration) / duration : 1;
  // For example, from 0 to 300 in 2 seconds, after 0.5 seconds: way is 0.25, which gives 75 when
  // linear, about 4.7 with EaseIn and about 173.4 with EaseOut.
  if (style == Style::EaseIn) way = way * way * way;
  if (style == Style::EaseOut) way = 1 - (1 - way) * (1 - way) * (1 - way);
  if (style == Style::Custom) way = animationCurve.evaluate(way);
  const float value = fromValue + (toValue - fromValue) * way;
  if (const Place* place = placeOf(type)) {
    auto& rect = static_cast<RectTransform&>(transform());
    // The other axes are read fresh and written back as they are, so one animation for X and one
    // for Y can run at the same time.
    Vec3 all = place->get(rect);
    all[place->axis] = value;
    place->set(rect, all);
  } else if (type == Type::Color) {
    if (graphic) graphic->setColor(lerp(fromColor, toColor, way));
  } else if (type == Type::Alpha) {
    if (canvasGroup) canvasGroup->setAlpha(value);
  } else if (type == Type::Bezier) {
    rectT->setAnchoredPosition3D(
        CalculateCubicBezierPoint(bezierFromPos, bezierCenterPos, bezierToPos, way));
  }
}

void UIAnimation::onStarted() {
  if (playOnStart) Play();
}

void UIAnimation::onUpdate() {
  if (!isPlaying) return;
  // With a duration of 0 the first update shows the end value and finishes.
  elapsedTime += engine::clock().frameTime();
  show(elapsedTime);
  // Whoever heard of the change may have stopped it.
  if (isPlaying && elapsedTime >= duration) finish();
}

void UIAnimation::finish() {
  isPlaying = false;
  // Loops go through Play, so the start delay passes again before each run and the listeners hear
  // nothing. Time beyond the end isn't carried over.
  if (loopType == LoopType::Repeat) return Play();
  if (loopType == LoopType::Reverse) {
    // The next run uses the swapped start as it stands instead of reading the object. A run from 0
    // to 300 is followed by one from 300 to 0, and then by the first again.
    useCurrentFrom = false;
    std::swap(fromValue, toValue);
    std::swap(fromColor, toColor);
    return Play();
  }
  // Comes before the listeners are called, so that one that asks for the same type gets a new
  // animation: GetUIAnimation passes over those that are doomed. SwapText relies on this.
  if (destroyOnFinish) destroy(this);
  OnAnimationFinished->raise(&object());
}

// --- Making them ---

UIAnimation* UIAnimation::GetUIAnimation(const Ref<SceneObject>& object, Type type) {
  for (auto* animation : object->getAll<UIAnimation>()) {
    if (animation->type == type && !isDoomed(animation)) return animation;
  }
  auto* animation = object->add<UIAnimation>();
  animation->type = type;
  return animation;
}

UIAnimation* UIAnimation::CreateUIAnimation(const Ref<SceneObject>& object, Type type,
                                            float duration, bool useCurrentFrom) {
  // This may be one that was used before. Its style, loop type, delay, id and listeners stay as
  // they were, and if it is playing it goes on until Play or Stop, so the caller sets what
  // matters.
  UIAnimation* animation = GetUIAnimation(object, type);
  animation->duration = duration;
  animation->useCurrentFrom = useCurrentFrom;
  animation->destroyOnFinish = true;
  return animation;
}

UIAnimation* UIAnimation::CreateAnimation(Type type, const Ref<SceneObject>& object,
                                          bool useCurrentFrom, float from, float to,
                                          float duration) {
  UIAnimation* animation = CreateUIAnimation(object, type, duration, useCurrentFrom);
  // When the current value is the start, the argument is ignored and takeCurrent fills the field
  // in Play.
  if (!useCurrentFrom) animation->fromValue = from;
  animation->toValue = to;
  return animation;
}

UIAnimation* UIAnimation::CreateColorAnimation(const Ref<SceneObject>& object, bool useCurrentFrom,
                                               engine::Color from, engine::Color to,
                                               float duration) {
  UIAnimation* animation = CreateUIAnimation(object, Type::Color, duration, useCurrentFrom);
  if (!useCurrentFrom) animation->fromColor = from;
  animation->toColor = to;
  return animation;
}

UIAnimation* UIAnimation::CreateBezierAnimation(const Ref<SceneObject>& object, bool useCurrentFrom,
                                                Vec3 from, Vec3 to, float duration) {
  UIAnimation* animation = CreateUIAnimation(object, Type::Bezier, duration, useCurrentFrom);
  if (!useCurrentFrom) animation->bezierFromPos = from;
  animation->bezierToPos = to;
  animation->bezierCenterPos = (to - from) / 2.f + Vec3(0, -480, 0);
  return animation;
}

// --- Texts ---

void UIAnimation::SwapText(const Ref<Label>& uiText, const std::string& text, float duration) {
  // Both colours share the red, green and blue of the label and differ in alpha. The old text
  // starts fully opaque, whatever its alpha was. Color alone would mean the short form of this
  // class, hence the engine:: before the type.
  engine::Color seen = uiText->color(), gone = seen;
  seen.a = 1;
  gone.a = 0;
  // Captures copies, since it runs a second time from the listener, long after SwapText has
  // returned. Each fade gets half the time: 1 second makes 0.5 out and 0.5 in.
  auto fade = [=](engine::Color from, engine::Color to) {
    UIAnimation* animation = Color(uiText, from, to, duration / 2);
    animation->style = Style::EaseOut;
    return animation;
  };
  UIAnimation* out = fade(seen, gone);
  out->OnAnimationFinished->add([=](SceneObject*) {
    // The label may have gone during the fade.
    if (!uiText) return;
    uiText->setText(text);
    fade(gone, seen)->Play();
  });
  out->Play();
}

// --- All of an object ---

void UIAnimation::PlayAllById(const Ref<SceneObject>& target, const std::string& animationId) {
  for (auto& animation : GetAnimationsById(target, animationId)) {
    // Playing one can call foreign code through the changes it makes, which may destroy another
    // one in the list.
    if (animation) animation->Play();
  }
}

void UIAnimation::StopAllById(const Ref<SceneObject>& target, const std::string& animationId) {
  for (auto& animation : GetAnimationsById(target, animationId)) animation->Stop();
}

// Unlike GetUIAnimation it adds nothing and returns null if there is none of that type.
UIAnimation* UIAnimation::GetAnimation(const Ref<SceneObject>& target, Type animType) {
  for (auto* animation : target->getAll<UIAnimation>()) {
    if (animation->type == animType) return animation;
  }
  return nullptr;
}

std::vector<Ref<UIAnimation>> UIAnimation::GetAnimationsById(const Ref<SceneObject>& target,
                                                             const std::string& id) {
  std::vector<Ref<UIAnimation>> found;
  for (auto* animation : target->getAll<UIAnimation>()) {
    if (animation->id == id) found.emplace_back(animation);
  }
  return found;
}

void UIAnimation::DestroyAllAnimations(const Ref<SceneObject>& target) {
  for (auto* animation : target->getAll<UIAnimation>()) destroy(animation);
}

Vec3 UIAnimation::CalculateCubicBezierPoint(Vec3 p0, Vec3 p1, Vec3 p2, float t) {
  // Three points and two rounds of mixing make this a quadratic curve. It touches p1 only if the
  // points coincide suitably; with (0, 0), (150, -480) and (300, 0), t = 0.5 mixes (75, -240) and
  // (225, -240) into (150, -240), half as deep as p1.
  return glm::mix(glm::mix(p0, p1, t), glm::mix(p1, p2, t), t);
}

// --- Description ---

namespace {

template <Type type, class Target, class Value>
void describeShort(Class<UIAnimation>& c, UIAnimation::Short<type, Target, Value>) {
  using Short = UIAnimation::Short<type, Target, Value>;
  // Both forms get the same name and differ in their number of arguments: without a start value
  // the animation begins at the current one. The unnamed parameter merely lets the compiler deduce
  // the template arguments.
  const std::string_view name = typeNames.name(static_cast<int64_t>(type));
  c.function<[](const Ref<Target>& target, Value to, float duration) {
    return Short()(target, to, duration);
  }>(name);
  c.function<[](const Ref<Target>& target, Value from, Value to, float duration) {
    return Short()(target, from, to, duration);
  }>(name);
}

}  // namespace

void UIAnimation::describe(Class<UIAnimation>& c) {
  c.name("UIAnimation").base<Component>();
  c.field<&UIAnimation::id>();
  c.field<&UIAnimation::type>().stored(false);
  c.field<&UIAnimation::type>("animationType");  // in templates, whose "type" is the class
  c.fields<&UIAnimation::loopType, &UIAnimation::style, &UIAnimation::duration,
           &UIAnimation::startDelay, &UIAnimation::startOnFirstFrame, &UIAnimation::useCurrentFrom,
           &UIAnimation::playOnStart, &UIAnimation::animationCurve, &UIAnimation::fromValue,
           &UIAnimation::toValue, &UIAnimation::fromColor, &UIAnimation::toColor,
           &UIAnimation::bezierFromPos, &UIAnimation::bezierToPos, &UIAnimation::bezierCenterPos,
           &UIAnimation::destroyOnFinish>();
  c.property<&UIAnimation::IsPlaying>();
  c.property<[](const UIAnimation& self) { return self.OnAnimationFinished; }>(
      "OnAnimationFinished");
  c.methods<&UIAnimation::Play, &UIAnimation::Stop, &UIAnimation::GetUIAnimation,
            &UIAnimation::CreateUIAnimation, &UIAnimation::CreateAnimation,
            &UIAnimation::CreateColorAnimation, &UIAnimation::CreateBezierAnimation>();
  describeShort(c, PositionX);
  describeShort(c, PositionY);
  describeShort(c, PositionZ);
  describeShort(c, ScaleX);
  describeShort(c, ScaleY);
  describeShort(c, RotationZ);
  describeShort(c, Width);
  describeShort(c, Height);
  describeShort(c, Color);
  describeShort(c, Alpha);
  describeShort(c, Bezier);
  c.methods<&UIAnimation::SwapText, &UIAnimation::PlayAllById, &UIAnimation::StopAllById,
            &UIAnimation::GetAnimation, &UIAnimation::GetAnimationsById,
            &UIAnimation::DestroyAllAnimations, &UIAnimation::CalculateCubicBezierPoint>();
}

}  // namespace kvrn
