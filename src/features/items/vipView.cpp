/*
 * Shows a page for each VIP level with its privileges and packs, and sells the packs and the next
 * level. init sets up the pages and fillPage builds the body of one; refresh updates the header
 * and the gift buttons of the bodies that exist. Claims and purchases name ROLE_VIP_UPDATE as
 * their answer, and the same message turns the view to the new level's page. The next level is
 * bought in a dialog of its own.
 */
#include "common/MessageBox.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/gems.h"
#include "common/blocks/itemTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/PageView.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "protocol/build.h"

namespace {

// The number of rows also serves as the last level, so the levels must run from 1 without gaps.
int64_t highestLevel() { return int64_t(cfgStore()[CfgType::VIP_LEVEL].size()); }
// Above the last level the last row answers, so a call with vip + 1 still finds one at the top.
// The result is a total from which missingPoints() takes what the player has: 1000 needed and 850
// reached leave 150.
int64_t pointsFor(int64_t level) {
  return cfgStore().row(CfgType::VIP_DF, std::min(level, highestLevel()))["exp"].toInt();
}
/// To the next level.
int64_t missingPoints() { return std::max<int64_t>(pointsFor(user().vip + 1) - user().vipExp, 0); }

/// What a level sells and gives each day.
struct Gifts {
  // `pack` and `daily` are item ids, `price` is what buyPack compares with the paid gems, and
  // `worth` is only shown.
  int64_t currency, price, pack, worth, daily;
};
/// "9017:60|5001|300&5101|0"
Gifts giftsOf(int64_t level) {
  // A copy, because its marks are made alike before it is split. The example above gives currency
  // 9017, price 60, pack 5001, worth 300 and daily 5101; its last 0 is not read.
  std::string text = cfgStore().row(CfgType::VIP_DF, level)["pkgdata"].toText();
  for (char& mark : text)
    if (mark == ':' || mark == '&') mark = '|';
  const auto parts = me::splitStr(text, '|');
  // Parts that are missing count as 0, so a short text gives zeros instead of a read past the end.
  const auto at = [&](size_t i) { return i < parts.size() ? Value(parts[i]).toInt() : 0; };
  return {at(0), at(1), at(2), at(3), at(4)};
}

/// The points that a level still takes, for as many paid gems.
class MessageBoxVip final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"btn_cancel"});
    onClick("btn_ok", [this] {
      // Closed first, so the dialog is gone both when the order goes out and when the player is
      // sent to recharge.
      close();
      if (missingPoints() > user().paygem) return askGoRecharge(1);
      request(build::VIP_LEVEL_UP(), {}, {.answer = MsgType::ROLE_VIP_UPDATE});
    });
    // `next` is fixed when the dialog opens, while user().vip may move on; this is how a level
    // gained meanwhile is noticed.
    shows([this, next = user().vip + 1] {
      if (user().vip >= next) return close();  // he has it already, and the one after that costs more
      setText("gem", me::formatThousands(missingPoints()));
      widget("gem").setColor(missingPoints() <= user().paygem ? COLOR_GREEN : COLOR_RED);
      setText("vip", "VIP " + std::to_string(next));
    });
  }
};

/// VIP levels, what each of them brings, and how to get on.
class vipView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void turn(int by);
  void showArrows();
  void fillPage(Node& page, int64_t level);
  void showGifts(Node& page, int64_t level);
  void buyPack(int64_t level, const Gifts& gifts);
  void buyLevel();

  PageView& pages_ = widget<PageView>("improvePv");
};

void vipView::init() {
  closeOn({"close", "fixLayout"});
  onClick("enableBtn11", [] { openVipItems(1); });
  onClick("getBtn", [] { openVipItems(2); });
  onClick("Button_VipShop", openVipShop);
  onClick("levelBtn", [this] { buyLevel(); });
  widget("toEnable").run(Action::pulse(1.06, 1));
  onClick("Image_Left_arr", [this] { turn(-1); });
  onClick("Image_right_arr", [this] { turn(1); });
  pages_.onTurn(own([this](int) { showArrows(); }));
  // Pages count from 0 and levels from 1, hence index + 1 here and vip - 1 where a page is turned
  // to.
  pages_.setPages(int(highestLevel()), own([this](Node& page, int index) { fillPage(page, index + 1); }));
  pages_.turnTo(int(user().vip - 1), 0);
  // The handler keeps the last level it saw, and std::exchange returns that while storing the new
  // one. A step from 3 to 4 turns to page 3; an update without a new level leaves the player on
  // the page he is reading.
  onMessage(MsgType::ROLE_VIP_UPDATE, [this, level = user().vip]() mutable {
    if (std::exchange(level, user().vip) != user().vip) pages_.turnTo(int(user().vip - 1));
  });
  shows([this] { refresh(); });
}

void vipView::refresh() {
  const PlayerData& u = user();
  const bool isHighest = u.vip >= highestLevel();
  const int64_t next = pointsFor(u.vip + 1);
  for (const char* level : {"vipNum", "curVipNum"}) setText(level, std::to_string(u.vip));
  setText("nextVipNum", std::to_string(u.vip + 1));
  setText("proNum", me::formatThousands(u.vipExp) + "/" + me::formatThousands(next));
  widget<Bar>("LoadingBar_2").setFraction(double(u.vipExp), double(next));
  setText("pointNum", formatText("todayPoints"_text, me::formatThousands(u.todayExp)));
  widget("next").setVisible(!isHighest);
  setText("Text_NeedGold",
          isHighest ? "" : formatText("pointsToVIP"_text, me::formatThousands(missingPoints()), u.vip + 1));

  const bool runs = u.vipTime.left() > 0;
  widget("toEnable").setVisible(!runs);
  widget("restTime").setVisible(runs);
  widget<Button>("enableBtn11").setTitle(runs ? "prolongVIP"_text : "activateVIP"_text);
  // When the time is up refresh() runs again, which hides the rest time and offers to activate VIP
  // instead of prolonging it.
  if (runs) countDown(widget<Text>("restTime"), u.vipTime, {.onEnd = own([this] { refresh(); })});

  showArrows();
  const auto& pages = pages_.inner().children();
  // A page without a body is skipped, as fillPage() calls showGifts() itself when it builds one.
  for (size_t i = 0; i < pages.size(); ++i)
    if (Node* shown = pages[i]->find("improveBody")) showGifts(*shown, int64_t(i) + 1);
}

