/*
 * Asks the text service over HTTP about a name and runs `then` once the name is approved, or at
 * once where the check is off. A refusal, an unclear reply or a failed request shows a tip
 * instead.
 */
#include "common/text/checkName.h"

#include "common/Client.h"
#include "common/accountUrls.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "engine/core/Engine.h"
#include "model/PlayerData.h"
#include "model/records/tasks.h"

void checkName(const std::string& name, Callback<void()> then) {
  const bool isChecked =
      user().newBtnIDs.contains(BTN_ID_TEXT_CHECK) && client().phone.getMetaData("regiontype") == "0";
  if (!isChecked) return then();
  const std::string url = accountUrlBuilder::textCheckUrl("checkNick", name, std::to_string(user().uid));
  const auto tell = [](const char* text) { showTip(engine().texts.get(text)); };
  me::httpGetJson(
      url,
      [then, tell](const Value& reply) {
        // -1 is neither of the two known answers, so a reply without a usable number gets its own
        // tip.
        const int64_t result = reply["rs"].toInt(-1);
        result == 1 ? then() : tell(result == 0 ? "tid94055" : "tid94057");
      },
      [tell] { tell("tid94056"); })
      .detach();
}
