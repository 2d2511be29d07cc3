/*
 * Writes layout, style and text files into a temporary folder and runs the engine on them, to
 * check how layouts are built and texts looked up. The fixture's load writes the files, starts a
 * stage that reads them and puts the layout on the scene. Files a test wants besides, such as
 * texts, must be written before that call. Tests then look at the nodes, or take the problems the
 * stage has collected, where mistakes in the files end up.
 */
#include "engine/ui/Layouts.h"

#include <fstream>

#include "engine/ui/Button.h"
#include "tests/EngineStage.h"
#include "tests/TempFolder.h"

namespace {

/// Layouts of the test's own, before those of the game.
struct LayoutsTest : testing::Test {
  TempFolder folder;
  // Declared after the folder, so the engine is destroyed before the folder it reads from.
  std::unique_ptr<EngineStage> stage;

  // The node returned belongs to the stage and is gone once the stage is reset or load is called
  // again.
  Node& load(const std::string& layout, const std::string& other = "") {
    std::filesystem::create_directories(folder.path / "layouts");
    write("layouts.index", "a.csb a.xml\nother.csb other.xml\n");
    write("layouts/styles.xml",
          "<styles>\n<text fontsize='30' color='ff0000'/>\n<text style='small' fontsize='10'/></styles>");
    write("layouts/a.xml", layout);
    write("layouts/other.xml", other);
    stage = std::make_unique<EngineStage>(std::vector{folder.path});
    // The index lists a.csb without a folder, so this also checks that the folder in front of a
    // layout's name doesn't matter.
    return stage->engine.runScene(stage->engine.layouts.load("folder/a.csb"));
  }
  void write(const char* name, const std::string& text) { std::ofstream(folder.path / name) << text; }
};

}  // namespace

TEST_F(LayoutsTest, stylesRepeatsIncludesAndPlaces) {
  Node& root = load(R"(<layout file="a.csb">
      <text name="plain" text="a"/>
      <text name="small" style="small" text="a" color="00ff00" at="10 20" anchor="0 0"/>
      <repeat count="2" from="3"><node name="star{n}" size="20 20" left="{n}0"/></repeat>
      <repeat each="wood stone"><node name="{each}{n}" size="20 20"/></repeat>
      <node name="next" size="10 10" after="star3 5"/>
      <include file="other.csb" name="inner" right="0"/>
      <node name="row" template="yes"/>
    </layout>)",
                    R"(<layout file="other.csb" size="50 60"><node name="deep"/></layout>)");
  auto& plain = dynamic_cast<Text&>(*root.find("plain"));
  auto& small = dynamic_cast<Text&>(*root.find("small"));
  EXPECT_EQ(plain.style().size, 30);
  // A text without a style takes size and colour from the nameless one in styles.xml.
  EXPECT_EQ(plain.color(), (Color{255, 0, 0}));
  EXPECT_EQ(small.style().size, 10);
  // The attribute on the text wins over what the styles say.
  EXPECT_EQ(small.color(), (Color{0, 255, 0}));
  EXPECT_EQ(small.position(), (Vec2{10, 20}));
  // The repeat counts 3 and 4, and left="{n}0" turns into 30 and 40.
  EXPECT_EQ(root.find("star3")->box().x, 30);
  EXPECT_EQ(root.find("star4")->box().x, 40);
  // With each, the word and the number are both filled in, and counting starts at 1 where no from
  // is given.
  EXPECT_TRUE(root.find("wood1") && root.find("stone2"));
  // star3 begins at 30 and is 20 wide, so 5 after its end is 55.
  EXPECT_EQ(root.find("next")->box().x, 55);
  // Held to the right edge, x is 1280 - 50 = 1230. Nothing is said about the height, so it is
  // centred: (720 - 60) / 2 = 330.
  EXPECT_EQ(root.find("inner")->box(), (Rect{1230, 330, 50, 60}));
  EXPECT_TRUE(root.find("deep"));
  // A template is kept out of the tree and is found only by findTemplate.
  EXPECT_FALSE(root.find("row"));
  EXPECT_TRUE(root.findTemplate("row"));
  EXPECT_EQ(root.size(), (Size{1280, 720}));

  small.setText("longer");
  Node& star = *root.find("star3");
  star.setSize({40, 20});
  // The place is worked out again when star3 grows: 30 + 40 + 5 = 75.
  EXPECT_EQ(root.find("next")->box().x, 75) << "neighbours follow";
}

