/*
 * Shows one type of warship in a window: showWarship takes the row that newShip gives for the
 * type, and setData fills name, ship and values from it.
 */
#include "common/winMgr.h"
#include "rules/ships.h"
#include "ship/cells.h"
#include "ship/ship.h"

namespace {

/// A warship that the player can win.
class WarShipShowView final : public View {
 public:
  using View::View;
  void setData(const Value& row) {
    setText("text_name", row["name"].toText());
    showShip(*this, row["type"].toInt());
    showShipValues(*this, row);
  }

 private:
  void init() override { closeOn({"btn_close", "fixLayout"}); }
};

}  // namespace

void showWarship(int64_t type) {
  winMgr::openOnce<WarShipShowView>([type](WarShipShowView& window) { window.setData(newShip(type)); });
}
