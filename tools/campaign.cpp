// Paints the regions of the line battles: "campaign FOLDER" writes a picture for each stage, whose middle is
// where its flag stands, and one of the shallow water around them all.
#include "regions.h"
#include "town.h"

namespace {

constexpr float pixels = 1.5f;  // for each point; the names of the files say so

// The four colours are mixed by landAt. A tree stands only where the woods' noise is at most
// wooded, so a larger number gives more trees.
struct Look {
  unsigned low, high, hills, trees;
  float wooded;  // how much of it
};
constexpr std::array<Look, regions::count> looks{{{0x8fb95a, 0x7aa84e, 0x6c9a58, 0x4c7f3c, .55f},
                                                  {0xc2c06c, 0xa9b35c, 0xb09a64, 0x7c9146, .35f},
                                                  {0xa4c266, 0x93b458, 0xa0a06c, 0x5f8f42, .45f},
                                                  {0xe6edf0, 0xd3dfe6, 0xb4c3cf, 0x5d8270, .4f},
                                                  {0xb7c873, 0xa2ba62, 0xa3a77a, 0xd99aa8, .4f},
                                                  {0xe8d39c, 0xdcc083, 0xcaa56a, 0xa0a458, .18f}}};

/// The land as it would be without borders.
Vec landAt(const Look& look, float x, float y, int salt) {
  // The weights add up to 1, so the height stays within the range of noise. Dividing v by less
  // than u makes the hills wider than they are tall.
  const auto height = [&](float u, float v) {
    return .65f * noise(u / 44, v / 30, salt) + .35f * noise(u / 15, v / 11, salt + 1);
  };
  // Compares with a point to the lower right: a positive slope faces the upper left and is
  // lightened below, a negative one is darkened.
  const float high = height(x, y), slope = height(x + 2, y + 2) - high;
  Vec colour = mix(rgb(look.low), rgb(look.high), noise(x / 60, y / 60, salt + 2));
  colour = mix(colour, rgb(look.hills), step(.58f, .75f, high));
  colour = colour * (1 + 2.6f * slope * step(.4f, .7f, high) + .05f * (noise(x / 2, y / 2, salt + 3) - .5f));
  // Woods: round tops, lit from the upper left.
  constexpr float apart = 7;
  // floor, not a plain cast, keeps the cells equally wide on both sides of zero.
  const int column = int(std::floor(x / apart)), row = int(std::floor(y / apart));
  // The lower row goes first because its trees stand in front: the first crown that covers the
  // point returns and hides those behind it.
  for (int j = row + 1; j >= row; j--)
    for (int i = column - 1; i <= column + 1; i++) {
      const float u = (float(i) + .2f + .6f * chance(i, j, salt + 4)) * apart,
                  v = (float(j) + .6f * chance(i, j, salt + 5)) * apart;
      // Asked at the tree's middle, not at the point, so that a crown is drawn whole or not at
      // all.
      if (noise(u / 38, v / 38, salt + 6) > look.wooded || chance(i, j, salt + 7) < .2f) continue;
      const float dx = (x - u) / 3.4f, dy = (y - v) / 3.4f, d = std::hypot(dx, dy);
      // At dx = dy = -.3 the factor is 1.13, at +.3 it is .77. The last term darkens the rim.
      if (d < 1) return rgb(look.trees) * (.95f - .3f * (dx + dy) - .25f * step(.6f, 1, d));
    }
  return colour;
}

Drawn stagePicture(int number, int stage) {
  const regions::Region region(number);
  const auto [left, top] = region.place(stage);
  constexpr int reach = 130, side = int(2 * reach * pixels);  // points from its middle to each side
  // Takes the middle of a pixel: of the 390, the first is at -129.67 and the last at 129.67, so
  // the flag is exactly in the centre.
  const auto pointAt = [](int pixel) { return (float(pixel) + .5f) / pixels - reach; };
  // Worked out once for each pixel, since the border test below looks at up to twelve neighbours.
  std::vector<uint8_t> own(size_t(side) * side);
  for (int row = 0; row < side; row++)
    for (int column = 0; column < side; column++)
      own[size_t(row) * side + size_t(column)] =
          region.stageAt(left + pointAt(column), top + pointAt(row)) == stage;
  // Beyond the picture nothing is its own, so land cut off by the picture's side gets a dark
  // border there as well.
  const auto isOwn = [&](int column, int row) {
    return column >= 0 && row >= 0 && column < side && row < side && own[size_t(row) * side + size_t(column)];
  };
  Drawn drawn{.width = side, .height = side};
  for (int row = 0; row < side; row++)
    for (int column = 0; column < side; column++) {
      if (!isOwn(column, row)) {
        drawn.pixels.push_back({0, 0, 0, 0});
        continue;
      }
      // The nearer to its border, the darker.
      float edge = 0;
      // Looks 2, 4 and 7 pixels away in four directions and keeps the darkest result. Three pixels
      // from a straight border only 4 and 7 reach across, which gives .4.
      for (const auto& [away, dark] : {std::pair{2, .85f}, {4, .4f}, {7, .15f}})
        for (const auto& [x, y] : {std::pair{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
          if (!isOwn(column + x * away, row + y * away)) edge = std::max(edge, dark);
      // Place and salt are those of the whole region, not of the stage, so hills and woods
      // continue from one stage's picture into the next.
      const Vec colour =
          mix(landAt(looks[size_t(number - 1)], left + pointAt(column), top + pointAt(row), number * 50),
              rgb(0x4a3a26), edge);
      drawn.pixels.push_back({byte(colour.x), byte(colour.y), byte(colour.z), 255});
    }
  return drawn;
}

/// Shallow water around the coasts, and the shade of the land on it.
Drawn shore(int number) {
  const regions::Region region(number);
  // One pixel is two points here. Half the size plus one margin in pixels therefore covers the
  // region with a margin on both sides.
  constexpr int width = regions::width / 2 + regions::margin, height = regions::height / 2 + regions::margin,
                reach = 13;
  std::vector<float> land(size_t(width) * height);
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++)
      land[size_t(y) * width + size_t(x)] =
          region.stageAt(2 * float(x) - regions::margin, 2 * float(y) - regions::margin) >= 0;
  Drawn drawn{.width = width, .height = height};
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++) {
      // Starting at reach means that water with no land nearby gets near = 0 and is fully
      // transparent.
      float nearest = reach;
      for (int j = std::max(0, y - reach); j < std::min(height, y + reach); j++)
        for (int i = std::max(0, x - reach); i < std::min(width, x + reach); i++)
          if (land[size_t(j) * width + size_t(i)] > 0)
            nearest = std::min(nearest, std::hypot(float(i - x), float(j - y)));
      // The sine makes light rings about 4.8 pixels apart, which fade with the distance from land.
      const float near = 1 - nearest / reach, wave = .5f + .5f * std::sin(nearest * 1.3f);
      const Vec colour = mix(rgb(0xa9dcd8), rgb(0xf2fbf4), near * wave);
      drawn.pixels.push_back({byte(colour.x), byte(colour.y), byte(colour.z), byte(.75f * near)});
    }
  return drawn;
}

}  // namespace

int main(int, char** arguments) {
  std::vector<Job> jobs;
  for (int region = 1; region <= regions::count; region++) {
    const std::string name = std::to_string(region);
    // The jobs outlive this turn of the loop, so they capture their numbers by value.
    jobs.push_back({"stage_shore_" + name + ".png", [region] { return shore(region); }});
    for (int stage = 0; stage < regions::stages; stage++)
      jobs.push_back({"stage_" + name + "_" + std::to_string(stage + 1) + "@1.5x.png",
                      [region, stage] { return stagePicture(region, stage); }});
  }
  return saveAll(arguments[1], jobs);
}
