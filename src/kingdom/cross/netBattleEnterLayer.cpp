// The events across servers, with the way into each.
#include <fmt/format.h>

#include "arena/arena.h"
#include "common/MessageBox.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/rulesView.h"
#include "common/request.h"
#include "common/text/formatText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "kingdom/cross/cross.h"
#include "kingdom/kingdom.h"
#include "model/PlayerData.h"
#include "model/records/cross.h"
#include "protocol/build.h"

namespace {

/// What an event offers at the moment. A button without an action is not shown.
struct Offer {
  // A text id that fill() formats. An empty one leaves the caption above the time blank.
  std::string_view phase;  // what the time runs towards
  Callback<void()> history, ranks, rewards, rules, enter;
  // Stands unless the event sets another one, as flagBattle does during sign-up.
  std::string_view enterCaption = "tid90696";
  bool isJoined = false;
};

void showRanks() {
  constexpr int64_t ofPlayers = 101;
  request(build::WORLD_RANK_LIST(ofPlayers));  // HudWindows shows them
}

// Status 0 runs towards "tid90677", and any other status towards "tid90678". Only status 1 sets
// `enter`, so at other times fill() hides the enter button.
Offer battle(const crossPolicyData& event) {
  const bool isOpen = event.status == 1;
  Offer offer{.phase = event.status == 0 ? "tid90677" : "tid90678",
              .history = openFightRecords,
              .ranks = showRanks,
              .rewards = [id = event.id] { openCrossRewards(ofCountries, id); },
              .rules = [] { showRules("tid92031"); }};
  // The callback holds a copy of the event, since it runs on a later tap, when the reference
  // passed here may no longer be valid.
  if (isOpen) offer.enter = [event] { enterCrossEvent(event); };
  return offer;
}

/// It is played from the own server.
Offer arena(const crossPolicyData& event) {
  const auto go = [] {
    winMgr::removeWindowByName("netBattleEnterLayer");
    openArena();
  };
  Offer offer{.phase = event.status == 0 ? "tid90677" : "tid90678"};
  // The same step hangs on a different button by status: at 0 the history button leads to the
  // arena, at 1 the enter button does. At any other status neither is set, and both are hidden.
  if (event.status == 0) offer.history = go;
  if (event.status == 1) offer.enter = go;
  return offer;
}

void joinFlagBattle(bool join) {
  // Joining is sent at once. Leaving asks the player first and is sent through confirmThenSend.
  if (join) return request(build::CROSS_FLAG_JOIN(true));
  confirmThenSend(formatText("tid90697"), build::CROSS_FLAG_JOIN(false));
}

Offer flagBattle(const crossPolicyData& event) {
  // The server's numbers: waits is 0, signUp 1, grouping 2, fights 5 and ended 6. 3 and 4 have no
  // name here but do have a place in `phases`.
  enum Status : int64_t { waits, signUp, grouping, fights = 5, ended };
  // Indexed by status, so the order matters: 1 gives "tid90694", 3 gives an empty text, 4 and 5
  // give "tid90678". The range check below gives an empty text for a negative status and for 6 and
  // above.
  constexpr std::string_view phases[] = {"tid90677", "tid90694", "tid90695", "", "tid90678", "tid90678"};
  Offer offer{.phase = event.status >= 0 && event.status < std::ssize(phases) ? phases[event.status] : "",
              .rewards = openFlagRewards,
              .rules = [] { showRules("tid92030"); }};
  // Outside sign-up the history button opens the groups, with the status as it was when the row
  // was filled.
  if (event.status != signUp) offer.history = [status = event.status] { openFlagGroups(status); };
  if (event.status == signUp) {
    offer.isJoined = event.join;
    offer.enterCaption = event.join ? "tid90673" : "tid90674";
    // Captures the opposite of the present state: who has joined gets a button to leave, and the
    // other way round.
    offer.enter = [join = !event.join] { joinFlagBattle(join); };
  }
  // Sign-up and the fights are the only statuses that set `enter`. In all others the button is
  // hidden.
  if (event.status == fights)
    offer.enter = [event] {
      winMgr::removeWindowByName("netBattleEnterLayer");
      enterCrossEvent(event);
    };
  return offer;
}

Offer offerOf(const crossPolicyData& event) {
  switch (event.id) {
    case CROSS_ACT_NETBATTLE:
      return battle(event);
    case CROSS_ACT_PVP:
      return arena(event);
    case CROSS_ACT_FLAG:
      return flagBattle(event);
  }
  // An event of another id gets an empty offer: its row has no phase text and none of the five
  // buttons.
  return {};
}

class netBattleEnterLayer final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"btn_close", "fixLayout"});
    const auto refresh = [this] { events_.setRecords(user().Cross_PolicyData_Military); };
    // Both answers refill the whole list from the player's records, so each row works out its
    // phase, captions and buttons anew.
    onMessage({MsgType::CROSS_SEVER_PROMOTION_LIST, MsgType::CROSS_FLAG_JOIN}, refresh);
    if (!user().Cross_PolicyData_Military.empty()) refresh();  // the answer may be there already
    onMessage({MsgType::ACTIVITY_CROSS_APPLY_AUTH}, [this] { close(); });
  }
  static void fill(Row& row, const crossPolicyData& event);

  using Event = std::shared_ptr<crossPolicyData>;
  TableList<Event> events_{*this,
                           "listView",
                           "layout_item",
                           [](Row& row, const Event& event) { fill(row, *event); },
                           {.empty = "tid47050"}};
};

void netBattleEnterLayer::fill(Row& row, const crossPolicyData& event) {
  const Value& def = crossEventRow(event.id);
  row.widget<Image>("netbattleItem").setPicture(fmt::format("netbattle_icon{}.png", event.id));
  row.setText("text_name", def["name"].toText(formatText("tid90675")));
  row.setText("Text_tiaojian", formatText("tid90676", def["needCenter"].toText("?")));

  // Has to live until the end of fill(), because `buttons` below refers to its callbacks instead
  // of copying them.
  const Offer offer = offerOf(event);
  const bool isRunning = event.time.left() > 0;
  row.setText("Text_time_txt", isRunning && !offer.phase.empty() ? formatText(offer.phase) : "");
  // Serves both a countdown that runs out while the row is shown and an event whose time was
  // already over when the row was filled.
  const auto end = [&row] {
    row.setText("Text_time_txt", "");
    row.setText("Text_Time", formatText("tid90119"));
  };
  isRunning ? countDown(row.widget<Text>("Text_Time"), event.time, {.onEnd = row.own(end)}) : end();

  // Pairs each widget with its callback, so that the loop can treat them alike: a set callback is
  // attached to the button, an empty one hides it.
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
  row.widget<Button>("btn_enter").setTitle(formatText(offer.enterCaption));
  row.widget("Text_join").setVisible(offer.isJoined);
}

}  // namespace

void openCrossBattle() { winMgr::openOnce<netBattleEnterLayer>(); }
