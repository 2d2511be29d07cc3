/*
 * Makes a plain buildingObj on the zb.csb layout, whatever the plot.
 */
#include "city/buildings/buildingFactory.h"

Made<buildingObj> createBuilding(cityView& city, int64_t plot) {
  return Made<buildingObj>(engine().layouts.load("zb.csb"), city, plot);
}
