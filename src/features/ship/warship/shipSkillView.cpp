/*
 * Shows the skills of one ship and lets the player raise those it has learned. setShipSkills
 * registers a callback that fetches the ship and its list of skills, then picks the skill the
 * window was opened for. fill draws either the learned level or the first one, and the button
 * leads to upgrade, which repeats the tests against the state of that moment. After a successful
 * request the ship is not altered here; new levels come from runeState().
 */
#include "common/blocks/TableList.h"
#include "common/blocks/descTips.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "items/items.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/state/runes.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/ships.h"
#include "ship/cells.h"
#include "ship/windows.h"

namespace {

/// The skills that the crew of a ship can learn, and the way to their next levels.
class shipSkillView final : public View {
 public:
  using View::View;
  void setShipSkills(int64_t type, int64_t order);

 private:
  void init() override;
  void fill(Row& row, const Value& firstLevel);
  void upgrade(const Value& skill);

  Ship ship_;
  GridList<Value> skills_{*this,
                          "scroll_skill",
                          "skillCell",
                          [this](Row& row, const Value& skill) { fill(row, skill); },
                          {.tap = [this](Row&, const Value& skill) { skills_.select(skill["order"]); },
                           .key = [](const Value& skill) { return skill["order"]; }}};
};

void shipSkillView::init() { closeOn({"close", "fixLayout"}); }

void shipSkillView::setShipSkills(int64_t type, int64_t order) {
  // The ship is fetched inside the callback, so each run draws the levels that the state holds by
  // then.
  shows([this, type] {
    ship_ = runeState().warshipData[type];
    skills_.setRecords(skillsOf(type));
  });
  // select takes the skill's order, the same value that key gives for a record, while scrolling
  // uses what selected() returns for it.
  skills_.select(order);
  skills_.table().scrollToRow(skills_.selected());
}

void shipSkillView::fill(Row& row, const Value& firstLevel) {
  // The list holds a row for each skill whether learned or not. If the ship knows the skill, the
  // row of its present level replaces firstLevel, so name, text and next level are those the ship
  // really has.
  const auto learned = ship_->skills.find(firstLevel["order"].toInt());
  const bool isLearned = learned != ship_->skills.end();
  const Value& skill = isLearned ? learned->second : firstLevel;
  const int64_t item = skill["icon"].toInt(), owned = getItemCount(item);

  row.widget("image_select").setVisible(row.selected);
  row.widget<Image>("im_ship_icon").setPicture(itemIcon(item));
  row.widget("image_frame").setGrey(!isLearned);
  row.widget("image_num_bg").setVisible(owned > 0);
  row.setText("text_item_num", me::formatThousands(owned));
  row.setText("text_ship_lv", formatText("nameAndLevel"_text, skill["name"], skill["lv"]));
  row.setText("text_ship_disc", skill["desc"].toText());
  // The icon selects the skill itself before it shows the tip. Order and text are copied, because
  // the tap comes after fill has returned.
  row.onClick("im_ship_icon", [this, &row, order = skill["order"], about = skill["desc"].toText()] {
    skills_.select(order);
    showDescTips(row.widget("im_ship_icon"), about);
  });
  row.widget("learned").setVisible(isLearned);
  row.widget("lock_bg").setVisible(!isLearned);
  row.setText("text_open_condition", formatText("learnedAtShipLevel"_text, skill["needLv"]));
  // Progress and the upgrade button concern learned skills alone.
  if (!isLearned) return;

  // At the highest level nextlvid leads to no row and next counts as false: the bar is set full,
  // the progress text is hidden and the button is dimmed.
  const Value& next = cfgStore().row(CfgType::SHIP_SKILL, skill["nextlvid"]);
  const int64_t count = Amount(next["needItem"]).count;
  row.widget("text_progress").setVisible(bool(next));
  if (next)
    showStock(row, "text_progress", "loadbar_progress", owned, count);
  else
    row.widget<Bar>("loadbar_progress").setPercent(100);
  auto& button = row.widget<Button>("btn_upgrade");
  // Owning 3 of 5 gives the gold button that offers more of the item, owning 5 the green one that
  // upgrades. Without a next level nothing is short.
  const bool isShort = next && owned < count;
  button.setPictures(isShort ? "button_gold.png" : "button_green.png");
  // Only the brightness changes, so a tap still reaches upgrade.
  button.setBright(bool(next));  // it says why not
  button.setTitle(isShort ? "getMoreOfIt"_text : "upgrade"_text);
  row.onClick("btn_upgrade", [this, skill] { upgrade(skill); });
}

// Refusals come in a fixed order: no further level, too few items, then the ship's own level. Too
// few items open the ways to get them, as the gold button promises.
void shipSkillView::upgrade(const Value& skill) {
  skills_.select(skill["order"]);
  const Value& next = cfgStore().row(CfgType::SHIP_SKILL, skill["nextlvid"]);
  if (!next) return showTip("thisIsHighestLevel"_text);
  const Amount needed(next["needItem"]);
  if (getItemCount(needed.item) < needed.count) return openWaysToGet(needed.item);
  // A skill has to be below its ship before it can rise: with a ship of level 10, a skill at 9 may
  // go to 10, and one at 10 is refused.
  if (skill["lv"].toInt() >= ship_->baseShipCfg["lv"].toInt())
    return showTip(formatText("notBetterThanShip"_text, skill["name"]));
  request(build::MSG_SHIP_SKILL_UPGRADE(skill["type"], skill["id"]),
          [](const Value&) { wordEffect("texiao_zhi_jinjie.png"); });
}

}  // namespace

void openShipSkills(int64_t type, int64_t order) {
  winMgr::openOnce<shipSkillView>([=](shipSkillView& window) { window.setShipSkills(type, order); });
}
