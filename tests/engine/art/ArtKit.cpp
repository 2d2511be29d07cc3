/*
 * Turns picture names into SVG drawings by means of rule files, and checks the drawings and the
 * complaints about mistakes. The fixture writes rules and parts to a folder of its own and
 * collects each reported problem in a list. A test writes its files first and then asks the kit,
 * which matches the name against the patterns, puts colours into the part and returns the result.
 * The last test runs the game's own rules and renders what they draw.
 */
#include "engine/draw/ArtKit.h"

#include <SDL2/SDL_image.h>
#include <gtest/gtest.h>

#include <fstream>
#include <list>
#include <pugixml.hpp>
#include <sstream>

#include "engine/core/report.h"
#include "engine/files/Files.h"
#include "folders.h"

namespace fs = std::filesystem;

namespace {

/// A kit with rules and parts of its own, and what it complains about.
class ArtKitTest : public testing::Test {
 protected:
  ArtKitTest() {
    onProblem([this](const std::string& problem) { problems.push_back(problem); });
    files.addSearchPath(folder);
    // The part's own colour is blue, which a rule gets when it names none.
    write("parts/plate.svg", R"(<svg viewBox="0 0 100 50" colours="blue"><rect id="r" fill="{a}"/></svg>)");
  }
  ~ArtKitTest() override {
    // The handler holds this, so it has to go before the fixture does.
    onProblem({});
    fs::remove_all(folder);
  }

  void write(const std::string& name, std::string_view content) {
    auto path = folder / "art" / name;
    fs::create_directories(path.parent_path());
    std::ofstream(path) << content;
  }
  void rules(const std::string& content) {
    write("rules/a.xml",
          "<art>\n<colour name=\"blue lan\" value=\"0000ff\"/><colour name=\"red\" value=\"ff0000\"/>\n"
          "<list name=\"both\" value=\"red|blue\"/>\n" +
              content + "\n</art>");
  }
  std::string svg(std::string_view name) {
    auto drawing = kit.find(name);
    return drawing ? drawing->svg : "";
  }

