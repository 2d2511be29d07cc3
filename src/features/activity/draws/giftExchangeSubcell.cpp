/*
 * Sends the typed gift code to the server and empties the field when the answer is handled.
 */
#include "activity/ActivityPanel.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/TextField.h"
#include "protocol/build.h"

namespace {

/// Redeems a gift code. The player's state tells what came of it.
class giftExchangeSubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    onClick("Button_exchange", [this] { redeem(); });
  }
  // Nothing shown here comes from the activity's content, so a refresh leaves a half-typed code
  // alone.
  void refresh() override {}
  void redeem() {
    const std::string code = code_.text();
    if (code.empty()) return showTip("enterCode"_text);
    request(build::EXCHANGE_ACTIVITY(code), own([this](const Value&) { code_.setText(""); }),
            {.button = widget("Button_exchange")});
  }

  TextField& code_ = widget<TextField>("code");
};

const Activities<giftExchangeSubcell> giftExchange{ACTIVITY_ID_GIFT_EXCHANGE};

}  // namespace
