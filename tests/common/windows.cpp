// Pop-ups, the window manager, message boxes, tips and the wait mask.
#include "common/MessageBox.h"
#include "common/notices/feedback.h"
#include "common/winMgr.h"
#include "engine/anim/AnimNode.h"
#include "tests/Stage.h"

namespace {

// The tests find this window by the text "first", so the class name must match that string. The
// log tells when onShown was called.
class first final : public View {
 public:
  using View::View;
  std::string log;
  void onShown() override { log += "shown"; }
};
// A second class, because openOnce keeps one window for each class.
class second final : public View {
 public:
  using View::View;
};

// The tests rely on this layout having a msgBox and a btn_ok.
constexpr const char* layout = "zzlaaa.csb";

}  // namespace

TEST(winMgr, aClassIsOpenOnceAndComesBackToTheFront) {
  Stage stage;
  // Asking for windows and removing them must also work before one has been opened.
  EXPECT_EQ(winMgr::getWindow("first"), nullptr);
  winMgr::removeWindowByName("first");
  winMgr::removeAllWindows();

  std::string log;
  auto openFirst = [&](std::string about) -> first& {
    // The setup function fills the view before it enters the scene; "late " in the log would show
    // that the node was running already.
    return winMgr::openOnce<first>([&](first& view) { log += view.node().running() ? "late " : about; },
                                   {.layout = layout});
  };
  auto openSecond = [] { return &winMgr::openOnce<second>({}, {.layout = layout}); };
  Node* one = &openFirst("one ").node();
  auto* two = openSecond();
  Node& parent = *one->parent();
  EXPECT_EQ(parent.name(), "winNode");
  EXPECT_EQ(parent.drawOrder().back(), &two->node());
  // Without a setup function the open window is kept and just comes to the front.
  EXPECT_EQ(&winMgr::openOnce<first>().node(), one);  // as it is
  EXPECT_EQ(parent.drawOrder().back(), one);

  openSecond();
  first& other = openFirst("other ");  // a window about another thing takes its place
  EXPECT_EQ(log, "one other ");
  // Read without any wait: a window that replaces another counts as shown at once, whereas a fresh
  // pop-up has to open first.
  EXPECT_EQ(other.log, "shown");
  EXPECT_EQ(parent.children().size(), 2u);
  EXPECT_EQ(parent.drawOrder().back(), &other.node());

  // Added to the scene after winNode, so it lies in front until a window is opened anew. Then
  // winNode as a whole has to come forward, not just the window inside it.
  Node& late = stage.engine.scene().add(std::make_unique<Node>(), me::Z_POPUP);
  EXPECT_EQ(stage.engine.scene().drawOrder().back(), &late);
  openSecond();
  winMgr::removeWindowByName("second");
  openSecond();
  EXPECT_EQ(stage.engine.scene().drawOrder().back(), &parent);
  winMgr::removeAllWindows();
  EXPECT_TRUE(parent.children().empty());
}

TEST(winMgr, aWindowThatHasNothingToShowNeverOpens) {
  Stage stage;
  const auto open = [](bool hasMore) {
    // A setup function may close its own view, which means that there is nothing to show.
    winMgr::openOnce<first>([&](first& view) { hasMore ? void() : view.close(); }, {.layout = layout});
  };
  open(false);
  EXPECT_FALSE(winMgr::getWindow("first"));
  open(true);
  EXPECT_TRUE(winMgr::getWindow("first"));
  open(false);  // and takes the one with it that it would have replaced
  EXPECT_FALSE(winMgr::getWindow("first"));
  // Lets the frames after the closings run, so that work still pending on those windows happens
  // within the test.
  stage.wait(0.5);
}

TEST(popups, fitALowScreenAlsoWhenTheyGrowWhileTheyOpen) {
  Stage stage({}, 590);
  Node& box = *me::showPopup(makeView<first>(layout)).node().find("msgBox");
  stage.wait(0.1);
  // Grows to 900 on a screen 590 high while the opening animation still runs. The final scale must
  // come from the new size, not from the one at the start.
  box.setSize({1000, 900});
  stage.wait(0.5);
  EXPECT_LE(box.box().height, 590);
}

