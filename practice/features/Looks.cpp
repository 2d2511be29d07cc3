// What a lord's city and armies may wear.
#include "practice/features/Looks.h"

#include "practice/Feature.h"
#include "practice/features/Map.h"
#include "practice/tables.h"

namespace {

/// The `type` of city_skin rows, with the list that tells them, what he wears of them and the field for that.
constexpr struct {
  int64_t type;
  std::string_view list;
  // Points to the member of his role, so that loops can read or set each kind by
  // `lord.*kind.worn`. It holds the id of a skin_strengthen row, not the skin; 0: nothing is worn.
  int64_t Role::*worn;
  std::string_view field;
} kinds[] = {{1, "list", &Role::adornment, "id"},
             {2, "totem", &Role::totem, "totem"},
             {3, "armyAdornment", &Role::armyAdornment, "armyAdornment"},
             {4, "armySkin", &Role::armySkin, "armySkin"}};

// The row in which a new look starts; 0 if the table has none for that skin.
int64_t firstLevel(int64_t skin) {
  for (const Value& row : rows("skin_strengthen").items())
    if (row["typeid"].toInt() == skin && row["lv"].toInt() == 1) return row["id"].toInt();
  return 0;
}

bool isWorn(const Lord& lord, const Look& look) {
  return std::ranges::any_of(kinds, [&](const auto& kind) { return lord.*kind.worn == look.strengthen; });
}

void tellLooks(const Lord& lord, MsgType type) {
  Value content = Value::table({{"showTotem", lord.showTotem}, {"curr", lord.adornment}});
  for (const auto& kind : kinds) {
    Value owned = Value::list();
    for (const auto& [skin, look] : lord.looks)
      if (row("city_skin", skin)["type"].toInt() == kind.type)
        owned.push(Value::table(
            {{"id", skin},
             {"status", int(isWorn(lord, look))},
             {"duration", look.until == Look::forever ? Look::forever : inSeconds(leftUntil(look.until))},
             {"strengthen", look.strengthen}}));
    content.set(kind.list, owned);
  }
  lord.tell(type, content);
}

/// Its time is over, unless he has got more of it.
void takeOff(Lord& lord, int64_t skin) {
  // Earlier timers stay when a look is prolonged. Given 3 days and, a day later, 3 more, it lasts
  // until day 6: the timer of day 3 finds it still his and leaves it alone.
  const Look& look = lord.looks[skin];
  if (look.isHis()) return;
  for (const auto& kind : kinds) {
    if (lord.*kind.worn != look.strengthen) continue;
    lord.*kind.worn = 0;
    lord.tell(MsgType::MSG_ADORNMENT_EQUIPT, {{std::string(kind.field), 0}});
  }
  // Needed even if he didn't wear it, since grant() counts all looks that are his.
  lord.recount();
  tellLooks(lord, MsgType::MSG_ADORNMENT_UPDATE);
  showAnew(lord);
}

void awaitEnd(Lord& lord, int64_t skin) {
  const int64_t until = lord.looks[skin].until;
  if (until != Look::forever)
    lord.schedule(
        {.time = leftUntil(until), .done = [&lord, skin](const Lord::Job&) { takeOff(lord, skin); }});
}

void addLook(Lord& lord, int64_t skin, int64_t seconds) {
  // One that he already has keeps its level and its time; a new one starts with a time that is
  // over right now, to which the seconds are then added.
  Look& look = lord.looks.try_emplace(skin, firstLevel(skin), serverNow()).first->second;
  // What is his for good is never shortened by a gift for a limited time.
  if (look.until == Look::forever) return;
  // Time that is left is added to: one hour left and 86400 seconds more make 25 hours. If it has
  // run out, counting starts from now, not from the old end.
  look.until = seconds == Look::forever ? Look::forever : std::max(look.until, serverNow()) + seconds * 1000;
  awaitEnd(lord, skin);
}

class Looks final : public Feature {
 public:
  explicit Looks(Lord& owner) : Feature(owner) {
    if (lord.isOld()) {
      // Through addLook() rather than giveLook(), so nothing is recounted or told while the lord
      // is still being set up.
      for (const int64_t skin : {1, 11, 12, 21, 31}) addLook(lord, skin, Look::forever);
      addLook(lord, 2, 3 * 86400);
    }
    using enum MsgType;
    on(MSG_ADORNMENT_LIST, [this](const Value&) { tellLooks(lord, MSG_ADORNMENT_LIST); });
    on(MSG_ADORNMENT_EQUIPT, [this](const Value& c) { putOn(c["id"].toInt()); });
    on(MSG_SKIN_LEVEL_STAR, [this](const Value& c) { raise(c["id"].toInt()); });
    on(MSG_SHOW_TOTEM, [this](const Value& c) {
      lord.showTotem = c["show"].toBool();
      lord.tell(MSG_SHOW_TOTEM, {{"showTotem", c["show"]}});
      showAnew(lord);
    });
  }

