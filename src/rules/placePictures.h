// How places look on the map. Each picture stands with its lowest point on the lowest corner of the land that
// it covers: 2 x 2 tiles for a city, 3 x 3 for a fort, 7 x 7 for the throne, else one.
#pragma once

#include <string>

#include "model/records/map.h"

struct fortData;
struct mapCellData;

/// Of a player's city: "m2_3.png" for culture 2 in its third age, "cityskin5.png" with a skin.
std::string cityPicture(const mapCellData& cell);
/// Of a city with such a town centre, a BUILDING row.
std::string centrePicture(const Value& row);
/// The lord's own, as his map's HUD and the way of his city show it.
std::string ownCityPicture();
/// "waicheng_yaosai_shijie_1.png" to 5, the strongest last.
std::string fortPicture(const mapCellData& fort);
std::string thronePicture(const mapCellData& throne);
/// "fortImg.png", or the building site.
std::string strongholdPicture(const mapCellData& stronghold);
/// "post_1.png" to 5, by culture.
std::string stationPicture(const mapCellData& station);
/// Animations: "boss_bing_31", "boss_wagon".
std::string bossAnimation(const mapCellData& cell);
std::string eventAnimation(const mapCellData& cell);
/// The tint of the land: "own.png"; empty for none.
std::string_view tintPicture(int64_t occState);
