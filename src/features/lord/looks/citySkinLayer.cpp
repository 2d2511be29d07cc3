/*
 * Four tabs of looks, with a grid of skins, details of the chosen one and the bag items that serve
 * it. reloadList is the full redraw: it fills the grid for the tab, keeps the selection, sets the
 * tab badges and ends in showChosen, which redraws the details. A tap on a cell only selects and
 * calls showChosen. Wearing a skin and hiding the totem are sent as requests, and what is drawn
 * comes from the looks state, not from the tap.
 */
#include <algorithm>

#include "common/blocks/ItemCell.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/Stars.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/CheckBox.h"
#include "items/items.h"
#include "lord/looks/skinView.h"
#include "lord/lord.h"
#include "model/constants.h"
#include "model/records/items.h"
#include "model/records/looks.h"
#include "model/state/items.h"
#include "model/state/looks.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

using Skin = std::shared_ptr<const skinData>;
using Item = std::shared_ptr<const itemData>;

// Compared with skinData::status, so the numbers matter: -1, then 0 for owned and 1 for worn.
enum Status : int64_t { notOwned = -1, owned, worn };

/// What lies in the bag for a skin.
std::vector<Item> itemsFor(const skinData& skin) {
  // The "item" column is a comma-separated list of item ids. With "101,102", bag entries whose
  // defId is 101 or 102 are taken; ids are compared as text.
  const std::string ids = cfgStore().row(CfgType::CITY_SKIN, skin.id)["item"].toText();
  const auto wanted = me::splitStr(ids, ',');
  std::vector<Item> items;
  // Goes through the bag and not the ids, so two entries with the same defId both appear.
  for (const auto& [uid, item] : itemState().pkg)
    if (std::ranges::count(wanted, std::to_string(item->defId))) items.push_back(item);
  return items;
}

/// How the city, its totem and the lord's armies look, and how else they could.
class citySkinLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  // Tabs count from 0 and skin types from 1, so the order of the tab names must follow the SKIN_
  // constants.
  int64_t type() const { return tabs_.selected() + 1; }
  void reloadList();
  void refreshTabRedPoints();
  void fillCell(Row& cell, const skinData& skin);
  void showChosen();
  void showTime(Text& text, const skinData& skin, TextId over);
  void useSkinItem(const Item& item);

  TabBar tabs_{*this, {"cbox1", "cbox2", "cbox3", "cbox4"}, [this](int) { reloadList(); }};
  GridList<Skin> skins_{*this,
                        "list",
                        "skinItem",
                        [this](Row& cell, const Skin& skin) { fillCell(cell, *skin); },
                        {.tap =
                             [this](Row&, const Skin& skin) {
                               // Select first: showChosen reads the selection.
                               skins_.select(skin->id);
                               showChosen();
                             },
                         .key = [](const Skin& skin) { return Value(skin->id); }}};
  TableList<Item> items_{
      *this,
      "ScrollView_conent",
      "item",
      [](Row& cell, const Item& item) {
        viewOn<ItemCell>(cell.widget("cell")).setItem(item->defId, item->count);
        RedPoint::set(cell.node(), item->redPoint);
      },
      {.tap = [this](Row&, const Item& item) { useSkinItem(item); }, .empty = "lookIsSold"_text}};
};

void citySkinLayer::init() {
  closeOn({"close"});
  onClick("Button_Skin", [this] { request(build::MSG_ADORNMENT_EQUIPT(skins_.selection()->id)); });
  // showChosen only dims this button at the last level and leaves it visible, so a tap there is
  // answered with a tip.
  onClick("Button_LevelStar", [this] {
    const Skin skin = skins_.selection();
    levelOf(*skin)["nextlv"].toInt() > 0 ? openSkinStars(skin->id) : showTip("lookHasAllStars"_text);
  });
  onClick("Button_Shop", [] { openScoreShop(SHOP_CITY_SKIN); });
  // The box means the opposite of the state: ticked sends 0 and unticked sends 1. If the request
  // fails, reloadList sets the box back from looksState.
  widget<CheckBox>("showTotem").onChanged(own([this](bool hidden) {
    request(build::MSG_SHOW_TOTEM(hidden ? 0 : 1), {}, {.failed = own([this] { reloadList(); })});
  }));
  tabs_.select(0);
  shows(build::MSG_ADORNMENT_LIST());
  shows([this] { reloadList(); });
}

