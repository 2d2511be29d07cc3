// Who leads: the same lords in every ranking, and the same alliances.
#include "practice/features/Rankings.h"

#include <array>

#include "practice/Activity.h"

namespace {

// Types that list something else than players, and those of the mine war.
constexpr int64_t alliances = 2, allianceContest = 16, crossContest = 12, servers = 102, mineWar = 103;
constexpr int64_t bestAmount = 2'450'000;

constexpr std::array players{"Isolde", "Tovar", "Kenji", "Maren", "Odo", "Sanna", "Radek", "Liv", "Bram"};
int64_t indexAt(int64_t place) { return place * 4 % std::ssize(players); }

/// What a list says of a player after his name, besides the level.
Value detailsOf(int64_t type, int64_t place, int64_t amount) {
  const int64_t townCentre = 10130 - place / 2;
  switch (type) {
    case 1:
      return Value::list({townCentre, 180 - place * 3});
    case 3:
      return Value::list({60 - place, amount * 3, amount * 2, amount, amount / 2, amount * 4, 560 + place * 7,
                          430 + place * 5});
    case 4:
      return Value::list({townCentre, 90 - place});
    case 13:
      return Value::list({townCentre, amount * 4});
    case 18:
      return Value::list({22 + place % 3});
    case 19:
      return Value::list({amount / 20});
    default:
      return Value::list({"WLF"});
  }
}

class Rankings final : public Feature {
 public:
  explicit Rankings(Lord& lord) : Feature(lord) {
    on(MsgType::WORLD_RANK_LIST, [this](const Value& c) {
      const int64_t type = c["typeId"].toInt();
      this->lord.tell(MsgType::WORLD_RANK_LIST,
                      Value::table({{"typeId", type}, {"show", 1}, {"list", list(type)}}));
    });
    on(MsgType::ACTIVITY_DIGORE_RANK, [this](const Value& c) {
      const int64_t type = c["typeId"].toInt();
      this->lord.tell(MsgType::ACTIVITY_DIGORE_RANK, Value::table({{"typeId", type},
                                                                   {"inGroup", c["id"].toInt() == 1},
                                                                   {"value", bestAmount / (placeOfLord + 1)},
                                                                   {"list", list(type)}}));
    });
    on(MsgType::ACTIVITY_LIMIT_REWARDS, [this](const Value& c) { tellPrizes(c["type"].toInt()); });
    on(MsgType::RANK_FAMILY_INFO, [this](const Value& c) {
      const int64_t place = c["uid"].toInt() - 500;
      this->lord.tell(MsgType::RANK_FAMILY_INFO,
                      Value::table({{"name", allianceAt(place)},
                                    {"level", 12 - place},
                                    {"memberNumber", 50 - place * 3},
                                    {"power", bestAmount / (place + 1) * 30},
                                    {"notice", "We march at dusk. Bring soldiers, not excuses."},
                                    {"ownerName", playerAt(place * 3)}}));
    });
  }

 private:
  /// The uids are those by which the alliance knows these players.
  static int64_t uidAt(int64_t place) { return 700'001 + indexAt(place); }
  static std::string allianceAt(int64_t place) {
    constexpr std::array names{"Wolfpack", "Suns of Tal", "Oakheart", "River Guard", "Iron Oath"};
    return names[size_t(place + 4) % names.size()];
  }

  Value list(int64_t type) const {
    Value rows = Value::list();
    const int64_t count = type == alliances || type == allianceContest || type == servers ? 5 : 40;
    for (int64_t place = 1; place <= count; ++place)
      rows.push(Value::table({{"item", item(type, place, bestAmount / (place + 1))}}));
    return rows;
  }

  Value item(int64_t type, int64_t place, int64_t amount) const {
    if (type == servers) return Value::list({place, amount, "Kingsbridge " + std::to_string(20 + place)});
    if (type == alliances)
      return Value::list({500 + place, amount * 30, allianceAt(place), 12 - place, 50 - place * 3, 50, 0,
                          9 - place, place % 3, place});
    if (type == allianceContest) return Value::list({500 + place, amount, allianceAt(place)});
    const bool isLord = place == placeOfLord;
    Value row = Value::list(
        {isLord ? lord.uid : uidAt(place), amount, isLord ? lord.info()["name"] : Value(playerAt(place))});
    if (type == crossContest) {
      for (const Value& column : {Value(20 + place % 4), Value("Kingsbridge"), Value(30 - place / 2)})
        row.push(column);
      return row;
    }
    if (type == 101 || type >= mineWar) {
      for (const Value& column : {Value("Kingsbridge"), Value(amount / 900), Value(30 - place / 2)})
        row.push(column);
      return row;
    }
    row.push(type == 19 ? Value("Northern Reach") : isLord ? lord.info()["level"] : Value(30 - place / 2));
    const Value details = detailsOf(type, place, amount);
    for (const Value& column : details.items()) row.push(column);
    return row;
  }
  /// The contest in stages has prizes by the last place of a band, others by the first and the last.
  void tellPrizes(int64_t type) const {
    constexpr std::pair<int64_t, int64_t> bands[] = {{1, 1}, {2, 3}, {4, 10}, {11, 50}, {51, 200}};
    Value byPlace = Value::table(), list = Value::list();
    for (const auto& [first, last] : bands) {
      const Value prize = listOf({{GEMS, 2000 / first}, {303, 10 / first + 1}, {80, 200 / first}});
      byPlace.set(std::to_string(last), prize);
      list.push(Value::table({{"bg", first}, {"ed", last}, {"rw", prize}}));
    }
    lord.tell(MsgType::ACTIVITY_LIMIT_REWARDS,
              Value::table({{"type", type}, {"award", type <= 2 ? byPlace : list}}));
  }
};

const Registered<Rankings> registered;

}  // namespace

std::string playerAt(int64_t place) { return players[size_t(indexAt(place))]; }
