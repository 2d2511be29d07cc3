// The notices of the info bar, from the server to the screen.
#include "common/notices/inforBar.h"

#include "common/notices/scrollNotice.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

namespace {

// Sends the notice through the model's dispatch, as a message of the main server, so the tests
// cover the whole way and not just the bar.
void tell(Stage& stage, std::string_view content) {
  stage.client.model.dispatchMsg({MsgType::ROLE_NOTICE, parseJson(content)}, SERVER_MAIN);
}
// The name goes into the JSON unescaped, so it must not hold quotes or backslashes.
void join(Stage& stage, std::string_view who) {
  tell(stage, R"({"id": 5, "txt": [")" + std::string(who) + R"("]})");
}

}  // namespace

TEST(inforBar, tellsTheOldestNewsFirst) {
  Stage stage;
  stage.open<inforBar>("inforBar");
  for (const char* name : {"Ann", "Bob", "Cid"}) join(stage, name);
  // A closed bar counts all the unread notices. Showing one takes it off the count, so Ann on the
  // screen leaves 2.
  EXPECT_EQ(stage.text("Infor_open__Hint_num"), "3");
  EXPECT_FALSE(stage.shows("Infor_bg"));
  stage.tap("Infor_open_Btn");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Infor_node_Panel"), "Ann has joined your alliance.");
  EXPECT_EQ(stage.text("Infor_num"), "2");
  stage.tap("Infor_next_Btn");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Infor_node_Panel"), "Bob has joined your alliance.");
  stage.tap("Infor_next_Btn");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Infor_node_Panel"), "Cid has joined your alliance.");
  EXPECT_FALSE(stage.shows("Infor_next_Btn"));

  stage.tap("Infor_close_Btn");
  EXPECT_FALSE(stage.shows("Infor_bg"));
  // With nothing left to read, opening shows the hint. A notice that arrives while the bar is open
  // then appears without a tap.
  stage.tap("Infor_open_Btn");
  EXPECT_TRUE(stage.shows("Infor_hint"));
  join(stage, "Dee");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Infor_node_Panel"), "Dee has joined your alliance.");

  // The map's bar tells the same.
  auto& other = stage.open<inforBar>("inforBar");
  // The second bar opens with Dee's news, although that came before it was made: what is shown is
  // kept outside the bars, in the client's notices.
  EXPECT_EQ(stage.text("Infor_node_Panel"), "Dee has joined your alliance.");
  other.close();
  tell(stage, R"({"id": 40, "txt": ["Ann", "3@9008"]})");  // only for the list of events
  EXPECT_FALSE(stage.shows("Infor_next_Btn"));
}

TEST(inforBar, longNewsAreWrittenSmaller) {
  Stage stage;
  stage.open<inforBar>("inforBar");
  // Four spoils with amounts in the millions, after a long name of a place, make a text that is
  // too big for the panel at its usual size.
  tell(stage, R"({"id": 12, "txt": ["1", "The Farmland of Aldric the Younger", "512:634",
                  "3@[[9001,1250000],[9002,1250000],[9003,1250000],[9004,1250000]]"]})");
  stage.tap("Infor_open_Btn");
  stage.wait(0.5);
  const Node& place = *stage.find("Infor_node_Panel");
  // The box is measured in the panel's own coordinates, so it can be compared with the panel's
  // size directly. The width gets 0.01 for rounding.
  const Rect text = place.children().at(0)->box();
  EXPECT_LE(text.height, place.size().height);
  EXPECT_LE(text.width, place.size().width + 0.01);
}

TEST(InforNotices, keepTheLastTwentyOfSixHours) {
  Stage stage;
  change(user()).uid = 7;
  // One more than the list keeps: "1" drops out, "21" stands at the front as the newest, and
  // next() begins at the other end with "2", the oldest unread.
  for (int i = 1; i <= 21; i++) join(stage, std::to_string(i));
  InforNotices& notices = stage.client.notices;
  ASSERT_EQ(notices.list().size(), 20u);
  EXPECT_EQ(notices.list().front().text, std::vector<std::string>{"21"});
  EXPECT_EQ(notices.unread(), 20);
  notices.next();
  EXPECT_EQ(notices.shown()->text, std::vector<std::string>{"2"});

  // A new object reads the stored list back, but the old notices no longer count as unread.
  InforNotices later;  // after a restart
  ASSERT_EQ(later.list().size(), 20u);
  EXPECT_EQ(later.list().front().text, std::vector<std::string>{"21"});
  EXPECT_EQ(later.unread(), 0);

  // Seven hours are beyond the limit of six, so the list empties by the clock alone, and it still
  // takes new notices afterwards.
  stage.skip(7 * 3600);
  EXPECT_TRUE(notices.list().empty());
  join(stage, "Ann");
  EXPECT_EQ(notices.list().size(), 1u);
}

TEST(scrollNotice, rollsOneAfterTheOtherTheUrgentOnesFirst) {
  Stage stage;
  // This one starts rolling at once because nothing else waits, so the urgent one can't overtake
  // it. The others queue by plv, 5 before 1, and the empty text must not hold up the queue.
  pushNotice({.txt = "first"});
  pushNotice({.txt = "calm", .plv = 1, .num = 2});
  pushNotice({.txt = "urgent", .plv = 5});
  pushNotice({.txt = ""});
  std::string seen;
  // Looks once a second, for a minute at most. A text is noted when it differs from the last one
  // noted, and every seventh look notes it anyway; the repeats don't matter, since find() below
  // gives the first place.
  for (int i = 0; i < 60 && stage.shows("scrollNotice"); i++, stage.wait(1))
    if (const std::string text = stage.text("road"); !seen.ends_with(text + " ") || i % 7 == 0)
      seen += text + " ";
  EXPECT_FALSE(stage.shows("scrollNotice"));
  EXPECT_LT(seen.find("first"), seen.find("urgent"));
  EXPECT_LT(seen.find("urgent"), seen.find("calm"));
}

TEST(scrollNotice, nobodyHoldsItForLong) {
  Stage stage;
  pushNotice({.txt = std::string(10'000, 'x')});
  pushNotice({.txt = "next"});
  // Ten thousand letters would roll far longer than this, so a single notice has to have a time
  // limit for "next" to get its turn.
  stage.wait(97);
  EXPECT_EQ(stage.text("road"), "next");
}

TEST(showTip, oneMessageMayBringThousands) {
  Stage stage;
  Value items = Value::list();
  for (int i = 0; i < 5000; i++) items.push(Value::list({9001, i}));
  stage.client.model.dispatchMsg({MsgType::GLOBAL_TIPS_POPITEM, Value::table({{"items", items}})},
                                 SERVER_MAIN);
  stage.wait(0.2);
  // Counts the overlay's children by name: 5000 items in one message may leave no more than six
  // tips standing at a time.
  EXPECT_LE(std::ranges::count(stage.engine.overlay().children(), "tip",
                               [](const auto& node) { return node->name(); }),
            6);
}

TEST(notices, ofSpoilsAreShownAsTipsOnTheMap) {
  Stage stage;
  // The scene is set before the notice comes, because the tip for spoils belongs to the world map.
  change(user()).curSceneId = SCENE_WORLD;
  tell(stage, R"({"id": 12, "txt": ["1", "Woodland", "5:6", "3@[[9001,500]]"]})");
  stage.wait(0.7);
  EXPECT_EQ(stage.text("tip"), "Food x 500");
}
