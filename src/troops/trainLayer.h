#pragma once

#include "common/blocks/TableList.h"
#include "model/records/buildings.h"
#include "troops/BatchOrder.h"

/// Soldiers are chosen and trained, at the gate traps; while a batch runs, how far it has come.
class trainLayer final : public View {
 public:
  using View::View;
  void setBuilding(int64_t plot);
  /// A task asks for soldiers of that kind.
  void pointAt(int64_t soldier);

 private:
  /// What the building shows.
  struct Kind {
    int64_t sid = 0, level = 0;  // of the building, that it still has to reach
    const Value& row() const { return cfgStore().row(CfgType::CFG_SOLDIER, sid); }
    bool isTrap() const;
    int64_t owned() const;
  };

  void init() override;
  bool isIdle() const { return building_ && building_->state == BUILD_STATE_NORMAL; }
  bool canBePromoted(const Kind& kind) const;
  void fill(Row& row, const Kind& kind);
  void tap(const Kind& kind);
  void choose(const Kind& kind);
  int64_t showLimit();
  void order(int64_t count, bool atOnce);

  void showTraining();
  int64_t gemsToFinish() const;
  void finishNow();

  int64_t plot_ = 0, soldier_ = 0;
  std::shared_ptr<buildingData> building_;
  TableList<Kind> kinds_{*this,
                         "border",
                         "trainItem",
                         [this](Row& row, const Kind& kind) { fill(row, kind); },
                         {.tap = [this](Row&, const Kind& kind) { tap(kind); },
                          .key = [](const Kind& kind) { return Value(kind.sid); }}};
  BatchOrder batch_{*this, own([this](int64_t count, bool atOnce) { order(count, atOnce); })};
};
