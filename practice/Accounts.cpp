/*
 * Answers the web requests of an account service from accounts kept in memory: signing in and up,
 * guests, password changes, lists of lords, and fixed pages read from account.json. page() only
 * reads, while reply() may change accounts. Sealing a password is slow, so sealing() hands out a
 * job with copies of what it needs, and reply() expects its result in `sealed`. A sign-in gives
 * the lord a token, and tokens_ leads from it back to the lord. Tokens and seals pass through
 * keep() and decisions through verdict(), where a value already present wins over a new one.
 */
#include "practice/Accounts.h"
#include "practice/tables.h"

#include <crypt.h>
#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <memory>
#include <random>
#include <stdexcept>
#include <utility>

#include "engine/net/url.h"

namespace {

Value refusal(int rs, std::string_view textId = "") {
  verdict().refused = true;
  return Value::table({{"rs", rs}, {"cn", textId}});
}
Value success(Value cn) { return Value::table({{"rs", 1}, {"cn", std::move(cn)}}); }

/// A password that the player needn't know, or a token. Nobody can guess it.
std::string unguessable() {
  std::random_device chance;
  return fmt::format("{:08x}{:08x}{:08x}{:08x}", chance(), chance(), chance(), chance());
}

/// Empty if it can't be done.
std::string tryToSeal(const std::string& text, const std::string& salt) {
  const auto room = std::make_unique<crypt_data>();  // of this thread alone
  const char* sealed = crypt_rn(text.c_str(), salt.c_str(), room.get(), sizeof(crypt_data));
  return sealed ? sealed : "";
}
std::string sealedBy(const std::string& text, const std::string& salt) {
  std::string sealed = tryToSeal(text, salt);
  if (sealed.empty()) throw std::runtime_error("a password can't be sealed");
  return sealed;
}
std::string newSalt(const char* method = nullptr) {
  char salt[CRYPT_GENSALT_OUTPUT_SIZE];
  return crypt_gensalt_rn(method, 0, nullptr, 0, salt, sizeof salt);
}
constexpr size_t longestPassword = 100;

/// Knows no languages, but lets see that it was asked.
Value translated(const WebQuery& query) {
  const Value piece = Value::table({{"dst", fmt::format("[{}] {}", query("to"), query("q"))}});
  return Value::table({{"success", true}, {"result", Value::list({piece})}});
}

}  // namespace

Accounts::Accounts(const std::filesystem::path& folder, const Answers& answers, Worlds& worlds)
    : answers_(answers), worlds_(worlds), fixed_(dataFrom(folder / "account.json")) {
  const Value players = dataFrom(folder / "players.json");
  for (const auto& [name, player] : players.fields()) {
    const std::string account(name);
    // Taken as it stands: isRight() compares it with a sealed text, so the file has to hold the
    // seal and not the password.
    all_[account].password = player["password"].toText();
    for (const Value& lord : player["lords"].items()) lordOf(account, lord["sid"].toInt(), lord);
  }
}

Lord& Accounts::lordOf(const std::string& name, int64_t sid, const Value& info) {
  World& world = worlds_.try_emplace(sid, sid).first->second;
  // A known lord is returned as he is, and `info` is ignored. Only a new one uses up a number:
  // with lastUid_ at 41 he gets 42 and the counter follows, as `fresh` adds 1 or 0.
  const auto [known, fresh] = all_[name].lords.try_emplace(sid, world, name, lastUid_ + 1, info);
  lastUid_ += fresh;
  return known->second;
}

// The token decides. Only where a verdict was already given, and wasn't a no, do the account and
// server suffice without a known token.
Lord* Accounts::lordOf(const Value& login) {
  if (!verdict().granted.value_or(true)) return nullptr;
  if (const auto known = tokens_.find(login["token"].text()); known != tokens_.end()) return known->second;
  const auto account = all_.find(login["account"].text());
  const bool isRecalled = verdict().granted.has_value();  // from a journal without the tokens
  if (!isRecalled || account == all_.end()) return nullptr;
  const auto lord = account->second.lords.find(login["sid"].toInt());
  return lord == account->second.lords.end() ? nullptr : &lord->second;
}

Value Accounts::page(const std::string& path, const WebQuery& query) const {
  if (ordered.has(path)) return answers_.filled(ordered[path]);
  if (path == "/role/infos") return lordsOf(query("account"));
  if (path.starts_with("/pelko-fanyi/")) return translated(query);
  if (path == "/ck/pelko-checker/checkChat") return checked(path, query("content"));
  return answers_.filled(fixed_[path]);
}

Value Accounts::reply(const std::string& path, const WebQuery& query) {
  const std::string name = query("account"), password = query("pwd");
  const int64_t sid = serverOf(Value(query("sid")).toInt());
  if (path == "/login") return login(name, sid);
  if (path == "/reg") return enrol(name, password);
  if (path == "/autoReg") return registered(freshName("player"), unguessable());
  if (path == "/quickLogin") return enrolGuest(sid);
  if (path == "/sdkLogin" || path == "/google/sdkLogin" || path == "/login_yj")
    return signedIn(outsider(query), sid);
  if (path == "/google/changeAccount") return bind(outsider(query), sid);
  if (path == "/updatepwd") return changePassword(name, password, query("newPwd"));
  const int64_t uid = std::atoll((query("uid") + query("orderId")).c_str());
  for (auto& [account, player] : all_)
    for (auto& [server, lord] : player.lords)
      if (uid == lord.uid) return lord.browse(path, query);
  return {};
}

