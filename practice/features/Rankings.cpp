// Who leads: the same lords in every ranking, and the same alliances.
#include "practice/features/Rankings.h"

#include <array>

#include "practice/Activity.h"

namespace {

constexpr int64_t ofAlliances = 16, ofServers = 12, bestAmount = 2'450'000;

class Rankings final : public Feature {
 public:
  explicit Rankings(Lord& lord) : Feature(lord) {
    on(MsgType::WORLD_RANK_LIST, [this](const Value& c) { list(c["typeId"].toInt()); });
    on(MsgType::ACTIVITY_LIMIT_REWARDS, [this](const Value& c) { tellPrizes(c["type"].toInt()); });
  }

 private:
  void list(int64_t type) const {
    constexpr std::array names{"Vilgard", "Itzel", "Kenji",  "Ysolde", "Yusuf",
                               "Tovar",   "Maren", "Aldric", "Suri"};
    constexpr std::array alliances{"Wolfpack", "Suns of Tal", "Oakheart", "River Guard", "Iron Oath"};
    Value rows = Value::list();
    const int64_t count = type == ofAlliances ? std::ssize(alliances) : 40;
    for (int64_t place = 1; place <= count; ++place) {
      const int64_t amount = bestAmount / (place + 1);
      Value item =
          Value::list({600 + place, amount, names[size_t(place * 4) % names.size()], 30 - place / 2, "WLF"});
      if (type == ofAlliances)
        item = Value::list({500 + place, amount, alliances[size_t(place) - 1]});
      else if (place == placeOfLord)
        item = Value::list({lord.uid, amount, lord.info()["name"], lord.info()["level"].toInt(1), "OAK"});
      if (type == ofServers)
        item = Value::list({item[0], amount, item[2], 20 + place % 4, "Kingsbridge", item[3]});
      rows.push(Value::table({{"item", item}}));
    }
    lord.tell(MsgType::WORLD_RANK_LIST, Value::table({{"typeId", type}, {"show", 1}, {"list", rows}}));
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
