#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// A notice of the info bar; what its text is filled with.
struct InforNotice {
  int64_t id = 0;
  std::vector<std::string> text;
  int64_t time = 0;  // ms
  bool operator==(const InforNotice&) const = default;
};

/// What happened around the player: the last 20 notices, none older than six hours. The player's machine
/// keeps them. The info bars of the city and the map show them one at a time, the oldest first, and always
/// the same; whoever shows something of this listens for News::noticesChanged.
class InforNotices {
 public:
  void addInforNotice(int64_t id, std::vector<std::string> text);
  /// The newest first.
  const std::vector<InforNotice>& list();

  // ---- the info bar
  void openBar(bool on);
  bool isBarOpen() const { return open_; }
  void next();
  /// Nothing: there is no news.
  const std::optional<InforNotice>& shown() const { return shown_; }
  /// Those still to come.
  int unread() const { return int(unread_.size()); }

 private:
  void put(InforNotice notice);
  void dropOld();
  void load();

  std::vector<InforNotice> list_;
  std::vector<InforNotice> unread_;  // the oldest first
  std::optional<InforNotice> shown_;
  bool open_ = false, loaded_ = false;
};
