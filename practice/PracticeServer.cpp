#include "practice/PracticeServer.h"

#include <crypt.h>
#include <fmt/format.h>
#include <unistd.h>
#include <zip.h>

#include <algorithm>
#include <deque>
#include <fstream>
#include <random>
#include <sstream>
#include <stdexcept>

#include "engine/core/report.h"
#include "engine/net/url.h"
#include "practice/day.h"
#include "practice/features/Mails.h"
#include "practice/tables.h"

namespace fs = std::filesystem;

namespace {

std::optional<std::string> contentOf(const fs::path& path) {
  std::ifstream in(path, std::ios::binary);
  if (!in || fs::is_directory(path)) return {};
  return std::string(std::istreambuf_iterator<char>(in), {});
}

/// What lies in the folder, as an archive.
std::optional<std::string> archiveOf(const fs::path& folder) {
  if (!fs::is_directory(folder)) return {};
  const fs::path archive = fs::temp_directory_path() / fmt::format("practice-{}.zip", getpid());
  zip_t* zip = zip_open(archive.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
  for (const auto& entry : fs::recursive_directory_iterator(folder))
    if (entry.is_regular_file())
      zip_file_add(zip, entry.path().lexically_relative(folder).c_str(),
                   zip_source_file(zip, entry.path().c_str(), 0, -1), 0);
  zip_close(zip);
  auto content = contentOf(archive);
  fs::remove(archive);
  return content;
}

/// Time goes on from where the server's clock stands, even if the machine's has been set back.
int64_t timeNow() {
  using namespace std::chrono;
  static int64_t ahead = 0;
  const int64_t machine = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
  ahead = std::max(ahead, serverNow() - machine);
  return machine + ahead;
}

Value refusal(int rs, std::string_view textId = "") {
  verdict().refused = true;
  return Value::table({{"rs", rs}, {"cn", textId}});
}
Value success(Value cn) { return Value::table({{"rs", 1}, {"cn", std::move(cn)}}); }

/// One that the player needn't know, nor can guess.
std::string freshPassword() {
  std::random_device chance;
  return fmt::format("{:08x}{:08x}", chance(), chance());
}

}  // namespace

/// The server's side of one link. A player signs in on it with what the account server has handed out.
class PracticeServer::Player final : public Listener::Peer {
 public:
  explicit Player(PracticeServer& server) : server_(server) { server_.players_.push_back(this); }
  ~Player() override {
    std::erase(server_.players_, this);
    server_.note(number_, "");
    leave();
  }

  Lord* lord = nullptr;
  /// The lord hears here what happens to him, not on another link of his, such as that to the cross server.
  void comeHome() {
    lord->link = link();
    lord->home = this;
  }
  void leave() {
    if (!isHome()) return;
    lord->link = {};
    lord->home = nullptr;
  }
  bool isHome() const { return lord && lord->home == this; }

  Lord::Link link() {
    if (!isHeard()) return {};
    return [this](const Message& message) { send(message); };
  }
  void send(const Message& message) {
    if (!isHeard()) return;
    const std::string text = toJson(message);
    if (server_.told) server_.told(text);
    if (!server_.recalls_) waiting_.emplace_back(timeNow() + server_.late_, text);
  }
  /// Nobody is answered before his order is written down.
  void sendWaiting() {
    while (!waiting_.empty() && (!server_.late_ || waiting_.front().first <= timeNow())) {
      const std::string text = std::move(waiting_.front().second);
      waiting_.pop_front();
      Peer::send(text);
    }
  }
  bool isHeard() const { return !server_.recalls_ || server_.told; }
  void tell(std::string_view name, const Value& content) {
    if (const auto type = msgNamed(name))
      send({*type, content});
    else
      sayLine(fmt::format("practice: there is no message {}", name));
  }

 private:
  void onMessage(std::string_view text) override {
    const auto message = readMessage(text);
    if (!message) return;
    server_.beginOrder(timeNow());
    server_.hear(*this, *message);
    Message noted{message->t, message->c.copy()};
    noted.c.remove("pwd");  // which a guest's login repeats
    server_.note(number_, toJson(noted));
  }

