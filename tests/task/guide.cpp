#include "common/winMgr.h"
#include "model/PlayerData.h"
#include "task/task.h"
#include "tests/city/CityStage.h"
#include "tests/world/scene/MapStage.h"

namespace {

using namespace guideHelper;

constexpr auto newTown = R"([{"index": 4001, "defId": 10101}, {"index": 10001, "defId": 10201}])";

class Guide : public CityTest {
 protected:
  void signIn(int64_t index) {
    enterCity(newTown, R"({"uid": 7, "guideIndex": )" + std::to_string(index) + "}");
    stage.wait(2.5);  // the longest that a step takes to appear
  }
  /// What the player sees: what is said, or the name of the control that the hand points at.
  std::string shown() {
    if (!stage.shows("guideView")) return "nothing";
    if (stage.shows("guideView/dialog")) return "dialog";
    for (const char* name : {"ok", "buildBtn", "taskCaphterBtn", "Button_help", "icon"})
      if (Node* control = stage.find(name); control && pointsAt(*control)) return name;
    return "something else";
  }
  /// A window that asks something, as the orders for buildings do.
  Node& askSomething() {
    winMgr::removeWindowByName("question");
    Node& button = winMgr::addWindow(std::make_unique<Node>(), "question").make<Node>();
    button.setName("ok");
    button.setPosition({640, 300});
    button.setSize({160, 60});
    button.onClick([this] { pressed++; });
    nextStepByOpt(false, &button);
    stage.wait(0.5);
    return button;
  }
  std::vector<int64_t> kept() const {
    std::vector<int64_t> indices;
    for (const Message& message : sent)
      if (message.t == MsgType::UPLOAD_GUIDE_INDEX && !message.c["nosave"])
        indices.push_back(message.c["guideIndex"].toInt());
    return indices;
  }
  bool isFree() { return !runs() && !stage.shows("guideView") && !stage.shows("waitLayer"); }

  int pressed = 0;

