// The tasks of a lord's first days.
#include <vector>

#include "config/Table.h"

namespace {

void makeRoad() {
  struct Kind {
    int type;  // where it is done
    Text name, task;
    // Behind the colon may stand the building that is meant. The amount to reach is kept apart, in
    // num.
    std::string condition;
    // The amount for step 1 on day 1. Each further step multiplies it by factor, and each later
    // day adds 30% of what day 1 would ask.
    int first;
    double factor;
  };
  const Kind logins{1, "Be There", "Play on several days", "login:", 1, 1.6},
      centre{2, "Town Centre", "Raise the town centre to level", "upBuilding:center", 4, 1.3},
      lands{3, "Land", "Take land", "capLand:", 5, 2},
      barracks{5, "Barracks", "Raise the barracks to level", "upBuilding:barrack", 3, 1.3},
      gathering{6, "Gathering", "Send armies to gather", "explore:", 3, 2},
      altars{7, "Runes", "Fight for runes", "relicFight:", 2, 2},
      smithy{8, "Smithy", "Raise the smithy to level", "upBuilding:blacksmith", 2, 1.4},
      monsters{10, "Monsters", "Defeat monsters", "event:", 3, 2},
      drawing{11, "Rune Altar", "Search for runes at the altar", "relicSearch:", 5, 2},
      helping{12, "Allies", "Help your allies", "unionHelp:", 10, 2},
      digging{15, "Archaeology", "Dig for relics", "dig:", 3, 2};
  // The place in the list is the day. A kind that comes back later asks for more, as the day
  // counts in its amount.
  const std::vector<std::vector<Kind>> days = {
      {logins, centre, lands},          {barracks, gathering, helping}, {smithy, monsters, digging},
      {altars, drawing, centre},        {lands, smithy, gathering},     {monsters, helping, barracks},
      {altars, helping, digging, lands}};
  Table road("king_road");
  // Runs on through days, kinds and steps to 88, so a kind added to an early day shifts the ids of
  // all that follow.
  int id = 0;
  // The town centre asks for levels 4, 5, 7 and 9 on day 1, and for 8, 10, 13 and 17 on day 4,
  // where the factor for the day is 1.9. Awards grow with day and step: step 3 of day 2 gives 8
  // gems, 3000 of the resource food + 3, and three of item 103. Step 4 comes round to food itself.
  for (int day = 1; day <= int(days.size()); ++day)
    for (const Kind& kind : days[size_t(day - 1)])
      for (int step = 1; step <= 4; ++step)
        road.row({{"id", ++id},
                  {"day", day},
                  {"type", kind.type},
                  {"typeDesc", kind.name},
                  {"desc", kind.task},
                  {"comConType", kind.condition},
                  {"num", std::lround(kind.first * std::pow(kind.factor, step - 1) * (1 + 0.3 * (day - 1)))},
                  {"awards", pair(gems, 2 * step + day) + "," + pair(food + step % 4, 500 * day * step) +
                                 "," + pair(101 + (day + step) % 3, step)}});
}

const Chinese phrases{{"Be There", "登录"},
                      {"Play on several days", "累计登录天数"},
                      {"Town Centre", "城镇中心"},
                      {"Raise the town centre to level", "城镇中心升到等级"},
                      {"Land", "领地"},
                      {"Take land", "占领领地数量"},
                      {"Barracks", "兵营"},
                      {"Raise the barracks to level", "兵营升到等级"},
                      {"Gathering", "采集"},
                      {"Send armies to gather", "派军队采集次数"},
                      {"Runes", "符文"},
                      {"Fight for runes", "争夺符文次数"},
                      {"Smithy", "铁匠铺"},
                      {"Raise the smithy to level", "铁匠铺升到等级"},
                      {"Monsters", "怪物"},
                      {"Defeat monsters", "击败怪物次数"},
                      {"Rune Altar", "符文祭坛"},
                      {"Search for runes at the altar", "祭坛搜寻符文次数"},
                      {"Allies", "盟友"},
                      {"Help your allies", "帮助盟友次数"},
                      {"Archaeology", "考古"},
                      {"Dig for relics", "考古次数"}};
const Tables tables{makeRoad};

}  // namespace
