// Stocks, stores, land and the lord's properties.
#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "model/Ask.h"
#include "model/families.h"
#include "model/plotWork.h"
#include "model/records/buildings.h"
#include "model/records/resources.h"
#include "model/text.h"
#include "tables/process.h"

namespace {

using U = State;

/// A stock changes; what was gained by one of the causes is told.
Step stock(int64_t ResourceState::*field, TextId tip, std::vector<int64_t> told) {
  // Captured by value, because the step is kept and called long after stock has returned and its
  // arguments are gone.
  return [=](const Value& c) {
    // The new total goes in at once and the old one comes out, as the message carries totals and
    // not gains. A stock going from 500 to 800 is told as 300.
    const int64_t value = c["value"].toInt(), before = std::exchange(state().*field, value);
    if (value > 0 && std::ranges::count(told, c["process"].toInt()))
      host().showTip(host().text(tip, {me::formatThousands(value - before)}));
  };
}

void recharged(const Value& c) {
  // Runs after the stock step of the same message, so the new gems are already in the state when
  // the pay view closes.
  const int64_t process = c["process"].toInt();
  if (process == PROCESS_RECHARGE || process == PROCESS_RECHARGE_2) host().ask(Ask::closePayView);
}

// Tells of the first kind with a positive value, in the order food, wood, stone, gold. With food
// 0, wood 200 and gold 50 only the wood is told.
void reward(const Value& c) {
  if (c["process"].toInt() != PROCESS_EXP) return;
  for (auto [key, tip] : {std::pair{"food", "foodIs"_text},
                          {"wood", "woodIs"_text},
                          {"stone", "stoneIs"_text},
                          {"gold", "goldIs"_text}})
    if (double value = c[key].toNumber(); value > 0) {
      host().showTip(host().text(tip, {me::formatThousands(value)}));
      // One tip for each message; the kinds after this one are still stored by the update step.
      return;
    }
}

// Must follow the update step of CITY_UPDATE, which writes both numbers that are subtracted here.
void workers(const Value&) { state().idlefarmer = state().curfarmer - state().workfarmer; }

// Turns a list of {name, value} into a table by name. If a name comes twice, the later value wins;
// an empty list gives an empty table.
Value properties(const Value& list) {
  Value byName = Value::table();
  for (const Value& entry : list.items()) byName.set(entry["name"].toText(), entry["value"]);
  return byName;
}

// The bonus is a fraction, and part of a soldier is dropped: 1001 with a bonus of 0.5 gives
// 1501.5, hence 1501.
int64_t troops(double count, double bonus) { return Value(std::floor(count * (1 + bonus))).toInt(); }

void ownProperties(const Value& c) {
  U& u = state();
  u.propertyValue = properties(c["list"]);
  // The table has just been replaced whole, so a message without FreeTime needs the usual one put
  // back.
  if (!u.propertyValue.has("FreeTime")) u.propertyValue.set("FreeTime", u.usualFreeTime);
  u.propertyValue_temp = properties(c["temp"]);
  // Without a base count the former maximum stays.
  if (auto count = u.propertyValue["BingliAdd"].number())
    u.maxTroopsNum = troops(*count, u.propertyValue["BingliAddPct"].toNumber());
}

// The server's bonus is added to his own and not multiplied with it. This reads propertyValue as
// ownProperties last stored it, so the result depends on the base count being there already.
void serverProperties(const Value& c) {
  U& u = state();
  Value& server = u.propertyValue_Server;
  server = properties(c["list"]);
  const auto count = u.propertyValue["BingliAdd"].number(), bonus = server["BingliAddPct"].number();
  if (!count) return;
  u.maxTroopsNum = troops(*count, bonus.value_or(0) + u.propertyValue["BingliAddPct"].toNumber());
  // Writes the server's table as the surplus over the base. With a base of 1000 and bonuses of
  // 0.25 from each side, the maximum is 1500 and this entry becomes 500.
  if (bonus) server.set("BingliAdd", double(u.maxTroopsNum) - *count);
}

void storesFull(const Value& c) {
  // The message names plots, but the set holds building types, so a type counts as full as soon as
  // one of its plots is. Plots without a building are passed over.
  for (const Value& plot : c["list"].items())
    if (auto full = state().building[plot.toInt()])
      state().resource_full_building.insert(full->getDef()["type"].toText());
}

void buildingOutput(const Value& c) {
  // An output told for a plot with no building is ignored.
  if (auto producing = state().building[c["bindex"].toInt()]) producing->data = c["data"];
}

void collected(const Value& c) {
  for (const Value& entry : c["list"].items()) collect(entry["index"].toInt());
}

/// Home may tell of it while he is away.
void landSize(Value& c, ServerKind from) {
  // From another server the value passes unchanged to the copy step.
  if (from != SERVER_MAIN) return;
  // toldOfHome works on the field name of the role message, so the size is wrapped under `lansize`
  // and whatever it leaves there goes back into `v`, which the next step copies into the state.
  Value city = Value::table({{"lansize", c["v"]}});
  journey().toldOfHome(city);
  c.set("v", city["lansize"]);
}

}  // namespace

