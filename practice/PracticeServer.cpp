/*
 * Carries out what players and web clients order, and keeps a journal from which recall() rebuilds
 * the same state by carrying the orders out again. Messages come in through Player::onMessage(),
 * web requests through answer() and act(). Both use take(), which brings the clock up to date and
 * seeds the luck before hear() or reply() does the work; then remember() writes the order down or
 * forget() drops it. Since recall() runs hear() and reply() too, their results must follow from
 * the order, its time and the seeded luck.
 */
#include "practice/PracticeServer.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <fstream>
#include <stdexcept>

#include "engine/core/report.h"
#include "practice/day.h"
#include "practice/downloads.h"
#include "practice/features/Mails.h"
#include "practice/tables.h"
#include "protocol/bounds.h"

namespace fs = std::filesystem;

namespace {

/// When a world begins that nobody will remember: on a Monday morning, so that scripts and tests find the
/// same at every hour.
constexpr int64_t beginning = 1'799'056'800'000;

/// The server doesn't know the player's language, nor has the game a text for it.
constexpr std::string_view diskIsFull = "The server's disk is full. 服务器磁盘已满。";

const Listener::Reply notFound{404, "text/plain", "not found"};

int64_t machineNow() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

/// The first word, and what follows it.
std::pair<std::string_view, std::string_view> halves(std::string_view text) {
  // Without a space find() gives npos, so both places are capped at the size, past which substr()
  // would throw: "PING" gives end 4 and an empty second half.
  const size_t end = std::min(text.find(' '), text.size());
  return {text.substr(0, end), text.substr(std::min(end + 1, text.size()))};
}

}  // namespace

/// The server's side of one link. A player signs in on it with what the account server has handed out.
class PracticeServer::Player final : public Listener::Peer {
 public:
  explicit Player(PracticeServer& server) : server_(server) { server_.players_.push_back(this); }
  ~Player() override {
    std::erase(server_.players_, this);
    if (lord) server_.remember(number_);
    leave();
  }

  Lord* lord = nullptr;
  /// The lord hears here what happens to him, not on another link of his, such as that to the cross server.
  void comeHome() {
    constexpr int box = 1;
    const auto other = std::ranges::find(server_.players_, lord->home);
    if (other != server_.players_.end() && *other != this) {  // who played there reads why nothing goes on
      lord->tell(MsgType::ERROR_ALERT, {{"alert", "OTHER_LOGIN"}, {"alertType", box}});
      (*other)->shutOut();
    }
    lord->link = link();
    lord->home = this;
  }
  /// He orders nothing any more before he signs in again.
  void shutOut() {
    leave();
    lord = nullptr;
  }
  void goThere() {
    lord->linkThere = link();
    lord->there = this;
  }
  void leave() {
    // Only links that still lead here are cleared: when the lord has moved to a newer player, home
    // is that one, and its link must stay.
    if (isHome()) {
      lord->link = {};
      lord->home = nullptr;
    } else if (lord && lord->there == this) {
      lord->linkThere = {};
      lord->there = nullptr;
    }
  }
  bool isHome() const { return lord && lord->home == this; }

