// Relic books: dug up, made, raised, worn and studied.
#include "practice/features/Relics.h"

#include <algorithm>
#include <array>
#include <set>
#include <sstream>

#include "practice/Feature.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

/// Several of a kind lie together in the bag.
struct Book {
  // The numbers go to the client as `locValue` and are kept under that name too, so they can't be
  // renumbered freely.
  enum Place : int64_t { inBag = 1, worn };
  // `uid`, `kind` and `count` stay in front, in this order, because new books are made as `{uid,
  // kind, count}`.
  int64_t uid = 0, kind = 0, count = 0, level = 0;
  Place place = inBag;
  // From 1 to 5, or 0 when he stands nowhere. It repeats his position in the active plan, and
  // `dressHeroes` brings it into line whenever that changes.
  int64_t slot = 0;  // of a hero's card that is worn

  const Value& item() const { return row("etc", kind); }
  int64_t use() const { return item()["useType"].toInt(); }
  bool isHero() const { return use() == USE_HERO_CARD; }
  bool isToWear() const { return use() >= 1 && use() <= USE_HERO_CARD; }
  // Only what lies in the bag can be spent or added to. The level isn't looked at, so it belongs
  // to the heap as a whole.
  bool isSpare(int64_t wanted) const { return kind == wanted && place == inBag; }
  // `property` has one part for each level, from level 0 on, parted by '|'. Level 2 of "a|b|c"
  // reads three parts and keeps "c". A level beyond the end keeps the last part, since getline
  // leaves the string alone once the stream has ended. `count` plays no role: three copies give
  // what one gives.
  void grant(Bonuses& grant) const {
    std::istringstream levels(item()["property"].toText());
    std::string property;
    for (int64_t at = 0; at <= level; ++at) std::getline(levels, property, '|');
    grant.addAll(property);
  }
  Value told() const {
    return Value::table({{"uid", uid},
                         {"defId", kind},
                         {"count", count},
                         {"level", level},
                         {"locValue", place},
                         {"equipLoc", slot}});
  }
  /// Named as in messages, since an old player's account is read like this as well.
  void keep(Memory& memory) {
    memory("uid", uid)("defId", kind)("count", count)("level", level)("locValue", place)("equipLoc", slot);
  }
};

class Relics final : public Feature {
 public:
  explicit Relics(Lord& owner) : Feature(owner) {
    Value known = lord.takeFromAccount(MsgType::ROLE_BOOK_ITEM);
    std::vector<Book> books;
    Memory(lord.world, known, true)("list", books);
    // A book that the account holds counts as made, which opens what follows it. Heroes that are
    // worn go into plan 1, the one that is active at first; slots count from 1, the array from 0.
    for (const Book& book : books) {
      books_[book.uid] = book;
      made_.insert(book.kind);
      if (book.slot) plans_[1][size_t(book.slot - 1)] = book.uid;
    }
    // Six copies of each, with the kind as the uid. They come after the loop above, so they are
    // not entered in `made_`.
    if (books_.empty())  // enough for the first card
      for (const int64_t find : {431, 434, 437}) books_[find] = {find, find, 6};
    if (lord.isOld()) lastMenu_ = 5;
    // Gives every menu its entry in `techs_`, which `grant` walks through. It has to come after
    // `made_` is filled, because an old player's first row depends on the books found there, and
    // `stateOf` doesn't alter an entry once it exists.
    for (const Value& tech : rows("book_tech_menu").items()) stateOf(tech["id"].toInt());

    using enum MsgType;
    on(BOOK_INIT, [this](const Value& c) { tellMenu(c["id"].toInt()); });
    on(BOOK_COMPOUND, [this](const Value& c) { make(c["id"].toInt(), c["num"].toInt()); });
    on(BOOK_COMPOUND_LEVEL, &Relics::raise);
    on(MSG_BOOK_TECH_MENU, &Relics::tellTechs);
    on(MSG_BOOK_TECH_UP_LEVL, &Relics::study);

    on(BOOK_EQUIP, &Relics::wear);
    on(BOOK_UN_EQUIP, &Relics::takeOff);
    on(MSG_STATISTICS, &Relics::tellStatistics);
    on(MSG_ARCH_HERO_EQUIP_PLAN, &Relics::tellPlan);
    on(MSG_CHANGE_ARCH_HERO_EQUIP_PLAN, &Relics::changePlan);
    on(MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN, &Relics::choosePlan);
  }

