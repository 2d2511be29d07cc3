/*
 * Drives the tutorial and the later guides by their step index and checks what the player is
 * shown, which index is reached and which ones are uploaded to be kept. A test signs in with a
 * kept index or sets one, lets the stage run until the step appears, then taps or feeds a server
 * message. Much depends on time: a step needs a moment to appear, and one that can't be carried
 * out has to let the player go. The fixtures share this scheme in the city, through whole guides
 * across several windows, and on the map.
 */
#include "model/guide.h"
#include "common/notices/guideView.h"
#include "common/winMgr.h"
#include "model/PlayerData.h"
#include "model/state/tasks.h"
#include "model/text.h"
#include "task/task.h"
#include "tests/city/CityStage.h"
#include "tests/world/scene/MapStage.h"

namespace {

using namespace guideHelper;

// A town centre and one house, the state in which the town stands at each sign-in.
constexpr auto newTown = R"([{"index": 4001, "defId": 10101}, {"index": 10001, "defId": 10201}])";
// Seconds by which a step that can't be carried out has given up. Tests wait this long to see a
// guide end, and also to see that one with good reason to wait is still there.
constexpr double patience = 11;

class Guide : public CityTest {
 protected:
  // Can be called repeatedly in one test; each call enters the town anew with the index that the
  // server would have kept.
  void signIn(int64_t index) {
    enterCity(newTown, R"({"uid": 7, "guideIndex": )" + std::to_string(index) + "}");
    stage.wait(2.5);  // the longest that a step takes to appear
  }
  /// What the player sees: what is said, or the name of the control that the hand points at.
  std::string shown() {
    // The dialog is looked for before the hand. The names are then tried in order, and the first
    // control under the fingertip wins; a control that doesn't exist is passed over. A wrong
    // target gives a text of its own, so a failed comparison says what happened.
    if (!stage.shows("guideView")) return "nothing";
    if (stage.shows("guideView/dialog")) return "dialog";
    for (const char* name :
         {"optBtn_lvup", "Button_cancel", "buildBtn", "taskCaphterBtn", "battleBtn", "Button_help", "icon"})
      if (Node* control = stage.find(name); control && pointsAt(*control)) return name;
    return "something else";
  }
  /// A stand-in for a window, with one button.
  Node& open(const char* window, const char* name) {
    // The click handler counts into pressed, which shows whether a tap got through the guide to
    // the control. The returned button belongs to the window, so the reference ends when the
    // window is removed.
    Node& button = winMgr::addWindow(std::make_unique<Node>(), window).make<Node>();
    button.setName(name);
    button.setPosition({640, 300});
    button.setSize({160, 60});
    button.onClick([this] { pressed++; });
    stage.wait(0.5);
    return button;
  }
  // The indices uploaded so far that the server is to remember, in order. Uploads marked nosave
  // are left out, as a later sign-in doesn't continue from them.
  std::vector<int64_t> kept() const {
    std::vector<int64_t> indices;
    for (const Message& message : sent)
      if (message.t == MsgType::UPLOAD_GUIDE_INDEX && !message.c["nosave"])
        indices.push_back(message.c["guideIndex"].toInt());
    return indices;
  }
  // Looks at all three things that could hold the player: a running guide, its view and the layer
  // that blocks touches while a step is awaited.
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
  // The first tap has moved the index from 0 to 1. This one follows at once and must be ignored; a
  // second later the same tap counts.
  stage.tap("guideView");  // too early to have been read
  EXPECT_EQ(getGuideIndex(), 1);
  stage.wait(1);
  stage.tap("guideView");
  stage.wait(0.5);
  EXPECT_EQ(shown(), "buildBtn");
}

TEST_F(Guide, nobodyLeavesBeforeHisDataAreThere) {
  openCity();
  // Before the player's data have come, the lock may not give up as a stuck step does: even after
  // this time the battle button can't be reached. The kept index that arrives next decides where
  // he goes on.
  stage.wait(patience);
  EXPECT_FALSE(
      engine().touches.reaches(*stage.find("battleBtn"), stage.find("battleBtn")->toScreen({40, 40})));
  receive(MsgType::ROLE_INFO, R"({"guideIndex": 2})");
  stage.wait(2);
  EXPECT_EQ(shown(), "buildBtn");
}

TEST_F(Guide, aMessageFromTheServerIsReadFirst) {
  signIn(2);
  receive(MsgType::ERROR_ALERT, R"({"alert": "PUBLIC_ALERT", "content": ["Closed at noon"]})");
  // Longer than a stuck step lasts. The button of step 2 lies under the message all this time, yet
  // the guide has to be there when the message is closed.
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
  // The foreign button neither takes the touch nor does anything; the player gets a tip instead.
  // The tap on the right control goes through to its own handler.
  EXPECT_FALSE(engine().touches.holds(bag));
  EXPECT_EQ(stage.text("tip"), engine().texts.get("tapWhereHandPoints"_text));
  stage.tap("buildBtn");
  EXPECT_TRUE(winMgr::getWindow("buildShopView"));
}

TEST_F(Guide, returningPlayersGoOnWhereTheyWere) {
  struct Case {
    int64_t kept, index;
    std::string shown;
  };
  // A step inside a window can't be resumed, because windows are closed after a sign-in. It falls
  // back to the step that opens the window: 4 becomes 2, and 13 becomes 11. An index of 1051
  // starts over at 0, and 99 shows no guide.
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

TEST_F(Guide, whoComesBackAfterHisFirstVictoryFightsOn) {
  signIn(99);
  open("GameStage", "img_stage_2");  // where he began is his
  change(taskState()).guideNeed = true;
  setGuideIndex(guideMiniGameFirst + 3);
  stage.wait(patience);
  EXPECT_EQ(getGuideIndex(), guideMiniGameFirst + 3);
  stage.tap("img_stage_2");
  EXPECT_EQ(pressed, 1);
}

TEST_F(Guide, onlyWhatAStepWaitsForMovesItOn) {
  signIn(2);
  // Finishing a house and closing some window are events that other steps wait for. Step 2 must
  // take no notice, so nothing is uploaded either.
  receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 10001, "defId": 10202})");
  open("question", "ok");
  winMgr::removeAllWindows();
  stage.wait(0.5);
  EXPECT_EQ(shown(), "buildBtn");
  EXPECT_EQ(kept(), Indices{});
}

