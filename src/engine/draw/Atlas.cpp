/*
 * Packs pictures into shared textures, shelf by shelf, gives large ones a texture of their own,
 * and frees textures that went out of use. The caller holds the Place that add returns and hands
 * it to keep before drawing with it; if that fails, the picture has to be added again. Editions
 * count up and aren't reset, so a Place on a released page can't match what stands there later.
 * endFrame moves the clock by which pages are released.
 */
#include "engine/draw/Atlas.h"

#include <GLES2/gl2.h>

#include <algorithm>

namespace {
constexpr int pageSize = 2048;      // pixels
constexpr int largestShared = 700;  // larger pictures get a page of their own
constexpr int mostShared = 4;       // more pages than this are emptied, the oldest first
constexpr uint64_t keptFrames = 30 * 60, leavingFrames = 60;
}  // namespace

Atlas::~Atlas() {
  clear();
  if (copier_) glDeleteFramebuffers(1, &copier_);
}

// The edition falls back to 0, which holds refuses, but the slot stays, since places name pages by
// index.
void Atlas::release(Page& page) {
  if (page.texture) glDeleteTextures(1, &page.texture);
  page = {};
}

void Atlas::clear() {
  for (auto& page : pages_) release(page);
}

// May make pages_ grow, so a reference to a Page taken before the call must not be used after it.
uint32_t Atlas::newPage(int width, int height, bool shared) {
  auto free = std::find_if(pages_.begin(), pages_.end(), [](const Page& page) { return !page.texture; });
  if (free == pages_.end()) free = pages_.emplace(free);
  *free = {.edition = ++editions_, .width = width, .height = height, .lastUse = frame_, .shared = shared};
  glGenTextures(1, &free->texture);
  glBindTexture(GL_TEXTURE_2D, free->texture);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  return uint32_t(free - pages_.begin());
}

/// Finds room for a picture, with a border of one pixel where others share its page; the place is that of the
/// picture alone.
Atlas::Place Atlas::reserve(int width, int height) {
  const int fullWidth = width + 2, fullHeight = height + 2;
  auto place = [&](uint32_t index, int x, int y) {
    const Page& page = pages_[index];
    return Place{.page = index,
                 .edition = page.edition,
                 .left = float(x + 1) / float(page.width),
                 .top = float(y + 1) / float(page.height),
                 .right = float(x + 1 + width) / float(page.width),
                 .bottom = float(y + 1 + height) / float(page.height),
                 .width = width,
                 .height = height};
  };
  // The -1 cancels the border that place adds: a picture 800 wide gets left 0 and right 1.
  if (std::max(width, height) > largestShared) return place(newPage(width, height, false), -1, -1);

  for (uint32_t i = 0; i < pages_.size(); i++) {
    Page& page = pages_[i];
    if (!page.texture || !page.shared || page.leaving) continue;
    // A shelf may be a quarter plus two pixels higher than needed. For a picture 100 high, 102
    // with its border, shelves from 102 to 129 will do, and the lowest of them wins.
    Shelf* best = nullptr;
    for (auto& shelf : page.shelves)
      if (shelf.height >= fullHeight && shelf.height <= fullHeight * 5 / 4 + 2 &&
          shelf.used + fullWidth <= page.width && (!best || shelf.height < best->height))
        best = &shelf;
    if (!best) {
      const int y = page.shelves.empty() ? 0 : page.shelves.back().y + page.shelves.back().height;
      if (y + fullHeight > page.height) continue;
      best = &page.shelves.emplace_back(Shelf{y, fullHeight, 0});
    }
    const int x = best->used;
    best->used += fullWidth;
    return place(i, x, best->y);
  }
  // An empty page has room for whatever is not above largestShared, so the second call succeeds.
  newPage(pageSize, pageSize, true);
  return reserve(width, height);
}

Atlas::Place Atlas::add(const Pixels& pixels) {
  const Place place = reserve(pixels.width, pixels.height);
  glBindTexture(GL_TEXTURE_2D, texture(place.page));
  if (!pages_[place.page].shared) {
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, pixels.width, pixels.height, GL_RGBA, GL_UNSIGNED_BYTE,
                    pixels.data.data());
    return place;
  }
  // The border repeats the edge, so that neighbours never shine through and tiles meet without a seam.
  Pixels bordered(pixels.width + 2, pixels.height + 2);
  // A picture 3 high gives five rows, copied from its rows 0, 0, 1, 2 and 2.
  for (int y = 0; y < bordered.height; y++) {
    const uint32_t* from = &pixels.data[size_t(std::clamp(y - 1, 0, pixels.height - 1)) * pixels.width];
    uint32_t* to = &bordered.at(0, y);
    to[0] = from[0];
    std::copy_n(from, pixels.width, to + 1);
    to[pixels.width + 1] = from[pixels.width - 1];
  }
  glTexSubImage2D(GL_TEXTURE_2D, 0, column(place) - 1, row(place) - 1, bordered.width, bordered.height,
                  GL_RGBA, GL_UNSIGNED_BYTE, bordered.data.data());
  return place;
}

bool Atlas::keep(Place& place) {
  if (!holds(place)) return false;
  if (pages_[place.page].leaving) {
    const int x = column(place), y = row(place);
    // Read before reserve, which may move pages_. That skips leaving pages, so source and target
    // are never the same texture.
    const unsigned from = pages_[place.page].texture;
    place = reserve(place.width, place.height);
    if (!copier_) glGenFramebuffers(1, &copier_);
    glBindFramebuffer(GL_FRAMEBUFFER, copier_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, from, 0);
    glBindTexture(GL_TEXTURE_2D, texture(place.page));
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, column(place) - 1, row(place) - 1, x - 1, y - 1, place.width + 2,
                        place.height + 2);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
  }
  pages_[place.page].lastUse = frame_;
  return true;
}

bool Atlas::endFrame() {
  frame_++;
  bool released = false;
  int shared = 0;
  Page* oldest = nullptr;
  for (auto& page : pages_) {
    // keep doesn't renew a leaving page, so it goes soon: last used in frame 100, it is released
    // when the count reaches 161.
    if (page.texture && page.lastUse + (page.leaving ? leavingFrames : keptFrames) < frame_)
      release(page), released = true;
    if (!page.texture || !page.shared || page.leaving) continue;
    shared++;
    if (!oldest || page.edition < oldest->edition) oldest = &page;
  }
  // At most one page starts to leave in 60 frames, which spreads the copying that keep has to do.
  if (shared > mostShared && frame_ % leavingFrames == 0) oldest->leaving = true;
  return released;
}
