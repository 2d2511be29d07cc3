/*
 * Collects what is drawn during a frame as textured quads and sends them to OpenGL in few calls.
 * Between begin and end the drawing methods bring corners to the view's points with the current
 * transform, fetch places from the atlas and hand quads to Inside::add, which sorts them into
 * batches of equal look and clip without changing what lies above what. Then end draws the
 * batches, and only after that lets the atlas release pages. The batches stay until the next
 * begin, so shot can draw the frame again. Without a screen, quads are merely counted.
 */
#include "engine/draw/Canvas.h"

#include <GLES2/gl2.h>
#include <SDL2/SDL_image.h>
#include <fmt/format.h>

#include <unordered_map>

#include "engine/core/report.h"
#include "engine/draw/Atlas.h"
#include "engine/files/Files.h"

namespace {

struct Vertex {
  float x, y, u, v;
  uint32_t color;  // multiplied by alpha
};
using Quad = std::array<Vertex, 4>;  // around its edge

struct Box {
  float left, bottom, right, top;

  explicit Box(const Rect& r)
      : left(float(r.x)), bottom(float(r.y)), right(float(r.right())), top(float(r.top())) {}
  explicit Box(const Quad& q)
      : left(std::min({q[0].x, q[1].x, q[2].x, q[3].x})),
        bottom(std::min({q[0].y, q[1].y, q[2].y, q[3].y})),
        right(std::max({q[0].x, q[1].x, q[2].x, q[3].x})),
        top(std::max({q[0].y, q[1].y, q[2].y, q[3].y})) {}
  bool overlaps(const Box& o) const {
    return left < o.right && o.left < right && bottom < o.top && o.bottom < top;
  }
  bool contains(const Box& o) const {
    return left <= o.left && o.right <= right && bottom <= o.bottom && o.top <= top;
  }
};

/// The cells of a coarse grid over the screen that something covers.
struct Cells {
  static constexpr int each = 64;  // way

  int firstRow, lastRow;
  uint64_t columns;

  // What lies outside the view counts for the cells at its border. In a view 1280 wide, a box from
  // 50 to 90 covers columns 2 to 4, since 50 * 64 / 1280 is 2.5 and 90 gives 4.5.
  Cells(const Box& box, Size view) {
    auto cell = [](float at, double size) {
      return int(std::clamp(at * float(each / size), 0.f, each - 1.f));
    };
    firstRow = cell(box.bottom, view.height), lastRow = cell(box.top, view.height);
    const int left = cell(box.left, view.width), right = cell(box.right, view.width);
    // One bit for each column: for 2 to 4, shifting right by 61 leaves three ones, and shifting
    // left by 2 makes 11100 in binary. As right is not below left, no shift reaches 64, which
    // would be undefined.
    columns = ~uint64_t() >> (each - 1 - (right - left)) << left;
  }
};

/// What can't change within one draw call.
struct Look {
  uint32_t page = 0;
  Effect effect = Effect::none;
  std::array<float, 4> values{};  // hue: the angle; outline: the picture's place on its page
  bool operator==(const Look&) const = default;
};

struct Batch {
  Look look{};
  std::optional<Rect> clip{};
  std::array<uint64_t, Cells::each> covered{};
  std::vector<Quad> quads{};

  void begin(const Look& newLook, const std::optional<Rect>& newClip) {
    look = newLook;
    clip = newClip;
    covered = {};
    quads.clear();
  }
  /// What needs no clip also fits into a clip that contains it.
  bool takes(const Look& other, const std::optional<Rect>& otherClip, const Box& bounds) const {
    // Once the clips differ, an absent otherClip means that clip has a value, so it can be read.
    return look == other && (clip == otherClip || (!otherClip && Box(*clip).contains(bounds)));
  }
  /// Exactly while that is cheap, else by the grid alone.
  bool covers(const Box& bounds, const Cells& cells) const {
    // Without a common cell nothing overlaps. Beyond 200 quads a common cell is enough: a needless
    // yes costs a further draw call but doesn't harm the order.
    uint64_t common = 0;
    for (int row = cells.firstRow; row <= cells.lastRow; row++) common |= covered[row] & cells.columns;
    if (!common || quads.size() > 200) return common;
    return std::any_of(quads.begin(), quads.end(),
                       [&](const Quad& quad) { return Box(quad).overlaps(bounds); });
  }
  void add(const Quad& quad, const Cells& cells) {
    quads.push_back(quad);
    for (int row = cells.firstRow; row <= cells.lastRow; row++) covered[row] |= cells.columns;
  }
};

struct Program {
  unsigned id = 0;
  int projection = -1, tint = -1, hueAdjust = -1, area = -1, time = -1;
};

// Their corners are numbered 0 to 65535.
constexpr int quadsPerCall = 16384;  // as many as 16-bit indices reach
constexpr int batchesLookedBack = 16;
// How long a scale must last before pictures or text are made for it.
constexpr int steadyFrames = 10;
constexpr size_t mostCaptions = 500;
constexpr Color shadowColor{0, 0, 0, 150};
constexpr double largestGlyph = 256;     // pixels
constexpr double largestPicture = 4000;  // pixels

// Red lands in the lowest byte, which is first in memory on little-endian machines, where the
// vertex attribute expects it. Adding 127 rounds to the nearest: 255 at an alpha of 128 gives
// 32767 / 255, which is 128.
uint32_t pack(Color c) {
  auto times = [&](uint8_t part) { return (uint32_t(part) * c.a + 127) / 255; };
  return times(c.r) | times(c.g) << 8 | times(c.b) << 16 | uint32_t(c.a) << 24;
}

Color greyed(Color c) {
  const auto grey = uint8_t(std::lround(0.299 * c.r + 0.587 * c.g + 0.114 * c.b));
  return {grey, grey, grey, c.a};
}

/// The rows and columns that are not empty, one more on each side, in fractions of the picture from its lower
/// left.
Rect inkOf(const Pixels& pixels) {
  const auto emptyRow = [&](int y) {
    const auto row = pixels.data.begin() + ptrdiff_t(y) * pixels.width;
    return std::all_of(row, row + pixels.width, [](uint32_t pixel) { return pixel == 0; });
  };
  // bottom and right are exclusive. left starts at the far end and right at the near one, so an
  // empty picture leaves them crossed and gives an empty Rect, for which picturePart draws
  // nothing.
  int top = 0, bottom = pixels.height, left = pixels.width, right = 0;
  while (top < bottom && emptyRow(top)) top++;
  while (bottom > top && emptyRow(bottom - 1)) bottom--;
  for (int y = top; y < bottom; y++) {
    const uint32_t* row = &pixels.data[size_t(y) * pixels.width];
    for (int x = 0; x < left; x++)
      if (row[x]) left = x;
    for (int x = pixels.width - 1; x >= right; x--)
      if (row[x]) right = x + 1;
  }
  if (left >= right) return {};
  // Linear filtering lets the outermost pixels fade into their neighbours; the extra pixel keeps
  // that soft edge.
  left = std::max(0, left - 1), right = std::min(pixels.width, right + 1);
  top = std::max(0, top - 1), bottom = std::min(pixels.height, bottom + 1);
  const double width = pixels.width, height = pixels.height;
  // Rows count from the top but the fractions from below, hence height - bottom. In a picture 100
  // wide with ink in columns 20 to 79, x is 0.19 and the width 0.62.
  return {left / width, (height - bottom) / height, (right - left) / width, (bottom - top) / height};
}

}  // namespace

