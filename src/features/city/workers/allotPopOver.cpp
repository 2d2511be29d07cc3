/*
 * Lets the player pick a number of workers for one place and shows what that number would bring.
 * The place is copied in when the window opens; the picker starts from its present workers and
 * calls showEffect() when the choice changes. Nothing reaches the server until the button sends
 * the chosen count.
 */
#include "city/workers/allotPopOver.h"

#include "city/city.h"
#include "common/winMgr.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/Journey.h"
#include "model/economy.h"
#include "model/state/buildings.h"
#include "model/text.h"
#include "protocol/build.h"

void allotPopOver::init() {
  onClick("fixLayout", [this] { close(); });
  onClick("btn_ok", [this] { send(); });
}

void allotPopOver::initWithData(Workplace place) {
  place_ = std::move(place);
  const bool isSite = place_.job == JOB_BUILDER;
  setText("name", place_.def["name"].toText());
  setText("job", jobNameTexts[place_.job - 1]);
  std::string tips;
  for (const Value& row : cfgStore()[CfgType::BUILDING_TIPS].items())
    if (row["type"] == place_.def["type"]) tips = row["tips"].toText();
  setText("Text_tips", isSite ? "moreBuildersAreFaster"_text : tips);
  // The place has to be stored before this, because showEffect() reads its limits and its job.
  picker_.set(place_.workers, place_.workers.present);
  showEffect();
  every(1, [this, isSite](double, bool) {
    // A site whose entry has gone from the building list is finished, so the window closes;
    // otherwise the remaining time is worked out anew each second.
    const bool isBuilt = isSite && !buildingState().buildingDateLine[place_.plot];
    isBuilt ? close() : showEffect();
  });
}

void allotPopOver::showEffect() {
  me::setBtnEnabled(widget("btn_ok"), picker_.canBeHad());
  setText("Text_xiaolv2", efficiency(picker_.count(), place_.workers.most));
  std::string what, effect;
  // Running work takes precedence over hourly output. If neither applies, both strings stay empty
  // and clear the labels.
  if (const auto seconds = place_.secondsLeft(picker_.count())) {
    what = "timeRemaining"_text;
    effect = me::formatTimeLeft(*seconds);
  } else if (place_.job <= JOB_HEWER) {
    what = "outputAnHour"_text;
    effect = me::formatThousands(getOutputByWorkers(double(picker_.count()), place_.def));
  }
  setText("Text_desc", what);
  setText("Text_time", effect);
}

void allotPopOver::send() {
  sendCommand(build::CITY_BUILDING_FARMERCHANGE(Value::list({workersWanted(place_, picker_.count())})));
  close();
}

void openWorkers(const Workplace& place) {
  winMgr::openOnce<allotPopOver>([&](allotPopOver& window) { window.initWithData(place); });
}

void openWorkers(int64_t plot) {
  if (const auto place = workplaceAt(plot)) openWorkers(*place);
}
