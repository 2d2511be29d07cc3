// What players give to the treasury, and what the king gives from it.
#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/blocks/memberPicker.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/TextField.h"
#include "kingdom/court/court.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

// Each gift brings a new list from the server, and the window then decides whether the amount on
// the picker still belongs to the item that is selected. For that chosen_ keeps the defId on its
// own, apart from the records in items_, which are replaced with the list.
class kingdomView_foundation_donate final : public View {
 public:
  using View::View;

 private:
  void init() override;
  /// Of {defId, count}. Without any there is nothing left to do. What the player has chosen stays.
  void setList(const Value& list);
  void choose(const Value& item);
  void showGains();
  void donate();

  // The defId of the item that the amount belongs to. It is 0 before the first list and again
  // after a gift, which makes the next setList start over with the selected item.
  int64_t chosen_ = 0;
  bool isPicked_ = false;  // by the player
  GridList<Value> items_{
      *this,
      "Panel_items",
      "Panel_cell",
      [](Row& cell, const Value& item) {
        viewOn<ItemCell>(cell.widget("item")).setItem(item["defId"].toInt(), item["count"].toInt());
        cell.setText("Text_itemName", cfgStore().row(CfgType::ETC, item["defId"])["name"].toText());
        cell.widget("Image_light").setVisible(cell.selected);
      },
      {.tap =
           [this](Row&, const Value& item) {
             isPicked_ = true;
             choose(item);
           },
       .key = [](const Value& item) { return item["defId"]; }}};
  AmountPicker count_{
      *this,
      {.slider = "Slider_worker", .field = "Text_workNum", .rounding = AmountPicker::Rounding::down},
      [this](int64_t) { showGains(); }};
};

void kingdomView_foundation_donate::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_comfirm", [this] { donate(); });
  // An empty list closes the window through setList in either case; the tip is for the case where
  // it is empty before the window runs.
  shows(build::KINGDOM_FOUNDATION_DONATE(), [this](const Value& c) {
    if (c["list"].size() == 0 && !node().running()) showTip("nothingForTreasury"_text);
    setList(c["list"]);
  });
}

void kingdomView_foundation_donate::setList(const Value& list) {
  if (list.size() == 0) return close();
  // Read before setRecords, since afterwards the selection comes from the new records and the old
  // count is gone.
  const int64_t before = items_.selection()["count"].toInt();
  items_.setRecords(list.toVector());
  items_.keepSelected();
  const Value item = items_.selection();
  // Where fewer are left he may have given some already.
  const bool isNews = chosen_ == item["defId"].toInt() && item["count"].toInt() >= before;
  // Has to be worked out before choose() overwrites chosen_. If the player tapped item 7 and the
  // new list selects item 9, this is true; if 7 was only selected by default, it is false and 9
  // simply takes over.
  const bool isGone = isPicked_ && chosen_ && chosen_ != item["defId"].toInt();
  // Skipped for the same item with as many or more left, so that the amount stays. With 10 before
  // and 12 now, a chosen 5 remains; with 10 before and 7 now, the choice starts again at 1.
  if (!isNews) choose(item);
  count_.setRange(0, item["count"].toInt());
  // At 0 the button is disabled by showGains, so the player can't give away by mistake an item
  // that took the place of his own.
  isGone ? count_.set(0) : count_.suggest(1);  // nothing else goes in its place
  showGains();
}

// Sets chosen_ first, because showGains, which the picker also calls back, looks up the worth by
// it. The range comes before the amount, so that the 1 is set within the new item's count and not
// within that of the item before.
void kingdomView_foundation_donate::choose(const Value& item) {
  chosen_ = item["defId"].toInt();
  items_.select(item["defId"]);
  count_.setRange(0, item["count"].toInt());
  count_.set(1);
  showGains();
}

