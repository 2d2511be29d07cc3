/*
 * Builds the page of cities that the alliance holds captive. Asking sends the request for the
 * list, and the refresh registered in init hands the captives from the alliance state to a
 * sortable list, whose rows are filled from one record each. The same refresh switches between the
 * worker display and a picture for an alliance that has a captor itself.
 */
#include "alliance/SortedList.h"
#include "alliance/memberPages.h"
#include "common/MessageBox.h"
#include "common/request.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

using Captive = std::shared_ptr<const captiveData>;

// The era is not read from the captive's record but from the BUILDING row that clv selects;
// sorting, counting and the row text all go through here and so agree.
int64_t eraOf(const Captive& city) { return cfgStore().row(CfgType::BUILDING, city->clv)["era"].toInt(); }

class captivesPage final : public MemberPage {
 public:
  using MemberPage::MemberPage;
  void ask() override { shows(build::FAMILY_CAPTIVE_LIST()); }

 private:
  void init() override {
    onClick("Button_captive_worker", [] { showOkBox("whatCaptivesDo"_text); });
    shows([this] { refresh(); });
  }
  void refresh() {
    captives_.setRecords(allianceState().captiveList);
    widget("Image_attacked").setVisible(bool(allianceState().captor));
    widget("workers").setVisible(!allianceState().captor);
    // Captives of era 1 do not count: with eras 1, 2 and 3 the label reads "+2", and with no
    // captives it reads "+0".
    const auto grown = std::ranges::count_if(allianceState().captiveList,
                                             [](const Captive& city) { return eraOf(city) > 1; });
    setText("captive_worker_num", "+" + std::to_string(grown));
  }
  static void fill(Row& row, const Captive& city) {
    row.setText("m_c_cell_times", eraName(eraOf(city)));
    row.setText("m_c_cell_name", city->name);
    row.setText("m_c_cell_unionName", city->fname.empty() ? "--" : city->fname);
    row.setText("m_c_cell_num", std::to_string(city->landSize));
    showPlace(row, "Button_Point", city->x, city->y);
  }

  SortedList<Captive> captives_{*this,
                                "m_c_Node_tab",
                                "m_c_c_cell",
                                {{"m_c_times", [](const Captive& city) { return double(eraOf(city)); }},
                                 {"m_c_num", [](const Captive& city) { return double(city->landSize); }}},
                                fill,
                                {.empty = "noCaptives"_text}};
};

}  // namespace

MemberPage& showCaptives(Node& page) { return viewOn<captivesPage>(page); }
