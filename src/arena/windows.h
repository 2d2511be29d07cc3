// The windows of the arena, for each other.
#pragma once

#include "arena/arena.h"
#include "common/View.h"
#include "common/blocks/TabBar.h"
#include "protocol/Value.h"

struct PvpSlotInfo;
struct Tournament;
class Row;

/// What the main window shows of a stage. It stays while the stage does.
class PvpPanel : public View {
 public:
  using View::View;
  virtual void show(const Tournament& tournament) = 0;

 protected:
  /// How the stage stands, on "node_rich".
  void showStatus(const Tournament& tournament);
};
/// One of a division, with tabs that lead to the others.
class DivisionPanel : public PvpPanel {
 public:
  explicit DivisionPanel(Node& node);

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

/// The matches of the stages before the bracket, as "matchRow" in a layout. `isFought`: at this moment;
/// `canOpen`: a tap on the score leads to the reports.
void fillMatch(Row& row, const Value& match, bool isFought, bool canOpen);

/// `history`: those of the tournament before.
void openSchedule(bool history);
void openRecords(bool history);
void openOwnReports(bool history);
void openReportsOf(const Value& match);
/// `versus`: "vs" of PVP_INFO.
void openBets(int64_t group, const Value& match, const Value& versus);
void openPlayerDetail(const PvpSlotInfo& player);

struct FormationAccess {
  bool isOpen = false;      // it may be changed
  bool isSignedUp = false;  // and then counts at once
};
void openFormation(FormationAccess access);
