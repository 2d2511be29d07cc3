#include "common/Shown.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "common/Client.h"
#include "common/View.h"
#include "model/UserDataModel.h"
#include "model/time.h"
#include "protocol/outdates.h"

static bool refills = false;

bool Shown::isRefilling() { return refills; }

namespace {

/// When to ask again. Others act, and a server doesn't tell of all that changes its answer; of mails it does,
/// and they are long.
int64_t nextTime(const Message& question) {
  constexpr int64_t aMinute = 60'000, never = std::numeric_limits<int64_t>::max();
  return question.t == MsgType::ROLE_MAIL_INFO ? never : me::nowMs() + aMinute;
}

/// Nobody tells in which part of the world the server's day ends; it does at some half hour.
int64_t halfHour() {
  constexpr int64_t length = 1'800'000, late = 2000;  // what the server's clock may be behind
  return (me::nowMs() - late) / length;
}

const Node& topOf(const Node& node) { return node.parent() ? topOf(*node.parent()) : node; }

/// What servers tell by themselves, or after an order, answers a question as well, where it is sure to be
/// about the same.
bool isAnswer(const Message& message, const Message& question, const Asking& how) {
  return message.t == how.answer.value_or(question.t) &&
         (how.fits ? how.fits(message.c) : question.c.size() == 0);
}

}  // namespace

struct Shown::Fill {
  Weak<View> view;
  std::type_index place;
  Callback<void()> f = {};
  bool isOld = true, wasFilled = false;
  unsigned reads = PART_PLAYER;
};

struct Shown::Question {
  Weak<View> view;
  Message message;
  Callback<void(const Value&)> take;
  Asking how;
  bool isAnswered = false;
  Weak<Node> about = nullptr;           // the window that opened with it, and closes once it is refused
  Weak<Node> pending = nullptr;         // as long as an answer may come
  int64_t oldFrom = nextTime(message);  // when it is asked anew
};

struct Shown::Opening {
  std::unique_ptr<Node> window;
  Owned<void(std::unique_ptr<Node>)> add;
};

Shown::Shown() : halfHour_(halfHour()) {
  userDataModel().addMsgListener(own([this](const Message& message) { hear(message); }));
}

Shown::~Shown() {
  for (Opening& opening : std::exchange(openings_, {})) Engine::bury(std::move(opening.window));
}

// ---------------------------------------------------------------- what the player's state holds

void Shown::fill(View& view, std::type_index place, Callback<void()> f) {
  std::erase_if(fills_, [](const auto& one) { return !one->view; });
  const auto known = std::ranges::find_if(
      fills_, [&](const auto& one) { return one->view.get() == &view && one->place == place; });
  const auto said =
      known != fills_.end() ? *known : fills_.emplace_back(std::make_shared<Fill>(Fill{view, place}));
  said->f = std::move(f);
  said->isOld = true;
  if (!refills) said->wasFilled = false;  // with something else
  if (view.node().running() || awaitedBy(topOf(view.node())).empty()) run(*said);
}

void Shown::run(Fill& fill) {
  UserDataModel& model = userDataModel();
  fill.isOld = false;
  const bool was = std::exchange(refills, std::exchange(fill.wasFilled, true));
  const unsigned read = std::exchange(model.partsRead, 0);
  fill.f();
  fill.reads |= model.partsRead;
  model.partsRead |= read;
  refills = was;
}

/// Those among the old ones; what they add meanwhile is filled already.
template <class Which>
void Shown::refill(Which isMeant) {
  std::vector<std::shared_ptr<Fill>> old;
  for (const auto& one : fills_)
    if (one->isOld && one->view && isMeant(one)) old.push_back(one);
  for (const auto& one : old)
    if (one->view) run(*one);
}

// ---------------------------------------------------------------- what a server tells when asked

void Shown::ask(View& view, const Inquiry& question, Callback<void(const Value&)> take, Asking how) {
  std::erase_if(questions_, [](const auto& one) { return !one->view; });
  const auto known = std::ranges::find_if(
      questions_, [&](const auto& one) { return one->view.get() == &view && one->message.t == question.t; });
  const auto added = std::make_shared<Question>(Question{view, question, std::move(take), std::move(how)});
  if (known != questions_.end()) {
    if (refills && (*known)->message == question) return;
    added->about = (*known)->about;
    questions_.erase(known);
  }
  questions_.push_back(added);
  added->isAnswered = added->how.isKnown;
  // Nobody sees a button rest before its window is there.
  if (!added->how.later && !view.node().running()) added->how.button = nullptr;
  const bool goesOn = added->how.later && !added->how.button;
  if (!added->isAnswered) ask(*added, goesOn ? Asker::hastyPlayer : Asker::player);
}

