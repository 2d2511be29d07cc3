#include "engine/draw/Pictures.h"

#include <SDL2/SDL_image.h>
#include <fmt/format.h>

#include <cstdlib>
#include <fstream>
#include <unordered_map>

#include "engine/core/report.h"
#include "engine/draw/ArtKit.h"
#include "engine/draw/relief.h"
#include "engine/files/Files.h"
#include "engine/ui/Texts.h"

namespace {

// Bytes past the end count as 0, so callers may read from files that were cut short. The bytes 01
// 40 give 320.
uint32_t bigEndian(std::string_view bytes, size_t at, int count) {
  uint32_t value = 0;
  for (int i = 0; i < count; i++)
    value = value << 8 | (at + i < bytes.size() ? static_cast<unsigned char>(bytes[at + i]) : 0u);
  return value;
}

// Walks from segment to segment, starting behind the two opening bytes, until one describes the
// frame. Anything that doesn't begin with FF ends the search with an empty size.
Size jpegSize(std::string_view file) {
  for (size_t at = 2; at + 9 < file.size() && bigEndian(file, at, 1) == 0xFF;) {
    const uint32_t kind = bigEndian(file, at + 1, 1);
    // C4, C8 and CC lie within the range of the frame markers but don't start a frame.
    const bool frame = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
    if (frame) return {double(bigEndian(file, at + 7, 2)), double(bigEndian(file, at + 5, 2))};
    // The length counts its own two bytes but not the marker: a segment at 2 with length 16 is
    // followed by one at 20. A repeated FF is padding, passed one byte at a time.
    at += kind == 0xFF ? 1 : 2 + bigEndian(file, at + 2, 2);
  }
  return {};
}

/// The numbers of an attribute of the root element.
std::vector<double> svgNumbers(std::string_view file, std::string_view attribute) {
  const size_t root = file.find("<svg");
  if (root == std::string_view::npos) return {};
  // A copy, because strtod needs text that ends in a zero.
  const std::string element(file.substr(root, file.find('>', root) - root));
  size_t at = 0;
  do {
    at = element.find(attribute, at + 1);
    // The attribute must follow white space, so that "width=" isn't found inside "stroke-width=".
    if (at == std::string::npos) return {};
  } while (!std::isspace(static_cast<unsigned char>(element[at - 1])));
  at = element.find_first_of("\"'", at);
  if (at == std::string::npos) return {};
  std::vector<double> numbers;
  for (const char* next = element.c_str() + at + 1;;) {
    char* end = nullptr;
    const double number = std::strtod(next, &end);
    // Stops at the first thing that is no number, such as the closing quote or a unit: "120px"
    // gives just 120.
    if (end == next) return numbers;
    numbers.push_back(number);
    for (next = end; *next == ' ' || *next == ','; next++) {
    }
  }
}

// Width and height count only together; otherwise the view box decides, and "0 0 24 12" gives 24
// by 12.
Size svgSize(std::string_view file) {
  const auto width = svgNumbers(file, "width="), height = svgNumbers(file, "height=");
  if (!width.empty() && !height.empty()) return {width[0], height[0]};
  const auto box = svgNumbers(file, "viewBox=");
  return box.size() == 4 ? Size{box[2], box[3]} : Size{};
}

// The element may stand behind an XML declaration and comments, so it is searched for in the first
// 1000 bytes.
bool isSvg(std::string_view file) { return file.substr(0, 1000).find("<svg") != std::string_view::npos; }

/// From the file's first bytes; an empty size when it is no picture that we can read.
Size sizeOf(std::string_view file) {
  if (file.starts_with("\x89PNG\r\n\x1a\n"))
    return {double(bigEndian(file, 16, 4)), double(bigEndian(file, 20, 4))};
  if (file.starts_with("\xFF\xD8")) return jpegSize(file);
  if (isSvg(file)) return svgSize(file);
  return {};
}

Pixels drawSvg(std::string_view svg, int width, int height) {
  Pixels drawn(IMG_LoadSizedSVG_RW(SDL_RWFromConstMem(svg.data(), int(svg.size())), width, height));
  // A drawing that failed is empty and passes here too, so callers have to check for that.
  if (drawn.width <= width && drawn.height <= height) return drawn;
  // The library may round up, which adds an empty column or row.
  return drawn.part(0, 0, std::min(width, drawn.width), std::min(height, drawn.height));
}

}  // namespace

