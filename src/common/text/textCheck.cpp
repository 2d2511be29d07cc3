/*
 * Sends names and texts to the text service and goes on with `then` once the answer allows it;
 * otherwise the player sees a tip. Where the check is off, `then` runs before the function
 * returns, and the caller gets an empty request.
 */
#include "common/text/textCheck.h"

#include "common/Client.h"
#include "common/accountUrls.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "model/PlayerData.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"

static bool isCheckOn() {
  return taskState().newBtnIDs.contains(BTN_ID_TEXT_CHECK) && client().phone.getMetaData("regiontype") == "0";
}

static HttpRequest ask(std::string_view kind, const std::string& text, Owned<void(const Value&)> then) {
  return me::httpGetJson(accountUrlBuilder::textCheckUrl(kind, text, std::to_string(user().uid)),
                         std::move(then), [] { showTip("textCouldNotBeChecked"_text); });
}

HttpRequest checkName(const std::string& name, Owned<void()> then) {
  if (!isCheckOn()) return then(), HttpRequest();
  return ask("checkNick", name, ownerless([then](const Value& reply) {
               constexpr int64_t refused = 0, allowed = 1;
               // -1 matches neither constant, so a reply without a usable result asks the player
               // to try later.
               const int64_t result = reply["rs"].toInt(-1);
               if (result == allowed) return then();
               showTip(result == refused ? "someWordsCantBeUsed"_text : "textNotCheckedTryLater"_text);
             }));
}

HttpRequest checkText(const std::string& text, Owned<void(const std::string&)> then) {
  // An empty text must skip the service, since an empty answer below counts as a failed check.
  if (!isCheckOn() || text.empty()) return then(text), HttpRequest();
  return ask("checkChat", text, ownerless([then](const Value& reply) {
               const std::string clean = accountUrlBuilder::checkedText(reply["cn"].text());
               clean.empty() ? showTip("textCouldNotBeChecked"_text) : then(clean);
             }));
}
