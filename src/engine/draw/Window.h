// The window of the system: opens it, shows frames in it, and tells what fingers, mouse and keyboard do.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/geometry.h"

enum class Key {
  none,
  enter,
  escape,
  backspace,
  remove,
  tab,
  left,
  right,
  up,
  down,
  home,
  end,
  pageUp,
  pageDown,
  selectAll  // Ctrl+A
};

/// Something that the player or the system did.
struct Input {
  enum class Kind {
    touchBegan,  // id, at; the mouse is finger 0
    touchMoved,
    touchEnded,
    wheel,        // at, by (lines)
    key,          // key, shift; again while it is held
    text,         // typed or pasted
    composition,  // text that an input method is still working on; empty when it is done
    focusLost,
    focusGained,
    resized,
    quit,
  };
  Kind kind;
  int id = 0;
  Vec2 at{};  // points of the view, y up
  Vec2 by{};
  Key key{};
  bool shift = false;
  std::string text{};
};

class Window {
 public:
  struct Options {
    std::string title;
    Size view{1280, 720};    // what is drawn, in points; bars fill the rest of the window
    bool offscreen = false;  // draws without showing anything, as it also does where there is no display
  };
  /// Throws a std::runtime_error that says why no window can be opened.
  explicit Window(Options options);
  ~Window();

  /// What has happened since the last call.
  std::vector<Input> poll();
  /// Shows what was drawn.
  void present();
  /// There is no display.
  bool offscreen() const;
  bool minimised() const;
  /// In pixels.
  int width() const;
  int height() const;

  /// Text and composition come only in between; the candidates of input methods stand beside the field.
  void startTextInput(const Rect& field);
  void stopTextInput();
  void copyToClipboard(const std::string& text);

 private:
  struct Inside;
  std::unique_ptr<Inside> inside_;
};