 private:
  bool pointsAt(Node& control) { return control.covers(stage.find("guideView/finger")->toScreen({})); }
};

using Indices = std::vector<int64_t>;

TEST_F(Guide, aNewPlayerIsSpokenToAndThenShownTheWay) {
  signIn(0);
  EXPECT_EQ(shown(), "dialog");
  const std::string first = stage.text("guideView/text");
  stage.tap("guideView");
  EXPECT_NE(stage.text("guideView/text"), first);
  stage.tap("guideView");  // too early to have been read
  EXPECT_EQ(getGuideIndex(), 1);
  stage.wait(1);
  stage.tap("guideView");
  EXPECT_EQ(shown(), "buildBtn");
}

TEST_F(Guide, aMessageFromTheServerIsReadFirst) {
  signIn(2);
  receive(MsgType::ERROR_ALERT, R"({"alert": "PUBLIC_ALERT", "content": ["Closed at noon"]})");
  stage.wait(12);
  stage.tap("MessageBox/btn_ok");
  stage.wait(0.5);
  stage.tap("buildBtn");
  EXPECT_TRUE(winMgr::getWindow("buildShopView"));
}

TEST_F(Guide, onlyTheControlCanBeUsed) {
  signIn(5);  // the house stands already
  EXPECT_EQ(getGuideIndex(), 6);
  stage.tap("guideView");
  stage.wait(0.5);
  ASSERT_EQ(shown(), "buildBtn");
  Node& bag = *stage.find("bagBtn");
  stage.tap(bag.toScreen({40, 40}));
  EXPECT_FALSE(engine().touches.holds(bag));
  EXPECT_EQ(stage.text("tip"), engine().texts.get("tid90646"_text));
  stage.tap("buildBtn");
  EXPECT_TRUE(winMgr::getWindow("buildShopView"));
}

TEST_F(Guide, returningPlayersGoOnWhereTheyWere) {
  struct Case {
    int64_t kept, index;
    std::string shown;
  };
  for (const Case& c : {Case{1, 1, "dialog"},
                        {2, 2, "buildBtn"},
                        {4, 2, "buildBtn"},  // the window is closed
                        {5, 6, "dialog"},    // the work is done
                        {11, 11, "icon"},
                        {13, 11, "icon"},
                        {1051, 0, "dialog"},
                        {99, 99, "nothing"}}) {
    signIn(c.kept);
    EXPECT_EQ(getGuideIndex(), c.index) << c.kept;
    EXPECT_EQ(shown(), c.shown) << c.kept;
  }
}

TEST_F(Guide, onlyWhatAStepWaitsForMovesItOn) {
  signIn(2);
  nextStepByOpt(true);
  askSomething();
  EXPECT_EQ(shown(), "buildBtn");
  EXPECT_EQ(kept(), Indices{});

  user().guideIndex = 12;
  askSomething();
  EXPECT_EQ(shown(), "ok");
  stage.tap("ok");
  EXPECT_EQ(pressed, 1);
  receive(MsgType::CITY_BUILDING_UPLEVEL,
          R"({"index": 4001, "defId": 10102, "countdown": 20000, "farmer": 1})");
  EXPECT_EQ(kept(), Indices{14});
  stage.wait(1.5);
  EXPECT_EQ(shown(), "Button_help");  // finishes it for free
}

TEST_F(Guide, nobodyIsLockedOut) {
  signIn(99);
  const auto start = [&](int64_t index) {
    user().guideNeed = true;
    user().guideIndex = index;
    sent.clear();
    resumeGuide();
    stage.wait(0.5);
  };
  start(2);
  nextStepByOpt();  // though no shop is open
  EXPECT_TRUE(isFree());
  EXPECT_EQ(kept(), Indices{99});

  start(2);
  stage.find("buildBtn")->setVisible(false);
  stage.tap({640, 360});
  EXPECT_TRUE(isFree());
  stage.find("buildBtn")->setVisible(true);

  start(2);
  stage.tap("buildBtn");  // and nothing comes of it
  stage.wait(11);
  stage.tap({640, 360});
  EXPECT_TRUE(isFree());

  start(2);
  closeGuide();
  showWaitMask();  // and nobody goes on
  stage.wait(9);
  EXPECT_FALSE(isFree());
  stage.wait(2);
  EXPECT_TRUE(isFree());

  showWaitMask();  // without a guide
  stage.wait(11);
  EXPECT_TRUE(isFree());
}

TEST_F(Guide, workersAreAllottedWhateverArrivesMeanwhile) {
  signIn(99);
  const auto news = [&] {
    receive(MsgType::TASK_UPDATE, R"({"list": [{"id": 5, "defId": 1002, "progress": 2}]})");
    receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 10001, "defId": 10202})");
    receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 5})");
    stage.wait(1);
  };
  setGuideIndex(guideAllot);
  uploadGuideIndex();
  nextTaskStep();
  news();
  EXPECT_EQ(shown(), "dialog");
  stage.tap("guideView");
  news();
  stage.tap("icon_farmer");
  stage.wait(1);
  ASSERT_EQ(getGuideIndex(), guideAllot + 2);
  news();
  EXPECT_TRUE(stage.shows("guideView/finger"));
  stage.tap(stage.find("guideView/hole")->toScreen({10, 10}));
  stage.wait(0.5);
  EXPECT_TRUE(isFree());
  EXPECT_EQ(kept(), (Indices{guideAllot, guide_End}));
}

TEST_F(Guide, aReportIsReadInPeaceThenTheWindowIsClosed) {
  signIn(99);
  setGuideIndex(guideReport + 3);
  nextTaskStep();
  stage.wait(2);
  stage.tap("guideView");
  EXPECT_FALSE(stage.shows("guideView"));
  EXPECT_FALSE(stage.shows("waitLayer"));
  askSomething();  // the report is closed: here ends the window below
  EXPECT_EQ(shown(), "ok");
  nextStepByOpt();
  stage.wait(3);
  EXPECT_EQ(shown(), "dialog");  // he is at home already
  stage.tap("guideView");
  EXPECT_TRUE(isFree());
}