TEST(popups, stackInTheOrderOfShowingAndSayWhenTheyHaveOpened) {
  Stage stage;
  auto& lower = me::showPopup(makeView<first>(layout), "msgBox");
  // onShown waits for the opening animation, so the log is empty right after showPopup.
  EXPECT_EQ(lower.log, "");
  stage.wait(0.5);
  EXPECT_EQ(lower.log, "shown");
  Node* box = lower.node().find("msgBox");
  EXPECT_EQ(box->scaleX(), 1);
  EXPECT_EQ(box->opacity(), 255);

  stage.open<second>(layout);
  int taps = 0;
  lower.onClick("btn_ok", [&] { taps++; });
  // The button lies beneath the second pop-up, which must keep the tap from it.
  stage.tap(lower.widget("btn_ok").toScreen({10, 10}));
  EXPECT_EQ(taps, 0);
}

TEST(popups, effectsThatBeginAgainLeaveTheWidgetAsItWas) {
  Stage stage;
  Node *window = &stage.engine.scene().make<Node>(), *button = &window->make<Node>(),
       *icon = &window->make<Node>();
  // Each round starts the effects again after 0.05 s, in the middle of the last ones. An effect
  // that took the current scale or opacity for the normal one would drift further with each round.
  for (int i = 0; i < 5; i++) {
    me::playPopupAnim(*window);
    me::clickFeedback(*button);
    me::flashNode(*icon);
    stage.wait(0.05);
  }
  stage.wait(1);
  for (const Node* node : {window, button, icon}) {
    EXPECT_DOUBLE_EQ(node->scaleX(), 1);
    EXPECT_DOUBLE_EQ(node->opacity(), 255);
  }
}

TEST(MessageBox, liesAboveEverythingAndIsOnlyOnceTheSame) {
  Stage stage;
  for (int i = 0; i < 20; i++) me::showConfirm("Closed at noon");
  // Held to the end of the test, so the taps below also show that the boxes lie above the wait
  // mask.
  const WaitToken waiting = showWaitMask();
  gameConn().report(NET_EVT_INTERRUPTED);
  Node& tutorial = stage.engine.scene().add(std::make_unique<Node>(), me::TOP_ZORDER);
  tutorial.setSize({1280, 720});
  tutorial.setPins({});
  tutorial.setTouchable(true);
  // The boxes must outlive the scene over which they were opened.
  stage.engine.runScene(std::make_unique<Node>());
  stage.wait(0.5);
  EXPECT_EQ(stage.text("MessageBox/msg"), "Closed at noon");
  stage.tap("MessageBox/btn_ok");
  stage.wait(0.5);
  // One tap was enough, so the twenty equal calls made a single box.
  EXPECT_FALSE(stage.shows("MessageBox"));
  stage.tap("netInterrupt/btn_ok");
}

TEST(MessageBox, takesOneAnswer) {
  Stage stage;
  std::string log;
  showOkCancelBox("Go?", ownerless([&](bool ok) { log += ok ? "ok " : "close "; }));
  stage.wait(0.5);
  const auto finger = [&](int id, const char* button) {
    stage.engine.touches.began(id, stage.find(button)->toScreen({10, 10}));
  };
  // Both fingers are down before either is lifted. The first to lift gives the answer, and the
  // other must not add a second one.
  finger(0, "btn_ok");
  finger(1, "btn_cancel");
  stage.engine.touches.ended(0, stage.find("btn_ok")->toScreen({10, 10}));
  stage.engine.touches.ended(1, stage.find("btn_cancel")->toScreen({10, 10}));
  EXPECT_EQ(log, "ok ");
}

