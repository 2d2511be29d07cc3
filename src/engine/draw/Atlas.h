// Many small pictures on few textures. Needs an OpenGL ES context.
#pragma once

#include <cmath>
#include <cstdint>
#include <vector>

#include "engine/draw/Pixels.h"

class Atlas {
 public:
  /// Where a picture stands: a page, and texture coordinates from its upper left to its lower right corner.
  struct Place {
    uint32_t page = 0, edition = 0;  // a page that was given back comes again as another edition
    float left = 0, top = 0, right = 0, bottom = 0;
    int width = 1, height = 1;  // in pixels
  };

  Atlas() = default;
  Atlas(const Atlas&) = delete;
  ~Atlas();

  Place add(const Pixels& pixels);
  /// Whether the picture is still there; keeps it, which may move it to another page.
  bool keep(Place& place);
  bool holds(const Place& place) const {
    return place.edition && pages_[place.page].edition == place.edition;
  }
  unsigned texture(uint32_t page) const { return pages_[page].texture; }

  /// Gives back pages that were not used for a while; says whether there were any.
  bool endFrame();
  void clear();

 private:
  struct Shelf {
    int y, height, used;
  };
  struct Page {
    unsigned texture = 0;
    uint32_t edition = 0;
    int width = 0, height = 0;
    std::vector<Shelf> shelves;
    uint64_t lastUse = 0;
    bool shared = false;
    bool leaving = false;  // what is still used moves to other pages, so that this one gets free
  };

  int column(const Place& place) const {
    return int(std::lround(place.left * float(pages_[place.page].width)));
  }
  int row(const Place& place) const { return int(std::lround(place.top * float(pages_[place.page].height))); }
  Place reserve(int width, int height);
  uint32_t newPage(int width, int height, bool shared);
  void release(Page& page);

  std::vector<Page> pages_;
  uint32_t editions_ = 0;
  uint64_t frame_ = 0;
  unsigned copier_ = 0;
};
