#include "common/Shown.h"

#include <algorithm>
#include <set>
#include <utility>

#include "common/Client.h"
#include "common/View.h"
#include "model/UserDataModel.h"
#include "model/time.h"

static bool refills = false;

bool Shown::isRefilling() { return refills; }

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
  Waiting how;
  bool isAnswered = false;
  Value answer = {};
  Weak<Node> about = nullptr;    // the window that opened with it, and closes once it is refused
  Weak<Node> pending = nullptr;  // as long as an answer may come
  int64_t oldSince = 0;
};

struct Shown::Opening {
  std::unique_ptr<Node> window;
  Owned<void(std::unique_ptr<Node>)> add;
};

namespace {

/// What was done, by the player or by others, and the questions that have another answer since.
constexpr std::pair<MsgType, MsgType> changes[] = {
    {MsgType::UPDATE_FAMILY_TECH, MsgType::ALLIANCE_POLICY_LIST},
    {MsgType::WORLD_FORTRESS_FAMILY_UPDATE, MsgType::FAMILY_FORT_LIST},
    {MsgType::CITY_QUICK_ITEM, MsgType::CITY_P_SOLDIER_VIEW},
    {MsgType::MSG_GUARD_ARMY_INIT, MsgType::MSG_GUARD_PATROL_INIT},
    {MsgType::FAMILY_INIT, MsgType::ALLIANCE_LOG},
    {MsgType::ALLIANCE_POLICY_PUBLISH, MsgType::ALLIANCE_LOG},
    {MsgType::FAMILY_TECH_UPDATING, MsgType::ALLIANCE_LOG},
    {MsgType::FAMILY_FINISH_UPDATING, MsgType::ALLIANCE_LOG},
    {MsgType::MSG_CITY_HONOUR_TECH_RESET, MsgType::MSG_CITY_HONOUR_TECH},
    {MsgType::MSG_SHENQI_STRENGTHEN, MsgType::MSG_SHENQI_LIST},
    {MsgType::MSG_SHENQI_BREAK, MsgType::MSG_SHENQI_LIST},
    {MsgType::SHOP_BUY, MsgType::SHOP_INIT},
    {MsgType::WORLD_FORT_HERO_OPEN, MsgType::WORLD_FORT_HERO_GENERAL},
    {MsgType::WORLD_FORTRESS_FAMILY_UPDATE, MsgType::WORLD_FORT_HERO_GENERAL},
    {MsgType::WORLD_FORTRESS_FAMILY_UPDATE, MsgType::WORLD_FORT_HERO_HOSTORY_GENERAL},
    {MsgType::MSG_HEROLEVEL_CONQUER_RESULT, MsgType::MSG_HEROLEVEL_CONQUER},
    {MsgType::MSG_HEROLEVEL_CONQUER_RESULT, MsgType::MSG_HEROLEVEL_INDEXDATA},
    {MsgType::MSG_HEROLEVEL_SAODANG_RESULT, MsgType::MSG_HEROLEVEL_CONQUER},
    {MsgType::MSG_HEROLEVEL_SAODANG_RESULT, MsgType::MSG_HEROLEVEL_INDEXDATA},
    {MsgType::WORLD_TEAM_CREATE, MsgType::WORLD_TEAM_INFO},
    {MsgType::WORLD_TEAM_RELEASE, MsgType::WORLD_TEAM_INFO},
    {MsgType::WORLD_TEAM_ADD, MsgType::WORLD_TEAM_INFO},
    {MsgType::WORLD_TEAM_ARMY_WAIT, MsgType::WORLD_TEAM_INFO},
    {MsgType::WORLD_TEAM_ADD, MsgType::WORLD_TEAM_DETAIL},
    {MsgType::WORLD_TEAM_ARMY_WAIT, MsgType::WORLD_TEAM_DETAIL},
    {MsgType::WORLD_TEAM_REJECT_ARMY, MsgType::WORLD_TEAM_DETAIL},
    {MsgType::WORLD_TEAM_REJECT_ARMY, MsgType::WORLD_TEAM_CITY_ARMY},
    {MsgType::WORLD_TEAM_CITY_ARMY_WAIT, MsgType::WORLD_TEAM_CITY_ARMY},
    {MsgType::WORLD_TEAM_CITY_ARMY_WAIT, MsgType::ROLE_DEFENS_HISTORY},
    {MsgType::WORLD_MAP_DROP_POINT, MsgType::ROLE_MAP_LAND_INFO},
    {MsgType::WORLD_MAP_DROP_POINT_CANCEL, MsgType::ROLE_MAP_LAND_INFO},
    {MsgType::ROLE_LANDSIZE_UPDATE, MsgType::ROLE_MAP_LAND_INFO},
    {MsgType::USE_CITY_BUFF_ITEM, MsgType::CITY_TAX_INFO},
    {MsgType::MSG_RUNE_XL, MsgType::MSG_RUNE_XL_EXPECT_RESULT},
    {MsgType::MSG_WARSHIP_UPDATE, MsgType::MSG_SHIP_REFIT_GET_SHIP},
    {MsgType::MSG_SHIP_REFIT, MsgType::MSG_SHIP_REFIT_GET_SHIP},
    {MsgType::WORLD_TASK_GET, MsgType::WORLD_TASK_LIST},
    {MsgType::GROW_WAY_GET, MsgType::WORLD_TASK_LIST},
    {MsgType::WORLD_TASK_COMPLETE, MsgType::WORLD_TASK_LIST},
    {MsgType::CHAT_MAIL, MsgType::ROLE_MAIL_INFO},
    {MsgType::ACTIVITY_FAMILY_BARBARIAN_BOSS_NOTICE, MsgType::ACTIVITY_INIT_VIEW},
    {MsgType::WORLD_THRONE_CREATE, MsgType::KINGDOM_TYPE_DETAIL},
    {MsgType::KINGDOM_NATIONAL_POLICY_PUBLISH, MsgType::KINGDOM_TYPE_DETAIL},
    {MsgType::SHOP_BUY_AMOUNT, MsgType::ACTIVITY_LIST},
    {MsgType::MSG_HOLELAND_SCORE, MsgType::MSG_HOLELAND_INFO},
    {MsgType::RECHAGE_RESULT, MsgType::MSG_HOLELAND_INFO},
};

/// Others change this all the time, and nobody tells: it is asked for anew each minute.
constexpr MsgType lively[] = {MsgType::MSG_FAMILY_INIT_MEMBER_LIST, MsgType::FAMILY_REQUEST_INIT,
                              MsgType::WORLD_RANK_LIST};

/// Nobody tells in which part of the world the server's day ends; it does at some half hour.
int64_t halfHour() {
  constexpr int64_t length = 1'800'000, late = 2000;  // what the server's clock may be behind
  return (me::nowMs() - late) / length;
}

const Node& topOf(const Node& node) { return node.parent() ? topOf(*node.parent()) : node; }

bool isSame(const Message& a, const Message& b) { return a.t == b.t && a.c == b.c; }

/// What servers tell by themselves, or after an order, answers a question as well, where it is sure to be
/// about the same.
bool isAnswer(const Message& message, const Message& question, const Waiting& how) {
  return message.t == how.answer.value_or(question.t) &&
         (how.fits ? how.fits(message.c) : question.c.size() == 0);
}

}  // namespace

