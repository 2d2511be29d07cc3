/*
 * Lets a player whose city is held choose resources to pay towards his ransom. Each slider turns
 * its percentage into an amount and offers it to ransom_, which decides how much is accepted;
 * refresh() then redraws amounts, total and bars from ransom_. pay() sends the chosen amounts and
 * closes the window.
 */
#include <fmt/format.h>

#include "alliance/alliance.h"
#include "common/blocks/descTips.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Slider.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/Ransom.h"
#include "tables/goods.h"

namespace {

class captiveRansomView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void pay();

  // Filled once as the window is made, so what the player owns and what is already paid stay as
  // they were then. The four entries must follow the order of resources, as the same index is used
  // for both. Without a captor the first two numbers are 0.
  Ransom ransom_{allianceState().captor ? allianceState().captor->resource : 0,
                 allianceState().captor ? allianceState().captor->maxResource : 0,
                 {{{1, int64_t(user().food)},
                   {1, int64_t(user().wood)},
                   {1, int64_t(user().stone)},
                   {2, int64_t(user().gold)}}}};
};

void captiveRansomView::init() {
  closeOn({"close"});
  onClick("Button_study", [this] { pay(); });
  explain(*this, "Button_Tips", "rulesOfRansom"_text);
  onMessage(MsgType::FAMILY_CAPTIVE_REVERT_SUCCESS, [this] { close(); });
  if (const auto captor = allianceState().captor)
    setText("Text_CurPer", formatPercent("yourCityIsHeldBy"_text, "[" + captor->camp + captor->name + "]"));
  for (size_t i = 0; i < resources.size(); i++) {
    const int64_t owned = ransom_.resources[i].owned;
    setText(fmt::format("t_max_{}", resources[i].name), "MAX " + me::formatThousands(owned));
    auto& slider = widgetBelow<Slider>(widget(fmt::format("slider_bg_{}", resources[i].name)), "slider_bar");
    // With 2000 owned, 50 percent asks for 1000. If ransom_ accepts just 800, the slider goes back
    // to 40 percent. The division is reached with something owned, since owning 0 makes wanted 0.
    slider.onChanged(own([this, i, owned, &slider](double percent) {
      const auto wanted = int64_t(percent / 100 * double(owned));
      ransom_.give(i, wanted);
      const int64_t given = ransom_.resources[i].given;
      if (given < wanted) slider.setPercent(double(given) * 100 / double(owned));
      refresh();
    }));
  }
  refresh();
}

void captiveRansomView::refresh() {
  const int64_t chosen = ransom_.chosen();
  for (size_t i = 0; i < resources.size(); i++)
    setText(fmt::format("t_{}", resources[i].name), me::formatThousands(ransom_.resources[i].given));
  setText("Text_integral", me::formatThousands(chosen));
  setText("Text_progress",
          me::formatThousands(std::min(ransom_.paid + chosen, std::max(ransom_.price, ransom_.paid))) + "/" +
              me::formatThousands(ransom_.price));
  widget<Bar>("LoadingBar_1").setFraction(double(ransom_.paid), double(ransom_.price));
  // The first bar is what has been paid, and this one adds what is chosen now, so the difference
  // between them is the present offer.
  widget<Bar>("LoadingBar_1_0").setFraction(double(ransom_.paid + chosen), double(ransom_.price));
}

void captiveRansomView::pay() {
  Value content = Value::table();
  // Resources left at 0 are sent as well, so the content has an entry for each name.
  for (size_t i = 0; i < resources.size(); i++) content.set(resources[i].name, ransom_.resources[i].given);
  sendCommand(build::FAMILY_CAPTIVE_REVERT(content));
  close();
}

}  // namespace

void openRansom() { winMgr::openOnce<captiveRansomView>(); }