  /// All that are his, also those that he doesn't wear.
  void grant(Bonuses& grant) const override {
    for (const auto& [skin, look] : lord.looks)
      if (look.isHis()) grant.addAll(row("skin_strengthen", look.strengthen)["property"]);
  }

  /// The looks themselves lie with his role.
  void keep(Memory& memory) override {
    // Timers are started anew from the end times after reading. His role, which holds the looks,
    // must therefore have been read before this.
    if (memory.reads)
      for (const auto& [skin, look] : lord.looks) awaitEnd(lord, skin);
  }

 private:
  /// 0: his city wears nothing.
  void putOn(int64_t skin) {
    // With skin 0 this finds nothing, so `look` may be used only where `skin` isn't 0, as the
    // checks below do.
    const auto look = lord.looks.find(skin);
    if (skin && look == lord.looks.end()) return lord.refuse("ADORNMENT_NOT_FOUND");
    if (skin && !look->second.isHis()) return lord.refuse("ADORNMENT_TIME_OUT");
    // Only the city's look can be taken off by 0. The other kinds are changed by choosing another
    // look of that kind.
    const int64_t type = skin ? row("city_skin", skin)["type"].toInt() : 1;
    Value content = Value::table();
    for (const auto& kind : kinds) {
      if (kind.type == type) lord.*kind.worn = skin ? look->second.strengthen : 0;
      // The client gets what he wears of all kinds, though only one has changed. No recount is
      // needed: grant() doesn't ask what is worn.
      content.set(kind.field, lord.*kind.worn);
    }
    lord.tell(MsgType::MSG_ADORNMENT_EQUIPT, content);
    tellLooks(lord, MsgType::MSG_ADORNMENT_UPDATE);
    showAnew(lord);
  }

  void raise(int64_t skin) {
    const auto look = lord.looks.find(skin);
    if (look == lord.looks.end() || look->second.until != Look::forever)
      return lord.refuse("ADORNMENT_NOT_EVERLASTING");
    // A reference into the look, so that assigning to it below raises the look itself.
    int64_t& level = look->second.strengthen;
    // The present row names its successor, and the successor's row names the price. Without one,
    // this is the highest level.
    const Value& next = row("skin_strengthen", row("skin_strengthen", level)["nextlv"].toInt());
    if (!next) return lord.refuse("ALREADY_MAX_LEVEL");
    if (!lord.pay(contentsOf(next["needItem"].toText()))) return;
    // What he wears is known by the id of its level, so it must move along, and before `level`
    // changes. A look going from row 7 to 8 is found by the 7 in its slot; afterwards it would
    // seem not to be worn.
    for (const auto& kind : kinds)
      if (lord.*kind.worn == level) lord.*kind.worn = next["id"].toInt();
    level = next["id"].toInt();
    lord.recount();
    tellLooks(lord, MsgType::MSG_ADORNMENT_UPDATE);
    lord.tell(MsgType::MSG_SKIN_LEVEL_STAR, {{"id", skin}});
    showAnew(lord);
  }
};

const Registered<Looks> looks;

}  // namespace

// For other features: unlike addLook() alone, it also brings his bonuses and his client up to
// date.
void giveLook(Lord& lord, int64_t skin, int64_t seconds) {
  addLook(lord, skin, seconds);
  lord.recount();
  tellLooks(lord, MsgType::MSG_ADORNMENT_UPDATE);
}
