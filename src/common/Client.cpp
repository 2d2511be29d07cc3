/*
 * Builds one run of the client, joins its parts and takes it down again. The constructor makes the
 * model and the connections, then registers answers to what the model asks for and listeners for
 * both links. Each frame poll() lets secrets, phone and connections work, and updates what is
 * shown once at the end. A lost order is only flagged when a link fails; the player hears of it
 * when that link is back.
 */
#include "common/Client.h"

#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/Shown.h"
#include "common/blocks/rewards.h"
#include "common/effects/lordLevelUp.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "common/notices/guideView.h"
#include "common/notices/noticeAnswers.h"
#include "common/request.h"
#include "common/sound/soundFiles.h"
#include "common/userSettings.h"
#include "engine/core/Engine.h"
#include "model/Ask.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/time.h"
#include "protocol/Connection.h"

// Set in the constructor's body and cleared at the end of the destructor. Neither the member
// initialisers nor the members' destructors may call client().
static Client* current = nullptr;

Client& client() { return *current; }

/// The machine's, as far as the game speaks it.
static std::string machineLanguage() {
  // The first variable that is not empty decides alone. With LC_ALL unset and LANG=zh_CN.UTF-8 the
  // result is "cn"; with LC_ALL=C it is "en", whatever LANG says.
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const std::string_view value = std::getenv(name) ? std::getenv(name) : "";
    if (!value.empty()) return value.starts_with("zh") ? "cn" : "en";
  }
  return "en";
}

// Members are built in the order of their declaration in the class, not of this list. The settings
// need store and secrets, and sounds reads the reference `settings`, so those must stay declared
// before their users.
Client::Client(Options given)
    : options(std::move(given)),
      store(engine().files, "settings.json"),
      secrets(engine().files, options.secretService ? std::chrono::seconds(3) : std::chrono::seconds(0)),
      ownSettings_(std::make_unique<userSettings>(store, secrets)),
      connections_(std::make_unique<Connections>()),
      ownModel_(std::make_unique<UserDataModel>(*this, *connections_)),
      phone(store),
      sdk(phone),
      sounds(engine().sounds, engine().timers, settings.isMusicOn(), settings.isEffectOn()) {
  current = this;
  phone.targetPlatform = options.platform;
  // The scripted store sells everything, and the player always pays. Nothing can be shared from here.
  phone.answers = {{"shareTo", "0"},
                   {"requestProducts", R"({"code": 1000})"},
                   {"requestPayment", R"({"success": true, "receipt": "of the scripted store"})"}};
  const std::string language = store.text("gameLanguage", options.language);
  engine().texts.setLanguage(language.empty() ? machineLanguage() : language);
  shown = std::make_unique<Shown>();
  engine().timers.every(0, -1, [](double, bool) { client().shown->update(); });
  answerForThePhone();
  answerWithNotices(*this);
  answerWithRewards(*this);
  answerWithLordLevelUp(*this);
  gameConn().addStateListener([](NetEvent event) {
    // The mask's token is kept until the answer to Ask::reconnected drops it.
    if (event == NET_EVT_RECONNECTING) client().reconnecting = showWaitMask();
    if (event == NET_EVT_INTERRUPTED) me::showNetInterrupt();
    client().linkChanged(gameConn(), event);
  });
  crossConn().addStateListener([](NetEvent event) { client().linkChanged(crossConn(), event); });
  engine().touches.onAnyTouch = [this](Vec2) { lastTouch = me::nowMs(); };
  engine().touches.onAnyClick = [this](Node&) { sounds.playEffect(soundFiles::MUSIC_EFFECT_BUTTON); };
}

Client::~Client() {
  engine().runScene(std::make_unique<Node>());  // views still need this as they end
  engine().overlay().removeChildren();
  shown = nullptr;
  // Both handlers hold `this`, while the engine lives on after this run, so they must not stay
  // behind.
  engine().touches.onAnyClick = nullptr;
  engine().touches.onAnyTouch = nullptr;
  sounds.stopAll();
  current = nullptr;
}

// While the connections are polled, heard() holds its updates back. If it is called three times in
// that span, the single update at the end serves all three.
void Client::poll() {
  secrets.poll();
  phone.poll();
  hearsMore = true;
  gameConn().poll();
  crossConn().poll();
  hearsMore = false;
  shown->update();
}

