/*
 * Fills a window about one stage of the trials with its guard, the guard's skills and the rewards,
 * and hands the stage on to the expedition window when the player wants to fight. Nothing is sent
 * from here: the level, the position and the state of the run travel along as arguments.
 */
#include "common/blocks/RewardRow.h"
#include "common/blocks/soldierSkills.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "hero/levels/windows.h"
#include "model/formatText.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/codes.h"
#include "rules/icons.h"
#include "rules/soldierNames.h"
#include "world/world.h"

namespace {

/// Who guards a stage and what he leaves.
class conquerConfirm final : public View {
 public:
  using View::View;
  void setStage(const Value& stage, const TrialRun& run);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

void conquerConfirm::setStage(const Value& stage, const TrialRun& run) {
  // The first pair describes the guard: in "107:2500", guard[0] is the soldier's id 107 and
  // guard[1] the number 2500.
  const Value guard = parsePairs(stage["npc"].toText())[0];
  const Value& soldier = cfgStore().row(CfgType::CFG_SOLDIER, guard[0]);
  setText("maxTxt1", formatPercent("levelOfQuest"_text, stage["level"]));
  widget<Image>("s_icon").setPicture(cfgRowIcon(soldier));
  setText("army_type", soldierSmallTypeNames(soldier["smallType"].toInt()));
  setText("army_num", me::formatThousands(guard[1].toNumber()));
  setText("army_name", soldier["name"].toText());
  setText("battle_type", stage["battletype"].toInt() == 1 ? "openField"_text : "siege"_text);
  showSoldierSkills(widget("skills"), soldier);
  // Has to follow showSoldierSkills, as it looks at whether any skills were put into the node.
  widget("no_skills").setVisible(widget("skills").children().empty());
  RewardRow(*this, "normalJianli").show(parsePairs(stage["basereward"].toText()));
  const Value bonus = parsePairs(stage["bonusreward"].toText());
  RewardRow(*this, "firsstJianli").show(bonus);
  if (bonus.size() == 0) {
    widget("firstNode").remove();
    widget("skillNode").setSize({552, 302});  // takes its place
  }

  // Both are captured as copies, because the references last only for the call while the button
  // lives as long as the window.
  onClick("gotoBtn", [this, stage, run] {
    // `ori` holds the level and the position of the stage here, and `hero` carries what the run
    // knows about wins and revives.
    openExpedition(
        {.status = TROOP_STATE_HERO_LEVEL,
         .ori = {stage["level"].toInt(), stage["posi"].toInt()},
         .tag = {1, 1},
         .soldiers = soldierState().soldierData,
         .hero = Value::table({{"isWin", run.won}, {"revert", run.revives}, {"revertGem", run.reviveGems}})});
    close();
  });
}

}  // namespace

void openTrialStage(const Value& stage, const TrialRun& run) {
  winMgr::openOnce<conquerConfirm>([&](conquerConfirm& window) { window.setStage(stage, run); });
}
