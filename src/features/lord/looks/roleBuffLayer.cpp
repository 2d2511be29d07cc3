/*
 * Lists what can strengthen the city, one row per property on the left and the ways to get the
 * chosen one on the right. setType picks a tab and clears the selection, refreshBuffList rebuilds
 * the left list through kindsOf, and refreshBuffItems fills the right one from the chosen kind.
 * The first three tabs offer items to use or buy; the last two offer policies and only lead to the
 * throne or the alliance. The tab is the shared state: type() decides which table is read and how
 * rows are drawn.
 */
#include <algorithm>
#include <map>

#include "alliance/alliance.h"
#include "common/MessageBox.h"
#include "common/blocks/ItemCell.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/gems.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "kingdom/kingdom.h"
#include "lord/lord.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/mapGeometry.h"
#include "model/records/kingdom.h"
#include "model/records/looks.h"
#include "model/records/tasks.h"
#include "model/state/kingdom.h"
#include "model/state/looks.h"
#include "model/state/tasks.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "shell/shell.h"

namespace {

/// The `type` of CITY_BUFF rows. Items give the first three, the kingdom and the alliance the others.
enum BuffType : int64_t {
  // The order counts: a tab's index plus one is its type, and the code tests ranges, up to
  // BUFF_TYPE_INTERIOR for items and from BUFF_TYPE_POLICY for policies.
  BUFF_TYPE_BATTLE = 1,
  BUFF_TYPE_DEV,
  BUFF_TYPE_INTERIOR,
  BUFF_TYPE_POLICY,
  BUFF_TYPE_UNION
};

/// What raises one property: the buff that does it now, or any that could.
struct Kind {
  Value row;  // of CITY_BUFF
  // Set by kindsOf only for a buff with time left.
  Deadline until = {};

  bool runs() const { return until.left() > 0; }
};

// One Kind for each "stype" of the given type. If rows 11 and 12 share a stype, row 11 stands for
// both until a buff of that property runs; then the row of the running buff takes its place, with
// its deadline.
std::vector<Kind> kindsOf(int64_t type) {
  std::map<std::string, Kind> kinds;
  // try_emplace keeps the first row met and ignores later ones with the same stype.
  for (const Value& row : cfgStore()[CfgType::CITY_BUFF].items())
    if (row["type"].toInt() == type) kinds.try_emplace(row["stype"].toText(), Kind{row});
  std::vector<Kind> sorted;
  for (auto& [property, kind] : kinds) {
    // Both steps may find nothing: no buffs for the property, or none of this type among them.
    const auto buffs = looksState().Role_Buff[property];
    const auto buff = buffs ? (*buffs)[type] : nullptr;
    if (buff && buff->countDown.left() > 0) kind = {buff->getDef(), buff->countDown};
    sorted.push_back(kind);
  }
  // The map is ordered by the text of the stype, so the rows are put back in order of id.
  std::ranges::sort(sorted, {}, [](const Kind& kind) { return kind.row["id"].toInt(); });
  return sorted;
}

/// What strengthens the city for a while, and how to begin it.
class roleBuffLayer final : public View {
 public:
  using View::View;
  void setType(int64_t type);
  void showBuffType(int64_t buff);

 private:
  void init() override;
  void refreshBuffList();
  void fillKind(Row& row, const Kind& kind);
  void refreshBuffItems();
  void fillOffer(Row& row, const Value& offer);
  void fillItem(Row& row, int64_t item);
  void useItem(int64_t item);
  void jumpToThrone();

  int64_t type() const { return tabs_.selected() + 1; }
  /// The one whose offers are shown; null where there is none.
  const Kind* chosen() const {
    // A negative index means no selection. The pointer leads into the list's own records, so don't
    // keep it across a setRecords.
    return kinds_.selected() < 0 ? nullptr : &kinds_.records()[size_t(kinds_.selected())];
  }

