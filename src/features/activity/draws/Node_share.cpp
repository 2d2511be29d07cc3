/*
 * Opens a sharing window whose three buttons pass a platform number to `share`. That looks up the
 * texts, image and link of one promotion in the payment state and hands them to the phone's own
 * `shareTo`. The phone answers later with a result text, which decides the tip that the player
 * sees.
 */
#include "activity/activity.h"
#include "common/Client.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/records/payments.h"
#include "model/state/payments.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

constexpr int64_t promotion = 3;

/// Shares the game with friends, through the phone.
class Node_share final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    shows(build::POPULARIZE_ONFO_DATA());
    for (const auto& [button, platform] :
         {std::pair{"Button_sina", "0"}, {"Button_Wechat", "1"}, {"Button_Friend", "2"}})
      onClick(button, [platform = std::string(platform)] { share(platform); });
  }
  static void share(const std::string& platform);
};

/// The server hears of it once the player is back (`onShareReturn`).
void Node_share::share(const std::string& platform) {
  const auto entry = paymentState().popularizeData[promotion];
  // Without an entry for this promotion the click does nothing, on a phone or elsewhere.
  if (!entry) return;
  if (!client().phone.isAndroid() && !client().phone.isApple()) return showTip("onlyOnPhones"_text);
  // The part before the first bar and the one after it go out as separate arguments; a missing
  // part goes as an empty string.
  const auto words = me::splitStr(entry->text, '|');
  client().phone.sharePromotionId = promotion;
  // The signature names five Java strings and no return value, so the arguments must stay five, in
  // this order.
  client().phone.call({.method = "shareTo",
                       .signature = "(Ljava/lang/String;Ljava/lang/String;Ljava/lang/String;Ljava/lang/"
                                    "String;Ljava/lang/String;)V",
                       .arguments = {platform, words.empty() ? "" : words[0],
                                     words.size() < 2 ? "" : words[1], entry->image, entry->link},
                       .answer = [](const std::string& result) {
                         constexpr int64_t success = 200;
                         showTip(Value(result).toInt() == success ? "sharedThankYou"_text
                                                                  : "nothingWasShared"_text);
                       }});
}

}  // namespace

void openSharing() { winMgr::openOnce<Node_share>(); }