  PracticeServer& server_;
  const std::string number_ = std::to_string(++server_.lastLink_);
  std::deque<std::pair<int64_t, std::string>> waiting_;  // each with the time from which on it may leave
};

PracticeServer::PracticeServer(fs::path folder, int port)
    : folder_(std::move(folder)),
      account_(jsonFrom(folder_ / "data/account.json")),
      game_(Value::table()),
      listener_(
          [this](const Listener::Request& request) {
            if (request.path.starts_with("/files/")) return answer(request);
            beginOrder(timeNow());
            const Listener::Reply reply = answer(request);
            note(request);
            return reply;
          },
          [this](const Listener::Request&) -> std::unique_ptr<Listener::Peer> {
            return away_ ? nullptr : std::make_unique<Player>(*this);
          },
          port) {
  setServerNow(timeNow());
  for (const auto& file : fs::directory_iterator(folder_ / "data/game")) {
    const Value answers = jsonFrom(file.path());
    for (const auto& [command, answer] : answers.fields()) {
      if (!msgNamed(command) || game_.has(command))
        throw std::runtime_error(
            fmt::format("{}: {} is unknown or answered twice", file.path().string(), command));
      game_.set(command, answer);
    }
  }
  const Value players = jsonFrom(folder_ / "data/players.json");
  for (const auto& [name, player] : players.fields()) {
    Account& account = accounts_[std::string(name)];
    account.password = player["password"].toText();
    for (const Value& lord : player["lords"].items()) lordOf(std::string(name), lord["sid"].toInt(), lord);
  }
}

PracticeServer::~PracticeServer() = default;

std::string PracticeServer::url() const { return fmt::format("http://127.0.0.1:{}", listener_.port()); }

void PracticeServer::poll(std::chrono::milliseconds wait) {
  listener_.poll(wait);
  advance(timeNow());
  for (Player* player : players_) player->sendWaiting();
}

// ---------------------------------------------------------------- time and memory

void PracticeServer::advance(int64_t to) {
  if (!midnight_) midnight_ = (to / day + 1) * day;
  while (!holds_) {
    int64_t next = midnight_;
    for (const auto& [sid, world] : worlds_) next = std::min(next, world.due());
    if (next > to) break;
    setServerNow(std::max(serverNow(), next));
    const bool isMidnight = next == midnight_;
    if (isMidnight) midnight_ += day;
    for (auto& [sid, world] : worlds_) {
      if (isMidnight)
        for (Lord* lord : world.lords) lord->newDay();
      world.poll();
    }
  }
  setServerNow(std::max(serverNow(), to));
}

Lord& PracticeServer::lordOf(const std::string& name, int64_t sid, const Value& info) {
  World& world = worlds_.try_emplace(sid, sid).first->second;
  const auto [known, fresh] = accounts_[name].lords.try_emplace(sid, world, name, lastUid_ + 1, info);
  lastUid_ += fresh;
  return known->second;
}

void PracticeServer::beginOrder(int64_t now) {
  advance(now);
  begun_ = serverNow();
  verdict() = {};
  serverChance().seed(uint32_t(serverNow()) + ++orders_);
}

void PracticeServer::note(std::string_view who, std::string_view what) {
  if (!journalPath_.empty())
    write(fmt::format("{} {}{} {}\n", what.empty() ? serverNow() : begun_, who, verdict().refused ? " !" : "",
                      what));
  for (Player* player : players_) player->sendWaiting();
}

/// Where there is no room, the line waits for the next one to try again.
void PracticeServer::write(const std::string& line) {
  const bool hadRoom = unwritten_.empty();
  unwritten_ += line;
  if (journal_ << unwritten_ << std::flush) {
    written_ += unwritten_.size();
    unwritten_.clear();
    return;
  }
  if (hadRoom) sayLine("practice: the disk is full; what happens now is lost unless there is room again");
  openJournal();
}

void PracticeServer::openJournal() {
  std::error_code ignored;
  journal_.close();
  journal_.clear();
  fs::resize_file(journalPath_, written_, ignored);  // its last line may have been cut off
  journal_.open(journalPath_, std::ios::app | std::ios::binary);
}

/// Without passwords; one that has been set stands there sealed.
void PracticeServer::note(const Listener::Request& request) {
  Value query = Value::table();
  for (const auto& [key, value] : request.query)
    if (key != "pwd" && key != "newPwd") query.set(key, value);
  if (!password_.empty()) query.set("sealed", std::exchange(password_, ""));
  note(request.path, toJson(query));
}

void PracticeServer::recall(const fs::path& journal) {
  std::map<std::string, std::unique_ptr<Player>> links;
  const auto forgetLinks = [&] {  // and what scripts have ordered
    links.clear();
    ordered_ = Value::table();
    away_ = holds_ = false;
    late_ = 0;
  };
  std::ifstream in(journal, std::ios::binary);
  recalls_ = true;
  recalled = 0;
  for (std::string line; std::getline(in, line) && !in.eof(); recalled = in.tellg()) {
    if (!recalled) midnight_ = 0, setServerNow(0);  // it begins in the past
    std::istringstream words(line);
    int64_t time = 0;
    std::string who, what;
    std::getline(words >> time >> who >> std::ws, what);
    const bool refused = what.starts_with("! ");
    if (refused) what.erase(0, 2);
    if (what.empty()) {
      if (who == "start") forgetLinks();
      advance(time);
      links.erase(who);
      continue;
    }
    try {
      beginOrder(time);
      verdict().grantedBefore = !refused;
      if (who.starts_with('/')) {
        Listener::Request request{.path = who};
        const Value query = parseJson(what);
        for (const auto& [key, value] : query.fields()) request.query[std::string(key)] = value.toText();
        password_ = query["sealed"].toText();
        answer(request);
      } else if (const auto message = readMessage(what)) {
        auto& player = links[who];
        if (!player) player = std::make_unique<Player>(*this);
        hear(*player, *message);
      }
    } catch (const std::exception& problem) {  // it was possible by older rules
      sayLine(fmt::format("practice: {} in {}", problem.what(), line));
    }
  }
  forgetLinks();
  verdict() = {};
  password_.clear();
  recalls_ = false;
  lastLink_ = 0;
  written_ = std::uintmax_t(recalled.load());
  journalPath_ = journal;
  openJournal();
  advance(timeNow());
  recalled = -1;
  note("start", "");
}

bool PracticeServer::order(std::string_view what, std::string_view with) {
  const std::string name(with.substr(0, with.find(' ')));
  const auto json = [&] { return parseJson(with.substr(std::min(name.size() + 1, with.size()))); };
  const auto lordNamed = [&]() -> Lord* {
    for (auto& [sid, world] : worlds_)
      for (Lord* lord : world.lords)
        if ((lord->home || lord->account.empty()) && lord->info()["name"].text() == name) return lord;
    return nullptr;
  };
  if (what == "heard") return heard_.erase(name) > 0;
  if (what == "away" || what == "back") {
    away_ = what == "away";
  } else if (what == "answer") {
    ordered_.set(name, json());
  } else if (what == "send") {
    for (Player* player : players_) player->tell(name, filled(json(), player->lord, {}));
  } else if (what == "command") {
    const auto type = msgNamed(name);
    for (Player* player : players_)
      if (type && player->isHome()) hear(*player, {*type, json()});
    return type.has_value();
  } else if (what == "as") {
    const std::string_view order = with.substr(std::min(name.size() + 1, with.size()));
    const auto type = msgNamed(order.substr(0, order.find(' ')));
    Lord* lord = lordNamed();
    return lord && type && lord->hear({*type, parseJson(order.substr(order.find(' ') + 1))});
  } else if (what == "mail") {
    const Value mail = parseJson(with);
    for (const Player* player : players_)
      if (player->isHome()) mailTo(*player->lord, mail["type"].toInt(), mail.copy());
  } else if (what == "hold") {
    holds_ = true;
  } else if (what == "pass") {
    advance(serverNow() + 1000 * Value(with).toInt());
  } else if (what == "slow") {
    late_ = Value(name).toInt();
  } else if (what == "finish" && !name.empty()) {
    Lord* lord = lordNamed();
    if (!lord) return false;
    lord->finishJobs();
    lord->poll();
  } else if (what == "finish") {
    for (Player* player : players_) {
      if (!player->isHome()) continue;
      player->lord->finishJobs();
      player->lord->poll();
    }
  } else if (what == "play") {
    const auto messages = messagesOf(with);
    for (const Message& message : messages)
      for (Player* player : players_) player->send(message);
    return !messages.empty();
  } else if (what != "cut") {
    return false;
  }
  if (what == "cut" || what == "away")
    for (Player* player : players_) player->sendWaiting(), player->close();
  return true;
}

std::string PracticeServer::unanswered() {
  return fmt::format("{}", fmt::join(std::exchange(unanswered_, {}), " "));
}

// ---------------------------------------------------------------- account server

Listener::Reply PracticeServer::answer(const Listener::Request& request) {
  const auto query = [&](const char* key) {
    const auto found = request.query.find(key);
    return found == request.query.end() ? "" : found->second;
  };
  const std::string_view path = request.path;
  if (path == "/practice/unanswered") return {.type = "text/plain", .body = unanswered()};
  if (constexpr std::string_view orders = "/practice/"; path.starts_with(orders))
    return {.status = order(path.substr(orders.size()), query("with")) ? 200 : 404};
  if (away_) return {.status = Listener::hangUp};
  if (path.starts_with("/files/")) return file(request.path);
  const Value reply =
      ordered_.has(path) ? filled(ordered_[path], nullptr, {}) : accountReply(request.path, query);
  if (!reply) return {404, "text/plain", "not found"};
  return {.body = toJson(reply)};
}

Listener::Reply PracticeServer::file(const std::string& path) const {
  const bool inside = path.find("..") == path.npos;
  const fs::path wanted = folder_ / path.substr(1);
  auto content = inside ? contentOf(wanted) : std::nullopt;
  if (!content && inside && wanted.extension() == ".zip")
    content = archiveOf(fs::path(wanted).replace_extension());
  if (!content) return {404, "text/plain", "not found"};
  return {.type = "application/octet-stream", .body = std::move(*content)};
}

Value PracticeServer::accountReply(const std::string& path,
                                   const std::function<std::string(const char*)>& query) {
  const std::string name = query("account"), password = query("pwd");
  const int64_t sid = Value(query("sid")).toInt();
  const auto known = accounts_.find(name);
  const bool exists = known != accounts_.end();

  if (path == "/login") {
    if (!exists) return refusal(-1, "tid94259");
    if (!isRight(known->second, password)) return refusal(0, "tid94260");
    return signedIn(name, sid);
  }
  if (path == "/reg") {
    constexpr size_t shortestName = 4, shortestPassword = 6;
    const auto plain = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '@' || c == '.'; };
    if (exists) return refusal(-1);
    if (name.size() < shortestName || !std::ranges::all_of(name, plain)) return refusal(-2);
    if (recalls_ ? !verdict().grantedBefore : password.size() < shortestPassword) return refusal(-3);
    return registered(name, password);
  }
  if (path == "/autoReg") return registered(freshName("player"), freshPassword());
  if (path == "/quickLogin") {
    const std::string guest = freshName("guest"), fresh = freshPassword();
    setPassword(accounts_[guest], fresh);
    Value cn = signedIn(guest, sid)["cn"];
    cn.set("pwd", fresh);
    return success(cn);
  }
  if (path == "/sdkLogin" || path == "/google/sdkLogin" || path == "/login_yj") {
    const std::string outside = query("token") + query("idToken");
    accounts_[outside];
    return signedIn(outside, sid);
  }
  if (path == "/google/changeAccount") {
    const std::string bound = query("idToken");
    if (bound.empty()) return refusal(0, "tid94259");
    const std::string fresh = freshPassword();
    setPassword(accounts_[bound], fresh);
    return success(Value::table({{"sid", std::max<int64_t>(sid, 1)}, {"account", bound}, {"pwd", fresh}}));
  }
  if (path == "/updatepwd") {
    const std::string wanted = query("newPwd");
    if (!exists) return refusal(0);
    if (!isRight(known->second, password)) return refusal(-1);
    if (!recalls_ && wanted == password) return refusal(-3);
    setPassword(known->second, wanted);
    return success({});
  }
  if (path == "/role/infos") {
    Value roles = Value::list();
    if (!exists) return success(roles);
    for (const auto& [server, lord] : known->second.lords) {
      if (!lord.hasBegun()) continue;
      const Value info = content("ROLE_INFO", game_["ROLE_INFO"]["ROLE_INFO"], &lord, {});
      Value entry = Value::table({{"uid", lord.uid},
                                  {"server", server},
                                  {"head", info["head"]},
                                  {"roleName", info["name"]},
                                  {"roleLv", info["level"]},
                                  {"fight", info["fightPower"]}});
      for (const Value& other : account_["/servers"]["cn"].items())
        if (other["sid"].toInt() == server) entry.set("serverName", other["name"]);
      roles.push(entry);
    }
    return success(roles);
  }
  if (path.starts_with("/pelko-fanyi/")) {  // knows no languages, but lets see that it was asked
    const Value piece = Value::table({{"dst", fmt::format("[{}] {}", query("to"), query("q"))}});
    return Value::table({{"success", true}, {"result", Value::list({piece})}});
  }
  if (path == "/ck/pelko-checker/checkChat") {
    std::string text = query("content");
    for (const Value& word : account_[path]["refused"].items())
      for (size_t at; (at = text.find(word.text())) != text.npos;)
        text.replace(at, word.text().size(), std::string(word.text().size(), '*'));
    return success(urlEncode(text));
  }
  const int64_t uid = std::atoll((query("uid") + query("orderId")).c_str());
  for (auto& [account, player] : accounts_)
    for (auto& [server, lord] : player.lords)
      if (uid == lord.uid)
        if (Value page = lord.browse(path, query)) return page;
  return filled(account_[path], nullptr, {});
}

