/*
 * Lists the marches that threaten the player and leads to the places involved. The view refills
 * its list from rallyState().warningList; fill() turns a warning into a row, with marchLooks
 * giving icon, texts and color by status. A tap on the row goes to where the march comes from, a
 * tap on its title to the place it threatens, both through visit(). Warnings about a mine take
 * another path, since their numbers are no coordinates of the map.
 */
#include <fmt/format.h>

#include "activity/activity.h"
#include "common/Client.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/gotoTile.h"
#include "common/notices/noticeTexts.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "model/records/rallies.h"
#include "model/state/rallies.h"
#include "protocol/Connection.h"
#include "protocol/codes.h"
#include "world/world.h"

namespace {

using Warning = std::shared_ptr<const warningData>;

/// How each kind of march is told of.
struct MarchLook {
  int64_t status;
  std::string_view icon;
  TextId title, text;
  Color color;
};
constexpr Color danger{0xff, 0x6a, 0x5a};
// The row with status 0 has to stay last, because fill() takes the last row for a status that it
// doesn't find. New kinds go above it.
constexpr MarchLook marchLooks[] = {
    {50, "zhanbao_icon_zhencha.png", "scoutsNear"_text, "scoutsWantToSee"_text, {}},
    {TROOP_STATE_RALLY_JOINED, "jihuo_tubiao_jilv_jingong.png", "rallyAgainst"_text, "severalLordsMarch"_text,
     danger},
    {TROOP_STATE_DIGORE, "zhanbao_icon_jinggong.png", "attackOnYourMine"_text, "mineUnderAttack"_text,
     danger},
    {0, "zhanbao_icon_jinggong.png", "attackOnPlace"_text, "callTroopsOrHelp"_text, danger},  // all others
};

std::string placeText(int64_t x, int64_t y) { return fmt::format("({},{})", x, y); }

/// Who marches on the player, and when they arrive.
class warningView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  // Posted on leaving, however the view was closed.
  void onExit() override { client().events.post(News::warningsSeen); }
  void fill(Row& row, const warningData& warning);
  void visit(const warningData& warning, Tile tile);

  TableList<Warning> warnings_{*this,
                               "Node_list",
                               "warningItem",
                               [this](Row& row, const Warning& warning) { fill(row, *warning); },
                               {.tap =
                                    [this](Row&, const Warning& warning) {
                                      visit(*warning, {warning->ox, warning->oy});
                                    },
                                .empty = "nobodyMarchesOnYou"_text}};
};

void warningView::init() {
  closeOn({"close"});
  shows([this] { warnings_.setRecords(rallyState().warningList); });
}

void warningView::fill(Row& row, const warningData& warning) {
  const MarchLook* look = std::ranges::find(marchLooks, warning.status, &MarchLook::status);
  if (look == std::end(marchLooks)) look = std::end(marchLooks) - 1;
  // For a mine, x and y give a place inside it, so further down the location stays empty and the
  // description takes the two numbers themselves.
  const bool isMine = warning.status == TROOP_STATE_DIGORE, toCity = bool(warning.city);
  const std::string family = warning.family.empty() ? "" : fmt::format("({})", warning.family),
                    target = toCity ? "yourCity"_text
                                    : "yourLandOnWay"_text + wordSpace() + placeText(warning.x, warning.y);
  row.widget<Image>("Image_state").setPicture(look->icon);
  auto& title = row.widget<Text>("Text_state");
  title.setText(formatText(look->title, target));
  title.setColor(look->color);
  row.setText("Text_star_time", timeAgoText(warning.time.toNumber()));
  row.setText("Text_name", (isMine ? warning.shorName : "") + family + warning.name);
  row.setText("Text_location", isMine ? "" : placeText(warning.ox, warning.oy));
  row.setText("Text_desc",
              isMine ? formatText(look->text, warning.x, warning.y)
                     : formatText(look->text, formatText(toCity ? "yourCity"_text : "yourLandOnWay"_text)));
  // When the time runs out, forgetOldWarnings is called.
  countDown(row.widget<Text>("Text_arrive_time"), warning.countTime, {.onEnd = forgetOldWarnings});
  // The warning is captured as a copy, so the handler doesn't depend on the list, which a refill
  // can replace.
  row.onClick("Text_state", [this, warning] { visit(warning, {warning.x, warning.y}); });
}

/// The mine is no place of the map.
void warningView::visit(const warningData& warning, Tile tile) {
  // The given tile is ignored for a mine. x and y count from 1 and become one index from 0, with
  // five places in a row: x 2 and y 3 give 1 * 5 + 2 = 7.
  if (warning.status == TROOP_STATE_DIGORE) {
    constexpr int64_t inRow = 5;
    return openMine(warning.ox, (warning.x - 1) * inRow + warning.y - 1);
  }
  // If the map can't be entered, the view stays open and nothing happens.
  if (!canEnterWorldMap()) return;
  close();
  gotoTile(tile);
}

}  // namespace

void openWarnings() { winMgr::openOnce<warningView>(); }