void Shown::ask(Question& question, Asker asker) {
  const Asking& given = question.how;
  Waiting how{.answer = given.answer, .fits = given.fits, .button = given.button, .server = given.server};
  if (asker == Asker::window) {
    how.refusalEnds = true;
    how.failed = own([this, asked = question.message, window = question.about] {
      const auto isMeant = [&](const auto& one) { return one->about == window && one->message == asked; };
      if (std::ranges::none_of(questions_, isMeant)) return;  // it shows other things
      Node* around = window.get();                            // a page goes with its window
      while (around && !around->isWindow()) around = around->parent();
      if (around) around->remove();
    });
  }
  const auto answered = own([this, asked = question.message](const Value& answer) {
    const auto all = questions_;  // all who want to know it hear of it
    for (const auto& one : all)
      if (one->view && one->message == asked) take(*one, answer);
  });
  question.pending = ::ask(question.message, answered, how, asker);
}

void Shown::take(Question& question, const Value& answer) {
  const bool was = std::exchange(refills, std::exchange(question.isAnswered, true));
  question.take(answer);
  refills = was;
  userDataModel().partsChanged |= PART_PLAYER;
}

void Shown::hear(const Message& message) {
  if (message.t == MsgType::ROLE_INFO) {  // the last of what is told once the link is mended
    outdate();
    for (const auto& one : questions_) one->pending = nullptr;
  }
  const auto questions = questions_;
  const auto isAsked = [&](const Question& question) {
    return std::ranges::any_of(
        questions, [&](const auto& one) { return one->pending && one->message == question.message; });
  };
  for (const auto& one : questions)
    if (one->view && one->isAnswered && isAnswer(message, one->message, one->how) && !isAsked(*one))
      take(*one, message.c);
  constexpr int64_t aMoment = 500;  // much news comes together
  const int64_t soon = me::nowMs() + aMoment;
  for (const auto& one : questions_)
    if (outdates(message.t, one->message.t)) one->oldFrom = std::min(one->oldFrom, soon);
}

void Shown::outdate() {
  for (const auto& one : questions_) one->oldFrom = 0;
}

void Shown::askForOld() {
  std::vector<std::shared_ptr<Question>> old;
  for (const auto& one : questions_) {
    // While an order may be refused, nobody would know what the refusal is about.
    if (one->oldFrom > me::nowMs() || !one->view || one->pending || isOrderPending()) continue;
    one->oldFrom = nextTime(one->message);
    if (std::ranges::none_of(old, [&](const auto& other) { return other->message == one->message; }))
      old.push_back(one);
  }
  for (const auto& one : old) ask(*one, Asker::window);
}

// ---------------------------------------------------------------- windows that wait for an answer

std::vector<std::shared_ptr<Shown::Question>> Shown::awaitedBy(const Node& window) const {
  std::vector<std::shared_ptr<Question>> awaited;
  for (const auto& one : questions_)
    if (one->view && !one->isAnswered && !one->how.later && &topOf(one->view->node()) == &window)
      awaited.push_back(one);
  return awaited;
}

void Shown::open(std::unique_ptr<Node> window, Owned<void(std::unique_ptr<Node>)> add) {
  for (Opening& one : openings_)
    if (one.window->name() == window->name()) Engine::bury(std::move(one.window));
  std::erase_if(openings_, [](const Opening& one) { return !one.window; });
  openings_.push_back({std::move(window), std::move(add)});
  openAnswered();
}

void Shown::openAnswered() {
  for (size_t i = 0; i < openings_.size();) {
    Node& window = *openings_[i].window;
    const auto awaited = awaitedBy(window);
    const bool isLost = std::ranges::any_of(awaited, [](const auto& one) { return !one->pending; });
    if (!awaited.empty() && !isLost) {
      ++i;
      continue;
    }
    Opening opening = std::move(openings_[i]);
    openings_.erase(openings_.begin() + int64_t(i));
    if (isLost) {
      Engine::bury(std::move(opening.window));
      continue;
    }
    const auto isIn = [&](const auto& one) { return one->view && &topOf(one->view->node()) == &window; };
    for (const auto& one : questions_)
      if (isIn(one) && !one->how.later) one->about = window;
    refill(isIn);
    opening.add(std::move(opening.window));
  }
}

void Shown::update() {
  UserDataModel& model = userDataModel();
  unsigned changed = std::exchange(model.partsChanged, 0);
  if (std::exchange(newsHeard_, client().events.posted()) != newsHeard_) changed |= PART_PLAYER;
  if (std::exchange(halfHour_, halfHour()) != halfHour_) {
    outdate();
    changed |= PART_PLAYER;
  }
  for (const auto& one : fills_) one->isOld |= (one->reads & changed) != 0;
  openAnswered();
  askForOld();
  refill([](const auto& one) {  // what lies under the finger stays there
    const Node& node = one->view->node();
    return node.running() && !engine().touches.holds(node);
  });
}