TEST(MessageBox, tellsItsAnswerBeforeItCloses) {
  Stage stage;
  std::string log;
  auto answer = ownerless([&](bool ok) { log += ok ? "ok " : "close "; });
  showOkCancelBox("Go?", answer);
  stage.wait(0.5);
  EXPECT_EQ(stage.text("msg"), "Go?");
  stage.tap("btn_cancel");
  stage.tap(Vec2{640, 360});  // closing boxes take no more touches
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("MessageBox"));

  // Text with markup is not shown in the plain msg label, which is hidden for it.
  MessageBox& box = showOkCancelBox("<txt0018,ffffff>Rich&", answer);
  // Replaces the callback rather than adding one, or "ok " would be in the log twice.
  box.setCallback(answer);
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("msg"));
  stage.tap("btn_ok");
  stage.wait(0.5);
  EXPECT_EQ(log, "close ok ");

  me::showConfirm("Nothing to choose");
  stage.wait(0.5);
  EXPECT_FALSE(stage.shows("btn_cancel"));
  // With no cancel button beside it, btn_ok moves to the middle of the box.
  EXPECT_EQ(stage.find("btn_ok")->position().x, stage.find("msgBox")->size().width / 2);
}

TEST(feedback, theWaitMaskKeepsTouchesAwayWhileSomebodyWaits) {
  Stage stage;
  int taps = 0;
  auto& view = stage.open<first>(layout);
  view.onClick("btn_ok", [&] { taps++; });
  Vec2 ok = view.widget("btn_ok").toScreen({10, 10});
  // Each token stands for somebody who waits. The mask stays until both are released, also across
  // the change of scene.
  WaitToken one = showWaitMask(), another = showWaitMask();
  EXPECT_TRUE(dynamic_cast<AnimNode&>(*stage.find("waitMask")->children()[0]->children()[0]).playing());
  stage.engine.runScene(std::make_unique<Node>());
  // The old view went with its scene. The new one has the same layout, so the point in ok still
  // meets its button.
  stage.open<first>(layout).onClick("btn_ok", [&] { taps++; });
  one = nullptr;
  stage.tap(ok);
  EXPECT_EQ(taps, 0);
  another = nullptr;
  // The mask takes a moment to go after the last token is released.
  stage.wait(0.3);
  stage.tap(ok);
  EXPECT_EQ(taps, 1);
  one = showWaitMask();
  // By now the mask has given up, although one is still held.
  stage.wait(31);
  stage.tap(ok);
  EXPECT_EQ(taps, 2) << "an answer that never comes must not block the game";
  another = showWaitMask();
  // This token's mask is gone already, so releasing it must not count against the newer one.
  one = nullptr;
  EXPECT_TRUE(stage.shows("waitMask")) << "what has been given up takes no other's mask along";
}

TEST(feedback, tipsTakeNoTouchesAndGoByThemselves) {
  Stage stage;
  showTip("one");
  stage.wait(0.2);
  showTip("two");
  stage.wait(0.3);
  std::vector<Node*> tips;
  for (auto& child : stage.engine.overlay().children()) tips.push_back(child.get());
  ASSERT_EQ(tips.size(), 2u);
  // With y pointing up, the first tip ends below the start of the second, so they do not cover
  // each other.
  EXPECT_LE(tips[0]->box().top(), tips[1]->box().y);
  stage.wait(5);
  EXPECT_TRUE(stage.engine.overlay().children().empty());
}

TEST(View, aMissingWidgetIsReportedAndReplaced) {
  Stage stage;
  auto& view = stage.open<first>(layout);
  view.setText("nowhere", "the game goes on");
  view.widget<Button>("msg");
  view.cloneOf<Button>("row");
  // One report for each of the three calls above, which still return something to work with.
  // optional is the way to ask for a widget that may be absent.
  EXPECT_EQ(stage.takeProblems().size(), 3u);
  EXPECT_EQ(view.optional("nowhere"), nullptr);
}

TEST(Events, whoHasEndedMeanwhileIsNotCalled) {
  Stage stage;
  auto &one = stage.open<first>(layout), &two = stage.open<first>(layout);
  std::string log;
  one.onEvent(News::showRuneShop, [&](int64_t tab) {
    log += std::to_string(tab);
    // two was listening when the post began, yet once closed it must not be called in the same
    // round.
    two.close();
  });
  two.onEvent(News::showRuneShop, [&](int64_t) { log += "never"; });
  stage.client.events.post(News::showRuneShop, 7);
  stage.client.events.post(News::closeChat);  // nobody listens
  EXPECT_EQ(log, "7");
}
