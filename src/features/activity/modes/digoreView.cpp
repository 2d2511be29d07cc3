/*
 * Shows the mines of one category as a map with five to a page, along with the player's armies. A
 * change of page closes clouds over the map and then asks the server; the answer comes back as a
 * message, and showPage hands each mine to the spot for its index. A countdown asks for the same
 * page again when its data grows old. Armies have messages of their own, which go straight to
 * MineArmies. Switching pages drops the marches, as they are drawn over the map being left.
 */
#include <fmt/format.h>

#include <cmath>
#include <map>
#include <numbers>
#include <numeric>

#include "activity/activity.h"
#include "activity/modes/MineArmies.h"
#include "activity/modes/mineWar.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/effects/mAnimation.h"
#include "common/request.h"
#include "engine/core/Action.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/TableView.h"
#include "mail/mail.h"
#include "model/CfgStore.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/state/rallies.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rank/rank.h"
#include "world/world.h"

namespace {

// The layout must have "ore1" to "ore5" to match; placeOfMine uses the same number.
constexpr int minesOnPage = 5;

/// A mine on the map, with those who dig there.
class MineSpot final : public View {
 public:
  using View::View;
  void show(const Value& mine, int64_t category);

 private:
  void showShare(int share) {
    widget<Bar>("oreLadingbar").setPercent(share);
    setText("oreProgress", fmt::format("{}%", share));
  }
  void showMiners(int64_t count);

  // Changes the share after a while without news; see show.
  Timer guess_;
};

/// Nothing: the place is empty.
void MineSpot::show(const Value& mine, int64_t category) {
  // A spot is used again for another mine, and a guess still pending would write the old mine's
  // share over it.
  engine().timers.stop(guess_);
  const int64_t miners = mine["player"].toInt();
  // Done before the check for an empty place, so that the miners of the last mine are removed
  // there too.
  showMiners(miners);
  node().setVisible(bool(mine));
  if (!mine) return;
  node().onClick([mine, category] { openMine(category, mine["index"].toInt()); });

  const Value& row = cfgStore().row(CfgType::ORE_RES, mine["id"]);
  widget<Image>("rock").setPicture("mine_rock_" + row["id"].toText("1") + ".png");
  const std::string server = mine["server"].toText();
  setText("oreId", server.empty() ? "" : "(" + server + ")");
  setText("oreAttr", textOrTid(row["name"]));
  widget("oreAttr").setColor(qualityColor(row["level"].toInt()));
  setText("orePeopleNums", formatText("outOf"_text, miners, row["numLimit"]));
  widget("myself").setVisible(miners > 0);
  // The player's own mine comes first, then one of the same server, then the enemy's. If the
  // server says nothing of "mineServer", the mine counts as friendly.
  widget<Image>("myself").setPicture(mine["mine"].toBool()             ? "shijian_zhanling_ziji.png"
                                     : mine["mineServer"].toBool(true) ? "shijian_zhanling_mengyou.png"
                                                                       : "shijian_zhanling_dieren.png");
  const int64_t dug = mine["num"].toInt();
  showShare(mineShareLeft(row, dug));
  // Each of them digs a little until the server tells more.
  guess_ = after(mine["lastUpdate"].toNumber(),
                 [this, row, all = dug + miners] { showShare(mineShareLeft(row, all)); });

  const Deadline safe = Deadline::seconds(mine["protectTime"]);
  widget("protectImg").setVisible(safe.left() > 0);
  countDown(widget<Text>("protectTimeTxt"), safe,
            {.text = [](double seconds) { return formatText("safeFor"_text, me::formatTimeLeft(seconds)); },
             .onEnd = own([this] { widget("protectImg").setVisible(false); })});
}

/// Around the rock, all at work on it.
void MineSpot::showMiners(int64_t count) {
  Node& place = widget("nongmin");
  place.removeChildren();
  const Vec2 rock = {place.size().width / 2, place.size().height / 2};
  // The circle has eight fixed spots, half a step off the axis: 22.5 degrees, 67.5 and so on.
  // Further diggers are not drawn, and those already there keep their spots when another comes.
  constexpr int64_t most = 8;
  for (int64_t i = 0; i < std::min(count, most); ++i) {
    const double angle = (double(i) + 0.5) / most * 2 * std::numbers::pi;
    const double down = std::sin(angle);  // those behind it stay below its name
    // An ellipse as wide and high as the widget, but flattened to 0.4 on the upper side. At 67.5
    // degrees y is about 0.08 of rock.y; at 247.5 it is about 1.37 of it instead of 1.92.
    const Vec2 at = {rock.x + std::cos(angle) * rock.x, rock.y * (1 - down * (down < 0 ? 0.4 : 1))};
    auto& miner = place.make<mAnimation>("nongminAni");
    miner.setPosition(at);
    miner.playAction(ACTION_MINING, mAnimation::calcDirection(at, rock));
  }
}

/// The mines of a category, five on a page, and the player's armies among them.
class digoreView final : public View {
 public:
  using View::View;
  void setCategory(int64_t category);

 private:
  void init() override;
  void showPage(const Value& c);
  void changePage(int64_t page);
  void ask(int64_t page) {
    // showPage takes the page number from here and not from the answer, so each request for a page
    // must go through ask.
    asked_ = page;
    shows(build::ACTIVITY_DIGORE_SHOW(category_, page), {}, {.later = true});
  }