void citySkinLayer::reloadList() {
  for (const auto& [tip, of] :
       {std::pair{"Text_Tips", SKIN_CITY}, {"Text_Tips3", SKIN_ADORNMENT}, {"Text_Tips4", SKIN_ARMY}})
    widget(tip).setVisible(type() == of);
  widget("totemChoice").setVisible(type() == SKIN_TOTEM);
  widget<CheckBox>("showTotem").setChecked(!looksState().showTotem);
  // The order matters: the selection is settled against the new records, and showChosen then reads
  // the result.
  skins_.setRecords(skinsOf(type()));
  skins_.keepSelected();
  refreshTabRedPoints();
  showChosen();
}

void citySkinLayer::refreshTabRedPoints() {
  const LooksState& u = looksState();
  for (int tab = 0; const auto* skins : {&u.citySkinDatas, &u.citySkinTotemDatas, &u.citySkinArmyDatas})
    tabs_.setBadge(tab++, skinsHaveRedPoint(*skins));
}

/// `over`: for a skin whose time has run out.
void citySkinLayer::showTime(Text& text, const skinData& skin, TextId over) {
  // The same text may still be counting for another skin, so that countdown ends before anything
  // new is written.
  stopCountdown(text);
  if (!skin.permanent && skin.duration.left() > 0)
    countDown(text, skin.duration);
  else
    text.setText(skin.permanent ? "forever"_text : over);
}

void citySkinLayer::fillCell(Row& cell, const skinData& skin) {
  const bool isOwn = skin.status != notOwned;
  cell.widget("select_img").setVisible(cell.selected);
  cell.widget<Image>("m_icon").setPicture(skinPicture(skin));
  cell.widget("m_icon").setScale(type() >= SKIN_ADORNMENT ? 1.3 : 1);  // figures have air around them
  for (const char* part : {"m_icon", "m_bg"}) cell.widget(part).setGrey(!isOwn);
  cell.setText("name", levelOf(skin)["name"].toText());
  cell.widget("m_time").setVisible(isOwn);
  if (isOwn) showTime(cell.widget<Text>("m_time"), skin, "expired"_text);
  // A worn skin shows one mark, an owned one the other, and one with status -1 shows neither.
  cell.widget("Image_equip").setVisible(skin.status == worn);
  cell.widget("m_di").setVisible(skin.status == owned);
  RedPoint::set(cell.node(), std::ranges::any_of(itemsFor(skin), &itemData::redPoint));
}

void citySkinLayer::showChosen() {
  const Skin chosen = skins_.selection();
  widget("details").setVisible(bool(chosen));
  // With nothing selected the details stay hidden, and the rest, which needs a skin, is skipped.
  if (!chosen) return;
  const skinData& skin = *chosen;
  const Value& level = levelOf(skin);
  showSkin(*this, skin, level);
  setText("Text_Name", level["name"].toText());
  // Level 1 has no star, so level 3 shows two.
  showStars(widget("stars"), level["lv"].toInt() - 1);
  std::string gains = level["desc"].toText();
  // One gain per line: "a;b" becomes two lines.
  std::ranges::replace(gains, ';', '\n');
  setText("Text_Buff", std::move(gains));

  const bool isOwn = skin.status != notOwned;
  widget("Image_Time_bg").setVisible(isOwn);
  if (isOwn) showTime(widget<Text>("Text_Times"), skin, "itsTimeIsOver"_text);
  widget("Button_Skin").setVisible(skin.status == owned);
  auto& stars = widget<Button>("Button_LevelStar");
  // Only a skin owned for good can gain stars; one that runs out, or whose id is not positive, has
  // no button.
  stars.setVisible(isOwn && skin.permanent && skin.id > 0);
  stars.setBright(level["nextlv"].toInt() > 0);
  items_.setRecords(itemsFor(skin));
  // A skin not owned keeps this panel even without items, so that the list can show its empty
  // text. An owned one without items hides it.
  widget("items").setVisible(!items_.records().empty() || !isOwn);
}

// The red point is cleared first, on both sides, whatever the item then does. For a skin that is
// missing or timed the player is asked how many to use; for a permanent one the item can only be
// broken up, if its "isBreak" is 1, or a tip is shown.
void citySkinLayer::useSkinItem(const Item& item) {
  if (item->redPoint) {
    seeItem(item->uid);
    sendCommand(build::MSG_BAG_ITEM_REDDOT_UPDATE(item->uid));
    reloadList();
  }
  const Skin skin = skins_.selection();
  if (skin->status == notOwned || !skin->permanent) return askHowMany(item);
  if (item->getDef()["isBreak"].toInt() == 1) return openBreak(item);
  showTip("yoursForGood"_text);
}

}  // namespace

void openCitySkins() { winMgr::openOnce<citySkinLayer>(); }
