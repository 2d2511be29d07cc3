// The events across servers, with the way into each.
#include <fmt/format.h>

#include "common/Ways.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "kingdom/cross/cross.h"
#include "kingdom/cross/offers.h"
#include "kingdom/kingdom.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/cross.h"
#include "protocol/build.h"

namespace {

// Shows the same contests as kingdomView_Cross, but here each button comes straight from the
// Offer: an action that is missing there hides its button. fill is static because it needs nothing
// from the window itself.
class netBattleEnterLayer final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"btn_close", "fixLayout"});
    onMessage(MsgType::ACTIVITY_CROSS_APPLY_AUTH, [this] { close(); });
    shows(build::CROSS_SEVER_PROMOTION_LIST());
    shows([this] { events_.setRecords(user().Cross_PolicyData_Military); });
  }
  static void fill(Row& row, const crossPolicyData& event);

  using Event = std::shared_ptr<const crossPolicyData>;
  TableList<Event> events_{*this,
                           "listView",
                           "layout_item",
                           [](Row& row, const Event& event) { fill(row, *event); },
                           {.empty = "noCrossEventPlanned"_text}};
};

void netBattleEnterLayer::fill(Row& row, const crossPolicyData& event) {
  // May be the empty row if the event is not in the table; the fallbacks for the name and the
  // level below cover that.
  const Value& def = crossEventRow(event.id);
  row.widget<Image>("netbattleItem").setPicture(fmt::format("netbattle_icon{}.png", event.id));
  row.setText("text_name", def["name"].toText("someEvent"_text));
  row.setText("Text_tiaojian", formatText("needsTownCentreLevel"_text, def["needCenter"].toText("?")));

  const Offer offer = offerOf(event);
  // An offer that is over counts as ended even if its time has not run out, as with the flag
  // battle in its last phase.
  const bool isRunning = event.time.left() > 0 && !offer.isOver;
  // A phase without a caption, such as the flag battle's once the groups are drawn, still gets its
  // countdown.
  row.setText("Text_time_txt", isRunning && !offer.phase.empty() ? offer.phase : "");
  // Used both at once and as the end of the countdown, so an event that ends while the window is
  // open looks the same as one that had ended before.
  const auto end = [&row] {
    row.setText("Text_time_txt", "");
    row.setText("Text_Time", "ended"_text);
  };
  isRunning ? countDown(row.widget<Text>("Text_Time"), event.time, {.onEnd = row.own(end)}) : end();

  // The pairs hold references to the callbacks inside offer and no copies, so offer has to live
  // until the loop is done.
  const std::pair<const char*, const Callback<void()>&> buttons[] = {{"Button_History", offer.history},
                                                                     {"Button_Rank", offer.ranks},
                                                                     {"Button_Reward", offer.rewards},
                                                                     {"Button_Tips", offer.rules},
                                                                     {"btn_enter", offer.enter}};
  for (const auto& [name, action] : buttons)
    if (action)
      row.onClick(name, action);
    else
      row.widget(name).setVisible(false);
  row.widget<Button>("btn_enter").setTitle(offer.enterCaption);
  // Set only while players sign up for the flag battle; in its later phases the mark is hidden
  // again.
  row.widget("Text_join").setVisible(offer.isJoined);
}

}  // namespace

void openCrossBattle() { winMgr::openOnce<netBattleEnterLayer>(); }

// Registers the window under its key when the program starts. Nothing calls this object by name;
// its constructor does the work.
static const Ways ways{{"yuanzhenwin", openCrossBattle}};