  // The books go first, then the menu that he last looked at, together with the marks of the
  // manual.
  void signIn() override {
    Value list = Value::list();
    for (const auto& [uid, book] : books_) list.push(book.told());
    lord.tell(MsgType::ROLE_BOOK_ITEM, {{"list", list}});
    tellMenu(menu_);
  }
  /// What he wears, and his manuals.
  void grant(Bonuses& grant) const override {
    // Heroes count here only while the active plan has them worn; for one who goes along unworn
    // there is `grantHero`.
    for (const auto& [uid, book] : books_)
      if (book.place == Book::worn) book.grant(grant);
    for (const auto& [menu, tech] : techs_) grant.addAll(row("book_tech", tech.first)["property"]);
  }

  Value told(int64_t uid) {
    const Book* book = find(uid);
    return book ? book->told() : Value();
  }
  void add(int64_t kind, int64_t count) { put(kind, count); }
  // A uid that he hasn't got, or one that is no hero's card, adds nothing.
  void grantHero(int64_t uid, Bonuses& grant) {
    if (const Book* book = find(uid); book && book->isHero()) book->grant(grant);
  }
  /// The right tool finds what lies deeper, too.
  void dig(const Value& ground, int64_t digs, Tile site) {
    // The tool has to be worn, be of the same use and have at least the quality asked for; a
    // better one will do as well.
    const Value& tool = row("etc", ground["toolId"].toInt());
    const bool hasTool = std::ranges::any_of(books_, [&](const auto& entry) {
      const Book& own = entry.second;
      return own.place == Book::worn && own.use() == tool["useType"].toInt() &&
             own.item()["quality"].toInt() >= tool["quality"].toInt();
    });
    Amounts finds = contentsOf(ground["kaoguItems"].text(), digs);
    // Without the tool only the first find is left. The minimum keeps an empty list empty, where a
    // plain resize to 1 would add a find of nothing.
    if (!hasTool) finds.resize(std::min<size_t>(finds.size(), 1));
    for (size_t i = 0; i < finds.size(); i++) {  // the common ones come first
      // The first find counts three times, the second twice, all later ones once. `rareFinds`
      // helps from the second on: 4 of the second make 8, and with 0.1 for `finds` and 0.15 for
      // `rareFinds` that becomes 10.
      const double more = 1 + lord.property("finds") + (i ? lord.property("rareFinds") : 0);
      const double count = double(finds[i].second * int64_t(3 - std::min<size_t>(i, 2))) * more;
      // Adds 0 to 0.99 before cutting off, so that 8.4 turns into 9 in about 40 of 100 cases and
      // small bonuses aren't lost.
      finds[i].second = int64_t(count + double(serverChance()() % 100) / 100);  // parts of one by chance
    }
    // Told with the final amounts, before the books themselves change.
    lord.tell(MsgType::MSG_ARCH_INCOME_TIPS, {{"x", site.x}, {"y", site.y}, {"items", listOf(finds)}});
    for (const auto& [id, count] : finds) put(id, count, std::to_string(TROOP_STATE_DIGGING));
  }