struct Canvas::Inside {
  Canvas& canvas;
  Pictures& pictures;
  Fonts& fonts;
  const bool withScreen;

  Size view;
  int windowWidth = 0, windowHeight = 0;
  int left = 0, bottom = 0, width = 0, height = 0;  // the view's place in the window, in pixels
  double scale = 1;                                 // pixels per point
  // What is in the atlas was made for this scale; while it differs from the current one, pictures
  // and glyphs are stretched.
  double rasterScale = 0;                           // follows `scale` once a resized window rests
  int framesAtScale = 0;

  std::vector<Rect> clips;
  std::vector<Batch> batches;  // the first `used` belong to this frame; the others keep their memory
  size_t used = 0;
  Count count;

  std::optional<Atlas> atlas;
  // A small white patch. Plain colours are quads that show its middle, so they can share a call
  // with pictures on the same page.
  Atlas::Place white;
  std::array<Program, 5> programs;  // by effect
  unsigned vertexShader = 0, vertexBuffer = 0, indexBuffer = 0;

  /// A picture is kept at up to five sizes, each half of the next, so that it looks smooth at any scale.
  static constexpr int largestStep = 1, steps = 5;
  struct Kept : Atlas::Place {
    Rect ink{0, 0, 1, 1};  // outside of it there is nothing, and to draw that takes as long as anything else
  };
  std::vector<std::array<Kept, steps>> places;  // by the picture's id

  struct Glyph {
    Atlas::Place place;
    int left = 0, top = 0;  // from the pen
    bool empty = false, isEmoji = false;
  };
  // By the key that glyph builds. Entries don't move when the map grows, so pointers to them last
  // until begin or end erases some.
  std::unordered_map<uint64_t, Glyph> glyphs;
  struct TextScale {
    double scale;
    uint64_t lastFrame;
    int frames;
  };
  std::vector<TextScale> textScales;  // in use now
  uint64_t frame = 0;
  std::map<std::tuple<int, double, double>, TextLayout> captions;  // by the picture's id and the room
  std::vector<Vec2> points, sides;                                 // kept for their memory

  // ---- set-up

  unsigned compile(unsigned kind, const std::string& name) {
    const std::string path = "shaders/" + name + ".glsl";
    const auto source = pictures.files().read(path);
    if (!source) {
      reportProblem(fmt::format("The file \"{}\" is missing", path));
      return 0;
    }
    // The line directive sets the count back, so that the lines put in front don't shift the
    // numbers in error messages.
    const std::string text =
        "#ifdef GL_FRAGMENT_PRECISION_HIGH\nprecision highp float;\n#else\nprecision mediump float;\n"
        "#endif\n#line 1\n" +
        *source;
    const char* lines = text.c_str();
    const unsigned shader = glCreateShader(kind);
    glShaderSource(shader, 1, &lines, nullptr);
    glCompileShader(shader);
    int done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (!done) {
      char log[1000] = "";
      glGetShaderInfoLog(shader, sizeof log, nullptr, log);
      reportProblem(fmt::format("{}: {}", path, log));
    }
    return shader;
  }

  /// Made when first needed: the first frame should not wait for effects.
  const Program& programOf(Effect effect) {
    Program& program = programs[size_t(effect)];
    if (program.id) return program;
    // In the order of Effect. Adding needs no program here, because lookOf turns it into none.
    static constexpr const char* names[] = {"plain", "fs_gray", "fs_hue", "outline", "spread"};
    const unsigned shader = compile(GL_FRAGMENT_SHADER, names[size_t(effect)]);
    program.id = glCreateProgram();
    glAttachShader(program.id, vertexShader);
    glAttachShader(program.id, shader);
    // Bound before linking, so that flush can use the numbers 0 to 2 whichever program is active.
    glBindAttribLocation(program.id, 0, "position");
    glBindAttribLocation(program.id, 1, "texturePosition");
    glBindAttribLocation(program.id, 2, "vertexColor");
    glLinkProgram(program.id);
    glDeleteShader(shader);
    // A uniform that the program lacks gets -1, which the glUniform calls ignore.
    program.projection = glGetUniformLocation(program.id, "projection");
    program.tint = glGetUniformLocation(program.id, "tint");
    program.hueAdjust = glGetUniformLocation(program.id, "hueAdjust");
    program.area = glGetUniformLocation(program.id, "area");
    program.time = glGetUniformLocation(program.id, "time");
    return program;
  }

