// Building, raising and naming a stronghold.
#include "common/blocks/RequirementList.h"
#include "common/blocks/gems.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/textCheck.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextField.h"
#include "items/items.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/WorldMapData.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/records/forts.h"
#include "model/text.h"
#include "protocol/build.h"
#include "world/lands/lands.h"
#include "world/lands/ownLand.h"

namespace {

// Passed with the order to upgrade when gems pay for all of it; the ordinary upgrade leaves it
// out.
constexpr int64_t onlyForGems = 1;

// The costs of a new stronghold or of the next level, in one window. hold_ decides between the
// two: null means building on tile_, otherwise that stronghold is raised.
class buildTradeLayer final : public View {
 public:
  using View::View;
  void setData(Tile tile, std::shared_ptr<const bastionData> hold);

 private:
  void init() override;
  void refresh();
  // The level to be paid for: 1 for a new stronghold, and 4 for one that stands at 3.
  int64_t level() const { return hold_ ? hold_->strongHoldLv + 1 : 1; }
  void showGain();

  RequirementList costs_{*this, "nlist_2"};
  Tile tile_;
  std::shared_ptr<const bastionData> hold_;
  // Worked out by refresh and spent by the gem button, so the tap costs what the label shows.
  int64_t gems_ = 0;
};

/// Gives the stronghold its first name, which orders it.
class bastionDialog final : public View {
 public:
  using View::View;
  void setPoint(Tile tile) {
    closeOn({"fixLayout", "close", "cancelBtn"});
    setText("question", formatText("askBuildStronghold"_text, tile.x, tile.y));
    onClick("okBtn", [this, tile] {
      std::string name = me::cleanInputText(widget<TextField>("Image_Input").text());
      // An empty input is allowed and gets a name made of the tile, such as "(12,34)" after the
      // general word. It goes through checkName like a typed one.
      if (name.empty())
        name = "aStronghold"_text + " (" + std::to_string(tile.x) + "," + std::to_string(tile.y) + ")";
      check_ = checkName(name, own([this, tile, name] {
                           sendCommand(build::WORLD_STRONG_HOLD_STRUCT(tile.x, tile.y, name));
                           // The window for costs lies beneath this dialog and is finished once
                           // the order is sent, so both are closed.
                           winMgr::removeWindowByName(className<buildTradeLayer>());
                           close();
                         }));
    });
  }

