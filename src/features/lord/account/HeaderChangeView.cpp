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
  void setOwned(const Value& list);

 private:
  /// A picture, or the title above those of a kind.
  struct Cell {
    Value row;  // of ROLE_HEAD
    bool isTitle = false;
  };
  void init() override;
  void fill(Row& cell, const Cell& entry);
  void selectHead(const Value& row);
  void showVip(bool on);

  std::set<int64_t> owned_;
  GridList<Cell> heads_{
      *this,
      "listView_header",
      "head",
      [this](Row& cell, const Cell& entry) { fill(cell, entry); },
      {.tap =
           [this](Row&, const Cell& entry) {
             if (!entry.isTitle) selectHead(entry.row);
           },
       .key = [](const Cell& entry) { return entry.isTitle ? Value() : entry.row["id"]; },
       .kind = [](const Cell& entry) -> std::string { return entry.isTitle ? "img_title" : "head"; }}};
};

void HeaderChangeView::init() {
  closeOn({"btn_close", "fixLayout"});
  onMessage(MsgType::CHANGE_HEAD, [this] {
    showTip("honourChanged"_text);
    heads_.reload();
  });
  setText("vip", std::to_string(user().vip));
  widget<CheckBox>("CheckBox_vipshow").setChecked(user().vipshow);
  widget<CheckBox>("CheckBox_vipshow").onChanged(own([this](bool on) { showVip(on); }));
  widget("Image_vip").setVisible(user().vip > 0 && user().vipTime.left() > 0 && user().vipshow);
}

void HeaderChangeView::showVip(bool on) {
  if (on && user().vipTime.left() <= 0) {
    widget<CheckBox>("CheckBox_vipshow").setChecked(false);
    return showTip("vipTimeRanOut"_text);
  }
  widget("Image_vip").setVisible(on);
  sendCommand(build::SHOW_VIP_MSG(int(on)));
}

void HeaderChangeView::setOwned(const Value& list) {
  for (const Value& head : list.items()) owned_.insert(head["id"].toInt());
  std::map<int64_t, std::vector<Value>> kinds;
  for (const Value& row : cfgStore()[CfgType::ROLE_HEAD].items())
    if (const int64_t type = row["type"].toInt()) kinds[type].push_back(row);
  std::vector<Cell> cells;
  for (auto& [type, rows] : kinds) {
    std::ranges::sort(rows, {}, [](const Value& row) { return row["id"].toInt(); });
    cells.push_back({rows[0], true});
    for (const Value& row : rows) cells.push_back({row});
  }
  heads_.setRecords(std::move(cells));
  selectHead(heads_.selected() < 0 ? cfgStore().row(CfgType::ROLE_HEAD, looksState().head.toInt())
                                   : heads_.selection().row);
}

void HeaderChangeView::fill(Row& cell, const Cell& entry) {
  if (entry.isTitle) return cell.setText("text_title", entry.row["typename"].toText());
  const int64_t id = entry.row["id"].toInt();
  cell.widget<Image>("icon").setPicture(cfgRowIcon(entry.row));
  cell.widget("icon").setGrey(!owned_.contains(id));
  cell.widget("selected").setVisible(cell.selected);
  cell.widget("inUse").setVisible(id == looksState().head.toInt());
}

void HeaderChangeView::selectHead(const Value& row) {
  const int64_t id = row["id"].toInt();
  heads_.select(row["id"]);
  widget<Image>("img_look").setPicture(cfgRowIcon(row));
  Node& about = widget("node_rich");
  about.removeChildren();
  auto& text = about.make<richTextLabel>(row["desc"].toText(), 320);
  text.setAnchor({0, 1});
  text.setPosition({0, about.size().height});
  onClick("btn_change", [this, id] {
    me::setBtnEnabled(widget("btn_change"), false);
    sendCommand(build::CHANGE_HEAD(id));
  });
  me::setBtnEnabled(widget("btn_change"), owned_.contains(id) && id != looksState().head.toInt());
}

}  // namespace

void openAvatarChoice() {
  openOnReply<HeaderChangeView>(build::GET_HEAD_LIST(),
                                [](HeaderChangeView& window, const Value& c) { window.setOwned(c["list"]); });
}