  void setUp() {
    atlas.emplace();
    vertexShader = compile(GL_VERTEX_SHADER, "vs");
    glGenBuffers(1, &vertexBuffer);
    glGenBuffers(1, &indexBuffer);
    std::vector<uint16_t> indices;
    for (int i = 0; i < quadsPerCall; i++)
      for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(uint16_t(4 * i + corner));
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(uint16_t)), indices.data(),
                 GL_STATIC_DRAW);
  }

  // Still needs the context, and so does the atlas, which deletes its textures afterwards, when
  // Inside is destroyed.
  void tearDown() {
    for (auto& program : programs) glDeleteProgram(program.id);
    glDeleteShader(vertexShader);
    glDeleteBuffers(1, &vertexBuffer);
    glDeleteBuffers(1, &indexBuffer);
  }

  // ---- collecting quads

  void add(const Look& look, const Quad& quad) {
    const Box bounds(quad), clip(clips.back());
    if (!bounds.overlaps(clip)) return;
    count.quads++;
    if (!withScreen) return;
    // A quad that the clip doesn't cut goes without one, so that it can join batches that have no
    // clip as well as those whose clip contains it.
    std::optional<Rect> cut;
    if (clips.size() > 1 && !clip.contains(bounds)) cut = clips.back();
    const Cells cells(bounds, view);
    // What doesn't cover anything drawn since may join an earlier call.
    for (size_t i = used, last = used > batchesLookedBack ? used - batchesLookedBack : 0; i-- > last;) {
      // Goes back from the newest batch. One may be passed over only if the quad overlaps nothing
      // in it, for the quad will then be drawn before that batch. Three pictures apart from each
      // other, with the looks A, B and A, thus need two calls; if the third overlaps the second,
      // they need three.
      if (batches[i].takes(look, cut, bounds)) return batches[i].add(quad, cells);
      if (batches[i].covers(bounds, cells)) break;
    }
    if (used == batches.size()) batches.emplace_back();
    batches[used].begin(look, cut);
    batches[used++].add(quad, cells);
  }

  /// `part` in fractions from the lower left.
  void addRect(const Look& look, const Atlas::Place& place, const Rect& part, const Rect& area,
               uint32_t color) {
    // Texture rows run downwards and points upwards, so v goes from bottom to top. One corner is
    // transformed and the two edges are added to it, which also gives the right shape for turned
    // and slanted areas.
    const Affine& t = canvas.state.transform;
    const float u0 = std::lerp(place.left, place.right, float(part.x));
    const float u1 = std::lerp(place.left, place.right, float(part.right()));
    const float v0 = std::lerp(place.bottom, place.top, float(part.y));
    const float v1 = std::lerp(place.bottom, place.top, float(part.top()));
    const Vec2 corner = t({area.x, area.y});
    const float x = float(corner.x), y = float(corner.y);
    const float ax = float(t.a * area.width), ay = float(t.b * area.width);
    const float bx = float(t.c * area.height), by = float(t.d * area.height);
    add(look, {{{x, y, u0, v0, color},
                {x + ax, y + ay, u1, v0, color},
                {x + ax + bx, y + ay + by, u1, v1, color},
                {x + bx, y + by, u0, v1, color}}});
  }

  bool visible(const Rect& area) const { return canvas.state.transform.bounds(area).overlaps(clips.back()); }

  // ---- pictures

  /// The picture's place at a size that suits `stretch` pixels for each of its points.
  Kept placeOf(const Picture& picture, double stretch) {
    if (!withScreen) return {};
    int step = largestStep;
    // Windows that open and buttons that are tapped are a little larger for a moment: not worth a finer one.
    constexpr double bounce = 0.92;
    // Each turn takes the next smaller size and doubles the stretch, until that passes 1. A
    // stretch of 1 becomes 0.92 and ends at step 0, which is rasterScale itself; 0.5 becomes 0.46,
    // then 0.92, and ends at -1, half of it; 1.2 becomes 1.104 and stays at step 1. The smallest
    // step is -3, an eighth.
    for (stretch *= bounce; stretch <= 1 && step > largestStep - steps + 1; stretch *= 2) step--;
    if (size_t(picture.id) >= places.size()) places.resize(picture.id + 1);
    Kept& place = places[picture.id][largestStep - step];
    if (!atlas->keep(place)) {
      // The longer side is held to 4000 pixels: at 2 pixels per point a picture 3000 points wide
      // is made with 1.33 instead.
      const double size = std::min(std::ldexp(rasterScale, step),
                                   largestPicture / std::max(picture.size.width, picture.size.height));
      const Pixels pixels = pictures.draw(picture, std::max(1, int(std::lround(picture.size.width * size))),
                                          std::max(1, int(std::lround(picture.size.height * size))));
      place = {atlas->add(pixels), inkOf(pixels)};
    }
    return place;
  }

  Look lookOf(const Atlas::Place& place) const {
    const State& state = canvas.state;
    Look look{.page = place.page, .effect = state.effect};
    if (state.effect == Effect::add) look.effect = Effect::none;  // only the vertex colour differs
    if (state.effect == Effect::hue) look.values = {state.hue};
    if (state.effect == Effect::outline) look.values = {place.left, place.top, place.right, place.bottom};
    return look;
  }

  /// Multiplied colours without alpha are added to what lies below.
  uint32_t packed(Color color) const {
    // Blending adds the source to the target times one minus the source's alpha, so with an alpha
    // of 0 the target stays whole.
    const uint32_t all = pack(color);
    return canvas.state.effect == Effect::add ? all & 0xFFFFFF : all;
  }

  /// How much the transform enlarges.
  double enlargement() const {
    // The larger of the two directions counts, so that neither gets a picture that is too coarse.
    const Affine& t = canvas.state.transform;
    return std::max(std::hypot(t.a, t.b), std::hypot(t.c, t.d));
  }

  /// A stretched frame along one axis: where its two ends and its middle go, and which parts of the picture
  /// they show.
  struct Slice {
    double at, length, part, partLength;
  };
  std::array<Slice, 3> slice(double before, double after, double whole, double at, double length,
                             double origin, int pixels) const {
    // Insets of 20 and 20 in a length of 30 give 0.75: each end gets 15 and the middle nothing.
    const double thinner = std::min(1.0, length / std::max(1e-6, before + after));  // in too small an area
    double to[] = {at, at + before * thinner, at + length - after * thinner, at + length};
    // The origin is the transform's shift: added so that screen positions are rounded, and taken
    // off again because addRect applies it. Neighbouring slices share the rounded edge, so no gap
    // opens between them.
    if (enlargement() == 1)  // whole pixels keep thin lines crisp
      for (double& edge : to) edge = std::round((edge + origin) * scale) / scale - origin;
    const double from[] = {0, before / whole, 1 - after / whole, 1};
    // The first and last pixels of an enlarged middle must not mix with those of the frame.
    const double shown = (to[2] - to[1]) * enlargement() * scale;
    // The first sample lies half a screen pixel into the middle and has to be half a picture pixel
    // away from the frame. With 100 pixels, a middle of 0.2 and 200 pixels on the screen, 0.005 -
    // 0.0005 leaves 0.0045. With 20 on the screen, one for each of the picture's, nothing is left
    // to add.
    const double apart = std::max(0.0, 0.5 / pixels - 0.5 * (from[2] - from[1]) / std::max(1.0, shown));
    return {{{to[0], to[1] - to[0], 0, from[1]},
             {to[1], to[2] - to[1], from[1] + apart, from[2] - from[1] - 2 * apart},
             {to[2], to[3] - to[2], from[2], 1 - from[2]}}};
  }

  void addSliced(const Picture& picture, const Rect& area) {
    const Insets& frame = picture.slice;
    const Atlas::Place place = placeOf(picture, enlargement());
    const Look look = lookOf(place);
    const uint32_t color = packed(canvas.state.color);
    const Affine& t = canvas.state.transform;
    const auto columns =
        slice(frame.left, frame.right, picture.size.width, area.x, area.width, t.tx, place.width);
    const auto rows =
        slice(frame.bottom, frame.top, picture.size.height, area.y, area.height, t.ty, place.height);
    for (const Slice& row : rows)
      for (const Slice& column : columns)
        if (row.length > 0 && column.length > 0)
          addRect(look, place, {column.part, row.part, column.partLength, row.partLength},
                  {column.at, row.at, column.length, row.length}, color);
  }

  /// The caption, as large as the room allows. Names may be broken behind "_", "-" and ".".
  const TextLayout& captionOf(const Picture& picture, Size room) {
    // The room is measured before the transform, so a caption keeps its layout while its window
    // grows or pulses. New entries don't invalidate the reference that is returned; end clears the
    // map when the frame is drawn.
    auto [place, isNew] = captions.try_emplace({picture.id, room.width, room.height});
    if (!isNew) return place->second;
    std::string text, words;
    for (char c : picture.caption) {
      // text gets invisible places to break at, words a line end at each of them, so that the
      // width of words is that of the widest piece that can't be broken.
      text += c, words += c == ' ' ? '\n' : c;
      if (c == '_' || c == '-' || c == '.') text += "\u200B", words += '\n';
    }
    TextStyle style{.font = picture.captionSize > 30 ? "title" : "",  // words on ribbons
                    .size = picture.captionSize,
                    .bold = true,
                    .wrapWidth = room.width,
                    .align = HAlign::centre};
    if (style.size <= 0) {
      // Measured at size 1, so the room's width divided by it is the largest size at which the
      // piece fits. A width of 5 in a room of 100 by 30 gives 15, the smaller of 30 / 2 and 100 /
      // 5; then the size shrinks by 6 percent at a time while the lines are too high.
      const double widestWord = fonts.layout(words, {.size = 1, .bold = true}).size.width;
      style.size = std::min(room.height / 2, room.width / std::max(widestWord, 0.1));
      while (style.size > 1 && fonts.layout(text, style).size.height > room.height) style.size *= 0.94;
    }
    return place->second = fonts.layout(text, style);
  }

  // ---- plain colours

  uint32_t plainColor(Color color) const {
    return packed(canvas.state.effect == Effect::grey ? greyed(color) : color);
  }

  void addShape(const std::array<Vec2, 4>& corners, const std::array<uint32_t, 4>& colors) {
    // The middle of the patch, where filtering meets nothing but white.
    const float u = (white.left + white.right) / 2, v = (white.top + white.bottom) / 2;
    Quad quad;
    for (size_t i = 0; i < 4; i++) quad[i] = {float(corners[i].x), float(corners[i].y), u, v, colors[i]};
    add({.page = white.page}, quad);
  }

  /// Brings points to the screen; `sides` lead to the left of the way through them, one point wide.
  void trace(std::span<const Vec2> way, bool closed) {
    // Both vectors hold one way at a time: addBand reads what the latest call left.
    points.clear(), sides.clear();
    for (Vec2 point : way) points.push_back(canvas.state.transform(point));
    const size_t count = points.size();
    auto direction = [&](size_t from, size_t to) {
      const Vec2 step = points[to] - points[from];
      const double length = step.length();
      return length > 0 ? step * (1 / length) : Vec2{};
    };
    for (size_t i = 0; i < count; i++) {
      // An open way has no direction before its first point or after its last, and two equal
      // points give none either; the direction on the other side then stands in.
      Vec2 in = i > 0 || closed ? direction((i + count - 1) % count, i) : Vec2{};
      Vec2 out = i + 1 < count || closed ? direction(i, (i + 1) % count) : Vec2{};
      if (in == Vec2{}) in = out;
      if (out == Vec2{}) out = in;
      // Both normals added and divided by one plus the cosine of the turn give the mitre. Straight
      // on that is (0, 2) / 2, one long; from (1, 0) to (0, 1) it is (-1, 1) / 1, 1.41 long, so
      // the band keeps its width around the corner. From a turn of about 139 degrees the floor of
      // 0.25 holds it back.
      const double sharpness = std::max(0.25, 1 + in.x * out.x + in.y * out.y);  // no endless spikes
      sides.push_back(Vec2{-in.y - out.y, in.x + out.x} * (1 / sharpness));
    }
  }

  /// A band along the traced points, from one distance to another; between them the colour changes.
  void addBand(size_t from, size_t to, double inner, uint32_t innerColor, double outer, uint32_t outerColor) {
    // Positive distances lie to the left of the way. Bands that meet at a point use the same side
    // vector there and so share an edge.
    addShape({points[from] + sides[from] * inner, points[to] + sides[to] * inner,
              points[to] + sides[to] * outer, points[from] + sides[from] * outer},
             {innerColor, innerColor, outerColor, outerColor});
  }

  // ---- text

  const Glyph* glyph(int face, char32_t code, double size, double outline) {
    auto eighths = [](double pixels) { return uint64_t(std::lround(pixels * 8)); };
    // The code has 21 bits, enough for Unicode, the face 11, the size 16 and the outline the rest;
    // a larger face would run into the size. Sizes count in eighths: 20.3 pixels become 162, the
    // same as 20.25.
    const uint64_t key = code | uint64_t(face) << 21 | eighths(size) << 32 | eighths(outline) << 48;
    Glyph& glyph = glyphs[key];
    // Glyphs without pixels are remembered too, or the fonts would be asked for them again each
    // time.
    if (glyph.empty) return nullptr;
    if (!atlas->keep(glyph.place)) {
      const auto made = fonts.glyph(face, code, size, outline);
      glyph = {{}, made.left, made.top, made.pixels.empty(), made.isEmoji};
      if (glyph.empty) return nullptr;
      glyph.place = atlas->add(made.pixels);
    }
    return &glyph;
  }

  /// Text is made at the size at which it is drawn, so that it is crisp. While that size changes from frame
  /// to frame it comes from one of few sizes, so that opening and pulsing windows don't fill the atlas.
  double textScale(double enlarged) {
    if (std::abs(enlarged - 1) < 1e-4) return 1;
    auto found = std::find_if(textScales.begin(), textScales.end(),
                              [&](const auto& known) { return std::abs(known.scale - enlarged) < 1e-4; });
    // A new scale enters with a count of 0 and this frame as its latest, so it reaches 10 in its
    // eleventh frame in a row. One that skips a frame is dropped by begin and starts over.
    if (found == textScales.end()) found = textScales.insert(found, {enlarged, frame, 0});
    if (found->lastFrame != frame) found->frames++, found->lastFrame = frame;
    // The next power of two, or the one below if that is at most about 11 percent too small: 0.8
    // and 1.1 give 1, while 1.2 gives 2.
    return found->frames >= steadyFrames ? enlarged
                                         : std::exp2(std::ceil(std::log2(std::max(enlarged, 0.01)) - 0.15));
  }

  /// `emojiColor` is what emoji are multiplied by, since they have colours of their own.
  void addGlyphs(const TextLayout& text, Vec2 origin, double outline, uint32_t color, uint32_t emojiColor) {
    auto drawn = [](const TextLayout::Glyph& letter) { return letter.code != ' ' && letter.code != '\n'; };
    if (!withScreen) {
      count.quads += int(std::count_if(text.glyphs.begin(), text.glyphs.end(), drawn));
      return;
    }
    const Affine& t = canvas.state.transform;
    const double enlarged = enlargement();
    // Pixels per point; text of size 100 is held to 2.56, which makes 256 pixels.
    const double raster =
        std::min(textScale(enlarged) * rasterScale, largestGlyph / std::max(text.style.size, 1.0));
    // Asks for upright, unmirrored text whose glyphs were made at the scale of the screen. It
    // fails while a window is being resized, for rasterScale then lags behind.
    const bool exact =
        t.b == 0 && t.c == 0 && t.a > 0 && t.d > 0 && std::abs(raster - enlarged * scale) < 1e-3 * scale;
    const Vec2 pen = t(origin) * scale;
    for (const auto& letter : text.glyphs) {
      if (!drawn(letter)) continue;
      const Glyph* glyph = this->glyph(letter.face, letter.code, text.style.size * raster, outline * raster);
      if (!glyph) continue;
      const Atlas::Place& place = glyph->place;
      const Look look = glyph->isEmoji ? lookOf(place) : Look{.page = place.page};
      const uint32_t tone = glyph->isEmoji ? emojiColor : color;
      // Pen and letter are rounded apart: with the pen at 5.2 or at 5.7, a letter at 10.4 stays 10
      // pixels away from it. Rounding the sums would make that 11 and 10.
      if (exact) {
        // Whole pixels keep the letters crisp; all move together, so that a moving text doesn't tremble.
        const double x = std::round(pen.x) + std::round(letter.x * raster) + glyph->left;
        const double y = std::round(pen.y) + std::round(letter.y * raster) + glyph->top - place.height;
        const auto left = float(x / scale), bottom = float(y / scale);
        const auto right = float((x + place.width) / scale), top = float((y + place.height) / scale);
        add(look, {{{left, bottom, place.left, place.bottom, tone},
                    {right, bottom, place.right, place.bottom, tone},
                    {right, top, place.right, place.top, tone},
                    {left, top, place.left, place.top, tone}}});
      } else {
        const Rect area(origin.x + letter.x + glyph->left / raster,
                        origin.y + letter.y + (glyph->top - place.height) / raster, place.width / raster,
                        place.height / raster);
        addRect(look, place, {0, 0, 1, 1}, area, tone);
      }
    }
  }

  // ---- the frame

  void flush() {
    // Reads the batches without changing them, so it can run twice for one frame. The scissor goes
    // off first because glClear obeys it; the viewport doesn't limit glClear, so the bars beside
    // the view turn black as well.
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    glViewport(left, bottom, width, height);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glActiveTexture(GL_TEXTURE0);

    size_t total = 0;
    for (size_t i = 0; i < used; i++) total += batches[i].quads.size();
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
    // The buffer gets fresh memory for the whole frame and is filled in drawing order, so that the
    // loop below can walk through it with the same offsets.
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(total * sizeof(Quad)), nullptr, GL_STREAM_DRAW);
    size_t offset = 0;
    for (size_t i = 0; i < used; i++) {
      const auto bytes = GLsizeiptr(batches[i].quads.size() * sizeof(Quad));
      glBufferSubData(GL_ARRAY_BUFFER, GLintptr(offset), bytes, batches[i].quads.data());
      offset += size_t(bytes);
    }
    for (unsigned i = 0; i < 3; i++) glEnableVertexAttribArray(i);
    offset = 0;
    const Program* current = nullptr;
    for (size_t i = 0; i < used; i++) {
      const Look& look = batches[i].look;
      const Program& program = programOf(look.effect);
      // Sends what stays the same for the whole frame; hue and area belong to the look and follow
      // for each batch.
      if (&program != current) use(*(current = &program));
      glUniform1f(program.hueAdjust, look.values[0]);
      glUniform4fv(program.area, 1, look.values.data());
      glBindTexture(GL_TEXTURE_2D, atlas->texture(look.page));
      clipTo(batches[i].clip);
      // The indices start at 0 in each call, so the attribute pointers move on instead. 40000
      // quads take three calls, of 16384, 16384 and 7232.
      for (size_t done = 0, size = batches[i].quads.size(); done < size; done += quadsPerCall) {
        const size_t quads = std::min<size_t>(quadsPerCall, size - done);
        auto at = [&](size_t member) { return reinterpret_cast<const void*>(offset + member); };
        glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, x)));
        glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), at(offsetof(Vertex, u)));
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), at(offsetof(Vertex, color)));
        glDrawElements(GL_TRIANGLES, GLsizei(quads * 6), GL_UNSIGNED_SHORT, nullptr);
        offset += quads * sizeof(Quad);
        count.calls++;
      }
    }
  }

  void use(const Program& program) const {
    glUseProgram(program.id);
    // Column by column. It maps 0 to the view's width onto -1 to 1, and the height likewise, with
    // y upwards.
    const float projection[16] = {
        float(2 / view.width), 0, 0, 0, 0, float(2 / view.height), 0, 0, 0, 0, 1, 0, -1, -1, 0, 1};
    glUniformMatrix4fv(program.projection, 1, GL_FALSE, projection);
    const Color tint = canvas.tint;
    glUniform3f(program.tint, float(tint.r) / 255, float(tint.g) / 255, float(tint.b) / 255);
    // Staying below a full circle keeps the float precise after a long run, and a sine of it
    // doesn't jump when it starts over.
    glUniform1f(program.time, float(std::fmod(canvas.seconds, 2 * M_PI)));
  }

  void clipTo(const std::optional<Rect>& clip) const {
    if (!clip) return glDisable(GL_SCISSOR_TEST);
    // Both edges are rounded rather than the width, so that clips side by side share a border. At
    // a scale of 1.5, clips from 1 to 2 and from 2 to 3 become pixels 2 to 3 and 3 to 5.
    auto pixel = [this](double points) { return int(std::lround(points * scale)); };
    glEnable(GL_SCISSOR_TEST);
    glScissor(left + pixel(clip->x), bottom + pixel(clip->y), pixel(clip->right()) - pixel(clip->x),
              pixel(clip->top()) - pixel(clip->y));
  }
};

