/*
 * Lets the lord choose a picture from the ROLE_HEAD table and decide whether the VIP level is
 * shown. allHeads() builds the grid, one title for each kind with its pictures below, and the
 * server's list fills owned_. A tap changes the selection and redraws; the change itself is
 * requested by btn_change. refresh() draws the window from the selection, owned_ and the player's
 * data, so it is also what puts a refused tick back.
 */
#include <map>
#include <set>

#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/richTextLabel.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Image.h"
#include "lord/windows.h"
#include "model/PlayerData.h"
#include "model/state/looks.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

/// The small picture that others see of the lord, and whether they see his VIP level.
class HeaderChangeView final : public View {
 public:
  using View::View;

 private:
  /// A picture, or the title above those of a kind.
  struct Cell {
    Value row;  // of ROLE_HEAD
    bool isTitle = false;
  };
  void init() override;
  static std::vector<Cell> allHeads();
  void refresh();
  void fill(Row& cell, const Cell& entry);
  void showVip(bool on);

  // Ids of the pictures the lord may use. Those not in it are grey and can't be put on.
  std::set<int64_t> owned_;
  // Pictures are keyed by their id, while titles get an empty key and a template of their own.
  GridList<Cell> heads_{
      *this,
      "listView_header",
      "head",
      [this](Row& cell, const Cell& entry) { fill(cell, entry); },
      {.tap =
           [this](Row&, const Cell& entry) {
             // A title carries the row of its first picture, so without this check a tap on it
             // would select that picture.
             if (entry.isTitle) return;
             heads_.select(entry.row["id"]);
             refresh();
           },
       .key = [](const Cell& entry) { return entry.isTitle ? Value() : entry.row["id"]; },
       .kind = [](const Cell& entry) -> std::string { return entry.isTitle ? "img_title" : "head"; }}};
};

void HeaderChangeView::init() {
  closeOn({"btn_close", "fixLayout"});
  onClick("btn_change", [this] { request(build::CHANGE_HEAD(heads_.selection().row["id"])); });
  onMessage(MsgType::CHANGE_HEAD, [] { showTip("honourChanged"_text); });
  widget<CheckBox>("CheckBox_vipshow").onChanged(own([this](bool on) { showVip(on); }));
  heads_.setRecords(allHeads());
  heads_.select(looksState().head.toInt());
  shows(build::GET_HEAD_LIST(), [this](const Value& c) {
    for (const Value& head : c["list"].items()) owned_.insert(head["id"].toInt());
  });
  shows([this] { refresh(); });
}

void HeaderChangeView::showVip(bool on) {
  // Switching off is always sent, but switching on needs VIP time left. If the request fails,
  // refresh() sets the box back to user().vipshow; with no time left that happens at once, along
  // with a tip.
  if (!on || user().vipTime.left() > 0)
    return request(build::SHOW_VIP_MSG(int(on)), {}, {.failed = own([this] { refresh(); })});
  refresh();
  showTip("vipTimeRanOut"_text);
}

std::vector<HeaderChangeView::Cell> HeaderChangeView::allHeads() {
  std::map<int64_t, std::vector<Value>> kinds;
  // Rows of type 0 belong to no kind and are left out. The map keeps the kinds in ascending order.
  for (const Value& row : cfgStore()[CfgType::ROLE_HEAD].items())
    if (const int64_t type = row["type"].toInt()) kinds[type].push_back(row);
  std::vector<Cell> cells;
  for (auto& [type, rows] : kinds) {
    std::ranges::sort(rows, {}, [](const Value& row) { return row["id"].toInt(); });
    // The title borrows the first row for its typename. A kind with ids 7 and 5 becomes the title
    // with row 5, then picture 5, then picture 7.
    cells.push_back({rows[0], true});
    for (const Value& row : rows) cells.push_back({row});
  }
  return cells;
}

void HeaderChangeView::fill(Row& cell, const Cell& entry) {
  if (entry.isTitle) return cell.setText("text_title", entry.row["typename"].toText());
  const int64_t id = entry.row["id"].toInt();
  cell.widget<Image>("icon").setPicture(cfgRowIcon(entry.row));
  cell.widget("icon").setGrey(!owned_.contains(id));
  // "selected" marks the picture tapped in this window, "inUse" the one the lord wears now; they
  // differ until a change has gone through.
  cell.widget("selected").setVisible(cell.selected);
  cell.widget("inUse").setVisible(id == looksState().head.toInt());
}

void HeaderChangeView::refresh() {
  heads_.reload();
  setText("vip", std::to_string(user().vip));
  widget<CheckBox>("CheckBox_vipshow").setChecked(user().vipshow);
  widget("Image_vip").setVisible(user().vip > 0 && user().vipTime.left() > 0 && user().vipshow);

  // With nothing selected, the large picture and its text show the one in use.
  const Value row = heads_.selected() < 0 ? cfgStore().row(CfgType::ROLE_HEAD, looksState().head.toInt())
                                          : heads_.selection().row;
  const int64_t id = row["id"].toInt();
  widget<Image>("img_look").setPicture(cfgRowIcon(row));
  Node& about = widget("node_rich");
  // Each refresh makes a new label, so the old one has to go or the texts would lie on top of each
  // other.
  about.removeChildren();
  auto& text = about.make<richTextLabel>(row["desc"].toText(), 320);
  // Anchored at its top left corner and placed at the full height, so text of any length starts at
  // the top and grows downwards.
  text.setAnchor({0, 1});
  text.setPosition({0, about.size().height});
  // Needs a picture that is owned and not in use already.
  me::setBtnEnabled(widget("btn_change"), owned_.contains(id) && id != looksState().head.toInt());
}

}  // namespace

void openAvatarChoice() { winMgr::openOnce<HeaderChangeView>(); }
