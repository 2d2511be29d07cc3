// Puts the client together: window, engine, one run after another, and the frame loop.
#include <fcntl.h>
#include <fmt/format.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string>
#include <thread>

#include "common/Client.h"
#include "common/Script.h"
#include "common/phone/phoneCalls.h"
#include "common/userSettings.h"
#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "engine/draw/Window.h"
#include "engine/ui/TextField.h"
#include "folders.h"
#include "shell/shell.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* usage = R"(The game's client.

  --folder DIR       where settings and downloads are kept
  --server URL       the account server
  --platform NAME    windows, android, iphone, ipad or mac: the phone that the client believes to run on
  --language CODE    cn, en, tn or yn, until the player chooses one
  --update           look for new content before the login
  --script FILE      play by itself; src/common/Script.h lists the commands
  --shots DIR        where a script's pictures go
  --offscreen        open no window
  --height POINTS    of the view, which is 1280 wide: 590 for a long phone, 960 for a tablet
  --draw NAME FILE   draw a layout ("vaa.csb") to a PNG file, and end
)";

struct Arguments {
  fs::path folder;
  // `layout` and `picture` are set together by --draw. A layout that isn't empty makes run() draw
  // it once and end.
  std::string script, shots = "shots", layout, picture;
  bool offscreen = false;
  // --height is kept between 400 and 1300. A value that is no number reads as 0 and so becomes
  // 400.
  double height = 720;
  Client::Options client;
};

fs::path defaultFolder() {
  // A variable that is set but empty counts as missing. Without HOME as well, the folder lies
  // below the current directory.
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return fs::path(data) / "walled-city";
  const char* home = std::getenv("HOME");
  return fs::path(home ? home : ".") / ".local/share/walled-city";
}