TEST_F(Guide, anImpatientPlayerWaitsForTheAnswer) {
  signIn(99);
  change(taskState()).guideNeed = true;
  Node& order = open("buildLevelUpLayer", "optBtn_lvup");
  setGuideIndex(13);
  stage.wait(1);
  EXPECT_EQ(shown(), "optBtn_lvup");
  stage.tap("optBtn_lvup");
  EXPECT_EQ(pressed, 1);
  order.setEnabled(false);  // until the answer comes
  // Fifteen seconds of taps on a button that is switched off, longer than a stuck step is given.
  // As the order has already gone out, the guide has to hold until the answer, and the handler
  // must not run a second time.
  for (int again = 0; again < 3; again++) {
    stage.tap(order.toScreen({20, 20}));
    stage.wait(5);
  }
  stage.tap({20, 20});
  EXPECT_EQ(pressed, 1);
  receive(MsgType::CITY_BUILDING_UPLEVEL,
          R"({"index": 4001, "defId": 10102, "countdown": 20000, "farmer": 1})");
  EXPECT_EQ(kept(), Indices{14});
  stage.wait(1.5);
  EXPECT_EQ(shown(), "Button_help");  // finishes it for free
}

TEST_F(Guide, whatIsThereAlreadyIsNotAskedForAgain) {
  // The link broke as these were ordered: the answers never came.
  const std::string house = R"({"index": 10002, "defId": 10201}, {"index": 10003, "defId": 10201})",
                    farms = R"({"index": 20001, "defId": 10301}, {"index": 20002, "defId": 10301})",
                    centre = R"({"index": 4001, "defId": 10102})";
  struct Case {
    std::string buildings;
    int64_t kept, index;
  };
  // The index skips what the town has already: a second and third house lead from 0 to 6, farms as
  // well to 11, and a centre of the next level from 11 to 16. The text is put in after a comma, so
  // an empty one would break the JSON.
  for (const Case& c : {Case{house, 0, 6}, {house + "," + farms, 0, 11}, {farms, 6, 11}, {centre, 11, 16}}) {
    signIn(c.kept);
    receive(MsgType::CITY_BUILDING_INIT,
            R"({"list": [{"index": 10001, "defId": 10201}, )" + c.buildings + "]}");
    stage.wait(3);
    EXPECT_EQ(getGuideIndex(), c.index) << c.buildings;
  }
}

