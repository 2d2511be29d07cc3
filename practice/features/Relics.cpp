// Relic books: dug up, made, raised, worn and studied.
#include <algorithm>
#include <array>
#include <set>
#include <sstream>

#include "practice/Feature.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

constexpr int64_t inBag = 1, worn = 2, heroCard = 10;

int64_t useTypeOf(const Value& book) { return row("etc", book["defId"].toInt())["useType"].toInt(); }

class Relics final : public Feature {
 public:
  explicit Relics(Lord& owner) : Feature(owner) {
    const Value known = lord.takeFromAccount(MsgType::ROLE_BOOK_ITEM);
    for (const Value& book : known["list"].items()) {
      books_[book["uid"].toInt()] = book;
      made_.insert(book["defId"].toInt());
    }
    for (const auto& [uid, book] : books_)
      if (const int64_t position = book["equipLoc"].toInt()) plans_[1][size_t(position - 1)] = uid;
    if (books_.empty())  // enough for the first card
      for (const int64_t find : {431, 434, 437}) books_[find] = stack(find, find, 6);
    if (lord.isOld()) lastMenu_ = 5;
    for (const Value& tech : rows("book_tech_menu").items()) stateOf(tech["id"].toInt());

    using enum MsgType;
    on(BOOK_INIT, [this](const Value& c) { tellMenu(c["id"].toInt()); });
    on(BOOK_COMPOUND, [this](const Value& c) { make(c["id"].toInt(), c["num"].toInt()); });
    on(BOOK_COMPOUND_LEVEL, [this](const Value& c) { raise(c["uid"].toInt()); });
    on(ROLE_BOOK_ITEM_ADD, [this](const Value& c) { dig(c); });
    on(MSG_BOOK_TECH_MENU, [this](const Value&) { tellTechs(); });
    on(MSG_BOOK_TECH_UP_LEVL, [this](const Value& c) { study(c["techId"].toInt(), c["blist"]); });

    on(BOOK_EQUIP, [this](const Value& c) { wear(c["uid"].toInt(), c["index"].toInt()); });
    on(BOOK_UN_EQUIP, [this](const Value& c) {
      const int64_t uid = c["uid"].toInt();
      isHero(uid) ? choose(active_, 0, uid) : place(uid, inBag);
    });
    on(MSG_STATISTICS, [this](const Value&) {
      const auto done = [this](Deed::Kind kind) { return lord.done(kind); };
      lord.tell(MSG_STATISTICS, {{"heroPlan", active_},
                                 {"heros", heroesOf(active_)},
                                 {"winNum", done(Deed::won).times},
                                 {"loseNum", done(Deed::lost).times},
                                 {"cityNum", done(Deed::wonAttack).times},
                                 {"killNum", done(Deed::killed).count},
                                 {"dieNum", done(Deed::bled).count},
                                 {"treatNum", done(Deed::healed).count},
                                 {"plunderNum", done(Deed::plundered).count},
                                 {"spyNum", done(Deed::scouted).times}});
    });
    on(MSG_ARCH_HERO_EQUIP_PLAN, [this](const Value& c) {
      lord.tell(MSG_ARCH_HERO_EQUIP_PLAN, {{"data", heroesOf(c["plan"].toInt())}});
    });
    on(MSG_CHANGE_ARCH_HERO_EQUIP_PLAN, [this](const Value& c) {
      const int64_t plan = c["plan"].toInt(), position = c["index"].toInt(), hero = c["uid"].toInt();
      if (!plans_.contains(plan) || position < 1 || position > 5 || (hero && !isHero(hero)))
        return lord.refuse("ITEM_NOT_FOUND");
      choose(plan, position, hero);
      lord.tell(MSG_CHANGE_ARCH_HERO_EQUIP_PLAN, c);
    });
    on(MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN, [this](const Value& c) {
      if (!plans_.contains(c["plan"].toInt())) return lord.refuse("ITEM_NOT_FOUND");
      active_ = c["plan"].toInt();
      dressHeroes();
      lord.tell(MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN, c);
    });
  }

