// The windows about the throne.
#include <fmt/format.h>

#include "common/Shown.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/fillScroll.h"
#include "common/notices/noticeTexts.h"
#include "common/text/Markup.h"
#include "common/text/richTextLabel.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "model/Journey.h"
#include "model/economy.h"
#include "model/formatText.h"
#include "model/records/kingdom.h"
#include "model/state/kingdom.h"
#include "model/text.h"
#include "protocol/build.h"
#include "world/actions/actions.h"

namespace {

/// Nobody can fight for it yet.
class ThroneOpen final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    // The text is taken from row 1 of THRONE_DEF.
    fillScrollText(widget<ScrollView>("ScrollView_Text"),
                   cfgStore().row(CfgType::THRONE_DEF, 1)["preDes"].toText(), 20);
  }
};

/// What has happened there, the latest first.
class ThroneRecord final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"fixLayout", "close"});
    // This asks for the events; the block below draws them from kingdomState().
    shows(build::WORLD_THRONE_INIT());
    shows([this] {
      const auto told = kingdomState().throne_InitData.items();
      // The events are kept oldest first, so they are copied from back to front.
      events_.setRecords({told.rbegin(), told.rend()});
    });
  }

  TableList<Value> events_{*this,
                           "Panel_table",
                           "Panel_cell",
                           [](Row& row, const Value& event) {
                             // Every other row gets a darker or lighter ground, beginning with the
                             // first.
                             row.widget("Record_two_bg").setVisible(row.index % 2 == 0);
                             row.setText("Text_time", timeAgoText(event["time"].toNumber()));
                             auto& text =
                                 row.widget("Panel_content").make<richTextLabel>(markupOf(event), 560);
                             text.setPins({.edges = Pins::left});
                           },
                           {.empty = "noThroneRecords"_text, .size = [](const Value& event) {
                              // The row's height is measured on a label built like the one shown,
                              // so markup and width must be the same in both places. A text 60
                              // high gives 84, one 20 high gives the least, 50.
                              const richTextLabel text(markupOf(event), 560);
                              return Size{0, std::max(50.0, text.size().height + 24)};
                            }}};
  static std::string markupOf(const Value& event) {
    const std::string text = event["str"].toText();
    // What begins with '<' is markup already and goes through unchanged; plain text is wrapped
    // with a colour and size.
    return text.starts_with('<') ? text : Markup().text(text, {"f2ead8", 19}).str();
  }
};

/// What helps the player's side there: the chosen one is launched.
class ThroneStrategy final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refreshList();
  void showCost();
  void showLaunch();

  using Strategy = throneStrategyItem;
  TableList<Strategy> strategies_{
      *this,
      "Panel_table",
      "Panel_cell",
      [](Row& row, const Strategy& strategy) {
        const Value& def = cfgStore().row(CfgType::THRONE_STRATEGY, strategy.defId);
        // A strategy may rest by itself, apart from the rest after a launch that showLaunch()
        // deals with.
        const bool rests = strategy.strgCD.left() > 0;
        auto& name = row.widget<Text>("Text_name");
        name.setText(def["name"].toText());
        name.setColor(rests ? Color{0xa9, 0xa9, 0xa9} : Color{});
        row.widget<Image>("icon").setPicture(fmt::format("wci_{}.png", strategy.defId));
        row.widget("Image_4").setVisible(rests);
        if (rests)
          countDown(row.widget<Text>("Text_time"), strategy.strgCD, {.onEnd = row.own([&row, &name] {
                      // When the time is up, the row sheds its resting look by itself, without the
                      // list being filled again.
                      row.widget("Image_4").setVisible(false);
                      name.setColor({});
                    })});
        row.widget<Bar>("LoadingBar_speed")
            .setFraction(strategy.value.toNumber(), def["schedule"].toNumber());
        row.setText("hearts", fmt::format("{}/{}", strategy.value.toInt(), def["schedule"].toInt()));
        row.setText("Text_record", def["desc"].toText());
        row.widget("selected").setVisible(row.selected);
      },
      {.tap =
           [this](Row&, const Strategy& strategy) {
             // Selecting changes the price and whether a launch is possible, so both are shown
             // anew.
             strategies_.select(strategy.defId);
             showCost();
             showLaunch();
           },
       .empty = "noStrategiesNow"_text,
       .key = [](const Strategy& strategy) { return Value(strategy.defId); }}};
};

void ThroneStrategy::init() {
  closeOn({"close"});
  onClick("Button_launch", [this] {
    widget("Button_launch").lockClicks(1);  // two quick taps would launch it twice
    // Relies on showLaunch(), which keeps the button disabled while nothing is selected.
    sendCommand(build::WORLD_THRONE_STRATEGY_START(strategies_.selection().defId));
  });
  shows(build::WORLD_THRONE_STRATEGY());
  shows([this] { refreshList(); });
}

void ThroneStrategy::refreshList() {
  const auto& known = kingdomState().throne_Strategy;
  // Until the server has answered there is nothing known, and the list stays empty.
  strategies_.setRecords(known ? known->Strategy : std::vector<Strategy>());
  if (!Shown::isRefilling()) strategies_.keepSelected();
  // These two read the selection, so they come after the records have been set.
  showCost();
  showLaunch();
}

/// "5000,5000,1000,500": food, wood, stone and gold.
void ThroneStrategy::showCost() {
  const bool any = strategies_.selected() >= 0;
  widget("cost").setVisible(any);
  // Without a selection there is no row to read a price from.
  if (!any) return;
  const Stock owned = ownedStock();
  const Value& def = cfgStore().row(CfgType::THRONE_STRATEGY, strategies_.selection().defId);
  const auto costs = me::splitStr(def["resource"].text(), ',');
  for (size_t i = 0; i < owned.size(); i++) {
    // The price, the player's stock and the names in `resources` share one order. Numbers missing
    // at the end count as 0: "5000,200" costs 5000, 200, 0 and 0.
    const int64_t cost = i < costs.size() ? Value(costs[i]).toInt() : 0;
    auto& text = widget<Text>(std::string(resources[i].name) + "_num");
    text.setText(me::formatThousands(cost));
    text.setColor(owned[i] > double(cost) ? Color{0x67, 0xff, 0x02} : Color{0xff, 0x5a, 0x4a});
  }
}

/// All of them rest after a launch.
void ThroneStrategy::showLaunch() {
  const auto& known = kingdomState().throne_Strategy;
  const bool rests = known && known->countdown.left() > 0;
  widget("launch_count_down").setVisible(rests);
  // A launch needs a selected strategy and no common rest. This is called after each tap, each new
  // list and at the end of the countdown.
  me::setBtnEnabled(widget("Button_launch"), !rests && strategies_.selected() >= 0);
  if (rests)
    countDown(widget<Text>("launch_count_down"), known->countdown, {.onEnd = own([this] { showLaunch(); })});
}

}  // namespace

void openThroneNotice() { winMgr::openOnce<ThroneOpen>(); }
void openThroneRecord() { winMgr::openOnce<ThroneRecord>(); }
void openThroneStrategy() { winMgr::openOnce<ThroneStrategy>(); }
