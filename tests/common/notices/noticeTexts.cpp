/*
 * Checks the sentences that the notice builders make from the id of a text and its arguments, for
 * the info bar, the throne's list, the announcements and the chat. Most builders return markup, so
 * the tests compare what Markup::plain leaves of it, and the raw string where the markup itself
 * matters. Codes such as 12:34 or 3@9008 become words where the row expects them, while the same
 * characters in a player's name must stay as they are.
 */
#include "common/notices/noticeTexts.h"

#include "common/text/Markup.h"
#include "model/CfgStore.h"
#include "model/time.h"
#include "tests/Stage.h"

TEST(noticeTexts, sayHowLongAgoItWas) {
  Stage stage;
  constexpr int64_t hour = 3600, day = 24 * hour;
  // Each age but the first is the lowest of its unit: 59 seconds are still "Just now" and 60 make
  // a minute. A full day reads "Yesterday" and not 24 h, a month counts 30 days and a year 365.
  for (auto [ago, text] : {std::pair{int64_t(59), "Just now"},
                           {60, "1 min ago"},
                           {2 * hour, "2 h ago"},
                           {day, "Yesterday"},
                           {2 * day, "2 days ago"},
                           {30 * day, "1 mo ago"},
                           {365 * day, "1 y ago"}})
    EXPECT_EQ(timeAgoText(double(me::nowMs() / 1000 - ago)), text);
}

TEST(noticeTexts, putTheArgumentsBetweenThePiecesOfTheirRow) {
  Stage stage;
  const auto text = [](int64_t id, std::vector<std::string> arguments) {
    return Markup::plain(buildInforText({id, std::move(arguments)}));
  };
  EXPECT_EQ(text(30, {}), "The fight for the throne has begun.");
  // The last argument, 16, picks the row of the land, which gives its name, level and yield. 12:34
  // is a place and is written 12,34.
  EXPECT_EQ(text(2, {"", "", "12:34", "16"}),
            "You now hold Farmland, level 6, at 12,34. It yields Food +360/h");
  EXPECT_EQ(text(3, {"", "", "12:34", "16"}), "You lost Farmland, level 6, at 12,34.");
  // Behind 3@ stands a list of pairs of item and amount, so [9001,12500] reads "Food x 12,500". A
  // bare id, as in 3@9008 below, gives just the name.
  EXPECT_EQ(text(12, {"1", "Woodland", "5:6", "3@[[9001,12500],[9008,2]]"}),
            "Army 1 came home from Woodland at 5,6 with Food x 12,500, Gems x 2.");
  EXPECT_EQ(text(29, {"Ann", "3@9008"}), "Ann sent you Gems.");
  EXPECT_EQ(text(32, {"Ann"}), "Your lord has been freed by Ann.");
  EXPECT_EQ(text(37, {"Ann", "Oak", "Bob", "Elm"}), "Ann of Oak has captured Bob of Elm.");
  // The same 12:34 that was a place above is a name here and isn't rewritten: the position in the
  // row decides, not the look of the text.
  EXPECT_EQ(text(37, {"12:34", "Oak", "Bob", "Elm"}), "12:34 of Oak has captured Bob of Elm.");
  EXPECT_EQ(text(37, {"Ann", "Oak", "Bob", ""}), "Ann of Oak has captured Bob of No alliance.");
  // This row does look up a tid in the first place, unlike the row of id 5, where such a name
  // stays as it is.
  EXPECT_EQ(text(37, {"tid91900", "Oak", "Bob", "Elm"}),
            "The Emperor's city of Oak has captured Bob of Elm.");
  EXPECT_EQ(text(5, {"<txt0099,ff0000>A&B"}), "<txt0099,ff0000>A&B has joined your alliance.");
  // An unknown id gives an empty text instead of bare arguments.
  EXPECT_EQ(text(99999, {"Ann"}), "");
}

