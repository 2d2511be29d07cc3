/*
 * Sells the season pass in two sizes, and further levels of it for paid gems, each in a window of
 * its own. The pass window hands an offer id on to the shop code and closes. The level window gets
 * its season, level and pass flag once, in setData; after that a move of the picker leads to
 * refresh, which works out target level, price and rewards anew from those fields. The levels
 * themselves are not granted here: the purchase only goes out as a command.
 */
#include <map>

#include "activity/blocks/offers.h"
#include "activity/modes/holyLand.h"
#include "common/MessageBox.h"
#include "common/blocks/AmountPicker.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/gems.h"
#include "common/request.h"
#include "items/items.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/gameConstants.h"

namespace {

/// The pass itself, in two sizes.
class holeLandBuyLayer final : public View {
 public:
  using View::View;

 private:
  void init() override {
    constexpr int64_t small = 3002, grand = 3003;
    closeOn({"Button_close", "fixLayout"});
    shows([this] {
      showOffer(*this, "Button_buy30", small);
      showOffer(*this, "Button_buy128", grand);
      // Only the smaller pass asks for confirmation first; the grand one is bought at once.
      onClick("Button_buy30", [this] { confirmThen("askBuySmallerPass"_text, own([this] { buy(small); })); });
      onClick("Button_buy128", [this] { buy(grand); });
    });
  }
  void buy(int64_t offer) {
    buyOffer(offer);
    close();
  }
};

/// Levels of the pass for paid gems, and what they bring.
class holeLandBuyLevel final : public View {
 public:
  using View::View;
  void setData(int64_t season, int64_t level, bool hasPass);

 private:
  void refresh();
  int64_t price() const { return amount_.count() * priceOfOne_; }

  int64_t season_ = 0, level_ = 0, priceOfOne_ = 0;
  bool hasPass_ = false;
  AmountPicker amount_{*this,
                       {.slider = "Slider_Level", .plus = "Button_add", .minus = "Button_reduce"},
                       [this](int64_t) { refresh(); }};
};

void holeLandBuyLevel::setData(int64_t season, int64_t level, bool hasPass) {
  season_ = season;
  level_ = level;
  hasPass_ = hasPass;
  const std::string data = cfgStore().constant(HOLY_LAND_LEVELS).toText();
  const auto parts = me::splitStr(data, ',');
  // Field 2 of the list is the highest level on sale and field 3 the price of one. With 100 in
  // field 2 and a present level of 97, the picker runs from 1 to 3. Fewer than four fields give a
  // price and an upper end of 0, which disables the button below. The price is set before the
  // picker, whose callback needs it.
  priceOfOne_ = parts.size() > 3 ? Value(parts[3]).toInt() : 0;
  amount_.setRange(1, parts.size() > 3 ? Value(parts[2]).toInt() - level : 0);
  amount_.set(1);
  closeOn({"close", "fixLayout"});
  // Range and rewards were worked out for one season and level, so the window closes once either
  // has moved on.
  onMessage(MsgType::MSG_HOLELAND_INFO, [this](const Value& c) {  // a new season begins at the first level
    if (c["season"].toInt() != season_ || c["level"].toInt() != level_) close();
  });
  me::setBtnEnabled(widget("buyBtn"), amount_.most() > 0);
  onClick("buyBtn", [this] {
    // Too few gems lead to the recharge question, and nothing is sent.
    if (user().paygem < price()) return askGoRecharge(1);
    sendCommand(build::MSG_HILELAND_BUYLEVEL(amount_.count()));
    close();
  });
  refresh();
}

void holeLandBuyLevel::refresh() {
  const int64_t target = level_ + amount_.count();
  setText("Text_level", std::to_string(amount_.count()));
  setText("Text_curLevel", "level"_text + " " + std::to_string(level_));
  setText("Text_nextLevel", std::to_string(target));
  setText("Text_price", me::formatThousands(price()));

  std::map<int64_t, int64_t> rewards;
  for (const Value& row : cfgStore()[CfgType::HOLELAND].items()) {
    const int64_t level = row["level"].toInt();
    // The present level is left out and the target counts: at level 12 with 3 picked, these are
    // rows 13, 14 and 15.
    if (row["type"].toInt() != season_ || level <= level_ || level > target) continue;
    const std::string all = row["reward1"].toText() + (hasPass_ ? "," + row["reward2"].toText() : "");
    const Value items = parsePairs(all);
    // Summed by item id, so an item given by several levels, or by both tracks, takes one place in
    // the row.
    for (const Value& item : items.items()) rewards[item[0].toInt()] += item[1].toInt();
  }
  Value list = Value::list();
  for (const auto& [id, count] : rewards) list.push(Value::list({id, count}));
  RewardRow(*this, "rewards", {.scale = 0.62, .perRow = 8}).show(list);
}

}  // namespace

void openPassPurchase() { winMgr::openOnce<holeLandBuyLayer>(); }
void openLevelPurchase(int64_t season, int64_t level, bool hasPass) {
  winMgr::openOnce<holeLandBuyLevel>(
      [=](holeLandBuyLevel& window) { window.setData(season, level, hasPass); });
}
