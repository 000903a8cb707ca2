/*
 * Runs routines: a body goes from one wait to the next, and the runner asks those waits whether
 * the next step is due. Starting appends a routine to one list and steps it at once; runDue and
 * runDueAtEndOfFrame later walk that list in start order and resume what is ready. While a body
 * runs, stepping points to its routine, which is how a nested one finds the outer one that waits
 * for it. Stopping, failing and finishing meet in RunningRoutine::end, which gives up the body and
 * takes the nested routine along.
 */
#include "engine/frame/routine.h"

#include "engine/frame/clock.h"
#include "engine/frame/dispatcher.h"
#include "engine/frame/failure.h"
#include "engine/frame/frame.h"
#include "engine/scene/life_cycle.h"
#include "engine/scene/scene_object.h"

namespace engine {

// Steps all that have been started.
class RoutineRunner {
 public:
  // A routine from runRoutine may have been stopped before its posted start, hence the check for
  // an ended one. The entries are made before the step, because the first step may already end the
  // routine, and end() must find the map entry to erase.
  static void start(const RoutineHandle& routine) {
    if (!routine || routine->ended()) return;
    all.push_back(routine);
    if (routine->component_.id()) ofComponents.emplace(placeOf(*routine), routine);
    routine->step();
  }

  // The nested routine takes its first step inside the step of the outer one. It is linked before
  // that, so that ending the outer one reaches it from the beginning.
  static RoutineHandle startNested(const Routine& routine) {
    if (!stepping) throw std::logic_error("only a running routine can wait for another one");
    Ref<RunningRoutine> outer = stepping;
    auto nested = make<RunningRoutine>(routine, outer->component_);
    nested->isNested_ = true;
    outer->nested_ = nested;
    start(nested);
    return nested;
  }

  static void stop(RunningRoutine& routine) { routine.stop(); }

  // Searches anew after each stop, since stopping one can erase others. A routine in the middle of
  // its step stays in the map with only a flag set, so the search goes on behind the last key:
  // from (5, 0) to (5, 8), then (5, 9), and it returns at (6, 3).
  static void stopAll(Component& component) {
    std::pair<ObjectId, ObjectId> last{component.id(), 0};
    for (;;) {
      auto next = ofComponents.upper_bound(last);
      if (next == ofComponents.end() || next->first.first != component.id()) return;
      last = next->first;
      RoutineHandle(next->second)->stop();
    }
  }
  static void ended(const RunningRoutine& routine) { ofComponents.erase(placeOf(routine)); }

  static void endAll() {
    // The list is moved out first, because freeing a body can run code that starts a routine and
    // so changes the vector.
    for (RunningRoutine* routine : std::exchange(all, {})) {
      if (routine) routine->stop();
    }
  }

  static void runDue() {
    forEach([](RunningRoutine& routine) {
      // A wait begun in frame 7 is first asked in frame 8, whatever it would answer.
      if (!routine.wait_->endsFrame() && routine.since_ < clock().frame()) resume(routine);
    });
    // Ended ones are removed after the walk, so that its indexes stay valid.
    std::erase_if(all, [](auto& routine) { return !routine || routine->ended(); });
  }

  static void runDueAtEndOfFrame() {
    // Counted up before the walk: a wait begun at count 4 is due when the count becomes 5, even in
    // the same frame. One that begins during the walk notes 5 and stays until 6.
    ++ends;
    forEach([](RunningRoutine& routine) {
      if (routine.wait_->endsFrame() && routine.since_ < ends) resume(routine);
    });
  }

  static inline RunningRoutine* stepping = nullptr;
  static inline int64_t ends = 0;  // how often the end of a frame has been reached

 private:
  // Those that are waiting, in start order. What is started meanwhile isn't due yet.
  template <class F>
  static void forEach(F visit) {
    // Goes by index and holds a handle, since a visited routine may end, or start others and so
    // move the vector's storage.
    for (size_t i = 0, count = all.size(); i < count; ++i) {
      RoutineHandle routine = all[i];
      if (routine && routine->wait_) visit(*routine);
    }
  }

  static void resume(RunningRoutine& routine) {
    Ref<Waitable> wait = routine.wait_;  // a condition may end the routine that asks it
    try {
      if (!wait->isReady()) return;
    } catch (...) {
      return routine.fail();
    }
    if (!routine.ended()) routine.step();
  }

  // Must give the same key at the start and at the end, or the map would keep a pointer to a
  // routine that is gone.
  static std::pair<ObjectId, ObjectId> placeOf(const RunningRoutine& routine) {
    return {routine.component_.id(), routine.id()};
  }

