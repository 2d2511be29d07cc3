// The cards of heroes, the pages that raise them, and the skills that they bring.
#include <algorithm>
#include <map>
#include <sstream>

#include "practice/Feature.h"
#include "practice/Land.h"
#include "practice/features/FortHeroes.h"
#include "practice/features/StrangeLand.h"
#include "practice/tables.h"

namespace {

/// "6101:4", as tables have it.
std::pair<int64_t, int64_t> pairFrom(const Value& cell) {
  // Empty text yields {0, 0}, and "6101" without a count yields {6101, 0}: once one read has
  // failed, the later ones leave their zeros alone.
  std::istringstream in(cell.toText());
  int64_t id = 0, count = 0;
  char mark = 0;
  in >> id >> mark >> count;
  return {id, count};
}

// Keeps one card for each hero and turns it into bonuses and skills. A card begins as ready,
// activate puts it to use, and raise replaces it by the next book of the same hero. Only cards in
// use count in grant, in tellSkills and in masters, so a change of status or book is followed by
// lord.recount. Skills live in two clocks: rests_ says until when one may not be used again,
// atWork_ until when its bonuses last. Both hold moments of server time, and entries that have run
// out stay in the maps, so readers compare them with the present.
class Heroes final : public Feature {
 public:
  // The key of cards_ is the book divided by 100, so 104 belongs to hero 1 and 508 to hero 5.
  explicit Heroes(Lord& owner) : Feature(owner) {
    if (lord.isOld())
      for (const auto& [book, status] :
           {std::pair{104, used}, {201, ready}, {305, used}, {508, used}, {710, used}, {801, ready}})
        cards_[book / 100] = {book, status};
    using enum MsgType;
    on(WORLD_FORT_HERO_IDENTIFY_LIST, &Heroes::tellCards);
    on(WORLD_FORT_HERO_ACTIVITION, [this](const Value& c) { activate(c["heroBookId"].toInt()); });
    on(WORLD_FORT_HERO_UPGRADE_DETIAL, [this](const Value& c) {
      const Card* card = find(c["heroBookId"].toInt());
      card ? tell(WORLD_FORT_HERO_UPGRADE_DETIAL, *card, {{"diamondCost", gemsOfStep(*card)}})
           : lord.refuse("HERO_NOT_FOUND");
    });
    on(WORLD_FORT_HERO_UPGRADE, &Heroes::raise);
    on(MSG_SHENJIANG_DUIHUAN, [this](const Value& c) { tellOffers(c["id"].toInt()); });
    on(WORLD_FORT_HERO_EXCHANGE, &Heroes::exchange);
    on(WORLD_FORT_HERO_SKILL_LIST, &Heroes::tellSkills);
    on(WORLD_FORT_HERO_USE_SKILL, [this](const Value& c) { useSkill(c["id"].toInt()); });
  }
  // The limit of the exchange is for one day, so the counts of all items go at once.
  void newDay() override { exchanged_.clear(); }
  void signIn() override {
    // The flag is worked out anew from the cards, since keep does not store it here. activate
    // reads it to tell the client only once that skills are open.
    lord.hss = std::ranges::any_of(cards_, [](const auto& one) { return one.second.status == used; });
    tellAtWork();
  }
  /// The cards in use, what their heroes master, and the skills that are at work.
  void grant(Bonuses& grant) const override {
    for (const auto& [hero, card] : cards_) {
      // A card that is merely ready brings neither points nor skills.
      if (card.status != used) continue;
      // The tables hold points while the bonus is a share: 30,000 of attack and 20,000 of damage
      // make 50,000 / 100,000 = 0.5, half as much again.
      constexpr double twice = 100'000;  // points that make soldiers strike twice as hard
      const Value& book = row("hero_book_type", card.book);
      grant.add("fightPower", book["fight"].toNumber());
      grant.add("SoldierAtk", (book["atkplus"].toNumber() + book["dmgplus"].toNumber()) / twice);
      grant.add("SoldierDef", book["defplus"].toNumber() / twice);
      for (const int64_t id : skillsOf(card))
        if (row("hero_skill", id)["skilltype"].toInt() == always)
          grant.addAll(row("hero_skill", id)["property"]);
    }
    // Skills that have run out are still in the map and must be passed over here. The recount that
    // useSkill schedules is what takes their bonuses away.
    for (const auto& [id, until] : atWork_)
      if (until > serverNow()) grant.addAll(row("hero_skill", id)["property"], true);
  }

