/*
 * Runs the campaign map: it draws the stages, lets the player choose a skill and a battle, and
 * reports how the battle ended. setStage takes over a record and redraws everything from
 * progress_. A victory is sent by tellVictory and passes through onStageUpdate and showBoxReward
 * to goOn, which may lead to the next map. unanswered_ holds the report until its outcome is
 * settled, so that findVictory can sort things out after a broken link. isRewardAwaited_ keeps the
 * won battle on the screen until leaveBattle ends it.
 */
#include "minigame/campaign/GameStage.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/blocks/rewards.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "minigame/campaign/popups.h"
#include "minigame/minigame.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/Connection.h"
#include "protocol/build.h"

static std::string flagOf(int64_t country) { return fmt::format("ui_ditu_icon_qizi_{}_2.png", country); }

void GameStage::init() {
  onClick("btn_close", [] { closeCampaign(); });
  onClick("img_arrow_left", [this] { chooseSkill(-1); });
  onClick("img_arrow_right", [this] { chooseSkill(1); });
  onClick("img_skill_icon", [this] {
    if (isSkillOff()) return showTip("nextBattleWithoutSkill"_text);
    if (!skills_.empty()) me::showPopup(makeView<GameStageSkillInfo>()).setData(skills_[skill_]);
  });
  for (const int64_t number : {5, 10, 15})
    onClick(fmt::format("img_box_{}", number), [this, number] {
      // The boxes are looked up at the tap, not when the handler is set, because they depend on
      // how far the player has come by then.
      for (const StageBox& box : boxesOf(progress_.position()))
        if (box.number == number) me::showPopup(makeView<GameStageAward>()).setData(box.rewards);
    });
  // Asked for by itself at other times, the answer would open a campaign that the player has just left.
  onMessage(MsgType::ROLE_INFO, [this] {
    if (unanswered_)
      request(build::MINI_GAME_STAGE_INIT(), own([this](const Value& record) { findVictory(record); }),
              {.failed = own([this] { giveUp(); })});
  });
}

// progress_ comes first, as the skills and the map are read from it. chooseSkill(0) draws the icon
// and also brings the old index back into range if there are fewer skills now.
void GameStage::setStage(const Value& record) {
  progress_ = StageProgress(record);
  skills_ = openSkills(progress_.max);
  widget<Image>("img_flag_own").setPicture(flagOf(user().countryId));
  showMap();
  chooseSkill(0);
}

// ---------------------------------------------------------------- the map

void GameStage::showMap() {
  widget<Image>("shore").setPicture(fmt::format("stage_shore_{}.png", progress_.mapId));
  // stages_ only points at the areas, so they must leave the panel before the list is cleared;
  // afterwards nothing would lead to them.
  for (const Stage& stage : stages_) stage.area->remove();
  stages_.clear();
  for (const Value& row : stagesOf(progress_.mapId)) {
    const std::string place = row["at"].toText();
    const auto at = me::splitStr(place, ',');
    // A place is written like "120,340"; a row without exactly two parts is left off the map.
    if (at.size() != 2) continue;
    Image& area = panel_.add(cloneOf<Image>("img_stage"));
    area.setName(fmt::format("img_stage_{}", row["res"].toInt()));
    area.setPicture(fmt::format("stage_{}_{}.png", progress_.mapId, row["res"].toInt()));
    area.setPosition({Value(at[0]).toNumber(), Value(at[1]).toNumber()});
    area.setShaped(true);
    area.onClick(own([this, row] { tapStage(row); }));
    stages_.push_back({row, &area});
  }
  refreshStages();
}

void GameStage::refreshStages() {
  const int64_t own = user().countryId;
  const auto isOpen = [&](const Stage& stage) {
    // The way begins at home, and leads on from what is won.
    if (progress_.won() == 0) return stageOwner(stage.row, own) == own;
    // Any one neighbour that is won is enough to open a stage.
    const auto beside = neighbours(stage.row);
    return std::ranges::any_of(beside, [&](int64_t id) { return progress_.isWon(id); });
  };
  // Indexed by a stage's status, so the colours must stay in the order of its values.
  constexpr Color colors[] = {{172, 178, 198}, {255, 255, 255}, {186, 216, 255}};
  for (Stage& stage : stages_) {
    // Won is tested first, because a won stage can also have won neighbours and would otherwise
    // count as open.
    stage.status = progress_.isWon(stage.row["id"].toInt()) ? won : isOpen(stage) ? open : locked;
    stage.area->setColor(colors[stage.status]);
    const int64_t owner = stage.status == won ? own : stageOwner(stage.row, own);
    widgetBelow<Image>(*stage.area, "img_flag").setPicture(owner > 0 ? flagOf(owner) : "");
    widgetBelow(*stage.area, "battle").setVisible(stage.status == open);
    // A newcomer is shown where to go, until he has won there.
    Node& finger = widgetBelow(*stage.area, "finger");
    // After the second win a finger that is still shown stays until its stage is no longer open,
    // but a hidden one is not brought back.
    finger.setVisible(stage.status == open && (progress_.won() <= 1 || finger.visible()));
    if (progress_.won() == 0 && stage.status == open)
      stage.area->setName("born_point_img");  // where a new player begins
  }
  refreshProgress();
}

