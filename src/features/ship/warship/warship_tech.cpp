/*
 * Shows the technologies of a warship type and lets the player spend items to raise them.
 * warship_tech lists them twice from the same records, once as cells with an upgrade button and
 * once with what they give. A cell opens Warship_tech_up for its technology, which offers the
 * items that count towards the next level and sends the chosen amount. Both windows read the
 * technologies from shipTechs whenever they are filled.
 */
#include "common/blocks/HaveNeedBar.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/state/items.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/ships.h"
#include "ship/windows.h"

namespace {

using Tech = std::shared_ptr<const warshipTechData>;

const Value& nextLevel(const warshipTechData& tech) {
  // At the highest level nextid leads to no row, and the result counts as false; callers test it
  // before they show a next level.
  return cfgStore().row(CfgType::SHIP_TECH, tech.cfg["nextid"]);
}
std::string techPicture(const warshipTechData& tech) {
  return "battleship_" + tech.cfg["icon"].toText() + ".png";
}
std::string titleOf(const warshipTechData& tech) {
  return tech.cfg["name"].toText() + " " + getLvPrefix() + tech.cfg["level"].toText();
}
/// What can be spent on its next level.
std::vector<int64_t> foodOf(const warshipTechData& tech) {
  std::vector<int64_t> items;
  const Value pairs = parsePairs(nextLevel(tech)["itemType"].text());
  // Only the first value of each pair, the item, is used here.
  for (const Value& pair : pairs.items()) items.push_back(pair[0].toInt());
  return items;
}

// ---------------------------------------------------------------- one technology

/// The items that a technology of a warship learns from.
class Warship_tech_up final : public View {
 public:
  using View::View;
  void setTech(const Tech& tech) {
    tech_ = tech;
    shows([this] { refresh(); });
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  /// As it is by now.
  Tech current() const { return shipTechs(tech_->cfg["type"].toInt())[tech_->cfg["order"].toInt()]; }
  void refresh();
  void spend(int64_t item, int64_t count);
  void fillItemRow(Row& row, int64_t item);

  // The record as it was when the window was last filled. Its type and order are what current goes
  // by to find the newest one.
  Tech tech_;
  TableList<int64_t> items_{*this, "Panel_table", "Panel_cell",
                            [this](Row& row, int64_t item) { fillItemRow(row, item); }};
};

void Warship_tech_up::spend(int64_t item, int64_t count) {
  // before keeps the old record alive until the answer, because refresh may have replaced tech_ by
  // then. The difference to current() is the gain, which relies on the state putting a new record
  // in place and not changing the old one.
  request(build::MSG_SHIP_TECH_UP(tech_->cfg["type"], tech_->cfg["order"], item, count),
          own([this, before = tech_](const Value&) {
            if (const int64_t gained = gainedExperience(*before, *current()); gained > 0)
              showTip(formatText("experienceGained"_text, me::formatThousands(gained)));
          }));
}

void Warship_tech_up::refresh() {
  // The record passed to setTech may have aged since the cell was drawn, so the newest is fetched
  // before anything is shown.
  tech_ = current();
  const Value& next = nextLevel(*tech_);
  widget<Image>("warship_icon").setPicture(techPicture(*tech_));
  setText("title", titleOf(*tech_));
  setText("nature", tech_->cfg["desc"].toText());
  setText("now", "+" + tech_->cfg["beforetxt"].toText());
  setText("next", "+" + tech_->cfg["successtxt"].toText());
  for (const char* part : {"next", "arrow", "exp_num"}) widget(part).setVisible(bool(next));
  const int64_t needed = next["needItem"].toInt();
  // Shows what is still missing: with 500 needed and 120 gained, 380. At the highest level the
  // text says so, and the bar is simply full.
  setText("up_need", next ? formatText("experienceToNextLevel"_text, me::formatThousands(needed - tech_->exp))
                          : "thisIsHighestLevel"_text);
  if (next)
    HaveNeedBar(*this, {.text = "exp_num", .bar = "LoadingBar_2"}).show(tech_->exp, needed);
  else
    widget<Bar>("LoadingBar_2").setPercent(100);
  items_.setRecords(foodOf(*tech_));
}

void Warship_tech_up::fillItemRow(Row& row, int64_t item) {
  const Value& def = cfgStore().row(CfgType::ETC, item);
  const int64_t owned = getItemCount(item);
  row.widget<Image>("icon").setPicture(itemIcon(item));
  row.widget("icon").setGrey(owned == 0);
  row.setText("cell_name", def["name"].toText());
  row.setText("cell_desice", def["describe"].toText());
  row.setText("cell_num", me::formatThousands(owned));
  // Exactly one of the two buttons shows: spend if the player owns some, or find more if he owns
  // none.
  row.widget("Button_formation").setVisible(owned > 0);
  row.widget("Button_gain").setVisible(owned == 0);
  row.onClick("Button_gain", [item] { openWaysToGet(item); });
  row.onClick("Button_formation", [this, item] {
    const auto& bag = itemState().pkg;
    // The bag holds entries, and several may be of the same kind, so the first whose defId fits is
    // passed to askHowMany.
    const auto some =
        std::ranges::find_if(bag, [&](const auto& entry) { return entry.second->defId == item; });
    // The bag is searched at the tap, not when the row was drawn, so the item may be gone by then.
    if (some == bag.end()) return;
    askHowMany(some->second, own([this, item](int64_t count) { spend(item, count); }));
  });
}

// ---------------------------------------------------------------- all of a ship

/// The technologies of a type of warship: what each gives, and would give at its next level.
class warship_tech final : public View {
 public:
  using View::View;
  void setShipType(int64_t type) {
    shows([this, type] { fill(type); });
  }