std::string PracticeServer::freshName(std::string_view kind) {
  return fmt::format("{}{:08x}", kind, serverChance()());
}

Value PracticeServer::registered(const std::string& name, const std::string& password) {
  setPassword(accounts_[name], password);
  return success(Value::table({{"uid", ++lastUid_}, {"account", name}, {"pwd", password}}));
}

void PracticeServer::setPassword(Account& account, const std::string& password) {
  if (!recalls_) {
    char salt[CRYPT_GENSALT_OUTPUT_SIZE];
    password_ = crypt(password.c_str(), crypt_gensalt_rn(nullptr, 0, nullptr, 0, salt, sizeof salt));
  }
  account.password = password_;
}

/// One that was right stays right.
bool PracticeServer::isRight(const Account& account, const std::string& password) const {
  return recalls_ ? verdict().grantedBefore
                  : crypt(password.c_str(), account.password.c_str()) == account.password;
}

Value PracticeServer::signedIn(const std::string& name, int64_t sid) {
  if (sid <= 0) sid = 1;
  Lord& lord = lordOf(name, sid);
  lord.token = freshName("") + freshName("");
  tokens_[lord.token] = &lord;
  Value cn = Value::table({{"time", serverNow()},
                           {"sid", sid},
                           {"token", lord.token},
                           {"pid", 1},
                           {"gid", fmt::format("g{}", lord.uid)},
                           {"account", name}});
  return success(cn);
}

