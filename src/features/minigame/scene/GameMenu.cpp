/*
 * Offers what can be done with a battle that is paused or over, choosing title, buttons and exit
 * code by the state at the time it opens. Resuming hands the battle back; the other buttons lead
 * to enterGame() or finish().
 */
#include "minigame/scene/GameMenu.h"

#include "common/me.h"
#include "minigame/scene/GameLayer.h"

using LineGame::GAME_EXIT_CODE, LineGame::GAME_STATE;

void GameMenu::init() {
  const GAME_STATE state = battle_.getState();
  const bool isPaused = state == GAME_STATE::PAUSE;
  setText("title", isPaused ? "pause"_text : state == GAME_STATE::VICTORY ? "victory"_text : "defeat"_text);
  onClick("btn_resume", [this] {
    battle_.resume();
    close();
  });
  onClick("btn_reset", [this] { enterGame(GameParams(battle_.params())); });
  onClick("btn_change_map", [this] { changeMap(); });
  // Where a callback waits, a won battle reports itself without this menu, so not paused means
  // lost there.
  onClick("btn_quit",
          [this, isPaused] { battle_.finish(isPaused ? GAME_EXIT_CODE::CANCEL : GAME_EXIT_CODE::FAIL); });
  if (!isPaused) widget("btn_resume").remove();
  if (battle_.params().callback) widget("btn_change_map").remove();
}

void GameMenu::changeMap() {
  GameParams next = battle_.params();
  const auto tables = LineGame::Tables::load();
  // Map 7 leads to 8 if the tables have it, otherwise back to 1.
  next.map_id = tables.hasMap(next.map_id + 1) ? next.map_id + 1 : 1;
  next.skill_id = me::randomInt(100) % 2 == 0 ? 101 : 301;
  enterGame(std::move(next));
}
