/*
 * Puts a player into an alliance and opens its hall for the tests that derive from this fixture.
 * The constructor fills in the user, receives membership and rank, opens the hall and then
 * delivers the FAMILY_INIT it shows. Later steps go through receive and open.
 */
#pragma once

#include <fmt/format.h>

#include "alliance/alliance.h"
#include "model/PlayerData.h"
#include "model/records/alliance.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

/// A player of the alliance Lionheart, whose hall is open.
class AllianceTest : public testing::Test {
 protected:
  // setRank writes the same 42 into its message, so the two must change together.
  static constexpr int64_t own = 42;

  // Ranks run downwards: 1 leads, 2 is vice leader, 3 officer and 4 a plain member.
  explicit AllianceTest(int64_t rank = 1) {
    change(user()).uid = own;
    change(user()).name = "Aldric";
    change(user()).curSceneId = SCENE_CITY;
    change(user()).x = 100;
    change(user()).y = 100;
    receive(MsgType::FAMILY_UPDATA_INFO,
            fmt::format(R"({{"familyUid": 9, "familyName": "Lionheart", "familyDegree": {}}})", rank));
    setRank(rank);
    openAlliance();
    receive(MsgType::FAMILY_INIT, R"({"uid": 9, "name": "Lionheart", "shorName": "LIO", "ownerName": "Aldric",
        "level": 5, "exp": 100, "levelExp": 400, "power": 1234567, "memberNumber": 4, "maxMember": 50, "language": 0,
        "nationIcon": 2, "recruit": 1, "minLevel": 5, "minPower": 20000, "depLeader": 1, "maxDepLeader": 2,
        "officials": 0, "maxOfficial": 5, "notice": ""})");
    stage.wait(0.5);
  }
  void setRank(int64_t rank) {
    receive(MsgType::FAMILY_MEMBER,
            fmt::format(R"({{"uid": 42, "name": "Aldric", "degree": {}, "contribution": 950}})", rank));
  }
  void receive(MsgType type, std::string_view content = "{}") { stage.receive(type, content); }
  /// Opens a window from the hall, which waits for that answer.
  void open(std::string_view button, MsgType answer, std::string_view content = "{}") {
    // The tap comes before the answer, and the wait gives the window half a second to settle.
    stage.tap(button);
    receive(answer, content);
    stage.wait(0.5);
  }

  // Built before the constructor's body runs, which already receives messages through it.
  Stage stage;
};
