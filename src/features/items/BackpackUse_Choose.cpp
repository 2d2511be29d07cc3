/*
 * Shows the contents of a choice box, lets the player pick one of them and the number of boxes,
 * and sends both in a single order. setItem builds the list of choices once from the item's
 * definition; the count in the bag is read again whenever the data is shown. The picker reloads
 * the list, since the rows show amounts for all the boxes picked.
 */
#include "common/blocks/AmountPicker.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TableList.h"
#include "common/blocks/itemTips.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "items/use.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// A box that gives one of several things: which of them, and how many boxes to open.
class BackpackUse_Choose final : public View {
 public:
  using View::View;
  void setItem(const OwnItem& item, Callback<void(int64_t)> used);

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    // A choice may also arrive as news from outside the list; it is selected by the same item id
    // that a tap would use.
    onEvent(News::itemChosen, [this](int64_t id) { choices_.select(id); });
  }
  void showChoice(Row& cell, const Value& choice);

  AmountPicker amount_{*this,
                       {.slider = "Slider_worker",
                        .field = "Node_EditBox",
                        .all = "maxBtn",
                        .rounding = AmountPicker::Rounding::down},
                       [this](int64_t) { choices_.reload(); }};
  // Rows are keyed by item id, so selection goes by id and not by position.
  TableList<Value> choices_{*this,
                            "list",
                            "cell",
                            [this](Row& cell, const Value& choice) { showChoice(cell, choice); },
                            {.tap = [this](Row&, const Value& choice) { choices_.select(choice[0].toInt()); },
                             .key = [](const Value& choice) { return Value(choice[0].toInt()); }}};
};

void BackpackUse_Choose::setItem(const OwnItem& item, Callback<void(int64_t)> used) {
  const Value all = boxContents(item->getDef());
  std::vector<Value> choices;
  // Contents without a row in the item table are left out; showChoice needs that row for the name
  // of the kind and the tip.
  for (const Value& choice : all.items())
    if (cfgStore().row(CfgType::ETC, choice[0])) choices.push_back(choice);
  // Read before the vector is moved into the list below, which leaves it unusable.
  const int64_t first = choices.empty() ? 0 : choices[0][0].toInt();
  setText("name", item->getDef()["name"].toText());
  // Few of them stand in the middle.
  constexpr double pitch = 175, gap = 10;
  Node& list = widget("list");
  // The last cell has no gap after it: 3 cells take 3 * 175 - 10 = 515, so a list 800 wide has 285
  // free and moves right by 142.5.
  const double free = list.size().width - (pitch * double(choices.size()) - gap);
  // The shift adds to the current position. It must therefore stay outside the closure below, or
  // the list would wander with each run.
  if (free > 0) list.setX(list.position().x + free / 2);
  choices_.setRecords(std::move(choices));
  choices_.select(first);
  shows([this, uid = item->uid] {
    const OwnItem item = findItem(uid);
    if (!item) return close();
    setText("max_label", "/ " + me::formatThousands(item->count));
    amount_.setRange(1, item->count);
    choices_.reload();
  });
  onClick("btn_ok", [this, item, used] {
    const int64_t content = choices_.selection()[0].toInt();
    // The caller learns the count before the order is sent, so it has it noted when the answer
    // comes.
    used(amount_.count());
    sendCommand(build::ROLE_BACKPACK_USE(item->uid, amount_.count(), content));
    close();
  });
}

void BackpackUse_Choose::showChoice(Row& cell, const Value& choice) {
  // Contents are given for one box: a choice of 50 with 4 boxes picked shows 200.
  const int64_t id = choice[0].toInt(), count = choice[1].toInt() * amount_.count();
  viewOn<ItemCell>(cell.widget("item")).setItem(id, count);
  auto& box = cell.widget<CheckBox>("chooseBox");
  box.setChecked(cell.selected);
  // Ignores the new state of the check box and selects the row, so tapping the chosen one again
  // does not leave the player without a choice.
  box.onChanged(cell.own([this, id](bool) { choices_.select(id); }));
  cell.onClick("about", [id, count] {
    // Soldier items get the plain tip, all others the chooser window; both are given the amount
    // for all picked boxes.
    const bool isCard = cfgStore().row(CfgType::ETC, id)["useType"].toInt() == USE_SOLDIERS;
    isCard ? showItemTip(id, count) : showUseItemChooser(id, count);
  });
}

}  // namespace

void openChoice(const OwnItem& item, Owned<void(int64_t)> used) {
  winMgr::openOnce<BackpackUse_Choose>([&](BackpackUse_Choose& window) { window.setItem(item, used); });
}
