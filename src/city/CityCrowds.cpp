/*
 * Takes the calls about soldiers and guards with empty bodies.
 */
#include "city/CityCrowds.h"

void CityCrowds::init() {}
void CityCrowds::addTrainedSoldier(int64_t, int64_t) {}
void CityCrowds::showSoldierCrowds() {}
void CityCrowds::checkShowGuards() {}
void CityCrowds::onHide() {}
