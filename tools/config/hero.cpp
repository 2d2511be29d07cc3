// Heroes: their ranks, cards, skills and soldiers, and the levels of their trials.
#include "config/heroes.h"

#include <algorithm>
#include <vector>

namespace {

// Cards below level 5 already show the second skill, but marked as closed.
constexpr int cardLevels = 10, secondSkillFrom = 5;
// The seal must follow straight after the last page, since makePages numbers all five items in one
// run from firstPage.
constexpr int firstPage = 6101, pages = 4, heroSeal = 6105;

// The last digit is 1 to 4 for the first skill and 5 or 6 for the second: hero 3 has 31 to 34,
// then 35 and 36. A hero numbered 20 would reach 201, where the totems begin.
int skillId(int hero, int star) { return hero * 10 + star; }
int secondSkillId(int hero, int star) { return hero * 10 + 4 + star; }
/// The stars of the two skills of a card.
int starsAt(int level) { return 1 + (level >= 3) + (level >= 6) + (level >= 9); }
// The second star comes with the last level of the card and not before.
int secondStarsAt(int level) { return level >= cardLevels ? 2 : 1; }

void makeHeroes() {
  Table rows("hero"), soldiers("miracle_rectuit_def");
  // Indexed by h.arm - 1, like recruits below, so an arm has to lie between 1 and 4. Heroes whose
  // number divides by 5 get battle type 4 whatever their arm.
  constexpr int battleTypes[] = {1, 1, 1, 2};
  const Text recruits[] = {"Champions", "Paladins", "Marksmen", "Trebuchets"};
  // A hero is known by his place in heroes, counted from 1. His ids, icon and several of his
  // numbers rest on it, so a change of order would change them all.
  for (int hero = 1; const Hero& h : heroes) {
    for (int rank = 1; rank <= heroRanks; ++rank)
      rows.row({{"id", heroId(hero, rank)},
                {"name", h.name},
                {"level", rank},
                {"herotype", hero},
                {"icon", hero},
                {"hp", 100'000 * rank},
                {"battletype", hero % 5 == 0 ? 4 : battleTypes[h.arm - 1]},
                {"bossnum", 4 + rank},
                {"coldtimeprice", 50},
                {"exp", rank == 1 ? 0 : grown(500, 2.4, rank - 1)},
                {"nextid", rank < heroRanks ? heroId(hero, rank + 1) : 0},
                {"leveltxt", "Rank " + std::to_string(rank)},
                {"landClassdesc", "8:Guards:+" + std::to_string(rank * 1000)},
                {"hardstar", std::min(10, 2 + hero % 5 + rank)},
                {"bookstar", 3 + hero % 6},
                {"qijistar", std::min(10, 2 + (hero + 2) % 4 + rank)}});
    // The rank needed goes round in threes, 3, 1, 2 for the first heroes. It is worked out twice,
    // once as a number and once for the text, and the two must stay alike.
    soldiers.row({{"id", hero},
                  {"needherolevel", 1 + (hero + 1) % 3},
                  {"daytxt", "Recruits " + recruits[h.arm - 1]},
                  {"herolvtxt", "Rank " + std::to_string(1 + (hero + 1) % 3)},
                  {"refreshcost", 20}});
    ++hero;
  }
}

void makeCards() {
  Table cards("hero_book_type"), books("hero_book");
  for (int hero = 1; const Hero& h : heroes) {
    for (int level = 1; level <= cardLevels; ++level) {
      // The stars of the level below show whether this level raises the first skill. For level 1
      // that means level 0, which also has one star.
      const int star = starsAt(level), before = starsAt(level - 1), second = secondStarsAt(level);
      // The skill before and after, for a level that adds a star: hero 3 has "31,32" at level 3
      // and "35,36" at level 10. It is empty at levels that add none.
      const Text raised =
          star > before && level > 1
              ? std::to_string(skillId(hero, before)) + "," + std::to_string(skillId(hero, star))
          : level == cardLevels
              ? std::to_string(secondSkillId(hero, 1)) + "," + std::to_string(secondSkillId(hero, 2))
              : "";
      // Levels 2 to 6 take one of the four pages, chosen by the hero, so heroes 1, 5 and 9 share
      // the first. From level 7 all heroes need seals. Level 1 needs nothing.
      const int page = level < 7 ? firstPage + (hero - 1) % pages : heroSeal;
      // Later heroes have more attack and less defence: hero 1 starts from 40 and 720, hero 12
      // from 480 and 60. In showskill the number behind the slash tells whether the skill is open,
      // so hero 3 at level 4 has "32/1,35/0".
      cards.row({{"id", hero * 100 + level},
                 {"herobookid", hero},
                 {"herobooklv", level},
                 {"herobookname", h.name},
                 {"herobookicon", hero},
                 {"nextbookid", level < cardLevels ? hero * 100 + level + 1 : 0},
                 {"atkplus", 200 * level + 40 * hero},
                 {"defplus", 150 * level + 60 * (13 - hero)},
                 {"dmgplus", 20 * level + 5 * (hero % 4)},
                 {"fight", 900 * level},
                 {"openskill", level == secondSkillFrom ? secondSkillId(hero, 1) : 0},
                 {"skilltips", raised},
                 {"showskill", std::to_string(skillId(hero, star)) + "/1," +
                                   std::to_string(secondSkillId(hero, second)) +
                                   (level >= secondSkillFrom ? "/1" : "/0")},
                 {"needitem", level == 1 ? "" : pair(page, 2 + level)},
                 {"needsource", level == 1 ? "" : pair(food + (hero + level) % 4, grown(2000, 1.7, level))},
                 {"itemprice", page == heroSeal ? 60 : 15}});
    }
    // Points to the card of level 1, from which nextbookid leads on to the last, where it is 0.
    books.row({{"id", hero},
               {"herobookid", hero * 100 + 1},
               {"needherotypeid", hero},
               {"needherolevel", 1 + hero % 3}});
    ++hero;
  }
}

void makeSkills() {
  struct Skill {
    Text name;
    // Hours of waiting before the skill can be used again; 0 makes it one that works by itself.
    int icon, hours;
    Text effect;
    int gain;  // percent
  };
  // A skill without a lasting bonus. Skills that have one are turned into a Call by addBonus.
  struct Call {
    Text name, about;
    int icon, hours;
  };
  Table rows("hero_skill");
  // The numbers go into the type column, so the order matters.
  enum Kind { ofHero = 1, ofTotem, ofWorld };
  const auto add = [&](int id, int star, Kind kind, const Call& call, const Text& property) {
    rows.row({{"id", id},
              {"skillname", call.name},
              {"skillicon", call.icon},
              {"star", star},
              {"type", kind},
              {"skilltype", call.hours ? 1 : 2},  // the second kind is at work by itself
              {"coldtime", call.hours * 3600},
              {"skilldesc", call.about},
              {"property", property},
              {"suctips", call.name + " has begun."},
              {"failtips", call.name + " has failed."}});
  };
  // Text and property are both made from s.effect and s.gain, so what the player reads agrees with
  // what the row gives.
  const auto addBonus = [&](int id, int star, Kind kind, const Skill& s, const Text& when) {
    add(id, star, kind, {s.name, s.effect + " " + percent(s.gain) + " " + when, s.icon, s.hours},
        bonus(s.effect, s.gain));
  };
  // In the order of the arms, as h.arm - 1 picks from it.
  const std::pair<Text, Text> masters[] = {{"Master of Infantry", "Infantry attack"},
                                           {"Master of Cavalry", "Cavalry attack"},
                                           {"Master of Archers", "Archer attack"},
                                           {"Master of Engines", "Siege attack"}};
  // The waiting time falls from 24 hours at one star to 18 at four, while the gain is h.first
  // times the stars.
  for (int hero = 1; const Hero& h : heroes) {
    for (int star = 1; star <= 4; ++star)
      addBonus(skillId(hero, star), star, ofHero, {h.skill, hero, 26 - 2 * star, h.bonus, h.first * star},
               "for an hour.");
    const auto& [name, effect] = masters[h.arm - 1];
    // No hours, so this one works by itself, with 3% at one star and 6% at two. Its icons, 13 to
    // 16, lie between those of the twelve heroes and the totems.
    for (int star = 1; star <= 2; ++star)
      addBonus(secondSkillId(hero, star), star, ofHero, {name, 12 + h.arm, 0, effect, 3 * star},
               "at all times.");
    ++hero;
  }
  const std::vector<Skill> totems = {{"Totem of the Wolf", 17, 12, "March speed", 15},
                                     {"Totem of the Bear", 18, 24, "Defence of all soldiers", 10},
                                     {"Totem of the Eagle", 19, 24, "Digging speed", 20}};
  const std::vector<Call> calls = {{"Lightning Strike", "Hits a monster near the city.", 20, 8},
                                   {"Hidden Treasure", "Finds a treasure near the city.", 21, 24}};
  // Ids follow the order of the list, so a new totem belongs at its end.
  for (int id = 201; const Skill& s : totems) addBonus(id++, 2, ofTotem, s, "while it stands.");
  for (int id = 301; const Call& c : calls) add(id++, 3, ofWorld, c, "");
}

/// What raises a card. Nobody finds just the pages that he needs, so they can be exchanged.
void makePages() {
  Table items("etc/hero"), exchange("hero_material");
  struct Page {
    Text name, icon;
    int quality;
  };
  // The order gives the ids from firstPage on, and the seal has to be the fifth.
  const std::vector<Page> all = {{"Page of Valour", "scroll_red", 3},
                                 {"Page of Cunning", "scroll_green", 3},
                                 {"Page of Honour", "scroll_blue", 3},
                                 {"Page of Wisdom", "scroll_purple", 3},
                                 {"Hero's Seal", "rune_orange", 5}};
  for (int id = firstPage; const Page& page : all) {
    items.row({{"id", id},
               {"name", page.name},
               {"icon", page.icon},
               {"quality", page.quality},
               {"type", 24},
               {"packType", 4},
               {"useType", 0},
               {"isUse", 0},
               {"maxPile", 9999},
               {"gainType", "13"},
               {"describe", id == heroSeal ? "Raises any hero's card to +6 and beyond."
                                           : "Raises the cards of some heroes."}});
    // What the item can be exchanged for. Page 6101 has "6102,6103,6104". The loop ends before the
    // seal, so no page turns into one, while the seal itself can become any of the four pages.
    Text others;
    for (int other = firstPage; other < heroSeal; ++other)
      if (other != id) others += (others.empty() ? "" : ",") + std::to_string(other);
    exchange.row({{"id", id - firstPage + 1}, {"soureid", id}, {"destid", others}});
    ++id;
  }
}

/// What each level holds for the lord himself.
Text treasureOf(int level) {
  constexpr struct {
    int item, levels;  // one more every so many levels
  } all[] = {{STAR_IRON, 4},     {BRONZE_HONOUR, 4}, {SILVER_HONOUR, 8}, {STAR_IRON, 4},
             {BRONZE_HONOUR, 4}, {HEARTWOOD, 8},     {STAR_IRON, 4},     {GOLD_HONOUR, 12}};
  // Goes round every eight levels, beginning with the second entry at level 1.
  const auto& [item, levels] = all[level % std::size(all)];
  // Level 12 takes the entry at 4, BRONZE_HONOUR with 4 levels, and gives 2 + 12 / 4 = 5. Level 15
  // takes GOLD_HONOUR and gives 1 + 15 / 12 = 2.
  return pair(item, (levels < 8 ? 2 : 1) + level / levels);
}

/// Three stages each, of which the player fights one.
void makeLevels() {
  Table rows("herolevel_base");
  constexpr int levels = 40, stages = 3;
  // The id goes up in the head of the loop, so a stage left out by continue still uses one up. An
  // id is therefore 3 * (level - 1) + stage.
  for (int level = 1, id = 1; level <= levels; ++level)
    for (int stage = 1; stage <= stages; ++stage, ++id) {
      // On levels that divide by 4 one stage is missing, and which one goes round: the second at
      // level 4, the third at 8, the first at 12.
      if (level % 4 == 0 && stage == 1 + level / 4 % stages) continue;  // a gap in the wall
      // Kind and rank make the soldier's id: level 10, stage 2 has kind 1 and rank 2, so 102. The
      // rank rises every seven levels and stays at 6 from level 35.
      const int kind = 1 + (level + stage) % 4, rank = std::min(6, 1 + level / 7);
      // The box adds seals and gems: one seal and 25 gems at level 5, two and 50 at level 10.
      const bool hasBox = level % 5 == 0 && stage == 2;
      rows.row(
          {{"id", id},
           {"level", level},
           {"posi", stage},
           {"npc", pair(kind * 100 + std::min(rank, kind == 4 ? 6 : rank), grown(20 * stage, 1.16, level))},
           {"battletype", kind == 4 ? 2 : 1},
           {"box", hasBox ? 1 : 0},
           {"basereward", pair(food + level % 4, grown(800 * stage, 1.1, level)) + "," +
                              pair(firstPage + (level + stage) % pages, 1 + level / 8) + "," +
                              treasureOf(level)},
           {"bonusreward", hasBox ? pair(heroSeal, 1 + level / 10) + "," + pair(gems, 5 * level) : ""}});
    }
}

// Some texts are put together from pieces in makeHeroes and makeSkills, and the pieces stand here
// one by one: "Recruits" and "Champions", not "Recruits Champions".
const Chinese phrases{
    {"Guards", "守军"},
    {"Rank", "阶位"},
    {"Aldric", "奥德里克"},
    {"Maren", "玛伦"},
    {"Tovar", "托瓦尔"},
    {"Isolde", "伊索尔德"},
    {"Kenji", "健司"},
    {"Itzel", "伊茨尔"},
    {"Bram", "布拉姆"},
    {"Sanna", "桑娜"},
    {"Odo", "奥多"},
    {"Liv", "莉芙"},
    {"Radek", "拉德克"},
    {"Yuna", "由奈"},
    {"Recruits", "招募"},
    {"Champions", "勇士"},
    {"Paladins", "圣骑士"},
    {"Marksmen", "神射手"},
    {"Trebuchets", "重型投石机"},
    {"Battle Cry", "战吼"},
    {"Rain of Arrows", "箭雨"},
    {"Plunder", "掠夺"},
    {"Royal Decree", "王令"},
    {"Swift Blade", "疾刃"},
    {"Blessing of the Sun", "太阳祝福"},
    {"Stone Wall", "石墙"},
    {"Healing Hands", "妙手回春"},
    {"Breach", "破城"},
    {"Ring of Shields", "盾阵"},
    {"Desert Wind", "沙漠之风"},
    {"Moonlight", "月光"},
    {"Attack of all soldiers", "全军攻击"},
    {"Defence of all soldiers", "全军防御"},
    {"Health of all soldiers", "全军生命"},
    {"Output of the fields", "资源产量"},
    {"for an hour.", "，持续一小时。"},
    {"at all times.", "，始终有效。"},
    {"while it stands.", "，图腾存在期间有效。"},
    {"has begun.", "已生效。"},
    {"has failed.", "失败了。"},
    {"Master of Infantry", "步兵大师"},
    {"Master of Cavalry", "骑兵大师"},
    {"Master of Archers", "弓兵大师"},
    {"Master of Engines", "器械大师"},
    {"Totem of the Wolf", "狼之图腾"},
    {"Totem of the Bear", "熊之图腾"},
    {"Totem of the Eagle", "鹰之图腾"},
    {"Lightning Strike", "雷击"},
    {"Hits a monster near the city.", "击中城市附近的一只怪物。"},
    {"Hidden Treasure", "秘藏"},
    {"Finds a treasure near the city.", "在城市附近发现一处宝藏。"},
    {"Page of Valour", "勇气之页"},
    {"Page of Cunning", "谋略之页"},
    {"Page of Honour", "荣誉之页"},
    {"Page of Wisdom", "智慧之页"},
    {"Hero's Seal", "英雄印记"},
    {"Raises the cards of some heroes.", "用于提升部分英雄的卡牌。"},
    {"Raises any hero's card to +6 and beyond.", "用于将任意英雄卡牌提升至+6及以上。"},
};
const Tables tables{makeHeroes, makeCards, makeSkills, makePages, makeLevels};

}  // namespace