// Multiplies what one piece is worth by the amount: at a worth of 2.5 in a column, 40 pieces show
// 100. It runs on each change of the picker and after each new choice, so the button follows the
// amount too and an amount of 0 can't be sent.
void kingdomView_foundation_donate::showGains() {
  const Value& worth = cfgStore().row(CfgType::KINGDOM_DONATE, chosen_);
  const auto gain = [&](std::string_view column) {
    return me::formatThousands(worth[column].toNumber() * double(count_.count()));
  };
  setText("Text_desc_left", formatText("moreCrownCrystals"_text, gain("nationCoin")));
  setText("Text_desc_right", formatText("moreContribution"_text, gain("playerCon")));
  me::setBtnEnabled(widget("Button_comfirm"), count_.count() > 0);
}

/// The server answers with what the player can still give.
void kingdomView_foundation_donate::donate() {
  // Split in two because the thanks must appear even when the window is already gone, while this
  // part touches the window's members and so is bound to it.
  const Owned<void(const Value&)> beginAnew = own([this](const Value& c) {
    // Without a selection and with chosen_ at 0, setList neither keeps the old amount nor takes
    // the given item for one that vanished, even if the player had picked it by hand. The next
    // gift starts at 1.
    items_.select({});
    chosen_ = 0;
    setList(c["list"]);
  });
  request(build::KINGDOM_DONATE_ITEM(chosen_, count_.count()), ownerless([beginAnew](const Value& c) {
            showTip("treasuryThanksYou"_text);  // also for the last item, after which the window closes
            beginAnew(c);
          }),
          {.answer = MsgType::KINGDOM_FOUNDATION_DONATE, .button = widget("Button_comfirm")});
}

/// How much of one resource goes.
class Portion final : public View {
 public:
  using View::View;
  void setMost(int64_t most) {
    amount_.setRange(0, most);
    amount_.suggest(1);
  }
  int64_t count() const { return amount_.count(); }

 private:
  AmountPicker amount_{
      *this, {.slider = "Slider_worker", .field = "Text_workNum", .rounding = AmountPicker::Rounding::down}};
};

class kingdomView_foundation_given final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void showMost();
  void give();

  // Not owned; they point to the views of the window's own widgets. Their order is that of
  // resources, on which both showMost and give depend.
  std::array<Portion*, resources.size()> portions_{};
  TextField& to_ = widget<TextField>("Image_input");
};

void kingdomView_foundation_given::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_alliance",
          [this] { chooseMember(own([this](const std::string& name) { to_.setText(name); })); });
  onClick("Button_comfirm", [this] { give(); });
  // Has to be done before shows(), since showMost goes through these pointers.
  for (size_t i = 0; i < portions_.size(); i++) portions_[i] = &viewOn<Portion>(widget(resources[i].name));
  shows([this] { showMost(); });
}

void kingdomView_foundation_given::showMost() {
  const Stock most = treasuryStock();
  for (size_t i = 0; i < portions_.size(); i++) portions_[i]->setMost(int64_t(most[i]));
}

void kingdomView_foundation_given::give() {
  // The unpacking compiles only with exactly four resources, and the names are right only while
  // resources keeps this order.
  const auto& [food, wood, stone, gold] = portions_;
  const std::string to = me::cleanInputText(to_.text());
  const auto& court = kingdomState().kingdom_OfficerData;
  // The first problem that applies is the one told. Someone who isn't king and has chosen nothing
  // is first asked for an amount, and hears that only the king gives once amount and name are
  // there. Without officer data nobody counts as king.
  TextId problem = std::ranges::all_of(portions_, [](Portion* one) { return one->count() == 0; })
                       ? "chooseHowMuchToGive"_text
                   : to.empty()                            ? "sayWhoGetsIt"_text
                   : !court || court->kingId != user().uid ? "onlyKingGivesFromTreasury"_text
                                                           : "";
  if (problem) return showTip(problem);
  request(build::KINGDOM_GIVEN_ITEM(to, food->count(), wood->count(), stone->count(), gold->count()),
          own([this](const Value&) { close(); }), {.button = widget("Button_comfirm")});
}

}  // namespace

void openDonation() { winMgr::openOnce<kingdomView_foundation_donate>(); }
void openRoyalGift() { winMgr::openOnce<kingdomView_foundation_given>(); }