 private:
  void init() override;
  void fill(int64_t type);
  static bool canLearn(const warshipTechData& tech);

  bool showsNext_ = true;
  GridList<Tech> techs_{
      *this, "list_tech", "Panel_warship_cell", [](Row& row, const Tech& tech) {
        row.widget<Image>("warship_cell_icon").setPicture(techPicture(*tech));
        row.setText("cell_name", tech->cfg["name"].toText());
        row.widget("Image_up").setVisible(canLearn(*tech));
        // The closure shares the record, which is enough even if it has aged, since the window
        // looks up the newest by type and order.
        row.onClick("Button_cell_up", [tech] {
          winMgr::openOnce<Warship_tech_up>([&](Warship_tech_up& window) { window.setTech(tech); });
        });
      }};
  TableList<Tech> gains_{*this, "Panel_addition", "gain", [this](Row& row, const Tech& tech) {
                           row.setText("name", titleOf(*tech));
                           row.setText("now", "+" + tech->cfg["beforetxt"].toText());
                           row.setText("next", "+" + tech->cfg["successtxt"].toText());
                           // The next value needs both the switch to be on and a next level to
                           // exist.
                           row.widget("Panel_addNum").setVisible(showsNext_ && nextLevel(*tech));
                         }};
};

void warship_tech::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_up", [this] {
    showsNext_ = !showsNext_;
    // The records stay the same and only their look changes, so the rows are drawn again without a
    // new list; techs_ doesn't depend on the switch.
    gains_.reload();
  });
}

void warship_tech::fill(int64_t type) {
  std::vector<Tech> techs;
  for (const auto& [order, tech] : shipTechs(type)) techs.push_back(tech);
  // This table gets a copy of the pointers, so the vector can still be moved into the other one.
  // Both show the same records in the same order.
  techs_.setRecords(techs);
  gains_.setRecords(std::move(techs));
  widget<Image>("warship_icon").setPicture(warshipPicture(type));
  setText("Text_2", newShip(type)["name"].toText());
}

/// There is something to spend, and the ship is better than its technology.
bool warship_tech::canLearn(const warshipTechData& tech) {
  const Ship ship = runeState().warshipData[tech.cfg["type"].toInt()];
  // The levels are compared for being unequal, which relies on a technology not rising above its
  // ship. With both at 8 there is no mark; with the ship at 8, the technology at 7 and one usable
  // item in stock, there is.
  return ship && ship->baseShipCfg["lv"] != tech.cfg["level"] &&
         std::ranges::any_of(foodOf(tech), [](int64_t item) { return getItemCount(item) > 0; });
}

}  // namespace

void openShipTechs(int64_t type) {
  winMgr::openOnce<warship_tech>([type](warship_tech& window) { window.setShipType(type); });
}
