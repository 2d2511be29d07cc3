// What the windows about the guards share.
#pragma once

#include "model/ById.h"
#include "protocol/Value.h"

/// The tutorial of the guards goes on if it waits at that step.
void guardGuideFrom(int64_t step);
/// The same once the window that closes is gone.
void guardGuideAfter(int64_t step);

/// Who guards the city. `guards`: the content of MSG_GUARD_ARMY_INIT.
void openGuardChoice(const Value& guards);
/// How the server has filled them up.
void openGuardRecord();
void openGuardTechs();
/// `tech`: its place in user().guard_tech.
void openGuardTechUpgrade(size_t tech);