 private:
  enum Status : int64_t { ready = 1, used = 2 };
  enum SkillType : int64_t { always = 2 };
  struct Card {
    int64_t book = 0, status = ready;
    // Read it through progress(), which gives 0 once the time is over; the stored number itself is
    // not cleared then.
    double steps = 0;   // in percent of the next level
    int64_t until = 0;  // they are lost then, unless another one follows
    double progress() const { return leftUntil(until) ? steps : 0; }
    void keep(Memory& memory) { memory("book", book)("status", status)("progress", steps)("until", until); }
  };
  // Finds a card only by the book it holds now. If hero 1 has moved on from 104 to 105, a request
  // for 104 gets null, and the callers refuse it. The pointer leads into cards_, so changes
  // through it last.
  Card* find(int64_t book) {
    const auto known = cards_.find(book / 100);
    return known == cards_.end() || known->second.book != book ? nullptr : &known->second;
  }
  using Fields = std::initializer_list<std::pair<const char*, Value>>;
  void tell(MsgType type, const Card& card, Fields more) const {
    Value c = Value::table({{"heroBookId", card.book},
                            {"herobookStatus", card.status},
                            {"advancedValue", card.progress()},
                            {"time", leftUntil(card.until)}});
    // These are set last, so a field of the same name would replace one from above.
    for (const auto& [name, value] : more) c.set(name, value);
    lord.tell(type, c);
  }

  /// A hero whom he has come to know well enough offers his service.
  void findCards() {
    for (const Value& book : rows("hero_book").items()) {
      const int64_t hero = book["needherotypeid"].toInt();
      // The friendship is looked at first, so the rank is asked only for heroes he has befriended.
      // The card is then stored under needherotypeid, which must equal the book divided by 100, or
      // find would miss it. A hero who has a card already keeps it, however far it has been
      // raised.
      if (lord.friendship[hero] > 0 && rankWith(lord, hero) >= book["needherolevel"].toInt())
        cards_.try_emplace(hero, book["herobookid"].toInt());
    }
  }
  void tellCards() {
    // New cards are looked for only here, so a hero who has become friend enough gets his card
    // when the list is next asked for.
    findCards();
    Value list = Value::list();
    for (const auto& [hero, card] : cards_)
      list.push(Value::table({{"herobookId", card.book}, {"herobookStatus", card.status}}));
    lord.tell(MsgType::WORLD_FORT_HERO_IDENTIFY_LIST, {{"list", list}});
  }
  void activate(int64_t book) {
    Card* card = find(book);
    // A card in use is refused as well, so a repeated request changes nothing.
    if (!card || card->status != ready) return lord.refuse("HERO_NOT_FOUND");
    card->status = used;
    lord.recount(true);
    lord.tell(MsgType::WORLD_FORT_HERO_ACTIVITION, {{"herobookId", book}, {"herobookStatus", used}});
    // The exchange sets the flag and returns what it was, so the message goes out for the first
    // card in use and for none after it.
    if (!std::exchange(lord.hss, true)) lord.tell(MsgType::WORLD_FORT_HERO_OPEN_SKILL, {{"hss", 1}});
  }

  // ---- raising a card
  static const Value& next(const Card& card) {
    // At the highest book there is no next row, and raise takes the empty value for the end of the
    // line.
    return row("hero_book_type", row("hero_book_type", card.book)["nextbookid"].toInt());
  }
  /// What the missing pages would cost.
  int64_t gemsOfStep(const Card& card) const {
    const auto [page, count] = pairFrom(next(card)["needitem"]);
    // With 30 pages needed, 12 in the bag and a price of 5, this is 18 * 5 = 90 gems. With 40 in
    // the bag the difference is negative and is held at 0.
    return std::max<int64_t>(count - lord.owned(page), 0) * next(card)["itemprice"].toInt();
  }
  // Pays for one step, and after enough steps within the hour swaps the card for the next book.
  // Each step costs the full pages and source again, whether or not it completes the level.
  void raise(const Value& c) {
    Card* card = find(c["heroBookId"].toInt());
    if (!card || !next(*card)) return lord.refuse(card ? "ALREADY_MAX_LEVEL" : "HERO_NOT_FOUND");
    const auto [page, pages] = pairFrom(next(*card)["needitem"]);
    // Without autoBuy no gems are offered, and the payment fails when pages are missing.
    const int64_t gems = c["autoBuy"].toInt() ? gemsOfStep(*card) : 0;
    // When gems fill the gap, all the pages he has go too: 12 pages and 90 gems in the example of
    // gemsOfStep. Otherwise the full number of pages is asked for.
    if (!lord.pay(
            {{page, gems ? lord.owned(page) : pages}, pairFrom(next(*card)["needsource"]), {GEMS, gems}}))
      return;
    constexpr double perStep = 34;
    // Three steps make a level: 34, 68, then 102. The count starts from progress(), so a step
    // after the hour is over begins again at 34, while one in time starts a new hour for all of
    // them.
    card->steps = card->progress() + perStep;
    card->until = serverNow() + hour;
    if (card->steps < 100)
      return tell(MsgType::WORLD_FORT_HERO_UPGRADE, *card, {{"voluntarily", c["voluntarily"]}});
    // The level is full. The new card starts without steps, so the 2 percent above 100 are not
    // carried over.
    lord.tell(MsgType::WORLD_FORT_HERO_UPGRADE);
    *card = {next(*card)["id"].toInt(), used};
    lord.recount(true);
    lord.tell(MsgType::WORLD_FORT_HERO_UPGRADE_FINISH, {{"heroBookId", card->book}});
  }