Canvas::Canvas(Pictures& pictures, Fonts& fonts, bool withScreen)
    : inside_(new Inside{.canvas = *this, .pictures = pictures, .fonts = fonts, .withScreen = withScreen}) {}

Canvas::~Canvas() {
  if (inside_->atlas) inside_->tearDown();
}

void Canvas::begin(Size view, int windowWidth, int windowHeight) {
  auto& in = *inside_;
  state = {};
  in.view = view;
  in.windowWidth = windowWidth, in.windowHeight = windowHeight;
  // The bottom of the stack must outlast each popClip, since add and visible read the last entry
  // without asking.
  in.clips.assign(1, Rect({}, view));
  in.used = 0;
  in.count = {};
  if (!in.withScreen) return;
  // Has to run before the frame number goes up, so that it compares with the frame that has just
  // ended.
  std::erase_if(in.textScales, [&](const auto& known) { return known.lastFrame != in.frame; });
  in.frame++;

  // The view is fitted whole and centred. 1280 by 720 in a window of 1920 by 1200 gets the smaller
  // of 1.5 and 1.67, so it fills 1920 by 1080 pixels, with bars of 60 above and below.
  const double scale = std::max(0.01, std::min(windowWidth / view.width, windowHeight / view.height));
  in.framesAtScale = scale == in.scale ? in.framesAtScale + 1 : 0;
  in.scale = scale;
  in.width = int(std::lround(view.width * scale)), in.height = int(std::lround(view.height * scale));
  in.left = (windowWidth - in.width) / 2, in.bottom = (windowHeight - in.height) / 2;
  if (!in.atlas) in.setUp();
  // The first frame takes its scale at once. A later change has to rest for ten more frames, or
  // dragging a window's edge would have pictures drawn anew in each of them. Their entries in
  // places need no clearing, as the editions no longer match.
  if (in.rasterScale == 0 || (in.rasterScale != scale && in.framesAtScale >= steadyFrames)) {
    in.rasterScale = scale;
    in.atlas->clear();
    in.glyphs.clear();
  }
  // Comes after the clearing, which takes the patch along, and before any drawing, which uses it
  // without checking.
  if (!in.atlas->keep(in.white)) {
    Pixels white(4, 4);
    std::fill(white.data.begin(), white.data.end(), 0xFFFFFFFF);
    in.white = in.atlas->add(white);
  }
}