  void signIn() override {
    lord.tell(MsgType::ROLE_BOOK_ITEM, {{"list", listOf(std::views::values(books_))}});
  }
  /// What he wears, and his manuals.
  void grant(Bonuses& grant) const override {
    for (const auto& [uid, book] : books_) {
      if (book["locValue"].toInt() != worn) continue;
      std::istringstream levels(row("etc", book["defId"].toInt())["property"].toText());
      std::string property;
      for (int64_t level = 0; level <= book["level"].toInt(); ++level) std::getline(levels, property, '|');
      grant.addAll(property);
    }
    for (const auto& [menu, tech] : techs_) grant.addAll(row("book_tech", tech.first)["property"]);
  }

 private:
  // ---- what he has
  static Value stack(int64_t uid, int64_t id, int64_t count) {
    return Value::table({{"uid", uid}, {"defId", id}, {"count", count}, {"locValue", inBag}, {"level", 0}});
  }
  void change(int64_t uid, const char* field, const Value& value, const Value& cause = {}) {
    Value& book = books_[uid];
    book = book.copy();
    book.set(field, value);
    lord.tell(MsgType::ROLE_BOOK_ITEM_CHANGE, {{"processValue", cause}, {"iteminfo", book}});
  }
  void put(int64_t id, int64_t count, const Value& cause = {}) {
    for (const auto& [uid, book] : books_)
      if (book["defId"].toInt() == id && book["locValue"].toInt() == inBag)
        return change(uid, "count", book["count"].toInt() + count, cause);
    const int64_t uid = ++lastUid_;
    books_[uid] = stack(uid, id, count);
    lord.tell(MsgType::ROLE_BOOK_ITEM_ADD, {{"processValue", cause}, {"iteminfo", books_[uid]}});
  }
  int64_t owned(int64_t id) const {
    int64_t sum = 0;
    for (const auto& [uid, book] : books_)
      if (book["defId"].toInt() == id && book["locValue"].toInt() == inBag) sum += book["count"].toInt();
    return sum;
  }
  /// All of it, or nothing.
  bool take(const Amounts& price) {
    for (const auto& [id, count] : price)
      if (owned(id) < count) return lord.refuse("BOOK_NOT_ENOUGH"), false;
    for (auto [id, count] : price)
      for (const auto& [uid, book] : std::map(books_)) {
        if (book["defId"].toInt() != id || book["locValue"].toInt() != inBag || !count) continue;
        const int64_t left = std::max<int64_t>(book["count"].toInt() - count, 0);
        count -= book["count"].toInt() - left;
        if (left) {
          change(uid, "count", left);
        } else {
          books_.erase(uid);
          lord.tell(MsgType::ROLE_BOOK_ITEM_REMOVE, {{"uid", uid}});
        }
      }
    return true;
  }

  // ---- making
  /// The first of a menu, and what follows something that he has made.
  bool isOpen(int64_t id) const {
    constexpr int64_t atFirst = 4;
    const Value& book = row("book", id);
    int64_t before = 0, previous = 0, last = -1;
    for (const Value& other : rows("book").items()) {
      const int64_t order = other["order"].toInt();
      if (other["bookId"].toInt() != book["bookId"].toInt() || order >= book["order"].toInt()) continue;
      before++;
      if (order > last) last = order, previous = other["id"].toInt();
    }
    return before < atFirst || made_.contains(id) || made_.contains(previous);
  }
  void tellMenu(int64_t menu) const {
    if (menu < 1 || menu > lastMenu_) return lord.refuse("BOOK_MENU_NOT_ACTIVE");
    Value menus = Value::list(), list = Value::list();
    for (int64_t id = 1; id <= lastMenu_; id++) menus.push(id);
    for (const Value& book : rows("book").items())
      if (book["bookId"].toInt() == menu)
        list.push(Value::table({{"id", book["id"]}, {"open", int64_t(isOpen(book["id"].toInt()))}}));
    lord.tell(MsgType::BOOK_INIT, {{"menu", menus}, {"menuId", menu}, {"list", list}, {"bookTech", marks_}});
  }
  void make(int64_t id, int64_t count) {
    const Value& book = row("book", id);
    if (!book || !isOpen(id)) return lord.refuse("BOOK_NOT_ACTIVE");
    if (count < 1 || !take(contentsOf(book["recipe"].text(), count))) return;
    put(id, count);
    if (made_.insert(id).second) {
      markTechs(id);
      for (const Value& other : rows("book").items())
        if (other["bookId"] == book["bookId"] && isOpen(other["id"].toInt()))
          lord.tell(MsgType::BOOK_ADD, {{"id", other["id"]}});
      if (book["bookId"].toInt() == lastMenu_ && lastMenu_ < 5)
        lord.tell(MsgType::BOOK_MENU_ADD, {{"id", ++lastMenu_}});
    }
    lord.tell(MsgType::BOOK_COMPOUND, {{"id", id}, {"bookTech", marks_}});
    lord.did({Deed::composed, id, count});
  }
  void raise(int64_t uid) {
    const auto known = books_.find(uid);
    if (known == books_.end()) return lord.refuse("ITEM_NOT_FOUND");
    const int64_t level = known->second["level"].toInt() + 1;
    const std::string levels = ";" + row("book", known->second["defId"].toInt())["upNeed"].toText();
    const std::string mark = ";" + std::to_string(level) + "|";
    const size_t at = levels.find(mark);
    if (at == std::string::npos) return lord.refuse("BOOK_NOT_ACTIVE");
    const size_t from = at + mark.size();
    if (!take(contentsOf(levels.substr(from, levels.find(';', from) - from)))) return;
    change(uid, "level", level);
    lord.recount();
    lord.tell(MsgType::BOOK_COMPOUND_LEVEL, {{"uid", uid}});
  }

