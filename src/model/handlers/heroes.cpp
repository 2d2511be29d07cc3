// Fort heroes: their trials, cards and skills, and the soldiers that they offer.
#include <fmt/format.h>
#include <fmt/ranges.h>

#include "model/CfgStore.h"
#include "model/families.h"
#include "model/records/heroes.h"
#include "model/text.h"

namespace {

using U = State;

const Value& bookRow(int64_t defId) { return cfgStore().row(CfgType::HERO_BOOK_TYPE, defId); }

/// What all levels of a card have in common.
int64_t heroOf(int64_t book) { return bookRow(book)["herobookid"].toInt(); }

// The id stands for a card at one certain level, so the same card at another level isn't found and
// gives null. Callers that know just the new level must compare by heroOf, as cardLevelUp does.
std::shared_ptr<heroBookData> bookOf(int64_t defId) {
  for (const auto& book : state().worldIdentifyList.heroList)
    if (book->defId == defId) return writable(book);
  return nullptr;
}

// Gives 0 when the table has no first level for this hero.
int64_t firstLevel(int64_t hero) {
  for (const Value& row : cfgStore()[CfgType::HERO_BOOK_TYPE].items())
    if (row["herobookid"].toInt() == hero && row["herobooklv"].toInt() == 1) return row["id"].toInt();
  return 0;
}

// The table decides which cards there are and in what order, and the message only fills in the
// level and status. A card that the server doesn't list still gets its place.
void heroCards(const Value& c) {
  auto& cards = state().worldIdentifyList.heroList;
  cards.clear();
  const Value& list = c["list"];
  for (const Value& row : cfgStore()[CfgType::HERO_BOOK].items()) {
    int64_t defId = 0, status = Hero_NoEnough;
    // heroOf on both sides leaves the level out, so an entry at level 3 still finds the row of its
    // card. The first entry that fits wins.
    for (const Value& entry : list.items())
      if (int64_t book = entry["herobookId"].toInt(); heroOf(book) == heroOf(row["herobookid"].toInt())) {
        defId = book;
        status = entry["herobookStatus"].toInt();
        break;
      }
    // A card that wasn't listed is shown at its first level, with the status Hero_NoEnough from
    // above.
    if (!defId) defId = firstLevel(row["needherotypeid"].toInt());
    cards.push_back(std::make_shared<heroBookData>(defId, status));
  }
}

/// What a card adds to the player's army, or adds more than the level before.
void tellGains(const Value& row, const Value& before = {}) {
  // Each column has two texts: ofCard when there is no row before, ofLevel when there is one.
  struct Gain {
    const char* column;
    TextId ofCard, ofLevel;
  };
  for (const Gain& gain : {Gain{"atkplus", "moreHeroAttack"_text, "moreHeroAttack"_text},
                           {"defplus", "moreHeroDefence"_text, "moreHeroDefence"_text},
                           {"dmgplus", "moreHeroDamage"_text, "moreHeroDamage"_text},
                           {"fight", "morePower"_text, "morePower"_text}}) {
    // Without a row before, the whole value is the gain. With one it is the difference: an attack
    // of 120 after 100 tells 20.
    const double more = row[gain.column].toNumber() - before[gain.column].toNumber();
    host().showTip(host().text(before ? gain.ofLevel : gain.ofCard, {me::formatThousands(more)}));
  }
}

// No earlier row is passed, so the tips tell all that the card gives at its level.
void cardActivated(const Value& c) {
  auto book = bookOf(c["herobookId"].toInt());
  if (!book) return;
  book->herobookStatus = c["herobookStatus"].toInt();
  tellGains(book->getDef());
}

void cardProgress(const Value& c) {
  // The key is spelled heroBookId here and herobookId in heroCards and cardActivated. The messages
  // differ, so the two can't be exchanged.
  auto book = bookOf(c["heroBookId"].toInt());
  if (!book) return;
  book->herobookStatus = c["herobookStatus"].toInt(book->herobookStatus);
  // Without a number the progress stays and no tip is shown. From 12.5 to 15 the tip says 2.50,
  // while a fall is stored without a word. The tip must come before the assignment, which loses
  // the old value.
  if (auto value = c["advancedValue"].number()) {
    if (*value > book->progress)
      host().showTip(host().text("moreProgress"_text, {fmt::format("{:.2f}", *value - book->progress)}));
    book->progress = *value;
  }
  // Without a time the countdown that runs already is kept.
  if (c.has("time")) book->countTime = Deadline(c["time"]);
}

// Takes progress, time and cost straight from the message, with no fallback to the old values and
// no tip, unlike cardProgress.
void cardDetail(const Value& c) {
  auto book = bookOf(c["heroBookId"].toInt());
  if (!book) return;
  book->progress = c["advancedValue"].toNumber();
  book->countTime = Deadline(c["time"]);
  book->diamondCost = c["diamondCost"].toInt();
}

// The message brings the id of the new level, which no card in the list has yet, so the card is
// found by its hero.
void cardLevelUp(const Value& c) {
  const int64_t next = c["heroBookId"].toInt();
  for (auto& book : state().worldIdentifyList.heroList)
    if (heroOf(book->defId) == heroOf(next)) {
      // Told before the record is replaced, since the gain is counted from the old level's row.
      tellGains(bookRow(next), book->getDef());
      // A new record and not a changed one: progress, countdown and cost of the old level don't
      // pass to the next.
      book = std::make_shared<heroBookData>(next, Hero_Using);
      return;
    }
}

// Goes through all three lists without stopping. A skill that is found is replaced as a whole by
// what the message says, so nothing of the old entry stays.
void skillUsed(const Value& c) {
  for (auto* skills : {&state().heroSkillList, &state().totemSkillList, &state().worldSkillList})
    for (auto& skill : *skills)
      if (skill->id == c["id"].toInt()) *writable(skill) = heroSkillData{c};
}

void skillNotice(const Value& c) {
  const bool success = c["success"].toBool();
  const Value &param = c["param"], &row = cfgStore().row(CfgType::HERO_SKILL, c["skillId"]);
  // A param of more than one part carries the text itself; otherwise the skill's row has one text
  // for success and one for failure. A failure gets a colour of its own.
  host().showTip(
      param.size() > 1 ? host().resolveTextByMode(param, 3) : row[success ? "suctips" : "failtips"].toText(),
      success ? "" : "ff0000");
}

// An offer's number is its place in the list, from 0. soldiersBought finds offers by it, so this
// has to run after each refill.
void numberOffers(const Value&) {
  int64_t index = 0;
  for (auto& offer : state().fortRecuritSoldierList) writable(offer)->index = index++;
}

void soldiersBought(const Value& c) {
  auto& offers = *writable(state().fortRecuritSoldierData);
  offers.recuritNum = c["tm"].toInt(offers.recuritNum);
  offers.curWonder = c["curWonder"].toInt(offers.curWonder);
  offers.wonderMax = c["wonderMax"].toInt(offers.wonderMax);
  // Without "dx" the number is -1, which fits no offer because they count from 0. The totals above
  // are still taken then.
  for (auto& offer : state().fortRecuritSoldierList)
    if (offer->index == c["dx"].toInt(-1)) writable(offer)->halfrecurit = true;
}

}  // namespace