/// The first that no other game uses: whoever plays beside somebody else has settings of his own.
fs::path freeFolder() {
  fs::path folder = defaultFolder();
  for (int player = 2;; ++player) {
    // An error here needs no handling of its own: if the folder can't be made, the lock file can't
    // be opened either, and the loop ends below.
    std::error_code ignored;
    fs::create_directories(folder, ignored);
    // O_CLOEXEC keeps the lock out of programs that the game starts; one that inherited it could
    // hold the folder after the game has ended.
    const int lock = open((folder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    // The descriptor is left open on purpose, since closing it would give up the lock. LOCK_NB
    // makes a folder in use fail at once instead of waiting. If the lock file can't be opened, the
    // folder is used without a lock.
    if (lock < 0 || flock(lock, LOCK_EX | LOCK_NB) == 0) return folder;  // until the game ends
    close(lock);
    // The further folders lie inside the default one: player2, then player3 and so on, until one
    // is free.
    folder = defaultFolder() / fmt::format("player{}", player);
  }
}

Arguments read(int count, char** texts) {
  Arguments arguments;
  for (int i = 1; i < count; i++) {
    std::string name = texts[i];
    // Moves the loop's own counter on, so that the value isn't read as the next argument. If there
    // is none, the exception ends the program with code 2.
    auto next = [&]() -> std::string {
      if (++i >= count) throw std::runtime_error(name + " needs a value");
      return texts[i];
    };
    if (name == "--folder")
      arguments.folder = next();
    else if (name == "--server")
      arguments.client.accountServerUrl = next();
    else if (name == "--language")
      arguments.client.language = next();
    else if (name == "--update")
      arguments.client.hotUpdateEnabled = true;
    else if (name == "--script")
      arguments.script = next();
    else if (name == "--shots")
      arguments.shots = next();
    else if (name == "--offscreen")
      arguments.offscreen = true;
    else if (name == "--height")
      arguments.height = std::clamp(std::atof(next().c_str()), 400.0, 1300.0);
    else if (name == "--draw")
      arguments.layout = next(), arguments.picture = next();
    else if (name == "--platform") {
      std::string platform = next();
      // In the order of the Platform enumerators, as the position found is cast to one: "ipad" is
      // 3.
      constexpr std::string_view names[] = {"windows", "android", "iphone", "ipad", "mac"};
      auto found = std::find(std::begin(names), std::end(names), platform);
      if (found == std::end(names)) throw std::runtime_error("there is no platform " + platform);
      arguments.client.platform = Platform(found - std::begin(names));
    } else if (name == "--help") {
      std::fputs(usage, stdout);
      std::exit(0);
    } else {
      throw std::runtime_error(fmt::format("unknown argument {}\n\n{}", name, usage));
    }
  }
  // Only without --folder is a free one looked for and locked. A folder that is given is taken as
  // it is.
  if (arguments.folder.empty()) arguments.folder = freeFolder();
  return arguments;
}

void feed(const Input& input) {
  Touches& touches = engine().touches;
  TextField* field = engine().focus.get();
  switch (input.kind) {
    case Input::Kind::touchBegan:
      return touches.began(input.id, input.at);
    case Input::Kind::touchMoved:
      return touches.moved(input.id, input.at);
    case Input::Kind::touchEnded:
      return touches.ended(input.id, input.at);
    case Input::Kind::wheel:
      return touches.wheel(input.at, input.by);
    case Input::Kind::text:
      // Without a focused field the text is dropped.
      return field ? field->type(input.text) : void();
    case Input::Kind::composition:
      return field ? field->compose(input.text) : void();
    case Input::Kind::key:
      // A focused field gets every key, escape included. Escape asks about leaving the game only
      // when no field has the focus.
      if (field) return field->press(input.key, input.shift);
      return input.key == Key::escape ? askExitGame() : void();
    case Input::Kind::focusLost:
      return touches.cancelAll(), client().sounds.enterBackground();
    case Input::Kind::focusGained:
      return onShareReturn(), client().sounds.enterForeground();
    case Input::Kind::quit:
      return client().leave(false);
    // Nothing to do here, because run() asks the window for its size at each drawing.
    case Input::Kind::resized:
      return;
  }
}

/// The keyboard opens with a field's focus and closes with it.
void followFocus(Window& window, Weak<TextField>& typing) {
  // Called in each frame, but the window hears of it only when the focus has changed. Going from
  // one field to another starts the input again at the new caret, without stopping it between.
  if (typing == engine().focus) return;
  typing = engine().focus;
  if (typing)
    window.startTextInput(typing->caretOnScreen());
  else
    window.stopTextInput();
}

// Returns 0 at a normal end and 1 if the script failed. Exceptions are left to main, which returns
// 2.
int run(const Arguments& arguments) {
  Window window({.title = "Walled City",
                 .view = {1280, arguments.height},
                 .offscreen = arguments.offscreen || !arguments.layout.empty()});
  // Made outside the loop, like the window, so that a script goes on where it was when the game
  // starts over.
  std::unique_ptr<Script> script;
  if (!arguments.script.empty()) script = std::make_unique<Script>(arguments.script, arguments.shots);
  // Each round has an engine and a client of its own, so nothing in them is carried over. The
  // client is made after the engine and therefore destroyed before it.
  for (bool again = true; again;) {
    Engine engine({.writable = arguments.folder,
                   .resources = {RESOURCE_DIR, GENERATED_RESOURCE_DIR},
                   .screen = {1280, arguments.height}});
    engine.clock.losesMissedTime = script != nullptr;
    Client client(arguments.client);
    // Draws the one layout and returns before the logo, so neither the login nor the frame loop is
    // reached.
    if (!arguments.layout.empty()) {
      engine.runScene(engine.layouts.load(arguments.layout));
      engine.draw(window.width(), window.height());
      if (!engine.canvas.savePng(arguments.picture))
        throw std::runtime_error("can't write " + arguments.picture);
      return 0;
    }
    openLogo();
    Weak<TextField> typing;
    for (int64_t frame = 0; !client.left(); frame++) {
      // Read in each frame, so a changed setting counts from the next one: 33 ms are about 30
      // frames a second, 16 ms about 60.
      const bool sparesBattery = client.settings.getSmMode() == "sm";  // by half of the frames
      auto frameEnd =
          std::chrono::steady_clock::now() + std::chrono::microseconds(sparesBattery ? 33'000 : 16'000);
      // The input comes first and the focus right after it, so a tap on a field opens the keyboard
      // in the same frame, and update() already works with what the player did.
      for (const Input& input : window.poll()) feed(input);
      followFocus(window, typing);
      engine.update();
      client.poll();
      // A script that has ended only marks the client as left. The rest of this frame still runs,
      // and the loop's condition then ends it.
      if (script && !script->step()) client.leave(false);
      // Without a display the processor draws, which takes most of its time; nobody sees what is between
      // pictures.
      const bool isSeen =
          script ? !window.offscreen() || script->takesPicture() || frame % 15 == 0 : !window.minimised();
      // A script without a window draws the frames 0, 15, 30 and so on, and those in which it
      // takes a picture. drawn() has to follow the drawing, which it is told about.
      if (isSeen) {
        engine.draw(window.width(), window.height());
        if (script) script->drawn();
        window.present();
      }
      // The end was set before the work began, so only what is left is slept: after 10 ms of work
      // in a frame of 16, 6 ms. A frame that is late goes on at once.
      std::this_thread::sleep_until(frameEnd);
    }
    // Has to be asked here, as the client is destroyed at the end of this round.
    again = client.again();
  }
  if (!script || script->failure().empty()) return 0;
  sayLine(script->failure());
  return 1;
}

}  // namespace

int main(int count, char** texts) {
  try {
    return run(read(count, texts));
  } catch (const std::exception& problem) {
    sayLine(problem.what());
    return 2;
  }
}