  // ---- digging
  /// The right tool finds what lies deeper, too.
  void dig(const Value& c) {
    const Value& land = row("map_event_data", c["land"].toInt());
    const Value& tool = row("etc", land["toolId"].toInt());
    const bool hasTool = std::ranges::any_of(books_, [&](const auto& entry) {
      const Value& own = row("etc", entry.second["defId"].toInt());
      return entry.second["locValue"].toInt() == worn && own["useType"] == tool["useType"] &&
             own["quality"].toInt() >= tool["quality"].toInt();
    });
    Amounts finds = contentsOf(land["kaoguItems"].text(), c["digs"].toInt());
    if (!hasTool) finds.resize(std::min<size_t>(finds.size(), 1));
    for (size_t i = 0; i < finds.size(); i++) {  // the common ones come first
      const double more = 1 + lord.property("finds") + (i ? lord.property("rareFinds") : 0);
      const double count = double(finds[i].second * int64_t(3 - std::min<size_t>(i, 2))) * more;
      finds[i].second = int64_t(count + double(serverChance()() % 100) / 100);  // parts of one by chance
    }
    lord.tell(MsgType::MSG_ARCH_INCOME_TIPS, {{"x", c["x"]}, {"y", c["y"]}, {"items", listOf(finds)}});
    for (const auto& [id, count] : finds) put(id, count, std::to_string(TROOP_STATE_DIGGING));
  }

  // ---- the manual
  /// The books that open a tech, and whether he has had them.
  Value booksOf(const Value& tech) const {
    Value list = Value::list();
    for (const auto& [id, one] : contentsOf(tech["books"].text()))
      list.push(Value::list({id, int64_t(made_.contains(id))}));
    return list;
  }
  int64_t foundOf(const Value& tech) const {
    const Value books = booksOf(tech);
    return std::ranges::count_if(books.items(), [](const Value& book) { return book[1].toBool(); });
  }
  std::pair<int64_t, int64_t>& stateOf(int64_t menu) {
    const Value& tech = row("book_tech_menu", menu);
    const bool isOpen = foundOf(tech) >= tech["unlockneednum"].toInt();
    return techs_.try_emplace(menu, menu * 100 + (lord.isOld() && isOpen ? 1 + menu % 4 : 0), 0)
        .first->second;
  }
  /// A book has opened something.
  void markTechs(int64_t book) {
    for (const Value& tech : rows("book_tech_menu").items()) {
      const Amounts books = contentsOf(tech["books"].text());
      if (std::ranges::count(books, book, &std::pair<int64_t, int64_t>::first) &&
          foundOf(tech) == tech["unlockneednum"].toInt())
        marks_.set(tech["typeid"].toText(), 1);
    }
  }
  void tellTechs() {
    Value list = Value::list();
    for (const Value& tech : rows("book_tech_menu").items()) {
      const auto& [techId, exp] = stateOf(tech["id"].toInt());
      list.push(Value::table({{"id", tech["id"]},
                              {"techId", techId},
                              {"exp", exp},
                              {"active", foundOf(tech)},
                              {"book", booksOf(tech)}}));
    }
    lord.tell(MsgType::MSG_BOOK_TECH_MENU, {{"list", list}});
    marks_ = Value::table();
  }
  void study(int64_t techId, const Value& finds) {
    auto& [known, exp] = stateOf(techId / 100);
    const int64_t needed = row("book_tech", known)["exp"].toInt();
    Amounts price;
    for (const Value& find : finds.items()) price.emplace_back(find["bid"].toInt(), find["num"].toInt());
    if (known != techId || !needed || !take(price)) return lord.refuse("BOOK_NOT_ACTIVE");
    for (const auto& [id, count] : price) exp += count;
    const bool rises = exp >= needed;
    if (rises) exp -= needed, known++;
    lord.recount();
    lord.tell(
        MsgType::MSG_BOOK_TECH_UP_LEVL,
        {{"id", techId / 100}, {"techId", known}, {"exp", exp}, {"upLevel", rises ? Value(1) : Value()}});
  }

