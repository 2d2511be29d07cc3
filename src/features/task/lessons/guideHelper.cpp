// Leads the player through the lessons. It looks at the screen as he does; no window has to tell it anything.
#include <algorithm>
#include <set>

#include "city/city.h"
#include "common/Hand.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/notices/guideView.h"
#include "common/winMgr.h"
#include "model/PlayerData.h"
#include "model/guide.h"
#include "model/state/tasks.h"
#include "task/lessons/words.h"
#include "task/task.h"

namespace guideHelper {
namespace {

constexpr double interval = 0.1, patience = 10;

Vec2 middleOf(const Node& node) { return node.toScreen({node.size().width / 2, node.size().height / 2}); }

/// Knows which step it is and shows it. The node lies over the scene, below the windows, and keeps touches
/// away while the next step is on its way.
class waitLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void watch();
  void hear(const Event& what, const Value& content);

  // ---- from step to step
  const Lesson* lesson() const { return lessonAt(at_); }
  const Step* step() const;
  static int64_t pastReached(int64_t index);
  void comeBack();
  void goBack();
  void enter(int64_t index);
  void goOn() { enter(at_ + 1); }
  void finish();
  void beginWaiting();

  // ---- what it shows
  void prepare(const Step& step);
  void show(const Step& step);
  void point(Node& control, bool isOnGround);
  void tapped(bool hit);
  void takeAway() {
    if (view_) view_->close();
  }

  static const Lesson* lessonAt(int64_t index);

