#include "engine/map/TiledMap.h"

#include <fmt/format.h>

#include <charconv>
#include <pugixml.hpp>

#include "engine/core/Engine.h"
#include "engine/core/report.h"

// ---------------------------------------------------------------- layers

TileLayer::TileLayer(std::vector<uint16_t> numbers)
    : numbers_(std::make_shared<const std::vector<uint16_t>>(std::move(numbers))) {
  setAnchor({0, 0});
}

const TiledMap& TileLayer::map() const { return static_cast<const TiledMap&>(*parent()); }

int TileLayer::number(Tile tile) const {
  if (!map().has(tile)) return 0;
  const auto place = uint32_t(tile.y * map().columns() + tile.x);
  if (!changed_.empty())
    if (const auto changed = changed_.find(place); changed != changed_.end()) return changed->second;
  return numbers_->empty() ? 0 : (*numbers_)[place];
}

void TileLayer::setNumber(Tile tile, int number) {
  if (map().has(tile)) changed_[uint32_t(tile.y * map().columns() + tile.x)] = uint16_t(number);
}

void TileLayer::reset(Tile tile) {
  if (map().has(tile)) changed_.erase(uint32_t(tile.y * map().columns() + tile.x));
}

void TileLayer::draw(Canvas& canvas) {
  const TiledMap& map = this->map();
  if (!numbers_->empty()) drawGround(canvas);
  const Vec2 half{map.tile_.width / 2, map.tile_.height / 2};
  map.eachInView(canvas, map.reach_, [&](Tile tile) {
    const auto number = size_t(this->number(tile));
    if (number == 0 || number >= map.looks_.size() || !map.looks_[number].picture) return;
    const TiledMap::Look& look = map.looks_[number];
    const Vec2 corner = map.pointOf(tile) - half + look.offset;
    const Size size = look.picture->size;
    canvas.picturePart(*look.picture, look.part,
                       {corner.x, corner.y, size.width * look.part.width, size.height * look.part.height});
  });
}

void TileLayer::drawGround(Canvas& canvas) const {
  const TiledMap& map = this->map();
  const Effect before = std::exchange(canvas.state.effect, Effect::spread);
  for (size_t cover = 0; cover < map.ground_.covers(); cover++)
    map.eachInView(canvas, {}, [&](Tile tile) {
      Ground::Around around;
      for (int i = 0; i < 9; i++) {  // the land goes on beyond the map
        const auto x = std::clamp<int64_t>(tile.x + i % 3 - 1, 0, map.columns_ - 1),
                   y = std::clamp<int64_t>(tile.y + i / 3 - 1, 0, map.rows_ - 1);
        const size_t number = (*numbers_)[size_t(y * map.columns_ + x)];
        around[i] = number < map.looks_.size() ? map.looks_[number].ground : 0;
      }
      map.ground_.draw(canvas, cover, tile, around, map.pointOf(tile), map.tile_);
    });
  canvas.state.effect = before;
}

// ---------------------------------------------------------------- the map

TiledMap::TiledMap(int columns, int rows, Size tileSize) : columns_(columns), rows_(rows), tile_(tileSize) {
  setAnchor({0, 0});
  setSize({(columns + rows) * tileSize.width / 2, (columns + rows) * tileSize.height / 2});
}

Vec2 TiledMap::pointOf(Tile tile) const {
  return {(rows_ + tile.x - tile.y) * tile_.width / 2,
          size().height - (tile.x + tile.y + 1) * tile_.height / 2};
}

Tile TiledMap::tileAt(Vec2 point) const {
  const double across = point.x / (tile_.width / 2) - rows_,
               down = (size().height - point.y) / (tile_.height / 2);
  return {int(std::floor((down + across) / 2)), int(std::floor((down - across) / 2))};
}

Vec2 TiledMap::screenCentre() { return Rect{{}, engine().screen().size()}.centre(); }

template <class F>
void TiledMap::eachInView(const Canvas& canvas, Size reach, F f) const {
  const double half = tile_.width / 2, step = tile_.height / 2;
  const Rect view = canvas.state.transform.inverse().bounds(canvas.clip());
  // Tiles of one row of the screen share x + y, those of one column x - y. Pictures rise above and reach to
  // the right of their tile, so that rows below and columns left of the view may still be seen.
  const double top = size().height, middle = rows_ * half;
  const int firstRow = std::max(0, int(std::floor((top - view.top()) / step)) - 1);
  const int lastRow = std::min(columns_ + rows_ - 2, int(std::ceil((top - view.y + reach.height) / step)));
  const int firstColumn = int(std::floor((view.x - reach.width - middle) / half)) - 1;
  const int lastColumn = int(std::ceil((view.right() - middle) / half)) + 1;
  for (int row = firstRow; row <= lastRow; row++)
    for (int column = firstColumn + ((firstColumn + row) & 1); column <= lastColumn; column += 2)
      if (const Tile tile{(row + column) / 2, (row - column) / 2}; has(tile)) f(tile);
}

void TiledMap::setPicture(int number, std::string_view picture) {
  setLook(number, {engine().pictures.get(picture)});
}