  // ---- wearing
  static constexpr int64_t dressing = 53;  // the cause that the client knows
  void place(int64_t uid, int64_t where) {
    if (!books_.contains(uid)) return lord.refuse("ITEM_NOT_FOUND");
    change(uid, "locValue", where, dressing);
    lord.recount();
  }
  /// What was in that place goes back into the bag.
  void wear(int64_t uid, int64_t position) {
    if (!books_.contains(uid)) return lord.refuse("ITEM_NOT_FOUND");
    if (isHero(uid)) {
      if (position < 1 || position > 5) return lord.refuse("ITEM_NOT_FOUND");
      return choose(active_, position, uid);
    }
    for (const auto& [other, book] : std::map(books_))
      if (other != uid && book["locValue"].toInt() == worn && useTypeOf(book) == useTypeOf(books_[uid]))
        place(other, inBag);
    place(uid, worn);
  }

  // ---- heroes: those of the active plan are the ones that he wears
  bool isHero(int64_t uid) const {
    const auto book = books_.find(uid);
    return book != books_.end() && useTypeOf(book->second) == heroCard;
  }
  /// `position` 0: he leaves the plan; `hero` 0: whoever was there does.
  void choose(int64_t plan, int64_t position, int64_t hero) {
    auto& heroes = plans_[plan];
    std::ranges::replace(heroes, hero, 0);
    if (position) heroes[size_t(position - 1)] = hero;
    dressHeroes();
  }
  void dressHeroes() {
    const auto& heroes = plans_[active_];
    for (const auto& [uid, book] : std::map(books_)) {
      if (!isHero(uid)) continue;
      const auto place = std::ranges::find(heroes, uid);
      const int64_t position = place == heroes.end() ? 0 : place - heroes.begin() + 1;
      if (book["equipLoc"].toInt() == position) continue;
      books_[uid] = with(book.copy(), {{"equipLoc", position}});
      change(uid, "locValue", position ? worn : inBag, dressing);
    }
    lord.recount();
  }
  Value heroesOf(int64_t plan) { return listOf(plans_[plan]); }

  void keep(Memory& memory) override {
    memory("books", books_)("made", made_)("lastMenu", lastMenu_)("lastUid", lastUid_)("techs", techs_)(
        "marks", marks_)("plans", plans_)("active", active_);
  }
  std::map<int64_t, Value> books_;
  std::set<int64_t> made_;  // and what he has had from the beginning
  int64_t lastMenu_ = 2, lastUid_ = 1000;
  std::map<int64_t, std::pair<int64_t, int64_t>>
      techs_;                     // of each menu: the row that it has reached, and experience
  Value marks_ = Value::table();  // chapters of the manual with something new
  std::map<int64_t, std::array<int64_t, 5>> plans_{{1, {}}, {2, {}}, {3, {}}, {4, {}}};
  int64_t active_ = 1;
};

const Registered<Relics> relics;

}  // namespace