 private:
  // ---- what he has
  Book* find(const Value& uid) {
    // The map leaves its entries where they are, so the pointer holds until this very book is
    // erased, which `take` may do.
    const auto known = books_.find(uid.toInt());
    return known == books_.end() ? nullptr : &known->second;
  }
  void tellChanged(const Book& book, const Value& cause = {}) const {
    lord.tell(MsgType::ROLE_BOOK_ITEM_CHANGE, {{"processValue", cause}, {"iteminfo", book.told()}});
  }
  // Adds to the heap in the bag if there is one, and otherwise begins a new one under a new uid. A
  // worn book is no such heap, so a further copy gets its own entry, and taking the worn one off
  // doesn't join the two. `made_` isn't touched: being given a book is not the same as making it.
  void put(int64_t kind, int64_t count, const Value& cause = {}) {
    for (auto& [uid, book] : books_)
      if (book.isSpare(kind)) {
        book.count += count;
        return tellChanged(book, cause);
      }
    ++lastUid_;
    // The new heap lies in the bag at level 0 and in no slot, by the defaults of `Book`.
    const Book& book = books_[lastUid_] = {lastUid_, kind, count};
    lord.tell(MsgType::ROLE_BOOK_ITEM_ADD, {{"processValue", cause}, {"iteminfo", book.told()}});
  }
  // Worn books are left out, so a price can't be paid with what he has on.
  int64_t owned(int64_t kind) const {
    int64_t sum = 0;
    for (const auto& [uid, book] : books_) sum += book.isSpare(kind) ? book.count : 0;
    return sum;
  }
  /// All of it, or nothing.
  bool take(const Amounts& heaps) {
    // Adds up what is named more than once. With 6 of a kind, a price of 4 and 3 of it would pass
    // piece by piece, though 7 are needed.
    std::map<int64_t, int64_t> price;
    for (const auto& [kind, count] : heaps) price[kind] += count;
    // Everything is checked before anything is taken, so a refusal leaves the bag as it was. The
    // refusal is told here, and callers can simply return.
    for (const auto& [kind, count] : price)
      if (owned(kind) < count) return lord.refuse("BOOK_NOT_ENOUGH"), false;
    // `count` is a copy that runs down to what is still owed. If 5 are due from heaps of 3 and 4,
    // the first is used up and the second keeps 2.
    for (auto [kind, count] : price)
      for (auto& [uid, book] : books_) {
        if (!book.isSpare(kind) || !count) continue;
        const int64_t taken = std::min(book.count, count);
        count -= taken;
        book.count -= taken;
        // The client hears of an empty heap at once, but the entry stays until the loop is over,
        // since erasing it here would break the iteration.
        book.count ? tellChanged(book) : lord.tell(MsgType::ROLE_BOOK_ITEM_REMOVE, {{"uid", uid}});
      }
    std::erase_if(books_, [](const auto& one) { return !one.second.count; });
    return true;
  }

