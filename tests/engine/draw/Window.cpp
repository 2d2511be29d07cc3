/*
 * Puts SDL events into the queue and checks the inputs that poll() makes of them, in the same
 * order. Mouse, fingers, keys, text and quitting all come out as one kind of record, with places
 * in points counted from the lower left corner.
 */
#include "engine/draw/Window.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

TEST(Window, tellsWhatThePlayerDoes) {
  Window window({.title = "test", .offscreen = true});
  EXPECT_EQ(window.width(), 1280);
  EXPECT_EQ(window.height(), 720);
  // Takes away whatever opening the window has put into the queue, as the inputs below are
  // compared by position.
  window.poll();

  auto push = [](SDL_Event event) { SDL_PushEvent(&event); };
  push({.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .x = 10, .y = 20}});
  push({.motion = {.type = SDL_MOUSEMOTION, .state = SDL_BUTTON_LMASK, .x = 30, .y = 20}});
  push({.motion = {.type = SDL_MOUSEMOTION, .state = 0, .x = 35, .y = 20}});  // no button is down
  for (SDL_FingerID id : {700, 900})
    push({.tfinger = {.type = SDL_FINGERDOWN, .fingerId = id, .x = 0.5f, .y = 0.25f}});
  push({.tfinger = {.type = SDL_FINGERUP, .fingerId = 700, .x = 0.5f, .y = 0.25f}});
  push({.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 950, .x = 0.5f, .y = 0.25f}});
  push({.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_LEFT, .mod = KMOD_LSHIFT}}});
  push({.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_a, .mod = KMOD_LCTRL}}});
  push({.text = {.type = SDL_TEXTINPUT, .text = "\xE5\x9F\x8E"}});
  push({.type = SDL_QUIT});

  struct {
    Input::Kind kind;
    int id;
    // The mouse is touch 0, and y is turned over: 720 - 20 = 700. Fingers get the lowest free
    // number from 1 on, so 950 takes over the 1 of finger 700. Their places are fractions of the
    // window: 0.5 * 1280 = 640 and 720 - 0.25 * 720 = 540.
    Vec2 at;
  } expected[] = {{Input::Kind::touchBegan, 0, {10, 700}},
                  {Input::Kind::touchMoved, 0, {30, 700}},
                  {Input::Kind::touchBegan, 1, {640, 540}},
                  {Input::Kind::touchBegan, 2, {640, 540}},
                  {Input::Kind::touchEnded, 1, {640, 540}},
                  {Input::Kind::touchBegan, 1, {640, 540}},
                  {Input::Kind::key, 0, {}},
                  {Input::Kind::key, 0, {}},
                  {Input::Kind::text, 0, {}},
                  {Input::Kind::quit, 0, {}}};
  const auto inputs = window.poll();
  // Eleven events make ten inputs, since the motion without a button is dropped. It stops here on
  // a mismatch, as the lines below index into the list.
  ASSERT_EQ(inputs.size(), std::size(expected));
  for (size_t i = 0; i < inputs.size(); i++) {
    EXPECT_EQ(inputs[i].kind, expected[i].kind) << i;
    EXPECT_EQ(inputs[i].id, expected[i].id) << i;
    EXPECT_EQ(inputs[i].at, expected[i].at) << i;
  }
  EXPECT_EQ(inputs[6].key, Key::left);
  EXPECT_TRUE(inputs[6].shift);
  EXPECT_EQ(inputs[7].key, Key::selectAll);
  EXPECT_EQ(inputs[8].text, "\xE5\x9F\x8E");
}
