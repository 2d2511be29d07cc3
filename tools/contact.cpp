// Draws pictures of the art kit onto one labelled sheet, to judge them together:
//   contact OUT.png [--scale K] [--width W] [--back RRGGBB] NAME...
// NAME may end in "@300x200" to stretch the picture to that size; "-" reads names from the standard input.
#include <SDL2/SDL.h>
#include <SDL2/SDL_image.h>
#include <SDL2/SDL_ttf.h>
#include <fmt/format.h>
#include <fontconfig/fontconfig.h>

#include <climits>
#include <iostream>

#include "folders.h"
#include "engine/draw/ArtKit.h"
#include "engine/files/Files.h"

namespace {

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

Surface blank(int width, int height) {
  return {SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface};
}

Surface rasterise(const Drawing& drawing, double scale) {
  auto* stream = SDL_RWFromConstMem(drawing.svg.data(), int(drawing.svg.size()));
  auto* pixels = IMG_LoadSizedSVG_RW(stream, int(std::lround(drawing.size.width * scale)), 0);
  SDL_RWclose(stream);
  return {pixels, SDL_FreeSurface};
}

/// The picture at another size, its frame kept as it is.
Surface stretched(SDL_Surface* from, Insets slice, double scale, int width, int height) {
  auto to = blank(width, height);
  auto cuts = [scale](double first, double last, int length) {
    return std::array{0, int(first * scale), length - int(last * scale), length};
  };
  auto fromX = cuts(slice.left, slice.right, from->w), toX = cuts(slice.left, slice.right, width);
  auto fromY = cuts(slice.top, slice.bottom, from->h), toY = cuts(slice.top, slice.bottom, height);
  SDL_SetSurfaceBlendMode(from, SDL_BLENDMODE_NONE);
  for (size_t x = 0; x < 3; x++)
    for (size_t y = 0; y < 3; y++) {
      SDL_Rect source{fromX[x], fromY[y], fromX[x + 1] - fromX[x], fromY[y + 1] - fromY[y]};
      SDL_Rect target{toX[x], toY[y], toX[x + 1] - toX[x], toY[y + 1] - toY[y]};
      if (source.w > 0 && source.h > 0) SDL_BlitScaled(from, &source, to.get(), &target);
    }
  return to;
}

class Sheet {
 public:
  Sheet(int width, Color back) : width_(width), back_(back) {
    std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)> wish(
        FcNameParse(reinterpret_cast<const FcChar8*>("sans")), FcPatternDestroy);
    FcConfigSubstitute(nullptr, wish.get(), FcMatchPattern);
    FcDefaultSubstitute(wish.get());
    FcResult result;
    std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)> found(FcFontMatch(nullptr, wish.get(), &result),
                                                                  FcPatternDestroy);
    FcChar8* file = nullptr;
    if (found) FcPatternGetString(found.get(), FC_FILE, 0, &file);
    if (file) font_ = reinterpret_cast<const char*>(file);
  }

  void add(std::string_view label, Surface picture) {
    auto text = write(label, 10, {200, 200, 200, 255});
    int width = std::max(picture->w, 80) + 10;
    if (x_ > 0 && x_ + width > width_) x_ = 0, y_ += rowHeight_, rowHeight_ = 0;
    int below = y_ + 5 + picture->h;
    items_.push_back({x_ + 5, y_ + 5, std::move(picture)});
    // A label longer than its picture loses its beginning: names of one family differ at the end.
    if (text) items_.push_back({x_ + 5, below + 1, std::move(text), width - 12});
    rowHeight_ = std::max(rowHeight_, below + 20 - y_);
    x_ += width;
  }

  Surface write(std::string_view text, int size, Color color) const {
    std::unique_ptr<TTF_Font, decltype(&TTF_CloseFont)> font(TTF_OpenFont(font_.c_str(), size),
                                                             TTF_CloseFont);
    return {font ? TTF_RenderUTF8_Blended(font.get(), std::string(text).c_str(),
                                          {color.r, color.g, color.b, color.a})
                 : nullptr,
            SDL_FreeSurface};
  }

  bool save(const std::string& file) {
    auto sheet = blank(width_, y_ + rowHeight_ + 5);
    SDL_FillRect(sheet.get(), nullptr, SDL_MapRGBA(sheet->format, back_.r, back_.g, back_.b, 255));
    for (auto& item : items_) {
      int width = std::min(item.pixels->w, item.room);
      SDL_Rect shown{item.pixels->w - width, 0, width, item.pixels->h}, target{item.x, item.y, 0, 0};
      SDL_SetSurfaceBlendMode(item.pixels.get(), SDL_BLENDMODE_BLEND);
      SDL_BlitSurface(item.pixels.get(), &shown, sheet.get(), &target);
    }
    return IMG_SavePNG(sheet.get(), file.c_str()) == 0;
  }

 private:
  struct Item {
    int x, y;
    Surface pixels;
    int room = INT_MAX;  // its width at most
  };

  int width_, x_ = 0, y_ = 0, rowHeight_ = 0;
  Color back_;
  std::string font_;
  std::vector<Item> items_;
};

}  // namespace

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count), names;
  double scale = 1;
  int width = 1280;
  Color back = Color::hex("303a36");
  for (size_t i = 1; i < words.size(); i++) {
    bool hasValue = i + 1 < words.size();
    if (words[i] == "--scale" && hasValue)
      scale = std::atof(words[++i].c_str());
    else if (words[i] == "--width" && hasValue)
      width = std::atoi(words[++i].c_str());
    else if (words[i] == "--back" && hasValue)
      back = Color::hex(words[++i]);
    else if (words[i] == "-")
      for (std::string line; std::getline(std::cin, line);) names.push_back(line);
    else
      names.push_back(words[i]);
  }
  if (names.empty() || scale <= 0 || width <= 0) {
    std::cerr << "contact OUT.png [--scale K] [--width W] [--back RRGGBB] NAME[@WxH]...\n";
    return 2;
  }
  TTF_Init();
  Files files(std::filesystem::temp_directory_path());
  files.addSearchPath(RESOURCE_DIR);
  ArtKit kit(files);
  Sheet sheet(width, back);
  int failures = 0;
  for (const auto& entry : names) {
    auto name = entry.substr(0, entry.find('@'));
    auto drawing = kit.find(name);
    if (!drawing) std::cerr << name << ": no rule\n", failures++;
    if (!drawing) drawing = ArtKit::standIn(name);
    auto picture = rasterise(*drawing, scale);
    if (!picture) {
      std::cerr << name << ": " << IMG_GetError() << "\n", failures++;
      continue;
    }
    if (int w, h; std::sscanf(entry.c_str() + name.size(), "@%dx%d", &w, &h) == 2)
      picture = stretched(picture.get(), drawing->slice, scale, int(w * scale), int(h * scale));
    if (!drawing->caption.empty()) {
      int size = int((drawing->captionSize > 0 ? drawing->captionSize : drawing->size.height * .4) * scale);
      if (auto text = sheet.write(drawing->caption, size, drawing->captionColor)) {
        SDL_Rect target{(picture->w - text->w) / 2, (picture->h - text->h) / 2, 0, 0};
        SDL_BlitSurface(text.get(), nullptr, picture.get(), &target);
      }
    }
    sheet.add(name, std::move(picture));
  }
  if (!sheet.save(words[0])) {
    std::cerr << words[0] << ": " << SDL_GetError() << "\n";
    return 1;
  }
  return failures > 0;
}
