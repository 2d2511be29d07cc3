#pragma once

#include <cstdint>
#include <memory>
#include <vector>

struct fortHeroData;
struct fortHeroHistoryData;
struct fortHeroRankData;
struct fortHeroSoldierData;
struct fortRecruitData;
struct fortRecruitState;
struct heroBookData;
struct heroSkillData;

/// The player's hero cards, one for each there is.
struct heroBookList {
  std::vector<std::shared_ptr<const heroBookData>> heroList;

  int64_t getBookStatus(int64_t defId) const;
  /// In halves.
  int64_t getBookStars(int64_t defId) const;
  struct Bonus {
    double attack = 0, defense = 0, damage = 0;
  };
  Bonus getActiveBonus() const;
};

/// Fort heroes.
struct HeroState {
  HeroState();

  std::vector<std::shared_ptr<const fortHeroData>> fortheroData;
  std::shared_ptr<const fortHeroRankData> fortheroRankList;            // always there
  std::shared_ptr<const fortHeroHistoryData> fortheroHistoryRankList;  // always there
  heroBookList worldIdentifyList;

  bool heroSkillStatus = false;  // skills are open to the player
  std::vector<std::shared_ptr<const heroSkillData>> heroSkillList, totemSkillList, worldSkillList,
      heroBuffList;

  std::vector<std::shared_ptr<const fortHeroSoldierData>> fortHeroSoldierList;
  std::vector<std::shared_ptr<const fortRecruitData>> fortRecuritSoldierList;
  std::shared_ptr<const fortRecruitState> fortRecuritSoldierData;  // always there
};
const HeroState& heroState();
/// Its time is up.
void loseCardProgress(int64_t card);