  int64_t at_ = -1;    // the step that is shown
  double since_ = 0;   // when it began
  double seen_ = 0;    // when there was something to show last
  double usable_ = 0;  // the same of what the player could use: he may lack what it takes
  double used_ = 0;    // when the player has used what the hand points at; 0: not yet
  bool isPrepared_ = false;
  int returns_ = 0;                // how often the lesson has gone back
  Vec2 place_;                     // where the control was a moment ago
  const Node* control_ = nullptr;  // what the hand pointed at last
  Weak<guideView> view_;
  std::vector<int64_t> waiting_;  // steps of lessons that lack what they need
};

void waitLayer::init() {
  node().setName("waitLayer");
  node().setWindow(true);
  node().setPins({.widthPart = 1, .heightPart = 1});
  node().setTouchable(true);
  every(interval, [this](double, bool) { watch(); });

  std::set<MsgType> types;
  std::set<const NewsOf<>*> news;
  const auto listen = [&](const Event& event) {
    if (event.kind == Event::message && types.insert(event.type).second)
      onMessage(event.type, [this, event](const Value& c) { hear(event, c); });
    if (event.kind == Event::told && news.insert(event.news).second)
      onEvent(*event.news, [this, event] { hear(event, {}); });
  };
  for (const Lesson& lesson : lessons()) {
    listen(lesson.begins);
    for (const Step& step : lesson.steps) listen(step.until);
  }
}

/// The clouds have opened over the scene, and no lesson is in the way.
void waitLayer::watch() {
  const bool isReady = user().scenePopupsReady;
  if (isReady && !runs()) beginWaiting();
  if (isReady && runs() && at_ != getGuideIndex()) comeBack();
  if (!isReady || !runs()) {
    if (!runs()) at_ = -1;
    takeAway();
    return node().setVisible(!isReady);
  }
  const Step* now = step();
  if (!now) return finish();
  if (const int64_t next = pastReached(at_); next != at_) return enter(next);
  if ((isPrepared_ || !now->first) && now->until.isMet()) return goOn();
  if (engine().now() < since_ + now->pause) return;
  if (!std::exchange(isPrepared_, true)) prepare(*now);
  if (at_ == getGuideIndex()) show(*now);
}

void waitLayer::hear(const Event& what, const Value& content) {
  const auto isMeant = [&](const Event& event) {
    return event.kind == what.kind && event.type == what.type && event.name == what.name &&
           event.news == what.news && event.isMet(content);
  };
  for (const Lesson& lesson : lessons())
    if (isMeant(lesson.begins)) {
      winMgr::removeWindowByName("TaskView");
      winMgr::removeWindowByName("taskCaphterLayer");
      if (taskState().guideNeed) setGuideIndex(lesson.first);
      if (lesson.isKept) uploadGuideIndex(lesson.first);
      return;
    }
  if (const Step* now = step(); now && at_ == getGuideIndex() && isMeant(now->until)) goOn();
}

// ---------------------------------------------------------------- from step to step

const Lesson* waitLayer::lessonAt(int64_t index) {
  const auto found = std::ranges::find_if(lessons(), [index](const Lesson& lesson) {
    return index >= lesson.first && index <= lesson.first + std::ssize(lesson.steps);
  });
  return found == lessons().end() ? nullptr : &*found;
}

const Step* waitLayer::step() const {
  const Lesson* now = lesson();
  const auto index = size_t(now ? at_ - now->first : 0);
  return now && index < now->steps.size() ? &now->steps[index] : nullptr;
}

/// The first step from there on that is not left out. An answer may have been lost with the link, and players
/// do things before they are taught them.
int64_t waitLayer::pastReached(int64_t index) {
  const Lesson* now = lessonAt(index);
  for (size_t i = now ? size_t(index - now->first) : 0; now && i < now->steps.size(); i++)
    if (const auto& goal = now->steps[i].goal) {
      if (!goal()) break;
      index = now->first + int64_t(i) + 1;
    }
  return index;
}

/// Whether the player could follow the step as things stand. The adviser speaks of what comes next.
static bool isPossible(const Lesson& lesson, size_t index) {
  if (index >= lesson.steps.size()) return true;
  const Step& step = lesson.steps[index];
  if (step.at.find) return !step.at.isInWindow || step.at.find();
  if (step.until.kind == Event::gone && !step.first) return Hand().shows(step.until.name);
  return step.until.kind != Event::message && step.until.kind != Event::told && isPossible(lesson, index + 1);
}

/// A lesson begins, or the player has signed in: it goes on before the window that the step was about. When
/// only the link was gone, he has come further than the server knows.
void waitLayer::comeBack() {
  const int64_t kept = getGuideIndex();
  const int64_t index = pastReached(lessonAt(at_) == lessonAt(kept) ? std::max(at_, kept) : kept);
  const Lesson* now = lessonAt(index);
  const bool isOver = now && index == now->first + std::ssize(now->steps);
  if (now && !isOver && now->needs && !now->needs()) {
    if (!std::ranges::count(waiting_, index)) waiting_.push_back(index);
    setGuideIndex(guide_End);
    return now->go ? now->go() : void();
  }
  const bool isBusy = at_ == index && step() && !step()->at.find;  // where a hand would be in his way
  at_ = index;
  returns_ = 0;
  isBusy ? enter(index) : goBack();
}

/// To where the player can follow.
void waitLayer::goBack() {
  int64_t index = at_;
  const Lesson* now = lesson();
  while (now && index > now->first && !isPossible(*now, size_t(index - now->first))) index--;
  enter(index);
}

void waitLayer::enter(int64_t index) {
  takeAway();
  at_ = index;
  if (getGuideIndex() != index) setGuideIndex(index);
  since_ = seen_ = usable_ = engine().now();
  used_ = 0;
  isPrepared_ = false;
  node().setVisible(true);
  if (const Step* now = step(); now && now->kept) uploadGuideIndex(now->kept);
  watch();
}

/// The line battle leads into the main guide, every other lesson into the game.
void waitLayer::finish() {
  const Lesson* done = lesson();
  const bool isGame = done && done->first == guideMiniGameFirst;
  const auto next = std::ranges::find_if(waiting_, [](int64_t index) { return lessonAt(index)->isKept; });
  if (!done || done->isKept)
    uploadGuideIndex(isGame ? guideMiniGameFirst_End : next == waiting_.end() ? guide_End : *next);
  setGuideIndex(isGame ? 0 : guide_End);
  if (done && done->ends) done->ends();
  watch();
}

void waitLayer::beginWaiting() {
  for (const int64_t index : waiting_) {
    const Lesson& lesson = *lessonAt(index);
    if (!lesson.needs() || (winMgr::isAnyOpen() && !lesson.go)) continue;
    std::erase(waiting_, index);
    return setGuideIndex(index);
  }
}

// ---------------------------------------------------------------- what it shows

void waitLayer::prepare(const Step& step) {
  // Whatever is open would cover it.
  if (step.at.find && !step.at.isInWindow && !winMgr::getWindow("GameStage")) winMgr::removeAllWindows();
  step.first();
  Node* control = step.at.isOnGround ? step.at.find() : nullptr;
  if (control) scrollCityTo(*control);
}

void waitLayer::show(const Step& now) {
  constexpr double moment = 1, aWhile = 3, pause = 5;
  constexpr int mostReturns = 2;
  Node* control = now.at.find();
  if (control || now.says || !now.at.find) seen_ = engine().now();
  if (!control || control->enabled() || used_) usable_ = engine().now();
  if (engine().now() - usable_ > aWhile) return now.isOptional ? goOn() : endGuide();
  if (control) return point(*control, now.at.isOnGround);
  if (now.says && !view_) view_ = guideView::showDialog(now.says, own([this] { goOn(); }));
  if (now.says || !now.at.find) return node().setVisible(false);

  takeAway();
  node().setVisible(true);
  const double lost = engine().now() - seen_;
  if (lost > pause && now.at.isInWindow && !now.isOptional && returns_ < mostReturns) {
    returns_++;
    return goBack();
  }
  if (lost < (now.isOptional && !used_ ? moment : patience)) return;
  now.isOptional ? goOn() : endGuide();
}

/// Once it rests, and the city has turned to it.
void waitLayer::point(Node& control, bool isOnGround) {
  const Vec2 place = middleOf(control);
  const bool rests = (place - std::exchange(place_, place)).length() < 1;
  if (view_ && view_->target() == &control) return;
  if (!rests) return;
  if (isOnGround && !Rect({}, me::screenSize()).contains(place)) return scrollCityTo(control);
  if (std::exchange(control_, &control) != &control) used_ = 0;  // a step may lead over two
  view_ = guideView::showGuideView(control, own([this](bool hit) { tapped(hit); }));
  node().setVisible(false);
}

void waitLayer::tapped(bool hit) {
  const double now = engine().now();
  // He has done as he was told, and nothing came of it.
  if (used_ && now - used_ > patience && view_->target()->enabled()) return endGuide();
  if (!hit) return;
  if (!used_ && view_->target()->enabled()) used_ = now;
  const Event& until = step()->until;
  if (until.kind != Event::tap || (!until.name.empty() && until.name != view_->target()->name())) return;
  after(0, [this, index = at_] {
    if (at_ == index) goOn();
  });
}

}  // namespace

void endGuide() {
  setGuideIndex(guide_End);
  uploadGuideIndex();
  restGuide();
  if (guideView* shown = guideView::current()) shown->close();
  showTip("tutorialEnds"_text);
}

}  // namespace guideHelper

void startLessons() {
  viewOn<guideHelper::waitLayer>(engine().scene().make<Node>()).node().setZ(me::Z_POPUP - 1);
}
