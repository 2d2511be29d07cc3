// What the windows about the guards share.
#pragma once

#include <string>

#include "model/ById.h"
#include "protocol/Value.h"

/// A value of a lord's property as players read it. `row`: of LORD_INFO.
std::string propertyText(const Value& row, double value);

/// Who guards the city. `guards`: the content of MSG_GUARD_ARMY_INIT.
void openGuardChoice(const Value& guards);
/// How the server has filled them up.
void openGuardRecord();
void openGuardTechs();
/// `tech`: its place in user().guard_tech.
void openGuardTechUpgrade(size_t tech);
