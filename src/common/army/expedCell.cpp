#include "common/army/expedCell.h"

#include "common/me.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "model/PlayerData.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/text.h"
#include "rules/icons.h"

expedCell::expedCell(Node& node, ArmyChoice::Row& soldiers, const Army& army)
    : View(node),
      soldiers_(soldiers),
      army_(army),
      picker_(*this,
              {.slider = "Slider_Soldier",
               .plus = "Button_Add",
               .minus = "Button_Reduce",
               .rounding = AmountPicker::Rounding::down},
              own([this](int64_t count) { choose(count); })) {}

void expedCell::init() {
  const Value& def = soldiers_.getDef();
  widget<Image>("Image_Icon").setPicture(cfgRowIcon(def));
  setText("Text_Name", def["name"].toText());
  setText("owned", formatText("of"_text, me::formatThousands(double(soldiers_.num))));
  if (soldiers_.num == 0) widget("Text_Num").setColor({255, 112, 96});
  onClick("Button_icon", [this] {
    if (soldiers_.num == 0 && army_.nobodyLeft) return army_.nobodyLeft();
    choose(soldiers_.chosen ? 0 : std::min(soldiers_.num, army_.limit() - army_.choice.total()));
  });
  if (army_.nobodyLeft) picker_.onNothing(army_.nobodyLeft);
  picker_.setRange(0, soldiers_.num);
  picker_.set(soldiers_.chosen);
  setText("Text_Num", me::formatThousands(double(soldiers_.chosen)));
  if (!army_.fixed()) return;
  for (const char* control : {"Slider_Soldier", "Button_icon"}) widget(control).setEnabled(false);
  for (const char* button : {"Button_Reduce", "Button_Add"}) me::setBtnEnabled(widget(button), false);
}

void expedCell::choose(int64_t count) {
  const bool fits = army_.choice.choose(soldiers_, count, army_.limit());
  if (!fits) widget<Slider>("Slider_Soldier").endDrag();
  if (picker_.count() != soldiers_.chosen) picker_.set(soldiers_.chosen);
  setText("Text_Num", me::formatThousands(double(soldiers_.chosen)));
  army_.changed();
  if (!fits) army_.overLimit();
}

SoldierList::SoldierList(View& window, std::string_view table, expedCell::Army army)
    : army_(std::move(army)),
      list_(window, table, "expedItem",
            [this](Row& row, ArmyChoice::Row* soldiers) { viewOn<expedCell>(row.node(), *soldiers, army_); },
            {.empty = "noSoldiersAtHome"_text}) {}

void SoldierList::show(bool fromTop) {
  std::vector<ArmyChoice::Row*> rows;
  for (ArmyChoice::Row& row : army_.choice.rows) rows.push_back(&row);
  list_.setRecords(std::move(rows), fromTop ? std::optional(0) : std::nullopt);
}

void showSoldierLimit(View& window, const ArmyChoice& army) {
  window.setText("text_limit1", me::formatThousands(double(army.total())) + "/");
  window.setText("text_limit2", me::formatThousands(double(user().maxTroopsNum)));
  const bool raised = user().propertyValue["BingliAddPct"].toNumber() > 0;
  window.widget("text_limit2").setColor(raised ? Color{111, 209, 32} : COLOR_WHITE);
}
