/*
 * Sets the present bonuses of a guard technology beside those of its next level, lists the cost
 * and sends the order to upgrade. The window keeps only the technology's place in guard_tech;
 * drawing and ordering both look the row up through row(), so they follow whatever level the state
 * holds at that moment. refresh rebuilds the bonus lines and hands the cost pairs to costs_, which
 * draws one row for each.
 */
#include "common/blocks/CostRow.h"
#include "common/blocks/TableList.h"
#include "common/effects/effectAni.h"
#include "common/request.h"
#include "engine/ui/Text.h"
#include "items/items.h"
#include "model/constants.h"
#include "model/itemQueries.h"
#include "model/state/techs.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/guardTech.h"
#include "troops/guards/guards.h"

namespace {

/// The next level of a guard technology: what it brings and costs.
class defSoldierTechLevelUpLayer final : public View {
 public:
  using View::View;
  void setTech(size_t number) {
    number_ = number;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  const Value& row() const {
    return cfgStore().row(CfgType::ARMYTECH, techState().guard_tech[number_]["id"]);
  }

  size_t number_ = 0;
  TableList<Value> costs_{
      *this, "nlist_1", "cost", [](Row& cost, const Value& pair) {
        // A pair holds the item first and the count needed second.
        const int64_t item = pair[0].toInt(), count = pair[1].toInt();
        // Stripes the list: rows 0, 2, 4 have the background.
        cost.widget("infoBg").setVisible(cost.index % 2 == 0);
        CostRow(cost, {.icon = "icon", .owned = "desc", .need = "need", .mark = "complete", .more = "optBtn"})
            .show(item, getItemCount(item), count, [item, count] { getMore(item, count); });
      }};
};

void defSoldierTechLevelUpLayer::init() {
  closeOn({"btn_cancel", "fixLayout"});
  onClick("btn_ok", [this] {
    // The id sent is that of the level the technology has now, not of the one it is to reach.
    request(build::MSG_GUARD_TECH_UP_LEVLE(row()["id"]),
            own([](const Value&) { wordEffect("EFFECT_WORD_STRENGTHEN"); }), {.button = widget("btn_ok")});
  });
}

void defSoldierTechLevelUpLayer::refresh() {
  const Value& now = row();
  // A "next" of 0 or less marks the last level: the button goes dead and the cost list gets no
  // records.
  const bool isTop = now["next"].toInt() <= 0;
  setText("Text_Title", guardTechName(now));
  widget("Text_MaxLevel").setVisible(isTop);
  me::setBtnEnabled(widget("btn_ok"), !isTop);

  Node& gains = widget("pro_bg");
  // The lines are cloned afresh each time, so without this they would pile up with every refresh.
  gains.removeChildren();
  const auto next = guardTechProperties(cfgStore().row(CfgType::ARMYTECH, now["next"]));
  for (size_t i = 0; const GuardTechProperty& property : guardTechProperties(now)) {
    Node& line = gains.add(cloneOf("Text_Tech_Pro_Clone"));
    widgetBelow<Text>(line, "Text_Pro").setText(property.label + " " + property.text());
    // Bonuses of the two levels are matched by their place in the list. With three now and two
    // next, the third line has no arrow and an empty second value.
    widgetBelow(line, "arrow").setVisible(i < next.size());
    widgetBelow<Text>(line, "pro").setText(i < next.size() ? next[i].text() : "");
    widgetBelow(line, "Image_tech_bg").setVisible(i % 2 == 0);
    i++;
  }

  costs_.setRecords(isTop ? std::vector<Value>() : parsePairs(now["need"].toText()).toVector());
}

}  // namespace

void openGuardTechUpgrade(size_t tech) {
  winMgr::openOnce<defSoldierTechLevelUpLayer>(
      [tech](defSoldierTechLevelUpLayer& window) { window.setTech(tech); });
}
