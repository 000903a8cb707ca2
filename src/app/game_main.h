// The component that stands for the whole client: it makes the interpreter and the application
// client, and runs both in every frame.
#pragma once

#include "engine/frame/routine.h"
#include "engine/scene/component.h"

namespace kvrn {

using namespace engine;

class CAppClient;

class GameMain final : public Component {
 public:
  static void describe(Class<GameMain>& c);

  static inline Ref<GameMain> Inst;

  Ref<CAppClient> m_App;
  uint64_t m_ulClientMainPlayerId = 0;  // set by the scripts
  static uint64_t ClientMainPlayerId() { return Inst ? Inst->m_ulClientMainPlayerId : 0; }
  static void setClientMainPlayerId(uint64_t id);

  // --- Scripts ---
  // Opens their archive: the patched one, else the one that came with the content.
  void LoadLuaAsset();
  static std::string GetSyncLuaPath();
  // Calls "StartUp". Throws when there is no such function.
  void RunLuaScript_LuaStartup();
  bool startUpCalled = false;

  // --- Versions ---
  // The numbers of the program, of the content and of its latest patch. -1 for what a build for
  // development lacks.
  static int32_t GetAppEngineVersion();
  static int32_t GetAppGameVersion();
  static int32_t GetAppPatchVersion();
  static std::string GetAppRPCProListVersion();

  // --- Time ---
  static uint32_t g_App_GetGlobalTime();  // of the game servers, in seconds since 1970
  static uint32_t g_App_GetGlobalTime_NEW();
  static void g_App_SetGlobalTime(uint64_t milliseconds);
  static int32_t Sleep_lua(int32_t ms);  // everything waits
  static inline int32_t lazyTargetFrameRate = 0;
  // As many frames as the device can; remembers what it was.
  static void SetHighFrameTarget();
  // Waits until a frame of so many milliseconds has become one of `limit` in a second. Approaches
  // that over some frames.
  void LimitFPS(int32_t frameTime, int32_t limit);
  float m_LimitFPSSleep = 0;  // milliseconds

  // --- Cells of the design data ---
  // 0 and none for what can't be read, which is logged.
  static double bdd_readNumber(int32_t tableId, int32_t keyId, int32_t offset);
  static std::optional<std::string> bdd_readString(int32_t tableId, int32_t keyId, int32_t offset);

  static void SetLoadingWndTip(const std::string& tip);

  void onCreated() override { Awake2(); }
  void onStarted() override;
  void onUpdate() override;
  void onFocus(bool focused) override;
  void onPause(bool paused) override;
  void onQuit() override;
  void onDestroyed() override;

 private:
  void Awake2();
  void saveRecord();  // the player's, when it has changed

  bool hasLostFocus_ = false;
};

}  // namespace kvrn
