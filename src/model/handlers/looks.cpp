// How the lord and the city look, titles, buffs and protection.
#include "model/records/looks.h"
#include "model/CfgStore.h"
#include "model/effects.h"
#include "model/families.h"

// Turns the server's messages about looks, buffs, protection, titles and artifacts into records of
// the shared state, with lookRules naming the steps for each message. Looks are built from the
// config first and the sent entries are laid over them, so looks the player lacks are in the maps
// too. Buffs are grouped by property and then by the type of their config row, and isBuffed
// searches one such group for a buff with time left.
bool isBuffed(const std::string& property) {
  const auto buffs = state().Role_Buff[property];
  return buffs &&
         std::ranges::any_of(*buffs, [](const auto& some) { return some.second->countDown.left() > 0; });
}

namespace {

using U = State;

/// The `type` of CITY_SKIN rows, with the list that tells what the player has of it.
constexpr struct {
  int64_t type;
  std::string_view list;
  // A pointer to member, so that one loop can fill four different maps of the state.
  ById<skinData> LooksState::*looks;
} skinKinds[] = {{1, "list", &U::citySkinDatas},
                 {2, "totem", &U::citySkinTotemDatas},
                 {3, "armyAdornment", &U::citySkinArmyDatas},
                 {4, "armySkin", &U::citySkinMarchDatas}};

void looks(Value& c) {
  // Nobody is sent the standard look of a city.
  Value skins = c["list"];
  // Status is 1 only if curr is 0, and a duration of -1 is what the loop below reads as permanent.
  // The entry takes effect only if CITY_SKIN has a row of type 1 with id 0.
  skins.push(Value::table(
      {{"id", 0}, {"status", int(c["curr"].number() == 0)}, {"duration", -1}, {"strengthen", 100}}));
  // Put back into the message because the loop below fetches the entries of each kind from there
  // by name.
  c.set("list", skins);

  // Maps a look to the id of its level 1 row in SKIN_STRENGTHEN; if there are several such rows,
  // the first one wins.
  std::map<int64_t, int64_t> firstLevels;
  for (const Value& row : cfgStore()[CfgType::SKIN_STRENGTHEN].items())
    if (row["lv"].toInt() == 1) firstLevels.emplace(row["typeid"].toInt(), row["id"].toInt());

  for (const auto& kind : skinKinds) {
    ById<skinData>& all = state().*kind.looks;
    // Both adornment messages come through here, so an update also rebuilds all four maps, and a
    // look it leaves out falls back to its config defaults.
    all.clear();
    for (const Value& row : cfgStore()[CfgType::CITY_SKIN].items()) {
      if (row["type"].toInt() != kind.type) continue;
      auto look = std::make_shared<skinData>();
      look->id = row["id"].toInt();
      // Both fields hold the id of a SKIN_STRENGTHEN row, not a level. A look without a level 1
      // row gets 0.
      look->defId = look->strengthen = firstLevels[look->id];
      all.put(look->id, look);
    }
    for (const Value& entry : c[kind.list].items()) {
      auto look = all[entry["id"].toInt()];
      // Entries whose id has no config row of this kind are dropped.
      if (!look) continue;
      look->status = entry["status"].toInt();
      look->strengthen = entry["strengthen"].toInt();
      look->permanent = entry["duration"].toInt() == -1;
      look->duration = Deadline::seconds(entry["duration"]);
    }
  }
}

void putOn(const Value& c) {
  // Taking off both the city look and the totem, or changing only army looks while these two are
  // 0, plays nothing.
  if (c["id"].toNumber() != 0 || c["totem"].toNumber() != 0) playWordEffect("EFFECT_WORD_SKIN_SUCCESS", 100);
}

void protection(const Value& c) {
  state().protectedTime = Deadline::seconds(c["time"]);
  state().protectedType = c["ptype"].toInt();
}

void buffs(const Value& c) {
  U& u = state();
  // The message brings the whole list, so a buff that is not sent again is gone.
  u.Role_Buff.clear();
  u.buff_list_building_up.clear();
  for (const Value& entry : c["list"].items()) {
    auto buff = std::make_shared<cityBuffData>(entry);
    const Value& row = buff->getDef();
    // Without its config row a buff has no type to be filed under.
    if (!row) continue;
    // The inner map is made with the first buff of a property. Two buffs of the same property and
    // row type share one key there.
    if (!u.Role_Buff[buff->stype]) u.Role_Buff.put(buff->stype, std::make_shared<ById<cityBuffData>>());
    u.Role_Buff[buff->stype]->put(row["type"].toInt(), buff);
    if (row["effectType"].toInt() == 1) u.buff_list_building_up.push_back(buff);
  }
  // Forts may send more; what the server says follows.
  u.guards.set("max", std::max(u.guards["max"].toInt(), u.maxTroopsNum));
}

void buffUsed(const Value& c) {
  const Value& name = cfgStore().row(CfgType::ETC, c["id"])["name"];
  if (name) host().showTip(host().text("takesEffect"_text, {name.toText()}));
}

/// Tells the new level of an artifact, or its new stage.
void artifact(const Value& c) {
  const auto own = state().artifacts[c["id"].toInt()];
  if (!own) return;
  // The old value is the fallback, so a message that brings only one of the two fields leaves the
  // other as it was.
  own->strengthen = c["strength"].toInt(own->strengthen);
  own->breakId = c["breakId"].toInt(own->breakId);
}

}  // namespace

Rules lookRules() {
  return {
      {MsgType::MSG_ADORNMENT_LIST, copy({{"showTotem", &U::showTotem}}), looks},
      {MsgType::MSG_ADORNMENT_UPDATE, copy({{"showTotem", &U::showTotem}}), looks},
      {MsgType::MSG_SHOW_TOTEM, copy({{"showTotem", &U::showTotem}})},
      {MsgType::MSG_ADORNMENT_EQUIPT,
       update({{"id", &U::adornment},
               {"totem", &U::totem},
               {"armyAdornment", &U::armyAdornment},
               {"armySkin", &U::armySkin}}),
       putOn},
      {MsgType::ROLE_PROTECTED, protection},
      {MsgType::ROLE_CLEAN_PROTECTED_COUNTDONW, protection},
      {MsgType::ROLE_CANCEL_PROTECTED, protection},
      {MsgType::ROLE_PROTECTED_INFO, protection},
      {MsgType::ROLE_BUFF_UPDATE, buffs},
      {MsgType::UPDATE_ROLE_TITLE, copy({{"title", &U::title}})},
      {MsgType::MSG_TITLE_LIST, refill(&U::title_list, "list")},
      {MsgType::CHANGE_HEAD, copy({{"id", &U::head}})},
      {MsgType::CHANGE_LORD_IMAGE, copy({{"id", &U::image}})},
      {MsgType::USE_CITY_BUFF_ITEM, buffUsed},
      {MsgType::MSG_SHENQI_LIST, refill(&U::artifacts, "list", "id")},
      {MsgType::MSG_SHENQI_STRENGTHEN, artifact},
      {MsgType::MSG_SHENQI_BREAK, artifact},
  };
}
