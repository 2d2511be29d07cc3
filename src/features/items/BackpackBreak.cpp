/*
 * Lets the player pick a number of one owned item and sends the order that breaks that many into
 * their parts. openBreak hands over the item's uid; refresh looks the item up, sets the range of
 * the picker and redraws the parts, and a move of the picker redraws them again. Both the preview
 * and the popup after the answer take their numbers from materials().
 */
#include "common/MessageBox.h"
#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/rewards.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "items/use.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// Some of an item is taken apart for what it is made of.
class BackpackBreak final : public View {
 public:
  using View::View;
  void setBreakItem(int64_t uid) {
    // Holds the uid and not the item, so that each run reads the count from the bag as it is then.
    shows([this, uid] { refresh(findItem(uid)); });
  }

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    onClick("btn_takeoff", [this] { ask(); });
  }
  void refresh(const OwnItem& item);
  void showMaterials();
  /// Of all that is broken: list of [item, count].
  Value materials() const;
  void ask();

  AmountPicker amount_{*this,
                       {.slider = "slider_bar",
                        .field = "Text_EditBox",
                        .all = "maxBtn",
                        .rounding = AmountPicker::Rounding::down},
                       [this](int64_t) { showMaterials(); }};
  RewardRow materials_{*this, "img_items_bg", {.scale = 0.66, .perRow = 3}};
  ItemCell& cell_ = viewOn<ItemCell>(widget("img_circle"));
  OwnItem item_;
};

void BackpackBreak::refresh(const OwnItem& item) {
  // The item may have left the bag; then there is nothing to break.
  if (!item) return close();
  item_ = item;
  setText("name", item->getDef()["name"].toText());
  cell_.setItem(item->defId, item->count);
  amount_.setRange(1, item->count);
  showMaterials();
}

Value BackpackBreak::materials() const {
  Value all = Value::list();
  const Value parts = parsePairs(item_->getDef()["breakEffect"].toText());
  // breakEffect lists parts for one piece: with 3 picked, a part of [7, 20] becomes [7, 60].
  for (const Value& part : parts.items())
    all.push(Value::list({part[0].toInt(), part[1].toInt() * amount_.count()}));
  return all;
}

void BackpackBreak::showMaterials() {
  setText("fenjieNumTxt", formatText("takenApart"_text, amount_.count()));
  materials_.show(materials());
}

void BackpackBreak::ask() {
  Value gained = Value::list();
  // Worked out before the order goes out. The answer's callback has no owner and may not touch the
  // window or its picker, so it carries a copy of the list.
  const Value parts = materials();
  for (const Value& part : parts.items())
    gained.push(Value::table({{"defId", part[0]}, {"itemNum", part[1]}}));
  confirmThenSend("askTakeApart"_text, build::ROLE_BACKPACK_ITEM_BREAK(item_->uid, amount_.count()), "",
                  ownerless([gained](const Value&) {
                    winMgr::removeWindowByName("BackpackBreak");
                    showTip("takenApartDone"_text);
                    showRewardPopup(gained);
                  }));
}

}  // namespace

void openBreak(const OwnItem& item) {
  winMgr::openOnce<BackpackBreak>([&](BackpackBreak& window) { window.setBreakItem(item->uid); });
}
