/*
 * Counts down the study of a technology and offers to finish it for gems or to shorten it with
 * items. refresh describes the technology and starts the countdown, whose text callback also
 * renews the percentage and the price, so these move without another refresh. refresh and both
 * orders look the study up again first, and close the window if it is over.
 */
#include <fmt/format.h>

#include <cmath>

#include "common/blocks/countdown.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "items/items.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/buildings.h"
#include "model/state/buildings.h"
#include "model/techMgr.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "troops/research/windows.h"

namespace {

/// A technology that is being studied, and what makes that shorter.
class techingView final : public View {
 public:
  using View::View;

  void setTech(int64_t techid) {
    techid_ = techid;
    shows([this] { refresh(); });
  }

 private:
  void init() override;
  void refresh();
  void finishNow();
  void speedUp();

  int64_t techid_ = 0;
};

void techingView::init() {
  closeOn({"close", "fixLayout"});
  onClick("Button_immediately", [this] { finishNow(); });
  onClick("Button_useTools", [this] { speedUp(); });
}

int64_t finishingPrice(const techData& tech) {
  // The deadline counts in milliseconds and the price in seconds: 90'000 left are priced as 90.
  return gemsFor({.time = double(tech.countdown.left()) / 1000, .index = PRICE_TECH_TIME});
}

void techingView::refresh() {
  const auto tech = techMgr::getStudiedTech(techid_);
  if (!tech) return close();
  const Value& row = tech->getDef();
  describeTech(*this, row, techMgr::getTechLevel(techid_), techMgr::getMaxTechLevel(techid_));

  // The study knows the plot it runs on. The whole time is worked out from the workers there now,
  // and an empty plot counts as none.
  const auto building = buildingState().building[tech->buildIndex];
  const double whole = getTechTimeByWorkers(row, building ? double(building->worker) : 0);
  const auto showProgress = [this, whole](double left) {
    // With 200 seconds in all, 50 left give 75 percent. If the whole is reckoned shorter than what
    // is left, say 250 of 200, the result of -25 is held at 0.
    const double percent = whole > 0 ? std::clamp(100 * (1 - left / whole), 0.0, 100.0) : 0;
    // Rounded down, so that 99.9 still reads 99 and 100 appears only when no time is left.
    setText("Text_Time_bar", formatText("percent"_text, std::floor(percent)));
    // Asks for the study again, because the callback runs long after refresh and the study may
    // have ended by then.
    if (const auto tech = techMgr::getStudiedTech(techid_))
      setText("Text_Gem", me::formatThousands(finishingPrice(*tech)));
    return me::formatTimeLeft(left);
  };
  // The countdown drives both text and bar, and closes the window when it runs out.
  countDown(
      widget<Text>("Text_Time"), tech->countdown,
      {.text = showProgress, .bar = widget<Bar>("Image_Loading"), .wholeSeconds = whole, .onEnd = own([this] {
                                                                                           close();
                                                                                         })});
}

void techingView::finishNow() {
  const auto tech = techMgr::getStudiedTech(techid_);
  if (!tech) return close();
  // The price is that of the moment of the tap. The plot is copied now because the order names the
  // plot, not the technology, and is sent only later, from the callback.
  spendGems(finishingPrice(*tech), own([this, plot = tech->buildIndex] {
              sendCommand(build::CITY_QUICK_GEM(plot));
              close();
            }));
}

void techingView::speedUp() {
  const auto tech = techMgr::getStudiedTech(techid_);
  if (!tech) return close();
  // Without a fitting item the window stays open and only a tip appears.
  if (getSpeedUpItems(BUILD_STATE_STUDY).empty()) return showTip("noSuchSpeedUps"_text);
  openSpeedUp(tech->buildIndex);
  close();
}

}  // namespace

// Both effects come from one row: "beforetxt" is what holds during the study, "successtxt" what it
// will bring.
void describeTech(View& window, const Value& row, int64_t level, int64_t highest) {
  window.setText("Text_toolsName", row["name"].toText());
  window.setText("Text_toolsDesc", row["desc"].toText());
  window.setText("Text_title_cur", "curEffectWord"_text + " " + row["beforetxt"].toText());
  window.setText("Text_title_next", "nextEffectWord"_text + " " + row["successtxt"].toText());
  window.setText("Text_toolsNum", fmt::format("{}{}/{}", getLvPrefix(), level, highest));
  window.widget<Image>("Image_Icon").setPicture(techIcon(row["icon"]));
}

void openRunningStudy(int64_t techid) {
  winMgr::openOnce<techingView>([&](techingView& window) { window.setTech(techid); });
}
