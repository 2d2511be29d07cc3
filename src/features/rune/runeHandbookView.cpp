/*
 * Shows the runes of the handbook by quality, with the stars the player has gathered and the
 * bonuses these bring. setData joins the server's list of known runes with the RUNE_DATA table
 * into one Page for each quality. fill draws a page as a table row, with its runes and up to four
 * bonus steps, and showStep draws one step. A tap on a rune opens runeHandbookDetail with the ways
 * to get it.
 */
#include <fmt/format.h>

#include <map>
#include <optional>
#include <set>

#include "activity/activity.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "engine/ui/Text.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rune/cells.h"
#include "rune/windows.h"
#include "tables/activities.h"

namespace {

/// A rune of the handbook; without stars the player has never had it.
struct Entry {
  Value row;  // RUNE_DATA
  std::optional<int64_t> stars;
  bool isNew = false;
};

/// One rune, and the ways to get it.
class runeHandbookDetail final : public View {
 public:
  using View::View;
  void setData(const Entry& entry);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void onWay(int number, Callback<void()> go) {
    widgetBelow(widget(fmt::format("cell{}", number)), "btn_goto").onClick(std::move(go));
  }
};

void runeHandbookDetail::setData(const Entry& entry) {
  showRuneKind(*this, "runeIcon", entry.row["id"], entry.stars.value_or(0), !entry.stars);
  setText("nameTxt", entry.row["name"].toText());
  setText("activeTxt", entry.stars ? "hadThisRune"_text : "neverHadRune"_text);
  // A rune the player has had leads to composing, one never had to the altar. The entry is
  // captured by value, because the button is clicked long after this call has ended.
  onWay(1, [entry] { entry.stars ? openRuneComposing(entry.row) : openRuneAltarAt(entry.row); });
  onWay(2, openRuneSearch);
  onWay(3, [] { openActivities(eventGroup); });
}

/// Every rune there is, a row for each quality, and what the stars of a row bring.
class runeHandbookView final : public View {
 public:
  using View::View;

 private:
  struct Page {
    int64_t quality;
    std::vector<Entry> entries;
    int64_t stars = 0;
  };
  void init() override {
    closeOn({"close", "fixLayout"});
    shows(build::RUNE_HANDBOOK_ACTIVE(), [this](const Value& c) { setData(c["list"]); });
  }
  void setData(const Value& list);
  void fill(Row& row, const Page& page);
  static void showStep(Row& row, const std::string& name, const Value& step, int64_t before, int64_t stars);

