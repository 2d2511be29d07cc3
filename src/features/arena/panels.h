// What the arena's main window shows of each stage.
#pragma once

#include "common/blocks/TabBar.h"

struct Tournament;

/// It stays while the stage does.
class PvpPanel : public View {
 public:
  using View::View;
  virtual void show(const Tournament& tournament) = 0;
  /// Whether the player looks at that division.
  virtual bool isOf(int64_t) const { return true; }

 protected:
  /// How the stage stands, on "node_rich".
  void showStatus(const Tournament& tournament);
};

/// One of a division, with tabs that lead to the others.
class DivisionPanel : public PvpPanel {
 public:
  explicit DivisionPanel(Node& node);
  bool isOf(int64_t group) const override;

 protected:
  /// Marks its tab. False if it was shown already.
  bool showDivision(const Tournament& tournament);
  int64_t group() const { return group_; }

 private:
  int64_t group_ = 0;
  bool history_ = false;
  TabBar divisions_;
};

PvpPanel& addPanel(Node& place, int64_t stage);
PvpPanel& addBracket(Node& place);
template <class T>
PvpPanel& addPanelOf(Node& place) {
  auto panel = engine().layouts.load(className<T>());
  panel->setName(std::string(className<T>()));
  return viewOn<T>(place.add(std::move(panel)));
}
