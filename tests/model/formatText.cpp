/*
 * Checks how values are put into texts with $, %, brace and # marks, how text ids are resolved,
 * and how long texts are cut. SomeTexts supplies a small English text file, so the ids resolve to
 * known words.
 */
#include "model/formatText.h"

#include <fstream>

#include "tests/EngineStage.h"

namespace {

/// An engine whose texts are those of the test.
struct SomeTexts {
  SomeTexts() {
    std::filesystem::create_directories(folder / "text/en");
    // The stream is a temporary that closes at the end of this statement, so the file is complete
    // before its folder joins the search path.
    std::ofstream(folder / "text/en/test")
        << "tid1 = $1 has $(2)\ntid2 = %s hit %d%%\ntid3 = {2} before {1}\ntid4 = Wood\n";
    stage.engine.files.addSearchPath(folder, true);
  }
  EngineStage stage;
  // Declared after stage because members are initialised in order and this one asks stage for its
  // folder.
  std::filesystem::path folder = stage.folder() / "test";
};

}  // namespace

TEST(formatText, putsValuesIntoTheirPlaces) {
  SomeTexts texts;
  EXPECT_EQ(formatText("tid1"_text, "Ann", 3), "Ann has 3");
  EXPECT_EQ(formatText("$2$1 $3 $ $(1", "$2", 1.5), "1.5$2 $3 $ $(1");  // values are not looked at again
  EXPECT_EQ(formatPercent("tid2"_text, "%s", 5), "%s hit 5%");
  // A %s without a value becomes "none", while a mark of an unknown kind stays.
  EXPECT_EQ(formatPercent("%s %s %x", 1), "1 none %x");
  EXPECT_EQ(fillBraces("{1}{2}{x}", {"a"}), "a{2}{x}");
  EXPECT_EQ(me::fillMarks("# and # and #", "#", {3, 5}), "3 and 5 and #");
}

TEST(formatText, resolvesIdsWithValues) {
  SomeTexts texts;
  // The part before the first @ is the id. A value that is itself an id, such as tid4, is resolved
  // too.
  EXPECT_EQ(formatTidText("tid1@Bo@tid4"), "Bo has Wood");
  EXPECT_EQ(formatTidText("no id@1"), "no id@1");
  EXPECT_EQ(formatTidPercentS("tid2@Bo"), "Bo hit none%");
  EXPECT_EQ(formatTidPercentS("tid1@Bo@7"), "Bo has 7");
  EXPECT_EQ(formatTidPercentS("tid3@a@b"), "b before a");
  EXPECT_EQ(formatTidListPercentS(Value::list({"tid2", "tid4", 7})), "Wood hit 7%");
  // A ~ ends an id and is dropped, so a letter can follow directly: "tid4~s" becomes "Woods".
  EXPECT_EQ(resolveTidText("<tid3@a@tid4~, tid4~s>"), "<Wood before a, Woods>");
  EXPECT_EQ(resolveTidList(Value::list({"tid4", 5, "tidy"})), Value::list({"Wood", 5, "tidy"}));
  EXPECT_EQ(resolveTextByMode("tid4", 0), "tid4");
}

// The width is not a count of characters: 3 keeps two Chinese ones. A character of several bytes
// is not split, and the dots appear only if something was cut off.
TEST(formatText, cutsBetweenWholeCharacters) {
  for (auto [text, width, head, cut] : {std::tuple{"abcdef", 4, "abcd", "abcd..."},
                                        {"abcd", 4, "abcd", "abcd"},
                                        {"abc", 4, "abc", "abc"},
                                        {"中文字", 3, "中文", "中文..."},
                                        {"é😀x", 2, "é", "é..."}}) {
    EXPECT_EQ(splitAtWidth(text, width).head, head);
    EXPECT_EQ(cutTextWidth(text, width), cut);
  }
}
