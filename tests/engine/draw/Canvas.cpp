/*
 * Draws small scenes into an offscreen window and compares single pixels, or the counts of quads
 * and calls, with values worked out by hand. A test writes its SVG pictures into a temporary
 * folder, draws between begin() and end(), and then asks at() for colours; end() takes the shot
 * that at() reads, so it has to come first. Points count from the lower left corner.
 */
#include "engine/draw/Canvas.h"

#include <gtest/gtest.h>

#include <fstream>

#include "engine/draw/Window.h"
#include "engine/files/Files.h"
#include "engine/ui/Texts.h"
#include "folders.h"
#include "tests/TempFolder.h"

/// Draws into a window of 200 x 100 points, without showing it.
class CanvasTest : public testing::Test {
 protected:
  CanvasTest() {
    files.addSearchPath(RESOURCE_DIR);
    files.addSearchPath(folder);
  }

  PicturePtr svg(const std::string& name, const std::string& shapes) {
    // The stream is a temporary, so the file is written and closed by the end of this statement,
    // before the picture is looked up.
    std::ofstream(folder / name) << "<svg xmlns='http://www.w3.org/2000/svg' width='40' height='40'>"
                                 << shapes << "</svg>";
    return pictures.get(name);
  }
  void begin() { canvas.begin({200, 100}, window.width(), window.height()); }
  void end() {
    canvas.end();
    shot = canvas.shot();
  }
  /// The colour at a point, as "RRGGBB".
  std::string at(double x, double y) const {
    // y counts upwards but the rows of the shot downwards: with 100 rows, y = 20 is row 79. Red
    // sits in the lowest byte.
    const uint32_t pixel = shot.at(int(x), shot.height - 1 - int(y));
    char text[7];
    std::snprintf(text, sizeof text, "%02X%02X%02X", pixel & 255, pixel >> 8 & 255, pixel >> 16 & 255);
    return text;
  }

  const TempFolder temporary;
  const std::filesystem::path& folder = temporary.path;
  // The members build on one another in this order: the folder before the files, and the window
  // with its GL context before the canvas.
  Window window{{.title = "test", .view = {200, 100}, .offscreen = true}};
  Files files{folder / "writable"};
  Fonts fonts;
  Texts texts{files};
  Pictures pictures{files, texts};
  Canvas canvas{pictures, fonts, true};
  Pixels shot;
};

TEST_F(CanvasTest, effects) {
  const auto red = svg("red.svg", "<rect width='40' height='40' fill='#f00'/>");
  const auto dot = svg("dot.svg", "<rect x='10' y='10' width='20' height='20' fill='#fff'/>");
  begin();
  canvas.fill({0, 0, 200, 100}, {0, 0, 100, 255});
  // Sets effect and colour anew for each picture, so none carries over from the one before; hue
  // and transform stay until they are changed. The colour left out is opaque white.
  auto draw = [&](const PicturePtr& picture, double x, Effect effect, Color color = {}) {
    canvas.state.effect = effect;
    canvas.state.color = color;
    canvas.picture(*picture, {x, 0, 40, 40});
  };
  draw(red, 0, Effect::none, {255, 255, 255, 128});
  draw(red, 40, Effect::grey);
  draw(red, 80, Effect::grey, {255, 255, 255, 128});
  draw(red, 120, Effect::add);
  canvas.state.hue = float(M_PI);
  draw(red, 160, Effect::hue);
  canvas.state.transform = Affine::translation({0, 50});
  canvas.seconds = M_PI / 4;  // the outline is at its widest
  draw(dot, 0, Effect::outline);
  draw(dot, 40, Effect::none);
  end();
  // Red 255 * 128 / 255 = 128 = 0x80, and 100 * 127 / 255 = 50 = 0x32 of the blue is left.
  EXPECT_EQ(at(20, 20), "800032");  // half of it over the blue
  // Red counts 0.299 towards grey: 76 = 0x4C.
  EXPECT_EQ(at(60, 20), "4C4C4C");
  EXPECT_EQ(at(100, 20), "262658");  // grey fades too
  EXPECT_EQ(at(140, 20), "FF0064");
  // Half a turn mirrors each channel around the grey of 76.2: 152 - 255 is cut to 0, and 152 - 0
  // is 0x98.
  EXPECT_EQ(at(180, 20), "009898");  // the opposite hue, as far as the screen can show it
  EXPECT_EQ(at(9, 70), "D70064");    // glows beside the shape
  EXPECT_EQ(at(20, 70), "FFFFFF");
  // One point beside the same shape drawn without the effect: bare background.
  EXPECT_EQ(at(49, 70), "000064");
}