// The card must be given by the id of its present level; any other id changes nothing.
void loseCardProgress(int64_t card) {
  if (auto book = bookOf(card)) book->progress = 0;
}

// The records exist from the start, so they can be read before the first message. soldiersBought
// relies on this, as it writes to its record without asking whether there is one.
HeroState::HeroState()
    : fortheroRankList(std::make_shared<fortHeroRankData>()),
      fortheroHistoryRankList(std::make_shared<fortHeroHistoryData>()),
      fortRecuritSoldierData(std::make_shared<fortRecruitState>()) {}

fortHeroRankData::fortHeroRankData(Value entry) : Record(std::move(entry)) {
  for (const Value& player : c["list"].items()) list.push_back({player});
  // myRank stays empty when the player has no place. Otherwise the told name gives way to the text
  // for "me".
  if (const Value& mine = c["mrk"]) {
    myRank = fortHeroRankItem{mine};
    myRank->nm = host().text("me"_text);
  }
}

fortHeroHistoryData::fortHeroHistoryData(Value entry) : Record(std::move(entry)) {
  // An entry without an id keeps the list empty and looks up no hero.
  if (!id) return;
  heroName = cfgStore().row(CfgType::HERO, id)["name"].toText();
  for (const Value& player : c["dt"].items()) {
    auto parts = me::splitStr(player.text(), ',');
    // At least five fields: the id, the name and the last three. "7,a,b,3,1.5,2" splits into six,
    // so the last three start at index 3 and the name is joined again as "a,b". A text that is too
    // short gets empty fields, which keeps the indexes below valid.
    parts.resize(std::max<size_t>(parts.size(), 5));
    const auto rest = parts.end() - 3;  // the name before it may have commas of its own
    // The place isn't told but counted from 1, so it depends on the order in which the message
    // lists the players.
    list.push_back({int64_t(list.size()) + 1, Value(parts[0]).toInt(),
                    fmt::format("{}", fmt::join(parts.begin() + 1, rest, ",")), Value(rest[0]).toInt(),
                    Value(rest[1]).toNumber(), Value(rest[2]).toNumber()});
  }
}

