/*
 * Describes rankings as data: their columns, how their rows are made and what a tap opens.
 * rankPage() maps a ranking type to a page of tabs, each with one of these kinds. Some kinds read
 * the records in rankState() and ignore the answer passed to them; others take their rows straight
 * from the answer. The cells of a row must stand in the order of the columns.
 */
#include "rank/kinds.h"

#include <fmt/format.h>

#include <cmath>

#include "mail/mail.h"
#include "model/CfgStore.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/ranks.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "rank/windows.h"
#include "rules/icons.h"

namespace {

std::string number(const Value& value) { return me::formatThousands(value.toNumber()); }
std::string amount(int64_t value) { return me::formatShortNumber(value); }
std::string level(const Value& value) { return getLvPrefix() + value.toText(); }
/// The age that the town centre has.
std::string age(int64_t defId) { return eraName(cfgStore().row(CfgType::BUILDING, defId)["era"].toInt()); }

// The record type has to be named at the call, as in rowsOf<personRankData>: it cannot be deduced
// from a lambda, which turns into the function pointer only once the type is known. The lambdas
// may capture nothing, or they would not convert. Each pointer in the list must be set, as it is
// dereferenced unchecked.
template <class Record>
std::vector<RankRow> rowsOf(const std::vector<std::shared_ptr<const Record>>& records,
                            RankRow (*row)(const Record&)) {
  std::vector<RankRow> rows;
  for (const auto& record : records) rows.push_back(row(*record));
  return rows;
}
/// Of a list that has no records: its columns by their place.
std::vector<RankRow> rowsOf(const Value& answer, RankRow (*row)(const Value& item)) {
  // Each entry wraps its columns in "item". In the kinds below, place 0 is the uid, 1 a number and
  // 2 the name; from 3 on the places differ.
  std::vector<RankRow> rows;
  for (const Value& entry : answer["list"].items()) rows.push_back(row(entry["item"]));
  return rows;
}

std::string languageOf(int64_t id) {
  // 0 stands for all languages, not for a missing one. An id whose row has no such field gives
  // "-".
  if (id == 0) return "allLanguages"_text;
  return cfgStore().row(CfgType::LANGUAGE, id)["languageList"].toText("-");
}

// The column widths add up to between 1020 and 1050 in the kinds here, to 1030 in this one, so
// widening one column means narrowing another.
const RankKind players{.columns = {{"name"_text, 350},
                                   {"level"_text, 130},
                                   {"age"_text, 220},
                                   {"lands"_text, 130},
                                   {"power"_text, 200}},
                       .rows =
                           [](const Value&) {
                             return rowsOf<personRankData>(rankState().rankdata, [](const auto& one) {
                               // The age is not in the record: defId leads to a building row in
                               // the config, and that row names the era.
                               return RankRow{one.uid,
                                              {one.rname, level(one.level), age(one.defId),
                                               number(one.landbnum), number(one.fight)}};
                             });
                           },
                       .tap = [](int64_t uid) { openPlayerInfo(uid); }};

const RankKind alliances{
    .columns = {{"name"_text, 330},
                {"level"_text, 110},
                {"members"_text, 130},
                {"forts"_text, 100},
                {"language"_text, 200},
                {"power"_text, 170}},
    .rows =
        [](const Value&) {
          return rowsOf<allianceRankData>(rankState().rankAlliancedata, [](const auto& one) {
            // With 45 members and a limit of 50 the cell reads 45/50; with a limit of 0 it reads
            // only 45.
            const std::string members = number(one.member);
            // A nationIcon below 1 gets the banner of row 1.
            return RankRow{
                one.uid,
                {one.rname, level(one.level), one.maxmember ? members + "/" + number(one.maxmember) : members,
                 number(one.fortnum), languageOf(one.language), number(one.fight)},
                cfgRowIcon(
                    cfgStore().row(CfgType::FAMILY_BANNER_LIST, std::max<int64_t>(one.nationIcon, 1)))};
          });
        },
    .own = Whose::alliance,
    .tap = openAllianceCard};

const RankKind plunderers{
    .columns = {{"name"_text, 195},
                {"level"_text, 65},
                {"raids"_text, 80},
                {"food"_text, 80},
                {"wood"_text, 80},
                {"stone"_text, 80},
                {"gold"_text, 80},
                {"power"_text, 130},
                {"distance"_text, 100},
                {"city"_text, 130}},
    .rows =
        [](const Value&) {
          return rowsOf<plunderRankData>(rankState().plunderData, [](const auto& one) {
            // Straight-line distance from the player's own place at the time the rows are made: 3
            // across and 4 down give 5.0.
            const double away = std::hypot(double(one.x - user().x), double(one.y - user().y));
            // The fields are named because the icon, the third one, is left out before the city.
            return RankRow{
                .uid = one.uid,
                .columns = {one.rname, number(one.level), number(one.num), amount(one.food), amount(one.wood),
                            amount(one.stone), amount(one.gold), number(one.fight),
                            fmt::format("{:.1f}", away), fmt::format("({},{})", one.x, one.y)},
                .city = Tile{one.x, one.y}};
          });
        },
    .own = Whose::nobody,
    .tap = [](int64_t uid) { openPlayerInfo(uid); }};

const RankKind fighters{
    .columns = {{"name"_text, 350},
                {"level"_text, 130},
                {"age"_text, 220},
                {"battles"_text, 130},
                {"points"_text, 200}},
    .rows = [](const Value&) {
      return rowsOf<scoreRankData>(rankState().scoreData, [](const auto& one) {
        return RankRow{
            one.uid, {one.rname, level(one.level), age(one.defId), number(one.fighttime), number(one.score)}};
      });
    }};

const RankKind achievers{
    .columns = {{"name"_text, 350},
                {"level"_text, 130},
                {"age"_text, 220},
                {"power"_text, 160},
                {"achievementPoints"_text, 180}},
    .rows =
        [](const Value&) {
          return rowsOf<achievementRankData>(rankState().AScoreData, [](const auto& one) {
            return RankRow{
                one.uid, {one.rname, level(one.level), age(one.defId), number(one.fight), number(one.score)}};
          });
        },
    .medals = 0};

/// Of the contest in stages and of the medals.
RankKind contest(TextId points) {
  // Only the title of the last column varies between the rankings that use this. They all read
  // promotin_LimitList, so otherwise it is the type and the prizes of the tab that tell them
  // apart.
  return {.columns = {{"name"_text, 380}, {"level"_text, 160}, {"alliance"_text, 260}, {points, 250}},
          .rows = [](const Value&) {
            return rowsOf<promotionRankData>(rankState().promotin_LimitList, [](const auto& one) {
              return RankRow{one.uid, {one.name, one.level.toText(), one.unit.toText(), number(one.num)}};
            });
          }};
}

const RankKind trials{
    .columns = {{"name"_text, 400}, {"level"_text, 160}, {"server"_text, 260}, {"reached"_text, 230}},
    .rows = [](const Value& answer) {
      return rowsOf(answer, [](const Value& item) {
        // The fifth place, the server, may be missing: an item of four values leaves that cell
        // empty instead of reading past the end.
        return RankRow{item[0].toInt(),
                       {item[2].toText(), level(item[3]),
                        item.size() > 4 ? formatText("serverNumber"_text, item[4]) : "",
                        formatText("levelNumber"_text, number(item[1]))}};
      });
    }};

const RankKind defenders{
    .columns = {{"name"_text, 400}, {"region"_text, 240}, {"helpedOthers"_text, 200}, {"points"_text, 210}},
    .rows = [](const Value& answer) {
      return rowsOf(answer, [](const Value& item) {
        // The points are at 1 in the answer but go into the last column, so the places do not run
        // in order.
        return RankRow{item[0].toInt(),
                       {item[2].toText(), item[3].toText(), number(item[4]), number(item[1])}};
      });
    }};

const RankKind bossHunters{.columns = {{"name"_text, 700}, {"points"_text, 350}},
                           .rows = [](const Value& answer) {
                             return rowsOf(answer, [](const Value& item) {
                               return RankRow{item[0].toInt(), {item[2].toText(), number(item[1])}};
                             });
                           }};

const RankKind miners{
    .columns = {{"name"_text, 420}, {"server"_text, 330}, {"points"_text, 300}},
    .rows = [](const Value& answer) {
      return rowsOf(answer, [](const Value& item) {
        return RankRow{item[0].toInt(), {item[2].toText(), item[3].toText(), number(item[1])}};
      });
    }};

const RankKind raiders{.columns = {{"name"_text, 330},
                                   {"server"_text, 240},
                                   {"attacks"_text, 140},
                                   {"crimes"_text, 170},
                                   {"minesTaken"_text, 170}},
                       .rows = [](const Value& answer) {
                         return rowsOf(answer, [](const Value& item) {
                           return RankRow{
                               item[0].toInt(),
                               {item[2].toText(), item[3].toText(), formatText("times"_text, number(item[1])),
                                number(item[4]), number(item[5])}};
                         });
                       }};

/// People fight for their server, for the flags in camps.
TextId sideTitle() { return journey().isAt(CROSS_ACT_FLAG) ? "camp"_text : "server"_text; }

// Made anew at each call, because sideTitle() depends on where the journey stands at that moment.
// A constant like the kinds above would keep the title it got at program start.
RankKind crossPlayers() {
  return {.columns = {{"name"_text, 420}, {sideTitle(), 330}, {"points"_text, 300}},
          .rows = [](const Value&) {
            return rowsOf<netPersonRankData>(rankState().netPersonRankList, [](const auto& one) {
              return RankRow{one.uid, {one.rname, textOrTid(one.server), number(one.score)}};
            });
          }};
}
RankKind crossServers() {
  return {.columns = {{sideTitle(), 700}, {"points"_text, 350}},
          .rows =
              [](const Value&) {
                return rowsOf<netServerRankData>(rankState().netServerRankList, [](const auto& one) {
                  // A row here is a server or a camp, not a player, so 0 stands in for the uid.
                  return RankRow{0, {formatTidText(one.server), number(one.score)}};
                });
              },
          .own = Whose::nobody};
}

}  // namespace

