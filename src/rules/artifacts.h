// The lord's artifacts.
#pragma once

#include <string>
#include <vector>

#include "protocol/Value.h"

/// GOD_WEAPON rows that players may have, in their order.
std::vector<Value> allArtifacts();
std::string artifactPicture(const Value& row);
/// "Sun Blade Lv.3". `level`: a GOD_WEAPON_STRENGTHEN row.
std::string artifactTitle(const Value& row, const Value& level);
