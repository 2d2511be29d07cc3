/*
 * Builds the addresses of requests as plain strings; nothing is sent here. Account requests pass
 * through `accountUrl`, which puts the path behind the configured server, and `withQuery`, which
 * appends the escaped parameters. Checking and translating texts may use servers named in the
 * store, with the account server as the fallback, and their text is encoded by `typed`.
 */
#include "common/accountUrls.h"

#include <initializer_list>
#include <utility>

#include "common/Client.h"
#include "common/text/replaced.h"
#include "engine/net/url.h"
#include "model/state/login.h"

namespace {

using Query = std::initializer_list<std::pair<std::string_view, Value>>;

// The first pair gets '?' and the exchange leaves '&' for the rest: "/x" with sid 3 and pid 1
// becomes "/x?sid=3&pid=1". Values are escaped but keys are not, so keys have to be plain names.
// `url` must not have a query yet.
std::string withQuery(std::string url, Query query) {
  char separator = '?';
  for (const auto& [key, value] : query) {
    url.append({std::exchange(separator, '&')}).append(key).append("=").append(urlEncode(value.toText()));
  }
  return url;
}

// `query` only refers to an array that lives until the end of the calling expression, so write the
// list in the call itself and don't keep it. The server and the path are joined as they are; the
// slash between them comes from `path`.
std::string accountUrl(std::string_view path, Query query = {}) {
  return withQuery(client().options.accountServerUrl + std::string(path), query);
}

/// Which shop the game came from, and for which part of the world it was made.
Value source() {
  // An empty entry is sent as the text "NAN", so the parameter is there in either case.
  const std::string channel = client().phone.getMetaData("UMENG_CHANNEL");
  return channel.empty() ? "NAN" : channel;
}
Value region() {
  const std::string region = client().phone.getMetaData("regiontype");
  return region.empty() ? "0" : region;
}

}  // namespace

namespace accountUrlBuilder {

std::string autoRegUrl() { return accountUrl("/autoReg", {{"source", source()}, {"kxtype", region()}}); }

std::string regUrl(std::string_view account, std::string_view pwd) {
  return accountUrl("/reg", {{"account", account}, {"pwd", pwd}, {"source", source()}, {"kxtype", region()}});
}

std::string loginUrl(std::string_view account, std::string_view pwd, int64_t sid) {
  return accountUrl(
      "/login",
      {{"account", account}, {"pwd", pwd}, {"sid", sid}, {"source", source()}, {"kxtype", region()}});
}

std::string quickLoginUrl(int64_t sid) {
  return accountUrl("/quickLogin", {{"sid", sid}, {"source", source()}, {"kxtype", region()}});
}

std::string updatePwdUrl(std::string_view account, std::string_view pwd, std::string_view newPwd) {
  return accountUrl("/updatepwd", {{"account", account}, {"pwd", pwd}, {"newPwd", newPwd}});
}

std::string changeAccUrl(std::string_view idToken, int64_t sid) {
  return accountUrl("/google/changeAccount", {{"idToken", idToken}, {"sid", sid}});
}

std::string accountBindingUrl(std::string_view account, int64_t uid) {
  return accountUrl("/google/bindings", {{"account", account}, {"uid", uid}});
}

// Carries no "kxtype", unlike the other sign-in requests.
std::string loginYjUrl(std::string_view token, int64_t sid) {
  return accountUrl("/login_yj", {{"token", token}, {"sid", sid}, {"source", source()}});
}

std::string sdkLoginUrl(std::string_view token, int64_t sid, int64_t pid) {
  return accountUrl(
      "/sdkLogin",
      {{"token", token}, {"sid", sid}, {"pid", pid}, {"source", source()}, {"kxtype", region()}});
}

std::string googleLoginUrl(std::string_view idToken, int64_t sid, int64_t pid) {
  return accountUrl(
      "/google/sdkLogin",
      {{"idToken", idToken}, {"sid", sid}, {"pid", pid}, {"source", source()}, {"kxtype", region()}});
}

std::string serversUrl(std::string_view ver, int64_t language) {
  return accountUrl("/servers", {{"ver", ver}, {"language", language}, {"kxtype", region()}});
}

// Has the same path as `serversUrl`; only the parameters tell the two requests apart.
std::string serversSourceUrl(std::string_view ver) {
  return accountUrl("/servers", {{"ver", ver}, {"source", source()}});
}

std::string roleInfosUrl(std::string_view account) {
  return accountUrl("/role/infos", {{"account", account}});
}

// The language is part of the path here, not a parameter: "en" leads to "/notice_en.jsp".
std::string noticeUrl() { return accountUrl("/notice_" + engine().texts.language() + ".jsp"); }

/// As browsers send what was typed.
static std::string typed(std::string_view text) {
  // The order matters: line ends are widened while they are still characters, and spaces become
  // "+" only after encoding, so that the plus signs put in here aren't escaped themselves.
  return replaced(urlEncode(replaced(std::string(text), "\n", "\r\n")), "%20", "+");
}

std::string textCheckUrl(std::string_view kind, std::string_view text, std::string_view userId) {
  const std::string server = client().store.text("textCheckServerUrl", client().options.accountServerUrl);
  // The account of the current token goes first; `userId` counts only where the token has none.
  const Value& account = loginState().curToken["cn"]["account"];
  // `kind` becomes part of the path without escaping, so it has to be one of the fixed names.
  return server + "/ck/pelko-checker/" + std::string(kind) + "?content=" + typed(text) +
         "&userId=" + urlEncode(account ? account.toText() : userId);
}

// Undoes the line ends of `typed`. Decoding comes first, because an escaped "\r\n" can't be found
// before.
std::string checkedText(std::string_view reply) { return replaced(urlDecode(reply), "\r\n", "\n"); }

std::string translateUrl(std::string_view text) {
  // One of two outside services; they name the languages differently.
  const bool second = client().store.whole("translateService") == 2;
  const std::string& language = engine().texts.language();
  // Only "tn" depends on the service: "zh-TW" for the second, "cht" for the other. A language that
  // isn't listed here is translated into "en".
  const std::string to = language == "cn"   ? "zh"
                         : language == "yn" ? "id"
                         : language != "tn" ? "en"
                         : second           ? "zh-TW"
                                            : "cht";
  return client().store.text("translateServerUrl", client().options.accountServerUrl) +
         (second ? "/pelko-fanyi/googlefanyi" : "/pelko-fanyi/baidufanyi") + "?q=" + typed(text) +
         "&from=auto&to=" + to;
}

}  // namespace accountUrlBuilder
