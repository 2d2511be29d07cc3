// Where the player tells others of a place.
#include <fmt/format.h>

#include "common/View.h"
#include "common/winMgr.h"
#include "lord/lord.h"
#include "mail/mail.h"

namespace {

class sharePosView final : public View {
 public:
  using View::View;
  void initWithData(Tile tile) {
    // The kinds are those of shareToChannel: 1 goes to the world channel and 2 to the alliance.
    // Tile 12, 34 becomes the text "12,34", which waits in the chat's input until the player sends
    // it.
    for (const int kind : {1, 2})
      onClick(fmt::format("share_btn_{}", kind), [this, kind, text = fmt::format("{},{}", tile.x, tile.y)] {
        close();
        shareToChannel(text, kind);
      });
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

}  // namespace

void openSharePosition(Tile tile) {
  winMgr::openOnce<sharePosView>([tile](sharePosView& window) { window.initWithData(tile); });
}
