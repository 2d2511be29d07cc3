/*
 * Opens a line battle in a window, drives it and shows its end. open() builds the game first, then
 * the field, the controls and the skill button that work on it. A timer calls step(), which moves
 * the game on in equal steps, refreshes the views and shows the result once. The battle starts
 * after a banner, or without one where there are lessons. The outcome goes to the callback in the
 * params or to the menu.
 */
#include "minigame/scene/GameLayer.h"

#include <stdexcept>

#include "common/Client.h"
#include "common/effects/effectAni.h"
#include "common/notices/feedback.h"
#include "common/userSettings.h"
#include "common/winMgr.h"
#include "engine/core/report.h"
#include "engine/ui/Image.h"
#include "minigame/scene/GameMenu.h"
#include "minigame/scene/GameStartLayer.h"
#include "model/formatText.h"
#include "rules/icons.h"

using namespace LineGame;

// ---------------------------------------------------------------- in and out

void enterGame(GameParams params) {
  // The new battle is opened before the old one is closed, so a failure here leaves the old window
  // as it was and costs only a tip. The params come by value because those of the old battle go
  // with it.
  auto layer = makeView<GameLayer>();
  try {
    layer->open(std::move(params));
  } catch (const std::runtime_error& problem) {
    reportProblem(problem.what());
    return showTip("cantFightBattleNow"_text);
  }
  exitGame();  // the one before, of a retry
  winMgr::addWindow(std::move(layer));
}

void exitGame() { winMgr::removeWindowByName(className<GameLayer>()); }

// ---------------------------------------------------------------- the battle

constexpr std::string_view winsKey = "MINI_GAME_VICTORY_TIMES", difficultyKey = "MINI_GAME_VICTORY_VALUE";

void GameLayer::open(GameParams params) {
  params_ = std::move(params);
  const userSettings& settings = getUserSettings();
  // A center level below 1 is raised to 1. The difficulty is the one showResult() stored after the
  // last finished battle.
  game_ = std::make_unique<GameMgr>(std::make_shared<const Tables>(Tables::load()),
                                    GameMgr::Start{.map_id = params_.map_id,
                                                   .skill_id = params_.skill_id,
                                                   .centerLevel = std::max<int64_t>(1, getCenterLevel()),
                                                   .difficulty = settings.getPlayerInt(difficultyKey),
                                                   .seed = uint32_t(engine().random())});
  field_ = &viewOn<FieldView>(widget("map_layer"), *game_, params_, sounds_);
  game_->onEvent = [this](const Event& event) { field_->show(event); };
  viewOn<ControlCtrl>(widget("panel_map"), *game_, *field_, sounds_);
  skill_ = &viewOn<SkillButton>(widget("btn_skill"), *game_, *field_);
  setText("text_map_name",
          params_.map_name.empty() ? formatPercent("map"_text, params_.map_id) : params_.map_name);
  onClick("btn_setting", [this] {
    if (getState() != GAME_STATE::PLAY) return;
    // The menu reads the state when it is built, so the pause has to come first.
    game_->setState(GAME_STATE::PAUSE);
    openMenu();
  });
  refresh();
  every(0, [this](double seconds, bool) { step(seconds); });
  after(0.3, [this] { game_->getGuideMgr() ? start() : showBanner(); });
}

void GameLayer::showBanner() {
  sounds_.playEffect(soundFiles::MUSIC_EFFECT_CITY_BARRACK);
  GameStartLayer::show(node(), params_, own([this] {
                         setting_.setVisible(true);
                         start();
                       }));
}

void GameLayer::start() {
  game_->startGame();
  const BuildingCtrl* main = game_->getMainBuilding(CAMP_PLAYER);
  if (!game_->getGuideMgr() && params_.show_cur_building && main && main->getLines().empty())
    field_->playCurrentMarker();
}

/// By a question, a window that has come by itself, or the wait for the server: the player can do nothing for
/// his side then, and nobody fights on.
bool GameLayer::isCovered() const {
  // Finds what a touch at the middle of the layer would hit and climbs its parents. Reaching this
  // node means the battle is in front; running out of parents, or hitting nothing, means it is
  // covered. The battle's own menu is a child of this node and does not count.
  const Size size = node().size();
  const Node* front = engine().touches.front(node().toScreen({size.width / 2, size.height / 2}));
  while (front && front != &node()) front = front->parent();
  return !front;
}