Shown::Shown() : halfHour_(halfHour()) {
  listener_ = userDataModel().addMsgListener(own([this](const Message& message) { hear(message); }));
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

void Shown::ask(View& view, const Inquiry& question, Callback<void(const Value&)> take, Waiting how) {
  std::erase_if(questions_, [](const auto& one) { return !one->view; });
  const auto known = std::ranges::find_if(
      questions_, [&](const auto& one) { return one->view.get() == &view && one->message.t == question.t; });
  const auto added = std::make_shared<Question>(Question{view, question, std::move(take), std::move(how)});
  if (known != questions_.end()) {
    if (refills && isSame((*known)->message, question)) return;
    added->about = (*known)->about;
    questions_.erase(known);
  }
  questions_.push_back(added);
  added->isAnswered = added->how.isKnown;
  if (!added->isAnswered) ask(*added, added->how.later ? Asker::hastyPlayer : Asker::player);
}

void Shown::ask(Question& question, Asker asker) {
  constexpr int64_t aMinute = 60'000;
  const bool isLively = std::ranges::find(lively, question.message.t) != std::end(lively);
  question.oldSince = isLively ? me::nowMs() + aMinute : 0;
  Waiting how = question.how;
  if (asker == Asker::window) {
    how.refusalEnds = true;
    how.failed = ownerless([window = question.about] {
      if (window) window->remove();
    });
  }
  question.pending =
      ::ask(question.message,
            own([this, asked = question.message](const Value& answer) { take(asked, answer); }), how, asker);
}

/// All who want to know it hear of it.
void Shown::take(const Message& question, const Value& answer) {
  const auto all = questions_;
  for (const auto& one : all)
    if (one->view && isSame(one->message, question)) this->answer(*one, answer);
  userDataModel().partsChanged |= PART_PLAYER;
}

/// Where the answer is the same as before, nothing moves.
void Shown::answer(Question& question, const Value& answer) {
  if (question.isAnswered && question.answer == answer) return;
  question.answer = answer.copy();
  const bool was = std::exchange(refills, std::exchange(question.isAnswered, true));
  question.take(answer);
  refills = was;
}

void Shown::hear(const Message& message) {
  if (message.t == MsgType::ROLE_INFO) {  // the last of what is told once the link is mended
    outdate();
    for (const auto& one : questions_) one->pending = nullptr;
  }
  const auto questions = questions_;
  for (const auto& one : questions)
    if (one->view && one->isAnswered && !one->pending && isAnswer(message, one->message, one->how))
      answer(*one, message.c);
  for (const auto& [news, question] : changes)
    for (const auto& one : questions_)
      if (message.t == news && one->message.t == question)
        one->oldSince = one->oldSince ? std::min(one->oldSince, me::nowMs()) : me::nowMs();
}

void Shown::askAnew() {
  constexpr int64_t aMoment = 500;  // much news comes together
  const bool all = std::exchange(isOutdated_, false);
  std::vector<std::shared_ptr<Question>> old;
  for (const auto& one : questions_) {
    const bool isOld = all || (one->oldSince && one->oldSince + aMoment <= me::nowMs());
    if (!isOld || !one->view || one->pending) continue;
    one->oldSince = 0;
    if (std::ranges::none_of(old, [&](const auto& other) { return isSame(other->message, one->message); }))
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
  askAnew();
  refill([](const auto& one) {  // what lies under the finger stays there
    const Node& node = one->view->node();
    return node.running() && !engine().touches.holds(node);
  });
}
