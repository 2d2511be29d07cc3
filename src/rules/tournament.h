// The tournament as the server tells it, and what follows from that without a widget.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "model/time.h"
#include "protocol/Value.h"

enum class MsgType : int;

enum GroupType : int64_t { TIAN = 1, REN, DI };  // the divisions
enum PvpStage : int64_t {
  SIGN_UP = 1,
  PRESELECTION,
  MATCH_32_16,
  MATCH_16_8,
  MATCH_8_4,  // from here on in a bracket
  MATCH_4_2,
  MATCH_2_1,
  STAGE_SHOWING,  // it is over
};

/// The tabs of the divisions, "divisionTabs" in a layout, in their order.
inline const std::vector<std::string_view> divisionTabs = {"btn_tianjie", "btn_renjie", "btn_dijie"};
std::string groupName(int64_t group);
std::string stageName(int64_t stage);
/// The upper, middle or lower line of a formation.
std::string lineName(int64_t line);
/// "Mon 20:00", of a weekday from 1 and milliseconds.
std::string weekdayTime(const Value& date, const Value& time);

/// A player in a match.
struct PvpSlotInfo {
  PvpSlotInfo(const Value& match, bool attacker);
  /// His city as it looks with its age or skin.
  std::string cityPicture() const;
  std::string nameWithServer() const { return serverName + "." + playerName; }

  int64_t playerId;  // 0: nobody yet
  std::string playerName, serverName, familyName;
  double fightPower;
  int64_t betNum;  // the player's own bets on him
  double value;    // all bets on him
  std::string odds;
  int64_t centerId, adornment, image;
  bool isMarked, hasWon;
};
/// Who goes on: of equals the defender.
PvpSlotInfo winnerOf(const Value& match);
/// The match of the bracket, counted from 1, to which the winner of another one goes, and whether he attacks
/// there. 8 stands for the champion's place.
std::pair<int, bool> nextMatch(int match);

/// New bets on a match: its part of PVP_BET.
void takeBets(Value match, const Value& bets);

/// The content of PVP_INFO, and what other messages change of it.
struct Tournament {
  bool history = false;  // the one before was asked for
  Value c;
  Deadline countdown;  // until the stage begins, or its round ends

  void take(const Value& content);
  /// False if the message is about another division.
  bool update(MsgType type, const Value& content);

  int64_t status() const { return c["status"].toInt(); }
  int64_t group() const { return c["group"].toInt(); }
  bool isPast() const { return c["history"].toBool(); }
  /// The times of a stage.
  const Value& stage(int64_t number) const;
  /// Which stage comes next or runs at that time, and whether it has begun. It has changed when this has.
  std::pair<int64_t, bool> stageAt(int64_t ms) const;
  /// How the stage stands, so many seconds before the countdown ends.
  std::string statusLine(double seconds) const;
  /// Whether the player is in a division, or could be.
  bool isSignedUp() const { return hasDivision("inReg"); }
  bool maySignUp() const { return hasDivision("levelAchieve"); }

 private:
  bool hasDivision(std::string_view flag) const;
};