void GameStage::refreshProgress() {
  const auto boxes = boxesOf(progress_.position());
  setText("txt_progress", fmt::format("{}/{}", progress_.won(), progress_.open()));
  widget<Bar>("loadingbar").setFraction(barFraction(progress_.won(), boxes));
  for (const StageBox& box : boxes) {
    Node& shown = widget(fmt::format("img_box_{}", box.number));
    widgetBelow<Text>(shown, "txt_num").setText(double(box.threshold));
    const bool isReached = progress_.won() >= box.threshold;
    widgetBelow(shown, "img_open").setVisible(isReached);
    widgetBelow(shown, "img_closed").setVisible(!isReached);
  }
  widget("tips").setVisible(progress_.isStopped());
  // The road stops for one of two reasons: the whole map is won, or the next gate asks for a
  // higher town centre. The number of wins tells which text fits.
  tip_.setText(progress_.won() >= stagesPerMap
                   ? "wonEveryBattleOfLand"_text
                   : formatPercent("roadNeedsTownCentre"_text, progress_.gate()["centerLv"]));
  skillMask_.setVisible(isSkillOff());
}

void GameStage::chooseSkill(int64_t step) {
  if (step != 0 && isSkillOff()) return showTip("nextBattleWithoutSkill"_text);
  if (skills_.empty()) return;
  // The size is added before the step so that going left from the first skill does not turn
  // negative: with three skills, (0 + 3 - 1) % 3 = 2. A step of 0 only redraws the icon and is
  // allowed even while skills are off.
  skill_ = size_t(int64_t(skill_ + skills_.size()) + step) % skills_.size();
  widget<Image>("img_skill_icon").setPicture(skills_[skill_]["icon"].toText() + ".png");
}

// ---------------------------------------------------------------- battles

void GameStage::tapStage(const Value& stage) {
  const int64_t id = stage["id"].toInt();
  // The handler carries only the table row, while the status changes as battles are won. It is
  // therefore looked up by id at the time of the tap.
  const auto tapped = std::ranges::find(stages_, id, [](const Stage& s) { return s.row["id"].toInt(); });
  if (tapped == stages_.end()) return;
  if (tapped->status == locked) return showTip("winBattlesOnWayFirst"_text);
  if (tapped->status == won) return showTip("placeAlreadyYours"_text);
  if (progress_.isStopped())
    return showTip(formatPercent("roadNeedsTownCentre"_text, progress_.gate()["centerLv"]));
  // 0 means a battle without a skill.
  const int64_t skill = isSkillOff() || skills_.empty() ? 0 : skills_[skill_]["id"].toInt();
  me::showPopup(makeView<GameStageInfo>())
      .setData(stage, progress_.gate(), skill,
               own([this, id](const GameResult& result) { onBattleEnd(id, result); }));
}

// A victory is reported and waits for its reward. A defeat is reported and left at once, and any
// other way out sends nothing. The flag is set in each case, so nothing remains from the battle
// before.
void GameStage::onBattleEnd(int64_t stage, const GameResult& result) {
  using enum LineGame::GAME_EXIT_CODE;
  const bool hasWon = result.exit_code == VICTORY;
  const auto report = build::MINI_GAME_STAGE_UPDATE(stage, int64_t(result.game_time), hasWon ? 1 : 0);
  isRewardAwaited_ = hasWon;
  if (hasWon) return tellVictory(report);
  if (result.exit_code == FAIL) sendCommand(report);
  exitGame();
}

/// The battle stays on the screen until its reward is there.
void GameStage::tellVictory(const Message& report) {
  // Kept before sending, so that a failure finds it. When findVictory sends again, report refers
  // to the content of unanswered_ itself, which must therefore not be reset before the request is
  // made.
  unanswered_ = report;
  request(report, {}, {.failed = own([this] { giveUp(); })});
}