void Canvas::end() {
  auto& in = *inside_;
  if (!in.withScreen) return;
  in.flush();
  if (in.captions.size() > mostCaptions) in.captions.clear();
  // Glyphs can lose their place only when a page was released; the empty ones never had any and
  // stay.
  if (in.atlas->endFrame())
    std::erase_if(in.glyphs, [&](const auto& entry) {
      return !entry.second.empty && !in.atlas->holds(entry.second.place);
    });
}

Pixels Canvas::shot() {
  auto& in = *inside_;
  if (!in.atlas) return {};
  const Count count = in.count;
  in.flush();  // again: once the frame was shown, its pixels are gone
  in.count = count;
  Pixels rows(in.windowWidth, in.windowHeight), picture = rows;
  glReadPixels(0, 0, rows.width, rows.height, GL_RGBA, GL_UNSIGNED_BYTE, rows.data.data());
  // OpenGL delivers the lowest row first, while Pixels start with the top one.
  for (int y = 0; y < rows.height; y++)
    std::copy_n(&rows.at(0, rows.height - 1 - y), rows.width, &picture.at(0, y));
  return picture;
}

bool Canvas::savePng(const std::string& path) {
  Pixels picture = shot();
  if (picture.empty()) return false;
  // The surface uses the memory of picture without copying it, so it has to be freed while picture
  // still exists.
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(
      picture.data.data(), picture.width, picture.height, 32, picture.width * 4, SDL_PIXELFORMAT_RGBA32);
  const bool saved = surface && IMG_SavePNG(surface, path.c_str()) == 0;
  SDL_FreeSurface(surface);
  return saved;
}