  // ---- exchange
  static constexpr int64_t mostADay = 40, pagesForSeal = 5, seal = 6105;
  void tellOffers(int64_t item) {
    Value list = Value::list();
    for (const Value& rule : rows("hero_material").items()) {
      // One item may be in several rules, so the search goes on after a match.
      if (rule["soureid"].toInt() != item) continue;
      std::istringstream wanted(rule["destid"].toText());
      int64_t id = 0;
      // Reads number, mark, number: the mark between two is swallowed after each round, and the
      // loop ends when no number follows.
      for (char mark; wanted >> id; wanted >> mark)
        list.push(Value::table({{"tid", id},
                                {"scale", item == seal ? pagesForSeal : 1},
                                {"can", mostADay - exchanged_[id]},
                                {"max", mostADay}}));
    }
    lord.tell(MsgType::MSG_SHENJIANG_DUIHUAN, {{"list", list}});
  }
  void exchange(const Value& c) {
    const Value& rule = row("hero_material", c["buyId"].toInt());
    // The names are seen from the other side: buyId picks the rule, whose source he gives away,
    // and sellId is the item he receives.
    const int64_t given = rule["soureid"].toInt(), wanted = c["sellId"].toInt(), number = c["number"].toInt(),
                  gained = number * (given == seal ? pagesForSeal : 1);
    const std::vector<int64_t> offered = numbersOf(rule["destid"]);
    if (number <= 0 || !std::ranges::count(offered, wanted)) return lord.refuse("ITEM_NOT_MATCH");
    // The limit counts what he receives, not what he gives. Eight seals bring 40 pages and use up
    // the day for that item; after seven, with 35 pages, another two would make 45 and are
    // refused.
    if (exchanged_[wanted] + gained > mostADay) return lord.refuse("EXCHANGE_MAX");
    if (!lord.pay({{given, number}})) return;
    exchanged_[wanted] += gained;
    lord.give({{wanted, gained}});
    lord.tell(MsgType::WORLD_FORT_HERO_EXCHANGE, {{"result", 1}});
  }

  // ---- skills
  static constexpr int64_t totemSkills[] = {201, 202};
  int64_t rest(int64_t skill) const {
    // A skill that was never used has no entry and is rested, like one whose time is over.
    const auto known = rests_.find(skill);
    return known == rests_.end() ? 0 : leftUntil(known->second);
  }
  /// "71/1,75/0": those of a card, and whether it has learnt them.
  static std::vector<int64_t> skillsOf(const Card& card) {
    std::vector<int64_t> learnt;
    // From "71/1,75/0" this takes 71 and leaves out 75. Empty text gives an empty list.
    std::istringstream skills(row("hero_book_type", card.book)["showskill"].toText());
    int64_t id = 0, isLearnt = 0;
    for (char mark; skills >> id >> mark >> isLearnt; skills >> mark)
      if (isLearnt) learnt.push_back(id);
    return learnt;
  }
  Value skillOf(int64_t id) const {
    constexpr int64_t ofTotem = 2;
    Value skill = Value::table({{"id", id}, {"tm", rest(id)}});
    const auto stands = atWork_.find(id);
    // Only skills of this type tell how long they are still at work; for the others the field is
    // absent.
    if (row("hero_skill", id)["type"].toInt() == ofTotem)
      skill.set("aTime", stands == atWork_.end() ? 0 : leftUntil(stands->second));
    return skill;
  }
  /// Those that the cards in use have learnt, and some that anybody has.
  void tellSkills() const {
    // Skills that are always at work are left out of his own list, because grant counts them
    // without being asked and useSkill refuses them.
    Value own = Value::list(), totems = Value::list(), world = Value::list();
    for (const auto& [hero, card] : cards_)
      if (card.status == used)
        for (const int64_t id : skillsOf(card))
          if (row("hero_skill", id)["skilltype"].toInt() != always) own.push(skillOf(id));
    for (const int64_t id : totemSkills) totems.push(skillOf(id));
    for (const int64_t id : {lightning, treasure}) world.push(skillOf(id));
    lord.tell(MsgType::WORLD_FORT_HERO_SKILL_LIST, {{"list", own}, {"totem", totems}, {"worldSkill", world}});
  }
  bool masters(int64_t skill) const {
    return std::ranges::count(totemSkills, skill) || skill == lightning || skill == treasure ||
           std::ranges::any_of(cards_, [&](const auto& one) {
             // The vector needs a name, as count walks it from begin to end and both must come
             // from the same one.
             const std::vector<int64_t> learnt = skillsOf(one.second);
             return one.second.status == used && std::ranges::count(learnt, skill);
           });
  }
  void useSkill(int64_t id) {
    const Value& skill = row("hero_skill", id);
    if (!masters(id) || skill["skilltype"].toInt() == always) return lord.refuse("NOT_LEARN_SKILL");
    if (rest(id)) return lord.refuse("SKILL_COLDING");
    const bool isOfWorld = id == lightning || id == treasure;  // it looks for a place near his city
    if (isOfWorld && isAbroad(lord)) return lord.refuse("CANT_USE_SKILL_BY_CROSS");
    // Skills other than these two have nothing to search for and always succeed.
    const bool isDone = id == lightning ? strike() : id == treasure ? findTreasure() : true;
    // A search that finds no place leaves the skill rested, so he may try again at once. The table
    // counts in seconds, the clock in milliseconds.
    if (isDone) rests_[id] = serverNow() + skill["coldtime"].toInt() * 1000;
    if (!skill["property"].text().empty()) {
      constexpr int64_t lasts = hour;
      atWork_[id] = serverNow() + lasts;
      // The bonuses are worked out again when the hour is over; without this they would stay in
      // force until something else caused a recount.
      lord.schedule({.time = lasts, .done = [this](const Lord::Job&) { lord.recount(); }});
      lord.recount();
      tellAtWork();
    }
    lord.tell(MsgType::HERO_SKILL_NOTICE, {{"skillId", id}, {"success", isDone}});
    lord.tell(MsgType::WORLD_FORT_HERO_USE_SKILL, skillOf(id));
  }