// ---------------------------------------------------------------- game server

Lord* PracticeServer::lordOf(const Value& login) {
  const auto known = tokens_.find(login["token"].text());
  if (known != tokens_.end()) return known->second;
  if (!recalls_) return nullptr;
  const auto account = accounts_.find(login["account"].text());
  if (account == accounts_.end()) return nullptr;
  const auto lord = account->second.lords.find(login["sid"].toInt());
  return lord == account->second.lords.end() ? nullptr : &lord->second;
}

void PracticeServer::hear(Player& player, const Message& message) {
  const std::string name = msgName(message.t);
  heard_.insert(name);
  const MsgType t = message.t;
  const bool signsIn = t == MsgType::AUTH_SIGN_LOGIN || t == MsgType::AUTH_SIGN_RELOGIN;
  if (signsIn || t == MsgType::MSG_CROSS_PLAYER_AUTH) {
    player.leave();
    player.lord = lordOf(message.c);
  }
  const bool known = player.lord != nullptr;
  if (signsIn && known) player.comeHome();
  if (t == MsgType::AUTH_SIGN_RELOGIN)
    player.tell("AUTH_SIGN_RELOGIN", Value::table({{"v", known ? 0 : 1}}));
  else if (t == MsgType::AUTH_SIGN_LOGIN && !known)
    player.tell("AUTH_LOGIN", Value::table({{"v", "tid04014"}}));
  else if (t == MsgType::AUTH_SIGN_LOGIN && !player.lord->hasBegun())
    player.tell("AUTH_SELECT_COUNTRY", Value::table({{"uid", player.lord->uid}}));
  else if (known && carryOut(player, message))
    return;
  else if (game_.has(name))
    reply(player, name, message.c);
  else {
    unanswered_.insert(name);
    sayLine(fmt::format("practice: no answer to {}", name));
  }
}

