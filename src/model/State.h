// For the rules alone: everybody else reads the player's state, and tells what he does.
#pragma once

#include "model/PlayerData.h"
#include "model/state/activities.h"
#include "model/state/alliance.h"
#include "model/state/buildings.h"
#include "model/state/chat.h"
#include "model/state/forts.h"
#include "model/state/heroes.h"
#include "model/state/items.h"
#include "model/state/kingdom.h"
#include "model/state/login.h"
#include "model/state/looks.h"
#include "model/state/mail.h"
#include "model/state/map.h"
#include "model/state/payments.h"
#include "model/state/rallies.h"
#include "model/state/ranks.h"
#include "model/state/runes.h"
#include "model/state/soldiers.h"
#include "model/state/tasks.h"
#include "model/state/techs.h"

/// All that the client knows of the signed-in player. Every family of messages has a struct of its own and
/// fills it.
struct State : PlayerData,
               LooksState,
               BuildingState,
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
               LoginState {};

State& state();
/// The same for what changes without a message, as the player does something: windows show it at once.
State& changed();
