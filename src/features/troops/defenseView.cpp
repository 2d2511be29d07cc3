#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "troops/troops.h"

namespace {

/// The defence of the city wall. The server tells nothing of it yet, so that its buttons only explain.
class defenseView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close"});
    setText("Text_defNum", "--/--");
    for (auto [button, text] : {std::pair{"Button_ask", "higherGateStrongerWall"_text},
                                {"Button_fire", "wallDoesNotBurn"_text},
                                {"Button_imm", "wallNeedsNoRepair"_text},
                                {"Button_powerup", "upgradeGateForWall"_text}})
      onClick(button, [text = text] { showTip(text); });
  }
};

}  // namespace

void openWallDefence() { winMgr::openOnce<defenseView>(); }
