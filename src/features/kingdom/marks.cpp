// The court's marks on the cross server's map, which everybody sees.
#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/TextField.h"
#include "kingdom/kingdom.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/mapGeometry.h"
#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/alliance.h"

namespace {

// Shared by both windows below, so a place reads the same in each: tile 12, 30 becomes "(12,30)".
std::string placeText(Tile tile) { return fmt::format("({},{})", tile.x, tile.y); }

class mapMarkKing final : public View {
 public:
  using View::View;
  // The tile is kept as well as shown, because mark() later sends it to the server.
  void setMarkTile(Tile tile) {
    tile_ = tile;
    setText("Text_Crood", placeText(tile));
  }

 private:
  void init() override {
    closeOn({"btn_cancel", "fixLayout"});
    onClick("btn_ok", [this] { mark(); });
  }
  // A player whose officeDegree is zero gets a tip and the window stays. An officer's tap closes
  // it in either case, even when the text was empty and nothing was sent.
  void mark() {
    if (!user().officeDegree) return showTip("onlyOfficersCanSetMarks"_text);
    // The check for emptiness comes after cleaning, so input of which cleaning leaves nothing is
    // not sent.
    const std::string text = me::cleanInputText(widget<TextField>("TextField_1").text());
    if (text.empty())
      showTip("writeSomethingFirst"_text);
    else
      sendCommand(build::MAP_MARK_KING(tile_.x, tile_.y, text));
    close();
  }

  Tile tile_;
};

class mapSetMarkKing final : public View {
 public:
  using View::View;
  void initWithData(const kingMark& mark);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

void mapSetMarkKing::initWithData(const kingMark& mark) {
  const Tile tile{mark.x, mark.y};
  setText("Text_Crood", placeText(tile));
  setText("Text_Owner", withAlliance(mark.familyName, mark.playerName));
  setText("Text_Desc", mark.txt);
  me::setBtnEnabled(widget("btn_del"), mark.mine);
  // The tile is captured by value, since the mark is a reference that need not live until the tap.
  onClick("btn_go", [this, tile] {
    jumpToWorldPos(tile);
    close();
  });
  onClick("btn_del", [this] {
    confirmThen("askDeleteMark"_text, own([this] {
                  // Deleting is the same command as setting, with -1, -1 for the place and no
                  // text.
                  sendCommand(build::MAP_MARK_KING(-1, -1, ""));  // everybody has one mark
                  close();
                }));
  });
}

}  // namespace

void openKingMark(Tile tile) {
  if (const auto mark = kingdomState().markKingPos[me::tileToKey(tile)])
    winMgr::openOnce<mapSetMarkKing>([&](mapSetMarkKing& window) { window.initWithData(*mark); });
  else
    winMgr::openOnce<mapMarkKing>([tile](mapMarkKing& window) { window.setMarkTile(tile); });
}
