/*
 * Holds the tournament as the server's messages describe it and turns it into names, pictures and
 * status texts. Tournament::take stores a full content and must come first; update then merges
 * smaller messages into it and refuses them while there is none. The query methods read that
 * stored content afresh on each call, so they follow an update at once. Matches are read through
 * PvpSlotInfo, which gives one side of a match under common field names.
 */
#include "rules/tournament.h"

#include <fmt/format.h>

#include <algorithm>
#include <span>

#include "engine/core/Engine.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/Message.h"

/// Nothing outside of the list.
static std::string nameAt(std::span<const TextId> names, int64_t index) {
  // The range is tested while the index is still signed. A stage of 0 becomes -1 after subtracting
  // SIGN_UP and gives an empty name, as does STAGE_SHOWING, which lands just past the end.
  return index >= 0 && index < std::ssize(names) ? names[size_t(index)] : "";
}

std::string groupName(int64_t group) {
  static constexpr TextId names[] = {"heaven"_text, "human"_text, "earth"_text};
  return nameAt(names, group - TIAN);
}
std::string stageName(int64_t stage) {
  static constexpr TextId names[] = {"signUp"_text,      "preselection"_text,  "lastThirtyTwo"_text,
                                     "lastSixteen"_text, "quarterFinals"_text, "semiFinals"_text,
                                     "final"_text};
  return nameAt(names, stage - SIGN_UP);
}
std::string lineName(int64_t line) {
  static constexpr TextId names[] = {"upperLine"_text, "middleLine"_text, "lowerLine"_text};
  return nameAt(names, line);
}
std::string weekdayTime(const Value& date, const Value& time) {
  static constexpr TextId days[] = {"mon"_text, "tue"_text, "wed"_text, "thu"_text,
                                    "fri"_text, "sat"_text, "sun"_text};
  // Weekdays run from 1 to 7. The time comes in milliseconds and is formatted from seconds.
  return nameAt(days, date.toInt() - 1) + std::string(wordSpace()) +
         me::formatScheduleTime(time.toNumber() / 1000);
}

PvpSlotInfo::PvpSlotInfo(const Value& match, bool attacker) {
  // Some keys of the defender are spelt in full, others are not.
  const auto of = [&](const char* attackerKey, const char* defenderKey) -> const Value& {
    return match[attacker ? attackerKey : defenderKey];
  };
  playerId = of("atacker", "defender").toInt();
  playerName = of("atkName", "defName").toText();
  serverName = of("atkServer", "defServer").toText();
  familyName = of("atkFamily", "defFamily").toText();
  fightPower = of("atkFightPower", "defFightPower").toNumber();
  betNum = of("myAtkBet", "myDefenBet").toInt();
  value = of("atkBet", "defenBet").toNumber();
  odds = of("atkPL", "defenPL").toText();
  centerId = of("atkCenterId", "defCenterId").toInt();
  adornment = of("atkAdornment", "defAdornment").toInt();
  image = of("atkImage", "defImage").toInt();
  isMarked = of("atkTag", "defenTag").toInt() == 1;
  const int64_t won = match["atkWin"].toInt(), lost = match["defendWin"].toInt();
  // With equal scores neither side has won, so 0:0 before the fight leaves both false. winnerOf
  // then returns the defender, with `hasWon` still false.
  hasWon = attacker ? won > lost : won < lost;
}

std::string PvpSlotInfo::cityPicture() const {
  // A skin takes precedence over the look of the town centre.
  if (adornment)
    return fmt::format("cityskin{}_1.png",
                       cfgStore().row(CfgType::SKIN_STRENGTHEN, adornment)["icon"].toText());
  const Value& centre = cfgStore().row(CfgType::BUILDING, centerId);
  const auto ages = me::splitStr(centre["icon"].text(), ';');
  if (ages.empty()) return "2032.png";
  // The icon column lists one picture per age, and the era is clamped into that list: with three
  // pictures, era 5 takes the last and a negative one the first.
  return fmt::format("{}.png",
                     ages[std::min(size_t(std::max<int64_t>(centre["era"].toInt(), 0)), ages.size() - 1)]);
}

PvpSlotInfo winnerOf(const Value& match) {
  PvpSlotInfo attacker(match, true);
  return attacker.hasWon ? attacker : PvpSlotInfo(match, false);
}

// Two neighbouring matches feed one, the odd one sending the attacker: 1 and 2 lead to 5, 3 and 4
// to 6, 5 and 6 to 7, and 7 to 8.
std::pair<int, bool> nextMatch(int match) { return {4 + (match + 1) / 2, match % 2 == 1}; }