TEST_F(CanvasTest, greyTextKeepsItsOutlineDark) {
  begin();
  canvas.state.effect = Effect::grey;
  canvas.state.color = {255, 255, 0, 255};
  canvas.fill({0, 0, 50, 50}, {255, 0, 0, 255});
  // A full block, so that the points tested lie on solid colour and not in a gap of a letter.
  canvas.text(fonts.layout("\u2588", {.size = 40, .outline = 4, .outlineColor = {0, 0, 90, 255}}), {100, 20});
  end();
  EXPECT_EQ(at(20, 20), "4C4C4C");
  // Yellow gives (0.299 + 0.587) * 255 = 226 = 0xE2. The outline is greyed by itself, 0.114 * 90 =
  // 10 = 0x0A, rather than taking the grey of the text.
  EXPECT_EQ(at(120, 40), "E2E2E2");
  EXPECT_EQ(at(98, 40), "0A0A0A");
}

TEST_F(CanvasTest, clips) {
  const Color white;
  begin();
  canvas.state.transform = Affine::translation({10, 10});
  canvas.pushClip({0, 0, 50, 50});
  // Told in screen coordinates, with the translation already applied.
  EXPECT_EQ(canvas.clip(), Rect(10, 10, 50, 50));
  // Cuts the clip around it instead of replacing it: 10 to 60 and 50 to 100 leave 50 to 60 both
  // ways.
  canvas.pushClip({40, 40, 50, 50});
  canvas.fill({-10, -10, 200, 100}, white);  // cut on all sides
  canvas.popClip();
  canvas.pushClip({60, 0, 10, 10});  // nothing is left of it
  canvas.fill({-10, -10, 200, 100}, white);
  canvas.popClip();
  canvas.popClip();
  canvas.fill({100, 0, 10, 10}, white);
  canvas.fill({300, 0, 10, 10}, white);  // beside the screen
  end();
  for (auto [x, y, color] : {std::tuple{49, 55, "000000"},
                             {51, 51, "FFFFFF"},
                             {59, 59, "FFFFFF"},
                             {61, 55, "000000"},
                             {55, 49, "000000"},
                             {72, 12, "000000"},
                             {115, 15, "FFFFFF"}})
    EXPECT_EQ(at(x, y), color) << x << ", " << y;
  // The fill through the empty clip and the one beside the screen do not count.
  EXPECT_EQ(canvas.count().quads, 2);
}

TEST_F(CanvasTest, framesKeepTheirWidth) {
  // A copy, so that the slice does not change the picture that others share.
  Picture frame = *svg("frame.svg",
                       "<rect width='40' height='40' fill='#0f0'/>"
                       "<rect x='10' y='5' width='20' height='30' fill='#00f'/>");
  frame.slice = {10, 5, 10, 5};
  begin();
  // The sides stay 10 wide and the upper and lower edges 5 high. Merely stretched, a side would be
  // 10 * 150 / 40 = 37.5 wide and (11, 40) green.
  canvas.picture(frame, {0, 0, 150, 80});
  canvas.picture(frame, {160, 0, 10, 80});  // too narrow for both sides
  end();
  for (auto [x, y, color] : {std::tuple{9, 40, "00FF00"},
                             {11, 40, "0000FF"},
                             {138, 6, "0000FF"},
                             {141, 6, "00FF00"},
                             {75, 3, "00FF00"},
                             {75, 73, "0000FF"},
                             {75, 76, "00FF00"},
                             {165, 40, "00FF00"}})
    EXPECT_EQ(at(x, y), color) << x << ", " << y;
}

TEST_F(CanvasTest, showsPartsAndTurnsClockwiseTransforms) {
  const auto picture = svg("halves.svg",
                           "<rect width='40' height='20' fill='#f00'/>"
                           "<rect y='20' width='20' height='20' fill='#0f0'/>");
  begin();
  // The part is given in fractions of the picture, counted from its lower left corner as well.
  canvas.picturePart(*picture, {0, 0, 0.5, 0.5}, {0, 0, 80, 80});
  // (x, y) goes to (100 + y, 50 - x): the red half, y from 20 to 40, lands at x from 120 to 140.
  canvas.state.transform = {0, -1, 1, 0, 100, 50};  // a quarter turn to the right around (100, 50)
  canvas.picture(*picture, {0, 0, 40, 40});
  end();
  EXPECT_EQ(at(40, 40), "00FF00");   // the lower left quarter alone
  EXPECT_EQ(at(130, 30), "FF0000");  // what was on top points right
  EXPECT_EQ(at(110, 40), "00FF00");
}