  /// His city on the map shows them.
  void tellAtWork() const {
    Value list = Value::list();
    for (const auto& [id, until] : atWork_)
      if (const int64_t left = leftUntil(until)) list.push(Value::table({{"id", id}, {"tm", left}}));
    lord.tell(MsgType::WORLD_FORT_HERO_BUFF, {{"list", list}});
  }

  // ---- skills of the world
  enum WorldSkill : int64_t { lightning = 301, treasure = 302 };

  /// The first place around his city that is like that, from the inside out.
  template <class F>
  std::optional<Tile> findAround(F&& isMeant) const {
    // at throws for a lord who has no city on this land, so a search needs one.
    const Tile city = land_.cities.at(lord.uid).tile;
    constexpr int64_t farthest = 12;
    // Each ring is the edge of a square. On its left and right columns y goes one by one,
    // elsewhere it jumps from -ring to ring, so no inner tile is tried again. Ring 2 has 2 * 5 + 3
    // * 2 = 16 tiles.
    for (int64_t ring = 2; ring <= farthest; ++ring)
      for (int64_t x = -ring; x <= ring; ++x)
        for (int64_t y = -ring; y <= ring; y += std::abs(x) == ring ? 1 : 2 * ring)
          if (const Tile tile{city.x + x, city.y + y}; isMeant(tile)) return tile;
    return {};
  }
  void show(Tile tile) const {
    lord.tell(MsgType::WORLD_POINT, with(land_.told(tile, lord), {{"fromSkill", 1}}));
  }
  /// The monster loses a third of its health.
  bool strike() {
    const auto tile = findAround([this](Tile at) { return land_.guestAt(at).monster > 0; });
    if (!tile) return false;
    // This is a copy, which put writes back to the land.
    Guest monster = land_.guestAt(*tile);
    // Whole numbers round the loss down: 100 becomes 67, and 2 stays 2, so the stroke alone never
    // finishes a monster.
    monster.left -= monster.left / 3;
    land_.put(*tile, monster);
    show(*tile);
    return true;
  }
  bool findTreasure() {
    constexpr int64_t kind = 5, stays = 9'000'000;
    const auto tile = findAround([this](Tile at) { return land_.isFree(at); });
    if (!tile) return false;
    // The amount is that of the first reward in the row, which must therefore have one. The find
    // stays for 9,000,000 milliseconds, two and a half hours.
    land_.put(*tile, {.find = kind,
                      .left = contentsOf(row("map_rand_event_data", kind)["reward"])[0].second,
                      .until = serverNow() + stays});
    show(*tile);
    return true;
  }

  void keep(Memory& memory) override {
    memory("cards", cards_)("rests", rests_)("atWork", atWork_)("exchanged", exchanged_);
  }
  // Taken from lord, which the base class has set before the members of this one are made.
  Land& land_ = lord.world.part<Land>();
  std::map<int64_t, Card> cards_;                          // by hero
  std::map<int64_t, int64_t> rests_, atWork_, exchanged_;  // the first two: skills, until when
};

const Registered<Heroes> heroes;

}  // namespace
