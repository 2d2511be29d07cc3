/*
 * Sends commands to a server and keeps each one as a view in the overlay until an answer, a
 * refusal, a lost connection or a timeout settles it. `request` drops quick repeats and passes the
 * rest to `ask`, which makes the view and lets it send. The view then runs either `done` or, for
 * the player's own requests, `failed`. Those views are also the record of what is outstanding:
 * `isOrderPending` and `endRefused` walk them, and a short-lived second kind remembers orders just
 * answered.
 */
#include "common/request.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/Shown.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "engine/core/report.h"
#include "model/time.h"
#include "protocol/Connection.h"

namespace {

/// A command that was sent. It stands above the scenes, since an answer may come after the window has closed.
class pendingRequest final : public View {
 public:
  using enum Asker;

  pendingRequest(Node& node, Callback<void(const Value&)> done, Waiting how, Asker asker)
      : View(node), asker(asker), done_(std::move(done)), how_(std::move(how)) {}
  ~pendingRequest() override {
    // The listener sits with the connection and not with this view, so it is taken off by hand, if
    // the connection still exists.
    if (connection_) connection_->removeStateListener(state_);
  }
  void send(const Message& command);
  void refused();
  // The whole command must be equal, not just its type. A refused one no longer counts, so the
  // player may try again.
  bool isFor(const Message& command) const { return !isRefused_ && command == command_; }

  const Asker asker;
  bool mayBeRefused() const { return asker == player && !isRefused_; }
  /// Whether the player has done nothing since.
  bool isLatest() const { return sentAt_ > client().lastTouch; }

 private:
  bool isAnswer(MsgType type, const Value& content) const {
    return type == how_.answer && (!how_.fits || how_.fits(content));
  }
  /// Whether a newer command waits for the same answer.
  bool isForNewer(MsgType type, const Value& content) const;
  void end(const Value* answer);

  Message command_;
  Callback<void(const Value&)> done_;
  Waiting how_;
  bool isOrder_ = false;  // that may be carried out without an answer
  const int64_t sentAt_ = me::nowMs();
  Weak<Connection> connection_;
  WaitToken sign_;
  bool isRefused_ = false;
  uint64_t state_ = 0;
};

/// An order that was answered just now: a second quick tap doesn't give it again.
class freshOrder final : public View {
 public:
  freshOrder(Node& node, Message order, double seconds) : View(node), order(std::move(order)) {
    node.run(Action::sequence({Action::delay(seconds), Action::removeSelf()}));
  }
  const Message order;
};

/// The oldest first.
std::vector<Weak<pendingRequest>> pendingRequests() {
  // Held weakly, because settling one request runs callbacks that may remove others while the list
  // is being walked.
  const auto all = viewsIn<pendingRequest>(engine().overlay());
  return {all.begin(), all.end()};
}

void pendingRequest::send(const Message& command) {
  constexpr double patience = 15;
  command_ = command;
  connection_ = connectionTo(how_.server.value_or(serverOf(command.t)));
  // An order counts only if the connection could take it at this moment; otherwise its failure
  // leaves nothing in doubt.
  isOrder_ = connection_->canSend() && isOrder(command.t);
  if (asker == player) sign_ = how_.button ? letRest(*how_.button) : showWaitMask();
  const MsgType type = how_.answer.value_or(command.t);
  how_.answer = type;
  onMessage(type, [this, type](const Value& content) {
    if (!isAnswer(type, content)) return;
    // A refused request keeps listening, since the refusal may have been meant for another. If a
    // newer one accepts the same answer, this one steps aside, and the answer is not handled
    // twice.
    if (isRefused_ && isForNewer(type, content)) return node().remove();  // the player has tried again
    end(&content);
  });
  using enum MsgType;  // refusals without an alert
  onMessage({FAMILY_NOT_INFOR_HINT, FAMILY_CREATE_ERROR, FAMILY_APPLY_ERROR}, [this] { refused(); });
  if (connection_.get() == &crossConn())  // the event is over, and its server gone
    onMessage({CROSS_SEVER_SHUT_DOWN, CROSS_SEVER_ONEXIT}, [this] { refused(); });
  state_ = connection_->addStateListener(own([this](NetEvent event) {
    if (event != NET_EVT_CONNECTED) end(nullptr);
  }));
  const bool open = connection_->canSend();
  // An open connection gets 15 seconds. On a closed one the wait is 0, so the failure follows at
  // once, but still from the timer and not from within this call.
  after(open ? patience : 0, [this, open, command = command.t] {
    if (asker == player && !isRefused_) {
      if (open) reportProblem(std::string("nobody has answered ") + msgName(command));
      if (!connection_->isConnecting()) showTip("netErrorText"_text);
    }
    end(nullptr);
  });
  // Comes last, so that all listeners are in place before an answer can arrive.
  connection_->send(command);
}

bool pendingRequest::isForNewer(MsgType type, const Value& content) const {
  const auto all = pendingRequests();
  // The list runs from the oldest to the newest, so whatever follows this request is newer. It
  // must still be in the overlay to be found there.
  const auto own = std::ranges::find(all, this, &Weak<pendingRequest>::get);
  return std::any_of(own + 1, all.end(), [&](const auto& one) { return one->isAnswer(type, content); });
}

/// It names no command, so this one's answer may still come.
void pendingRequest::refused() {
  isRefused_ = true;
  sign_ = nullptr;
  if (how_.refusalEnds) node().remove();
  // Swapped out as it is called, so that a timeout or lost connection later on doesn't report the
  // failure a second time.
  std::exchange(how_.failed, nullptr)();
}

void pendingRequest::end(const Value* answer) {
  sign_ = nullptr;
  node().remove();
  if (isOrder_ && !answer && !isRefused_) client().loseOrder();
  constexpr int64_t aGlance = 300;
  // Only an order answered within 300 ms of sending leaves a trace: after 120 ms the other 180
  // remain, and for 0.18 seconds `request` turns the same command away as failed.
  if (const int64_t left = sentAt_ + aGlance - me::nowMs(); isOrder_ && answer && left > 0)
    viewOn<freshOrder>(engine().overlay().make<Node>(), command_, double(left) / 1000);
  if (answer)
    done_(*answer);
  else if (asker == player)
    how_.failed();
}

}  // namespace