/// Where the link is broken, the rest follows once the player is back.
void GameStage::giveUp() {
  // Without a link both the report and the battle stay as they are; the next ROLE_INFO leads to
  // findVictory.
  if (!gameConn().canSend()) return;
  // A dead link may break later than the player is ready to wait.
  if (!gameConn().isOrderInDoubt()) unanswered_.reset();
  leaveBattle();
}

/// The link has broken before the answer was there. Perhaps the server knows of the victory all the same, and
/// has gone on to the next map; what it brings is in the tables.
void GameStage::findVictory(const Value& record) {
  // The regular answer may have arrived while the record was on its way, and then there is nothing
  // left to find.
  if (!unanswered_) return;
  const Value stage = unanswered_->c["id"];
  const StageProgress told(record);
  const bool isMapOver = told.mapId != progress_.mapId;
  // Same map and the stage not won there: the server never counted the victory, so it is reported
  // once more.
  if (!isMapOver && !told.isWon(stage.toInt())) return tellVictory(*unanswered_);
  // Builds the update that the lost answer would have brought, in the form onStageUpdate reads.
  // progress_ still stands before the victory, so the stage is added to its points: 7 joins 3 and
  // 5.
  Value points = Value::list({stage});
  for (const int64_t won : progress_.points) points.push(won);
  Value update =
      Value::table({{"points", points}, {"pointRward", parsePairs(progress_.gate()["reward"].toText())}});
  for (const StageBox& box : boxesOf(progress_.position()))
    if (box.threshold == std::ssize(points.items())) update.set("mapRward", box.rewards);
  if (isMapOver) update.set("nextMapId", told.mapId);
  onStageUpdate(update);
}

void GameStage::onStageUpdate(const Value& update) {
  unanswered_.reset();
  // Only the points are taken over here. The map stays the old one until goOn, so the boxes that
  // follow still belong to it.
  progress_.points = StageProgress(update).points;
  refreshStages();
  const Value& reward = update["pointRward"];
  // The popups come one after the other, each handing the update on when it is done; a missing
  // reward skips its popup.
  if (reward.size() == 0) return showBoxReward(update);
  me::showPopup(makeView<GameStageVictory>()).setData(reward, own([this, update] { showBoxReward(update); }));
}

/// The answer to a defeat may come when the next battle has begun, which goes on.
void GameStage::leaveBattle() {
  if (std::exchange(isRewardAwaited_, false)) exitGame();
}

void GameStage::showBoxReward(const Value& update) {
  leaveBattle();
  const Value& reward = update["mapRward"];
  if (reward.size() == 0) return goOn(update);
  Value items = Value::list();
  // The tables give pairs of id and number, the popup wants named fields: [12, 3] becomes defId 12
  // and itemNum 3.
  for (const Value& pair : reward.items())
    items.push(Value::table({{"defId", pair[0]}, {"itemNum", pair[1]}}));
  std::optional<Vec2> from;
  // Each reached box overwrites the one before, so the reward flies from the last: with 10 wins
  // and boxes at 5, 10 and 15, from the one at 10.
  for (const StageBox& box : boxesOf(progress_.position()))
    if (box.threshold <= progress_.won()) {
      const Node& reached = widget(fmt::format("img_box_{}", box.number));
      from = reached.toScreen({reached.size().width / 2, reached.size().height / 2});
    }
  showRewardPopup(items, own([this, update] { goOn(update); }), {}, from);
}

void GameStage::goOn(const Value& update) {
  constexpr int64_t noMore = -1;
  // Three cases: -1 when no map is left, another number for the next map, and no value while the
  // present one goes on.
  const Value& next = update["nextMapId"];
  if (next.toInt() == noMore) {
    widget("tips").setVisible(true);
    tip_.setText("wonEveryBattleOfLand"_text);
    showOkBox("wonEveryBattleOfLand"_text);
  } else if (next) {
    // The new map starts without points, but max is carried over, because setStage derives the
    // open skills from it.
    switchMap(Value::table({{"mapId", next}, {"points", Value::list()}, {"max", progress_.max}}));
  }
  if (update["mapRward"].size() > 0) client().events.post(News::stretchWon);
}

void GameStage::switchMap(const Value& record) {
  constexpr double seconds = 0.5;
  cover_.setVisible(true);
  cover_.setOpacity(0);
  // The map is exchanged only once the cover is opaque, so the player does not see it being
  // rebuilt. The whole change takes 0.5 + 0.3 + 0.5 = 1.3 seconds.
  cover_.run(
      Action::sequence({Action::fadeTo(seconds, 255), Action::call(own([this, record] { setStage(record); })),
                        Action::delay(0.3), Action::fadeTo(seconds, 0), Action::hide()}));
}
