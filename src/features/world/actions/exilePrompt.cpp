/*
 * Asks whether the city on a tile is to be driven out and, on agreement, sends the exile command
 * for its owner and closes both the tile menu and itself.
 */
#include "common/winMgr.h"
#include "model/Journey.h"
#include "model/records/map.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "rules/alliance.h"
#include "world/actions/tileActions.h"
#include "world/actions/tileMenu.h"

namespace {

/// Only those who lead an alliance drive others out of its land.
class exilePrompt final : public View {
 public:
  using View::View;
  void setOwner(const overLordData& owner) {
    setText("playerName", owner.name);
    me::setBtnEnabled(widget("btn2"), leadsAlliance());
    // The uid is copied into the handler, which runs long after the reference to the owner has
    // ended.
    onClick("btn2", [this, uid = owner.uid] {
      sendCommand(build::MSG_EXILE(uid));
      closeTileMenu();
      close();
    });
  }

 private:
  void init() override { closeOn({"fixLayout", "close", "btn1"}); }
};

}  // namespace

// Nothing opens when the tile has no cell data or nobody holds it.
void openExile(Tile city) {
  const auto cell = getCellData(city);
  const auto owner = cell ? cell->getOverLordData() : nullptr;
  if (owner) winMgr::openOnce<exilePrompt>([&](exilePrompt& prompt) { prompt.setOwner(*owner); });
}