  // In start order. Never freed: the program may end first.
  static inline auto& all = *new std::vector<RoutineHandle>;
  // Those that have not ended yet, by their components.
  static inline auto& ofComponents = *new std::map<std::pair<ObjectId, ObjectId>, RunningRoutine*>;
};

namespace {

const FrameStep dueStep(Phase::Routines, &RoutineRunner::runDue);
const FrameStep endOfFrameStep(Phase::EndOfFrame, &RoutineRunner::runDueAtEndOfFrame,
                               end_of_frame_order::Routines);
const FrameStep endStep(Phase::ShutDown, &RoutineRunner::endAll, shut_down_order::Routines);
const ListenerId watching = LifeCycle::stopped.add(&stopRoutines);

}  // namespace

// --- One routine ---

Routine::Routine(std::unique_ptr<RoutineBody> body)
    : body_(std::make_shared<std::unique_ptr<RoutineBody>>(std::move(body))) {}

RunningRoutine::RunningRoutine(const Routine& routine, Component* component)
    : component_(component) {
  if (!routine) throw std::logic_error("a routine can be started only once");
  // The body leaves the holder that all copies share, so each of them tests false from now on.
  body_ = std::move(*routine.body_);
}

void RunningRoutine::step() {
  Ref<Waitable> done = std::exchange(wait_, nullptr);
  // Taken out beforehand, because startNested writes the next nested routine into nested_ during
  // the step.
  Ref<RunningRoutine> nested = std::exchange(nested_, nullptr);
  RunningRoutine* outer = std::exchange(RoutineRunner::stepping, this);
  isStepping_ = true;
  try {
    wait_ = body_->step(done);
    // begin() may answer another object than its own: Seconds gives a new one that counts from
    // now.
    if (wait_) wait_ = wait_->begin();
  } catch (...) {
    wait_ = nullptr;
    failure_ = std::current_exception();
  }
  isStepping_ = false;
  RoutineRunner::stepping = outer;

  // A failure that the step didn't fetch through result() is still there and gets logged.
  if (nested) nested->reportFailure();
  if (failure_ && !isNested_) reportFailure();
  if (!wait_ || isStopped_) return end();
  since_ = wait_->endsFrame() ? RoutineRunner::ends : clock().frame();
}

// A body can't be freed while it runs, so a stop during its step sets a flag, and step() ends the
// routine once the body has returned.
void RunningRoutine::stop() {
  if (isStepping_)
    isStopped_ = true;
  else if (body_)
    end();
}

// A step may stop the outer routine that waits for it. Say A waits for B, B for C, and C's step
// stops A: the bodies of A and then B are handed to C, and C is only flagged. When C's step is
// over, it frees its own body, then B's, then A's.
void RunningRoutine::end() {
  RoutineRunner::ended(*this);
  since_ = clock().frame();
  auto body = std::move(body_);  // what it holds may look at this routine while it goes
  wait_ = nullptr;
  // A step inside may write into it: it stays until that one has ended.
  RunningRoutine* inner = nested_;
  while (inner && !inner->isStepping_) inner = inner->nested_;
  if (inner) inner->outerBodies_.push_back(std::move(body));
  if (auto nested = std::exchange(nested_, nullptr)) {
    nested->stop();
    nested->reportFailure();
  }
  body = nullptr;
  while (!outerBodies_.empty()) outerBodies_.pop_back();  // from the inside out
}

// Called from a catch block when asking the wait threw. A nested routine keeps the failure for the
// outer one's result(), unless it had already ended.
void RunningRoutine::fail() {
  failure_ = std::current_exception();
  if (!isNested_ || ended()) reportFailure();
  end();
}

void RunningRoutine::reportFailure() { Failure(std::exchange(failure_, nullptr)).log(component_); }

// A routine that ended in frame 7 lets others go on from frame 8.
bool RunningRoutine::isReady() { return ended() && since_ < clock().frame(); }

// Gives the failure away once, so the outer step() finds none left to log. Routines that aren't
// nested have logged theirs before and throw nothing here.
Value RunningRoutine::result() {
  if (failure_) std::rethrow_exception(std::exchange(failure_, nullptr));
  return {};
}

// --- Starting and stopping ---

RoutineHandle startRoutine(Component& component, Routine routine) {
  if (!component.object().isActive()) {
    log::error("a routine can't start on the inactive object \"" + component.name() + "\"",
               component);
    return nullptr;
  }
  // A Routine used before throws here, before anything is listed.
  auto running = make<RunningRoutine>(routine, &component);
  LifeCycle::watch(component);
  RoutineRunner::start(running);
  return running;
}

RoutineHandle startNested(Routine routine) { return RoutineRunner::startNested(routine); }

RoutineHandle runRoutine(Routine routine) {
  // The body is taken during the call, so a used routine throws to the caller and not in the later
  // pass.
  auto running = make<RunningRoutine>(routine, nullptr);
  post([running] { RoutineRunner::start(running); });
  return running;
}

void stopRoutine(const RoutineHandle& routine) {
  if (routine) RoutineRunner::stop(*routine);
}

void stopRoutines(Component& component) { RoutineRunner::stopAll(component); }

// --- C++ coroutines ---

namespace {

class Coroutine final : public RoutineBody {
 public:
  explicit Coroutine(Routine::promise_type& promise)
      : coroutine_(std::coroutine_handle<Routine::promise_type>::from_promise(promise)) {}
  // The promise suspends at the start and at the end, so a coroutine that never ran or has
  // finished still has its frame to destroy.
  ~Coroutine() override { coroutine_.destroy(); }

