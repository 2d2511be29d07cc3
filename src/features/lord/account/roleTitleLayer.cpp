#include <algorithm>

#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/fillScroll.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "lord/windows.h"
#include "model/properties.h"
#include "model/records/looks.h"
#include "model/state/looks.h"
#include "protocol/build.h"

namespace {

enum Tab { TITLE_TAB_ALL, TITLE_TAB_OWNED, TITLE_TAB_NOT_OWNED, TITLE_TAB_SP, TITLE_TAB_SKIN };

std::shared_ptr<const titleData> ownedTitle(const Value& row) {
  const auto& titles = looksState().title_list;
  const auto found =
      std::ranges::find(titles, row["id"].toInt(), [](const auto& title) { return title->defId; });
  return found == titles.end() ? nullptr : *found;
}

/// ROLE_TITLE rows.
std::vector<Value> titlesOf(Tab tab) {
  std::vector<Value> titles;
  if (tab == TITLE_TAB_OWNED) {
    for (const auto& title : looksState().title_list)
      if (title->getDef()) titles.push_back(title->getDef());
    return titles;
  }
  const int64_t type = tab == TITLE_TAB_SP ? 2 : tab == TITLE_TAB_SKIN ? 3 : 1;
  for (const Value& row : cfgStore()[CfgType::ROLE_TITLE].items())
    if (tab == TITLE_TAB_NOT_OWNED ? !ownedTitle(row) : row["type"].toInt() == type) titles.push_back(row);
  return titles;
}

std::string pictureOf(const Value& row) { return "role_title_" + row["icon"].toText() + ".png"; }

/// The titles that there are, and those that the lord may wear.
class roleTitleLayer final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refreshTitleList();
  void fill(Row& cell, const Value& title);
  void showTitleDetail(const Value& title);

  TabBar tabs_{*this, {"Button_All", "Button_Get", "Button_NoGet", "Button_sp", "Button_skin"}, [this](int) {
                 titles_.select({});
                 refreshTitleList();
                 titles_.reload(0);
               }};
  GridList<Value> titles_{*this,
                          "layout_table",
                          "img_item",
                          [this](Row& cell, const Value& title) { fill(cell, title); },
                          {.tap =
                               [this](Row&, const Value& title) {
                                 titles_.select(title["id"]);
                                 showTitleDetail(title);
                               },
                           .empty = "noTitlesHere"_text,
                           .key = [](const Value& title) { return title["id"]; }}};
};

void roleTitleLayer::init() {
  closeOn({"Button_cancel", "fixLayout"});
  tabs_.select(TITLE_TAB_ALL);
  shows(build::MSG_TITLE_LIST());
  shows([this] { refreshTitleList(); });
}

void roleTitleLayer::refreshTitleList() {
  titles_.setRecords(titlesOf(Tab(tabs_.selected())));
  titles_.keepSelected();
  const Value title = titles_.selection();
  widget("Image_Right").setVisible(bool(title));
  if (title) showTitleDetail(title);
}

void roleTitleLayer::fill(Row& cell, const Value& title) {
  cell.widget<Image>("img_icon").setPicture(pictureOf(title));
  cell.widget("img_icon").setGrey(!ownedTitle(title));
  cell.setText("text_name", title["name"].toText());
  cell.widget("img_equiped").setVisible(looksState().title.toInt() == title["id"].toInt());
  cell.widget("img_select").setVisible(cell.selected);
}

void roleTitleLayer::showTitleDetail(const Value& title) {
  widget<Image>("Image_Icon").setPicture(pictureOf(title));
  setText("Text_Title_Name", title["name"].toText());
  fillScrollText(widget<ScrollView>("Text_if"), title["desc"].toText(), 20);

  const auto own = ownedTitle(title);
  auto& time = widget<Text>("Text_Time");
  stopCountdown(time);
  time.setColor(Color::hex(own ? "74ff66" : "bab2a6"));
  if (own && !own->permanent)
    countDown(time, own->duration);
  else
    time.setText(own ? "forever"_text : "notOwned"_text);

  const auto effects = parseProperties(title["property"].toText());
  for (size_t i = 0; i < 3; i++)
    setText("Text_effect" + std::to_string(i + 1),
            i < effects.size()
                ? effects[i].row["name"].toText() + " +" + propertyText(effects[i].row, effects[i].value)
                : "");

  const bool isWorn = looksState().title.toInt() == title["id"].toInt();
  auto& wear = widget<Button>("Button_Show");
  wear.setTitle(isWorn ? "titleWorn"_text : own ? "wearIt"_text : "notOwned"_text);
  me::setBtnEnabled(wear, own && !isWorn);
  wear.onClick([id = title["id"]] { sendCommand(build::UPDATE_ROLE_TITLE(id)); });
}

}  // namespace

void openTitles() { winMgr::openOnce<roleTitleLayer>(); }