Weak<Node> ask(const Message& command, Callback<void(const Value&)> done, Waiting how, Asker asker) {
  const Weak<Node> place = engine().overlay().make<Node>();
  viewOn<pendingRequest>(*place, std::move(done), std::move(how), asker).send(command);
  return place;
}

void request(const Message& command, Owned<void(const Value&)> done, Waiting how) {
  for (const freshOrder* one : viewsIn<freshOrder>(engine().overlay()))
    if (one->order == command) return how.failed();
  // A window that was filled anew meanwhile has a fresh button, which doesn't rest.
  if (how.button && std::ranges::any_of(pendingRequests(), [&](auto& one) { return one->isFor(command); }))
    return;
  ask(command, std::move(done), std::move(how), Asker::player);
}

bool isOrderPending() {
  // A connection that can't send is left out, even if it has an order in doubt.
  const auto mayRefuse = [](const Connection& link) { return link.canSend() && link.isOrderInDoubt(); };
  return mayRefuse(gameConn()) || mayRefuse(crossConn()) ||
         std::ranges::any_of(pendingRequests(), [](const auto& one) { return one->mayBeRefused(); });
}

// A window's own request is taken first, provided that the player has touched nothing since it was
// sent; it alone is refused, and the result is true. Otherwise every pending request that is not a
// window's is refused, since nothing tells which one was meant, and the result is false.
bool endRefused() {
  const auto all = pendingRequests();
  for (const auto& one : all)
    if (one->asker == pendingRequest::window && one->isLatest()) return one->refused(), true;
  for (const auto& one : all)
    if (one && one->asker != Asker::window) one->refused();
  return false;
}

void confirmThenSend(const std::string& question, const Message& command, const std::string& notAgainKey,
                     Owned<void(const Value&)> done, Waiting how) {
  // Captures copies, since the player may answer the question long after this function has
  // returned.
  auto send = ownerless([=] { request(command, done, how); });
  if (!notAgainKey.empty()) return confirmOnceADay(notAgainKey, question, send);
  confirmThen(question, send);
}
