/*
 * Works out and draws what an army in a list consists of: its ship, if it has one, and its kinds
 * of soldiers in a grid under the unfolded row. unfolded() computes the height and show() fills
 * it, so both must count the same entries. showArrival() serves the same lists with the time an
 * army still needs.
 */
#include "world/rally/rallyArmies.h"

#include "common/blocks/countdown.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/records/rallies.h"
#include "model/text.h"
#include "rules/icons.h"

namespace {

struct Troop {
  std::string icon, name, count;
};

// The ship comes first and has no count. unfolded() counts entries by the same rule without
// building them, so a change here has to be made there too.
std::vector<Troop> troopsOf(const rallyArmyData& army) {
  std::vector<Troop> troops;
  if (army.shipId) {
    const Value& ship = cfgStore().row(CfgType::SHIP_DATA, army.shipId);
    troops.push_back({warshipPicture(ship["icon"]), ship["name"].toText(), ""});
  }
  for (const Value& kind : army.army.items()) {
    const Value& soldier = cfgStore().row(CfgType::CFG_SOLDIER, kind[0]);
    troops.push_back(
        {cfgRowIcon(soldier), soldier["name"].toText(), me::formatThousands(kind[1].toNumber())});
  }
  return troops;
}

constexpr double lineHeight = 84;

}  // namespace

// Each entry is a pair of kind and number; a ship adds nothing to the sum.
int64_t soldiersIn(const rallyArmyData& army) {
  int64_t sum = 0;
  for (const Value& kind : army.army.items()) sum += kind[1].toInt();
  return sum;
}

void showArrival(Text& text, const Deadline& arrival) {
  const std::string there = "arrived"_text;
  text.setText(there);
  if (arrival.left() <= 0) return;
  countDown(text, arrival, {.text = [there](double seconds) {
              return seconds > 0 ? "onTheWay"_text + " " + me::formatTimeLeft(seconds) : there;
            }});
}

Size ArmyRow::unfolded(const rallyArmyData& army) const {
  // Rounds up to full lines: 5 entries in 4 columns give (5 + 3) / 4 = 2 lines, which add 168.
  // `columns` must not be 0.
  const int64_t count = int64_t(army.army.items().size()) + (army.shipId ? 1 : 0);
  return {folded.width, folded.height + double((count + columns - 1) / columns) * lineHeight + below};
}

void ArmyRow::show(View& row, const rallyArmyData& army, bool open) const {
  row.widget(arrow).setRotation(open ? 90 : 0);
  row.widget("unfolded").setVisible(open);
  if (!open) return;
  row.node().setSize(unfolded(army));
  Node& place = row.widget("Panel_army");
  // The row may have been shown before; without this the old troops would stay under the new ones.
  place.removeChildren();
  for (int i = 0; const Troop& troop : troopsOf(army)) {
    Node& shown = place.add(row.cloneOf("troop"));
    shown.tag = i;
    const double width = shown.size().width + 8;
    shown.setPins({.edges = Pins::left | Pins::top,
                   .at = {.left = i % columns * width, .top = i / columns * lineHeight}});
    row.widgetBelow<Image>(shown, "icon").setPicture(troop.icon);
    row.widgetBelow<Text>(shown, "name").setText(troop.name);
    row.widgetBelow<Text>(shown, "count").setText(troop.count);
    ++i;
  }
}
