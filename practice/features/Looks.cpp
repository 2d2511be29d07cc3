// What a lord's city and armies may wear.
#include "practice/features/Looks.h"

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

constexpr int64_t forever = -1;

/// The `type` of city_skin rows, with the list that tells them and the field that says what is worn.
constexpr struct {
  int64_t type;
  std::string_view list, worn, field;
} kinds[] = {{1, "list", "adornment", "id"},
             {2, "totem", "totem", "totem"},
             {3, "armyAdornment", "armyAdornment", "armyAdornment"},
             {4, "armySkin", "armySkin", "armySkin"}};

/// What he has, by skin: {strengthen: a "skin_strengthen" row, until: by the server's clock}.
Value& looksOf(Lord& lord) { return lord.changed["looks"]; }

bool isHis(const Value& look) {
  const int64_t until = look["until"].toInt();
  return until == forever || until > serverNow();
}

int64_t firstLevel(int64_t skin) {
  for (const Value& row : rows("skin_strengthen").items())
    if (row["typeid"].toInt() == skin && row["lv"].toInt() == 1) return row["id"].toInt();
  return 0;
}

void takeOff(Lord& lord, int64_t skin);

void addLook(Lord& lord, int64_t skin, int64_t seconds) {
  const std::string id = std::to_string(skin);
  Value look = looksOf(lord)[id];
  if (!look) {
    look = Value::table({{"strengthen", firstLevel(skin)}, {"until", serverNow()}});
    looksOf(lord).set(id, look);
  }
  const int64_t until = look["until"].toInt();
  if (until == forever) return;
  const int64_t end = seconds == forever ? forever : std::max(until, serverNow()) + seconds * 1000;
  look.set("until", end);
  if (end != forever)
    lord.begin({.time = end - serverNow(), .done = [&lord, skin](const Lord::Job&) { takeOff(lord, skin); }});
}

int64_t wornSkin(Lord& lord, std::string_view kind) {
  const int64_t level = lord.info()[kind].toInt();
  return level ? row("skin_strengthen", level)["typeid"].toInt() : 0;
}

void tellLooks(Lord& lord, MsgType type);

/// Its time is over, unless he has got more of it.
void takeOff(Lord& lord, int64_t skin) {
  if (isHis(looksOf(lord)[std::to_string(skin)])) return;
  for (const auto& kind : kinds)
    if (wornSkin(lord, kind.worn) == skin) lord.info().set(kind.worn, 0);
  lord.recount();
  tellLooks(lord, MsgType::MSG_ADORNMENT_UPDATE);
}

void tellLooks(Lord& lord, MsgType type) {
  Value content =
      Value::table({{"showTotem", lord.info()["showTotem"]}, {"curr", lord.info()["adornment"].toInt()}});
  for (const auto& kind : kinds) {
    Value owned = Value::list();
    for (const auto& [id, look] : looksOf(lord).fields()) {
      const int64_t skin = Value(id).toInt(), until = look["until"].toInt();
      if (row("city_skin", skin)["type"].toInt() != kind.type) continue;
      owned.push(Value::table({{"id", skin},
                               {"status", int(wornSkin(lord, kind.worn) == skin)},
                               {"duration", until == forever ? forever : leftUntil(until) / 1000},
                               {"strengthen", look["strengthen"]}}));
    }
    content.set(kind.list, owned);
  }
  lord.tell(type, content);
}

class Looks final : public Feature {
 public:
  explicit Looks(Lord& owner) : Feature(owner) {
    if (lord.isOld()) {
      for (const int64_t skin : {1, 11, 12, 21, 31}) addLook(lord, skin, forever);
      addLook(lord, 2, 3 * 86400);
    }
    if (!lord.info().has("showTotem")) lord.info().set("showTotem", true);
    on(MsgType::MSG_ADORNMENT_LIST, [this](const Value&) { tellLooks(lord, MsgType::MSG_ADORNMENT_LIST); });
    on(MsgType::MSG_ADORNMENT_EQUIPT, [this](const Value& c) { putOn(c["id"].toInt()); });
    on(MsgType::MSG_SKIN_LEVEL_STAR, [this](const Value& c) { raise(c["id"].toInt()); });
    on(MsgType::MSG_SHOW_TOTEM, [this](const Value& c) {
      lord.info().set("showTotem", c["show"]);
      lord.tell(MsgType::MSG_SHOW_TOTEM, {{"showTotem", c["show"]}});
    });
  }

  /// All that are his, also those that he doesn't wear.
  void grant(Bonuses& grant) const override {
    for (const auto& [skin, look] : looksOf(lord).fields())
      if (isHis(look)) grant.addAll(row("skin_strengthen", look["strengthen"].toInt())["property"]);
  }

 private:
  void putOn(int64_t skin) {
    const Value& look = looksOf(lord)[std::to_string(skin)];
    if (skin && (!look || !isHis(look))) return lord.refuse("CANT_EQUIP");
    const int64_t type = skin ? row("city_skin", skin)["type"].toInt() : 1;
    Value content = Value::table();
    for (const auto& kind : kinds) {
      if (kind.type == type) lord.info().set(kind.worn, look["strengthen"].toInt());
      content.set(kind.field, lord.info()[kind.worn].toInt());
    }
    lord.tell(MsgType::MSG_ADORNMENT_EQUIPT, content);
    tellLooks(lord, MsgType::MSG_ADORNMENT_UPDATE);
  }

  void raise(int64_t skin) {
    Value look = looksOf(lord)[std::to_string(skin)];
    const int64_t now = look["strengthen"].toInt();
    const Value& next = row("skin_strengthen", row("skin_strengthen", now)["nextlv"].toInt());
    if (!next || look["until"].toInt() != forever) return lord.refuse("LEVEL_NOT_ENOUGH");
    if (!lord.pay(contentsOf(next["needItem"].toText()))) return;
    look.set("strengthen", next["id"]);
    for (const auto& kind : kinds)
      if (lord.info()[kind.worn].toInt() == now) lord.info().set(kind.worn, next["id"]);
    lord.recount();
    tellLooks(lord, MsgType::MSG_ADORNMENT_UPDATE);
    lord.tell(MsgType::MSG_SKIN_LEVEL_STAR, {{"id", skin}});
  }
};

const Registered<Looks> looks;

}  // namespace

void giveLook(Lord& lord, int64_t skin, int64_t seconds) {
  addLook(lord, skin, seconds);
  lord.recount();
  tellLooks(lord, MsgType::MSG_ADORNMENT_UPDATE);
}
