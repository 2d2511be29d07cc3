#include "rank/kinds.h"

#include <fmt/format.h>

#include <cmath>

#include "engine/core/Engine.h"
#include "mail/mail.h"
#include "model/CfgStore.h"
#include "model/Journey.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/ranks.h"
#include "model/text.h"
#include "rank/windows.h"
#include "rules/icons.h"

namespace {

std::string number(const Value& value) { return me::formatThousands(value.toNumber()); }
std::string amount(int64_t value) { return me::formatShortNumber(double(value)); }
std::string level(const Value& value) { return getLvPrefix() + value.toText(); }
/// The age that the town centre has.
std::string age(int64_t defId) { return eraName(cfgStore().row(CfgType::BUILDING, defId)["era"].toInt()); }

template <class Record>
std::vector<RankRow> rowsOf(const std::vector<std::shared_ptr<Record>>& records,
                            RankRow (*row)(const Record&)) {
  std::vector<RankRow> rows;
  for (const auto& record : records) rows.push_back(row(*record));
  return rows;
}
/// Of a list that has no records: its columns by their place.
std::vector<RankRow> rowsOf(const Value& answer, RankRow (*row)(const Value& item)) {
  std::vector<RankRow> rows;
  for (const Value& entry : answer["list"].items()) rows.push_back(row(entry["item"]));
  return rows;
}

std::string languageOf(int64_t id) {
  if (id == 0) return engine().texts.get("tid94072");
  return cfgStore().row(CfgType::LANGUAGE, id)["languageList"].toText("-");
}

const RankKind players{
    .columns =
        {{"tid49010", 350}, {"tid49011", 130}, {"tid49012", 220}, {"tid49013", 130}, {"tid49014", 200}},
    .rows =
        [](const Value&) {
          return rowsOf<personRankData>(user().rankdata, [](const auto& one) {
            return RankRow{
                one.uid,
                {one.rname, level(one.level), age(one.defId), number(one.landbnum), number(one.fight)}};
          });
        },
    .tap = openPlayerInfo};

const RankKind alliances{
    .columns = {{"tid49010", 330},
                {"tid49011", 110},
                {"tid49015", 130},
                {"tid49016", 100},
                {"tid49017", 200},
                {"tid49014", 170}},
    .rows =
        [](const Value&) {
          return rowsOf<allianceRankData>(user().rankAlliancedata, [](const auto& one) {
            const std::string members = number(one.member);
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
    .columns = {{"tid49010", 195},
                {"tid49011", 65},
                {"tid49018", 80},
                {"tid90608", 80},
                {"tid90609", 80},
                {"tid90610", 80},
                {"tid90611", 80},
                {"tid49014", 130},
                {"tid91559", 100},
                {"tid49019", 130}},
    .rows =
        [](const Value&) {
          return rowsOf<plunderRankData>(user().plunderData, [](const auto& one) {
            const double away = std::hypot(double(one.x - user().x), double(one.y - user().y));
            return RankRow{
                .uid = one.uid,
                .columns = {one.rname, number(one.level), number(one.num), amount(one.food), amount(one.wood),
                            amount(one.stone), amount(one.gold), number(one.fight),
                            fmt::format("{:.1f}", away), fmt::format("({},{})", one.x, one.y)},
                .city = Tile{one.x, one.y}};
          });
        },
    .own = Whose::nobody,
    .tap = openPlayerInfo};

const RankKind fighters{
    .columns =
        {{"tid49010", 350}, {"tid49011", 130}, {"tid49012", 220}, {"tid49020", 130}, {"tid91264", 200}},
    .rows = [](const Value&) {
      return rowsOf<scoreRankData>(user().scoreData, [](const auto& one) {
        return RankRow{
            one.uid, {one.rname, level(one.level), age(one.defId), number(one.fighttime), number(one.score)}};
      });
    }};

const RankKind achievers{
    .columns =
        {{"tid49010", 350}, {"tid49011", 130}, {"tid49012", 220}, {"tid91576", 160}, {"tid91577", 180}},
    .rows =
        [](const Value&) {
          return rowsOf<achievementRankData>(user().AScoreData, [](const auto& one) {
            return RankRow{
                one.uid, {one.rname, level(one.level), age(one.defId), number(one.fight), number(one.score)}};
          });
        },
    .medals = 0};

/// Of the contest in stages and of the medals.
RankKind contest(const char* points) {
  return {.columns = {{"tid49010", 380}, {"tid49011", 160}, {"tid49021", 260}, {points, 250}},
          .rows = [](const Value&) {
            return rowsOf<promotionRankData>(user().promotin_LimitList, [](const auto& one) {
              return RankRow{one.uid, {one.name, one.level.toText(), one.unit.toText(), number(one.num)}};
            });
          }};
}

const RankKind trials{.columns = {{"tid49010", 400}, {"tid49011", 160}, {"tid49022", 260}, {"tid49023", 230}},
                      .rows = [](const Value& answer) {
                        return rowsOf(answer, [](const Value& item) {
                          return RankRow{item[0].toInt(),
                                         {item[2].toText(), level(item[3]),
                                          item.size() > 4 ? formatText("tid91124", item[4]) : "",
                                          formatText("tid91125", number(item[1]))}};
                        });
                      }};

const RankKind defenders{
    .columns = {{"tid49010", 400}, {"tid49024", 240}, {"tid49025", 200}, {"tid91264", 210}},
    .rows = [](const Value& answer) {
      return rowsOf(answer, [](const Value& item) {
        return RankRow{item[0].toInt(),
                       {item[2].toText(), item[3].toText(), number(item[4]), number(item[1])}};
      });
    }};

const RankKind bossHunters{.columns = {{"tid49010", 700}, {"tid91264", 350}},
                           .rows = [](const Value& answer) {
                             return rowsOf(answer, [](const Value& item) {
                               return RankRow{item[0].toInt(), {item[2].toText(), number(item[1])}};
                             });
                           }};

const RankKind miners{
    .columns = {{"tid49010", 420}, {"tid49022", 330}, {"tid91264", 300}}, .rows = [](const Value& answer) {
      return rowsOf(answer, [](const Value& item) {
        return RankRow{item[0].toInt(), {item[2].toText(), item[3].toText(), number(item[1])}};
      });
    }};

const RankKind raiders{
    .columns =
        {{"tid49010", 330}, {"tid49022", 240}, {"tid49026", 140}, {"tid49027", 170}, {"tid49028", 170}},
    .rows = [](const Value& answer) {
      return rowsOf(answer, [](const Value& item) {
        return RankRow{item[0].toInt(),
                       {item[2].toText(), item[3].toText(), formatText("tid91560", number(item[1])),
                        number(item[4]), number(item[5])}};
      });
    }};

/// On the map of the flags, points are merits and servers have taken sides.
std::string crossPoints() { return journey().isAt(CROSS_ACT_FLAG) ? "tid91567" : "tid91264"; }

RankKind crossPlayers() {
  return {.columns = {{"tid49010", 420}, {"tid49022", 330}, {crossPoints(), 300}}, .rows = [](const Value&) {
            return rowsOf<netPersonRankData>(user().netPersonRankList, [](const auto& one) {
              return RankRow{one.uid, {one.rname, textOrTid(one.server), number(one.score)}};
            });
          }};
}
RankKind crossServers() {
  return {.columns = {{"tid49022", 700}, {crossPoints(), 350}},
          .rows =
              [](const Value&) {
                return rowsOf<netServerRankData>(user().netServerRankList, [](const auto& one) {
                  return RankRow{0, {formatTidText(one.server), number(one.score)}};
                });
              },
          .own = Whose::nobody};
}

// Types that the player's state does not keep, and two that only this window knows.
enum : int64_t {
  HERO_LEVEL_RANK = 17,
  HERO_LEVEL_RANK_OF_ALL = 18,
  RESIST_INVASION_RANK = 19,
  DIGORE_SCORE_RANK = 201,
  DIGORE_ENEMY_RANK = 202,
  FAMILY_BARBARIAN_BOSS_RANK = 1110,
};

}  // namespace

RankPage rankPage(int64_t type, int64_t mine) {
  using T = RankType;
  constexpr int64_t merits = 103, attacked = 104, attackers = 105;
  switch (type) {
    case T::PERSONAL:
      return {.tabs = {{T::PERSONAL, "tid49001", players},
                       {T::ALLIANCE, "tid49002", alliances},
                       {T::PLUNDER, "tid49003", plunderers},
                       {T::PVPSCORE, "tid49004", fighters}}};
    case T::PROMITION_SINGLE:
      return {"tid91569", {{type, "", contest("tid91570"), 1}}};
    case T::PROMITION_TOTAL:
      return {"tid91572", {{type, "", contest("tid91573"), 2}}};
    case T::PROMITION_HISTORY:
      return {"tid91574", {{type, "", contest("tid91575")}}};
    case T::PROMITION_MEDAL:
      return {.tabs = {{type, "tid49005", contest("tid91264"), 5},
                       {T::PROMITION_MEDALTOTAL, "tid49006", contest("tid91573"), 5}}};
    case T::ACHIEVEMENT:
      return {"tid08140", {{type, "", achievers}}};
    case T::NETBATTLE_PERSON:
      return {.tabs = {{type, "tid49001", crossPlayers()},
                       {T::NETBATTLE_SERVER, journey().isAt(CROSS_ACT_FLAG) ? "tid91565" : "tid91566",
                        crossServers()}}};
    case HERO_LEVEL_RANK:
      return {"tid91578", {{type, "tid49007", trials}, {HERO_LEVEL_RANK_OF_ALL, "tid49008", trials}}, false};
    case RESIST_INVASION_RANK:
      return {"tid91263", {{type, "", defenders}}, false};
    case FAMILY_BARBARIAN_BOSS_RANK:
      return {"tid91263", {{type, "", bossHunters}}, false};
    case DIGORE_SCORE_RANK:
      return {"tid91263",
              {{merits, "tid91431", miners, 0, 1, "tid91367"},
               {merits, "tid91432", miners, 0, 2, "tid91367"},
               {merits, "tid91433", miners, 0, 3, "tid91367"}},
              false};
    case DIGORE_ENEMY_RANK:
      return {"tid91579",
              {{attackers, "tid91563", raiders, 0, mine, "tid91581"},
               {attacked, "tid91564", raiders, 0, mine, "tid91581"}},
              false};
  }
  return {};
}
