/*
 * Opens an SDL window with an OpenGL ES 2 context, or draws offscreen when there is no usable
 * display, and translates SDL's events into Inputs. The view has a fixed size in points and is
 * shown as large as fits, centred in the window; Inside::scale() and place() hold that mapping,
 * and startTextInput() reverses it. The drawable size is measured at the start and again when
 * poll() meets a size change, so width() and height() follow only as events are polled. After
 * drawing a frame, present() shows it.
 */
#include "engine/draw/Window.h"

#include <GLES2/gl2.h>
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <cstdlib>
#include <stdexcept>

#include "engine/core/report.h"

namespace {

// Only keys that control something; written characters arrive as SDL_TEXTINPUT.
Key keyOf(SDL_Keycode code) {
  switch (code) {
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
      return Key::enter;
    case SDLK_ESCAPE:
    // The back button on Android.
    case SDLK_AC_BACK:
      return Key::escape;
    case SDLK_BACKSPACE:
      return Key::backspace;
    case SDLK_DELETE:
      return Key::remove;
    case SDLK_TAB:
      return Key::tab;
    case SDLK_LEFT:
      return Key::left;
    case SDLK_RIGHT:
      return Key::right;
    case SDLK_UP:
      return Key::up;
    case SDLK_DOWN:
      return Key::down;
    case SDLK_HOME:
      return Key::home;
    case SDLK_END:
      return Key::end;
    case SDLK_PAGEUP:
      return Key::pageUp;
    case SDLK_PAGEDOWN:
      return Key::pageDown;
    default:
      return Key::none;
  }
}

// Needs the video subsystem to be running, as SDL has no current driver before that.
bool drawsOffscreen() { return std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen"; }

// Tries the real display first unless offscreen was asked for, and falls back with a message.
// Throws only when drawing offscreen fails as well.
void startVideo(bool offscreen) {
  const bool display =
      std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY") || std::getenv("SDL_VIDEODRIVER");
  if (!offscreen && display) {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) {
      // SDL turns to that by itself.
      if (drawsOffscreen()) sayLine("The display can't be used; drawing offscreen");
      return;
    }
    sayLine(fmt::format("The display can't be used ({}); drawing offscreen", SDL_GetError()));
  } else if (!offscreen) {
    sayLine("There is no display; drawing offscreen");
  }
  // The override priority makes this win over an SDL_VIDEODRIVER set in the environment.
  SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
    throw std::runtime_error(fmt::format("Can't draw offscreen: {}", SDL_GetError()));
}

}  // namespace

using Kind = Input::Kind;

struct Window::Inside {
  Size view;
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  bool offscreen = false;
  int width = 0, height = 0;          // pixels
  std::vector<SDL_FingerID> fingers;  // finger n has the id n + 1; 0 marks a free one

  // The context goes before its window, and both before the video subsystem. This also cleans up
  // when the constructor of Window throws halfway.
  ~Inside() {
    if (context) SDL_GL_DeleteContext(context);
    if (window) SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }

  // Pixels per point of the view. A view of 1280 by 720 in 1600 by 1200 pixels gets min(1.25,
  // 1.67) = 1.25, which leaves bars of 150 pixels above and below.
  double scale() const { return std::min(width / view.width, height / view.height); }

  /// From fractions of the window, y down, to points of the view.
  Vec2 place(double x, double y) const {
    // In that example, the place (0.5, 0.125) is the middle of the view's upper edge: (640, 720).
    // Places on the bars give points outside the view.
    return {(x * width - width / 2.0) / scale() + view.width / 2,
            (height / 2.0 - y * height) / scale() + view.height / 2};
  }
  // The mouse is told in window units, which differ from pixels on a high-density display;
  // fractions of the window are the same in both.
  Vec2 mouse(int x, int y) const {
    int windowWidth = 0, windowHeight = 0;
    SDL_GetWindowSize(window, &windowWidth, &windowHeight);
    return place(double(x) / windowWidth, double(y) / windowHeight);
  }

  // Gives each finger a small number that stays the same until it lifts. Id 0 is the mouse's, and
  // as a result here it means a finger whose beginning wasn't seen.
  int finger(SDL_FingerID id, bool down) {
    auto found = std::find(fingers.begin(), fingers.end(), id);
    if (found == fingers.end() && down) {
      // Takes the first released place: if fingers 1 and 2 are down and 1 lifts, the next finger
      // becomes 1 again.
      found = std::find(fingers.begin(), fingers.end(), free);
      if (found == fingers.end()) found = fingers.insert(found, id);
      *found = id;
    }
    return found == fingers.end() ? 0 : int(found - fingers.begin()) + 1;
  }
  static constexpr SDL_FingerID free = -1;