// Takes the type, as storesFull inserted it, and not a plot.
void emptyStores(std::string_view type) { changed().resource_full_building.erase(std::string(type)); }

Rules resourceRules() {
  // Gems are told only when they come from an item; the four resources also when they come from
  // PROCESS_GAIN.
  const std::vector<int64_t> fromItem{PROCESS_ITEM}, gains{PROCESS_ITEM, PROCESS_GAIN};
  return {
      {MsgType::CITY_GET_RESOURCE, collected},
      {MsgType::ROLE_GEM_UPDATE, stock(&U::diamond, "moreGems"_text, fromItem), recharged},
      {MsgType::ROLE_PAYGEM_UPDATE, stock(&U::paygem, "morePaidGems"_text, fromItem), recharged},
      {MsgType::ROLE_FOOD_UPDATE, stock(&U::food, "moreFood"_text, gains)},
      {MsgType::ROLE_WOOD_UPDATE, stock(&U::wood, "moreWood"_text, gains)},
      {MsgType::ROLE_STONE_UPDATE, stock(&U::stone, "moreStone"_text, gains)},
      {MsgType::ROLE_GOLD_UPDATE, stock(&U::gold, "moreGold"_text, gains)},
      {MsgType::ROLE_RESOURCE_UPDATE, reward,
       update({{"food", &U::food}, {"wood", &U::wood}, {"stone", &U::stone}, {"gold", &U::gold}})},
      {MsgType::ROLE_PROTECT_FOOD_UPDATE, copy({{"value", &U::protectFood}})},
      {MsgType::ROLE_PROTECT_WOOD_UPDATE, copy({{"value", &U::protectWood}})},
      {MsgType::ROLE_PROTECT_STONE_UPDATE, copy({{"value", &U::protectStone}})},
      {MsgType::ROLE_PROTECT_GOLD_UPDATE, copy({{"value", &U::protectGold}})},
      {MsgType::ROLE_PROTECT_RESOURCE_UPDATE, update({{"food", &U::protectFood},
                                                      {"wood", &U::protectWood},
                                                      {"stone", &U::protectStone},
                                                      {"gold", &U::protectGold}})},
      {MsgType::CITY_UPDATE,
       update({{"maxFood", &U::maxFood},
               {"maxWood", &U::maxWood},
               {"maxStone", &U::maxStone},
               {"maxGold", &U::maxGold},
               {"workFarmer", &U::workfarmer},
               {"farmer", &U::maxfarmer},
               {"farmer", &U::curfarmer}}),
       workers},
      {MsgType::ROLE_PROPERTY_UPDATE, ownProperties},
      {MsgType::ROLE_PROPERTY_UPDATE_SERVER, serverProperties},
      {MsgType::CITY_RAND_RESOURCE_UPDATE, refill(&U::cityRandResource, "list", "place")},
      {MsgType::MSG_CITY_RESOURCE_CAPACITY_MAX, beginAnew(&U::resource_full_building), storesFull},
      {MsgType::CITY_RESOURCE_INFO, buildingOutput},
      {MsgType::ROLE_LANDSIZE_UPDATE, landSize, copy({{"v", &U::lansize}})},
      {MsgType::CITY_TAX_INFO, take(&U::taxInfo)},
  };
}
