/*
 * Fills the windows that open over the campaign: a stage before its battle, the content of a box,
 * the gains of a victory and a skill. The caller hands each window its rows, and setData writes
 * them into the widgets. The stage window also leads on: its start button enters the battle and
 * passes along the callback that gets the result. Rewards are listed by one shared helper.
 */
#include "minigame/campaign/popups.h"

#include <fmt/format.h>

#include "common/blocks/RewardRow.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/PlayerData.h"
#include "model/text.h"
#include "rules/lineBattle/campaign.h"

static void showRewards(View& window, std::string_view where, const Value& pairs, int perRow = 0) {
  RewardRow(window, where,
            {.perRow = perRow,
             .centred = true,
             .each =
                 [](ItemCell& cell, int64_t) {
                   // A single one needs no number.
                   cell.showCount(cell.widget<Text>("label_num").text() != "1");
                 }})
      .show(pairs);
}

// ---------------------------------------------------------------- a stage

void GameStageInfo::setData(const Value& stage, const Value& gate, int64_t skill,
                            Owned<void(const GameResult&)> onEnd) {
  // An own stage counts as one without an enemy: enemy becomes 0, and the window shows barbarians
  // with m1000.png. Another owner, say 3, gives m3_3.png and the name of that country.
  const int64_t own = user().countryId, owner = stageOwner(stage, own);
  const int64_t enemy = owner == own ? 0 : owner;
  const std::string name = engine().texts.resolve(stage["nameTid"].toText());
  setText("Text_Title", name);
  widget<Image>("img_enemy").setPicture(enemy > 0 ? fmt::format("m{}_3.png", enemy) : "m1000.png");
  setText("txt_enemy", enemy > 0 ? countryName(enemy) : "barbarians"_text);
  showRewards(*this, "ScrollView_1", parsePairs(gate["reward"].toText()));

  const int64_t region = stage["mapId"].toInt(1);
  Node& start = onClick("btn_start", [this, name, region, gate, skill, own, enemy, onEnd] {
    widget("btn_start").lockClicks(1);
    enterGame({.map_id = gate["missionId"].toInt(),
               .map_name = name,
               .region = region,
               .skill_id = skill,
               .country_camps = {own, enemy},
               .callback = onEnd});
    close();
  });
  // Without a gate row there is no mission to enter, so the button is grey and takes no clicks.
  start.setEnabled(bool(gate));
  start.setGrey(!gate);
}

// ---------------------------------------------------------------- rewards

void GameStageAward::setData(const Value& rewards) {
  // Six rewards are laid out 5 to a row; up to five leave perRow at its default of 0.
  showRewards(*this, "ListView", rewards, rewards.size() > 5 ? 5 : 0);
}

// This window has no closeOn of its own. Both buttons are bound here, so that whichever one closes
// it also runs onClose.
void GameStageVictory::setData(const Value& rewards, Owned<void()> onClose) {
  showRewards(*this, "ScrollView_1", rewards);
  for (const char* button : {"close", "Button_ok"})
    onClick(button, [this, onClose] {
      close();
      onClose();
    });
}

// ---------------------------------------------------------------- skills

void GameStageSkillInfo::setData(const Value& skill) {
  setText("Text_title", skill["skillname"].toText());
  setText("Text_desc", skill["skilldesc"].toText());
  widget<Image>("Image_skill").setPicture(skill["icon"].toText() + ".png");
}