// Everything that belongs to a picture but isn't in Picture itself hangs on its id. `sources` only
// grows, which keeps old ids valid.
struct Pictures::Inside {
  struct Source {
    std::filesystem::path file;  // none: the art kit draws it
    // Whether a file or a rule knows the name; it stays true for a broken file.
    bool known = false;
    bool broken = false;
  };

  Inside(Files& files, Texts& texts) : files(files), texts(texts), art(files) {}

  Files& files;
  Texts& texts;
  ArtKit art;
  // Lets `byName` be searched with a string_view, without building a string for each lookup.
  struct Hash {
    using is_transparent = void;
    size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
  };
  std::unordered_map<std::string, PicturePtr, Hash, std::equal_to<>> byName;
  std::vector<Source> sources;             // by id
  std::unordered_map<int, Pixels> shapes;  // small ones, of the pictures that were asked for theirs

  // Tries the whole name in each folder before it drops the directories: "a/b/c.png" is looked for
  // in all three, then "c.png" in all three.
  std::optional<std::filesystem::path> findFile(std::string_view name) const {
    for (const char* folder : {"", "images/", "art/"})
      if (auto path = files.find(folder + std::string(name))) return path;
    const size_t slash = name.rfind('/');
    return slash == std::string_view::npos ? std::nullopt : findFile(name.substr(slash + 1));
  }

  Drawing drawing(const Picture& picture) {
    if (!sources[picture.id].broken)
      if (auto drawing = art.find(picture.name)) return std::move(*drawing);
    return ArtKit::standIn(picture.name);
  }

  // The message needs the path, so it is made before the entry is replaced. Without its file, the
  // picture isn't read or reported again.
  void reportBroken(int id, std::string_view problem) {
    reportProblem(fmt::format("The picture \"{}\" {}", sources[id].file.string(), problem));
    sources[id] = {.known = true, .broken = true};
  }

  PicturePtr get(std::string_view name) {
    auto found = byName.find(name);
    // load() may call get() for another name and so change the map; the old `found` is therefore
    // not used again, only the result of emplace().
    if (found == byName.end()) found = byName.emplace(name, load(name)).first;
    return found->second;
  }

  /// The file's name may end with how many pixels it has for a point.
  std::optional<std::filesystem::path> findFineFile(std::string_view name) const {
    return name.ends_with(".png") ? findFile(fmt::format("{}@1.5x.png", name.substr(0, name.size() - 4)))
                                  : std::nullopt;
  }

  PicturePtr load(std::string_view name) {
    auto file = findFile(name);
    const bool fine = !file && (file = findFineFile(name));
    // One that its own rule names should have had a file.
    if (const std::string other = file ? "" : art.sameAs(name); !other.empty() && other != name)
      return get(other);
    // The id is taken before the list grows, so it is the index of the entry added next.
    auto picture = std::make_shared<Picture>(Picture{.name = std::string(name), .id = int(sources.size())});
    sources.emplace_back();
    if (file) {
      sources.back() = {.file = *file, .known = true};
      // A fine file 300 pixels wide counts as 200 points.
      picture->size = sizeOf(read(*file, 64 * 1024)) * (fine ? 1 / 1.5 : 1);
      // Pictures from files have no slice and no caption; those come only with drawings.
      if (picture->size.width > 0 && picture->size.height > 0) return picture;
      reportBroken(picture->id, "is no PNG, JPEG or SVG file");
    } else {
      sources.back().known = art.has(name);
    }
    Drawing made = drawing(*picture);
    picture->size = made.size;
    picture->slice = made.slice;
    picture->caption = texts.written(made.caption);
    picture->captionColor = made.captionColor;
    picture->captionSize = made.captionSize;
    return picture;
  }

