/*
 * Lists the technologies of the guards as a row of cards, of which one is selected and offers its
 * upgrade. The records come from techState(), and a card's number is also its place in that list,
 * which is how upgrade finds the technology again. Tapping a card selects it; fill then draws the
 * cards according to their lock and selection.
 */
#include <fmt/format.h>

#include "common/blocks/RedPoint.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"
#include "model/formatText.h"
#include "model/state/techs.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/guardTech.h"
#include "troops/guards/guards.h"

namespace {

/// What the guards can learn, a card for each technology.
class defSoldierTechLayer final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close"});
    // The first card is selected from the start, so one card stands out before any tap.
    techs_.select(0);
    shows(build::MSG_GUARD_TECH_INIT());
    shows([this] { techs_.setRecords(techState().guard_tech.toVector()); });
  }
  void fill(Row& card, const Value& tech);
  static void upgrade(size_t number);

  TableList<Value> techs_{*this,
                          "list",
                          "guardTechItem",
                          [this](Row& card, const Value& tech) { fill(card, tech); },
                          {.tap = [this](Row& card, const Value&) { techs_.select(card.index); }}};
};

void defSoldierTechLayer::fill(Row& card, const Value& tech) {
  constexpr Color faded{174, 174, 174};
  const Value& row = cfgStore().row(CfgType::ARMYTECH, tech["id"]);
  const bool unlocked = tech["unlock"].toInt() == 1;
  const int count = int(techs_.records().size());

  // The chain that the cards hang on is lit as far as they are unlocked.
  const auto link = [&](std::string_view bar, bool shown, bool lit) {
    card.widget(bar).setVisible(shown);
    card.widgetBelow(card.widget(bar), "Image_47").setVisible(lit);
  };
  // The left bar follows the card before, the right bar this card, so both halves between two
  // neighbours agree. If the first two of three cards are unlocked, the third still has a lit left
  // bar. The test of the index comes first, as card 0 has no predecessor.
  link("Image_bar", card.index > 0,
       card.index > 0 && techs_.records()[size_t(card.index - 1)]["unlock"].toInt() == 1);
  link("Image_bar_right", card.index + 1 < count, unlocked);

  card.widget("choose").setVisible(card.selected);
  card.widget("card").setGrey(!unlocked);
  card.widget<Image>("type_bg").setPicture(fmt::format("ui_jwj_bg_{}.png", row["type"].toInt()));
  card.setText("Text_Tech_Name", guardTechName(row));
  card.widget("Text_Tech_Name").setColor(unlocked ? Color{} : faded);
  card.widget("Image_Lock").setVisible(!unlocked);
  card.widget("Image_UnLock").setVisible(unlocked);
  card.setText("Text_Lock", unlocked ? "" : formatText("opensAtGuardHallLevel"_text, row["unlock"]));
  RedPoint::set(card.widget("type_bg"), tech["red"].toBool());
  // The button needs both: the card is selected and its technology unlocked. It keeps the number,
  // so the click reads the state of that moment.
  card.onClick("Button_QH", [number = size_t(card.index)] { upgrade(number); })
      .setVisible(card.selected && unlocked);

  for (const GuardTechProperty& property : guardTechProperties(row)) {
    Node& line = card.widget("pro_bg").add(card.cloneOf("Text_Tech_Pro_Clone"));
    auto& text = card.widgetBelow<Text>(line, "pro");
    // Zero and above get a plus sign; a negative value gets none.
    text.setText(fmt::format("{}:{}{}", property.label, property.value < 0 ? "" : " +", property.text()));
    if (!unlocked) text.setColor(faded);
  }
}

void defSoldierTechLayer::upgrade(size_t number) {
  const Value& row = cfgStore().row(CfgType::ARMYTECH, techState().guard_tech[number]["id"]);
  // Without a next level there is nothing to upgrade to, and a tip says so.
  row["next"].toInt() > 0 ? openGuardTechUpgrade(number) : showTip("highestLevelReached"_text);
}

}  // namespace

void openGuardTechs() { winMgr::openOnce<defSoldierTechLayer>(); }