 private:
  HttpRequest check_;
};

void buildTradeLayer::init() {
  closeOn({"fixLayout", "close"});
  onClick("optBtn_create", [this] {
    winMgr::openOnce<bastionDialog>([this](bastionDialog& dialog) { dialog.setPoint(tile_); });
  });
  // The wait ends with the news of the stronghold and not with an answer of the order's own type.
  // The same news closes the window.
  const Waiting untilPaid{.answer = MsgType::WORLD_STRONG_HOLD_UPDATE};
  onClick("optBtn_lvup",
          [this, untilPaid] { request(build::WORLD_STRONG_HOLD_UPlEVEL(tile_.x, tile_.y), {}, untilPaid); });
  onClick("optBtn_lvup_imm", [this, untilPaid] {
    // Takes copies of the tile and the waiting rule instead of this, as the payment may finish
    // after the window is gone.
    const auto send = ownerless([tile = tile_, untilPaid] {
      request(build::WORLD_STRONG_HOLD_UPlEVEL(tile.x, tile.y, onlyForGems), {}, untilPaid);
    });
    spendGems(gems_, send);
  });
  onMessage(MsgType::WORLD_STRONG_HOLD_UPDATE, [this] { close(); });
}

void buildTradeLayer::setData(Tile tile, std::shared_ptr<const bastionData> hold) {
  tile_ = tile;
  hold_ = std::move(hold);
  // Asks hold_ and not the parameter, which is empty after the move. hold_ must also be set before
  // shows, whose refresh depends on it.
  const bool isNew = !hold_;
  setText("name", formatText(isNew ? "newStronghold"_text : "upgradeStronghold"_text));
  setText("Text_title_descri", formatText(isNew ? "costOfStronghold"_text : "costOfUpgrade"_text));
  for (const char* part : {"Node_desri_create", "Node_create"}) widget(part).setVisible(isNew);
  for (const char* part : {"Node_desri_lvup", "Node_lvup"}) widget(part).setVisible(!isNew);
  shows([this] { refresh(); });
}

// Sets the present level beside the next one. It reads hold_ without a check, so refresh calls it
// only for a stronghold that stands.
void buildTradeLayer::showGain() {
  const Value &now = hold_->getDef(), &then = strongholdRow(level());
  const auto show = [&](const char* node, const char* key, const char* unit) {
    // Writes each value as a gain with its unit, so a speed of 5 becomes "+5%".
    for (const auto& [text, row] : {std::pair{"Text_pre", &now}, {"Text_after", &then}})
      widgetBelow<Text>(widget(node), text).setText("+" + me::formatThousands((*row)[key].toNumber()) + unit);
  };
  show("Node_descri_hp", "defense", "");
  show("Node_descri_power", "num", "");
  show("Node_descri_speed", "speed", "%");
}

void buildTradeLayer::refresh() {
  if (hold_) {
    // Looked up anew by id, since the record may have been replaced or removed while the window
    // was open.
    hold_ = worldMapData().bastionData[hold_->id];
    if (!hold_ || hold_->state != bastionData::stands) return close();  // lost, or the upgrade has begun
    showGain();
  }
  const Value& row = strongholdRow(level());
  const bool canPay = costs_.show(neededResources(row));
  const double seconds = strongholdSeconds(row);
  const std::string time = me::formatTimeLeft(seconds / (1 + user().propertyValue["BuildTime"].toNumber()));
  widgetBelow<Text>(widget(hold_ ? "Node_lvup" : "Node_create"), "ntime").setText(time);
  // Missing resources block the two ordinary buttons. The gem button is left alone, as it does not
  // need them.
  for (const char* button : {"optBtn_create", "optBtn_lvup"}) me::setBtnEnabled(widget(button), canPay);
  // priceOf gets the full seconds, while the time shown above is already shortened by the bonus.
  PriceRequest price = priceOf(row, seconds, PRICE_BUILD_TIME);
  price.tech = 2;
  gems_ = gemsFor(price, true);
  setText("diamondNum", me::formatThousands(gems_));
}

/// Another name, for a price that the server tells.
class bastionChangeName final : public View {
 public:
  using View::View;
  void setTile(Tile tile) {
    closeOn({"fixLayout", "close"});
    // The window cannot be filled from the tile alone: price and button wait for the server's
    // answer.
    shows(build::BASTION_GET_PRICE(tile.x, tile.y), [this](const Value& c) { setPrice(c); });
  }

 private:
  void setPrice(const Value& c) {
    // The tile is taken from the answer, so the new name goes to the stronghold that the price
    // belongs to. A price of 0 reads as free and hides the diamond.
    const int64_t x = c["x"].toInt(), y = c["y"].toInt(), price = c["need"].toInt();
    setText("Text_Price", price ? me::formatThousands(price) : "free"_text);
    widget("Image_diamond").setVisible(price > 0);
    onClick("btn_ok", [this, x, y, price] {
      const std::string name = me::cleanInputText(widget<TextField>("img_edit_box").text());
      // Gems are tested first, then the name, and only then does the check start. The order
      // carries no price.
      if (price > user().diamond) return askGoRecharge(0);
      if (name.empty()) return showTip("writeStrongholdNameFirst"_text);
      check_ = checkName(name, own([this, x, y, name] {
                           sendCommand(build::BASTION_CHANGE_NAME(x, y, name));
                           close();
                         }));
    });
  }

  HttpRequest check_;
};

}  // namespace

// Other servers have a table of their own, so the same level can have different costs and values
// there.
const Value& strongholdRow(int64_t level) {
  const bool isAway = journey().isAway();
  return cfgStore().row(isAway ? CfgType::CROSS_STRONG_HOLD : CfgType::BASTION_DATA, level);
}

// In the flag battle each level takes 180 seconds, whatever its row says. Callers apply the bonus
// themselves: with 0.2 the 180 become 150.
double strongholdSeconds(const Value& row) {
  constexpr double inFlagBattle = 180;
  return journey().isAt(CROSS_ACT_FLAG) ? inFlagBattle : row["time"].toNumber();
}

// Without a stronghold the window offers a new one on the tile, with one its next level.
void openStrongholdCost(Tile tile, std::shared_ptr<const bastionData> hold) {
  winMgr::openOnce<buildTradeLayer>([&](buildTradeLayer& window) { window.setData(tile, hold); });
}

void openStrongholdName(Tile tile) {
  winMgr::openOnce<bastionChangeName>([tile](bastionChangeName& dialog) { dialog.setTile(tile); });
}