/// Each has a world of its own, so there are no others than players choose from.
int64_t Accounts::serverOf(int64_t sid) const {
  const auto all = fixed_["/servers"]["cn"].items();
  const auto isIt = [sid](const Value& server) { return server["sid"].toInt() == sid; };
  return std::ranges::any_of(all, isIt) ? sid : all[0]["sid"].toInt();
}

// Covers fields of requests and the names under which keep() stores secrets. A new one of either
// kind has to be added here.
bool Accounts::isSecret(std::string_view field) {
  constexpr std::string_view secrets[] = {"pwd",    "newPwd",  "token",   "idToken",
                                          "sealed", "session", "outsider"};
  return std::ranges::count(secrets, field) > 0;
}

std::string Accounts::keep(std::string_view what, const std::function<std::string()>& make) {
  // `make` runs only if nothing is kept under this name, so a request handled again with the same
  // `kept` gets the same token and seal.
  if (!kept.has(what)) kept.set(what, make());
  return kept[what].toText();
}

Value Accounts::handOver() {
  Value accounts = Value::table(), worlds = Value::table();
  for (const auto& [name, account] : all_) {
    Value lords = Value::table();
    for (const auto& [sid, lord] : account.lords) lords.set(std::to_string(sid), lord.uid);
    accounts.set(name, Value::table({{"password", account.password}, {"lords", lords}}));
  }
  for (auto& [sid, world] : worlds_) worlds.set(std::to_string(sid), world.handOver());
  return Value::table({{"accounts", accounts}, {"lastUid", lastUid_}, {"worlds", worlds}});
}

void Accounts::restore(const Value& left) {
  for (const auto& [name, account] : left["accounts"].fields()) {
    all_[std::string(name)].password = account["password"].toText();
    for (const auto& [sid, uid] : account["lords"].fields()) {
      // lordOf() gives out lastUid_ + 1, so the counter is set one below: for uid 57 it stands at
      // 56.
      lastUid_ = uid.toInt() - 1;
      lordOf(std::string(name), Value(sid).toInt());
    }
  }
  lastUid_ = left["lastUid"].toInt();
  for (const auto& [sid, world] : left["worlds"].fields())
    worlds_.try_emplace(Value(sid).toInt(), Value(sid).toInt()).first->second.restore(world);
  // The accounts' part holds no tokens, so the index is rebuilt from the lords once the worlds are
  // restored.
  for (auto& [sid, world] : worlds_)
    for (Lord* lord : world.lords)
      if (!lord->token.empty()) tokens_[lord->token] = lord;
}

// ---------------------------------------------------------------- who may play

Value Accounts::login(const std::string& name, int64_t sid) {
  // Has to come first, as isRight() uses at(), which throws for an unknown name.
  if (!all_.contains(name)) return refusal(-1, "tid94259");
  if (!isRight(name)) return refusal(0, "tid94260");
  return signedIn(name, sid);
}

// Asks for no password: the caller must have settled who it is. The lord is made on the first
// sign-in to a server. An empty name is outsider()'s way of saying no.
Value Accounts::signedIn(const std::string& name, int64_t sid) {
  if (name.empty()) return refusal(-1, "tid94259");
  Lord& lord = lordOf(name, sid);
  lord.token = keep("session", unguessable);
  // Keeps the address of the lord, so the containers he lives in must not move him.
  tokens_[lord.token] = &lord;
  return success(Value::table({{"time", serverNow()},
                               {"sid", sid},
                               {"token", lord.token},
                               {"pid", 1},
                               {"gid", fmt::format("g{}", lord.uid)},
                               {"account", name}}));
}

Value Accounts::enrol(const std::string& name, const std::string& password) {
  constexpr size_t shortestName = 4, longestName = 50, shortestPassword = 6;
  // No colon, which keeps the names of outsider() out of reach. The unsigned parameter matters, as
  // isalnum() is undefined for negative values, which bytes above 127 can be.
  const auto plain = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '@' || c == '.'; };
  if (all_.contains(name)) return refusal(-1);
  if (name.size() < shortestName || name.size() > longestName || !std::ranges::all_of(name, plain))
    return refusal(-2);
  const bool isGood = password.size() >= shortestPassword && password.size() <= longestPassword;
  if (!verdict().granted.value_or(isGood)) return refusal(-3);
  return registered(name, password);
}

Value Accounts::registered(const std::string& name, const std::string& password) {
  setPassword(name, password);
  return success(Value::table({{"uid", ++lastUid_}, {"account", name}, {"pwd", password}}));
}

Value Accounts::enrolGuest(int64_t sid) {
  const std::string name = freshName("guest"), password = unguessable();
  setPassword(name, password);
  Value cn = signedIn(name, sid)["cn"];
  cn.set("pwd", password);
  return success(cn);
}

