// From the logo into loading: the login screen's opening, and the sign-in with every server on this machine.
#include <benchmark/benchmark.h>

#include <chrono>

#include "common/Client.h"
#include "common/Hand.h"
#include "common/userSettings.h"
#include "engine/draw/Window.h"
#include "folders.h"
#include "login/login.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/state/login.h"
#include "practice/PracticeServer.h"
#include "protocol/Connection.h"

namespace {

template <class F>
double seconds(F work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Somebody at a screen of his own, with the practice server beside him.
class Player {
 public:
  ~Player() { gameConn().close(); }

  void frame() {
    server_.poll();
    engine_.update();
    client_.poll();
    engine_.draw(window_.width(), window_.height());
    window_.present();
  }
  template <class Done>
  void until(Done done) {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!done()) {
      if (std::chrono::steady_clock::now() > limit) throw std::runtime_error("waited in vain");
      frame();
    }
  }

 private:
  PracticeServer server_;
  Window window_{{.title = "bench", .offscreen = true}};
  Engine engine_{{.writable = std::filesystem::temp_directory_path() / "bench_login",
                  .resources = {RESOURCE_DIR, GENERATED_RESOURCE_DIR},
                  .audible = false}};
  Client client_{{.language = "en", .accountServerUrl = server_.url(), .secretService = false}};

 public:
  Hand hand;
};

void openLoginScreen(benchmark::State& state) {
  Player player;
  const auto open = [&] {
    openLogin();
    player.frame();
  };
  state.counters["first_ms"] = 1000 * seconds(open);  // its pictures and letters are made
  for (auto _ : state) state.SetIterationTime(seconds(open));
}
BENCHMARK(openLoginScreen)->UseManualTime()->Unit(benchmark::kMillisecond);

/// From the tap to the loading screen: account server, connection, game server.
void signIn(benchmark::State& state) {
  Player player;
  client().settings.saveLastServer({}, {}, "23");
  client().settings.setLastAccount("player");
  client().settings.setUserPassword("player");
  for (auto _ : state) {
    openLogin();
    player.until([] { return !loginState().servsers.empty(); });
    state.SetIterationTime(seconds([&] {
      player.hand.tap("Button_begin");
      player.until([&] { return player.hand.shows("loadingLayer"); });
    }));
  }
}
BENCHMARK(signIn)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
