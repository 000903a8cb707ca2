/*
 * Keeps a list of events, each for one kind of pointer action, and passes what the pointer does on
 * to the events of that kind. The handlers in the class all end in `raise`, which walks the
 * entries. Entries that come from content are saved and loaded through the `entries` property,
 * while those added by code stay out of it.
 */
#include "engine/widgets/event_trigger.h"

namespace engine {

EventTrigger::Event* EventTrigger::add(PointerKind kind) {
  return entries.emplace_back(Entry{kind, make<Event>()}).event;
}

void EventTrigger::remove(const Event* event) {
  std::erase_if(entries, [&](const Entry& entry) { return entry.event == event; });
}

bool EventTrigger::handles(PointerKind kind) const {
  return std::any_of(entries.begin(), entries.end(),
                     [&](const Entry& entry) { return entry.kind == kind; });
}

void EventTrigger::raise(PointerKind kind, PointerEvent* event) {
  // Works on a copy, since a listener may add or remove entries: a new one is first heard at the
  // next raise.
  const auto now = entries;
  for (const Entry& entry : now) {
    // A listener may have removed it.
    const bool isThere = std::ranges::find(entries, entry.event, &Entry::event) != entries.end();
    if (entry.kind == kind && isThere) entry.event->raise(event);
  }
}

namespace {

// An entry as it is stored.
struct SavedEntry {
  static void describe(Class<SavedEntry>& c) {
    c.name("EventTrigger.Entry");
    c.fields<&SavedEntry::kind, &SavedEntry::listeners>();
  }
  PointerKind kind = PointerKind::Enter;
  std::vector<SavedListener> listeners;
};

}  // namespace

void EventTrigger::describe(Class<EventTrigger>& c) {
  c.name("EventTrigger").base<Component>().implements<PointerHandler>();
  c.methods<&EventTrigger::add, &EventTrigger::remove>();
  c.property<[](const EventTrigger& trigger) {
     std::vector<SavedEntry> saved;
     for (const Entry& entry : trigger.entries) {
       if (entry.isStored) saved.push_back({entry.kind, entry.event->saved});
     }
     return saved;
   },
             [](EventTrigger& trigger, const std::vector<SavedEntry>& saved) {
               // Entries added by code stay when the stored ones are replaced.
               std::erase_if(trigger.entries, [](const Entry& entry) { return entry.isStored; });
               for (const SavedEntry& entry : saved) {
                 trigger.add(entry.kind)->saved = entry.listeners;
                 // `add` appends, so the last entry is the one just made.
                 trigger.entries.back().isStored = true;
               }
             }>("entries")
      .stored();
}

}  // namespace engine