void Canvas::pushClip(const Rect& area) {
  // A turned area clips by the upright box around it. The cut with the enclosing clip keeps an
  // inner one from revealing more than the outer one.
  const Rect clip = state.transform.bounds(area).intersection(inside_->clips.back());
  const bool empty = clip.width <= 0 || clip.height <= 0;
  inside_->clips.push_back(empty ? Rect(-1e9, -1e9, 0, 0) : clip);  // overlaps nothing
}

void Canvas::popClip() { inside_->clips.pop_back(); }

const Rect& Canvas::clip() const { return inside_->clips.back(); }

void Canvas::picture(const Picture& picture, const Rect& area) {
  auto& in = *inside_;
  if (picture.id < 0 || state.color.a == 0 || !in.visible(area)) return;
  if (picture.slice == Insets{})
    picturePart(picture, {0, 0, 1, 1}, area);
  else
    in.addSliced(picture, area);
  if (picture.caption.empty() || !in.withScreen) return;
  constexpr double margin = 0.08;
  // 8 percent stay free on each side: an area 100 wide leaves 84 for the caption.
  const TextLayout& caption = in.captionOf(picture, Size{area.width, area.height} * (1 - 2 * margin));
  const Color before = std::exchange(state.color, picture.captionColor * state.color);
  text(caption, area.centre() - Vec2{caption.size.width / 2, caption.size.height / 2});
  state.color = before;
}