  // page_ is what is on show and asked_ what was last requested; they differ until the answer
  // arrives. A count_ of 0 means no answer yet.
  int64_t category_ = 0, page_ = 1, asked_ = 1, count_ = 0;
  std::vector<MineSpot*> mines_;
  TableList<int64_t> pages_{*this,
                            "pageBox",
                            "pageBtn",
                            [](Row& row, int64_t page) {
                              auto& button = row.self<Button>();
                              button.setTitle(std::to_string(page));
                              // The page on show has the dim button.
                              button.setBright(!row.selected);
                            },
                            {.tap = [this](Row&, int64_t page) { changePage(page); },
                             .key = [](int64_t page) { return Value(page); }}};
  MineArmies armies_{*this, [this](int64_t page) { changePage(page); }};
};

void digoreView::init() {
  closeOn({"Button_cancel"});
  bindMineButtons(*this);
  onClick("foeBtn", [this] { openRankings(RankType::DIGORE_ENEMY_RANK, category_); });
  onClick("Button_warning", openWarnings);
  onClick("prevPageBtn", [this] { changePage(page_ - 1); });
  onClick("nextPageBtn", [this] { changePage(page_ + 1); });
  for (const char* name : {"chat_area", "Button_weChat"}) onClick(name, openChat);
  showChatOfChannels(widget("Node_chat"));
  // Filled in order, so mines_[0] is "ore1"; showPage relies on that.
  for (int place = 1; place <= minesOnPage; ++place)
    mines_.push_back(&viewOn<MineSpot>(widget(fmt::format("ore{}", place))));
  shows([this] { widget("Button_warning").setVisible(!rallyState().warningList.empty()); });

  using enum MsgType;
  onMessage(ACTIVITY_DIGORE_SHOW, [this](const Value& c) { showPage(c); });
  onMessage(ACTIVITY_DIGORE_ARMY_LIST, [this](const Value& c) { armies_.showAll(c["list"], page_); });
  // News of a single army may start a march, while the full list above only fills the slots.
  onMessage(ACTIVITY_DIGORE_ARMY_UPDATE, [this](const Value& c) { armies_.show(c, page_, true); });
  onMessage(ACTIVITY_DIGORE_ARMY_CALLBACK_QUICK,
            [this](const Value& c) { armies_.stopWalking(c["id"].toInt()); });
}

void digoreView::setCategory(int64_t category) {
  category_ = category;
  setText("title", mineCategoryName(category));
  ask(1);
}

// ---------------------------------------------------------------- pages

void digoreView::showPage(const Value& c) {
  category_ = c["id"].toInt();
  // Stores the new page and compares the old one with it in one step.
  const bool isOther = std::exchange(page_, asked_) != asked_;
  const int64_t count = std::clamp<int64_t>(c["pageSize"].toInt(), 1, 1000);
  // The buttons are built again only when their number changes. The first answer does so in any
  // case, because count_ starts at 0 and count is at least 1.
  if (std::exchange(count_, count) != count) {
    std::vector<int64_t> numbers(static_cast<size_t>(count));
    std::iota(numbers.begin(), numbers.end(), 1);
    constexpr double pitch = 62, most = 400;
    // Five pages make the box 310 wide; seven would need 434 and get 400, and the rest is reached
    // by scrolling.
    widget("pageBox").setSize({std::min(double(count_) * pitch, most), widget("pageBox").size().height});
    pages_.setRecords(std::move(numbers));
  }
  pages_.select(page_);
  // A mere update of the same page leaves the list where the player has scrolled it.
  if (isOther) pages_.table().scrollToRow(pages_.selected());
  // At least one second, or an update time of 0 would send request after request without a pause.
  countDown(widget<Text>("updateTimeTxt"), Deadline::seconds(std::max(c["updateTime"].toNumber(), 1.0)),
            {.onEnd = own([this] { ask(asked_); })});  // after the war the player reads that it is over
  std::map<size_t, Value> byPlace;
  for (const Value& mine : c["list"].items()) byPlace[size_t(placeOfMine(mine["index"]) - 1)] = mine;
  // A place without a mine gets an empty value from operator[], which makes its spot hide.
  for (size_t place = 0; place < mines_.size(); ++place) mines_[place]->show(byPlace[place], category_);
}

/// Clouds close over the page and open on the next one.
void digoreView::changePage(int64_t page) {
  Node &left = widget("cloud_left"), &right = widget("cloud_right");
  // Until the first answer count_ is 0, so no page passes. Taps while the clouds still move are
  // ignored, or a second drift would mix with the first.
  if (page == page_ || page < 1 || page > count_ || left.acting()) return;
  armies_.stopWalking();
  constexpr double seconds = 0.5;
  const double way = widget("map").size().width;
  const auto drift = [&](double by) {
    return Action::sequence(
        {Action::moveBy(seconds, {by, 0}), Action::delay(0.2), Action::moveBy(seconds, {-by, 0})});
  };
  left.run(drift(way));
  right.run(drift(-way));
  // The clouds are closed from 0.5 to 0.7 seconds, so asking at 0.6 lets the new mines appear
  // behind them if the answer is quick.
  after(seconds + 0.1, [this, page] { ask(page); });
}

}  // namespace

// Index 0 gives 1, 4 gives 5 and 7 gives 3. The unsigned cast keeps a negative index from giving a
// place below 1.
int placeOfMine(const Value& index) { return int(uint64_t(index.toInt()) % minesOnPage) + 1; }

// Percent left, rounded down: 255 dug of 1000 gives 74. More dug than there was gives 0, as does a
// row without a total, which would otherwise divide by zero.
int mineShareLeft(const Value& mineRow, int64_t dug) {
  const int64_t all = mineRow["totalTreasure"].toInt();
  return all > 0 ? int(std::max<int64_t>((all - dug) * 100 / all, 0)) : 0;
}

void openMines(int64_t category) {
  winMgr::openOnce<digoreView>([=](digoreView& window) { window.setCategory(category); });
}
