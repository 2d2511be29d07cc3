// How the rows of buildings look in the age of the player's town.
#pragma once

#include <string>

#include "engine/core/geometry.h"
#include "protocol/Value.h"

class Image;
class Node;

/// Rows list what changes with the age, "66,48;50,40"; the first entry serves where one is missing.
std::string ofThisAge(const Value& list);
/// "66,48"
Vec2 pointOf(std::string_view text, char separator = ',');

/// The row's picture, as large as fits into the box, with what moves on it.
void showBuilding(Image& icon, const Value& row, Size box);
/// Only what moves. `scale`: of a picture that is not shown as it was drawn.
void showBuildingAnimation(Image& icon, const Value& row, double scale = 1);
