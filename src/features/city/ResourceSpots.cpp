/*
 * Matches the resource views in the city with the user's records, one view for a place. A pass
 * first closes the views whose record is gone or used up, then updates the remaining ones and
 * makes new ones on their plots. It runs as a build step, on show and on the server's update
 * message.
 */
#include "city/ResourceSpots.h"

#include "city/CityBuildings.h"
#include "city/CityWorkers.h"
#include "city/cityView.h"
#include "model/PlayerData.h"

void ResourceSpots::init() {
  onBuild(BuildStep::spots, "initResourcePoint", [this] { initResourcePoint(); });
  onScene({MsgType::CITY_RAND_RESOURCE_UPDATE}, [this] { initResourcePoint(); });
}

void ResourceSpots::initResourcePoint() {
  // An exhausted record still counts while its outValue is above 0.
  const auto lasts = [](const randResourceData* record) {
    return record && (record->work != RES_STATE_EXHAUSTED || record->outValue > 0);
  };
  // True in the first pass only; new views hand it to setSpotState.
  const bool before = !std::exchange(shown_, true);
  std::erase_if(spots_, [&](const auto& entry) {
    const auto& [place, spot] = entry;
    if (lasts(user().cityRandResource[place].get())) return false;
    city().part<CityWorkers>().releaseFarmers(place);
    spot->close();
    return true;
  });
  for (const auto& [place, record] : user().cityRandResource) {
    if (!lasts(record.get())) continue;
    // For a new place this adds a null entry, which is either filled below or erased again if the
    // plot is missing.
    resMoudle*& spot = spots_[place];
    if (spot) {
      spot->initWithData(record);
      if (spot->getSpotState() != record->work) spot->setSpotState(record->work);
      continue;
    }
    const Node* plot = city().part<CityBuildings>().getCroundworkById(place);
    if (!plot) {
      spots_.erase(place);
      continue;
    }
    auto made = makeView<resMoudle>("zg.csb", city());
    spot = &*made;
    spot->node().setAnchor({0, 0});
    spot->node().setPosition(plot->position());
    spot->initWithData(record);
    // The layer owns the view from here on; spots_ keeps a bare pointer, so an entry has to go
    // when its view is closed.
    city().buildLayer().add(made.release());
    spot->setSpotState(record->work, before);
  }
}