TEST_F(CanvasTest, whatIsEmptyKeepsItsRoom) {
  const auto picture = svg("mark.svg", "<rect x='20' y='4' width='10' height='8' fill='#f00'/>");
  begin();
  // Twice the size: the mark covers x from 40 to 60 and, turned to count from below, y from 56 to
  // 72. The transparent rest still takes up room.
  canvas.picture(*picture, {0, 0, 80, 80});
  // The upper right quarter at four times the size: the mark reaches from 100 to 140 and from 32
  // to 64.
  canvas.picturePart(*picture, {0.5, 0.5, 0.5, 0.5}, {100, 0, 80, 80});
  end();
  for (auto [x, y, color] : {std::tuple{42, 58, "FF0000"},
                             {58, 70, "FF0000"},
                             {37, 64, "000000"},
                             {50, 75, "000000"},
                             {103, 36, "FF0000"},
                             {136, 60, "FF0000"},
                             {144, 48, "000000"},
                             {120, 27, "000000"}})
    EXPECT_EQ(at(x, y), color) << x << ", " << y;
}

TEST_F(CanvasTest, edgesHaveNoDarkFringes) {
  const auto disc = svg("disc.svg", "<circle cx='20' cy='20' r='15' fill='#fff'/>");
  begin();
  canvas.fill({0, 0, 200, 100}, Color());
  // Broken positions and the slanted transform below make edge pixels that are partly covered.
  // White on white must stay white; black mixed in from the transparent surroundings would show.
  canvas.picture(*disc, {3.3, 1.7, 90, 90});
  canvas.state.transform = {0.9, 0.3, -0.3, 0.9, 120, 20};
  canvas.picture(*disc, {0, 0, 50, 50});
  end();
  for (uint32_t pixel : shot.data) ASSERT_GE(pixel & 255, 253u);
}

TEST_F(CanvasTest, aFullScreenIsAHandfulOfCalls) {
  const auto icon = svg("icon.svg", "<rect width='40' height='40' fill='#f00'/>");
  const TextLayout text = fonts.layout("Lv 12", {.size = 5, .outline = 1});
  begin();
  canvas.pushClip({0, 5, 200, 90});
  for (int row = 0; row < 10; row++)
    for (int column = 0; column < 5; column++) {
      canvas.fill({column * 40.0, row * 10.0, 38, 8}, {60, 60, 60, 255});
      // Changes from column to column, and shapes, pictures and text alternate, yet all 50 cells
      // have to go out in a few calls.
      canvas.state.effect = column % 2 ? Effect::grey : Effect::none;
      canvas.picture(*icon, {column * 40.0, row * 10.0, 8, 8});
      canvas.state.effect = Effect::none;
      canvas.text(text, {column * 40.0 + 14, row * 10.0});
    }
  canvas.popClip();
  end();
  EXPECT_GT(canvas.count().quads, 450);
  EXPECT_LE(canvas.count().calls, 8);
}

TEST_F(CanvasTest, barsFillAWindowOfAnotherShape) {
  // A square view in a window twice as wide: it keeps its scale and is centred, from x = 50 to
  // 150, and even a fill stays out of the bars.
  canvas.begin({100, 100}, 200, 100);
  canvas.fill({0, 0, 100, 100}, Color());
  end();
  EXPECT_EQ(at(49, 50), "000000");
  EXPECT_EQ(at(51, 50), "FFFFFF");
  EXPECT_EQ(at(149, 50), "FFFFFF");
  EXPECT_EQ(at(151, 50), "000000");
}

TEST_F(CanvasTest, onlyCountsWithoutAScreen) {
  Canvas blind(pictures, fonts, false);
  blind.begin({200, 100}, 200, 100);
  blind.picture(*svg("icon.svg", ""), {0, 0, 40, 40});
  blind.text(fonts.layout("ab", {}), {});
  blind.end();
  // One for the picture, though nothing is drawn in it, and one for each of the two letters.
  EXPECT_EQ(blind.count().quads, 3);
  EXPECT_EQ(blind.count().calls, 0);
  EXPECT_TRUE(blind.shot().empty());
}
