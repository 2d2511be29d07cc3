// A signed-in player without a screen, whom nobody answers: for what sends very many messages.
#pragma once

#include <filesystem>

#include "engine/core/Engine.h"
#include "folders.h"
#include "model/State.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "protocol/Connection.h"

// Shows nothing and keeps nothing. Its overrides are private because they are called through Host.
class Silence final : public Host {
  std::string text(TextId id, const std::vector<std::string>&) override { return std::string(id.name()); }
  std::string resolveTextByMode(const Value& text, int64_t) override { return text.toText(); }
  void showTip(const std::string&, std::string_view) override {}
  void showConfirm(const std::string&, Owned<void(bool)> answer, bool) override {
    // Each question is answered with yes before the call returns, so no test run stops at a box.
    if (answer) answer(true);
  }
  std::shared_ptr<void> wait() override { return {}; }
};

// The members are built from top to bottom: the engine first, and the model after the host and the
// connections it refers to.
struct SilentPlayer {
  Engine engine{{.writable = std::filesystem::temp_directory_path() / "silent_player",
                 .resources = {RESOURCE_DIR, GENERATED_RESOURCE_DIR},
                 .clock = Clock(1'700'000'000'000),
                 .draws = false,
                 .audible = false,
                 .seed = 1}};
  Silence host;
  Connections connections;
  UserDataModel model{host, connections};

  SilentPlayer() {
    // Both connections drop what is sent, so long runs pile up no messages.
    gameConn().onSend = crossConn().onSend = [](const Message&) {};
  }
  /// Forgets the account, not the configuration.
  void beginAnew() {
    ::state() = {};
    // The model object itself stays, and with it its listeners.
    mapRecords() = {};
    model.serverTime = {};
    model.msgControlQueue.clear();
  }
};