/// The features' part; false if the data has more to say.
bool PracticeServer::carryOut(Player& player, const Message& order) {
  Lord& lord = *player.lord;
  const Lord::Link home = std::exchange(lord.link, player.link());  // who asks is answered
  const bool done = lord.hear(order);
  if (order.t == MsgType::ROLE_INFO || order.t == MsgType::ROLE_DATELINE_DATA) lord.signIn();
  lord.link = home;
  if (done && game_.has(msgName(order.t)))
    throw std::logic_error(
        fmt::format("practice: {} is answered by a feature and in data/game", msgName(order.t)));
  return done;
}

void PracticeServer::reply(Player& player, std::string_view command, const Value& c) {
  constexpr std::string_view change = "change ";
  Lord* lord = player.lord;
  const Value& answers = game_[command];
  for (const auto& [name, data] : answers.fields()) {
    if (name == "pay" || name == "give") {
      const Amounts goods = amountsFrom(filled(data, lord, c));
      if (name == "give" && lord) lord->give(goods);
      if (name == "pay" && !(lord && lord->pay(goods))) return;
    } else if (name.starts_with(change)) {
      if (!lord) continue;
      const Value fields = filled(data, lord, c);
      Value& changed = lord->changed[std::string(name.substr(change.size()))];
      for (const auto& [field, value] : fields.fields()) changed.set(field, value);
    } else {
      const Value several = data.kind() == Value::Kind::list ? data : Value::list({data});
      for (const Value& one : several.items()) player.tell(name, content(name, one, lord, c));
    }
  }
}

