// Rows of the windows' long lists.
#pragma once

#include "engine/scene/scene_object.h"
#include "engine/script/script_value.h"

namespace engine {
class Button;
}

namespace kvrn {

using namespace engine;

// A row that can be found by the place, counted from 0, that its list has given it.
class ILoopScrollRectGoIdx {
 public:
  virtual int32_t GetIndex() = 0;
  virtual SceneObject* GetGo() = 0;

 protected:
  ~ILoopScrollRectGoIdx() = default;
};

// What all rows have in common. The parts of a row are found by their paths; one that the layout
// lacks is an error, and ends what is being done.
class RowTemplate : public Component, public ILoopScrollRectGoIdx {
 public:
  static void describe(Class<RowTemplate>& c);

  int32_t m_Index = 0;

  // Shows what the list has at that place, counted from 0.
  virtual void UpdateData(int32_t idx) = 0;
  int32_t GetIndex() override { return m_Index; }
  SceneObject* GetGo() override { return &object(); }

 protected:
  SceneObject& child(const std::string& path) const;
  template <class T>
  T& part(const std::string& path) const {
    T* found = child(path).get<T>();
    if (!found) throwMissing(path, classOf<T>());
    return *found;
  }
  void show(const std::string& path, bool isShown) const { child(path).setActive(isShown); }
  void write(const std::string& path, const std::string& text) const;

  template <class Row>
  void onClick(const std::string& path, void (Row::*handler)()) {
    listen(path, [self = Ref(static_cast<Row*>(this)), handler] {
      if (self) (self->*handler)();
    });
  }

  // Whatever the badges show: the first three places have one each, all others a number.
  void showRank(int32_t rank) const;

 private:
  [[noreturn]] void throwMissing(const std::string& path, const ClassInfo& kind) const;
  void listen(const std::string& path, std::function<void()> handler);
};

// The scripts' texts by language. Finding them fails before there are scripts: that is logged, by
// the row's own message.
void findLocalizer(ScriptFunction& function, const char* message);
// A text in the player's language.
std::string localized(const ScriptFunction& localizer, const std::string& key);

}  // namespace kvrn
