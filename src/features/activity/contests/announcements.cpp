// Events that take place elsewhere: what they are about, and the way there.
#include "activity/ActivityPanel.h"
#include "activity/contests/rankings.h"
#include "common/gotoTile.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/state/map.h"
#include "model/text.h"
#include "protocol/build.h"
#include "world/world.h"

namespace {

/// When red packets rain.
class hongBao final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override { isRead_ = true; }
  // Nothing on this panel is set from the content, so an update has nothing to change.
  void refresh() override {}
};

/// A merchant whose discount shop opens for some hours.
class mysticalShipCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override { onClick("btn", openDiscountShop); }
  void refresh() override;

  // Drawn once for the panel, so that a refresh doesn't swap the tip while it is being read. The
  // remainder by the number of tips picks one: 7 with three tips gives index 1, the second.
  const size_t tip_ = engine().random();  // which of them
};

void mysticalShipCell::refresh() {
  showTimeLeft(until("countdown"), content()["open"].toInt() == 1 ? "endsIn"_text : "beginsIn"_text);
  const std::string notices = textOrTid(content()["notice"]);
  // An empty list has to be left out, since the remainder below would divide by zero.
  if (const auto tips = me::splitStr(notices, '|'); !tips.empty())
    setText("tipsTxt", std::string(tips[tip_ % tips.size()]));
  setText("txt1", me::formatThousands(content()["comsume"].toNumber()));
  // agio is the part of the price that is still paid: 0.75 gives 25 percent off. Without a value
  // it counts as 1, which gives 0 and shows the text for no discount.
  const double off = (1 - content()["agio"].toNumber(1)) * 100;
  setText("txt2", off == 0 ? "none"_text : me::formatNumber(off) + "percentOff"_text);
}

/// Beasts on the world map, and the way to the next one.
class searchBossCell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  void init() override {
    onClick("joinBtn", [this] { search(); });
  }
  void refresh() override;
  void search();
};

void searchBossCell::refresh() {
  const int64_t alive = content()["aliveNum"].toInt();
  showPreview(*this, "ListView_1", content()["showRwds"]);
  setText("tipsTxt", formatText("beastsOnMap"_text, alive));
  me::setBtnEnabled(widget("joinBtn"), alive > 0);
}

// Asks the server for a beast near a starting tile and goes to the first one in its answer. The
// panel is left only once there is a beast and the world map can be entered; otherwise it stays
// open.
void searchBossCell::search() {
  constexpr int64_t festivalBoss = 10;
  if (journey().isAway()) return showTip("notOnCrossServer"_text);
  // Starts from where the map stands if there is one, so that a repeated search follows the
  // player's view; otherwise from the player's own place.
  const Tile from = hasWorldMap() ? mapState().curMapCrood : Tile{user().x, user().y};
  request(build::MSG_RUNE_FIND_GUARD(0, festivalBoss, from.x, from.y, Value()), own([](const Value& c) {
            // With an empty list this is an empty value, which the next line takes as no beast
            // found.
            const Value& found = c["list"][0];
            if (!found) return showTip("noBeastNear"_text);
            if (!canEnterWorldMap()) return;
            closeActivities();
            gotoTile({found["x"].toInt(), found["y"].toInt()});
          }),
          {.fits = where("type", festivalBoss), .button = widget("joinBtn")});
}

const Activities<hongBao> packets{ACTIVITY_ID_HONG_BAO};
const Activities<mysticalShipCell> merchant{ACTIVITY_ID_MYSTICAL_SHIP};
const Activities<searchBossCell> beasts{ACTIVITY_ID_SEARCH_BOSS};

}  // namespace