Value PracticeServer::content(std::string_view message, const Value& data, const Lord* lord,
                              const Value& c) const {
  Value told = filled(data, lord, c);
  if (!lord) return told;
  if (const auto changed = lord->changed.find(message); changed != lord->changed.end())
    for (const auto& [field, value] : changed->second.fields()) told.set(field, value);
  return told;
}

Value PracticeServer::filled(const Value& data, const Lord* lord, const Value& c) const {
  if (data.kind() == Value::Kind::list) {
    Value list = Value::list();
    for (const Value& item : data.items()) list.push(filled(item, lord, c));
    return list;
  }
  if (data.kind() == Value::Kind::table) {
    Value table = Value::table();
    for (const auto& [key, value] : data.fields()) table.set(key, filled(value, lord, c));
    return table;
  }
  std::string_view text = data.text();
  if (!text.starts_with('$')) return data;
  if (text.starts_with("$c.")) return c[text.substr(3)];
  if (text.starts_with("$now")) return serverNow() + std::atoll(std::string(text.substr(4)).c_str());
  if (lord && text == "$uid") return lord->uid;
  if (lord && text == "$sid") return lord->world.sid;
  if (lord && text == "$account") return lord->account;
  if (lord && text == "$token") return lord->token;
  if (text == "$port") return listener_.port();
  if (text.starts_with("$host")) return url() + std::string(text.substr(5));
  return data;
}
