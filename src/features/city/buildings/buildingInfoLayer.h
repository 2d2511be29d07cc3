#pragma once

#include "common/View.h"

class MessageBox;
class buildingObj;

/// What a kind of building is, and what its levels give.
class buildingInfoLayer final : public View {
 public:
  using View::View;

  /// Of a BUILDING row, with its level marked or another one.
  void setBuildingInfo(const Value& row) { setBuildingInfo(row, row["level"].toInt()); }
  /// One of the city: also what it does at the moment, which can be called off, and what it produces.
  void setBuilding(buildingObj& building);

 private:
  void init() override;
  void setBuildingInfo(const Value& row, int64_t level);
  void refresh();
  void showLevels(const Value& row, int64_t level);
  void showState();
  void showOutput();
  void askToCancel();

  Weak<buildingObj> building_;
  Weak<MessageBox> question_;  // whether its work is to be called off
  int64_t level_ = -1;
};
