// The cards of heroes, the pages that raise them, and the skills that they bring.
#include <algorithm>
#include <map>
#include <sstream>

#include "practice/Feature.h"
#include "practice/tables.h"

namespace {

/// "6101:4", as tables have it.
std::pair<int64_t, int64_t> pairFrom(const Value& cell) {
  std::istringstream in(cell.toText());
  int64_t id = 0, count = 0;
  char mark = 0;
  in >> id >> mark >> count;
  return {id, count};
}

class Heroes final : public Feature {
 public:
  explicit Heroes(Lord& lord) : Feature(lord) {
    if (lord.isOld())
      for (const auto& [book, status] :
           {std::pair{104, used}, {201, ready}, {305, used}, {508, used}, {710, used}, {801, ready}})
        cards_[book / 100] = {book, status};
    using enum MsgType;
    on(WORLD_FORT_HERO_IDENTIFY_LIST, [this](const Value&) { tellCards(); });
    on(WORLD_FORT_HERO_ACTIVITION, [this](const Value& c) { activate(c["heroBookId"].toInt()); });
    on(WORLD_FORT_HERO_UPGRADE_DETIAL, [this](const Value& c) {
      if (const Card* card = find(c["heroBookId"].toInt()))
        tell(WORLD_FORT_HERO_UPGRADE_DETIAL, *card, {{"diamondCost", gemsOfStep(*card)}});
    });
    on(WORLD_FORT_HERO_UPGRADE, [this](const Value& c) { raise(c); });
    on(MSG_SHENJIANG_DUIHUAN, [this](const Value& c) { tellOffers(c["id"].toInt()); });
    on(WORLD_FORT_HERO_EXCHANGE, [this](const Value& c) { exchange(c); });
    on(WORLD_FORT_HERO_SKILL_LIST, [this](const Value&) { tellSkills(); });
    on(WORLD_FORT_HERO_USE_SKILL, [this](const Value& c) { useSkill(c["id"].toInt()); });
  }

 private:
  enum Status : int64_t { ready = 1, used = 2 };
  struct Card {
    int64_t book = 0, status = ready;
    double progress = 0;
  };
  Card* find(int64_t book) {
    const auto known = cards_.find(book / 100);
    return known == cards_.end() || known->second.book != book ? nullptr : &known->second;
  }
  using Fields = std::initializer_list<std::pair<const char*, Value>>;
  void tell(MsgType type, const Card& card, Fields more) const {
    constexpr int64_t kept = 3'600'000;
    Value c = Value::table({{"heroBookId", card.book},
                            {"herobookStatus", card.status},
                            {"advancedValue", card.progress},
                            {"time", card.progress > 0 ? kept : 0}});
    for (const auto& [name, value] : more) c.set(name, value);
    lord.tell(type, c);
  }

  void tellCards() const {
    Value list = Value::list();
    for (const auto& [hero, card] : cards_)
      list.push(Value::table({{"herobookId", card.book}, {"herobookStatus", card.status}}));
    lord.tell(MsgType::WORLD_FORT_HERO_IDENTIFY_LIST, Value::table({{"list", list}}));
  }
  void activate(int64_t book) {
    Card* card = find(book);
    if (!card || card->status != ready) return lord.refuse("ITEM_NOT_ENOUGH");
    card->status = used;
    lord.tell(MsgType::WORLD_FORT_HERO_ACTIVITION,
              Value::table({{"herobookId", book}, {"herobookStatus", used}}));
  }

  // ---- raising a card
  static const Value& next(const Card& card) {
    return row("hero_book_type", row("hero_book_type", card.book)["nextbookid"].toInt());
  }
  /// What the missing pages would cost.
  int64_t gemsOfStep(const Card& card) const {
    const auto [page, count] = pairFrom(next(card)["needitem"]);
    return std::max<int64_t>(count - lord.owned(page), 0) * next(card)["itemprice"].toInt();
  }
  void raise(const Value& c) {
    Card* card = find(c["heroBookId"].toInt());
    if (!card || !next(*card)) return lord.refuse("ITEM_NOT_ENOUGH");
    const auto [page, pages] = pairFrom(next(*card)["needitem"]);
    const int64_t gems = c["autoBuy"].toInt() ? gemsOfStep(*card) : 0;
    if (!lord.pay(
            {{page, gems ? lord.owned(page) : pages}, pairFrom(next(*card)["needsource"]), {GEMS, gems}}))
      return;
    constexpr double perStep = 34;
    card->progress += perStep;
    if (card->progress < 100)
      return tell(MsgType::WORLD_FORT_HERO_UPGRADE, *card, {{"voluntarily", c["voluntarily"]}});
    lord.tell(MsgType::WORLD_FORT_HERO_UPGRADE);
    *card = {next(*card)["id"].toInt(), used};
    lord.tell(MsgType::WORLD_FORT_HERO_UPGRADE_FINISH, Value::table({{"heroBookId", card->book}}));
  }