// ---------------------------------------------------------------- pages

void vipView::turn(int by) {
  pages_.turnTo(pages_.page() + by);
  showArrows();
}

void vipView::showArrows() {
  widget("Image_Left_arr").setVisible(pages_.page() > 0);
  // With 10 pages the right arrow goes away on page 9, because 9 + 1 is no longer below 10.
  widget("Image_right_arr").setVisible(pages_.page() + 1 < pages_.count());
}

void vipView::fillPage(Node& page, int64_t level) {
  Row& body = viewOn<Row>(page.add(cloneOf("improveBody")));
  body.node().tag = level;
  body.setText("Text_34", formatText("vipNumber"_text, level));
  // The rows are collected in a list of their own because the configuration is const and can't be
  // sorted in place. The stable sort keeps the table's order among rows of equal `order`.
  std::vector<Value> privileges;
  const Value& rows = cfgStore().row(CfgType::VIP_LEVEL, level);
  for (const Value& row : rows.items()) privileges.push_back(row);
  std::ranges::stable_sort(privileges, {}, [](const Value& row) { return row["order"].toInt(); });
  GridList<Value>(body, "privileges", "improveCell", std::move(privileges), [](Row& cell, const Value& row) {
    cell.widget<Image>("lowIcon").setPicture("icon_tech_" + row["icon"].toText() + ".png");
    cell.setText("lowDesc", row["name"].toText());
    cell.setText("lowValue", row["beforetxt"].toText());
    cell.widget("isnew_low").setVisible(row["isnew"].toInt() == 1);
  });

  const Gifts gifts = giftsOf(level);
  body.setText("Text_vip_gift", formatText("vipPackNumber"_text, level));
  for (const auto& [slot, item] : {std::pair{"dayItem", gifts.daily}, {"giftItem", gifts.pack}})
    viewOn<ItemCell>(body.widget(slot), ItemCell::Widgets{.tip = "Button_bg"}).setItem(item, 1);
  for (const char* icon : {"cost_icon", "cost_icon_0"})
    body.widget<Image>(icon).setPicture(itemIcon(gifts.currency));
  body.setText("cost_item", me::formatThousands(gifts.worth));
  body.setText("cost_item_0", me::formatThousands(gifts.price));
  // What depends on the player's progress is set apart in showGifts(), so that refresh() can
  // repeat it without building the body again.
  showGifts(body.node(), level);
}

void vipView::showGifts(Node& page, int64_t level) {
  const PlayerData& u = user();
  const Gifts gifts = giftsOf(level);
  const bool isReached = level <= u.vip;
  const bool isBought =
      std::ranges::any_of(u.vip_buys.items(), [&](const Value& one) { return one.toInt() == level; });
  // The pages are clones with the same widget names, so a widget has to be looked for below its
  // own page and not in the whole view.
  const auto button = [&](std::string_view name, TextId title, bool on) -> Button& {
    auto& button = widgetBelow<Button>(page, name);
    button.setTitle(title);
    me::setBtnEnabled(button, on);
    return button;
  };
  // The two texts exclude each other: the first is for levels already passed, the second for the
  // present level and those above it.
  widgetBelow(page, "tipsTxt").setVisible(level < u.vip);
  widgetBelow(page, "tipsTxt2").setVisible(level >= u.vip);
  // Only a reached level can read as claimed. With the gift taken at VIP 3, level 2 says claimed
  // and level 5 still says free, and both buttons are disabled.
  const bool isFree = !isReached || !u.iget_free;
  button("Button_Free", isFree ? "free"_text : "claimed"_text, isReached && !u.iget_free).onClick([] {
    // This claim carries no level, while buyPack() sends the level and a 1.
    request(build::VIP_DAY_BUY(0, 0), {}, {.answer = MsgType::ROLE_VIP_UPDATE});
  });
  button("Button_Buy", isBought ? "bought"_text : "buy"_text, isReached && !isBought)
      .onClick(own([this, level, gifts] { buyPack(level, gifts); }));
}

// ---------------------------------------------------------------- purchases

void vipView::buyPack(int64_t level, const Gifts& gifts) {
  // Exactly the price is enough; with less the player is sent to recharge and no question is
  // asked.
  if (user().paygem < gifts.price) return askGoRecharge(1);
  confirmThenSend(formatText("askBuyPack"_text, me::formatThousands(gifts.price)),
                  build::VIP_DAY_BUY(level, 1), "", {}, {.answer = MsgType::ROLE_VIP_UPDATE});
}

void vipView::buyLevel() {
  // Checked before the dialog opens: at the top pointsFor() repeats the last row, so the dialog
  // would offer a level that doesn't exist.
  if (user().vip >= highestLevel()) return showTip("highestVipLevelReached"_text);
  winMgr::openOnce<MessageBoxVip>();
}

}  // namespace

void openVipView() { winMgr::openOnce<vipView>(); }
