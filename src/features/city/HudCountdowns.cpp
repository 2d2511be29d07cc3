#include "city/HudCountdowns.h"

#include "city/cityView.h"
#include "common/blocks/countdown.h"
#include "common/blocks/descTips.h"
#include "engine/ui/Button.h"
#include "hud/ActivityButtons.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/records/activities.h"
#include "model/records/looks.h"
#include "model/records/tasks.h"
#include "model/state/items.h"
#include "model/state/looks.h"
#include "model/state/tasks.h"
#include "protocol/Connection.h"
#include "protocol/build.h"

void HudCountdowns::init() {
  using enum MsgType;
  onScene({ROLE_PROTECTED_INFO, ROLE_PROTECTED, ROLE_CANCEL_PROTECTED, ROLE_CLEAN_PROTECTED_COUNTDONW},
          [this] { updateProtectIcon(); });
  onScene({CROSS_SEVER_STATUS}, [this] { updateThrone(); });
  onScene(ELEVEN_SHOP_CD, [this](const Value& c) {
    const auto isShop = [](const Value& entry) { return entry["id"].toInt() == ACTIVITY_ID_MYSTICAL_SHIP; };
    if (std::ranges::any_of(c["list"].items(), isShop)) updateElevenBtn();
  });
  onBuild(BuildStep::hud, "updateProtectIcon", [this] { refresh(); });
  explain("icon_mergeCountdown", [] { return "serversWillBeJoined"_text; });
  explain("icon_protected", [] {
    constexpr TextId kinds[] = {"newLordsAreProtected"_text, "cityHasShield"_text,
                                "cityIsProtectedForWhile"_text};
    return kinds[std::clamp<int64_t>(looksState().protectedType, 0, 2)];
  });
}

void HudCountdowns::explain(std::string_view icon, Callback<TextId()> text) {
  onClick(icon, [text, &tapped = widget(icon)] { showDescTips(tapped, text()); });
}

void HudCountdowns::refresh() {
  updateProtectIcon();
  updateThrone();
  if (itemState().elevenLeftTime.left() > 0) updateElevenBtn();
}

/// On a plate that is there only with a time.
void HudCountdowns::showTime(std::string_view label, Deadline until, Callback<void()> onEnd) {
  auto& text = widget<Text>(label);
  const bool runs = until.left() > 0;
  text.parent()->setVisible(runs);
  runs ? countDown(text, until, {.text = timeOnButton, .onEnd = std::move(onEnd)}) : stopCountdown(text);
}

void HudCountdowns::updateProtectIcon() {
  const PlayerData& u = user();
  auto& icon = widget<Button>("icon_protected");
  icon.setPictures(looksState().protectedType == PROTECT_TYPE_1 ? "waicheng_mianzhan_kuang.png"
                                                                : "waicheng_tubiao_xinshou_huang.png");
  icon.setVisible(looksState().protectedType >= PROTECT_TYPE_0 &&
                  looksState().protectedType <= PROTECT_TYPE_2);
  showTime("Text_protected_time", looksState().protectedTime,
           [] { sendCommand(build::ROLE_PROTECTED_INFO()); });
  widget("icon_mergeCountdown").setVisible(u.mergeCountdown.left() > 0);
  showTime("Text_merge_time", u.mergeCountdown, own([this] { updateProtectIcon(); }));
  city().part<ActivityButtons>().lineUp();
}

/// ActivityButtons decide whether it is there at all.
void HudCountdowns::updateThrone() {
  const Deadline end = journey().ends();
  const auto sayEnded = [this] { setText("Text_time", "ended"_text); };
  showTime("Text_time", end, own(sayEnded));
  if (!end.isKnown() || end.left() > 0) return;
  widget("Text_time").parent()->setVisible(true);
  sayEnded();
}

void HudCountdowns::updateElevenBtn() {
  if (!taskState().newBtnIDs.contains(BTN_ID_ELEVEN)) return;
  const auto show = [this](bool isOpen) {
    widget("elevenBtn").setVisible(isOpen);
    city().part<ActivityButtons>().lineUp();
  };
  showTime("Text_leftTime", itemState().elevenLeftTime, own([show] { show(false); }));
  show(true);
}