void takeBets(Value match, const Value& bets) {
  match.take(bets, {"atkBet", "defenBet", "myAtkBet", "myDefenBet", "atkPL", "defenPL"});
}

// ---------------------------------------------------------------- the tournament

void Tournament::take(const Value& content) {
  c = content;
  // The status is read from the content stored just above, so the order of these lines matters.
  // Only the preselection has its countdown in another section.
  countdown = Deadline::seconds(c[status() == PRESELECTION ? "election" : "vs"]["countdown"]);
}

bool Tournament::update(MsgType type, const Value& content) {
  if (!c) return false;
  // Handled before the group is compared, because it replaces the list of all divisions and not
  // the state of one.
  if (type == MsgType::PVP_SIGN_UP) {
    c.take(content, {"list", "inReg"});
    return true;
  }
  if (content["group"].toInt() != group()) return false;
  c.take(content, {"stp"});
  if (content.has("countdown")) countdown = Deadline::seconds(content["countdown"]);
  if (type == MsgType::PVP_PRESELECTION_DATA_UPDATE) {
    Value election = c["election"];
    election.take(content, {"curUser", "curRound", "faild"});
    // The update and the stored content use different keys for the same number, so `take` can't
    // copy it.
    if (content.has("win")) election.set("winTimes", content["win"]);
    return true;
  }
  Value versus = c["vs"];
  versus.take(content, {"curRound", "myBet", "betTimes"});
  const bool isBet = type == MsgType::PVP_BET;
  for (Value match : versus["reports"].items()) {
    // A bet names its match by `id`, the other messages by `reportId`.
    if (match["id"] != content[isBet ? "id" : "reportId"]) continue;
    isBet ? takeBets(match, content) : match.take(content, {"atkWin", "defendWin", "start"});
  }
  return true;
}

const Value& Tournament::stage(int64_t number) const {
  static const Value none;
  for (const Value& stage : c["stages"].items())
    if (stage["status"].toInt() == number) return stage;
  return none;
}

std::pair<int64_t, bool> Tournament::stageAt(int64_t ms) const {
  // Takes the first stage that hasn't closed, so the list must be in order of time. If one closes
  // at 100 and the next runs from 150 to 200, then 120 gives the second with false and 160 gives
  // it with true. After the last one closes the result is 0 and false.
  for (const Value& stage : c["stages"].items())
    if (ms <= stage["close"].toInt()) return {stage["status"].toInt(), ms >= stage["start"].toInt()};
  return {};
}

std::string Tournament::statusLine(double seconds) const {
  if (status() == STAGE_SHOWING) return "";
  enum : int64_t { notBegun, running };
  const std::string time = me::formatActTimeLeft(seconds), stage = stageName(status());
  const bool isSelection = status() == PRESELECTION;
  const Value& rounds = c[isSelection ? "election" : "vs"];
  const Value &round = rounds["curRound"], &last = rounds["round"];
  switch (c["stp"].toInt()) {
    case notBegun:
      if (isSelection)
        return seconds > 0 ? formatPercent("preselectionBeginsIn"_text, time)
                           : formatPercent("preselectionIsAboutToBegin"_text);
      return seconds > 0 ? formatText("stageBeginsIn"_text, time, stage)
                         : formatPercent("stageAboutToBegin"_text, stage);
    case running:
      if (isSelection)
        return seconds > 0 ? formatPercent("roundEndsIn"_text, round, last, time)
                           : formatPercent("roundIsAboutToEnd"_text, round, last);
      // A round past the last one means that the fights are done, so this leaves the switch for
      // the closing texts below.
      if (round.toInt() > last.toInt()) break;
      if (status() == MATCH_2_1) return formatPercent("finalIsBeingFought"_text);
      return seconds > 0 ? formatPercent("roundEndsIn"_text, round, last, time)
                         : formatPercent("roundIsAboutToEnd"_text, round, last);
  }
  // Reached for any `stp` other than the two above, too. The final has no closing text.
  if (isSelection) return formatPercent("preselectionIsOver"_text);
  return status() >= MATCH_2_1 ? "" : formatPercent("allFightsAreOver"_text, stage);
}

bool Tournament::hasDivision(std::string_view flag) const {
  return std::ranges::any_of(c["list"].items(),
                             [=](const Value& division) { return division[flag].toBool(); });
}