  Ref<Waitable> step(Waitable* done) override {
    auto& promise = coroutine_.promise();
    // await_resume() reads this when the coroutine goes on; RunningRoutine::step() keeps the
    // object alive meanwhile.
    promise.done = done;
    coroutine_.resume();
    if (promise.failure) std::rethrow_exception(std::exchange(promise.failure, nullptr));
    // No wait means the end, since await_transform replaces an empty one with nextFrame().
    return coroutine_.done() ? nullptr : std::exchange(promise.wait, nullptr);
  }

 private:
  std::coroutine_handle<Routine::promise_type> coroutine_;
};

}  // namespace

Routine Routine::promise_type::get_return_object() {
  return Routine(std::make_unique<Coroutine>(*this));
}

// --- What to wait for ---

namespace {

// Can answer true at once, because the runner doesn't ask before the next frame.
class NextFrame final : public Waitable {
 public:
  static void describe(Class<NextFrame>& c) {
    c.name("NextFrame").base<Waitable>();
    c.constructor<>();
  }
  bool isReady() override { return true; }
};

class EndOfFrame final : public Waitable {
 public:
  static void describe(Class<EndOfFrame>& c) {
    c.name("EndOfFrame").base<Waitable>();
    c.constructor<>();
  }
  bool isReady() override { return true; }
  bool endsFrame() const override { return true; }
};

class Seconds final : public Waitable {
 public:
  static void describe(Class<Seconds>& c) {
    c.name("Seconds").base<Waitable>();
    c.constructor<float>();
  }
  explicit Seconds(float length, double start = clock().preciseTime())
      : length_(length), start_(start) {}
  // Each wait counts from its own beginning, so one Seconds object can serve several routines.
  Ref<Waitable> begin() override { return make<Seconds>(length_); }
  // In single precision ten frames of 0.1 s are a second.
  bool isReady() override { return static_cast<float>(clock().preciseTime() - start_) >= length_; }

 private:
  float length_;
  // Stays double, so that only the small difference is narrowed to float, not the growing clock
  // value.
  double start_;
};

class Condition final : public Waitable {
 public:
  static void describe(Class<Condition>& c) {
    c.name("Condition").base<Waitable>();
    c.constructor<Callback<bool()>>();
  }
  explicit Condition(Callback<bool()> condition) : condition_(std::move(condition)) {}
  bool isReady() override { return condition_(); }

 private:
  Callback<bool()> condition_;
};

}  // namespace

Ref<Waitable> nextFrame() {
  static const Ref<Waitable> shared = make<NextFrame>();
  return shared;
}

Ref<Waitable> endOfFrame() {
  static const Ref<Waitable> shared = make<EndOfFrame>();
  return shared;
}

Ref<Waitable> seconds(float length) { return make<Seconds>(length); }

Ref<Waitable> until(Callback<bool()> condition) { return make<Condition>(std::move(condition)); }

// A Routine starts right here, so with one this must be called inside a step; elsewhere
// startNested throws.
Ref<Waitable> waitFor(const Value& thing) {
  if (auto* held = thing.as<StructValue>(); held && held->type == &typeOf<Routine>()) {
    return startNested(valueTo<Routine>(thing));
  }
  Ref<Waitable> wait = cast<Waitable>(thing.object());
  return wait ? wait : nextFrame();
}

// --- Descriptions ---

void Routine::describe(Class<Routine>& c) { c.name("Routine"); }

void RunningRoutine::describe(Class<RunningRoutine>& c) {
  c.name("RunningRoutine").base<Waitable>();
  c.property<&RunningRoutine::ended>();
  c.function<[](Component* component, Routine routine) {
    if (!component) throw MissingObject("a routine needs a component");
    return startRoutine(*component, std::move(routine));
  }>("start");
  c.function<[](RunningRoutine* routine) { stopRoutine(routine); }>("stop");
  c.function<[](Component* component) {
    if (component) stopRoutines(*component);
  }>("stopAll");
}

}  // namespace engine