  // ---- exchange
  static constexpr int64_t mostADay = 40, pagesForSeal = 5, seal = 6105;
  void tellOffers(int64_t item) {
    Value list = Value::list();
    for (const Value& rule : rows("hero_material").items()) {
      if (rule["soureid"].toInt() != item) continue;
      std::istringstream wanted(rule["destid"].toText());
      int64_t id = 0;
      for (char mark; wanted >> id; wanted >> mark)
        list.push(Value::table({{"tid", id},
                                {"scale", item == seal ? pagesForSeal : 1},
                                {"can", mostADay - exchanged_[id]},
                                {"max", mostADay}}));
    }
    lord.tell(MsgType::MSG_SHENJIANG_DUIHUAN, Value::table({{"list", list}}));
  }
  void exchange(const Value& c) {
    const int64_t given = row("hero_material", c["buyId"].toInt())["soureid"].toInt(),
                  wanted = c["sellId"].toInt(), number = c["number"].toInt(),
                  gained = number * (given == seal ? pagesForSeal : 1);
    if (number <= 0 || exchanged_[wanted] + gained > mostADay) return lord.refuse("ITEM_NOT_ENOUGH");
    if (!lord.pay({{given, number}})) return;
    exchanged_[wanted] += gained;
    lord.give({{wanted, gained}});
    lord.tell(MsgType::WORLD_FORT_HERO_EXCHANGE, Value::table({{"result", 1}}));
  }

  // ---- skills
  int64_t rest(int64_t skill) const {
    const auto known = rests_.find(skill);
    return known == rests_.end() ? 0 : std::max<int64_t>(known->second - serverNow(), 0);
  }
  Value skillOf(int64_t id) const {
    constexpr int64_t ofTotem = 2, stands = 3'600'000;
    Value skill = Value::table({{"id", id}, {"tm", rest(id)}});
    if (row("hero_skill", id)["type"].toInt() == ofTotem) skill.set("aTime", rest(id) ? stands : 0);
    return skill;
  }
  /// Those that the cards in use have learnt, and some that anybody has.
  void tellSkills() const {
    Value own = Value::list(), totems = Value::list(), world = Value::list();
    for (const auto& [hero, card] : cards_)
      if (card.status == used) {
        std::istringstream skills(row("hero_book_type", card.book)["showskill"].toText());
        int64_t id = 0;
        if (skills >> id) own.push(skillOf(id));
      }
    for (const int64_t id : {201, 202}) totems.push(skillOf(id));
    for (const int64_t id : {301, 302}) world.push(skillOf(id));
    lord.tell(MsgType::WORLD_FORT_HERO_SKILL_LIST,
              Value::table({{"list", own}, {"totem", totems}, {"worldSkill", world}}));
  }
  void useSkill(int64_t id) {
    const Value& skill = row("hero_skill", id);
    if (!skill || rest(id)) return lord.refuse("ITEM_NOT_ENOUGH");
    rests_[id] = serverNow() + skill["coldtime"].toInt() * 1000;
    constexpr int64_t treasure = 302;
    if (id == treasure)
      lord.tell(MsgType::WORLD_POINT, Value::table({{"x", lord.info()["x"].toInt(612) + 2},
                                                    {"y", lord.info()["y"].toInt(488) + 1},
                                                    {"eventId", 5},
                                                    {"etime", 9'000'000},
                                                    {"fromSkill", 1}}));
    lord.tell(MsgType::HERO_SKILL_NOTICE, Value::table({{"skillId", id}, {"success", true}}));
    lord.tell(MsgType::WORLD_FORT_HERO_USE_SKILL, skillOf(id));
  }

  std::map<int64_t, Card> cards_;  // by hero
  std::map<int64_t, int64_t> rests_, exchanged_;
};

const Registered<Heroes> registered;

}  // namespace
