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
  void setData(const soldierNumData& soldiers) {
    soldier_ = soldiers.defId;
    name_ = soldiers.getDef()["name"].toText();
    setMost(soldiers.num);
    count_.set(1);
    updateNum();
  }

 private:
  void init() override {
    closeOn({"fixLayout"});
    onMessage({MsgType::CITY_SOLDIER_UPDATE, MsgType::ROLE_INFO}, [this] {
      const auto known = soldierState().soldierData[soldier_];
      setMost(known ? known->num : 0);
      updateNum();
    });
    onClick("maxBtn", [this] {
      count_.set(count_.most());
      updateNum();
    });
    onClick("btn_ok", [this] {
      if (count_.count() >= 1) sendCommand(build::MSG_CITY_SOLIDER_DEL(soldier_, count_.count()));
      close();
    });
  }
  void setMost(int64_t most) {
    setText("max_label", "/" + me::formatThousands(most));
    count_.setRange(1, most);
  }
  void updateNum() {
    const std::string count = me::formatThousands(count_.count());
    setText("name", formatText("askDismissSoldiers"_text, count, name_));
    setText("Text_EditBox", count);
  }

  int64_t soldier_ = 0;
  std::string name_;
  AmountPicker count_{*this,
                      {.slider = "Slider_worker", .rounding = AmountPicker::Rounding::down},
                      own([this](int64_t) { updateNum(); })};
};

}  // namespace

void openDissolve(const soldierNumData& soldiers) {
  winMgr::openOnce<armyDissolveLayer>([&](armyDissolveLayer& window) { window.setData(soldiers); });
}