TEST_F(Guide, whoHasLandAlreadyIsNotTaughtToTakeSome) {
  signIn(99);
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 60}]})");
  // The land is there before the function opens. The guide to conquest therefore starts and ends
  // in one go, and both indices are kept.
  receive(MsgType::ROLE_LANDSIZE_UPDATE, R"({"v": 1})");
  receive(MsgType::OPEN_FUNTION, R"({"id": 3})");
  stage.wait(3);
  EXPECT_TRUE(isFree());
  EXPECT_EQ(kept(), (Indices{guideConquest, guide_End}));
}

TEST_F(Guide, whoCannotPayIsFree) {
  signIn(99);
  change(taskState()).guideNeed = true;
  const Vec2 order = open("buildLevelUpLayer", "optBtn_lvup").toScreen({20, 20});
  // Unlike the case of the impatient player, the button is off before it was ever pressed, so no
  // answer can be on its way. The four rounds take 6 seconds, and by then he has to be free.
  stage.find("optBtn_lvup")->setEnabled(false);
  setGuideIndex(13);
  for (int again = 0; again < 4; again++) {  // he tries it all the same
    stage.wait(1.5);
    stage.tap(order);
  }
  EXPECT_TRUE(isFree());
}

TEST_F(Guide, nobodyIsLockedOut) {
  signIn(99);
  const auto start = [&](int64_t index) {
    change(taskState()).guideNeed = true;
    // The index is written straight into the state, and the messages are cleared so that kept()
    // tells about this run alone.
    change(taskState()).guideIndex = index;
    sent.clear();
    stage.wait(1);
  };
  start(2);
  stage.find("buildBtn")->setVisible(false);
  stage.wait(patience);
  EXPECT_TRUE(isFree());
  EXPECT_EQ(kept(), Indices{99});
  stage.find("buildBtn")->setVisible(true);

  start(2);
  // The control is visible and takes the tap, but nothing follows. After the wait, one more tap on
  // it has to end the guide.
  stage.find("buildBtn")->onClick(nullptr);
  stage.tap(stage.find("buildBtn")->toScreen({40, 40}));  // and nothing comes of it
  stage.wait(patience);
  stage.tap(stage.find("buildBtn")->toScreen({40, 40}));  // again
  EXPECT_TRUE(isFree());
}

TEST_F(Guide, workersAreAllottedWhateverArrivesMeanwhile) {
  signIn(99);
  // Messages that arrive during normal play and concern tasks, buildings and gold. They are fed
  // between the steps and must neither push the guide on nor take its hand away.
  const auto news = [&] {
    receive(MsgType::TASK_UPDATE, R"({"list": [{"id": 5, "defId": 1002, "progress": 2}]})");
    receive(MsgType::CITY_BUILDING_UPLEVEL_FINISH, R"({"index": 10001, "defId": 10202})");
    receive(MsgType::ROLE_GOLD_UPDATE, R"({"value": 5})");
    stage.wait(1);
  };
  receive(MsgType::OPEN_FUNTION, R"({"id": 20})");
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
  // Just the beginning and the end are kept; the steps between them are not.
  EXPECT_EQ(kept(), (Indices{guideAllot, guide_End}));

  // With this mark set, opening the same function starts no guide at all.
  change(user()).isGuide = 1;
  receive(MsgType::OPEN_FUNTION, R"({"id": 20})");
  stage.wait(1);
  EXPECT_TRUE(isFree());
}

TEST_F(Guide, nobodyIsLedIntoADefeat) {
  signIn(99);
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 21}]})");
  receive(MsgType::OPEN_FUNTION, R"({"id": 3})");
  stage.wait(5);
  EXPECT_TRUE(isFree());
  // With 21 soldiers the guide is put off, not ended: its start is kept without guide_End. It
  // begins once 60 soldiers are there and no window is open, which the following lines bring about
  // one after the other.
  EXPECT_EQ(kept(), Indices{guideConquest});
  open("trainLayer", "train");
  receive(MsgType::CITY_SOLDIER_UPDATE, R"({"list": [{"defId": 101, "num": 60}]})");
  stage.wait(5);
  EXPECT_EQ(shown(), "nothing");  // he is busy
  winMgr::removeAllWindows();
  stage.wait(3);
  EXPECT_EQ(shown(), "dialog");
  stage.tap("guideView");
  stage.wait(0.5);
  EXPECT_EQ(getGuideIndex(), guideConquest + 1);
}

