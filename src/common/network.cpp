/*
 * Fetches JSON from web addresses, completes the addresses of servers and offers a player who lost
 * the connection another try or the login. The box for this lives in the overlay and is known by
 * its node's name. Showing it begins by removing the one before, so there is one at a time.
 */
#include "common/network.h"

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "model/UserDataModel.h"
#include "protocol/Connection.h"

HttpRequest me::httpGetJson(const std::string& url, Owned<void(const Value&)> onOk, Owned<void()> onFail) {
  return engine().http.get(url, [onOk = std::move(onOk), onFail = std::move(onFail)](const HttpReply& reply) {
    const Value json = reply ? parseJson(reply.body) : Value();
    json ? onOk(json) : onFail();
  });
}

std::string me::prepareServerUrl(std::string_view address) {
  constexpr std::string_view blanks = " \t\r\n";
  const size_t begin = std::min(address.find_first_not_of(blanks), address.size());
  // A text of blanks alone ends up empty: begin is then its size, where substr is still allowed,
  // and npos + 1 wraps to 0.
  address = address.substr(begin, address.find_last_not_of(blanks) + 1 - begin);
  return address.empty() || address.find("://") != address.npos ? std::string(address)
                                                                : "http://" + std::string(address);
}

static constexpr std::string_view netInterrupt = "netInterrupt";

void me::showNetInterrupt() {
  hideNetInterrupt();
  client().reconnecting = nullptr;
  MessageBox& box = showOkCancelBox("connectionLost"_text, [](bool again) {
    if (!again) return userDataModel().logoutAndRestart();
    client().reconnecting = showWaitMask();
    gameConn().reconnect();
  });
  box.widget<Button>("btn_ok").setTitle("tryAgain"_text);
  box.widget<Button>("btn_cancel").setTitle("backToLogin"_text);
  box.node().setName(std::string(netInterrupt));
  // Above the wait mask at 5 and below the tips at 10.
  constexpr int64_t belowOtherBoxes = 6;  // which may say why
  box.node().setZ(belowOtherBoxes);
}

void me::hideNetInterrupt() {
  // The loop ends with the removal, which changes the list it walks.
  for (auto& child : engine().overlay().children())
    if (child->name() == netInterrupt) return child->remove();
}
