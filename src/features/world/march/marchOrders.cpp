/*
 * Turns a tap on a marching army into the order that its kind allows. orderMarch() looks the kind
 * up and either shows the rally or sends a command after a question. Where the order has a price,
 * payForMarch() opens a window with one row for the item and one for gems, and the row that is
 * tapped decides the flag `useGem` in the command.
 */
#include "world/march/marchOrders.h"

#include "common/MessageBox.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/gems.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/ListView.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/records/map.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/march/marchKinds.h"
#include "tables/gameConstants.h"
#include "world/march/march.h"
#include "world/rally/rally.h"

namespace {

constexpr const char* GEMS_TODAY = "armycallback_MessageDialog";  // for all players of this machine

// Each item other than ITEM_RECALL gets the price of hurrying.
int64_t gemPrice(int64_t item) {
  return cfgStore().constant(item == ITEM_RECALL ? PRICE_OF_RECALL : PRICE_OF_SPEED).toInt();
}

class armyCallBackView final : public View {
 public:
  using View::View;
  void setData(int64_t item, Callback<void(bool)> action);

 private:
  void init() override;
  void addRow(int64_t item, int64_t owned, bool useGem);

  ListView& rows_ = widget<ListView>("Panel_items");
  CheckBox& today_ = widget<CheckBox>("checkBox");
  Callback<void(bool)> action_;
};

void armyCallBackView::init() {
  closeOn({"fixLayout", "close"});
  onClick("text_tips", [this] { today_.setChecked(!today_.checked()); });
}

// The row for the item appears if the player owns at least one, the row for gems in either case,
// so there is a way to pay with an empty bag. The box for the whole day belongs to hurrying alone.
void armyCallBackView::setData(int64_t item, Callback<void(bool)> action) {
  action_ = std::move(action);
  widget("today").setVisible(item == ITEM_SPEED_UP);
  setText("title", cfgStore().row(CfgType::ETC, item)["name"].toText());
  if (const int64_t owned = getItemCount(item)) addRow(item, owned, false);
  addRow(item, 0, true);
}

void armyCallBackView::addRow(int64_t item, int64_t owned, bool useGem) {
  Node& row = rows_.add(cloneOf("Panel_useItem"));
  row.tag = useGem;
  View& view = viewOn<View>(row);
  const Value& def = cfgStore().row(CfgType::ETC, item);
  // The gem row shows a single item, as one is bought and used at once; the other shows how many
  // are owned.
  viewOn<ItemCell>(view.widget("item")).setItem(item, useGem ? 1 : owned);
  view.setText("Text_item_title", def["name"].toText());
  view.setText("Text_descr", def["describe"].toText());
  view.setText("Text_diamond", me::formatThousands(gemPrice(item)));
  view.widget("Image_diamond").setVisible(useGem);
  view.widget<Button>("Button_use").setTitle(formatText(useGem ? "buyAndUse"_text : "use"_text));
  view.onClick("Button_use", [this, useGem] {
    if (today_.checked()) silenceToday(GEMS_TODAY);
    // Copied into a local before close(), so that the call below doesn't depend on the window's
    // member.
    const auto action = action_;
    close();
    action(useGem);
  });
}

}  // namespace

void payForMarch(int64_t item, Owned<void(bool)> action) {
  // Once silenced, hurrying pays with gems at once and opens no window. Calling back a rally isn't
  // covered and asks each time.
  if (item == ITEM_SPEED_UP && isSilencedToday(GEMS_TODAY)) return action(true);
  winMgr::openOnce<armyCallBackView>([&](armyCallBackView& window) { window.setData(item, action); });
}

void orderMarch(const worldTroopData& march) {
  if (!mayOrder(march)) return;
  // The answer may come much later, so the lambdas below keep the id by value and not the
  // reference to the march.
  const int64_t id = march.m_TroopId;
  // The command is built before the question and copied into the answer, which sends it unchanged.
  const auto afterQuestion = [](const Message& order) {
    confirmThen("callArmyBack"_text, ownerless([order] { sendCommand(order); }));
  };
  switch (marchKind(march.m_Status).order) {
    case MarchKind::recall:
      return afterQuestion(build::WORLD_MAP_ARMY_CALL_BACK(id));
    case MarchKind::leaveThrone:
      return afterQuestion(build::WORLD_TEAM_CALL_BACK(id));
    case MarchKind::recallTeam:
      // The same command as for leaving the throne, but with the choice of payment.
      return payForMarch(ITEM_RECALL, ownerless([id](bool useGem) {
                           sendCommand(build::WORLD_TEAM_CALL_BACK(id, useGem));
                         }));
    case MarchKind::speedUp:
      return payForMarch(ITEM_SPEED_UP, ownerless([id](bool useGem) {
                           sendCommand(build::WORLD_ARMY_CALL_BACK(id, useGem));
                         }));
    case MarchKind::viewTeam:
      return openRallyTeam(march.teamUid);
    case MarchKind::none:
      break;
  }
}
