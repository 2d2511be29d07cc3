// What the city, its totem and the lord's armies may wear.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "model/ById.h"
#include "protocol/Value.h"

struct skinData;

/// The `type` of CITY_SKIN rows. An adornment is what follows an army.
enum SkinType : int64_t { SKIN_CITY = 1, SKIN_TOTEM, SKIN_ADORNMENT, SKIN_ARMY };

std::vector<std::shared_ptr<const skinData>> skinsOf(int64_t type);
/// Of any type, by its CITY_SKIN row.
std::shared_ptr<const skinData> findSkin(int64_t id);
int64_t typeOf(const skinData& skin);
/// SKIN_STRENGTHEN row of the level that it has.
const Value& levelOf(const skinData& skin);

/// `level`: a SKIN_STRENGTHEN row.
std::string citySkinPicture(const Value& level);
std::string totemPicture(const Value& level);
std::string skinPicture(const skinData& skin);

/// The player has got something that unlocks or strengthens one of them.
bool skinsHaveRedPoint(const ById<skinData>& skins);
