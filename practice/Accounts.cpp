#include "practice/Accounts.h"
#include "practice/tables.h"

#include <crypt.h>
#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <random>

#include "engine/net/url.h"

namespace {

Value refusal(int rs, std::string_view textId = "") {
  verdict().refused = true;
  return Value::table({{"rs", rs}, {"cn", textId}});
}
Value success(Value cn) { return Value::table({{"rs", 1}, {"cn", std::move(cn)}}); }

std::string freshName(std::string_view kind) { return fmt::format("{}{:08x}", kind, serverChance()()); }
/// One that the player needn't know, nor can guess.
std::string freshPassword() {
  std::random_device chance;
  return fmt::format("{:08x}{:08x}", chance(), chance());
}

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
    all_[account].password = player["password"].toText();
    for (const Value& lord : player["lords"].items()) lordOf(account, lord["sid"].toInt(), lord);
  }
}

Lord& Accounts::lordOf(const std::string& name, int64_t sid, const Value& info) {
  World& world = worlds_.try_emplace(sid, sid).first->second;
  const auto [known, fresh] = all_[name].lords.try_emplace(sid, world, name, lastUid_ + 1, info);
  lastUid_ += fresh;
  return known->second;
}

Lord* Accounts::lordOf(const Value& login) {
  if (const auto known = tokens_.find(login["token"].text()); known != tokens_.end()) return known->second;
  const auto account = all_.find(login["account"].text());
  const bool isRecalled = verdict().granted.has_value();  // by other rules, his token may be another one
  if (!isRecalled || account == all_.end()) return nullptr;
  const auto lord = account->second.lords.find(login["sid"].toInt());
  return lord == account->second.lords.end() ? nullptr : &lord->second;
}

Value Accounts::reply(const std::string& path, const WebQuery& query) {
  if (ordered.has(path)) return answers_.filled(ordered[path]);
  const std::string name = query("account"), password = query("pwd");
  const int64_t sid = std::max<int64_t>(Value(query("sid")).toInt(), 1);
  if (path == "/login") return login(name, password, sid);
  if (path == "/reg") return enrol(name, password);
  if (path == "/autoReg") return registered(freshName("player"), freshPassword());
  if (path == "/quickLogin") return enrolGuest(sid);
  if (path == "/sdkLogin" || path == "/google/sdkLogin" || path == "/login_yj")
    return signedIn(query("token") + query("idToken"), sid);
  if (path == "/google/changeAccount") return bind(query("idToken"), sid);
  if (path == "/updatepwd") return changePassword(name, password, query("newPwd"));
  if (path == "/role/infos") return lordsOf(name);
  if (path.starts_with("/pelko-fanyi/")) return translated(query);
  if (path == "/ck/pelko-checker/checkChat") return checked(path, query("content"));
  const int64_t uid = std::atoll((query("uid") + query("orderId")).c_str());
  for (auto& [account, player] : all_)
    for (auto& [server, lord] : player.lords)
      if (uid == lord.uid)
        if (Value page = lord.browse(path, query)) return page;
  return answers_.filled(fixed_[path]);
}

// ---------------------------------------------------------------- who may play

Value Accounts::login(const std::string& name, const std::string& password, int64_t sid) {
  if (!all_.contains(name)) return refusal(-1, "tid94259");
  if (!isRight(name, password)) return refusal(0, "tid94260");
  return signedIn(name, sid);
}

Value Accounts::signedIn(const std::string& name, int64_t sid) {
  Lord& lord = lordOf(name, sid);
  lord.token = freshName("") + freshName("");
  tokens_[lord.token] = &lord;
  return success(Value::table({{"time", serverNow()},
                               {"sid", sid},
                               {"token", lord.token},
                               {"pid", 1},
                               {"gid", fmt::format("g{}", lord.uid)},
                               {"account", name}}));
}

Value Accounts::enrol(const std::string& name, const std::string& password) {
  constexpr size_t shortestName = 4, shortestPassword = 6;
  const auto plain = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '@' || c == '.'; };
  if (all_.contains(name)) return refusal(-1);
  if (name.size() < shortestName || !std::ranges::all_of(name, plain)) return refusal(-2);
  if (!verdict().granted.value_or(password.size() >= shortestPassword)) return refusal(-3);
  return registered(name, password);
}

Value Accounts::registered(const std::string& name, const std::string& password) {
  setPassword(name, password);
  return success(Value::table({{"uid", ++lastUid_}, {"account", name}, {"pwd", password}}));
}

Value Accounts::enrolGuest(int64_t sid) {
  const std::string name = freshName("guest"), password = freshPassword();
  setPassword(name, password);
  Value cn = signedIn(name, sid)["cn"];
  cn.set("pwd", password);
  return success(cn);
}

Value Accounts::bind(const std::string& name, int64_t sid) {
  if (name.empty()) return refusal(0, "tid94259");
  const std::string password = freshPassword();
  setPassword(name, password);
  return success(Value::table({{"sid", sid}, {"account", name}, {"pwd", password}}));
}

Value Accounts::changePassword(const std::string& name, const std::string& password,
                               const std::string& wanted) {
  if (!all_.contains(name)) return refusal(0);
  if (!isRight(name, password)) return refusal(-1);
  if (!verdict().granted.value_or(wanted != password)) return refusal(-3);
  setPassword(name, wanted);
  return success({});
}

void Accounts::setPassword(const std::string& name, const std::string& password) {
  char salt[CRYPT_GENSALT_OUTPUT_SIZE];
  if (sealed.empty())
    sealed = crypt(password.c_str(), crypt_gensalt_rn(nullptr, 0, nullptr, 0, salt, sizeof salt));
  all_[name].password = sealed;
}

/// One that was right stays right.
bool Accounts::isRight(const std::string& name, const std::string& password) const {
  const std::string& known = all_.find(name)->second.password;
  return verdict().granted ? *verdict().granted : crypt(password.c_str(), known.c_str()) == known;
}

Value Accounts::lordsOf(const std::string& name) const {
  Value list = Value::list();
  const auto known = all_.find(name);
  if (known == all_.end()) return success(list);
  for (const auto& [sid, lord] : known->second.lords) {
    if (!lord.hasBegun()) continue;
    const Value info = answers_.infoOf(lord);
    Value entry = Value::table({{"uid", lord.uid},
                                {"server", sid},
                                {"head", info["head"]},
                                {"roleName", info["name"]},
                                {"roleLv", info["level"]},
                                {"fight", info["fightPower"]}});
    for (const Value& server : fixed_["/servers"]["cn"].items())
      if (server["sid"].toInt() == sid) entry.set("serverName", server["name"]);
    list.push(entry);
  }
  return success(list);
}

// ---------------------------------------------------------------- beside it

/// Bad words are hidden.
Value Accounts::checked(const std::string& path, std::string text) const {
  for (const Value& word : fixed_[path]["refused"].items())
    for (size_t at; (at = text.find(word.text())) != text.npos;)
      text.replace(at, word.text().size(), std::string(word.text().size(), '*'));
  return success(urlEncode(text));
}