  // ---- making
  /// The first of a menu and of each kind, and what follows something of its kind that he has made.
  bool isOpen(int64_t id) const {
    constexpr int64_t atFirst = 4;
    const Value& book = row("book", id);
    const auto kindOf = [](const Value& one) { return row("etc", one["id"].toInt())["useType"].toInt(); };
    int64_t before = 0, previous = 0, last = -1;
    // Looks at the books of the same menu that come earlier: how many there are, and which one of
    // the same use is nearest. Comparing with `last` makes the order of the table's rows
    // unimportant.
    for (const Value& other : rows("book").items()) {
      const int64_t order = other["order"].toInt();
      if (other["bookId"].toInt() != book["bookId"].toInt() || order >= book["order"].toInt()) continue;
      before++;
      if (order > last && kindOf(other) == kindOf(book)) last = order, previous = other["id"].toInt();
    }
    // With five books before it, the last of the same use being the fourth, a book stays shut
    // until that fourth one is made. What he has made himself stays open in any case.
    return before < atFirst || !previous || made_.contains(id) || made_.contains(previous);
  }
  void tellMenu(int64_t menu) {
    // Keeps `menu_` within the menus that are open, which `signIn` relies on when it asks for that
    // menu again.
    if (menu < 1 || menu > lastMenu_) return lord.refuse("BOOK_MENU_NOT_ACTIVE");
    menu_ = menu;
    Value menus = Value::list(), list = Value::list();
    for (int64_t id = 1; id <= lastMenu_; id++) menus.push(id);
    for (const Value& book : rows("book").items())
      if (book["bookId"].toInt() == menu)
        list.push(Value::table({{"id", book["id"]}, {"open", int64_t(isOpen(book["id"].toInt()))}}));
    // The marks are only shown here; `tellTechs` is what clears them.
    lord.tell(MsgType::BOOK_INIT, {{"menu", menus}, {"menuId", menu}, {"list", list}, {"bookTech", marks_}});
  }
  void make(int64_t id, int64_t count) {
    const Value& book = row("book", id);
    if (!book || !isOpen(id)) return lord.refuse("BOOK_NOT_ACTIVE");
    // Copies in the bag and worn ones both count, so there is never a second through making.
    const bool isUnique = book["num"].toInt() == 1;  // it is raised instead
    if (isUnique &&
        (count > 1 || std::ranges::any_of(books_, [id](const auto& one) { return one.second.kind == id; })))
      return lord.refuse("BOOK_NOT_ACTIVE");
    if (count < 1) return lord.refuse("ITEM_NOT_ENOUGH");
    // The last step that can fail. After it the book is handed over without further conditions.
    if (!take(contentsOf(book["recipe"].text(), count))) return;
    put(id, count);
    // True only the first time, as nothing new opens later. `made_` has to hold the book before
    // the next steps, because they all ask it what is open.
    if (made_.insert(id).second) {
      markTechs(id);
      // Tells all open books of this menu, including those that were open before.
      for (const Value& other : rows("book").items())
        if (other["bookId"] == book["bookId"] && isOpen(other["id"].toInt()))
          lord.tell(MsgType::BOOK_ADD, {{"id", other["id"]}});
      // Only a first making in the newest menu opens another: from 2 menus, something new in the
      // second opens the third, something new in the first opens none. Five is the end.
      if (book["bookId"].toInt() == lastMenu_ && lastMenu_ < 5)
        lord.tell(MsgType::BOOK_MENU_ADD, {{"id", ++lastMenu_}});
    }
    lord.tell(MsgType::BOOK_COMPOUND, {{"id", id}, {"bookTech", marks_}});
    lord.did({Deed::composed, id, count});
  }
  void raise(const Value& c) {
    const Book* book = find(c["uid"]);
    if (!book) return lord.refuse("ITEM_NOT_FOUND");
    // `upNeed` reads like "1|A;2|B;3|C". The semicolon put in front lets the first entry be found
    // like the others, and keeps ";1|" from matching within "11|". At level 1 the mark is ";2|",
    // and the price is B.
    const std::string levels = ";" + row("book", book->kind)["upNeed"].toText();
    const std::string mark = ";" + std::to_string(book->level + 1) + "|";
    const size_t at = levels.find(mark);
    if (at == std::string::npos) return lord.refuse("ALREADY_MAX_LEVEL");
    const size_t from = at + mark.size();
    // For the last entry no semicolon follows, and the length becomes so large that substr runs to
    // the end. `book` must not be used after this, as `take` may have erased it.
    if (!take(contentsOf(levels.substr(from, levels.find(';', from) - from)))) return;
    if (Book* raised = find(c["uid"])) {  // the last one may have been its own price
      ++raised->level;
      tellChanged(*raised);
    }
    // Comes after the new level is set, since `grant` picks the part of `property` by level.
    lord.recount();
    lord.tell(MsgType::BOOK_COMPOUND_LEVEL, {{"uid", c["uid"]}});
  }