// Outside of poll() there is no later update to rely on in this call, so it happens at once.
void Client::heard() {
  if (!hearsMore) shown->update();
}

void Client::linkChanged(Connection& connection, NetEvent event) {
  // Any event but a successful connection counts, as long as the connection has an order whose
  // outcome is unknown.
  if (event != NET_EVT_CONNECTED && connection.isOrderInDoubt()) loseOrder();
  // Only the cross link is handled here; for the game link the answer to Ask::reconnected tells
  // the player.
  if (event == NET_EVT_CONNECTED && &connection == &crossConn()) tellOfLostOrder();
}

/// Windows show what has become of it, if it can be seen there.
void Client::loseOrder() {
  hasLostOrder_ = true;
  shown->outdate();
}

/// The box keeps the player from giving it again before he has looked. In a lesson the hand would lie over
/// it.
void Client::tellOfLostOrder() {
  // The flag is cleared as it is read, so several orders lost before the link returns lead to one
  // message, and a later reconnection stays silent.
  if (!std::exchange(hasLostOrder_, false)) return;
  const guideView* lesson = guideView::current();
  if (lesson && !lesson->isHint()) return ::showTip("seeWhetherItWasDone"_text, "ff0000");
  showOkBox("seeWhetherItWasDone"_text);
}

void Client::leave(bool again) {
  // Only noted here, so the caller can finish its work with the client still alive.
  left_ = true;
  again_ = again;
}

// ---------------------------------------------------------------- what the player's state needs

std::string Client::text(TextId id, const std::vector<std::string>& arguments) {
  const std::string& pattern = id;
  // If filling changes nothing, the arguments go behind the text: "Not enough" with 5 and 7
  // becomes "Not enough (5, 7)". A pattern that takes up even one argument gets nothing added.
  std::string filled = fillPlaces(pattern, {arguments.begin(), arguments.end()});
  // A refusal may come with more than its text has places for.
  if (!arguments.empty() && filled == pattern) filled += fmt::format(" ({})", fmt::join(arguments, ", "));
  return filled;
}

std::string Client::resolveTextByMode(const Value& text, int64_t mode) {
  // Without the leading colons this would call itself without end.
  return ::resolveTextByMode(text, mode);
}

void Client::showTip(const std::string& text, std::string_view colour) {
  ::showTip(text, colour.empty() ? "ffffff" : colour);
}

// With an empty answer the box has only its OK button, whatever `cancel` says.
void Client::showConfirm(const std::string& text, Owned<void(bool)> answer, bool cancel) {
  me::showConfirm(text, std::move(answer), cancel ? MessageBox::OK_CANCEL : MessageBox::OK_ONLY);
}

WaitToken Client::wait() { return showWaitMask(); }

// The lambdas capture nothing and look up the client when they are asked, so they hold no pointer
// to a particular run.
void Client::answerForThePhone() {
  answer(Ask::reconnected, [] {
    client().reconnecting = nullptr;
    client().tellOfLostOrder();
  });
  answer(Ask::endRefused, endRefused);
  answer(Ask::showNetInterrupt, me::showNetInterrupt);
  answer(Ask::hideNetInterrupt, me::hideNetInterrupt);
  answer(Ask::restart, [] { client().leave(true); });
  answer(Ask::isAndroid, [] { return client().phone.isAndroid(); });
  answer(Ask::getMetaData, [](const std::string& key) { return client().phone.getMetaData(key); });
  answer(Ask::setUserId, [](int64_t uid) { client().sdk.setUserId(std::to_string(uid)); });
  answer(Ask::reportLevel, [](int64_t level) { client().sdk.reportLevel(int(level)); });
  answer(Ask::reportPayment, [](const std::string& amount) { client().sdk.reportPayment(amount); });
  answer(Ask::reportGuideStep, [](int64_t step) { client().sdk.reportGuideStep(int(step)); });
  answer(Ask::setProductList, [](const std::string& offers) { client().sdk.setProductList(offers); });
  answer(Ask::getNewTaskFlag, [](int64_t task) { return client().settings.getNewTaskFlag(task); });
  answer(Ask::setNewTaskFlag,
         [](int64_t task, int64_t value) { client().settings.setNewTaskFlag(task, value); });
}
