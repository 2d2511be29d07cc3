/*
 * Keeps the HUD's time plates in step with the model. Each refresh reads deadlines from the looks,
 * user, journey and item state and passes them to showTime, which shows or hides the plate and
 * starts the countdown. What happens at the end is up to the callback given along: it asks the
 * server, updates the icons, writes a word or hides a button.
 */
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
  shows([this] { refresh(); });
  // The message carries a list of activities; one without the shop's id leaves the button as it
  // is.
  onScene(MsgType::ELEVEN_SHOP_CD, [this](const Value& c) {
    const auto isShop = [](const Value& entry) { return entry["id"].toInt() == ACTIVITY_ID_MYSTICAL_SHIP; };
    if (std::ranges::any_of(c["list"].items(), isShop)) updateElevenBtn();
  });
  explain("icon_mergeCountdown", [] { return "serversWillBeJoined"_text; });
  explain("icon_protected", [] {
    constexpr TextId kinds[] = {"newLordsAreProtected"_text, "cityIsProtectedForWhile"_text,
                                "cityHasShield"_text};
    // The type is the index of the text. The clamp keeps a type outside 0 to 2 from reading past
    // the array: 5 gives the last text.
    return kinds[std::clamp<int64_t>(looksState().protectedType, 0, 2)];
  });
}

void HudCountdowns::explain(std::string_view icon, Callback<TextId()> text) {
  // `text` is called at the tap, not here, so the words fit the protection type of that moment.
  onClick(icon, [text, &tapped = widget(icon)] { showDescTips(tapped, text()); });
}

void HudCountdowns::refresh() {
  updateProtectIcon();
  updateThrone();
  // updateElevenBtn shows the button, so it is not called here without time left.
  if (itemState().elevenLeftTime.left() > 0) updateElevenBtn();
}

/// On a plate that is there only with a time. One that has just run out still tells of its end.
void HudCountdowns::showTime(std::string_view label, Deadline until, Callback<void()> onEnd) {
  auto& text = widget<Text>(label);
  text.parent()->setVisible(until.left() > 0);
  // Only an unknown deadline stops a running countdown. A known one at zero is left alone, since
  // stopping it here could swallow its onEnd.
  if (until.left() > 0)
    countDown(text, until, {.text = timeOnButton, .onEnd = std::move(onEnd)});
  else if (!until.isKnown())
    stopCountdown(text);
}

void HudCountdowns::updateProtectIcon() {
  const int64_t type = looksState().protectedType;
  auto& icon = widget<Button>("icon_protected");
  icon.setPictures(type == PROTECT_TYPE_1 ? "waicheng_mianzhan_kuang.png"
                                          : "waicheng_tubiao_xinshou_huang.png");
  icon.setVisible(type >= PROTECT_TYPE_0 && type <= PROTECT_TYPE_2);
  // The server says what follows, unless the player has ended it himself.
  showTime("Text_protected_time", type == PROTECT_TYPE_NONE ? Deadline() : looksState().protectedTime,
           [] { sendCommand(build::ROLE_PROTECTED_INFO()); });
  // At the end of the merge countdown this method runs again, and this line then hides the icon.
  widget("icon_mergeCountdown").setVisible(user().mergeCountdown.left() > 0);
  showTime("Text_merge_time", user().mergeCountdown, own([this] { updateProtectIcon(); }));
}

/// ActivityButtons decide whether it is there at all.
void HudCountdowns::updateThrone() {
  const Deadline end = journey().ends();
  const auto sayEnded = [this] { setText("Text_time", "ended"_text); };
  showTime("Text_time", end, own(sayEnded));
  // showTime has hidden the plate if no time is left. An end that is known and past brings it back
  // with the closing word; an unknown one leaves it hidden.
  if (!end.isKnown() || end.left() > 0) return;
  widget("Text_time").parent()->setVisible(true);
  sayEnded();
}

void HudCountdowns::updateElevenBtn() {
  if (!taskState().newBtnIDs.contains(BTN_ID_ELEVEN)) return;
  Node& button = widget("elevenBtn");
  showTime("Text_leftTime", itemState().elevenLeftTime, [&button] { button.setVisible(false); });
  button.setVisible(true);
}