void Canvas::prepare(const Picture& picture, double stretch) {
  if (inside_->atlas) inside_->placeOf(picture, stretch);
}

void Canvas::picturePart(const Picture& picture, const Rect& part, const Rect& area) {
  auto& in = *inside_;
  if (picture.id < 0 || state.color.a == 0 || !in.visible(area)) return;
  // Half of a picture 100 wide, shown over an area of 200, is stretched by 4; the axis that is
  // stretched more decides.
  const double stretch = std::max(area.width / (picture.size.width * part.width),
                                  area.height / (picture.size.height * part.height));
  const auto place = in.placeOf(picture, stretch * in.enlargement());
  const bool all = state.effect == Effect::outline;  // which reaches beyond
  // Empty borders are left out and the area shrinks with them. With ink from 0.25 to 0.75, a whole
  // picture over an area from 0 to 200 becomes a quad from 50 to 150.
  const Rect shown = all ? part : part.intersection(place.ink);
  if (shown.width <= 0 || shown.height <= 0) return;
  const double across = area.width / part.width, up = area.height / part.height;
  in.addRect(in.lookOf(place), place, shown,
             {area.x + (shown.x - part.x) * across, area.y + (shown.y - part.y) * up, shown.width * across,
              shown.height * up},
             in.packed(state.color));
}