std::string Accounts::freshName(std::string_view kind) const {
  for (;;)
    if (std::string name = fmt::format("{}{:08x}", kind, serverChance()()); !all_.contains(name)) return name;
}

/// Whom another service has signed in: his account is named after its token, which he alone has. No other
/// account has a colon in its name.
std::string Accounts::outsider(const WebQuery& query) {
  const std::string token = query("token") + query("idToken");
  constexpr size_t longest = 2048;  // sealing it takes a while, in which nobody else is heard
  // An empty name makes the callers refuse. With a kept name the token isn't needed, so its length
  // doesn't matter.
  if ((token.empty() || token.size() > longest) && !kept.has("outsider")) return "";
  const std::string name = keep("outsider", [&token] {
    constexpr size_t most = 400;  // at once
    std::string sealed;
    // Each round seals the previous seal with the next 400 characters, so the whole token counts:
    // 900 make rounds of 400, 400 and 100. The salt is fixed because the same token must lead to
    // the same account each time.
    for (size_t at = 0; at < token.size(); at += most)
      sealed = sealedBy(sealed + token.substr(at, most), "$5$outside");
    return sealed.substr(sealed.rfind('$') + 1);
  });
  return "outside:" + name;
}

Value Accounts::bind(const std::string& name, int64_t sid) {
  if (name.empty()) return refusal(-1, "tid94259");
  const std::string password = unguessable();
  setPassword(name, password);
  return success(Value::table({{"sid", sid}, {"account", name}, {"pwd", password}}));
}

Value Accounts::changePassword(const std::string& name, const std::string& password,
                               const std::string& wanted) {
  if (!all_.contains(name)) return refusal(0);
  if (!isRight(name)) return refusal(-1);
  const bool isGood = wanted != password && !wanted.empty() && wanted.size() <= longestPassword;
  if (!verdict().granted.value_or(isGood)) return refusal(-3);
  setPassword(name, wanted);
  // Signs the account out everywhere. The lords' copies go too, or restore() would fill tokens_
  // from them again.
  std::erase_if(tokens_, [&name](const auto& one) { return one.second->account == name; });
  for (auto& [server, lord] : all_[name].lords) lord.token.clear();
  return success({});
}

/// One that no player has written can't be guessed, however fast it is sealed.
void Accounts::setPassword(const std::string& name, const std::string& password) {
  // Takes the seal that the job has made, if there is one. `sealed` must be empty for other
  // requests, or an earlier player's seal would be stored here.
  all_[name].password = keep(
      "sealed", [&] { return sealed.wanted.empty() ? sealedBy(password, newSalt("$5$")) : sealed.wanted; });
}

// The job owns copies and touches no member, so accounts may change while it runs. An empty
// function means there is nothing to seal, as for a login to an unknown account, which is refused
// anyway.
std::function<Accounts::Sealed()> Accounts::sealing(const std::string& path, const WebQuery& query) const {
  const auto account = all_.find(query("account"));
  const bool isKnown = account != all_.end();
  if (path == "/reg" && !isKnown)
    return [wanted = query("pwd")] { return Sealed{.wanted = tryToSeal(wanted, newSalt())}; };
  if ((path != "/login" && path != "/updatepwd") || !isKnown) return {};
  return [said = query("pwd"), wanted = query("newPwd"), known = account->second.password] {
    // The known seal serves as the salt: crypt reads method and salt from its start, so the right
    // password gives the same text again.
    return Sealed{tryToSeal(said, known), wanted.empty() ? "" : tryToSeal(wanted, newSalt())};
  };
}

/// One that was right stays right.
bool Accounts::isRight(const std::string& name) const {
  // An empty seal means a failed or absent job and must not match an account without a password.
  return verdict().granted.value_or(!sealed.said.empty() && sealed.said == all_.at(name).password);
}

Value Accounts::lordsOf(const std::string& name) const {
  Value list = Value::list();
  const auto known = all_.find(name);
  if (known == all_.end()) return success(list);
  for (const auto& [sid, lord] : known->second.lords) {
    if (!lord.hasBegun()) continue;
    Value entry = Value::table({{"uid", lord.uid},
                                {"server", sid},
                                {"head", lord.head},
                                {"roleName", lord.name},
                                {"roleLv", lord.level},
                                {"fight", lord.fightPower}});
    for (const Value& server : fixed_["/servers"]["cn"].items())
      if (server["sid"].toInt() == sid) entry.set("serverName", server["name"]);
    list.push(entry);
  }
  return success(list);
}

// ---------------------------------------------------------------- beside it

/// Bad words are hidden.
Value Accounts::checked(const std::string& path, std::string text) const {
  // One star for each byte, so a character of three bytes becomes three stars. The search begins
  // anew after each hit and ends when none is left, so a word must be neither empty nor made of
  // stars.
  for (const Value& word : fixed_[path]["refused"].items())
    for (size_t at; (at = text.find(word.text())) != text.npos;)
      text.replace(at, word.text().size(), std::string(word.text().size(), '*'));
  return success(urlEncode(text));
}