  TabBar tabs_{*this,
               {"Button_Battle", "Button_Dev", "Button_Interior", "Button_policy", "Button_union"},
               [this](int tab) { setType(tab + 1); }};
  TableList<Kind> kinds_{*this,
                         "list_left",
                         "stateCell",
                         [this](Row& row, const Kind& kind) { fillKind(row, kind); },
                         {.tap =
                              [this](Row& row, const Kind& kind) {
                                // A second tap on the chosen row changes nothing, so the offers
                                // are not rebuilt.
                                if (row.selected) return;
                                kinds_.select(kind.row["stype"]);
                                // Only the right list depends on the selection, so the left one is
                                // not filled again.
                                refreshBuffItems();
                              },
                          .key = [](const Kind& kind) { return kind.row["stype"]; }}};
  TableList<Value> offers_{*this, "Node_Table_Right", "Image_Node",
                           [this](Row& row, const Value& offer) { fillOffer(row, offer); }};
};

void roleBuffLayer::init() { closeOn({"Button_cancel", "fixLayout"}); }

// The tab comes first because refreshBuffList reads type(). The selection is dropped since its key
// belongs to the tab that was left.
void roleBuffLayer::setType(int64_t type) {
  tabs_.select(int(type - 1));
  kinds_.select({});
  shows([this] { refreshBuffList(); });
}

// An id without a CITY_BUFF row changes nothing. Otherwise the row is selected after setType,
// which would clear the selection, and the offers are then filled for it.
void roleBuffLayer::showBuffType(int64_t buff) {
  const Value& row = cfgStore().row(CfgType::CITY_BUFF, buff);
  if (!row) return;
  setType(row["type"].toInt());
  kinds_.select(row["stype"]);
  kinds_.table().scrollToRow(kinds_.selected());
  refreshBuffItems();
}

void roleBuffLayer::refreshBuffList() {
  kinds_.setRecords(kindsOf(type()));
  kinds_.keepSelected();
  refreshBuffItems();
}

void roleBuffLayer::fillKind(Row& row, const Kind& kind) {
  const Value& def = kind.row;
  // A running buff on the item tabs takes the name of the item that gives it; idle rows and
  // policies use the name in their own row.
  const bool fromItem = type() <= BUFF_TYPE_INTERIOR;
  row.widget("selectImg").setVisible(row.selected);
  row.widget<Image>("icon").setPicture("city_buff_" + def["icon"].toText() + ".png");
  row.setText("name",
              (kind.runs() && fromItem ? cfgStore().row(CfgType::ETC, def["item"]) : def)["name"].toText());
  row.widget("load_bar_bg").setVisible(kind.runs());
  // Only a running kind has a deadline to count. When it ends the whole list is rebuilt, so that
  // the row turns idle again.
  if (kind.runs())
    countDown(row.widget<Text>("time"), kind.until,
              {.bar = row.widget<Bar>("loadbar"),
               .wholeSeconds = def["duration"].toNumber(),
               .drains = true,
               .onEnd = own([this] { refreshBuffList(); })});
}

// On the item tabs this gathers every CITY_BUFF row with the tab's type and the chosen stype. On a
// policy tab the kind's "item" is the id of a policy: with 7 there, the row with id 7 of the
// kingdom's or the alliance's table is offered. Without a chosen kind the list is emptied.
void roleBuffLayer::refreshBuffItems() {
  std::vector<Value> offers;
  if (const Kind* kind = chosen()) {
    const bool isPolicy = type() >= BUFF_TYPE_POLICY;
    const CfgType table = type() == BUFF_TYPE_POLICY  ? CfgType::KINGDOM_POLICY
                          : type() == BUFF_TYPE_UNION ? CfgType::FAMILY_POLICY
                                                      : CfgType::CITY_BUFF;
    for (const Value& row : cfgStore()[table].items())
      if (isPolicy ? row["id"].number() == kind->row["item"].number()
                   : row["type"].toInt() == type() && row["stype"] == kind->row["stype"])
        offers.push_back(row);
  }
  offers_.setRecords(std::move(offers));
}

void roleBuffLayer::fillOffer(Row& row, const Value& offer) {
  const bool isPolicy = type() >= BUFF_TYPE_POLICY;
  // Each widget is set for both sorts of offer, so a row that was filled for the other sort keeps
  // nothing of it.
  row.widget("item").setVisible(!isPolicy);
  row.widget("Image_policy").setVisible(isPolicy);
  row.widget("Button_jump").setVisible(isPolicy);
  row.widget("Button_use").setVisible(!isPolicy);
  row.widget("price").setVisible(!isPolicy);
  if (!isPolicy) return fillItem(row, offer["item"].toInt());

  const bool isKingdom = type() == BUFF_TYPE_POLICY;
  row.setText("Text_title", offer["name"].toText());
  row.setText("Text_desc", offer["desc"].toText());
  // Clears the count that fillItem may have written here.
  row.setText("Text_own", "");
  row.widget<Image>("Image_policy")
      .setPicture((isKingdom ? "guoce_tb_" : "city_buff_") + offer["icon"].toText() + ".png");
  row.onClick("Button_jump", own([this, isKingdom] { isKingdom ? jumpToThrone() : openAlliancePolicies(); }));
}

// Stock goes before gems. With 3 owned the button says use and no price shows; with none owned and
// a price of 50 it says buy and use, with the price; with neither, the button is hidden.
void roleBuffLayer::fillItem(Row& row, int64_t item) {
  const Value& def = cfgStore().row(CfgType::ETC, item);
  const int64_t owned = getItemCount(item), price = def["diamondPrice"].toInt();
  auto& cell = viewOn<ItemCell>(row.widget("item"));
  cell.setItem(item, owned);
  cell.showCount(owned > 0);
  row.setText("Text_title", def["name"].toText());
  row.setText("Text_desc", def["describe"].toText());
  row.setText("Text_own", owned > 0 ? formatText("ownedIs"_text, me::formatThousands(owned)) : "");
  row.setText("Text_diamondNum", me::formatThousands(price));
  row.widget("price").setVisible(owned == 0 && price > 0);
  auto& use = row.widget<Button>("Button_use");
  use.setVisible(owned > 0 || price > 0);
  use.setTitle(owned > 0 ? "use"_text : "buyAndUse"_text);
  use.onClick(own([this, item] { useItem(item); }));
}

// The stock and the gems are checked when `use` runs, not when the question is put, so a change
// while the dialog is open counts. An owned item is used directly; otherwise too few gems lead to
// the recharge question, and enough gems to a confirmation of the price.
void roleBuffLayer::useItem(int64_t item) {
  const auto use = ownerless([item] {
    const Message order = build::USE_CITY_BUFF_ITEM(item);
    const int64_t price = cfgStore().row(CfgType::ETC, item)["diamondPrice"].toInt();
    if (getItemCount(item) > 0) return request(order);
    if (user().diamond < price) return askGoRecharge(0);
    confirmThenSend(formatText("askBuyAndUseForGems"_text, me::formatThousands(price)), order);
  });
  // A kind that already runs is asked about first; without one the order goes ahead at once.
  if (const Kind* kind = chosen(); !kind || !kind->runs()) return use();
  confirmThen("buffAlreadyAtWork"_text, use);
}

void roleBuffLayer::jumpToThrone() {
  if (journey().isAway()) return showTip("notDuringServerBattle"_text);
  if (!taskState().newBtnIDs.contains(BTN_ID_BATTLE)) return showTip("opensLaterInGame"_text);
  // Reads the throne's state when called, so both ways below call it only after the answer to
  // WORLD_THRONE_CREATE.
  const auto enter = [] {
    const bool isOpen = kingdomState().throne_create->Thronr_type != THRONE_CLOSED;
    isOpen ? openKingdom() : openWorldTile(THRONE_TILE);
  };
  // From the city the world has to load first. This window closes before that, so the callbacks
  // hold only `enter` and not the window.
  if (user().curSceneId == SCENE_CITY) {
    close();
    return openWorldLoading({.targetPos = THRONE_TILE, .onArrival = ownerless([enter] {
                                                         request(
                                                             build::WORLD_THRONE_CREATE(),
                                                             ownerless([enter](const Value&) { enter(); }));
                                                       })});
  }
  // Outside the city the window stays open until the answer has come, then closes and the view
  // moves to the throne.
  request(build::WORLD_THRONE_CREATE(), own([this, enter](const Value&) {
            close();
            gotoTile(THRONE_TILE);
            enter();
          }));
}

}  // namespace

void openBuffs(int64_t buff) {
  winMgr::openOnce<roleBuffLayer>([buff](roleBuffLayer& window) {
    // The page that remains when `buff` is 0 or has no row, as showBuffType then returns early.
    window.setType(BUFF_TYPE_BATTLE);
    window.showBuffType(buff);
  });
}
void openTaxBuffs() {
  winMgr::openOnce<roleBuffLayer>([](roleBuffLayer& window) {
    // Remains if no row has this stype. If several do, the last one decides what is selected.
    window.setType(BUFF_TYPE_INTERIOR);
    for (const Value& row : cfgStore()[CfgType::CITY_BUFF].items())
      if (row["stype"].text() == "TaxTimeAdd") window.showBuffType(row["id"].toInt());
  });
}