  // ---- the manual
  /// The books that open a tech, and whether he has had them.
  Amounts booksOf(const Value& tech) const {
    // The amounts from the table are overwritten with 1 or 0. `made_` decides, not the bag, so a
    // book that has been spent still counts.
    Amounts books = contentsOf(tech["books"].text());
    for (auto& [id, isHis] : books) isHis = made_.contains(id);
    return books;
  }
  int64_t foundOf(const Value& tech) const {
    return std::ranges::count(booksOf(tech), 1, &Amounts::value_type::second);
  }
  // A row's id is the menu times 100 plus the step reached, which is why `techId / 100` leads back
  // to the menu. A menu starts at step 0; an old player with enough books starts further on, in
  // menu 7 at 700 + 1 + 3 = 704. The reference leads into `techs_`, so callers change the stored
  // state through it.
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
      // Equal, not at least: where two books are needed, the second one sets the mark and a third
      // doesn't set it again. The new book must be in `made_` already.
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
                              {"book", listOf(booksOf(tech))}}));
    }
    lord.tell(MsgType::MSG_BOOK_TECH_MENU, {{"list", list}});
    // He has now looked at the manual, so nothing in it is new any more.
    marks_ = Value::table();
  }
  void study(const Value& c) {
    const int64_t techId = c["techId"].toInt();
    const Value &finds = c["blist"], &menu = row("book_tech_menu", techId / 100);
    if (!menu || foundOf(menu) < menu["unlockneednum"].toInt()) return lord.refuse("BOOK_NOT_ACTIVE");
    // Both names refer to the stored pair, so what is changed below is kept without writing it
    // back.
    auto& [known, exp] = stateOf(techId / 100);
    // Asks anew each time, because `known` moves on while levels are gained. A row that needs 0 is
    // the end, and nothing more can be studied there.
    const auto needed = [&] { return row("book_tech", known)["exp"].toInt(); };
    const std::vector<int64_t> helpful = numbersOf(row("book_tech", known)["useType"]);
    Amounts price;
    // Every book must be of a type that helps this row. One that doesn't fit ends it before any is
    // spent.
    for (const Value& find : finds.items()) {
      price.emplace_back(find["bid"].toInt(), find["num"].toInt());
      if (!std::ranges::count(helpful, row("etc", price.back().first)["bookskillType"].toInt()))
        return lord.refuse("ITEM_NOT_MATCH");
    }
    // The client must name the row that he has really reached, so a request that comes twice
    // doesn't pay for the next one. `take` stands last because it spends.
    if (known != techId || !needed() || price.empty() || !take(price)) return lord.refuse("BOOK_NOT_ACTIVE");
    // Each book is worth one, whatever its kind. With 5 of 10 reached, 18 books make 23: that
    // gains the next row and leaves 13.
    for (const auto& [id, count] : price) exp += count;
    while (needed() && exp >= needed()) exp -= needed(), known++;  // what is left over buys nothing later
    // `techId` is still the row from before, as the check above made sure that they were equal.
    const bool rises = known > techId;
    lord.recount();
    lord.tell(
        MsgType::MSG_BOOK_TECH_UP_LEVL,
        {{"id", techId / 100}, {"techId", known}, {"exp", exp}, {"upLevel", rises ? Value(1) : Value()}});
  }

  // ---- wearing
  void place(Book& book, Book::Place place) {
    // Changes and tells, but leaves the recount to the caller, so that several moves need only
    // one.
    constexpr int64_t dressing = 53;  // the cause that the client knows
    book.place = place;
    tellChanged(book, dressing);
  }
  /// What was in that place goes back into the bag.
  void wear(const Value& c) {
    Book* book = find(c["uid"]);
    const int64_t position = c["index"].toInt();
    // Only heroes need a position; for other things `index` is ignored.
    if (!book || !book->isToWear() || (book->isHero() && (position < 1 || position > 5)))
      return lord.refuse("ITEM_NOT_FOUND");
    if (book->slot && book->slot == position) return place(*book, Book::worn);  // he is there already
    if (book->isHero()) return choose(active_, position, book->uid);
    // One thing is worn for each use. The book itself is passed over, so putting it on twice
    // doesn't send it to the bag first.
    for (auto& [uid, other] : books_)
      if (&other != book && other.place == Book::worn && other.use() == book->use())
        place(other, Book::inBag);
    place(*book, Book::worn);
    lord.recount();
  }
  void takeOff(const Value& c) {
    Book* book = find(c["uid"]);
    if (!book || book->place != Book::worn) return lord.refuse("ITEM_NOT_FOUND");
    // Position 0 takes him out of the active plan, and `dressHeroes` then puts him in the bag.
    if (book->isHero()) return choose(active_, 0, book->uid);
    place(*book, Book::inBag);
    lord.recount();
  }

  // ---- heroes: those of the active plan are the ones that he wears
  /// `position` 0: he leaves the plan; `hero` 0: whoever was there does.
  void choose(int64_t plan, int64_t position, int64_t hero) {
    auto& heroes = plans_[plan];
    // Clears his former position first, so that he never stands twice in a plan. If 8 goes to
    // position 1 of {7, 8, 0, 0, 0}, that gives {8, 0, 0, 0, 0} and 7 is out. For hero 0 this
    // changes nothing.
    std::ranges::replace(heroes, hero, 0);
    if (position) heroes[size_t(position - 1)] = hero;
    // Does no harm when another plan was changed: then no slot differs, and no card is moved.
    dressHeroes();
  }
  void dressHeroes() {
    const auto& heroes = plans_[active_];
    for (auto& [uid, book] : books_) {
      const auto chosen = std::ranges::find(heroes, uid);
      const int64_t slot = chosen == heroes.end() ? 0 : chosen - heroes.begin() + 1;
      // Cards that stay where they are aren't told again. One that moves from slot 1 to 3 is told,
      // though it stays worn.
      if (!book.isHero() || book.slot == slot) continue;
      // Set before `place`, which tells the whole card with its slot.
      book.slot = slot;
      place(book, slot ? Book::worn : Book::inBag);
    }
    lord.recount();
  }
  Value heroesOf(int64_t plan) { return listOf(plans_[plan]); }
  void tellPlan(const Value& c) {
    lord.tell(MsgType::MSG_ARCH_HERO_EQUIP_PLAN, {{"data", heroesOf(c["plan"].toInt())}});
  }
  void changePlan(const Value& c) {
    const int64_t plan = c["plan"].toInt(), position = c["index"].toInt(), hero = c["uid"].toInt();
    const Book* book = find(hero);
    // Hero 0 is allowed and empties the position; otherwise it must be a hero's card that he has.
    // The plan is checked here because `choose` doesn't do it.
    if (!plans_.contains(plan) || position < 1 || position > 5 || (hero && !(book && book->isHero())))
      return lord.refuse("ITEM_NOT_FOUND");
    choose(plan, position, hero);
    lord.tell(MsgType::MSG_CHANGE_ARCH_HERO_EQUIP_PLAN, c);
  }
  void choosePlan(const Value& c) {
    if (!plans_.contains(c["plan"].toInt())) return lord.refuse("PLAN_CANT_USE");
    // Must change first, as `dressHeroes` goes by the active plan.
    active_ = c["plan"].toInt();
    dressHeroes();
    lord.tell(MsgType::MSG_ACTIVE_ARCH_HERO_EQUIP_PLAN, c);
  }
  void tellStatistics() {
    // The lord keeps the tally of deeds; nothing of it is stored here.
    const auto done = [this](Deed::Kind kind) { return lord.done(kind); };
    lord.tell(MsgType::MSG_STATISTICS, {{"heroPlan", active_},
                                        {"heros", heroesOf(active_)},
                                        {"winNum", done(Deed::won).times},
                                        {"loseNum", done(Deed::lost).times},
                                        {"cityNum", done(Deed::wonAttack).times},
                                        {"killNum", done(Deed::killed).count},
                                        {"dieNum", done(Deed::bled).count},
                                        {"treatNum", done(Deed::healed).count},
                                        {"plunderNum", done(Deed::plundered).count},
                                        {"spyNum", done(Deed::scouted).times}});
  }

  void keep(Memory& memory) override {
    // All fields of the class are named here. A new one that should last has to be added.
    memory("books", books_)("made", made_)("lastMenu", lastMenu_)("menu", menu_)("lastUid", lastUid_)(
        "techs", techs_)("marks", marks_)("plans", plans_)("active", active_);
  }
  // By uid, which each book repeats in its own `uid`.
  std::map<int64_t, Book> books_;
  // Kinds, not uids. Nothing is ever taken out, so what has been opened stays open after the books
  // are spent.
  std::set<int64_t> made_;  // and what he has had from the beginning
  // Counting begins above the uids of the three first cards, so that new books don't overwrite
  // them.
  int64_t lastMenu_ = 2, lastUid_ = 1000;
  int64_t menu_ = 1;  // that he looks at, also after a broken link
  std::map<int64_t, std::pair<int64_t, int64_t>>
      techs_;                     // of each menu: the row that it has reached, and experience
  Value marks_ = Value::table();  // chapters of the manual with something new
  // Five uids of heroes for each plan, 0 where nobody stands. A hero may be in several plans, but
  // only the active one has him worn.
  std::map<int64_t, std::array<int64_t, 5>> plans_{{1, {}}, {2, {}}, {3, {}}, {4, {}}};
  int64_t active_ = 1;
};

// Makes the feature known when the program starts; nothing else needs the name.
const Registered<Relics> relics;

}  // namespace

// The class can't be seen outside this file, so other features come to it through these functions.
void digUp(Lord& lord, const Value& ground, int64_t digs, Tile site) {
  lord.feature<Relics>().dig(ground, digs, site);
}
void addRelic(Lord& lord, int64_t id, int64_t count) { lord.feature<Relics>().add(id, count); }
Value heroOf(Lord& lord, int64_t uid) { return lord.feature<Relics>().told(uid); }
void grantHero(Lord& lord, int64_t uid, Bonuses& grant) { lord.feature<Relics>().grantHero(uid, grant); }