TEST_F(Guide, withoutWhatItIsAboutAGuideEnds) {
  signIn(99);
  // No altar, no guard house, no hall stands here, and nobody knows which control was meant before a restart.
  for (const int64_t index : {guideGoRelic + 1, guideGuard + 1, guideExperience + 1, guideConquest + 4,
                              guideReport + 2, int64_t(114)}) {
    sent.clear();
    user().guideIndex = index;
    resumeGuide();
    stage.wait(1);
    EXPECT_TRUE(isFree()) << index;
    EXPECT_EQ(kept(), Indices{guide_End}) << index;
  }
  setGuideIndex(guideMiniGameFirst + 1);  // the line battle is not open: the main guide follows
  nextTaskStep();
  stage.wait(0.5);
  EXPECT_EQ(shown(), "dialog");
  EXPECT_EQ(getGuideIndex(), 0);
}

TEST_F(Guide, aHintHoldsNobodyUp) {
  signIn(99);
  Node& bag = *stage.find("bagBtn");
  const auto hints = [&] { return stage.shows("guideView"); };
  pointAt(bag);
  stage.wait(0.5);
  stage.tap("bagBtn");
  EXPECT_FALSE(hints());

  showMiniGameSecondGuide(bag);
  EXPECT_TRUE(hints());
  stage.wait(5.1);
  EXPECT_FALSE(hints());
  showMiniGameSecondGuide(bag);  // once in a life
  EXPECT_FALSE(hints());
}

/// Guides through windows of other features; here stand-ins tell what those windows do.
class GuidedWindows : public CityTest {
 protected:
  GuidedWindows() { enterRichCity(); }
  void begin(int64_t index) {
    winMgr::removeAllWindows();
    user().guideNeed = true;
    setGuideIndex(index);
    nextTaskStep();
  }
  /// A window with such buttons; the first one is what the next step may be about.
  Node& open(std::string_view name, std::initializer_list<std::string_view> buttons) {
    news();
    winMgr::removeWindowByName(name);
    Node& window = winMgr::addWindow(std::make_unique<Node>(), std::string(name));
    for (double x = 400; const std::string_view button : buttons) {
      Node& made = window.make<Node>();
      made.setName(std::string(button));
      made.setPosition({x += 150, 300});
      made.setSize({120, 60});
      made.setTouchable(true);
    }
    return *window.children().front();
  }
  /// Taps what the guide shows: the adviser or the control that the hand is at.
  void tap() {
    news();
    if (stage.shows("guideView/dialog")) return stage.tap("guideView");
    ASSERT_TRUE(stage.shows("guideView/finger")) << getGuideIndex();
    const Node& hole = *stage.find("guideView/hole");
    stage.tap(hole.toScreen({hole.size().width / 2, hole.size().height / 2}));
  }
  bool isOver() {
    stage.wait(1);
    return !runs() && !stage.shows("guideView") && !stage.shows("waitLayer");
  }

 private:
  void news() {
    stage.wait(1.5);
    receive(MsgType::TASK_UPDATE, R"({"list": [{"id": 5, "defId": 1002, "progress": 2}]})");
    receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 5})");
    stage.wait(1.5);
  }
};

