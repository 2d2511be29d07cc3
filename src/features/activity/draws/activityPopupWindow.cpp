/*
 * Shows waiting activity popups one at a time. `openActivityPopups` takes an entry and opens a
 * window for it, which `setPopupData` fills from the entry's configuration row. Cancelling, the
 * end of a countdown or a followed offer leads to `next`, which closes the window and asks for
 * another entry.
 */
#include "activity/activity.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/countdown.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Image.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/records/activities.h"
#include "model/state/activities.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// An activity presents itself. The next one follows when it closes.
class activityPopupWindow final : public View {
 public:
  using View::View;
  void setPopupData(const activityPopupData& entry);

 private:
  void init() override {
    for (const char* name : {"Button_cancel", "fixLayout"}) onClick(name, [this] { next(); });
  }
  // Closing has to come first, as `openActivityPopups` returns at once while such a window is
  // there.
  void next() {
    close();
    openActivityPopups();
  }
  void go(const Value& row, int64_t offer);
};

void activityPopupWindow::setPopupData(const activityPopupData& entry) {
  const Value& row = cfgStore().row(CfgType::LOGIN_POPUP, entry.defId);
  const std::string texts = row["desc"].toText(), pictures = row["bg"].toText(),
                    gifts = row["client"].toText();
  // Title and content share one text, as do background and hero picture, each parted by a comma.
  // The gifts hold the prizes, then a semicolon and the percentage.
  const auto text = me::splitStr(texts, ','), picture = me::splitStr(pictures, ','),
             gift = me::splitStr(gifts, ';');
  // A missing part becomes an empty string, so short rows do no harm here.
  const auto part = [](const auto& parts, size_t i) { return i < parts.size() ? std::string(parts[i]) : ""; };
  setText("title", textOrTid(part(text, 0)));
  setText("content", textOrTid(part(text, 1)));
  widget<Image>("img_active_bg").setPicture(part(picture, 0) + ".png");
  widget("img_hero_show").setVisible(picture.size() > 1);
  if (picture.size() > 1) widget<Image>("img_hero_show").setPicture(part(picture, 1) + ".png");
  RewardRow(*this, "Panel_awards", {.scale = 0.55, .perRow = 6}).show(parsePairs(part(gift, 0)));

  constexpr int64_t timed = 2;  // the only one that tells its time and how much cheaper it is
  const bool isTimed = entry.defId == timed;
  widget("Image_off").setVisible(isTimed && gift.size() > 1);
  setText("Text_off", part(gift, 1) + "%");
  widget("time").setVisible(isTimed && entry.countdown);
  // The countdown also runs for entries whose time is hidden, and its end moves on to the next
  // popup for them too.
  if (entry.countdown)
    countDown(widget<Text>("txtTime"), *entry.countdown, {.onEnd = own([this] { next(); })});

  widget<CheckBox>("CheckBox").onChanged(own([id = entry.defId](bool on) {
    sendCommand(build::MSG_CHECK_POPWIN(id, on ? 1 : 0));
  }));
  onClick("btnGoto", [this, row, offer = entry.id] { go(row, offer); });
}

// The id is tested before the type, so the first purchase goes its own way whatever its type. For
// other types the button does nothing and the window stays. `offer` is a copy and can still be
// used after `next` has closed the window.
void activityPopupWindow::go(const Value& row, int64_t offer) {
  constexpr int64_t firstPurchase = 1, gifts = 1;
  if (row["id"].toInt() == firstPurchase) {
    next();
    openActivities(offerGroup, ACTIVITY_ID_FIRST_BUY);
  } else if (row["type"].toInt() == gifts) {
    next();
    openTimeGifts(offer);
  }
}

}  // namespace

void openActivityPopups() {
  if (winMgr::getWindow<activityPopupWindow>()) return;
  const auto entry = takeActivityPopup();
  if (!entry) return;
  // An entry without a row is skipped by asking again, which ends when no entry is left.
  if (!cfgStore().row(CfgType::LOGIN_POPUP, entry->defId)) return openActivityPopups();  // of a newer game
  winMgr::openOnce<activityPopupWindow>([&](activityPopupWindow& window) { window.setPopupData(*entry); });
}