TEST_F(Guide, aReportIsReadInPeaceThenTheWindowIsClosed) {
  signIn(99);
  open("mailview", "Button_cancel");
  open("mailFightInfor", "more");
  setGuideIndex(guideReport + 3);
  stage.wait(2);
  // This tap puts the guide away without ending it, and nothing blocks the report in the meantime.
  // Closing the report is what brings the hand back, now at the button of the window beneath.
  stage.tap("guideView");
  EXPECT_FALSE(stage.shows("guideView"));
  EXPECT_FALSE(stage.shows("waitLayer"));
  winMgr::removeWindowByName("mailFightInfor");
  stage.wait(0.5);
  EXPECT_EQ(shown(), "Button_cancel");
  winMgr::removeAllWindows();
  stage.wait(3);
  EXPECT_EQ(shown(), "dialog");  // he is at home already
  stage.tap("guideView");
  EXPECT_TRUE(isFree());
}

TEST_F(Guide, withoutWhatItIsAboutAGuideEnds) {
  signIn(99);
  // The range needs elements of one type for its initializer list, hence the cast of the plain
  // number.
  for (const int64_t index : {guideGoRelic + 1, guideExperience + 1, int64_t(114)}) {  // no altar, no hall
    sent.clear();
    change(taskState()).guideNeed = true;
    change(taskState()).guideIndex = index;
    stage.wait(patience);
    EXPECT_TRUE(isFree()) << index;
    EXPECT_EQ(kept(), Indices{guide_End}) << index;
  }
}

TEST_F(Guide, aHintHoldsNobodyUp) {
  signIn(99);
  Node& bag = *stage.find("bagBtn");
  const auto hints = [&] { return stage.shows("guideView"); };
  // A hint goes away in three ways, tried in turn: its control is tapped, a window covers it, or
  // about five seconds pass. The last kind is remembered under its name and doesn't appear a
  // second time.
  hintAt(bag);
  stage.wait(0.5);
  stage.tap("bagBtn");
  EXPECT_FALSE(hints());
  winMgr::removeAllWindows();

  hintAt(bag);
  stage.wait(0.5);
  openChapterTasks();  // covers it
  stage.wait(0.1);
  EXPECT_FALSE(hints());
  winMgr::removeAllWindows();

  hintOnce(bag, "bag");
  EXPECT_TRUE(hints());
  stage.wait(5.1);
  EXPECT_FALSE(hints());
  hintOnce(bag, "bag");  // once in a life
  EXPECT_FALSE(hints());
}

/// Guides through windows of other features, which stand-ins take the places of.
class GuidedWindows : public CityTest {
 protected:
  GuidedWindows() { enterRichCity(); }
  // Closes leftover windows first, so that a guide begins in the bare town even after another one
  // in the same test.
  void begin(int64_t index) {
    winMgr::removeAllWindows();
    change(taskState()).guideNeed = true;
    setGuideIndex(index);
  }
  /// A window with such buttons, each with what it hangs in.
  void open(std::string_view name, std::initializer_list<std::string_view> buttons) {
    news();
    close(name);
    Node& window = winMgr::addWindow(std::make_unique<Node>(), std::string(name));
    // A path becomes nested nodes, with an index in brackets cut off the name:
    // panel_table/layout_item[0]/btn_operate gives three nodes, the second called layout_item.
    // Only the last one gets a place, a size and touch. The buttons stand side by side from x =
    // 550 in steps of 150, so that the hand can tell them apart.
    for (double x = 400; const std::string_view path : buttons) {
      Node* made = &window;
      for (const std::string_view part : me::splitStr(path, '/')) {
        made = &made->make<Node>();
        made->setName(std::string(part.substr(0, part.find('['))));
      }
      made->setPosition({x += 150, 300});
      made->setSize({120, 60});
      made->setTouchable(true);
    }
  }
  void close(std::string_view name) { winMgr::removeWindowByName(name); }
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
  // Lets three seconds go by with unrelated updates in the middle. As open() and tap() both begin
  // with it, the steps of these guides are exposed to news throughout.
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
  tap();
  tap();
  // The step waits for this answer from the server; the tap before it is not enough.
  receive(MsgType::BOOK_COMPOUND);
  tap();
  open("overlordView", {"node_hero/img_1", "close"});
  tap();
  open("EquipSelectView", {"panel_table/layout_item[0]/btn_operate"});
  tap();
  close("EquipSelectView");
  tap();
  EXPECT_TRUE(isOver());