TEST_F(GuidedWindows, booksAndDigs) {
  begin(guideComArch);
  tap();
  open("archLayer", {"Button_Altas", "Button_carryabout"});
  goOnFrom(guideComArch + 1);
  tap();
  tap();
  nextStepByOpt();  // a book is put together
  tap();
  goOnFrom(guideComArch + 4, &open("overlordView", {"img_1"}));
  tap();
  goOnFrom(guideComArch + 5, &open("overlordView", {"close"}));
  tap();
  EXPECT_TRUE(isOver());

  begin(guideGoToArch);
  tap();
  goOnFrom(guideGoToArch + 1, &open("archLayer", {"book"}));
  tap();
  goOnFrom(guideGoToArch + 2, &open("ArchSearchPathView", {"btn_go"}));
  tap();
  goOnFrom(guideGoToArch + 3);
  EXPECT_TRUE(isOver());
}

TEST_F(GuidedWindows, runes) {
  begin(guideGoRelic);
  tap();
  tap();  // the altar, whose menu opens
  for (const char* button : {"searchOneBtn", "okBtn", "close"})
    nextStepByOpt(false, &open("runeSearch", {button}));
  tap();
  tap();
  tap();
  for (const char* button : {"clickArea1", "btn_select", "okBtn"})
    nextStepByOpt(false, &open("runeAltarView", {button, "close"}));
  goOnFrom(guideGoRelic + 11);
  tap();
  EXPECT_TRUE(isOver());
}

TEST_F(GuidedWindows, trialsOfHeroes) {
  begin(guideExperience);
  tap();
  tap();  // the hall
  open("herolevel", {"gotoBtn", "close"});
  goOnFrom(guideExperience + 2);
  tap();
  tap();
  goOnFrom(guideExperience + 4, &open("conquer", {"tile2", "close"}));
  tap();
  open("conquerConfirm", {"gotoBtn"});
  goOnFrom(guideExperience + 5);
  tap();
  goOnFrom(guideExperience + 6);
  EXPECT_TRUE(isOver());

  begin(guideExperienceWin);
  open("conquer", {"close"});
  open("herolevel", {"close"});
  tap();
  tap();
  goOnFrom(guideExperienceWin + 1);
  tap();
  goOnFrom(guideExperienceWin + 2);
  tap();
  tap();
  open("honorTechView", {"close"});
  goOnFrom(guideExperienceWin + 5);
  tap();
  EXPECT_TRUE(isOver());
}

TEST_F(GuidedWindows, theLineBattleLeadsIntoTheMainGuide) {
  begin(guideMiniGameFirst);
  open("GameStage", {"born_point_img", "img_box_5", "txt_tips2"});
  tap();
  nextStepByOpt(false, &open("GameStageInfo", {"btn_start"}));
  tap();
  nextStepByOpt(true);
  nextStepByOpt(true);  // won
  tap();
  nextStepByOpt(false, &open("GameStageAward", {"awardBtn"}));
  tap();
  tap();
  tap();
  stage.wait(1);
  EXPECT_EQ(getGuideIndex(), 0);
  EXPECT_TRUE(stage.shows("guideView/dialog"));
}

class GuideOnTheMap : public MapTest {};

TEST_F(GuideOnTheMap, anEventOnOnesOwnLandIsExplored) {
  enterMap();
  stage.receive(MsgType::WORLD_MAP_VIEW, R"({"list": [{"uid": 7, "name": "Aldric"}], "plist": [
    {"x": 302, "y": 321, "type": 0, "uid": 7, "state": 2, "eventId": 3}]})");
  const auto explore = [&] {
    user().guideNeed = true;
    setGuideIndex(guideExplore + 2);
    nextTaskStep();
    stage.wait(1);
  };
  explore();
  EXPECT_TRUE(stage.shows("guideView/finger"));
  stage.tap(stage.find("pWorldMap/cursor")->toScreen({}));
  stage.wait(0.5);
  EXPECT_EQ(getGuideIndex(), guideExplore + 3);
  EXPECT_TRUE(stage.shows("guideView/finger"));

  stage.receive(MsgType::WORLD_STRONG_HOLD_UPDATE, R"({"strongHoldId": 1})");
  explore();
  EXPECT_FALSE(runs());
  EXPECT_FALSE(stage.shows("waitLayer"));
}

}  // namespace