  static std::string read(const std::filesystem::path& path, size_t most) {
    std::error_code gone;  // downloads may be cleared away at any time
    const size_t size = std::filesystem::file_size(path, gone);
    std::string bytes(gone ? 0 : std::min(most, size), '\0');
    std::ifstream in(path, std::ios::binary);
    in.read(bytes.data(), std::streamsize(bytes.size()));
    // The file may be missing or shorter than expected; only what was really read is kept, down to
    // an empty string.
    bytes.resize(size_t(in.gcount()));
    return bytes;
  }
};

Pictures::Pictures(Files& files, Texts& texts) : inside_(std::make_unique<Inside>(files, texts)) {}
Pictures::~Pictures() = default;

PicturePtr Pictures::get(std::string_view name) { return name.empty() ? nullptr : inside_->get(name); }

bool Pictures::has(std::string_view name) {
  const auto picture = get(name);
  return picture && inside_->sources[picture->id].known;
}

// The next get() makes a new Picture with a new id, so shapes kept under the old id aren't used
// for it.
void Pictures::refresh() { inside_->byName.clear(); }
void Pictures::refresh(std::string_view name) { inside_->byName.erase(std::string(name)); }

const Files& Pictures::files() const { return inside_->files; }

Pixels Pictures::draw(const Picture& picture, int width, int height) {
  const auto& source = inside_->sources[picture.id];
  if (!source.file.empty()) {
    const std::string file = Inside::read(source.file, SIZE_MAX);
    Pixels pixels = isSvg(file) ? drawSvg(file, width, height)
                                : Pixels(IMG_Load_RW(SDL_RWFromConstMem(file.data(), int(file.size())), 1));
    if (!pixels.empty() && pixels.width <= width && pixels.height <= height) return pixels;
    // Each direction is limited on its own: a photo of 400 by 300 asked for at 800 by 150 becomes
    // 400 by 150.
    if (!pixels.empty())
      return pixels.resized(std::min(width, pixels.width), std::min(height, pixels.height));
    inside_->reportBroken(picture.id, fmt::format("can't be read: {}", IMG_GetError()));
  }
  const Drawing drawing = inside_->drawing(picture);
  Pixels pixels = drawSvg(drawing.svg, width, height);
  if (pixels.empty()) {
    reportProblem(fmt::format("The drawing of \"{}\" can't be read: {}", picture.name, IMG_GetError()));
    return Pixels(width, height);
  }
  // Frames stay flat, as they are stretched, and so do large grounds.
  if (drawing.slice == Insets{} && drawing.size.width <= 460) giveRelief(pixels);
  return pixels;
}

// Looks at a tiny version in which a pixel covers about 8 by 8 points; a picture of 100 by 40 gets
// a shape of 13 by 5. It is drawn on the first question and kept under the id.
bool Pictures::isSolid(const Picture& picture, Vec2 at) {
  if (!Rect(0, 0, 1, 1).contains(at)) return false;
  constexpr double cell = 8;
  constexpr unsigned least = 110;  // of 255, on the average of a cell
  const auto [found, isNew] = inside_->shapes.try_emplace(picture.id);
  Pixels& shape = found->second;
  if (isNew)
    shape =
        draw(picture, int(std::ceil(picture.size.width / cell)), int(std::ceil(picture.size.height / cell)));
  // Rows count from the top but `at` from the bottom: in that shape, (0.5, 0.75) is column 6 of
  // row 1.
  const int x = int(std::floor(at.x * shape.width)), y = int(std::floor((1 - at.y) * shape.height));
  // A place on the right or lower edge would fall just outside the shape.
  return x < shape.width && y < shape.height && shape.at(x, y) >> 24 >= least;
}