  void add(std::vector<Input>& inputs, const SDL_Event& event) {
    switch (event.type) {
      case SDL_QUIT:
        inputs.push_back({Kind::quit});
        break;
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) inputs.push_back({Kind::focusLost});
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) inputs.push_back({Kind::focusGained});
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
          // Measured before the input is added, so whoever handles it already finds the new size.
          measure();
          inputs.push_back({Kind::resized});
        }
        break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT)
          inputs.push_back({event.type == SDL_MOUSEBUTTONDOWN ? Kind::touchBegan : Kind::touchEnded, 0,
                            mouse(event.button.x, event.button.y)});
        break;
      case SDL_MOUSEMOTION:
        // Only dragging counts; without the left button held, no touch has begun.
        if (event.motion.state & SDL_BUTTON_LMASK)
          inputs.push_back({Kind::touchMoved, 0, mouse(event.motion.x, event.motion.y)});
        break;
      case SDL_MOUSEWHEEL:
        inputs.push_back({Kind::wheel,
                          0,
                          mouse(event.wheel.mouseX, event.wheel.mouseY),
                          {event.wheel.preciseX, event.wheel.preciseY}});
        break;
      case SDL_FINGERDOWN:
      case SDL_FINGERMOTION:
      case SDL_FINGERUP: {
        const int id = finger(event.tfinger.fingerId, event.type == SDL_FINGERDOWN);
        if (id == 0) break;
        inputs.push_back({event.type == SDL_FINGERDOWN ? Kind::touchBegan
                          : event.type == SDL_FINGERUP ? Kind::touchEnded
                                                       : Kind::touchMoved,
                          id, place(event.tfinger.x, event.tfinger.y)});
        // Released only after the id was used for the end of the touch.
        if (event.type == SDL_FINGERUP) fingers[id - 1] = free;
        break;
      }
      case SDL_KEYDOWN: {
        const auto& pressed = event.key.keysym;
        const bool isShortcut = pressed.mod & (KMOD_CTRL | KMOD_GUI);
        if (isShortcut && pressed.sym == SDLK_v) {
          // The clipboard text is SDL's allocation and must be freed in every case, also when no
          // text field is active and nothing is pasted.
          char* pasted = SDL_GetClipboardText();
          if (SDL_IsTextInputActive() && pasted && *pasted)
            inputs.push_back({.kind = Kind::text, .text = pasted});
          SDL_free(pasted);
        } else if (isShortcut && pressed.sym == SDLK_a) {
          inputs.push_back({.kind = Kind::key, .key = Key::selectAll});
        } else if (const Key key = keyOf(pressed.sym); key != Key::none) {
          inputs.push_back({.kind = Kind::key, .key = key, .shift = (pressed.mod & KMOD_SHIFT) != 0});
        }
        break;
      }
      case SDL_TEXTINPUT:
        inputs.push_back({.kind = Kind::text, .text = event.text.text});
        break;
      case SDL_TEXTEDITING:
        inputs.push_back({.kind = Kind::composition, .text = event.edit.text});
        break;
      case SDL_TEXTEDITING_EXT:
        inputs.push_back({.kind = Kind::composition, .text = event.editExt.text});
        // Unlike the text in the shorter event, this one is handed over to the receiver, who has
        // to free it.
        SDL_free(event.editExt.text);
        break;
      default:
        break;
    }
  }

  // In pixels, which can be more than the window's own units.
  void measure() { SDL_GL_GetDrawableSize(window, &width, &height); }
};

// The order matters: hints before the video subsystem starts, Inside only once it runs, since its
// destructor shuts it down, and the OpenGL attributes before the window is created.
Window::Window(Options options) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // fingers are told as such, not again as a mouse
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
  SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");
  SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
  startVideo(options.offscreen);
  inside_ = std::make_unique<Inside>();
  inside_->view = options.view;
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  inside_->window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                     int(options.view.width), int(options.view.height),
                                     SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  if (inside_->window) inside_->context = SDL_GL_CreateContext(inside_->window);
  // Without a window there is no context either, so one test covers both failures.
  if (!inside_->context)
    throw std::runtime_error(fmt::format("Can't open a window with OpenGL ES 2: {}", SDL_GetError()));
  SDL_GL_SetSwapInterval(1);
  // SDL may start with text input switched on; here it is on only between startTextInput() and
  // stopTextInput(), and pasting depends on it.
  SDL_StopTextInput();
  inside_->offscreen = drawsOffscreen();
  inside_->measure();
}

// Defined here, where Inside is complete, as its unique_ptr requires.
Window::~Window() = default;

// Empties SDL's queue and returns at once. One event may give no input at all, and the order is
// kept.
std::vector<Input> Window::poll() {
  std::vector<Input> inputs;
  SDL_Event event;
  while (SDL_PollEvent(&event)) inside_->add(inputs, event);
  return inputs;
}

void Window::present() {
  SDL_GL_SwapWindow(inside_->window);
  // Without a display nothing else waits for the renderer, and frames would pile up in memory.
  if (inside_->offscreen) glFinish();
}
bool Window::offscreen() const { return inside_->offscreen; }
bool Window::minimised() const { return SDL_GetWindowFlags(inside_->window) & SDL_WINDOW_MINIMIZED; }
int Window::width() const { return inside_->width; }
int Window::height() const { return inside_->height; }

// Tells the input method where the field lies, so that its suggestions can appear beside it.
void Window::startTextInput(const Rect& field) {
  int windowWidth = 0;
  SDL_GetWindowSize(inside_->window, &windowWidth, nullptr);
  // Back from points of the view to those of the window.
  const double scale = inside_->scale(), back = double(windowWidth) / inside_->width;
  const double x = (inside_->width - inside_->view.width * scale) / 2 + field.x * scale;
  // The view counts upwards and the window downwards, so the field's top edge gives y. In a view
  // of 1280 by 720 in 1600 by 1200 pixels, a top of 240 lies at 1050 - 300 = 750 pixels, or 375
  // window units.
  const double y = (inside_->height + inside_->view.height * scale) / 2 - field.top() * scale;
  const SDL_Rect rect{int(x * back), int(y * back), int(field.width * scale * back),
                      int(field.height * scale * back)};
  SDL_SetTextInputRect(&rect);
  SDL_StartTextInput();
}

void Window::stopTextInput() { SDL_StopTextInput(); }
void Window::copyToClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }
