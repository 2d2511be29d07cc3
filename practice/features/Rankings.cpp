// Who leads: the lords of this world and their alliances, by what they have and do.
#include <algorithm>

#include "practice/Alliances.h"
#include "practice/Land.h"
#include "practice/features/FlagBattle.h"
#include "practice/features/StrangeLand.h"
#include "practice/features/contests/Scores.h"
#include "practice/tables.h"

namespace {

// Answers requests for rankings, for the lord's own points in a contest, for the prizes by place
// and for the facts of one alliance. Rankings pass through list, which builds the rows of
// alliances, servers and mine foes itself; for lords it takes pairs of lord and amount from
// ranking and has item add the columns of that type. Rows are read by position, so the order of
// columns must not change. Scores, alliances and battles live in parts of the world, and nothing
// is stored here.
class Rankings final : public Feature {
 public:
  explicit Rankings(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(WORLD_RANK_LIST, &Rankings::tellRanking);
    on(ACTIVITY_DIGORE_RANK, &Rankings::tellOwnPlace);
    // Two messages share one handler. It gets the type of the message because the form of the
    // answer depends on it.
    on(ACTIVITY_LIMIT_REWARDS, [this](const Value& c) { tellPrizes(ACTIVITY_LIMIT_REWARDS, c); });
    on(CROSS_SEVER_REWARD, [this](const Value& c) { tellPrizes(CROSS_SEVER_REWARD, c); });
    on(RANK_FAMILY_INFO, &Rankings::tellAlliance);
  }

 private:
  using T = RankType;

  /// There the lists between servers are those of the flag battle.
  bool isAtFlags() const { return lord.world.part<StrangeLand>().isAt(lord, StrangeLand::flags); }

  /// By what a list goes; contests have points of their own.
  Ranking ranking(int64_t type) const {
    // The same type number means another contest while he is at the flag battle, so this comes
    // before the switch. list and item make the same distinction.
    if (type == StrangeLand::ranking && isAtFlags()) return scores_.latest(FlagBattle::ranking);
    // Takes a plain function pointer, so the lambdas below can't capture anything.
    const auto by = [this](int64_t (*amount)(Lord&)) { return rankedBy(lord.world, amount); };
    switch (type) {
      case T::PERSONAL:
        return by([](Lord& one) -> int64_t { return one.fightPower; });
      case T::CROSS_SCORE_RANK:
        return scores_.latest(StrangeLand::ranking);
      case T::PLUNDER:
        return by([](Lord& one) -> int64_t { return one.done(Deed::plundered).count; });
      case T::PVPSCORE:
        return by([](Lord& one) -> int64_t { return one.done(Deed::killed).count; });
      case T::ACHIEVEMENT:
        // Ten points for each achievement: 7 of them give 70.
        return by([](Lord& one) -> int64_t { return 10 * one.done(Deed::achieved).times; });
      case T::PROMITION_NEWYEARTOTAL:
      case T::PROMITION_MEDALTOTAL:
      case T::HERO_LEVEL_RANK_OF_ALL:
        // Holds only while each of these three numbers directly follows, in RankType, the list
        // that it repeats.
        return scores_.latest(type - 1);  // the same list once more
      case T::PROMITION_HISTORY:
        return scores_.latest(T::PROMITION_TOTAL, 1);
      case T::PAY_RANK:
      case T::NET_PAY_RANK:
      case T::COST_RANK:
      case T::NET_COST_RANK: {
        // Filters a copy, so the scores themselves stay whole. Whoever has exactly leastGems
        // remains in the list.
        Ranking all = scores_.latest(type);
        std::erase_if(all, [](const auto& one) { return one.second < Scores::leastGems; });
        return all;
      }
    }
    return scores_.latest(type);
  }

  Value list(int64_t type) const {
    Value list = Value::list();
    // Wraps each row in a table with the single key item.
    const auto add = [&](Value item) { list.push(Value::table({{"item", std::move(item)}})); };
    if (type == T::ALLIANCE || type == T::BOSS_ACT_FAMILY_RANK) {
      std::vector<std::pair<int64_t, const Alliance*>> all;
      // Not const, because the lookup by [] below adds a 0 for an alliance without hunters.
      std::map<int64_t, int64_t> hunters = byAlliance(scores_.latest(T::BOSS_ACT_FAMILY_RANK));
      // The points are the condition as well, so an alliance with 0 gets no row.
      for (const auto& [uid, one] : alliances_.all)
        if (const int64_t points = type == T::ALLIANCE ? alliances_.power(one) : hunters[uid])
          all.emplace_back(points, &one);
      // Highest first, compared by points alone; alliances with equal points keep the order of
      // alliances_.all.
      std::ranges::stable_sort(all, std::greater(), &std::pair<int64_t, const Alliance*>::first);
      for (const auto& [points, one] : all) {
        const auto isTheirs = [uid = one->uid](const auto& fort) { return fort.second.alliance == uid; };
        // The hunt sends three columns, the list by power ten. The fixed 0 fills the seventh place
        // so that the number of forts stays the eighth.
        add(type == T::BOSS_ACT_FAMILY_RANK
                ? Value::list({one->uid, points, one->name})
                : Value::list({one->uid, points, one->name, one->level(), alliances_.members(*one).size(),
                               one->mostMembers(), 0,
                               std::ranges::count_if(lord.world.part<Land>().forts, isTheirs), one->language,
                               one->flag}));
      }
    } else if (type == T::NETBATTLE_SERVER && isAtFlags()) {
      // The standing of the flag battle has just names and points, so 0 stands where the other
      // battle sends an id.
      for (const auto& [name, points] : lord.world.part<FlagBattle>().standing())
        add(Value::list({0, points, name}));
    } else if (type == T::NETBATTLE_SERVER) {
      for (const auto& [id, name, points] : lord.world.part<StrangeLand>().standing())
        add(Value::list({id, points, name}));
    } else if (type == T::DIGORE_ATTACKED) {
      // Each foe is shown under the name of the second side, so sides must hold at least two
      // entries.
      const std::string& server = lord.world.part<StrangeLand>().sides[1].name;
      for (const auto& [uid, foe] : lord.world.part<MineFoes>().attacked)
        add(Value::list({uid, foe.attacks, foe.name, server, 0, foe.mines}));
    } else {
      for (const auto& [one, amount] : ranking(type)) add(item(type, *one, amount));
    }
    return list;
  }
  std::string nameOfServer() const {
    // The result is empty if this world is not among the sides.
    for (const auto& side : lord.world.part<StrangeLand>().sides)
      if (side.id == lord.world.sid) return side.name;
    return "";
  }
  /// Each list has columns of its own after the name.
  Value item(int64_t type, Lord& one, int64_t amount) const {
    const Value centre = one.townCentre()["id"];
    // What the rows of lords have in common: uid, amount, name. The cases below only append.
    Value row = Value::list({one.uid, amount, one.name});
    // Appends to the row and returns it. The case for plunder calls it twice and pushes columns in
    // between, which works because the row is captured by reference.
    const auto with = [&row](std::initializer_list<Value> columns) {
      for (const Value& column : columns) row.push(column);
      return row;
    };
    switch (type) {
      case T::PERSONAL:
        return with({one.level, centre, lord.world.part<Land>().sizeOf(one)});
      case T::PLUNDER: {
        const auto known = one.deeds.find(Deed::plundered);
        with({one.level, one.done(Deed::wonAttack).times});
        // One column for each good in the order of their numbers, and 0 for one he never
        // plundered, so the columns after them keep their places.
        for (int64_t good = FOOD; good <= GOLD; ++good) {
          const auto part = known->second.find(good);
          row.push(part == known->second.end() ? 0 : part->second.count);
        }
        return with({one.fightPower, one.x, one.y});
      }
      case T::PVPSCORE:
        return with({one.level, centre, one.done(Deed::won).times + one.done(Deed::lost).times});
      case T::ACHIEVEMENT:
        return with({one.level, centre, one.fightPower});
      case T::CROSS_SCORE_RANK:
        return with({lord.world.sid, nameOfServer(), one.level});
      case T::RESIST_INVASION_RANK:
        return with({nameOfServer(), 0});
      case T::HERO_LEVEL_RANK:
      case T::HERO_LEVEL_RANK_OF_ALL:
        return with({one.level, lord.world.sid});
    }
    // Stands outside the switch because the type alone doesn't decide; elsewhere the same type
    // gets the columns below.
    if (type == StrangeLand::ranking && isAtFlags())
      return with({lord.world.part<FlagBattle>().camps[FlagBattle::campOf(one)].name});
    // For types without a case the number decides: from NETBATTLE_PERSON upwards the server is
    // named, below that the lord's alliance. A new type gets its columns by where it is put in
    // RankType.
    return type >= T::NETBATTLE_PERSON ? with({nameOfServer(), one.fightPower, one.level})
                                       : with({one.level, one.shorName});
  }
  void tellRanking(const Value& c) {
    const int64_t type = c["typeId"].toInt();
    lord.tell(MsgType::WORLD_RANK_LIST, {{"typeId", type}, {"show", 1}, {"list", list(type)}});
  }
  void tellOwnPlace(const Value& c) {
    // Points for merits are kept under a number made from the id in the request. The list is
    // looked up by that number, while the answer repeats the type as asked.
    const int64_t type = c["typeId"].toInt(),
                  number = type == T::DIGORE_MERITS ? minersOf(c["id"].toInt()) : type;
    // Stays 0 if he isn't in the list, and inGroup follows from that.
    int64_t own = 0;
    for (const auto& [one, points] : scores_.latest(number))
      if (one == &lord) own = points;
    lord.tell(MsgType::ACTIVITY_DIGORE_RANK,
              {{"typeId", type}, {"inGroup", own > 0}, {"value", own}, {"list", list(number)}});
  }
  void tellAlliance(const Value& c) {
    const Alliance* one = alliances_.find(c["uid"].toInt());
    if (!one) return lord.refuse("NOT_IN_LIST");  // not any more
    // The first member goes out as the owner, so the list must not be empty and has to begin with
    // the leader.
    const auto members = alliances_.members(*one);
    lord.tell(MsgType::RANK_FAMILY_INFO, {{"name", one->name},
                                          {"level", one->level()},
                                          {"memberNumber", members.size()},
                                          {"power", alliances_.power(*one)},
                                          {"notice", one->notice},
                                          {"ownerName", members[0]->name}});
  }

