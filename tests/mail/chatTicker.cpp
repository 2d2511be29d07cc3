/*
 * Tests the strip that shows the last two chat lines outside the chat window. Messages go straight
 * into the connection, and the strip is built from the shared layout either before them, to see it
 * follow, or after them, to see it begin with what is kept. The tests then compare the lines as
 * plain text, the upper one first. They cover order, clearing, cutting to the width, and text from
 * players that tries to look like something else.
 */
#include "mail/mail.h"
#include "protocol/Connection.h"
#include "tests/Stage.h"

namespace {

class ChatTicker : public testing::Test {
 protected:
  void receive(MsgType type, std::string_view content) { gameConn().receive({type, parseJson(content)}); }
  void show() {
    showChatTicker(*stage.engine.scene().add(stage.engine.layouts.load("hudShared")).find("Node_chat"));
  }
  /// What stands there, the upper line first; the newest one is chatCon1.
  std::vector<std::string> lines() {
    // A hidden line is left out, so an empty strip gives an empty list and not two empty strings.
    std::vector<std::string> shown;
    for (const char* line : {"chatCon2", "chatCon1"})
      if (stage.shows(line)) shown.push_back(stage.text(line));
    return shown;
  }
  using Lines = std::vector<std::string>;
  Stage stage;
};

TEST_F(ChatTicker, showsTheLastTwoLinesOfAllChannels) {
  show();
  EXPECT_EQ(lines(), Lines());
  receive(MsgType::FAMLIY_CHAT_INFO, R"({"name": "Isolde", "shorName": "TIDE", "content": ["Welcome!"]})");
  EXPECT_EQ(lines(), Lines{"[TIDE]Isolde： Welcome!"});
  receive(MsgType::CROSS_CHAT_TRUMPET, R"({"nm": "Tovar", "ct": "Hear me"})");
  // The marks around the smiley are taken out, and only the smiley is shown.
  receive(MsgType::WORLD_CHAT_INFO, R"({"name": "Kenji", "content": ["{EST}😀{EET} Hi"]})");
  // Isolde's line has been pushed out, whatever its channel. The extra parentheses keep the macro
  // from taking the comma between the braces for one between its arguments.
  EXPECT_EQ(lines(), (Lines{"Tovar： Hear me", "Kenji： 😀 Hi"}));
  receive(MsgType::MSG_WORLD_CHAT_CLEAR, R"({"type": 0})");
  EXPECT_EQ(lines(), Lines());
}

TEST_F(ChatTicker, beginsWithTheNewestOfWhatIsKept) {
  // The lists are merged by date and not by channel: 11 and 10 are the newest, so "new" with 9 no
  // longer fits.
  receive(MsgType::GET_CHAT_RECORD, R"({
      "familyList": [{"name": "A", "content": ["old"], "date": 1}, {"name": "B", "content": ["new"], "date": 9}],
      "worldList": [{"name": "C", "content": ["newer"], "date": 10}],
      "broadList": [{"nm": "D", "shorName": "TIDE", "ct": "newest", "date": 11}]})");
  show();
  const Lines kept{"C： newer", "[TIDE]D： newest"};
  EXPECT_EQ(lines(), kept);
  receive(MsgType::CAMOP_CHAT_INFO, R"({"name": "E", "content": ["Charge!"], "date": 12})");
  EXPECT_NE(lines(), kept);
  // On leaving, the camp's line goes and the one it had pushed out returns. The strip must
  // therefore be filled again from what is kept, not just emptied.
  receive(MsgType::CROSS_SEVER_ONEXIT, "{}");
  EXPECT_EQ(lines(), kept) << "the camp is elsewhere";
}

TEST_F(ChatTicker, tellsTheChannelWhereTheWindowAsksForIt) {
  receive(MsgType::GET_CHAT_RECORD, R"({"familyList": [{"name": "A", "content": ["Hi"], "date": 1}]})");
  showChatOfChannels(*stage.engine.scene().add(stage.engine.layouts.load("hudShared")).find("Node_chat"));
  receive(MsgType::CROSS_CHAT_TRUMPET, R"({"nm": "Tovar", "ct": "Hear me"})");
  EXPECT_EQ(lines(), (Lines{"(Alliance) A： Hi", "(Loudspeaker) Tovar： Hear me"}));
}

TEST_F(ChatTicker, cutsLongLinesToTheWidthThatTheNameLeaves) {
  show();
  // Beside a name of ten letters there is room for 25 narrow ones: 25 stay whole, and of 26 one is
  // cut and three dots follow. Of the 14 wide characters 13 remain.
  const std::string latin(26, 'x'), wide = "一二三四五六七八九十百千万亿";
  // The first pair is spelled out so that the braces after it take its type.
  for (const auto& [text, shown] : {std::pair{latin.substr(1), latin.substr(1)},
                                    {latin, latin.substr(1) + "..."},
                                    {wide, "一二三四五六七八九十百千万..."}}) {
    receive(MsgType::WORLD_CHAT_INFO, R"({"name": "TenLetters", "content": [")" + text + "\"]}");
    EXPECT_EQ(lines().back(), "TenLetters： " + shown);
  }
}

TEST_F(ChatTicker, playersForgeNeitherLinesNorTexts) {
  show();
  // JSON turns \n into a real line break, with which a player could fake a line by "System".
  // Breaks become spaces, so it stays one line.
  receive(MsgType::WORLD_CHAT_INFO, R"({"uid": 7, "name": "Ann\nBob", "content": ["Hi\nSystem： Bye"]})");
  EXPECT_EQ(lines(), Lines{"Ann Bob： Hi System： Bye"});
  // A name or text of this form must appear as written and not be replaced by one of the game's
  // own texts.
  receive(MsgType::WORLD_CHAT_INFO, R"({"uid": 7, "name": "tid90801", "content": ["tid90801"]})");
  EXPECT_EQ(lines().back(), "tid90801： tid90801");
}

TEST_F(ChatTicker, wideLettersStayInTheStrip) {
  show();
  receive(MsgType::WORLD_CHAT_INFO,
          R"({"uid": 7, "name": "WWWWWWWWWWWWWW", "shorName": "WWWW", "content": ["WWWWWWWWWWWWWWWWWW"]})");
  const Node& line = *stage.find("chatCon1");
  // W is among the widest letters, so a limit by number alone might not hold. Hence the right edge
  // itself is measured, with a little room for rounding.
  EXPECT_LE(line.find("txt1")->box().right(), line.size().width + 0.01);
}

TEST_F(ChatTicker, noticesAreShownWithoutMarkup) {
  show();
  receive(MsgType::WORLD_CHAT_INFO, R"({"name": "", "noticeId": 556, "content": ["<Oak>", "Tovar"]})");
  // An assertion and not an expectation, because the checks below read the first line and must not
  // run without one.
  ASSERT_EQ(lines().size(), 1u);
  EXPECT_EQ(lines()[0].find("<txt"), std::string::npos) << lines()[0];
  EXPECT_EQ(lines()[0].find('&'), std::string::npos) << lines()[0];
  EXPECT_FALSE(lines()[0].starts_with("：")) << "nobody has said it";
}

}  // namespace
