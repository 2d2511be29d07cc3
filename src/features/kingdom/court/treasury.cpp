// The kingdom's treasury: what it holds, what came and went, and the salaries.
#include "common/blocks/TableList.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "common/text/Markup.h"
#include "common/text/richTextLabel.h"
#include "engine/ui/Image.h"
#include "kingdom/court/court.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// What has been drawn, and what came on top of it.
class kingdomView_foundation_award final : public View {
 public:
  using View::View;
  void setData(const Value& c) {
    showStock(*this, "Panel_res", stockOf(c["salary"]));
    // Not every salary comes with something extra; without it the second panel is hidden.
    widget("Panel_res1").setVisible(c.has("ext"));
    showStock(*this, "Panel_res1", stockOf(c["ext"]));
  }

 private:
  void init() override { closeOn({"close", "Button_comfirm", "fixLayout"}); }
};

/// A line of the history is "time,kind,...": names for the kind's sentence, then four amounts.
struct HistoryKind {
  int64_t id;
  // How many fields after the kind belong to the sentence. The amounts start right behind them, so
  // a wrong number here would read names as amounts.
  size_t names;
  // Where the sign is empty the row shows no amounts at all.
  std::string_view sign, picture;
  TextId caption;
  Color color;
};
constexpr HistoryKind historyKinds[] = {
    {2001, 2, "+", "wangzuo_tubiao_zhi_sui_lv.png", "income"_text, {130, 214, 122}},
    {2002, 4, "+", "wangzuo_tubiao_zhi_chi_hong.png", "tribute"_text, {255, 240, 0}},
    {2003, 0, "-", "wangzuo_tubiao_zhi_huan.png", "expense"_text, {255, 157, 142}},
    {2004, 3, "-", "wangzuo_tubiao_zhi_huan.png", "expense"_text, {255, 157, 142}},
    {2005, 4, "-", "wangzuo_tubiao_zhi_huan.png", "expense"_text, {255, 157, 142}},
    {2006, 4, "", "wangzuo_tubiao_zhi_huan.png", "expense"_text, {255, 157, 142}},  // moves nothing
};

// In "t,2001,A,B,10,0,5,0" the kind 2001 has two names, so A and B go into the sentence and the
// amounts begin at field 4. They show as +10, 0, +5 and 0 in the order of resources.
void fillHistoryRow(Row& row, const std::string& line) {
  const auto fields = me::splitStr(line, ',');
  // A line can be shorter than its kind expects; what is missing becomes an empty value instead of
  // a read past the end.
  const auto field = [&](size_t i) { return i < fields.size() ? Value(fields[i]) : Value(); };
  row.setText("Text_time_day", timeAgoText(field(0).toNumber()));
  const auto* kind = std::ranges::find(historyKinds, field(1).toInt(), &HistoryKind::id);
  const bool isKnown = kind != std::end(historyKinds);
  // A kind that isn't in the table leaves only its time in the row. The return after this is
  // needed, since kind then points past the table.
  for (const char* part : {"Image_status", "Image_status_txt", "stock"}) row.widget(part).setVisible(isKnown);
  if (!isKnown) return;

  row.widget<Image>("Image_status").setPicture(kind->picture);
  row.setText("Image_status_txt", kind->caption);
  row.widget("Image_status_txt").setColor(kind->color);
  const size_t first = 2, amounts = first + kind->names;
  Value told = Value::list();
  for (size_t i = first; i < amounts; i++) told.push(field(i));
  const Value& notice = cfgStore().row(CfgType::NOTICE_INFO, kind->id);
  std::vector<Value> names;
  // Names go into a sentence with markup, so they are escaped and can't change its format. An
  // empty one stands for a missing alliance and gets a text of its own.
  for (const std::string& name : noticeValues(notice, told))
    names.push_back(name.empty() ? "noAlliance"_text : Markup::escape(name));
  const std::string sentence = textOrTid(notice["data"]);
  auto& text = row.widget("Panel_richText").make<richTextLabel>(me::fillMarks(sentence, "|", names), 970);
  text.setPins({.edges = Pins::left | Pins::top});
  row.widget("stock").setVisible(!kind->sign.empty());
  showStock(row, "stock",
            {field(amounts).toNumber(), field(amounts + 1).toNumber(), field(amounts + 2).toNumber(),
             field(amounts + 3).toNumber()},
            kind->sign);
}

class kingdomView_foundation final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();

  TableList<std::string> history_{
      *this, "Panel_table", "Panel_base", fillHistoryRow, {.empty = "treasuryUnmoved"_text}};
};

void kingdomView_foundation::init() {
  onClick("Button_given1", [] {
    // The handler uses nothing of the page, so the window with the salary opens even if the player
    // has meanwhile turned to another tab.
    request(build::KINGDOM_GIVEN_SALARY(), [](const Value& c) {
      winMgr::openOnce<kingdomView_foundation_award>(
          [&](kingdomView_foundation_award& window) { window.setData(c); });
    });
  });
  onClick("Button_donate", openDonation);
  onClick("Button_gift", openRoyalGift);
  // It tells what the player's office earns.
  shows(build::KINGDOM_TYPE_DETAIL(type_officer), {}, {.fits = where("type", type_officer), .later = true});
  shows([this] { refresh(); });
}

// The treasury's own data is there once the page is built, but the officers' data comes by a
// separate request and may still be missing. Until then the player counts as without office: the
// text says none, and the buttons for salary and gift are hidden.
void kingdomView_foundation::refresh() {
  const auto& treasury = *kingdomState().kingdon_foundationData;
  const auto& court = kingdomState().kingdom_OfficerData;
  showStock(*this, "treasury", treasuryStock());
  const std::string office = court ? officeName(court->myDegree) : "";
  setText("degreeTxt", office.empty() ? "none"_text : office);
  widget("Button_given1").setVisible(!office.empty());
  // Someone with an office always sees the button, but can press it only while salary is 1.
  me::setBtnEnabled(widget("Button_given1"), treasury.salary == 1);
  widget("Button_gift").setVisible(court && court->kingId == user().uid);
  std::vector<std::string> lines;
  for (const Value& line : treasury.exHistory.items()) lines.push_back(line.toText());
  // Turns the server's order around, so its last line stands at the top.
  std::ranges::reverse(lines);
  history_.setRecords(std::move(lines));
}

}  // namespace

std::unique_ptr<Node> makeTreasury() { return makeView<kingdomView_foundation>().release(); }
