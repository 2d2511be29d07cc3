#pragma once

#include <cstdint>

/// The name of a row of "map_event_data" or "fortdata" is also a text, so that servers can tell it in every
/// language: "tid" with the sum of this and the row's id.
constexpr int64_t firstPlaceName = 900'000'000;
/// The same for the alliance's technologies, with their `techid`.
constexpr int64_t firstAllianceTechName = 95'400;
/// And for "activity_list" (cmake/name_activities.cmake).
constexpr int64_t firstActivityName = 97'000;
