/*
 * Puts a window called "marches" among the script screens, with one row for each kind of march or
 * army screen that can be tried. A tap on "start" closes the window and hands the city's tile to
 * the row's own function. That function moves a few tiles away from the city and opens a march, a
 * rally, a reinforcement or an army formation. The rows hold no state, so a new kind needs just
 * one more entry in the table.
 */
#include "common/ScriptScreens.h"
#include "common/blocks/TableList.h"
#include "common/winMgr.h"
#include "model/PlayerData.h"
#include "protocol/codes.h"
#include "world/march/march.h"

namespace {

/// Every kind of march from the player's city, for scripts and those who look after the windows.
class marchShowcase final : public View {
 public:
  using View::View;

 private:
  struct Start {
    const char* name;
    Callback<void(Tile city)> go;
  };
  static void march(int64_t status, Tile target) { startMarch({.status = status, .tag = target}); }

  TableList<Start> starts_{*this,
                           "starts",
                           "row",
                           {{"attack",
                             [](Tile at) {
                               // The target is counted from the city: with the city at 100, 200
                               // the attack goes to 102, 200.
                               march(TROOP_STATE_ATTACK, {at.x + 2, at.y});
                             }},
                            {"station",
                             [](Tile at) {
                               march(TROOP_STATE_STATION, {at.x, at.y + 2});
                             }},
                            {"explore",
                             [](Tile at) {
                               march(TROOP_STATE_EXPLORE, {at.x - 1, at.y - 1});
                             }},
                            {"dig",
                             [](Tile at) {
                               march(TROOP_STATE_ARCH, {at.x - 2, at.y});
                             }},
                            {"monster",
                             [](Tile at) {
                               march(TROOP_STATE_ATTACK_BOSS, {at.x, at.y - 3});
                             }},
                            {"rally",
                             [](Tile at) {
                               openRallyTime({at.x + 6, at.y}, TROOP_STATE_RALLY_WAIT);
                             }},
                            {"help",
                             [](Tile at) {
                               // The numbers stand where the rally window passes its present and
                               // its greatest number of soldiers, so this reads as 1200 of 5000.
                               openReinforcement({at.x + 3, at.y + 3}, 1200, 5000);
                             }},
                            {"army 1", [](Tile) { openArmyFormation(1); }}},
                           [this](Row& row, const Start& start) {
                             row.setText("name", start.name);
                             // The function is copied into the handler, so the call after close()
                             // needs neither the row nor its record. The city's place is read at
                             // the tap, not when the row is drawn.
                             row.onClick("start", [this, go = start.go] {
                               close();
                               go({user().x, user().y});
                             });
                           }};
};

}  // namespace

static const ScriptScreens marchScreens{{"marches", [] { winMgr::openOnce<marchShowcase>(); }}};
