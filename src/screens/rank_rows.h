// The rows of the leaderboards.
#pragma once

#include "screens/rank_windows.h"
#include "screens/row_templates.h"

namespace engine {
class Button;
}

namespace kvrn {

using namespace engine;

class ScrollID;

// What they share: who the player is, and what one can do to him.
class RankRow : public RowTemplate {
 public:
  static void describe(Class<RankRow>& c);

  Ref<ScrollID> m_ID;
  Ref<Button> btnHeadBg;

  // The buttons. A row that is on the screen longer than its record does nothing.
  void OnBtnHeadClick();
  void OnBtnAddClick();
  void OnCoinsClick();

  void onCreated() override;

 protected:
  virtual RankWindow& window() const = 0;
  virtual std::optional<RankRecord> record() const = 0;

  // From now on the row is the one at that place.
  void begin(int32_t idx);
  void showHead(const RankRecord& record, const std::string& path);
  void showPlayer(const RankRecord& record);  // the head, the name and the numbers
  void showPlate(bool isMe);
  // Whether the player may be given coins, or invited to be a friend, or neither.
  void showButtons(const RankRecord& record, bool hasCoins);
  void showFriendButton(const RankRecord& record);
};

template <class Row, class Window>
class RankRowOf : public RankRow {
 public:
  static inline ScriptFunction GetLocalizeDesignData;

 protected:
  RankWindow& window() const override { return *Window::Inst; }
  std::optional<RankRecord> record() const override {
    return recordAt(Window::rankDataList, m_Index);
  }
  static void describeRow(Class<Row>& c, const char* name) {
    c.name(name).template base<RankRow>();
    c.template field<&Row::GetLocalizeDesignData>();
  }
};

class RankWnd_RankTemplate final : public RankRowOf<RankWnd_RankTemplate, RankWndMain> {
 public:
  static constexpr bool replaceable = true;
  static void describe(Class<RankWnd_RankTemplate>& c);
  RankWnd_RankTemplate();

  void UpdateData(int32_t idx) override;
  void UpdateZoloProShow(int32_t index);
  int32_t GetIndex() override;
  void OnBtnHeadClick();
  void OnBtnAddClick();
  void OnCoinsClick();
  // By the friend window's delegates.
  void UpdateHeadMedalById(SceneObject* go, int32_t id);
  void UpdateVipLevelById(SceneObject* go, int32_t id, int32_t VipHideFlag);
  void UpdateFBIconById(SceneObject* go, const std::string& id);

  void onCreated() override;
};

class CoinRankWnd_RankTemplate final : public RankRowOf<CoinRankWnd_RankTemplate, CoinRankWndMain> {
 public:
  static void describe(Class<CoinRankWnd_RankTemplate>& c);
  void UpdateData(int32_t idx) override;
  void onCreated() override;
};

class CrossGasCNRankWnd_RankTemplate final
    : public RankRowOf<CrossGasCNRankWnd_RankTemplate, CrossGasCNRankWndMain> {
 public:
  static void describe(Class<CrossGasCNRankWnd_RankTemplate>& c);
  void UpdateData(int32_t idx) override;
  void onCreated() override;
};

class CrossGasCNRankWnd_RankTemplateNormal final
    : public RankRowOf<CrossGasCNRankWnd_RankTemplateNormal, CrossGasCNRankWndMainNormal> {
 public:
  static void describe(Class<CrossGasCNRankWnd_RankTemplateNormal>& c);
  void UpdateData(int32_t idx) override;
  void onCreated() override;
};

// Of countries: a flag in place of a head.
template <class Row, class Window>
class CountryRow : public RankRowOf<Row, Window> {
 public:
  void UpdateData(int32_t idx) override;
};

class CrossGasRankWnd_RankTemplate final
    : public CountryRow<CrossGasRankWnd_RankTemplate, CrossGasRankWndMain> {
 public:
  static void describe(Class<CrossGasRankWnd_RankTemplate>& c);
  void onCreated() override;
};
class CrossGasRankWnd_RankTemplateNormal final
    : public CountryRow<CrossGasRankWnd_RankTemplateNormal, CrossGasRankWndMainNormal> {
 public:
  static void describe(Class<CrossGasRankWnd_RankTemplateNormal>& c);
  void onCreated() override;
};

class SeasonTierRankWnd_RankTemplateNormal final
    : public RankRowOf<SeasonTierRankWnd_RankTemplateNormal, SeasonTierRankWndMainNormal> {
 public:
  static void describe(Class<SeasonTierRankWnd_RankTemplateNormal>& c);
  void UpdateData(int32_t idx) override;
  void UpdateGradingInfo(SceneObject* root);  // the scripts draw the tier's badge
  void UpdateHeadMedalById(SceneObject* go, int32_t id);
  void UpdateVipLevelById(SceneObject* go, int32_t id, int32_t VipHideFlag);
  void UpdateFBIconById(SceneObject* go, const std::string& id);
  void onCreated() override;
};

}  // namespace kvrn
