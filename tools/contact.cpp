// Draws pictures onto one labelled sheet, to judge them together, as the game would show them:
//   contact OUT.png [--scale K] [--width W] [--back RRGGBB] [--from FOLDER] NAME...
// NAME may end in "@300x200" to stretch the picture to that size; "-" reads names from the standard input.
// FOLDER may hold other pictures than the game's, such as those that tests leave.
#include <cstdio>
#include <iostream>

#include "engine/draw/Canvas.h"
#include "engine/draw/Window.h"
#include "engine/files/Files.h"
#include "engine/ui/Texts.h"
#include "folders.h"

namespace {

constexpr double gap = 10, labelHeight = 14, narrowest = 80;

struct Item {
  std::string name;
  PicturePtr picture;
  Rect area;  // y down, while the height of the sheet is unknown
};

/// Side by side, in rows as high as their highest picture. Returns the height of the sheet.
double arrange(std::vector<Item>& items, double width) {
  double x = gap, y = gap, rowHeight = 0;
  for (auto& item : items) {
    double cell = std::max(item.area.width, narrowest);
    if (x > gap && x + cell + gap > width) x = gap, y += rowHeight + gap, rowHeight = 0;
    item.area.x = x, item.area.y = y;
    x += cell + gap;
    rowHeight = std::max(rowHeight, item.area.height + labelHeight);
  }
  return y + rowHeight + gap;
}

}  // namespace

int main(int count, char** arguments) {
  std::vector<std::string> words(arguments + 1, arguments + count), names;
  std::string from;
  double scale = 1, width = 1280;
  Color back = Color::hex("3a4554");
  for (size_t i = 1; i < words.size(); i++) {
    bool hasValue = i + 1 < words.size();
    if (words[i] == "--scale" && hasValue) {
      scale = std::atof(words[++i].c_str());
    } else if (words[i] == "--width" && hasValue) {
      width = std::atof(words[++i].c_str());
    } else if (words[i] == "--back" && hasValue) {
      back = Color::hex(words[++i]);
    } else if (words[i] == "--from" && hasValue) {
      from = words[++i];
    } else if (words[i] == "-") {
      for (std::string line; std::getline(std::cin, line);) names.push_back(line);
    } else {
      names.push_back(words[i]);
    }
  }
  if (names.empty() || scale <= 0 || width <= 0) {
    std::cerr << "contact OUT.png [--scale K] [--width W] [--back RRGGBB] [--from FOLDER] NAME[@WxH]...\n";
    return 2;
  }

  Files files(std::filesystem::temp_directory_path());
  files.addSearchPath(RESOURCE_DIR);
  files.addSearchPath(GENERATED_RESOURCE_DIR);
  if (!from.empty()) files.addSearchPath(from, true);
  Texts texts(files);
  Pictures pictures(files, texts);
  Fonts fonts;
  bool complete = true;
  std::vector<Item> items;
  for (const auto& word : names) {
    auto name = word.substr(0, word.find('@'));
    if (name.empty()) continue;
    if (!pictures.has(name)) std::cerr << name << ": unknown\n", complete = false;
    auto picture = pictures.get(name);
    Size size = picture->size;
    std::sscanf(word.c_str() + name.size(), "@%lfx%lf", &size.width, &size.height);
    items.push_back({name, picture, Rect({}, size * scale)});
  }
  double height = arrange(items, width);

  Window window({.title = "contact", .view = {width, height}, .offscreen = true});
  Canvas canvas(pictures, fonts, true);
  canvas.begin({width, height}, int(width), int(height));
  canvas.fill({0, 0, width, height}, back);
  for (const auto& item : items) {
    double bottom = height - item.area.y - item.area.height;
    canvas.state.transform = Affine{scale, 0, 0, scale, item.area.x, bottom};
    canvas.picture(*item.picture, {0, 0, item.area.width / scale, item.area.height / scale});
    canvas.state.transform = {};
    // A label longer than its picture loses its beginning: names of one family differ at the end.
    auto label = fonts.layout(item.name, {.size = 10});
    double room = std::max(item.area.width, narrowest);
    canvas.pushClip({item.area.x, bottom - labelHeight, room, labelHeight});
    canvas.text(label, {item.area.x + std::min(0.0, room - label.size.width), bottom - labelHeight});
    canvas.popClip();
  }
  canvas.end();
  if (!canvas.savePng(words[0])) {
    std::cerr << words[0] << " can't be written\n";
    return 1;
  }
  return complete ? 0 : 1;
}
