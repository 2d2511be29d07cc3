/*
 * Breaks runes, singly or by their number of stars, and tells what was left over. openRuneBreaking
 * turns locked runes away and opens a window whose button leads to breakIt; the batch window needs
 * a number of stars chosen and then leaves the orders to breakAll. Neither tells the result: a
 * window passed to tellRemains collects the RUNE_RESOLVE replies and gives their sum to
 * tellReturned.
 */
#include <fmt/format.h>

#include <map>

#include "common/blocks/ItemCell.h"
#include "common/blocks/gems.h"
#include "common/blocks/itemTips.h"
#include "common/blocks/runeIconCell.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/CheckBox.h"
#include "engine/ui/Text.h"
#include "model/formatText.h"
#include "protocol/build.h"
#include "rune/windows.h"

namespace {

constexpr int64_t precious = 3;  // stars of a rune that isn't broken without a question

/// A rune, and what will be left of it.
class runeBreakView final : public View {
 public:
  using View::View;
  void setRune(const Rune& rune);

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void breakIt(const Rune& rune);
};

void runeBreakView::setRune(const Rune& rune) {
  viewOn<runeIconCell>(widget("RuneItem")).setData(rune);
  for (const Need& part : remainsOf(*rune)) {
    auto cell = makeView<ItemCell>("na.csb", ItemCell::Widgets{.tip = "Button_bg"});
    cell->setItem(part.id, part.count);
    widget("itemNode").add(cell.release());
  }
  onClick("btn_takeoff", [this, rune] { breakIt(rune); });
}

void runeBreakView::breakIt(const Rune& rune) {
  const Owned<void()> send = own([this, id = rune->id] {
    request(build::RUNE_RESOLVE(id, {}));
    close();
  });
  // One or two stars go at once; from three on, the same send waits behind the question.
  if (rune->star < precious) return send();
  confirmOnceADay("runeBreakPromptTime", formatText("askBreakStars"_text, rune->star), send);
}

/// All runes of three, four or five stars.
class runeBreakBatch final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void choose(int64_t stars);
  void breakAll() const;

  int64_t stars_ = 0;
};

// Locked runes are left out here, so the counts in the window and the check behind its button
// agree.
Runes breakable(int64_t stars) {
  return runesInBag([&](const runeData& rune) { return rune.star == stars && !rune.lock.toBool(); });
}

void runeBreakBatch::init() {
  closeOn({"close", "fixLayout"});
  for (int64_t row = 1; row <= 3; ++row) {
    Node& cell = widget(fmt::format("cell{}", row));
    // Rows 1 to 3 stand for 3, 4 and 5 stars. choose turns this around: 4 stars tick row 4 - 3 + 1
    // = 2.
    const int64_t stars = precious + row - 1;
    for (int64_t star = 0; star < stars; ++star) widgetBelow(cell, "stars").add(cloneOf("star"));
    widgetBelow(cell, "panel").onClick(own([this, stars] { choose(stars); }));
  }
  shows([this] {
    for (int64_t row = 1; row <= 3; ++row)
      widgetBelow<Text>(widget(fmt::format("cell{}", row)), "count")
          .setText(formatText("runes"_text, breakable(precious + row - 1).size()));
  });
  onClick("okBtn", [this] {
    if (!stars_) return showTip("chooseHowManyStars"_text);
    // Without runes breakAll must not run: if the bag has none of these stars, both sizes compared
    // there are 0, and an order for all would go out.
    if (breakable(stars_).empty()) return showTip("noRuneForIt"_text);
    breakAll();
    close();
  });
}

void runeBreakBatch::choose(int64_t stars) {
  stars_ = stars;
  for (int64_t row = 1; row <= 3; ++row)
    widgetBelow<CheckBox>(widget(fmt::format("cell{}", row)), "cbox").setChecked(row == stars - precious + 1);
}

/// An order for all may reach locked ones as well, so where there are any, each of the others is named.
void runeBreakBatch::breakAll() const {
  const Runes runes = breakable(stars_);
  // Equal sizes mean that none of them is locked, so one order by stars is enough. With 5 in the
  // bag and 1 locked, 4 single orders go out.
  if (runes.size() == runesInBag([&](const runeData& rune) { return rune.star == stars_; }).size())
    return request(build::RUNE_RESOLVE({}, stars_));
  for (const Rune& rune : runes) sendCommand(build::RUNE_RESOLVE(rune->id, {}));
}

}  // namespace

void openRuneBreaking(const Rune& rune) {
  if (rune->lock.toBool()) return showTip("runeIsLocked"_text);
  winMgr::openOnce<runeBreakView>([&](runeBreakView& window) { window.setRune(rune); });
}
void openRuneBreakingOfMany() { winMgr::openOnce<runeBreakBatch>(); }

void tellRemains(View& window) {
  using Counts = std::map<int64_t, int64_t>;  // by item
  // The handler and its timer share the map. Just the reply that finds it empty starts a timer, so
  // the test has to come before the adding. Replies within the next 0.3 seconds join the same tip:
  // 5 and then 7 of an item are told as x12.
  window.onMessage(MsgType::RUNE_RESOLVE, [&window, all = std::make_shared<Counts>()](const Value& reply) {
    if (all->empty())
      window.after(0.3, [all] {  // more runes may be broken in the same moment
        Value items = Value::list();
        // The exchange leaves the map empty, so the next reply starts a new round.
        for (const auto& [id, count] : std::exchange(*all, {})) items.push(Value::list({id, count}));
        tellReturned("whatWasLeftOver"_text, items);
      });
    const Value got = parseJson(reply["got"].text());
    for (const Value& pair : got.items()) (*all)[pair[0].toInt()] += pair[1].toInt();
  });
}

void tellReturned(TextId title, const Value& items) {
  // Replies that brought nothing still start the timer, and this keeps a bare title from being
  // shown for them.
  if (items.size() == 0) return;
  std::string text = title;
  for (const Value& pair : items.items())
    text += fmt::format("\n{} x{}", cfgStore().row(CfgType::ETC, pair[0])["name"].toText(), pair[1].toInt());
  showTip(text);
}
