/*
 * Shows what an orchard or a mine still holds, filled once from its record when the window opens.
 * A spot being worked counts down live, while another one shows a fixed amount and no time row.
 */
#include "city/resMoudle.h"
#include "city/screens.h"
#include "common/blocks/countdown.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "model/records/resources.h"
#include "model/text.h"

namespace {

/// What is left at an orchard or a mine of the city.
class resInfoLayer final : public View {
 public:
  using View::View;
  void initWithData(const randResourceData& spot);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

void resInfoLayer::initWithData(const randResourceData& spot) {
  const Value& row = spot.getDef();
  const double out = row["out"].toNumber(), seconds = row["time"].toNumber();
  const bool isFood = row["type"].toInt() == 1;
  widget<Image>("rIcon").setPicture(isFood ? "gongyong_tubiao_liangshi.png" : "gongyong_tubiao_jingbi.png");
  setText("farmer", "x" + row["worker"].toText("0"));

  if (spot.work == RES_STATE_WORK) {
    countDown(widget<Text>("needtime"), spot.leftTime);
    // The rest shrinks evenly with the time: 1200 in 600 seconds with 150 seconds left shows 300.
    countDown(widget<Text>("production"), spot.leftTime, {.text = [out, seconds](double left) {
                return me::formatShortNumber(left > 0 ? std::floor(left * out / seconds) : 0);
              }});
  } else {
    // Here value is what has already been taken: 1200 less 300 shows 900, and never below zero.
    setText("production", me::formatShortNumber(std::max(0.0, out - double(spot.value))));
    widget("timeRow").setVisible(false);
    // The worker row moves up into the gap left by the time row.
    widget("workerRow").setY(widget("timeRow").position().y);
  }
}

}  // namespace

void openSpotInfo(const randResourceData& spot) {
  winMgr::openOnce<resInfoLayer>([&spot](resInfoLayer& window) { window.initWithData(spot); });
}