// The corners are fractions that apply to the picture and to the area alike, so the triangle shows
// what the whole picture would show at that spot.
void Canvas::pictureTriangle(const Picture& picture, const std::array<Vec2, 3>& part, const Rect& area) {
  auto& in = *inside_;
  if (picture.id < 0 || state.color.a == 0 || !in.visible(area)) return;
  const double stretch = std::max(area.width / picture.size.width, area.height / picture.size.height);
  const Atlas::Place place = in.placeOf(picture, stretch * in.enlargement());
  const uint32_t color = in.packed(state.color);
  Quad quad;
  for (size_t i = 0; i < quad.size(); i++) {
    // The third corner is used twice, which leaves the quad's second triangle without any surface.
    const Vec2 corner = part[std::min<size_t>(i, 2)];
    const Vec2 at = state.transform({area.x + corner.x * area.width, area.y + corner.y * area.height});
    quad[i] = {float(at.x), float(at.y), std::lerp(place.left, place.right, float(corner.x)),
               std::lerp(place.bottom, place.top, float(corner.y)), color};
  }
  in.add(in.lookOf(place), quad);
}

// Each corner has its own point, part and colour, and they must go around the edge as in any Quad.
// The size from the atlas follows the transform alone, not how far apart the corners are.
void Canvas::pictureBetween(const Picture& picture, const std::array<Corner, 4>& corners) {
  auto& in = *inside_;
  if (picture.id < 0) return;
  const Atlas::Place place = in.placeOf(picture, in.enlargement());
  Quad quad;
  for (size_t i = 0; i < quad.size(); i++) {
    const Corner& corner = corners[i];
    const Vec2 at = state.transform(corner.at);
    quad[i] = {float(at.x), float(at.y), std::lerp(place.left, place.right, float(corner.part.x)),
               std::lerp(place.bottom, place.top, float(corner.part.y)),
               in.packed(corner.color * state.color)};
  }
  in.add(in.lookOf(place), quad);
}

void Canvas::text(const TextLayout& text, Vec2 origin) {
  auto& in = *inside_;
  const TextStyle& style = text.style;
  // Shadow and outline reach out of the layout's box, and letters may overhang it; half the text
  // size is allowed for those.
  const double reach = style.outline + style.shadow.length() + style.size / 2;
  if (state.color.a == 0 || !in.visible({origin.x - reach, origin.y - reach, text.size.width + 2 * reach,
                                         text.size.height + 2 * reach}))
    return;
  // The node's colour is that of the letters; shadow, outline and emoji have their own and only fade with it.
  const Color white = Color().withAlpha(state.color.a / 255.0);
  auto own = [&](Color color) { return in.plainColor(color * white); };
  // Drawn from below to above: shadow, outline, letters. The shadow takes the outline's width, so
  // that it fits the outlined letters.
  if (style.shadow != Vec2{}) {
    const uint32_t shadow = own(shadowColor);
    in.addGlyphs(text, origin + style.shadow, style.outline, shadow, shadow);
  }
  // Emoji are multiplied by 0 here and so add nothing to the outline.
  if (style.outline > 0) in.addGlyphs(text, origin, style.outline, own(style.outlineColor), 0);
  in.addGlyphs(text, origin, 0, in.plainColor(state.color), in.packed(white));
}

void Canvas::fill(const Rect& area, Color color) {
  auto& in = *inside_;
  if (color.a == 0 || state.color.a == 0 || !in.visible(area)) return;
  in.addRect({.page = in.white.page}, in.white, {0.5, 0.5, 0, 0}, area, in.plainColor(color * state.color));
}

void Canvas::polygon(std::span<const Vec2> corners, Color color) {
  auto& in = *inside_;
  if (corners.size() < 3) return;
  in.trace(corners, true);
  const auto& points = in.points;
  double area = 0;  // below zero when the corners go clockwise
  for (size_t i = 0, last = points.size() - 1; i < points.size(); last = i++)
    area += points[last].x * points[i].y - points[i].x * points[last].y;
  // The sides point left, which is inwards when the corners go counterclockwise; the sign turns
  // them inwards in the other case. As area is taken from transformed points, a mirroring
  // transform is accounted for.
  const double soft = (area > 0 ? 0.5 : -0.5) / in.scale;  // the edge fades over one pixel
  const uint32_t packed = in.plainColor(color * state.color);
  auto inner = [&](size_t i) { return points[i] + in.sides[i] * soft; };
  // A fan from the first corner, with two triangles in each quad. It suits shapes that lie wholly
  // in sight of that corner, as convex ones do. Five corners give the quads 0 1 2 3 and 0 3 4 4.
  for (size_t i = 1; i + 1 < points.size(); i += 2)
    in.addShape({inner(0), inner(i), inner(i + 1), inner(std::min(i + 2, points.size() - 1))},
                {packed, packed, packed, packed});
  for (size_t i = 0, last = points.size() - 1; i < points.size(); last = i++)
    in.addBand(last, i, soft, packed, -soft, 0);
}

void Canvas::line(std::span<const Vec2> way, double width, Color color) {
  auto& in = *inside_;
  if (way.size() < 2) return;
  // It takes at least four points, a triangle with its first corner repeated. The repeated one is
  // dropped, since trace joins the ends itself.
  const bool closed = way.size() > 3 && way.front() == way.back();
  in.trace(closed ? way.first(way.size() - 1) : way, closed);
  // At a scale of 2, a width of 3 gives a half of 1.5 and a soft of 0.25: full colour from -1.25
  // to 1.25, faded out at 1.75. For a hairline half equals soft, so the band in the middle has no
  // width and the two fading ones meet.
  const double soft = 0.5 / in.scale, half = std::max(soft, width * in.enlargement() / 2);
  const uint32_t packed = in.plainColor(color * state.color);
  const size_t count = in.points.size();
  for (size_t i = closed ? 0 : 1; i < count; i++) {
    const size_t from = (i + count - 1) % count;
    in.addBand(from, i, -half - soft, 0, -half + soft, packed);
    in.addBand(from, i, -half + soft, packed, half - soft, packed);
    in.addBand(from, i, half - soft, packed, half + soft, 0);
  }
}

// The calls are counted while end draws, so before that the result has none for this frame.
Canvas::Count Canvas::count() const { return inside_->count; }
