#pragma once

#include <set>
#include <string>

#include "common/notices/feedback.h"
#include "engine/core/Node.h"
#include "shell/NetResMgr.h"

/// Works through the list of resources that come over the network while the player goes on: archives are
/// unpacked, and what has arrived leaves the list, so that the next start skips it. A required one that can't
/// be had ends the game.
class BackDownloadMgr final : public Controller {
 public:
  explicit BackDownloadMgr(Node& node);

  void checkAndDownload();
  /// Keeps the player waiting until all required ones are there.
  void waitRequired();
  size_t requiredCount() const { return index_["require_files"].size(); }

 private:
  void arrived(const Value& item, const std::filesystem::path& file);
  void inPlace(const Value& item);
  void failed(const Value& item, const std::filesystem::path& file);
  void showRequired();

  NetResMgr files_;
  std::filesystem::path indexFile_;
  Value index_;
  std::set<std::string> underWay_;
  WaitToken waiting_;  // for required ones
  bool isOver_ = false;
};