  Lord::Link link() {
    // In a recall that nobody listens to, an empty link saves writing messages that would go
    // nowhere.
    if (!isHeard()) return {};
    return [this](const Message& message) { send(message); };
  }
  void send(const Message& message) {
    if (!isHeard()) return;
    const std::string text = toJson(message);
    if (server_.told) server_.told(text);
    if (!server_.recalls_) wait(text);
  }
  /// Nobody is answered before his order is written down.
  void sendWaiting() {
    // Messages stand in the order of sending, so the loop stops at the first that is not due. With
    // late_ at 0 all go out.
    while (!waiting_.empty() && (!server_.late_ || waiting_.front().first <= server_.timeNow())) {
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
    if (const auto why = misfit(*message); !why.empty()) return refuse(why);
    Message noted{message->t, message->c.copy()};
    noted.c.remove("pwd");  // which a guest's login repeats
    const std::string what = toJson(noted);
    // A sign-in that fails can end with no lord where there was one; wasIn brings that order into
    // the journal too, since a recall has to lose him at the same place.
    const bool lasts = message->t != MsgType::PING, wasIn = lord;
    // Room is checked before anything changes: an order carried out but not written would be
    // missing after the next start. A PING is not written and needs none.
    if (lasts && !server_.journal_.hasRoom(what.size())) return refuse(diskIsFull);
    server_.take([&] { server_.hear(*this, *message); });
    lasts && (wasIn || lord) ? server_.remember(number_, what) : server_.forget();
    for (Player* player : server_.players_) player->sendWaiting();
  }
  void wait(const std::string& text) { waiting_.emplace_back(server_.timeNow() + server_.late_, text); }
  /// What is not carried out leaves no trace.
  void refuse(std::string_view alert) {
    wait(toJson({MsgType::ERROR_ALERT, Value::table({{"alert", alert}, {"alertType", 2}})}));
  }

  PracticeServer& server_;
  const std::string number_ = std::to_string(++server_.lastLink_);
  std::deque<std::pair<int64_t, std::string>> waiting_;  // each with the time from which on it may leave
};

PracticeServer::PracticeServer(fs::path folder, int port)
    : folder_(std::move(folder)),
      answers_(folder_ / "data/game"),
      accounts_(folder_ / "data", answers_, worlds_),
      listener_([this](const Listener::Request& request) { return answer(request); },
                [this](const Listener::Request&) -> std::unique_ptr<Listener::Peer> {
                  return away_ ? nullptr : std::make_unique<Player>(*this);
                },
                port) {
  answers_.port = listener_.port();
  setServerNow(beginning);
  ahead_ = beginning - machineNow();
}

PracticeServer::~PracticeServer() = default;

std::string PracticeServer::url() const { return fmt::format("http://127.0.0.1:{}", port()); }

void PracticeServer::poll(std::chrono::milliseconds wait) {
  listener_.poll(wait);
  // wakeUp() looks at the gap between the clocks, which advance() closes, so it has to come first.
  wakeUp();
  const int64_t now = timeNow();
  // One line for each new day on which the server runs. Without them, twenty days with no order
  // would look to recall() like one leap, and advance() would skip days that were lived through
  // here.
  if (std::exchange(awake_, now / day) != now / day) journal_.add({now, "awake"});
  advance(now);
  for (Player* player : players_) player->sendWaiting();
}

// ---------------------------------------------------------------- time and memory

/// Time goes on from where the server's clock stands, even if the machine's has been set back.
int64_t PracticeServer::timeNow() {
  if (standsStill) return serverNow();
  const int64_t machine = machineNow();
  // If the server stands at 5000 and the machine is set back to 3000, ahead_ becomes at least
  // 2000, and the time is 5000 or later.
  ahead_ = std::max(ahead_, serverNow() - machine);
  return machine + ahead_;
}

void PracticeServer::wakeUp() {
  if (timeNow() - serverNow() > minute) order("cut");
}

void PracticeServer::advance(int64_t to) {
  if (!midnight_) midnight_ = (to / day + 1) * day;
  // Of a long absence only the first day and the last ones are lived through; what was due between them comes
  // at once.
  if (constexpr int64_t days = 14; !holds_ && to - serverNow() > days * day) {
    // From day 100 to day 130: midnight 101 is lived through, then the clock leaps to the start of
    // day 123, and midnights 123 to 130 follow below. Lords get no newDay() for 102 to 122.
    if (midnight_ < to) liveUntil(midnight_);
    midnight_ = (to / day - days / 2) * day;
    setServerNow(midnight_);
  }
  liveUntil(to);
}

// Goes from one event to the next, a midnight or the earliest due() of the worlds, and moves the
// clock there before anything runs, though never back. Under hold the limit is 0, so midnights
// wait too.
void PracticeServer::liveUntil(int64_t to) {
  for (;;) {
    int64_t next = midnight_;
    for (const auto& [sid, world] : worlds_) next = std::min(next, world.due());
    if (next > (holds_ ? 0 : to)) break;
    setServerNow(std::max(serverNow(), next));
    const bool isMidnight = next == midnight_;
    if (isMidnight) midnight_ += day;
    for (auto& [sid, world] : worlds_) {
      if (isMidnight)
        for (Lord* lord : world.lords) carryOut([lord] { lord->newDay(); });
      world.poll(holds_ ? 0 : serverNow());
    }
  }
  setServerNow(std::max(serverNow(), to));
}

void PracticeServer::startOrder(int64_t time) {
  // What is due by then is done first, so the order finds the same state now and in a recall.
  advance(time);
  begun_ = serverNow();
  verdict() = {};
  // The seed follows from the day and the number of orders so far, so a recall that carries out
  // the same orders has the same luck.
  serverChance().seed(uint32_t(today()) + ++orders_);
}

void PracticeServer::take(const std::function<void()>& order) {
  wakeUp();
  startOrder(timeNow());
  steps().isNew = true;
  carryOut(order);
  steps().isNew = false;
}

void PracticeServer::remember(const std::string& who, std::string what) {
  // An order may move the clock itself: pass 600, begun at 1000000, ends at 1600000. Its line
  // needs the time of the beginning, or a recall would let those 600 seconds pass twice.
  const int64_t time = what.empty() ? serverNow() : begun_;
  journal_.add({time, who, std::move(what), verdict().refused});
}

/// What comes next has the time and the luck that it will have again.
void PracticeServer::forget() {
  // If the third order is forgotten, orders_ goes back to 2 and the next one is the third again,
  // as it will be in a recall, where the forgotten one is missing.
  --orders_;
  --steps().last.number;
}

/// If another release has left something, or if the journal is long.
void PracticeServer::beginAnew(const fs::path& journal) const {
  constexpr uintmax_t longest = 5'000'000;
  std::string release;
  uintmax_t length = 0;
  int64_t time = 0;
  std::ifstream(left_) >> release >> length >> time;
  std::error_code missing;
  // Nothing begins anew if left_ is absent or unreadable, if the journal's length is not the one
  // noted in left_, or if the release is the same and the journal still short.
  if (!time || fs::file_size(journal, missing) != length || (release == release_ && length < longest)) return;
  const fs::path begins = fmt::format("{}.{}", journal.string(), time), fresh = begins.string() + ".new";
  std::ofstream file(fresh);
  file << time << " from " << begins.filename().string() << '\n' << std::flush;
  if (!file) return;  // there is no room
  const fs::path old = begins.string() + ".old";
  // An attempt that broke off may have left this name behind, and neither the link nor the copy
  // would replace it.
  fs::remove(old);
  std::error_code problem;
  fs::create_hard_link(journal, old, problem);  // takes no room
  if (problem) fs::copy_file(journal, old);
  // The journal is replaced last. If the server stops between these two steps, the next start
  // finds no left_ and goes on with the old journal, which is still whole.
  fs::rename(left_, begins);
  fs::rename(fresh, journal);
}

void PracticeServer::leave() {
  for (Player* player : players_) player->leave();
  const uint64_t length = journal_.end();
  const fs::path fresh = left_.string() + ".new";
  // Written beside left_ and renamed when complete, so that no half-written file bears that name.
  // The first line is for beginAnew(), the rest for recall().
  std::ofstream file(fresh);
  file << release_ << ' ' << length << ' ' << serverNow() << '\n'
       << toJson(accounts_.handOver()) << std::flush;
  if (file)
    fs::rename(fresh, left_);
  else
    fs::remove(fresh);  // the journal needs what room there is
}

void PracticeServer::recall(const fs::path& journal, const std::string& release) {
  release_ = release;
  left_ = journal.string() + ".left";
  beginAnew(journal);
  // From here the lines alone move time; at the end timeNow() follows the machine, or the last
  // line if that is later.
  ahead_ = 0;
  midnight_ = 0;
  setServerNow(0);  // it begins in the past
  std::map<std::string, std::unique_ptr<Player>> links;
  const auto endLinks = [&] {
    links.clear();
    forgetScripts();
  };
  recalls_ = true;
  journal_.open(journal, machineNow(), [&](const Journal::Line& line) {
    if (line.who == "from") {
      startOrder(line.time);
      const std::string left = contentOf(journal.parent_path() / line.what).value_or("");
      const Value all = parseJson(left.substr(left.find('\n') + 1));
      if (!all) throw std::runtime_error("what everybody had can't be read: " + line.what);
      return accounts_.restore(all);
    }
    if (line.what.empty()) {
      // As at the end of recall(), links and the scripts' settings go before time moves on;
      // otherwise an old hold would keep back what came due.
      if (line.who == "start") endLinks();
      advance(line.time);
      links.erase(line.who);
      return;
    }
    startOrder(line.time);
    // Secrets are left out of the journal, so what was decided then is handed on for this order.
    verdict().granted = !line.refused;
    carryOut([&] {
      if (line.who.starts_with('/')) {
        Listener::Request request{.path = line.who};
        const Value query = parseJson(line.what);
        for (const auto& [key, value] : query.fields()) request.query[std::string(key)] = value.toText();
        accounts_.kept = query;
        reply(request);
      } else if (const auto message = readMessage(line.what); message && misfit(*message).empty()) {
        auto& player = links[line.who];
        if (!player) player = std::make_unique<Player>(*this);
        hear(*player, *message);
      }
    });
  });
  endLinks();
  verdict() = {};
  accounts_.kept = Value::table();
  recalls_ = false;
  // Links are numbered from 1 again. The start line written below makes the next recall() drop the
  // earlier players, so that a new link 3 is not taken for the old one.
  lastLink_ = 0;
  advance(timeNow());
  remember("start");
}

// ---------------------------------------------------------------- scripts

void PracticeServer::forgetScripts() {
  accounts_.ordered = Value::table();
  away_ = holds_ = false;
  late_ = 0;
}

// The name alone is not enough: the lord must have a home link or be a neighbour.
Lord* PracticeServer::lordNamed(std::string_view name) {
  for (auto& [sid, world] : worlds_)
    for (Lord* lord : world.lords)
      if ((lord->home || lord->isNeighbour()) && lord->name == name) return lord;
  return nullptr;
}

bool PracticeServer::order(std::string_view what, std::string_view with) {
  const auto [name, rest] = halves(with);
  std::vector<Player*> home;  // who has signed in
  std::ranges::copy_if(players_, std::back_inserter(home), &Player::isHome);

  if (what == "heard") return heard_.erase(std::string(name)) > 0;
  if (what == "command") {
    const auto type = msgNamed(name);
    for (Player* player : home)
      if (type) hear(*player, {*type, parseJson(rest)});
    return type.has_value();
  }
  if (what == "as") {
    const auto [command, content] = halves(rest);
    const auto type = msgNamed(command);
    Lord* lord = lordNamed(name);
    return lord && type && lord->hear({*type, parseJson(content)});
  }
  if (what == "play") {
    const auto messages = messagesOf(with);
    for (const Message& message : messages)
      for (Player* player : players_) player->send(message);
    return !messages.empty();
  }
  if (what == "finish") {
    std::vector<Lord*> lords;
    for (const Player* player : home) lords.push_back(player->lord);
    if (!name.empty()) lords = {lordNamed(name)};
    for (Lord* lord : lords) {
      if (!lord) return false;
      lord->finishJobs();
      lord->poll();
    }
  } else if (what == "mail") {
    const Value mail = parseJson(with);
    for (const Player* player : home)
      mailTo(*player->lord,
             {.kind = mail["type"].toInt(), .words = mail, .gifts = amountsFrom(mail["item"])});
  } else if (what == "send") {
    for (Player* player : players_) player->tell(name, answers_.filled(parseJson(rest), player->lord));
  } else if (what == "answer") {
    accounts_.ordered.set(name, parseJson(rest));
  } else if (what == "pass") {
    advance(serverNow() + 1000 * Value(with).toInt());
  } else if (what == "hold") {
    holds_ = true;
  } else if (what == "slow") {
    late_ = Value(with).toInt();
  } else if (what == "crash") {
    worlds_.begin()->second.after(0, [] { std::abort(); });
  } else if (what == "away" || what == "back") {
    away_ = what == "away";
  } else if (what != "cut") {
    return false;
  }
  if (what == "cut" || what == "away")
    for (Player* player : players_) player->sendWaiting(), player->close();
  return true;
}

std::string PracticeServer::unanswered() {
  unanswered_.merge(steps().problems);
  return fmt::format("{}", fmt::join(std::exchange(unanswered_, {}), " "));
}

// ---------------------------------------------------------------- what players send

static WebQuery queryOf(const Listener::Request& request) {
  // The function holds a reference, so the request has to outlive it. A key that is absent gives
  // an empty text.
  return [&request](const char* key) {
    const auto found = request.query.find(key);
    return found == request.query.end() ? "" : found->second;
  };
}

Listener::Reply PracticeServer::answer(const Listener::Request& request) {
  const bool isScript = request.path.starts_with("/practice/");
  if (isScript && !obeysScripts) return notFound;
  // Scripts still get through, or none could order back.
  if (away_ && !isScript) return {.status = Listener::hangUp};
  if (request.path.starts_with("/files/")) {
    auto content = download(folder_, request.path);
    return content ? Listener::Reply{.type = "application/octet-stream", .body = std::move(*content)}
                   : notFound;
  }
  if (const Value page = isScript ? Value() : accounts_.page(request.path, queryOf(request)))
    return {.body = toJson(page)};
  // The outer function just seals; the inner one, which it returns, changes the server's state.
  // Both have their own copy of the request.
  if (const auto seal = accounts_.sealing(request.path, queryOf(request)))
    return {.later = [this, request, seal] {  // nobody's orders wait for it
      return [this, request, sealed = seal()] {
        accounts_.sealed = sealed;
        const Listener::Reply answer = act(request);
        accounts_.sealed = {};
        return answer;
      };
    }};
  return act(request);
}

Listener::Reply PracticeServer::act(const Listener::Request& request) {
  Value noted = Value::table();
  for (const auto& [key, value] : request.query)
    if (!Accounts::isSecret(key)) noted.set(key, value);
  if (!journal_.hasRoom(toJson(noted).size()))
    return {.body = toJson(Value::table({{"rs", -9}, {"cn", diskIsFull}}))};
  Listener::Reply answer = notFound;
  take([&] { answer = reply(request); });
  // What accounts_ has kept for this request joins the query in the journal, from which recall()
  // hands it back.
  withAll(noted, accounts_.kept);
  accounts_.kept = Value::table();
  // Anything but 200, such as a script's order that was false, is not written and gives its number
  // back.
  answer.status == 200 ? remember(request.path, toJson(noted)) : forget();
  return answer;
}

Listener::Reply PracticeServer::reply(const Listener::Request& request) {
  const WebQuery query = queryOf(request);
  const std::string_view path = request.path;
  if (path == "/practice/unanswered") return {.type = "text/plain", .body = unanswered()};
  if (constexpr std::string_view orders = "/practice/"; path.starts_with(orders))
    return {.status = order(path.substr(orders.size()), query("with")) ? 200 : 404};
  const Value reply = accounts_.reply(request.path, query);
  if (path == "/updatepwd" && reply["rs"].toInt() == 1)  // also who has got in with the old one
    for (Player* player : players_)
      if (player->lord && player->lord->account == query("account")) player->shutOut();
  return reply ? Listener::Reply{.body = toJson(reply)} : notFound;
}

void PracticeServer::hear(Player& player, const Message& message) {
  const std::string name = msgName(message.t);
  heard_.insert(name);
  const MsgType t = message.t;
  const bool signsIn = t == MsgType::AUTH_SIGN_LOGIN || t == MsgType::AUTH_SIGN_RELOGIN;
  if (signsIn || t == MsgType::MSG_CROSS_PLAYER_AUTH) {
    player.leave();
    player.lord = accounts_.lordOf(message.c);
    verdict().refused = !player.lord;
  }
  const bool known = player.lord != nullptr;
  if (signsIn && known) player.comeHome();
  if (t == MsgType::MSG_CROSS_PLAYER_AUTH && known) player.goThere();
  // The first case that fits ends the search: sign-in replies, then features, then the data. A
  // login of a lord who has begun goes on to the features like other orders.
  if (t == MsgType::AUTH_SIGN_RELOGIN)
    player.tell("AUTH_SIGN_RELOGIN", Value::table({{"v", known ? 0 : 1}}));
  else if (t == MsgType::AUTH_SIGN_LOGIN && !known)
    player.tell("AUTH_LOGIN", Value::table({{"v", "tid04014"}}));
  else if (t == MsgType::AUTH_SIGN_LOGIN && !player.lord->hasBegun())
    player.tell("AUTH_SELECT_COUNTRY", Value::table({{"uid", player.lord->uid}}));
  else if (known && t != MsgType::PING && obey(player, message))
    return;
  else if (answers_.know(name))
    answers_.give(name, message.c, player.lord,
                  [&](std::string_view type, const Value& content) { player.tell(type, content); });
  else {
    unanswered_.insert(name);
    sayLine(fmt::format("practice: no answer to {}", name));
  }
}

/// The features' part; false if the data has more to say.
bool PracticeServer::obey(Player& player, const Message& order) {
  Lord& lord = *player.lord;
  // For one order the lord's link is that of the player who asks, at home or there; the destructor
  // puts the former one back, also when hear() throws.
  const struct Turn {  // who asks is answered
    Lord& lord;
    const Lord::Link home;
    ~Turn() {
      lord.link = home;
      lord.asksThere = false;
    }
  } turn{lord, std::exchange(lord.link, player.link())};
  lord.asksThere = lord.there == &player;
  const bool done = lord.hear(order);
  // hear() in the server returns once a feature has answered, so data for the same command would
  // silently go unused.
  if (done && answers_.know(msgName(order.t)))
    throw std::logic_error(
        fmt::format("practice: {} is answered by a feature and in data/game", msgName(order.t)));
  return done;
}
