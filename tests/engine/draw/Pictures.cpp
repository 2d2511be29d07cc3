/*
 * Looks up pictures by name in a temporary folder and checks their sizes, their pixels, and what
 * stands in when a file is absent or broken. Each test writes its own files; names already asked
 * for are remembered, so a file added later counts after refresh(). Problems reported on the way
 * are collected, and tests compare them as closely as the pictures.
 */
#include "engine/draw/Pictures.h"

#include <SDL2/SDL_image.h>
#include <gtest/gtest.h>

#include <fstream>

#include "engine/core/report.h"
#include "engine/files/Files.h"
#include "engine/ui/Texts.h"
#include "folders.h"
#include "tests/TempFolder.h"

class PicturesTest : public testing::Test {
 protected:
  PicturesTest() {
    std::filesystem::create_directories(folder / "images");
    files.addSearchPath(folder);
    files.addSearchPath(RESOURCE_DIR);
    onProblem([this](const std::string& problem) { problems.push_back(problem); });
  }
  // The handler is shared by the whole program and holds `this`, so it has to go before the
  // fixture does.
  ~PicturesTest() override { onProblem({}); }

  void write(const std::string& name, const std::string& content) { std::ofstream(folder / name) << content; }
  void save(const std::string& name, int width, int height) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
    // Opaque red: in this format red is the lowest byte on little-endian machines.
    SDL_FillRect(surface, nullptr, 0xFF0000FF);
    const std::string path = (folder / name).string();
    EXPECT_EQ(
        name.ends_with(".jpg") ? IMG_SaveJPG(surface, path.c_str(), 90) : IMG_SavePNG(surface, path.c_str()),
        0);
    SDL_FreeSurface(surface);
  }

  const TempFolder temporary;
  const std::filesystem::path& folder = temporary.path;
  Files files{folder / "writable"};
  Texts texts{files};
  Pictures pictures{files, texts};
  std::vector<std::string> problems;
};

TEST_F(PicturesTest, knowSizesFromTheFileHeaders) {
  save("a.png", 31, 17);
  save("images/b.jpg", 40, 23);
  // stroke-width stands before width to see that it is not taken for it; the unit in '8px' is
  // dropped.
  write("images/c.svg",
        "<?xml version='1.0'?>\n<svg xmlns='http://www.w3.org/2000/svg' stroke-width='3' width='12.5' "
        "height='8px'/>");
  write("d.svg", "<svg viewBox=\"0 0 64 32\"></svg>");
  // The scale in the file name divides the size: asked for as e.png, 30 x 15 pixels are 20 x 10
  // points.
  save("e@1.5x.png", 30, 15);
  const std::pair<const char*, Size> cases[] = {{"a.png", {31, 17}},  {"e.png", {20, 10}},
                                                {"b.jpg", {40, 23}},  {"sheet/b.jpg", {40, 23}},
                                                {"c.svg", {12.5, 8}}, {"d.svg", {64, 32}}};
  for (auto& [name, size] : cases) {
    EXPECT_TRUE(pictures.has(name)) << name;
    EXPECT_EQ(pictures.get(name)->size, size) << name;
  }
  const Pixels half = pictures.draw(*pictures.get("a.png"), 15, 8),
               large = pictures.draw(*pictures.get("d.svg"), 128, 64);
  EXPECT_EQ(half.width, 15);
  // Near the middle of 15 x 8, where scaling down must have kept the colour.
  EXPECT_EQ(half.at(7, 4), 0xFF0000FFu);
  EXPECT_EQ(large.width, 128);
  EXPECT_TRUE(problems.empty());
}

TEST_F(PicturesTest, preferFilesToDrawings) {
  // Known before the test has written any file of that name.
  const Size drawn = pictures.get("item_10001.png")->size;
  EXPECT_TRUE(pictures.has("item_10001.png"));
  save("item_10001.png", 7, 9);
  // The size first found stays until refresh() makes it look again.
  EXPECT_EQ(pictures.get("item_10001.png")->size, drawn);
  pictures.refresh();
  EXPECT_EQ(pictures.get("item_10001.png")->size, (Size{7, 9}));
}

TEST_F(PicturesTest, standInForUnknownNames) {
  EXPECT_EQ(pictures.get(""), nullptr);
  EXPECT_FALSE(pictures.has("nobody knows.png"));
  // An unknown name still gives something to draw, and no problem is reported; has() is the way to
  // tell the difference. An empty name gives null.
  const PicturePtr standIn = pictures.get("nobody knows.png");
  ASSERT_TRUE(standIn);
  EXPECT_GT(standIn->size.width, 0);
  EXPECT_FALSE(pictures.draw(*standIn, 50, 50).empty());
  EXPECT_TRUE(problems.empty());

  save("nobody knows.png", 5, 5);
  pictures.refresh();
  EXPECT_TRUE(pictures.has("nobody knows.png"));
}

TEST_F(PicturesTest, standInForAMissingFileThatOthersAreLike) {
  const PicturePtr standIn = pictures.get("event_of_a_new_kind.png");  // all of these are like event_market
  ASSERT_TRUE(standIn);
  EXPECT_GT(standIn->size.width, 0);
  ASSERT_EQ(problems.size(), 1u);
  // The report names the file that is missing, not the name that was asked for.
  EXPECT_NE(problems[0].find("event_market.png"), std::string::npos);
}

TEST_F(PicturesTest, reportBrokenFilesAndGoOn) {
  write("text.png", "hello");
  ASSERT_TRUE(pictures.get("text.png"));
  ASSERT_EQ(problems.size(), 1u);
  EXPECT_NE(problems[0].find("text.png"), std::string::npos);

  save("cut.png", 60, 60);
  // A PNG starts with 8 bytes of signature and 25 of header, so 50 bytes still tell the size, but
  // the pixels are cut off.
  std::filesystem::resize_file(folder / "cut.png", 50);
  const PicturePtr cut = pictures.get("cut.png");
  // Drawn twice and reported once: the count below goes from 1 to 2. The result keeps the size
  // asked for.
  for (int i = 0; i < 2; i++) EXPECT_EQ(pictures.draw(*cut, 60, 60).width, 60);
  ASSERT_EQ(problems.size(), 2u);
  EXPECT_NE(problems[1].find("cut.png"), std::string::npos);

  save("gone.png", 60, 60);
  const PicturePtr gone = pictures.get("gone.png");
  // The size is known by now, but the file is gone when the pixels are needed.
  std::filesystem::remove(folder / "gone.png");
  EXPECT_EQ(pictures.draw(*gone, 60, 60).width, 60);
}
