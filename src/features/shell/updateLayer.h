#pragma once

#include <filesystem>
#include <string>

#include "common/View.h"
#include "engine/ui/Bar.h"

/// Where newer content is installed.
std::filesystem::path updateStoragePath();

/// Asks whether this version of the app may still play, then fetches newer content: pictures, texts, tables
/// and sounds that stand in for those of the package from the next start on. Nothing of it is run as code.
class updateLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void onEnter() override { checkWhiteList(); }
  void checkWhiteList();
  void showAppUpdate(const Value& cn);
  void checkUpdate();
  void compare(const std::string& version);
  void askForSize(const std::string& folder, Callback<void()> otherwise);
  void download(const std::string& url);
  void install(const std::filesystem::path& archive);
  void enterGame();

  void say(TextId id) { setText("Text_Update", id); }
  /// Begins again in a moment; after a few times only when the player says so.
  void tryAgain(TextId because = "noConnection"_text);
  void askToTryAgain(TextId id);

  HttpRequest request_;
  std::string verUrl_, cdn_, newVersion_;
  int neterrorTimes_ = 0;
  Bar& bar_ = widget<Bar>("LoadingBar_Update");
};