  // The process number keeps test runs that go on side by side out of each other's folders.
  fs::path folder = fs::temp_directory_path() / ("art-" + std::to_string(::getpid()));
  Files files{folder};
  ArtKit kit{files};
  std::vector<std::string> problems;
};

TEST_F(ArtKitTest, aNameChoosesItsColours) {
  // The number picks from the list and wraps round: 1 is red, 2 is blue, 3 is red again. 7 would
  // be red too, but the rule with the exact name wins and draws the default blue. In kuang_@ the
  // text that was matched is itself the colour.
  rules(R"xml(<rule name="plate_#" draw="plate($both)"/><rule name="plate_7" draw="plate"/>
              <rule name="kuang_@" draw="plate($1)" size="20" slice="1 2 3 4"/>)xml");
  struct Case {
    const char* name;
    const char* colour;
  };
  for (auto [name, colour] : {Case{"plate_1.png", "#ff0000"},
                              {"plate_2.png", "#0000ff"},
                              {"plate_3.png", "#ff0000"},
                              {"a/b/plate_7.png", "#0000ff"},
                              {"kuang_lan.png", "#0000ff"},
                              {"kuang_red.jpg", "#ff0000"}})
    EXPECT_NE(svg(name).find(colour), std::string::npos) << name;
  // Names that fit no rule: no number, no known colour, or an ending other than a picture's. They
  // give nothing and are not reported as problems.
  for (auto name : {"", "plate_", "plate_.png", "plate_x.png", "kuang_pink.png", "plate_1", "plate_1.svg"}) {
    EXPECT_FALSE(kit.has(name)) << name;
    EXPECT_FALSE(kit.find(name)) << name;
  }
  EXPECT_EQ(kit.find("plate_1.png")->size, (Size{100, 50}));
  // A single number sets both width and height, in place of the part's 100 by 50.
  EXPECT_EQ(kit.find("kuang_red.png")->size, (Size{20, 20}));
  EXPECT_EQ(kit.find("kuang_red.png")->slice, (Insets{1, 2, 3, 4}));
  EXPECT_EQ(problems, std::vector<std::string>());
}

TEST_F(ArtKitTest, mistakesAreReportedWithFileAndLineAndGetTheStandIn) {
  write("parts/torn.svg", "<svg viewBox=\"0 0 9 9\">\n<rect</svg>");
  write("parts/odd.svg", "<svg viewBox=\"0 0 9 9\">\n<g/>\n<rect fill=\"{pink+3}\"/></svg>");
  rules(
      "<rule name=\"a\" draw=\"nowhere\"/>\n<rule name=\"b\" draw=\"torn\"/>\n<rule name=\"c\" "
      "draw=\"odd\"/>\n"
      "<rule name=\"d\" draw=\"plate sideways\"/>\n<rule name=\"e\" draw=\"plate($1)\"/>\n<rule "
      "name=\"f\"/>");
  // first and last are how the first and the last report must begin. A mistake inside a part is
  // reported at the part and then at the rule that uses it. An empty last fits any text.
  struct Case {
    const char* name;
    const char* first;
    const char* last;
  };
  for (auto [name, first, last] :
       {Case{"a.png", "art/rules/a.xml:4: a.png: no part is named \"nowhere\"", ""},
        {"b.png", "art/parts/torn.svg:2: ", "art/rules/a.xml:5: "},
        {"c.png", "art/parts/odd.svg:3: no colour is named \"pink\"", "art/rules/a.xml:6: "},
        {"d.png", "art/rules/a.xml:7: d.png: \"sideways\"", ""},
        {"e.png", "art/rules/a.xml:8: ", ""},
        {"f.png", "art/rules/a.xml:9: ", ""}}) {
    problems.clear();
    EXPECT_EQ(svg(name), ArtKit::standIn(name).svg) << name;
    ASSERT_FALSE(problems.empty()) << name;
    EXPECT_TRUE(problems.front().starts_with(first)) << problems.front();
    EXPECT_TRUE(problems.back().starts_with(last)) << problems.back();
  }
}

TEST_F(ArtKitTest, filesShareColoursAndThePatternThatSaysMostWins) {
  rules(R"xml(<rule name="plate_*" draw="plate(red)"/><rule name="one" draw="plate"/>)xml");
  write("rules/world/b.xml", R"xml(<art>
<rule name="plate_of_*" draw="plate(lan)"/>
<rule name="one" draw="plate"/></art>)xml");
  // Both patterns fit plate_of_gold; plate_of_* has more fixed text and wins. Its colour lan comes
  // from the other rule file.
  EXPECT_NE(svg("plate_of_gold.png").find("#0000ff"), std::string::npos);
  EXPECT_NE(svg("plate_on_gold.png").find("#ff0000"), std::string::npos);
  EXPECT_EQ(problems, std::vector<std::string>{"art/rules/world/b.xml:3: one has a rule already"});
}

TEST_F(ArtKitTest, aRuleMayShowAnotherPicture) {
  rules(R"(<rule name="list_*_#" same="$1_$2"/><rule name="a" draw="plate"/>)");
  // $1 is "house" and $2 is "2", numbered in the order of the wildcards.
  EXPECT_EQ(kit.sameAs("list_house_2.png"), "house_2.png");
  EXPECT_EQ(kit.sameAs("a.png"), "");
  EXPECT_EQ(kit.sameAs("unknown.png"), "");
}

TEST_F(ArtKitTest, brokenRulesAreReportedOnce) {
  write("rules/a.xml", "<art>\n<rule\n</art>");
  EXPECT_FALSE(kit.has("a.png"));
  EXPECT_FALSE(kit.find("a.png"));
  // Both questions above meet the broken file, but it is reported once.
  ASSERT_EQ(problems.size(), 1u);
  EXPECT_TRUE(problems[0].starts_with("art/rules/a.xml:")) << problems[0];
}

/// A name that the pattern fits, for each of the first few numbers.
std::string example(std::string pattern, int number) {
  auto fill = [&pattern](char wildcard, const std::string& text) {
    // Replaces each occurrence. The loop ends because no text put in contains a wildcard. With 3,
    // "list_*_#" becomes "list_book_3.png".
    for (size_t at; (at = pattern.find(wildcard)) != pattern.npos;) pattern.replace(at, 1, text);
  };
  fill('#', std::to_string(number));
  fill('@', number % 2 ? "lan" : "red");
  fill('*', number % 2 ? "book" : "gem");
  return pattern + ".png";
}

TEST(Art, everyRuleDrawsAPicture) {
  std::vector<std::string> problems;
  onProblem([&](const std::string& problem) { problems.push_back(problem); });
  Files files(fs::temp_directory_path());
  files.addSearchPath(RESOURCE_DIR);
  ArtKit kit(files);
  std::vector<pugi::xml_node> all;
  // The nodes in all point into these documents, so they must stay alive and in place; a list does
  // not move its elements when it grows.
  std::list<pugi::xml_document> documents;
  for (const std::string& file : files.list("art/rules", ".xml")) {
    ASSERT_TRUE(documents.emplace_back().load_file(files.find(file)->c_str())) << file;
    std::ranges::copy(documents.back().document_element().children("rule"), std::back_inserter(all));
  }
  ASSERT_FALSE(all.empty());
  for (auto rule : all) {
    // One name attribute may hold several patterns, separated by blanks.
    std::istringstream names(rule.attribute("name").value());
    for (std::string pattern; names >> pattern;)
      for (int number = 1; number <= (pattern.find_first_of("#@*") == pattern.npos ? 1 : 6); number++) {
        auto name = example(pattern, number);
        // Such a rule refers to another picture and has no drawing of its own.
        if (!kit.sameAs(name).empty()) continue;
        auto drawing = kit.find(name);
        ASSERT_TRUE(drawing) << name;
        // The stream reads straight from the drawing's text without a copy, so drawing must
        // outlive it.
        auto* stream = SDL_RWFromConstMem(drawing->svg.data(), int(drawing->svg.size()));
        // Eight by eight pixels are enough to show that the SVG can be parsed and drawn.
        auto* picture = IMG_LoadSizedSVG_RW(stream, 8, 8);
        EXPECT_TRUE(picture) << name << ": " << IMG_GetError();
        SDL_FreeSurface(picture);
        SDL_RWclose(stream);
      }
  }
  onProblem({});
  EXPECT_EQ(problems, std::vector<std::string>());
}

}  // namespace
