// Questions about technologies. `techid` is the same for all levels of one; ids of rows are 0 where there is
// none.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "model/records/techs.h"

namespace techMgr {

/// What a text such as "21001:3,21005:1" asks for: levels by `techid`.
std::map<int64_t, int64_t> parseTechNeeds(const Value& text);

// ---- the city's
/// A `countryId` of 0 takes any culture's row.
int64_t getTechId(int64_t techid, int64_t level, int64_t countryId = 0);
int64_t getMaxTechLevel(int64_t techid);
/// First levels of what the row needs.
std::vector<int64_t> getTechNeedIds(const Value& row);
/// The level that the player has; 0: none.
int64_t getTechLevel(int64_t techid);
/// Whether the player has that level or a higher one.
bool isTechReached(int64_t techid, int64_t level);

/// Fills techState().techTypeDatas with the player's level of every technology that a type of building
/// researches.
const ById<techData>& getTechViewsByType(std::string_view type);
/// The same as a tree: what is researched shows the level in force, what may be researched is unlocked.
const ById<techData>& initTechTypeDatas(std::string_view type);
/// Unlocks what has become possible in techState().techTypeDatas, and returns it.
ById<techData> unlockTechViews();

/// The level of a technology that is being researched; null if none is.
std::shared_ptr<const techData> getStudiedTech(int64_t techid);
/// What the building on a plot researches; null if nothing.
std::shared_ptr<const techData> getResearchingTech(int64_t plot);
/// That, or what it has researched.
std::shared_ptr<const techData> getResearchTech(int64_t plot);
const Value& getResearchTechDef(int64_t plot);
/// Seconds that a row takes in the building whose tree is open.
double getResearchTime(const Value& row);
/// The building on the plot gives its research up.
void removeResearchAt(int64_t plot);

// ---- the alliance's
int64_t getFamilyTechId(int64_t techid, int64_t level);
/// The row that the alliance has or researches.
int64_t getFamilyTechCurId(int64_t techid);
int64_t getMaxFamilyTechLevel(int64_t techid);
std::vector<int64_t> getFamilyTechNeedIds(int64_t techid);
/// The level in force, also while gifts are collected for the next one or it is researched.
int64_t getFamilyTechLevel(int64_t techid);
bool isFamilyTechReached(int64_t techid, int64_t level);
bool isFamilyTechActive(int64_t defId);
/// Whether the first level of `techid` needs the other technology.
bool isFamilyTechRequiredBy(int64_t needed, int64_t techid);
/// Fills techState().familyTechDatas with every technology of the alliance.
const ById<familyTechData>& initFamilyTechDatas();

}  // namespace techMgr
