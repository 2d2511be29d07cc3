#pragma once

#include "model/state/cross.h"
#include "model/state/resources.h"
#include "model/state/role.h"
#include "model/state/scene.h"

/// The signed-in player himself. What else the client knows of him is told by its family: allianceState(),
/// runeState().
struct PlayerData : RoleState, ResourceState, CrossState, SceneState {};

const PlayerData& user();
