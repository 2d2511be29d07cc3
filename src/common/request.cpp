#include "common/request.h"

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "engine/core/report.h"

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

}  // namespace

void request(const Message& command, Owned<void(const Value&)> done, Waiting how) {
  Node& place = engine().overlay().make<Node>();
  viewOn<pendingRequest>(place, std::move(done), std::move(how)).send(command);
}

void confirmThenSend(const std::string& question, const Message& command, const std::string& notAgainKey,
                     Owned<void(const Value&)> done, Waiting how) {
  auto send = ownerless([=] { request(command, done, how); });
  if (!notAgainKey.empty()) return confirmOnceADay(notAgainKey, question, send);
  confirmThen(question, send);
}
