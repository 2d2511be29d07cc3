#pragma once

#include "model/records/activities.h"
#include "model/records/alliance.h"
#include "model/records/buildings.h"
#include "model/records/chat.h"
#include "model/records/cross.h"
#include "model/records/forts.h"
#include "model/records/heroes.h"
#include "model/records/items.h"
#include "model/records/kingdom.h"
#include "model/records/login.h"
#include "model/records/looks.h"
#include "model/records/mail.h"
#include "model/records/map.h"
#include "model/records/payments.h"
#include "model/records/rallies.h"
#include "model/records/ranks.h"
#include "model/records/resources.h"
#include "model/records/role.h"
#include "model/records/runes.h"
#include "model/records/scene.h"
#include "model/records/soldiers.h"
#include "model/records/tasks.h"
#include "model/records/techs.h"

/// What the client knows of the signed-in player. Every family of messages has a struct of its own and fills
/// it; all are read in one place, as user().food.
struct PlayerData : RoleState,
                    LooksState,
                    BuildingState,
                    ResourceState,
                    SoldierState,
                    TechState,
                    ItemState,
                    MapState,
                    FortState,
                    KingdomState,
                    RallyState,
                    HeroState,
                    MailState,
                    ChatState,
                    AllianceState,
                    TaskState,
                    ActivityState,
                    PaymentState,
                    RuneState,
                    RankState,
                    CrossState,
                    SceneState,
                    LoginState {};

PlayerData& user();