TEST(noticeTexts, namesStandAsTheyAre) {
  Stage stage;
  // Each of these names looks like a code that the builders know: a text id, an item, a place or
  // markup.
  for (std::string name : {"tid90801", "Ann@home", "3@9008", "12:34", "<txt0099,ff0000>A&B"}) {
    EXPECT_EQ(Markup::plain(buildInforText({5, {name}})), name + " has joined your alliance.");
    // The fields of an entry are split at commas, so the name that holds a comma can't come back
    // whole and is left out of the check.
    const Value list = buildNoticeList(Value::list({"28,1700," + name + ",Oak"}));
    if (name[0] != '<') {  // whose comma ends it
      EXPECT_EQ(Markup::plain(list[0]["str"].text()), name + " of Oak has taken the throne.");
    }
    EXPECT_EQ(
        Markup::plain(buildSystemNotice(Value::table({{"id", 501}, {"txt", Value::list({name, "Oak"})}}))),
        name + " of Oak has been crowned king!");
    EXPECT_EQ(Markup::plain(buildNoticeText(Value::list({name, "Oak"}), 557)),
              name + " has made peace with Oak.");
    // Without an id there is no row to fill and the name comes back unchanged, so the raw result
    // is compared here.
    EXPECT_EQ(buildNoticeText(Value::list({name})), name);
  }
  // A line break in a name becomes a space, which keeps the notice on one line.
  EXPECT_EQ(Markup::plain(buildInforText({5, {"Ann\nBob"}})), "Ann Bob has joined your alliance.");
  // Other places may hold the id of a text.
  EXPECT_EQ(Markup::plain(buildNoticeText(Value::list({"Ann", "tid90609"}), 1014)),
            "The rally of Ann to Wood leaves soon.");
}

TEST(noticeTexts, aLandsTextMayEndWithItsSeparator) {
  Stage stage;
  const auto text = [](const char* extdesc) {
    return Markup::plain(buildMapEventDesc(Value::table({{"extdesc", extdesc}})));
  };
  // The pieces are separated by "|", and an empty piece after the last one adds nothing.
  EXPECT_EQ(text("1:+360:/h|"), text("1:+360:/h"));
  EXPECT_EQ(text("|"), "");
}

TEST(noticeTexts, listWhatTheThroneHasSeen) {
  Stage stage;
  // An entry holds the id, the time and then the arguments. An empty alliance reads "No alliance",
  // while an entry without arguments keeps its place in the list with an empty text.
  const Value list = buildNoticeList(Value::list({"28,1700,Ann,Oak", "28,1800,Ann,", "28,1900"}));
  ASSERT_EQ(list.size(), 3u);
  EXPECT_EQ(Markup::plain(list[0]["str"].text()), "Ann of Oak has taken the throne.");
  EXPECT_EQ(list[0]["time"].toInt(), 1700);
  EXPECT_EQ(Markup::plain(list[1]["str"].text()), "Ann of No alliance has taken the throne.");
  EXPECT_EQ(Markup::plain(list[2]["str"].text()), "");
}

TEST(noticeTexts, announceToEverybody) {
  Stage stage;
  for (auto [content, text] : {
           std::pair{R"({"id": 501, "txt": ["Ann", "Oak"]})", "Ann of Oak has been crowned king!"},
           {R"({"id": 508, "txt": [""]})", "A lord has called a monster to the world."},
           {R"({"id": 510, "txt": ["Ann", "9008"]})", "Ann opened a chest and found Gems!"},
           {R"({"id": 519, "txt": ["Oak", "5,6", "gold"]})",
            "A lord of Oak defeated the beast at 5,6 and won gold!"},
           {R"({"id": 522, "txt": ["Ann", "Elm", ""]})", "Ann took the fort Elm from No alliance."},
           {R"({"id": 523, "txt": ["$2", "12"]})", "$2 has reached level 12!"},
           {R"({"id": 548, "txt": ["Ann", "Oak", "9008"]})", "Ann of Oak received Gems!"},
           {R"({"id": 999})", ""},
       })
    EXPECT_EQ(Markup::plain(buildSystemNotice(parseJson(content))), text);
  EXPECT_EQ(Markup::plain(
                buildTrumpetNotice(parseJson(R"({"tp": 13, "sn": "S1", "nm": "Ann", "ct": "Hi & bye"})"))),
            "[S1] Ann: Hi & bye");
}

TEST(noticeTexts, chatLinesOfTheSystem) {
  Stage stage;
  const Value names = Value::list({"", "Elm"});
  EXPECT_EQ(Markup::plain(buildNoticeText(names, 556)), "No alliance has declared war on Elm.");
  EXPECT_EQ(Markup::plain(buildNoticeText(Value::list({"Ann", "Elm"}), 557)), "Ann has made peace with Elm.");
  // Without an id the pieces are simply joined.
  EXPECT_EQ(buildNoticeText(Value::list({"a", "b"})), "ab");
  EXPECT_EQ(buildNoticeText("plain"), "plain");
  // The last argument wraps the text in a style, opened by the tag and closed by "&", so the raw
  // string is compared.
  EXPECT_EQ(buildNoticeText(Value::list({"a", "b"}), 0, true), "<txt0016,402b1d>ab&");
}
