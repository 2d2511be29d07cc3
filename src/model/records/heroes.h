#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "model/records/Record.h"
#include "model/time.h"

/// The `herobookStatus` of a hero card.
enum HeroBookStatus : int64_t {
  Hero_NoEnough = 0,    // locked
  Hero_Activating = 1,  // can be activated
  Hero_Using = 2,       // its bonuses count
};

/// A hero that guards forts.
struct fortHeroData : Record {
  int64_t id = c["id"].toInt(), lv = c["lv"].toInt();
  int64_t st = c["st"].toInt();                                // 1 while a trial runs:
  int64_t stid = c["stid"].toInt();                            // as this hero,
  int64_t x = c["x"].toInt(), y = c["y"].toInt();              // at this fort,
  Deadline tm{c["tm"]};                                        // until then
  int64_t nm = c["nm"].toInt(), initNm = c["initNm"].toInt();  // soldiers left, and at the start
  int64_t hp = c["hp"].toInt();
  int64_t exp = c["exp"].toInt();  // friendship
};

struct fortHeroRankItem : Record {
  int64_t rk = c["rk"].toInt();  // from 1
  std::string nm = c["nm"].toText();
  double ht = c["ht"].toNumber();  // share of the damage
};

/// The running trial of a fort: the hero's state and who did most damage.
struct fortHeroRankData : Record {
  fortHeroRankData(Value entry = {});

  int64_t id = c["id"].toInt();    // 0: none was asked for yet
  Deadline tm{c["tm"]};            // end of the trial
  Deadline cd{c["cd"]};            // when the fort may open the next one
  int64_t cnm = c["cnm"].toInt();  // soldiers left
  int64_t hp = c["hp"].toInt();
  std::vector<fortHeroRankItem> list;
  std::optional<fortHeroRankItem> myRank;  // nothing for those who took no part
};

struct fortHeroHistoryItem {
  int64_t Ranking = 0;  // from 1
  int64_t id = 0;       // the player
  std::string name;
  int64_t level = 0;
  double HurtPercent = 0, Integal = 0;  // damage and points
};

/// The last trial of a kind of hero.
struct fortHeroHistoryData : Record {
  fortHeroHistoryData(Value entry = {});

  int64_t id = c["id"].toInt();  // 0: there was none
  std::string heroName;
  int64_t time = c["tm"].toInt();
  int64_t kn = c["kn"].toInt();  // bosses killed
  std::vector<fortHeroHistoryItem> list;
};

/// A hero card. Its row is that of its level.
struct heroBookData : defData<CfgType::HERO_BOOK_TYPE> {
  heroBookData(int64_t defId, int64_t herobookStatus) : defData(defId), herobookStatus(herobookStatus) {}

  int64_t herobookStatus;
  double progress = 0;  // percent of the way to the next level
  Deadline countTime;   // when the progress is lost
  int64_t diamondCost = 0;
};

/// A skill that was used, or a buff that runs.
struct heroSkillData : Record {
  int64_t id = c["id"].toInt();              // of a HERO_SKILL row
  Deadline tm{c["tm"]};                      // can be used again; a buff ends
  Deadline atime{c["aTime"]};                // a totem's skill ends,
  bool endless = c["aTime"].toNumber() < 0;  // if ever
};

struct fortHeroSoldierData : Record {
  int64_t id = c["id"].toInt();  // of a HERO row
  int64_t sd = c["sd"].toInt();  // of a MIRACLE_RECTUIT_DEF row
};

/// Soldiers that a fort's hero offers.
struct fortRecruitData : Record {
  int64_t index = 0;                    // from 0
  int64_t id = c["id"].toInt();         // of a CFG_SOLDIER row
  int64_t nm = c["nm"].toInt();         // how many
  int64_t tp = c["tp"].toInt();         // 1: for resources, otherwise for gems
  Value nd = c["nd"];                   // the price: [item id, count]
  bool halfrecurit = c["hs"].toBool();  // bought

  const Value& getDef() const { return cfgStore().row(CfgType::CFG_SOLDIER, id); }
};

struct fortRecruitState : Record {
  int64_t soldierid = c["id"].toInt();   // of a MIRACLE_RECTUIT_DEF row
  int64_t recuritNum = c["cn"].toInt();  // can still be recruited today
  Deadline CountTime{c["cd"]};           // until there are new ones
  int64_t max = c["max"].toInt();
  int64_t curWonder = c["curWonder"].toInt(), wonderMax = c["wonderMax"].toInt();  // soldiers in the fort
};
