// What the windows about the guards share.
#pragma once

#include "model/ById.h"
#include "model/state/techs.h"
#include "protocol/Value.h"

/// How the server has filled them up.
void openGuardRecord();
void openGuardTechs();
/// `tech`: its place in techState().guard_tech.
void openGuardTechUpgrade(size_t tech);