void TiledMap::setGround(int number, int kind) {
  if (size_t(number) >= looks_.size()) looks_.resize(number + 1);
  looks_[number].ground = uint8_t(kind);
}

void TiledMap::setLook(int number, Look look) {
  if (size_t(number) >= looks_.size()) looks_.resize(number + 1);
  if (look.picture) {
    reach_.width =
        std::max(reach_.width, look.picture->size.width * look.part.width + std::abs(look.offset.x));
    reach_.height =
        std::max(reach_.height, look.picture->size.height * look.part.height + std::abs(look.offset.y));
  }
  looks_[number] = std::move(look);
}

TileLayer& TiledMap::addLayer(std::string name, int64_t z, std::vector<uint16_t> numbers) {
  if (!numbers.empty() && numbers.size() != size_t(columns_) * rows_) {
    reportProblem(fmt::format("The map layer \"{}\" has {} numbers for {} x {} tiles", name, numbers.size(),
                              columns_, rows_));
    numbers.resize(size_t(columns_) * rows_);
  }
  auto layer = std::unique_ptr<TileLayer>(new TileLayer(std::move(numbers)));
  layer->setName(std::move(name));
  return add(std::move(layer), z);
}

// ---------------------------------------------------------------- files

static std::vector<uint16_t> readNumbers(std::string_view text) {
  std::vector<uint16_t> numbers;
  for (const char *at = text.data(), *end = at + text.size(); at < end;) {
    uint32_t number = 0;
    const auto [next, error] = std::from_chars(at, end, number);
    if (error == std::errc())
      numbers.push_back(uint16_t(number & 0x1FFFFFFF));  // the highest bits mirror the tile
    at = next == at ? at + 1 : next;
  }
  return numbers;
}

std::unique_ptr<TiledMap> TiledMap::load(const std::string& file) {
  auto broken = [&](std::string_view why) {
    reportProblem(fmt::format("The map {} {}", file, why));
    return nullptr;
  };
  const auto content = engine().files.read(file);
  if (!content) return broken("is missing");
  pugi::xml_document document;
  if (const auto result = document.load_buffer(content->data(), content->size()); !result)
    return broken(fmt::format("is broken at byte {}: {}", result.offset, result.description()));
  const auto root = document.child("map");
  const int columns = root.attribute("width").as_int(), rows = root.attribute("height").as_int();
  const Size tileSize{root.attribute("tilewidth").as_double(), root.attribute("tileheight").as_double()};
  if (root.attribute("orientation").as_string() != std::string_view("isometric") || tileSize.width <= 0 ||
      tileSize.height <= 0)
    return broken("is not isometric");
  if (columns < 1 || rows < 1 || columns > 10000 || rows > 10000) return broken("has no sensible size");

  auto map = std::make_unique<TiledMap>(columns, rows, tileSize);
  // Not of the common format: <cover picture="sand.png" kinds="3 4" reach="0.2" color="f0e8d0"/>, and
  // ground="3" of a tile.
  for (const auto cover : root.children("cover")) {
    uint32_t kinds = 0;
    for (const uint16_t kind : readNumbers(cover.attribute("kinds").as_string())) kinds |= 1u << (kind & 31);
    map->addCover({engine().pictures.get(cover.attribute("picture").as_string()), kinds,
                   cover.attribute("reach").as_double(),
                   Color::hex(cover.attribute("color").as_string("ffffff"))});
  }
  for (const auto set : root.children("tileset")) {
    const int first = set.attribute("firstgid").as_int(1);
    if (set.attribute("source")) return broken("keeps its tiles in another file");
    const auto shift = set.child("tileoffset");
    const Vec2 offset{shift.attribute("x").as_double(), -shift.attribute("y").as_double()};
    // Either a picture for each tile, or one sheet for all.
    for (const auto tile : set.children("tile")) {
      const int number = first + tile.attribute("id").as_int();
      if (const auto image = tile.child("image"))
        map->setLook(number,
                     {engine().pictures.get(image.attribute("source").as_string()), {0, 0, 1, 1}, offset});
      map->setGround(number, tile.attribute("ground").as_int() & 31);
    }
    if (const auto image = set.child("image")) {
      const auto sheet = engine().pictures.get(image.attribute("source").as_string());
      const int across = std::max(1, set.attribute("columns").as_int(1)),
                count = set.attribute("tilecount").as_int(1);
      const double width = 1.0 / across, height = 1.0 / ((count + across - 1) / across);
      for (int i = 0; i < count; i++)
        map->setLook(first + i,
                     {sheet, {i % across * width, 1 - (i / across + 1) * height, width, height}, offset});
    }
  }
  for (const auto layer : root.children("layer")) {
    const auto data = layer.child("data");
    if (data.attribute("encoding").as_string() != std::string_view("csv"))
      return broken("has a layer that is no plain list of numbers");
    TileLayer& added = map->addLayer(layer.attribute("name").as_string(), 0, readNumbers(data.text().get()));
    added.setVisible(layer.attribute("visible").as_bool(true));
    added.setOpacity(layer.attribute("opacity").as_double(1) * 255);
  }
  return map;
}