// Searches the player's cards for this very level; a card that isn't found counts as
// Hero_NoEnough.
int64_t heroBookList::getBookStatus(int64_t defId) const {
  auto book = bookOf(defId);
  return book ? book->herobookStatus : Hero_NoEnough;
}

// The stars stand in the hero's table, so the card is first reduced to its hero. The first row of
// that type answers, and 0 means there is none.
int64_t heroBookList::getBookStars(int64_t defId) const {
  for (const Value& row : cfgStore()[CfgType::HERO].items())
    if (row["herotype"].toInt() == heroOf(defId)) return row["bookstar"].toInt();
  return 0;
}

// Sums the present level of each card in use: two cards with an attack of 5 and 3 give 8. Cards in
// any other status add nothing.
heroBookList::Bonus heroBookList::getActiveBonus() const {
  Bonus sum;
  for (const auto& book : heroList) {
    if (book->herobookStatus != Hero_Using) continue;
    const Value& row = book->getDef();
    sum.attack += row["atkplus"].toNumber();
    sum.defense += row["defplus"].toNumber();
    sum.damage += row["dmgplus"].toNumber();
  }
  return sum;
}

// One handler serves four trial messages, as they share the same two fields. For the offers,
// numberOffers stands behind the refill because it numbers the list just filled.
Rules heroRules() {
  const auto trials = update({{"currentLv", &U::lilian_upgradLv}, {"max", &U::lilian_upgradMax}});
  return {
      {MsgType::MSG_HEROLEVEL_INDEXDATA, trials},
      {MsgType::MSG_HEROLEVEL_CONQUER, trials},
      {MsgType::MSG_HEROLEVEL_CONQUER_RESULT, trials},
      {MsgType::MSG_HEROLEVEL_SAODANG_RESULT, trials},
      {MsgType::MSG_HEROLEVEL_RESET, set(&U::lilian_upgradLv, 0)},

      {MsgType::WORLD_FORT_HERO_GENERAL, refill(&U::fortheroData, "list")},
      {MsgType::WORLD_FORT_HERO_RANK, keep(&U::fortheroRankList)},
      {MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL, keep(&U::fortheroHistoryRankList)},

      {MsgType::WORLD_FORT_HERO_IDENTIFY_LIST, heroCards},
      {MsgType::WORLD_FORT_HERO_ACTIVITION, cardActivated},
      {MsgType::WORLD_FORT_HERO_UPGRADE, cardProgress},
      {MsgType::WORLD_FORT_HERO_UPGRADE_DETIAL, cardDetail},
      {MsgType::WORLD_FORT_HERO_UPGRADE_FINISH, cardLevelUp},

      {MsgType::WORLD_FORT_HERO_OPEN_SKILL, set(&U::heroSkillStatus, true)},
      {MsgType::WORLD_FORT_HERO_SKILL_LIST, refill(&U::heroSkillList, "list"),
       refill(&U::totemSkillList, "totem"), refill(&U::worldSkillList, "worldSkill")},
      {MsgType::WORLD_FORT_HERO_USE_SKILL, skillUsed},
      {MsgType::WORLD_FORT_HERO_BUFF, refill(&U::heroBuffList, "list")},
      {MsgType::HERO_SKILL_NOTICE, skillNotice},

      {MsgType::WORLF_FORT_HERO_SOLDIER, refill(&U::fortHeroSoldierList, "list")},
      {MsgType::WORLD_FORT_RECURIT_SOLDIER, keep(&U::fortRecuritSoldierData),
       refill(&U::fortRecuritSoldierList, "list"), numberOffers},
      {MsgType::WORLD_FORT_SOLDIER_BUY, soldiersBought},
  };
}
