/*
 * Lets the player pick a number of waves with a slider and sends it to the server. chooseWaves()
 * opens the window and hands it the current count; from then on the picker holds the number.
 */
#include "activity/contests/invasion.h"
#include "common/blocks/AmountPicker.h"
#include "common/request.h"
#include "common/winMgr.h"
#include "protocol/build.h"

namespace {

class allotTimesSet final : public View {
 public:
  using View::View;
  void setCurWave(int64_t count) {
    constexpr int64_t most = 25;
    amount_.setRange(1, most);
    amount_.set(count);
    // Taken from the picker and not from the argument, so the label shows the number that the
    // button will send.
    setText("Text_EditBox", std::to_string(amount_.count()));
  }

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    onClick("btn_ok", [this] {
      sendCommand(build::MSG_SET_WAVE(amount_.count()));
      close();
    });
  }

  AmountPicker amount_{*this,
                       {.slider = "Slider_worker", .rounding = AmountPicker::Rounding::down},
                       [this](int64_t count) { setText("Text_EditBox", std::to_string(count)); }};
};

}  // namespace

void chooseWaves(int64_t count) {
  winMgr::openOnce<allotTimesSet>([count](allotTimesSet& window) { window.setCurWave(count); });
}
