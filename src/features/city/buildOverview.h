#pragma once

#include "city/CityPart.h"
#include "city/overviewRows.h"
#include "common/blocks/TableList.h"

/// The panel at the left edge of the HUD that lists what the buildings do. A tap on a row leads to the
/// building and goes on from there. While it is closed, its button tells whether the player could act.
class buildOverview final : public CityPart {
 public:
  using CityPart::CityPart;

  void toggleOpen();
  bool isOpen() const { return isOpen_; }

 private:
  void init() override;
  void onHide() override;
  void refresh();
  void fill(Row& cell, const OverviewRow& row);
  void jumpTo(const OverviewRow& row);

  bool isOpen_ = false;
  Node& panel_ = widget("fixLayout");
  TableList<OverviewRow> rows_{
      *this,
      "Panel",
      "cell",
      [this](Row& cell, const OverviewRow& row) { fill(cell, row); },
      {.tap = [this](Row&, const OverviewRow& row) { jumpTo(row); },
       .kind = [](const OverviewRow& row) { return row.kind == OverviewRow::header ? "cell1" : "cell"; }}};
};
