/*
 * Shows one running study of the alliance: its countdown, what a speed-up takes and brings, and
 * the gems for ending it now. openRunningAllianceStudy hands the id to setTech, which registers
 * refresh to fill the widgets from the shared technology state. Both buttons and refresh go
 * through studied(), which is null once the technology is no longer being studied: refresh then
 * changes nothing, the price is 0 and speedUp closes the window.
 */
#include "common/blocks/countdown.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/state/alliance.h"
#include "model/state/techs.h"
#include "model/techMgr.h"
#include "protocol/build.h"
#include "troops/research/allianceTechs.h"
#include "troops/research/windows.h"

namespace {

/// A technology that the alliance studies. Every member can make that shorter a few times a day.
class techingView_Alliance final : public View {
 public:
  using View::View;

  void setTech(int64_t techid);

 private:
  void init() override;
  void refresh();
  std::shared_ptr<const familyTechData> studied() const;
  int64_t price() const;
  void speedUp();

  int64_t techid_ = 0;
  // Points into the shared table, and at its first entry from the start, so it is never null
  // before the first refresh.
  const Resource* cost_ = &resources[0];
};

void techingView_Alliance::init() {
  closeOn({"close", "fixLayout"});
  onEvent(News::closeAlliance, [this] { close(); });
  onClick("btn_speedUp", [this] { speedUp(); });
  onClick("Button_immediately", [this] {
    // The price is worked out at the click from the time left then, not taken from the number on
    // the screen.
    spendGems(price(), own([this] {
                sendCommand(build::FAMILY_TECH_UPDATING_SPEED(techid_));
                close();
              }));
  });
  // What is studied is told after all technologies.
  onMessage({MsgType::FAMILY_TECH_UPDATING, MsgType::FAMILY_FINISH_UPDATING}, [this](const Value&) {
    // Either message may be about another technology, so the window closes only when its own is no
    // longer studied.
    if (!isAllianceStudying(techid_)) close();
  });
  onMessage(MsgType::ALLIANCE_TECH_SPEED_UP, [](const Value& c) {
    showTip(formatText("contributionAndTime"_text, c["gongxian"], c["timeshort"]));
  });
}

void techingView_Alliance::setTech(int64_t techid) {
  techid_ = techid;
  const int64_t degree = allianceState().familyDegree;
  // Both ends count: degrees 1 and 6 give true, 0 and 7 give false.
  showRecommendation(*this, techid, degree >= 1 && degree <= 6);
  shows([this] { refresh(); });
}

std::shared_ptr<const familyTechData> techingView_Alliance::studied() const {
  return isAllianceStudying(techid_) ? techState().familyTechServerDatas[techid_] : nullptr;
}

int64_t techingView_Alliance::price() const {
  const auto tech = studied();
  // The countdown is in milliseconds and the price request in seconds: 90000 left is priced as 90.
  return tech ? gemsFor({.time = double(tech->countdown.left()) / 1000, .index = PRICE_TECH_TIME}) : 0;
}

void techingView_Alliance::refresh() {
  const auto tech = studied();
  if (!tech) return;
  const Value& row = tech->getDef();
  describeTech(*this, row, techMgr::getFamilyTechLevel(techid_), techMgr::getMaxFamilyTechLevel(techid_));
  me::setBtnEnabled(widget("Button_immediately"), decidesOnTechs());
  // Kept for speedUp, which has to send the resource whose amount and picture are shown here.
  cost_ = &resourceOfNow();
  setText("text_times_left", formatPercent("speedUpsLeftToday"_text, techState().allTechTimesLeft));
  setText("text_num_need", me::formatThousands(row[cost_->name].toNumber()));
  setText("text_num_out1", me::formatThousands(contributionFor(row)));
  setText("text_num_out2", formatText("seconds"_text, row["timeshort"]));
  widget<Image>("img_res_need").setPicture(std::string(cost_->picture));
  // The price falls with the time left, so it is written again whenever the countdown asks for its
  // text.
  const auto showTime = [this](double left) {
    setText("Text_Gem", me::formatThousands(price()));
    return me::formatTimeLeft(left);
  };
  countDown(widget<Text>("Text_Time"), tech->countdown,
            {.text = showTime,
             .bar = widget<Bar>("Image_Loading"),
             .wholeSeconds = row["time"].toNumber(),
             .onEnd = own([this] { close(); })});
}

void techingView_Alliance::speedUp() {
  const auto tech = studied();
  if (!tech) return close();
  if (techState().allTechTimesLeft <= 0) return showTip("cantSpeedResearchUpToday"_text);
  request(build::ALLIANCE_TECH_SPEED_UP(techid_, cost_->id, tech->getDef()[cost_->name]), {},
          {.button = widget("btn_speedUp")});
}

}  // namespace

void openRunningAllianceStudy(int64_t techid) {
  winMgr::openOnce<techingView_Alliance>([&](techingView_Alliance& window) { window.setTech(techid); });
}
