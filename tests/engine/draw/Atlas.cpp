/*
 * Fills an atlas for 3000 frames and checks that its pages do not pile up, while a picture kept in
 * each frame stays intact. Places tell where a picture lies; keep() may change the one it is
 * given, so the pixels are read back through the latest place.
 */
#include "engine/draw/Atlas.h"

#include <GLES2/gl2.h>
#include <gtest/gtest.h>

#include <cmath>

#include "engine/draw/Window.h"

namespace {

Pixels plain(int width, int height, uint32_t color) {
  Pixels pixels(width, height);
  std::fill(pixels.data.begin(), pixels.data.end(), color);
  return pixels;
}

// Reads the texel at the centre of a place by hanging its page into a framebuffer. The edges are
// fractions of the page: 0 and 20 / 2048 give column 10. It needs a current GL context, and
// deleting the bound framebuffer brings back the default one.
uint32_t middle(const Atlas& atlas, const Atlas::Place& place, int pageSize = 2048) {
  unsigned buffer = 0;
  uint32_t pixel = 0;
  glGenFramebuffers(1, &buffer);
  glBindFramebuffer(GL_FRAMEBUFFER, buffer);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, atlas.texture(place.page), 0);
  glReadPixels(int((place.left + place.right) / 2 * pageSize), int((place.top + place.bottom) / 2 * pageSize),
               1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &pixel);
  glDeleteFramebuffers(1, &buffer);
  return pixel;
}

}  // namespace

TEST(Atlas, aLongSessionDoesNotGrow) {
  // Opened before the atlas, which needs its GL context, and closed after it.
  Window window({.title = "test", .offscreen = true});
  Atlas atlas;
  Atlas::Place used = atlas.add(plain(20, 30, 0xFF00FF00));
  const Atlas::Place unused = atlas.add(plain(20, 30, 0xFF0000FF));
  const Atlas::Place large = atlas.add(plain(1500, 900, 0xFFFF0000));
  EXPECT_EQ(unused.page, used.page);
  EXPECT_NE(large.page, used.page);

  const Pixels other = plain(690, 690, 0xFFFFFFFF);
  uint32_t pages = 0;
  for (int frame = 0; frame < 3000; frame++) {
    // 38 pictures over the whole run, at most four to a page of 2048, since three of 690 make
    // 2070. None of them is kept.
    if (frame % 80 == 0) pages = std::max(pages, atlas.add(other).page);
    ASSERT_TRUE(atlas.keep(used));
    atlas.endFrame();
  }
  EXPECT_LT(pages, 10u);
  EXPECT_EQ(middle(atlas, used), 0xFF00FF00);  // it moved on while its first page was given back
  EXPECT_FALSE(atlas.holds(unused));
  EXPECT_FALSE(atlas.holds(large));
}
