/*
 * Lets the player set how many soldiers of each kind join an army. The picker and the icon both
 * end in `choose`, which asks the `ArmyChoice`, shows what the row really holds afterwards and
 * then tells the window through the callbacks of `Army`. The cells refer to the one `Army` that
 * their `SoldierList` keeps, so it has to outlive them.
 */
#include "common/army/expedCell.h"

#include "common/me.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/text.h"
#include "rules/icons.h"

expedCell::expedCell(Node& node, int64_t kind, const Army& army)
    : View(node),
      kind_(kind),
      army_(army),
      picker_(*this,
              {.slider = "Slider_Soldier",
               .plus = "Button_Add",
               .minus = "Button_Reduce",
               .rounding = AmountPicker::Rounding::down},
              own([this](int64_t count) { choose(count); })) {}

// Null once the army has no row of this kind. The pointer leads into the vector of rows, so look
// it up again for each action instead of keeping it.
ArmyChoice::Row* expedCell::soldiers() const {
  auto& rows = army_.choice.rows;
  const auto row = std::ranges::find(rows, kind_, &ArmyChoice::Row::defId);
  return row == rows.end() ? nullptr : &*row;
}

void expedCell::init() {
  const ArmyChoice::Row* row = soldiers();
  if (!row) return;
  const Value& def = row->getDef();
  widget<Image>("Image_Icon").setPicture(cfgRowIcon(def));
  setText("Text_Name", def["name"].toText());
  setText("owned", formatText("of"_text, me::formatThousands(row->num)));
  if (row->num == 0) widget("Text_Num").setColor({255, 112, 96});
  onClick("Button_icon", [this] {
    const ArmyChoice::Row* row = soldiers();
    if (!row) return;
    if (row->num == 0 && row->chosen == 0 && army_.nobodyLeft) return army_.nobodyLeft();
    // A tap toggles: a row with some chosen is emptied, another takes what still fits. With a
    // limit of 1000, 700 chosen in all and 500 of this kind, it takes 300.
    choose(row->chosen ? 0 : std::min(row->num, army_.limit() - army_.choice.total()));
  });
  if (army_.nobodyLeft) picker_.onNothing(army_.nobodyLeft);
  // The range comes before the count, because `set` clamps: in the picker's first range, 0 to 0,
  // every count would become 0. `set` doesn't report back, so filling the cell chooses nothing and
  // the text is written separately.
  picker_.setRange(0, row->num);
  picker_.set(row->chosen);
  setText("Text_Num", me::formatThousands(row->chosen));
  if (!army_.fixed()) return;
  for (const char* control : {"Slider_Soldier", "Button_icon"}) widget(control).setEnabled(false);
  for (const char* button : {"Button_Reduce", "Button_Add"}) me::setBtnEnabled(widget(button), false);
}

void expedCell::choose(int64_t count) {
  ArmyChoice::Row* row = soldiers();
  if (!row) return;
  // What allowed more may have ended since: the others stay chosen.
  const bool fits = army_.choice.choose(*row, count, std::max(army_.limit(), army_.choice.total()));
  if (!fits) widget<Slider>("Slider_Soldier").endDrag();
  // Only a differing count is put back, since `set` also moves the slider to the exact place of
  // the count, even under the player's finger.
  if (picker_.count() != row->chosen) picker_.set(row->chosen);
  setText("Text_Num", me::formatThousands(row->chosen));
  army_.changed();
  if (!fits) army_.overLimit();
}

// `army_` is declared before `list_` and so is ready before a row can refer to it.
SoldierList::SoldierList(View& window, std::string_view table, expedCell::Army army,
                         const std::string& nobody)
    : army_(std::move(army)),
      list_(window, table, "expedItem",
            [this](Row& row, int64_t kind) { viewOn<expedCell>(row.node(), kind, army_); },
            {.empty = nobody}) {}

void SoldierList::show(bool fromTop) {
  std::vector<int64_t> kinds;
  for (const ArmyChoice::Row& row : army_.choice.rows) kinds.push_back(row.defId);
  list_.setRecords(std::move(kinds), fromTop ? std::optional(0) : std::nullopt);
}

void showSoldierLimit(View& window, const ArmyChoice& army) {
  window.setText("text_limit1", me::formatThousands(army.total()) + "/");
  window.setText("text_limit2", me::formatThousands(user().maxTroopsNum));
  const bool raised = user().propertyValue["BingliAddPct"].toNumber() > 0;
  window.widget("text_limit2").setColor(raised ? Color{111, 209, 32} : COLOR_WHITE);
}
