#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>

enum class Overview : uint8_t { water, deep, grass, wood, sand, snow, scree, mountain, road };

/// A picture of a whole land of so many tiles along each side, as the player would see it from far above.
bool paintOverview(int size, const std::function<Overview(int x, int y)>& at,
                   const std::filesystem::path& file);