// The argument mine matters only for DIGORE_ENEMY_RANK, where both tabs hand it on; the other
// types ignore it.
RankPage rankPage(int64_t type, int64_t mine) {
  using T = RankType;
  switch (type) {
    case T::PERSONAL:
      return {.tabs = {{T::PERSONAL, "players"_text, players},
                       {T::ALLIANCE, "alliances"_text, alliances},
                       {T::PLUNDER, "plunderers"_text, plunderers},
                       {T::PVPSCORE, "duels"_text, fighters}}};
    case T::PROMITION_SINGLE:
      // A page with a single tab carries the title itself and leaves that of the tab empty.
      return {"rankingOfStage"_text, {{type, "", contest("pointsOfStage"_text), PrizeType::STAGE}}};
    case T::PROMITION_TOTAL:
      return {"rankingOfContest"_text, {{type, "", contest("totalPoints"_text), PrizeType::CONTEST}}};
    case T::PROMITION_HISTORY:
      return {"winnersOfLastContest"_text, {{type, "", contest("pointsThen"_text)}}};
    case T::PROMITION_MEDAL:
      return {.tabs = {{type, "thisStage"_text, contest("points"_text), PrizeType::MEDAL_STAGE},
                       {T::PROMITION_MEDALTOTAL, "overall"_text, contest("totalPoints"_text),
                        PrizeType::MEDAL_STAGE}}};
    case T::ACHIEVEMENT:
      return {"achievements"_text, {{type, "", achievers}}};
    case T::NETBATTLE_PERSON:
      return {
          .tabs = {{type, "players"_text, crossPlayers()},
                   {T::NETBATTLE_SERVER, journey().isAt(CROSS_ACT_FLAG) ? "camps"_text : "serversRanked"_text,
                    crossServers()}}};
    case T::HERO_LEVEL_RANK:
      // Both tabs share one kind and differ only in type and title.
      return {"heroQuests"_text,
              {{type, "myServer"_text, trials}, {T::HERO_LEVEL_RANK_OF_ALL, "allServers"_text, trials}}};
    case T::RESIST_INVASION_RANK:
      return {"ranking"_text, {{type, "", defenders}}};
    case T::FAMILY_BARBARIAN_BOSS_RANK:
      return {"ranking"_text, {{type, "", bossHunters}}};
    case T::DIGORE_SCORE_RANK:
      // The three tabs have the same type and kind; besides the title, only the number after the
      // 0, from 1 to 3, tells them apart.
      return {"ranking"_text,
              {{T::DIGORE_MERITS, "upperMines"_text, miners, 0, 1, "yoursAre"_text},
               {T::DIGORE_MERITS, "middleMines"_text, miners, 0, 2, "yoursAre"_text},
               {T::DIGORE_MERITS, "lowerMines"_text, miners, 0, 3, "yoursAre"_text}}};
    case T::DIGORE_ENEMY_RANK:
      // Here the same place carries mine, and the two types stand for the two directions of
      // attack.
      return {"enemiesOfMines"_text,
              {{T::DIGORE_ATTACKERS, "whoAttackedUs"_text, raiders, 0, mine, "attacksAre"_text},
               {T::DIGORE_ATTACKED, "whomWeAttacked"_text, raiders, 0, mine, "attacksAre"_text}}};
  }
  // A type without a case gets an empty page. That includes types used only for tabs, such as
  // ALLIANCE, which is reached through PERSONAL.
  return {};
}
