/*
 * Answers the calls about workers with neutral values: no idle farmer, a default position and an
 * empty path.
 */
#include "city/CityWorkers.h"

void CityWorkers::init() {}
void CityWorkers::showPeasantPlant() {}
void CityWorkers::showMinerWork() {}
void CityWorkers::showWoodWork() {}
farmerMoudle* CityWorkers::getIdleFarmer() { return nullptr; }
void CityWorkers::releaseFarmers(int64_t) {}
Vec2 CityWorkers::crowds() const { return {}; }
std::vector<Vec2> CityWorkers::pathTo(int64_t) const { return {}; }
void CityWorkers::onSecond() {}
