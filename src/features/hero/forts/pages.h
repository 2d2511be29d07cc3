// The pages of the window about the heroes of forts.
#pragma once

#include <memory>

#include "engine/core/Node.h"

struct fortHeroData;
struct fortHeroSoldierData;

/// The heroes, and their trials; begins with the one of that fort.
std::unique_ptr<Node> makeFortHeroes(int64_t fortId);
/// Those who offer soldiers.
std::unique_ptr<Node> makeFortRecruits();

void openFortHeroInfo(const fortHeroData& hero);
/// Who did most damage in the last trial of a kind of hero.
void openFortRank(int64_t herotype);
/// The soldiers that a hero offers.
void openFortSoldiers(const fortHeroSoldierData& hero);

/// Where he fights, by the `battletype` of a HERO row.
std::string battleTypeName(int64_t battletype);
