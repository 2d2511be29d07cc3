// Which picture stands for what, and how levels and ages are written. `itemIcon` stands in
// model/itemQueries.h.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "protocol/Value.h"

// ---- of an id
std::string refitSkillIcon(const Value& id);
std::string techIcon(const Value& id);
std::string heroFullIcon(const Value& id);
std::string heroHeadIcon(const Value& id);
std::string heroSkillIcon(const Value& id);
std::string achievementIcon(const Value& id);
std::string relicCardIcon(const Value& id);
std::string warshipLineIcon(const Value& id);
std::string warshipPicture(const Value& id);
/// Food, wood, stone or gold; empty for any other item.
std::string_view resourceIconById(int64_t itemId);

// ---- of a configuration row
std::string cfgRowIcon(const Value& row);
std::string resIconByType(const Value& row);
std::string randEventIcon(const Value& row);
/// Looks that change with the age of the player's town centre.
std::string getEraIcon(const Value& row);
std::string getEraSmallIcon(const Value& row);

// ---- qualities, from 1 (grey) to 6 (red); their colours are in model/constants.h
/// Empty for any other quality.
std::string_view qualityFrame(int64_t quality);
/// The grey one for items that nobody knows.
std::string_view getItemQualityFrame(int64_t itemId);

// ---- the player's own
int64_t getEra();
std::string eraName(int64_t era);
int64_t getCenterLevel();
/// Stands before the number of a level.
std::string getLvPrefix();
