/*
 * Shows daily tasks that bring points, and the boxes that these points fill. refresh() reads
 * dailyHappyData, lets the open flag decide which tab can be used, and fills both lists whichever
 * is in view. The server tells the progress, while names and goals stand in the config table;
 * fill() joins the two by smallId.
 */
#include <fmt/format.h>

#include "activity/ActivityPanel.h"
#include "activity/blocks/ChestBar.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/ranking.h"
#include "engine/ui/Bar.h"
#include "model/CfgStore.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/text.h"

namespace {

/// Points for what players do every day, and the boxes that they fill.
class highVeryDaySubcell final : public ActivityPanel {
 public:
  using ActivityPanel::ActivityPanel;

 private:
  // In the order of the buttons and pages of tabs_.
  enum Tab { tasks, boxes };
  void refresh() override;
  static void fill(Row& row, const Value& task);

  TableList<Value> tasks_{*this, "Panel_Progress", "task", fill, {.empty = "nothingHereYet"_text}};
  PrizeList boxes_{*this, "boxes", "box"};
  TabBar tabs_{*this, {"Button_tasks", "Button_9"}, [](int) {}, {.pages = {"Panel_Progress", "boxes"}}};
};

void highVeryDaySubcell::refresh() {
  const auto& carnival = data<dailyHappyData>();
  const bool isOpen = carnival.open.toInt() == 1;
  showTimeLeft(carnival.countdown, isOpen ? "endsIn"_text : "beginsIn"_text);
  setText(
      "Text_Score",
      isOpen ? formatText("pointsReached"_text, me::formatThousands(carnival.numIntegral.toNumber())) : "");
  widget("Button_tasks").setVisible(isOpen);
  // Below 0 no tab has been chosen yet. While the event is open, a later refresh keeps the
  // player's choice; when it is closed, the boxes are forced, since the button of the tasks is
  // hidden.
  if (tabs_.selected() < 0 || !isOpen) tabs_.select(isOpen ? tasks : boxes);

  std::vector<Value> known;
  // Tasks without a config row are dropped here, because fill() looks the row up again and takes
  // its texts and goals without a check.
  for (const Value& task : carnival.list.items())
    if (cfgStore().row(CfgType::DAILY_HAPPY_ACTIVITY, task["smallId"])) known.push_back(task);
  tasks_.setRecords(std::move(known));
  std::vector<Prize> prizes;
  for (const Value& box : sortedBy("integeral", carnival.integralItems)) {
    Value items = Value::list();
    // Turned from named fields into pairs of id and number, the form in which the prize list gets
    // its items.
    for (const Value& item : box["Items"].items()) items.push(Value::list({item["defId"], item["defNum"]}));
    prizes.push_back(
        {formatText("somePoints"_text, me::formatThousands(box["integeral"].toNumber())), items});
  }
  boxes_.setRecords(std::move(prizes));
}

// Writes one label for each goal and colours those that are reached. For "5|10;20|30" and 7 done,
// Text_1 reads "+10 (5)" in green and Text_2 "+30 (20)" in brown.
void highVeryDaySubcell::fill(Row& row, const Value& task) {
  const Value& def = cfgStore().row(CfgType::DAILY_HAPPY_ACTIVITY, task["smallId"]);
  const double done = task["num"].toNumber();
  row.setText("Text_name", def["stage"].toText());
  row.setText("Text_desc", def["desc"].toText());
  std::vector<double> goals;
  for (const std::string_view step : me::splitStr(def["perAward"].text(), ';')) {  // "5|10": 10 points for 5
    const auto parts = me::splitStr(step, '|');
    // Steps without both parts are skipped, and no more than four goals are taken. A skipped step
    // uses up no label, as the label's number comes from the goals kept so far.
    if (parts.size() < 2 || goals.size() == 4) continue;
    goals.push_back(Value(parts[0]).toNumber());
    // The goal has been added already, so the numbers start at 1.
    const std::string label = fmt::format("Text_{}", goals.size());
    row.setText(label, fmt::format("+{} ({})", parts[1], me::formatThousands(goals.back())));
    row.widget(label).setColor(done >= goals.back() ? COLOR_LIGHT_GREEN : Color::hex("977653"));
  }
  row.widget<Bar>("LoadingBar_progress").setFraction(stepsReached(done, goals));
}

const Activities<highVeryDaySubcell> highVeryDay{ACTIVITY_ID_DAILY_HAPPY};

}  // namespace