  begin(guideGoToArch);
  tap();
  open("archLayer", {"pitch_group_bg[0]"});
  tap();
  open("ArchSearchPathView", {"layout_cell[0]/btn_go"});
  // Reading may take longer than a stuck step is given, and the hand still has to be there
  // afterwards.
  stage.wait(patience);  // he reads the list
  tap();
  stage.wait(0.5);
  EXPECT_EQ(getGuideIndex(), guideGoToArch + 3);  // goes on upon the map
}

TEST_F(GuidedWindows, runes) {
  begin(guideGoRelic);
  tap();
  tap();  // the altar, whose menu opens
  open("runeSearch", {"searchOneBtn", "close"});
  tap();
  open("runeSearchResult", {"okBtn"});
  tap();
  close("runeSearchResult");
  tap();
  close("runeSearch");
  // Two taps without a window between them: one closes the talk of the adviser or follows the
  // hand, and the next acts on what that has brought up in the town.
  tap();
  tap();
  open("runeAltarView", {"equip_empty_2", "close"});
  tap();
  open("runeSelectView", {"btn_select"});
  tap();
  open("runeGongfengDetail", {"okBtn"});
  tap();
  close("runeGongfengDetail");
  close("runeSelectView");
  tap();
  EXPECT_TRUE(isOver());
}

TEST_F(GuidedWindows, trialsOfHeroes) {
  begin(guideExperience);
  tap();
  tap();  // the hall
  open("herolevel", {"gotoBtn", "close"});
  tap();
  tap();
  open("conquer", {"tile2", "close"});
  tap();
  open("conquerConfirm", {"gotoBtn"});
  tap();
  EXPECT_TRUE(isOver());

  // The first part has ended, and its two lower windows stay open. Winning the first trial starts
  // the second part, which leads back out through them, so they are closed one by one.
  close("conquerConfirm");
  change(taskState()).guideNeed = true;
  client().events.post(News::firstTrialWon);
  tap();
  tap();
  close("conquer");
  tap();
  close("herolevel");
  tap();
  tap();
  receive(MsgType::MSG_CITY_HONOUR_TECH);
  tap();
  EXPECT_TRUE(isOver());
}

class GuideOnTheMap : public MapTest {};

TEST_F(GuideOnTheMap, theHandFindsItsButtonsAlthoughTheCityBelowHasThemToo) {
  startLessons();
  enterMap();
  // A hidden node with the same name as a button of the map, as the town below would have. A
  // search by name alone could find this one, and the hand would have nothing visible to point at.
  Node& city = engine().scene().make<Node>();
  city.make<Node>().setName("mailBtn");
  city.setVisible(false);
  city.setZ(-1);
  setGuideIndex(guideReport + 1);
  stage.wait(2);
  EXPECT_TRUE(stage.shows("guideView/finger"));
}

TEST_F(GuideOnTheMap, anEventOnOnesOwnLandIsExplored) {
  startLessons();
  enterMap();
  stage.receive(MsgType::WORLD_MAP_VIEW, R"({"list": [{"uid": 7, "name": "Aldric"}], "plist": [
    {"x": 302, "y": 321, "type": 0, "uid": 7, "state": 2, "eventId": 3}]})");
  const auto explore = [&] {
    change(taskState()).guideNeed = true;
    setGuideIndex(guideExplore + 2);
    stage.wait(2);
  };
  explore();
  EXPECT_TRUE(stage.shows("guideView/finger"));
  const Node& cursor = *stage.find("pWorldMap/cursor");
  // A point near the corner of the cursor's box belongs to the next field. The guide must swallow
  // it, so no menu opens; the middle of the box is the field with the event and leads on.
  stage.tap(cursor.toScreen({8, 8}));  // a neighbour
  EXPECT_FALSE(winMgr::getWindow("mapOptMenuLayer"));
  stage.tap(cursor.toScreen({cursor.size().width / 2, cursor.size().height / 2}));
  stage.wait(0.7);
  EXPECT_EQ(getGuideIndex(), guideExplore + 3);
  EXPECT_TRUE(stage.shows("guideView/finger"));

  winMgr::removeAllWindows();
  // Ends the first run, which still waits at its fourth step, so that the second starts afresh.
  // After the stronghold's message the same step finds nothing to explore and has to let go
  // without leaving the blocking layer behind.
  setGuideIndex(guide_End);
  stage.receive(MsgType::WORLD_STRONG_HOLD_UPDATE, R"({"strongHoldId": 1})");
  stage.wait(0.5);
  explore();
  EXPECT_FALSE(runs());
  EXPECT_FALSE(stage.shows("waitLayer"));
}

}  // namespace