void GameLayer::step(double seconds) {
  if (isCovered()) return;
  // After a long sleep the player finds the battle as he left it.
  constexpr double length = 1.0 / Clock::stepsPerSecond, most = 0.25;
  // Runs the nearest whole number of steps. If there were 60 a second, 0.04 s would give two: 0.04
  // and 0.023 are above half a step, 0.0067 is not.
  for (double left = std::min(seconds, most); left > length / 2; left -= length) game_->update(length);
  refresh();
  const GAME_STATE state = getState();
  if (over_ || (state != GAME_STATE::VICTORY && state != GAME_STATE::FAIL)) return;
  // Later steps can find the same final state, so this keeps the record from being counted twice.
  over_ = true;
  showResult(state == GAME_STATE::VICTORY);
}

void GameLayer::refresh() {
  field_->refresh();
  skill_->refresh();
  showShares();
  showGuide();
}

/// How the buildings are shared out between the camps.
void GameLayer::showShares() {
  std::vector<int64_t> shares;
  double all = 0;
  for (int64_t camp = CAMP_PLAYER; camp < CAMP_NEUTRAL; ++camp) {
    shares.push_back(game_->countBuildings(camp));
    all += double(shares.back());
  }
  // Rebuilds the bar only when a count has changed; shares_ is empty at first, so the first call
  // draws it.
  if (shares == std::exchange(shares_, shares)) return;
  Node& bar = widget("layer_progress");
  bar.removeChildren();
  // With 3, 1 and 0 buildings and a bar 400 wide, the parts are 300 from 0 and 100 from 300. Camps
  // with none are skipped, so a total of 0 is never divided by.
  for (double x = 0; size_t camp : {0, 1, 2}) {
    if (shares[camp] == 0) continue;
    Image& share = bar.make<Image>();
    share.setAnchor({0, 0});
    share.setPosition({x, 0});
    share.setSize({bar.size().width * double(shares[camp]) / all, bar.size().height});
    share.setFill(campColors(int64_t(camp) + 1).bright);
    x += share.size().width;
  }
}

/// What the lessons say and point at.
void GameLayer::showGuide() {
  const GuideMgr* guide = game_->getGuideMgr();
  const TextId text = guide ? guide->getText() : "";
  if (text != std::exchange(shownText_, text)) {
    panel_.setVisible(!text.empty());
    setText("label", text);
  }

  // Both kinds of path are in the field's coordinates. That of the skill's lesson wins over the
  // guide's.
  auto path = guide ? guide->getFinger() : std::nullopt;
  if (game_->getSkillCtrl().isSkillGuideShown())
    path = {skill_->place(), game_->getBuildingById(guide_skill_pos_id)->getPosition()};
  if (path == std::exchange(shownPath_, path)) return;
  finger_.stopActions();
  finger_.setVisible(path.has_value());
  if (!path) return;
  const auto onScreen = [this](Vec2 at) { return finger_.parent()->fromScreen(field_->node().toScreen(at)); };
  const Vec2 from = onScreen(path->from), to = onScreen(path->to);
  // The old action may have been stopped while the finger was faded out.
  finger_.setOpacity(255);
  finger_.setPosition(from);
  finger_.run(
      Action::forever(Action::sequence({Action::moveTo(1, to), Action::delay(0.3), Action::fadeTo(0.1, 0),
                                        Action::moveTo(0, from), Action::fadeTo(0.2, 255)})));
}

// ---------------------------------------------------------------- the end

void GameLayer::showResult(bool won) {
  setting_.setVisible(false);
  userSettings& settings = getUserSettings();
  const Record record =
      recordAfter({settings.getPlayerInt(winsKey), settings.getPlayerInt(difficultyKey)}, won);
  settings.setPlayerInt(winsKey, record.wins);
  settings.setPlayerInt(difficultyKey, record.difficulty);

  client().sounds.playEffect(won ? soundFiles::MUSIC_EFFECT_FIGHT_WIN
                                 : soundFiles::MUSIC_EFFECT_FIGHT_DEFEAT);
  wordEffect(won ? "EFFECT_WORD_VICTORY" : "EFFECT_WORD_DEFEAT");
  // Only a victory that somebody waits for skips the menu. A lost battle offers a retry first, and
  // quitting there reports the failure.
  const bool isAwaited = won && bool(params_.callback);
  after(3.5, [this, isAwaited] { isAwaited ? finish(GAME_EXIT_CODE::VICTORY) : openMenu(); });
}

void GameLayer::finish(GAME_EXIT_CODE code) {
  if (!params_.callback) return exitGame();
  // The callback may close this layer through exitGame(), so nothing may use the members after it.
  params_.callback({code, game_->getGameTime()});
}

void GameLayer::openMenu() { node().add(makeView<GameMenu>("GameMenu", *this).release(), me::Z_POPUP); }