  /// The contest in stages has them by the last place of a band, others by the first and the last.
  void tellPrizes(MsgType answer, const Value& c) const {
    // ofPlayers continues the count and is 14.
    enum BetweenServers : int64_t { ofTotals = 8, ofServers = 13, ofPlayers };  // each battle is for itself
    const int64_t type = c["type"].toInt();
    const auto& servers = lord.world.part<StrangeLand>().sides;
    Value byPlace = Value::table(), list = Value::list();
    for (const PrizeBand& band : prizeBands()) {
      // Keyed by the last place as text: a band from 4 to 10 stands under "10".
      byPlace.set(std::to_string(band.last), listOf(band.prize));
      // Between servers, type 8 gets an empty list, and type 13 only bands that some server can
      // reach: with two sides, a band that begins at 3 is left out. The table by place is already
      // filled but isn't sent for this message.
      if (answer == MsgType::CROSS_SEVER_REWARD &&
          (type == ofTotals || (type == ofServers && band.first > std::ssize(servers))))
        continue;
      // For players bg carries the points that the band asks for, not its first place.
      list.push(Value::table({{"bg", type == ofPlayers ? StrangeLand::pointsFor(band) : band.first},
                              {"ed", band.last},
                              {"rw", listOf(band.prize)}}));
    }
    // The number of the type alone isn't enough, as both messages count their types separately.
    const bool isByPlace = answer == MsgType::ACTIVITY_LIMIT_REWARDS && type <= PrizeType::CONTEST;
    lord.tell(answer, {{"type", type}, {"award", isByPlace ? byPlace : list}});
  }

  Scores& scores_ = lord.world.part<Scores>();
  Alliances& alliances_ = lord.world.part<Alliances>();
};

const Registered<Rankings> rankings;

}  // namespace
