// The cards of heroes, each of which strengthens the whole army.
#pragma once

#include <memory>

#include "common/View.h"

/// All cards as a page of a window, and one of them at large.
std::unique_ptr<Node> makeHeroCards();

void openBookUpgrade(int64_t book);
/// What can be exchanged for the items that raise cards; `wanted` is offered first.
void openHeroMaterials(int64_t wanted);
/// A skill beside what a HERO_BOOK_TYPE row makes of it.
void openSkillLevelUp(int64_t book);

/// The row of the next level; nothing at the last one.
const Value& nextBook(const Value& row);
/// What a card adds to the army and what the next level would, in rows of the layout "bookBonus".
void showBookBonuses(Node& place, const Value& row);
/// The skills of a card, on the layout "bookSkill". With `compares` a tap shows what becomes of a skill.
void showBookSkills(Node& place, const Value& row, bool compares = false);
