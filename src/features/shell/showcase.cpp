// Every kind of widget on one screen, for looks and end-to-end tests; no player gets here.
#include <fmt/format.h>

#include "common/MessageBox.h"
#include "common/ScriptScreens.h"
#include "common/blocks/TableList.h"
#include "common/blocks/countdown.h"
#include "common/blocks/descTips.h"
#include "common/blocks/selectNumberView.h"
#include "common/me.h"
#include "common/notices/feedback.h"
#include "common/text/richTextLabel.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/formatText.h"
#include "shell/shell.h"

namespace {

// A made-up record: the number decides the name and the picture, the other field is only printed.
struct Company {
  int number;
  int soldiers;
};

// init wires each button to one component and fills the table. The records come from a formula, so
// the same presses give the same rows, which a test can rely on.
class showcase final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void chooseTab(int tab);
  void fillTable();

  // How often the table has been filled; it goes into the numbers, so that a reload can be seen.
  int rounds_ = 0;
  TableList<Company> companies_{*this,
                                "table",
                                "table_item",
                                [](Row& row, const Company& company) {
                                  // Company 7 gets 7 % 4 + 1 = 4 and 7 % 5 + 1 = 3, so
                                  // "soldier_4_3.png". The pairs repeat after 20 companies.
                                  row.widget<Image>("icon").setPicture(fmt::format(
                                      "soldier_{}_{}.png", company.number % 4 + 1, company.number % 5 + 1));
                                  row.setText("name", formatText("companyNumber"_text, company.number));
                                  row.setText("number", std::to_string(company.soldiers));
                                  // The tap only selects the row; how a selected row looks is
                                  // decided here. Both cases set a picture, so a row that is
                                  // filled again keeps no old one.
                                  row.self<Image>().setPicture(row.selected ? "row_selected.png" : "row.png");
                                },
                                {.tap = [this](Row& row, const Company&) { companies_.select(row.index); }}};
};

void showcase::init() {
  onClick("btn_close", [this] { close(); });
  onClick("btn_ask",
          [] { showOkCancelBox("askOpenGates"_text, [](bool ok) { showTip(ok ? "OK" : "Cancel"); }); });
  onClick("btn_tell", [] { showOkBox("scoutReports"_text); });
  onClick("btn_tip", [] { showTip("gatesAreOpen"_text, "a6e851"); });
  // The callback does nothing but hold the token. When it is dropped after its run, the token goes
  // too and the mask with it.
  onClick("btn_wait", [this] { after(2, [wait = showWaitMask()] {}); });
  onClick("btn_pick", [] {
    auto picker = makeView<selectNumberView>();
    picker->setMax(1200);
    picker->setTitles({{.strTitle = "howManySoldiersMarch"_text, .fontSize = 28}}, 10);
    picker->setCallback([](double count) { showTip(fmt::format("{}", count)); });
    me::showPopup(std::move(picker), "bg");
  });
  explain(*this, "btn_help", "scoutReports"_text);
  countDown(widget<Text>("time"), Deadline(183'909'000),
            {.text = me::formatActTimeLeft, .bar = widget<Bar>("time_bar"), .wholeSeconds = 300'000});
  onClick("tab_1", [this] { chooseTab(1); });
  onClick("tab_2", [this] { chooseTab(2); });
  chooseTab(1);

  Node& panel = widget("rich_panel");
  auto& rich = panel.make<richTextLabel>("scoutReports"_text, panel.size().width - 30);
  rich.setPins({});
  // Shows the coordinates that the link carries, so a test can tell which one was hit.
  rich.setLinkCallback(
      [](const richTextLabel::Element& place) { showTip(fmt::format("{}, {}", place.x, place.y)); });

  onClick("btn_reload", [this] { fillTable(); });
  fillTable();
}

// Changes only the look of the tabs: the chosen one loses its brightness and the other gets it.
// The table stays as it is.
void showcase::chooseTab(int tab) {
  for (int i : {1, 2}) widget<Button>(fmt::format("tab_{}", i)).setBright(i != tab);
}

void showcase::fillTable() {
  std::vector<Company> companies;
  // Multiplied first, then reduced: company 200 gives 1400 % 900 = 500. The second filling adds
  // 100 and shows 600.
  for (int i = 1; i <= 1000; i++) companies.push_back({i, i * 7 % 900 + 100 * rounds_});
  // After the loop, so the first filling adds nothing.
  rounds_++;
  companies_.setRecords(std::move(companies));
}

}  // namespace

void openShowcase() { me::showPopup(makeView<showcase>(), "bg"); }

// Nothing reads this variable here; building it at program start is what ties the name to the
// function.
static const ScriptScreens screens{{"showcase", openShowcase}};
