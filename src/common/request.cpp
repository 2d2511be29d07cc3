#include "common/request.h"

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "engine/core/report.h"
#include "model/text.h"
#include "model/time.h"

namespace {

bool isRefusal(MsgType type) {
  using enum MsgType;
  return type == ERROR_ALERT || type == FAMILY_NOT_INFOR_HINT || type == FAMILY_CREATE_ERROR ||
         type == FAMILY_APPLY_ERROR;
}

/// A command that was sent. It stands above the scenes, since an answer may come after the window has closed.
class pendingRequest final : public View {
 public:
  pendingRequest(Node& node, Callback<void(const Value&)> done, Waiting how)
      : View(node), done_(std::move(done)), how_(std::move(how)) {}
  ~pendingRequest() override {
    if (!connection_) return;  // was never sent, or has ended
    connection_->removeMsgListener(refusal_);
    connection_->removeStateListener(state_);
  }
  void send(const Message& command);

 private:
  bool isAnswer(MsgType type, const Value& content) const {
    return type == how_.answer && (!how_.fits || how_.fits(content));
  }
  /// Whether a newer command waits for the same answer.
  bool isForNewer(MsgType type, const Value& content) const;
  void letGo();
  void refused();
  void end(const Value* answer);

  Callback<void(const Value&)> done_;
  Waiting how_;
  Weak<Connection> connection_;
  WaitToken mask_;
  bool isRefused_ = false;
  uint64_t refusal_ = 0, state_ = 0;
};

void pendingRequest::send(const Message& command) {
  constexpr double patience = 30;
  connection_ = connectionTo(how_.server.value_or(serverOf(command.t)));
  if (how_.button)
    how_.button->setEnabled(false);
  else
    mask_ = showWaitMask();
  const MsgType type = how_.answer.value_or(command.t);
  how_.answer = type;
  onMessage(type, [this, type](const Value& content) {
    if (!isAnswer(type, content)) return;
    if (isRefused_ && isForNewer(type, content)) return node().remove();  // the player has tried again
    end(&content);
  });
  // The player's state keeps refusals to itself.
  refusal_ = connection_->addMsgListener(own([this](const Message& message) {
    if (isRefusal(message.t)) refused();
  }));
  state_ = connection_->addStateListener(own([this](NetEvent event) {
    if (event != NET_EVT_CONNECTED) end(nullptr);
  }));
  const bool open = connection_->canSend();
  after(open ? patience : 0, [this, open, command = command.t] {
    if (open && !isRefused_) reportProblem(std::string("nobody has answered ") + msgName(command));
    end(nullptr);
  });
  connection_->send(command);
}

bool pendingRequest::isForNewer(MsgType type, const Value& content) const {
  bool isNewer = false;
  for (const auto& place : engine().overlay().children())
    for (const auto& controller : place->controllers()) {
      const auto* other = dynamic_cast<const pendingRequest*>(controller.get());
      if (other && isNewer && other->isAnswer(type, content)) return true;
      isNewer |= other == this;
    }
  return false;
}

void pendingRequest::letGo() {
  mask_ = nullptr;
  if (const auto button = std::exchange(how_.button, nullptr)) button->setEnabled(true);
}

/// It names no command, so this one's answer may still come.
void pendingRequest::refused() {
  isRefused_ = true;
  letGo();
  if (how_.refusalEnds) node().remove();
  std::exchange(how_.failed, nullptr)();
}

void pendingRequest::end(const Value* answer) {
  letGo();
  node().remove();
  if (answer)
    done_(*answer);
  else
    how_.failed();
}

/// What a window has asked for, the newest of each kind.
class questions final : public View {
 public:
  using View::View;
  struct Question {
    Message message;
    Callback<void(const Value&)> fill;
    Waiting how = {};
    Value answer = {};
    bool isOpen = true;
  };
  void add(Question question);

 private:
  void init() override;
  void ask();
  void hear(MsgType type, const Value& content);

  std::vector<Question> questions_;
  std::set<MsgType> heard_;
};

void questions::init() {
  onOutdated(*this, own([this] { ask(); }));
}

void questions::add(Question question) {
  std::erase_if(questions_, [&](const Question& one) { return one.message.t == question.message.t; });
  const MsgType type = question.how.answer.value_or(question.message.t);
  question.how.answer = type;
  if (question.fill && heard_.insert(type).second)
    onMessage(type, [this, type](const Value& content) { hear(type, content); });
  questions_.push_back(std::move(question));
}

void questions::ask() {
  for (Question& one : questions_) one.isOpen = true;
  for (const Question& one : questions_)
    sendCommand(one.message, one.how.server.value_or(serverOf(one.message.t)));
}

/// What the player has chosen in the window stays where the answer is the same as before.
void questions::hear(MsgType type, const Value& content) {
  const auto asked = std::ranges::find_if(questions_, [&](const Question& one) {
    return one.isOpen && one.how.answer == type && one.fill && (!one.how.fits || one.how.fits(content));
  });
  if (asked == questions_.end()) return;
  asked->isOpen = false;
  if (asked->answer && asked->answer == content) return;
  asked->answer = content.copy();
  const auto fill = asked->fill;
  fill(content);
}

void remember(View& window, questions::Question question) {
  for (const auto& controller : window.node().controllers())
    if (auto* known = dynamic_cast<questions*>(controller.get())) return known->add(std::move(question));
  viewOn<questions>(window.node()).add(std::move(question));
}

}  // namespace

void request(const Message& command, Owned<void(const Value&)> done, Waiting how) {
  Node& place = engine().overlay().make<Node>();
  viewOn<pendingRequest>(place, std::move(done), std::move(how)).send(command);
}

void onOutdated(View& window, Owned<void()> f) {
  window.onMessage(MsgType::ROLE_INFO, f);
  constexpr int64_t late = 2000;  // what the server's clock may be behind
  const auto today = [] { return me::formatDate(double(me::nowMs() - late)); };
  window.every(3, [f, today, day = today()](double, bool) mutable {
    if (std::exchange(day, today()) != day) f();
  });
}

void askFor(View& window, const Message& question, Owned<void(const Value&)> fill, Waiting how) {
  const bool waits = bool(fill);
  remember(window, {question, std::move(fill), how});
  const ServerKind server = how.server.value_or(serverOf(question.t));
  waits ? request(question, {}, std::move(how)) : sendCommand(question, server);
}

void askAnew(View& window, const Message& question, Owned<void(const Value&)> fill, Waiting how,
             const Value& answer) {
  remember(window, {question, std::move(fill), std::move(how), answer.copy(), false});
}

void confirmThenSend(const std::string& question, const Message& command, const std::string& notAgainKey,
                     Owned<void(const Value&)> done, Waiting how) {
  auto send = ownerless([=] { request(command, done, how); });
  if (!notAgainKey.empty()) return confirmOnceADay(notAgainKey, question, send);
  confirmThen(question, send);
}