TEST_F(LayoutsTest, mistakesNameTheFileAndTheLineAndTheGameGoesOn) {
  // The complaint is a part of the first problem reported. Where it gives a line, that line counts
  // from the start of the layout file.
  struct Case {
    const char* layout;
    const char* complaint;
  } cases[] = {
      {"<layout file='a.csb'>\n<text>\n</layout>", "layouts/a.xml:3: "},
      {"<layout file='a.csb'>\n<txt/></layout>", "layouts/a.xml:2: there is no <txt>"},
      {"<layout file='a.csb'>\n<text colour='1'/></layout>",
       "layouts/a.xml:2: <text> knows no attribute \"colour\""},
      {"<layout file='a.csb'>\n<text size='1 x'/></layout>",
       "layouts/a.xml:2: size=\"1 x\" of <text> should be numbers"},
      {"<layout file='a.csb'>\n<text outline='14110f 2'/></layout>",
       "layouts/a.xml:2: outline=\"14110f 2\" of <text> should be numbers"},
      {"<layout file='a.csb'>\n<text align='center'/></layout>",
       "layouts/a.xml:2: align=\"center\" of <text> should be one of left, centre, right"},
      {"<layout file='a.csb'>\n<text style='huge'/></layout>",
       "layouts/a.xml:2: <text> has no style \"huge\""},
      {"<layout file='a.csb'>\n<repeat count='0'/></layout>", "layouts/a.xml:2: repeat needs a count"},
      {"<layout file='a.csb'>\n<include file='nowhere'/></layout>", "no layout nowhere"},
      {"<layout file='a.csb'>\n<include file='a.csb'/></layout>", "layouts/a.xml:2: nothing to include"},
      {"", "layouts/a.xml:1: "},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.layout);
    load(c.layout);
    auto problems = stage->takeProblems();
    ASSERT_FALSE(problems.empty());
    EXPECT_NE(problems[0].find(c.complaint), std::string::npos) << problems[0];
    // The engine must keep running frames with whatever could be built of the layout.
    stage->wait(0.1);
    // Done here because load would otherwise build the next stage before the old one is destroyed.
    stage.reset();
  }
}

TEST_F(LayoutsTest, aNumberStandsForTheTextsName) {
  std::filesystem::create_directories(folder.path / "text/en");
  // Gives numbers their names. A text may then be stored under either and asked for by either:
  // tid00901 leads to "wood", and "stone" finds the text stored as tid00902.
  write("text/numbers.txt", "# who is who\ntid00901 = wood\ntid00902 = stone\n");
  write("text/en/a.txt", "wood = Wood\ntid00902 = Marble\ntid00903 = Gold\n");  // an update may use numbers
  load("<layout file='a.csb'/>");
  Texts& texts = stage->engine.texts;
  EXPECT_EQ(texts.resolve("tid00901"), "Wood");
  EXPECT_EQ(texts.get("stone"_text), "Marble");
  EXPECT_EQ(texts.resolve("tid00903"), "Gold");
  // An unknown number stands for itself and is reported.
  EXPECT_EQ(texts.resolve("tid00904"), "tid00904");
  EXPECT_EQ(stage->takeProblems(), std::vector<std::string>{"there is no text tid00904"});
}

TEST_F(LayoutsTest, textsFallBackToEnglishAndSayWhatIsBroken) {
  std::filesystem::create_directories(folder.path / "text/en");
  std::filesystem::create_directories(folder.path / "text/cn");
  write("text/en/a.txt", "# a comment\ntid00901 = One\\nline\ntid00902 = Two\nbroken\n");
  std::filesystem::create_directories(folder.path / "text/en/part");
  // tid00902 has a text from a.txt already, so this second one is reported and dropped. Folders
  // inside the language's folder are read as well.
  write("text/en/part/b.txt", "tid00902 = Another\ntid00903 = Three\n");
  write("text/cn/a.txt", "tid00901 = 一\n");
  load("<layout file='a.csb'/>");
  Texts& texts = stage->engine.texts;
  texts.setLanguage("cn");
  EXPECT_EQ(texts.get("tid00901"_text), "一");
  // The Chinese file has no such text, so the English one is used.
  EXPECT_EQ(texts.resolve("tid00902"), "Two");
  // Starts like a number but isn't one, so it is returned as it is, without a problem.
  EXPECT_EQ(texts.resolve("tidy"), "tidy");
  EXPECT_EQ(texts.get("tid00903"_text), "Three");
  texts.setLanguage("en");
  // The backslash and n in the file have become a line break.
  EXPECT_EQ(texts.get("tid00901"_text), "One\nline");
  EXPECT_EQ(texts.get("tid00999"_text), "tid00999");
  // Asked twice but reported once, as the single entry at the end of the expected problems shows.
  EXPECT_EQ(texts.get("tid00999"_text), "tid00999");
  const std::vector<std::string> once = {"text/en/a.txt:4: expected \"id = text\"",
                                         "text/en/part/b.txt:1: tid00902 has a text already"};
  auto expected = once;
  expected.insert(expected.end(), once.begin(), once.end());  // read again for English
  expected.push_back("there is no text tid00999");
  EXPECT_EQ(stage->takeProblems(), expected);
}
