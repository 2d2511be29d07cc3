/*
 * Asks how many soldiers of one kind to dismiss and sends the order. Each update of the window
 * takes the range from the soldiers the player has at that moment, and slider, button and update
 * all end in updateNum, which rewrites the question and the number.
 */
#include "common/blocks/AmountPicker.h"
#include "common/request.h"
#include "model/formatText.h"
#include "model/records/soldiers.h"
#include "model/state/soldiers.h"
#include "model/text.h"
#include "protocol/build.h"
#include "troops/windows.h"

namespace {

/// How many soldiers of a kind are dismissed.
class armyDissolveLayer final : public View {
 public:
  using View::View;
  void setSoldier(int64_t soldier) {
    soldier_ = soldier;
    shows([this] {
      const auto known = soldierState().soldierData[soldier_];
      // A kind the player no longer has gives a maximum of 0, which is below the minimum of 1; the
      // button therefore checks the count itself.
      count_.setRange(1, known ? known->num : 0);
      setText("max_label", "/" + me::formatThousands(count_.most()));
      updateNum();
    });
  }

 private:
  void init() override {
    closeOn({"fixLayout"});
    onClick("maxBtn", [this] {
      count_.set(count_.most());
      updateNum();
    });
    onClick("btn_ok", [this] {
      // Nothing is sent for a count below 1, but the window closes either way, without waiting for
      // an answer.
      if (count_.count() >= 1) sendCommand(build::MSG_CITY_SOLIDER_DEL(soldier_, count_.count()));
      close();
    });
  }
  void updateNum() {
    const std::string count = me::formatThousands(count_.count());
    const Value& row = cfgStore().row(CfgType::CFG_SOLDIER, soldier_);
    setText("name", formatText("askDismissSoldiers"_text, count, row["name"].toText()));
    setText("Text_EditBox", count);
  }

  int64_t soldier_ = 0;
  AmountPicker count_{*this,
                      {.slider = "Slider_worker", .rounding = AmountPicker::Rounding::down},
                      own([this](int64_t) { updateNum(); })};
};

}  // namespace

void openDissolve(int64_t soldier) {
  winMgr::openOnce<armyDissolveLayer>([=](armyDissolveLayer& window) { window.setSoldier(soldier); });
}
