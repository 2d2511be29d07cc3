// The families of messages. The rules of each stand in the file of its name in handlers/, what they
// fill in the files of the same name in state/ and records/.
#pragma once

#include "model/rules.h"

Rules roleRules();
Rules alertRules();
Rules lookRules();
Rules buildingRules();
Rules resourceRules();
Rules soldierRules();
Rules techRules();
Rules itemRules();
Rules mapRules();
Rules fortRules();
Rules kingdomRules();
Rules rallyRules();
Rules heroRules();
Rules mailRules();
Rules chatRules();
Rules allianceRules();
Rules taskRules();
Rules activityRules();
Rules paymentRules();
Rules runeRules();
Rules rankRules();
Rules crossRules();

inline constexpr Rules (*families[])() = {
    roleRules,    alertRules, lookRules, buildingRules, resourceRules, soldierRules,
    techRules,    itemRules,  mapRules,  fortRules,     kingdomRules,  rallyRules,
    heroRules,    mailRules,  chatRules, allianceRules, taskRules,     activityRules,
    paymentRules, runeRules,  rankRules, crossRules};