  std::set<int64_t> new_;  // the server says so only once
};

void runeHandbookView::setData(const Value& list) {
  // The best quality listed depends on the centre level: 4 at level 19, 5 from level 20 and 6 from
  // level 27. Better runes are left out altogether.
  const int64_t center = getCenterLevel(), best = center >= 27 ? 6 : center >= 20 ? 5 : 4;
  // Indexed by defId, so that each table row below finds the player's entry without a search
  // through the list.
  std::map<int64_t, Value> known;
  for (const Value& entry : list.items()) known[entry["defId"].toInt()] = entry;
  std::vector<Page> pages;
  for (int64_t quality = 1; quality <= best; ++quality) pages.push_back({quality, {}});
  for (const Value& row : cfgStore()[CfgType::RUNE_DATA].items()) {
    const int64_t quality = row["level"].toInt();
    // The range must be tested before the page is looked up: quality 1 is at index 0, and a
    // quality above best has no page.
    if (row["type"].toInt() == UNIVERSAL_RUNE || quality < 1 || quality > best) continue;
    Page& page = pages[size_t(quality - 1)];
    Entry& entry = page.entries.emplace_back(Entry{row});
    const auto own = known.find(row["id"].toInt());
    // The rune stays in the list without stars, which later draws it as never had and adds nothing
    // to the sum of the page.
    if (own == known.end()) continue;
    entry.stars = own->second["star"].toInt();
    // Stored first and asked afterwards, so a rune once told as new keeps its mark when a later
    // answer no longer says so, as long as this window lives.
    if (own->second["isNew"].toBool()) new_.insert(own->first);
    entry.isNew = new_.contains(own->first);
    // The sum over a quality is what the bonus steps are measured against.
    page.stars += *entry.stars;
  }
  TableList(*this, "border", "cellpanel", std::move(pages),
            [this](Row& row, const Page& page) { fill(row, page); });
}

void runeHandbookView::fill(Row& row, const Page& page) {
  constexpr TextId qualities[] = {"plain"_text, "fine"_text,  "rare"_text,
                                  "noble"_text, "royal"_text, "divine"_text};
  // Qualities count from 1 and go up to 6 at most, as setData limits them, so the index stays
  // within the six names.
  row.setText("cateTxt", qualities[page.quality - 1]);
  row.setText("cateStarTxt", me::formatThousands(page.stars));
  for (const Entry& entry : page.entries) {
    View& cell = viewOn<View>(row.widget("runes").add(cloneOf("runeIcon")));
    // The position of the rune within its page, taken from its address in the vector: the third
    // rune gets 2.
    cell.node().tag = &entry - page.entries.data();
    showRuneKind(cell, "Panel", entry.row["id"], entry.stars.value_or(0), !entry.stars);
    cell.widget("newIcon").setVisible(entry.isNew);
    cell.node().setSwallows(false);  // the list can be dragged by it
    // Captures a copy of the entry, so the click does not depend on the page still being there.
    cell.node().onClick([entry] {
      winMgr::openOnce<runeHandbookDetail>([&](runeHandbookDetail& window) { window.setData(entry); });
    });
  }

  std::vector<Value> steps;
  for (const Value& step : cfgStore()[CfgType::RUNE_TECH].items())
    if (step["rank"].toInt() == page.quality) steps.push_back(step);
  // The steps must rise in stars, because the threshold of one is the starting point of the next.
  // The table is not relied on for this order.
  std::ranges::stable_sort(steps, {}, [](const Value& step) { return step["star"].toInt(); });
  constexpr size_t most = 4;
  // The threshold of the step before, 0 for the first. It lets the bar of a step cover just its
  // own stretch.
  int64_t before = 0;
  for (size_t i = 0; i < most; ++i) {
    const std::string name = fmt::format("step{}", i + 1);
    // Cells without a step are hidden, as a quality may have fewer than four.
    row.widget(name).setVisible(i < steps.size());
    if (i >= steps.size()) continue;
    showStep(row, name, steps[i], before, page.stars);
    before = steps[i]["star"].toInt();
  }
}

void runeHandbookView::showStep(Row& row, const std::string& name, const Value& step, int64_t before,
                                int64_t stars) {
  constexpr Color reached{209, 158, 86}, ahead{170, 166, 155};
  const int64_t needed = step["star"].toInt();
  const bool isReached = stars >= needed;
  const std::string bonus = step["exttxt"].toText();
  Node& cell = row.widget(name);
  const auto text = [&](const char* part) -> Text& { return row.widgetBelow<Text>(cell, part); };
  text("techNameTxt").setText(step["name"].toText());
  text("techNameTxt").setColor(isReached ? reached : ahead);
  // A bonus that ends in a percent sign is shown as it stands, such as "5%". Other values are read
  // as a number, so that 1500 can be formatted with thousands.
  text("Text_Level").setText(bonus.ends_with('%') ? bonus : me::formatThousands(Value(bonus).toNumber()));
  text("Text_process").setText(double(needed));
  auto& icon = row.widgetBelow<Image>(cell, "img");
  icon.setPicture(techIcon(step["icon"]));
  icon.setGrey(!isReached);
  // Measures progress from the previous threshold, not from zero. With steps at 10 and 30 and 20
  // stars gathered, the second bar gets 10 of 20 and is half full.
  row.widgetBelow<Bar>(cell, "LoadingBar_process")
      .setFraction(double(stars - before), double(needed - before));
}

}  // namespace

void openRuneHandbook() { winMgr::openOnce<runeHandbookView>(); }
