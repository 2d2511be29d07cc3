/*
 * Sets up a running client on a Stage and gives tests short ways to play both sides of it. Runes
 * are written as JSON by entry(), and own() or wear() send them as messages of the server, so the
 * model is filled by the same path as in the game. tap() then acts as the player, and tip() reads
 * what the client answered. The constructor sends the buildings and materials first, so a derived
 * fixture can open its window right away.
 */
#pragma once

#include <fmt/format.h>

#include "model/PlayerData.h"
#include "model/records/runes.h"
#include "protocol/codes.h"
#include "rune/rune.h"
#include "tests/newestTip.h"

/// A player with a town centre of level 30, an altar of level 12 and all materials. His runes come from each
/// test.
class RuneTest : public testing::Test {
 protected:
  RuneTest() {
    receive(MsgType::CITY_BUILDING_INIT,
            R"({"list": [{"index": 4001, "defId": 10130}, {"index": 3007, "defId": 12012}]})");
    // Tests take materials away by uid, so these numbers must stay: 3 is the refining stones, 4
    // the lucky stones, 5 the strengthening stones and 6 the tokens for draws.
    receive(MsgType::ROLE_BACKPACK_ITEM, R"({"list": [
        {"uid": 1, "defId": 2511, "count": 20}, {"uid": 2, "defId": 2512, "count": 41}, {"uid": 3, "defId": 80, "count": 9},
        {"uid": 4, "defId": 885, "count": 2}, {"uid": 5, "defId": 2100, "count": 500}, {"uid": 6, "defId": 78, "count": 3},
        {"uid": 7, "defId": 2531, "count": 30}, {"uid": 8, "defId": 2522, "count": 30}]})");
    change(user()).countryId = 1;
    change(user()).food = change(user()).wood = change(user()).stone = change(user()).gold = 1'000'000;
    change(user()).diamond = 100;
    // Enough for one draw at 60 or one refining at 100, but too little for ten draws at 540. The
    // tests about lacking gems rely on this.
    change(user()).paygem = 120;
    change(user()).curSceneId = SCENE_CITY;
  }

  void receive(MsgType type, std::string_view content = "{}") { stage.receive(type, content); }
  /// "id defId level star", with `more` fields.
  static std::string entry(int id, int defId, int level = 1, int star = 0, std::string_view more = "") {
    // The last digit is the quality and the rest the type: 104 is type 1, quality 4, and 9902 is
    // type 99, quality 2. At level 2 the first gets glv (1 * 10 + 4) * 100 + 2 = 1402.
    const int type = defId / 100, quality = defId % 10;
    // `more` lands right behind the last number, so it has to begin with a comma.
    return fmt::format(R"({{"id": {}, "defId": {}, "glv": {}, "apt": [{}, {}], "star": {}, "fight": {}{}}})",
                       id, defId, (type * 10 + quality) * 100 + level, type * 100 + 3, type * 100 + 9, star,
                       quality * 10, more);
  }
  void own(const std::vector<std::string>& runes, MsgType type = MsgType::RUNE_BACKPACK) {
    receive(type, fmt::format(R"({{"list": [{}]}})", fmt::join(runes, ",")));
  }
  /// Plan 1 is active.
  void wear(const std::vector<std::string>& runes, const std::vector<std::string>& second = {}) {
    // Sends all four plans each time, with the third and fourth empty. A later call therefore also
    // takes off whatever it does not list, and makes plan 1 active again.
    receive(
        MsgType::RUNE_INFO,
        fmt::format(
            R"({{"plan": 1, "list": [{{"list": [{}]}}, {{"list": [{}]}}, {{"list": []}}, {{"list": []}}]}})",
            fmt::join(runes, ","), fmt::join(second, ",")));
  }
  /// Windows move while they open.
  void tap(std::string_view what) {
    stage.tap(what);
    stage.wait(0.5);
  }
  std::string tip() { return newestTip(stage); }

  Stage stage;
};
