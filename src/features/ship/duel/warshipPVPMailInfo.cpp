/*
 * Asks for the report of one duel by the id of its mail and keeps the whole answer in report_.
 * From then on each change of tab is served from there by refreshTab(), with no further request.
 * Tab 0 lists the ships and rounds of the attacker, tab 1 those of the defender, and tab 2 the
 * steps of the battle as lines made by detailLines().
 */
#include "common/blocks/TabBar.h"
#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "ship/duel/battleDetails.h"
#include "ship/ship.h"

namespace {

/// A duel after the fact: the rounds of either side, or each step of both.
class warshipPVPMailInfo final : public View {
 public:
  using View::View;
  void setMail(int64_t mail) {
    shows(build::MSG_SHIP_REFIT_PVP_MAILINFO(mail), [this](const Value& report) {
      report_ = report;
      refreshTab(tabs_.selected());
    });
  }

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    // The answer to setMail() is drawn for whichever tab is selected here, so one has to be chosen
    // beforehand.
    tabs_.select(0);
  }
  void refreshTab(int tab);

  Value report_;
  TabBar tabs_{*this, {"cbox1", "cbox2", "cbox3"}, [this](int tab) { refreshTab(tab); }};
  TableList<Value> ships_{*this, "list", "Image_ship", [](Row& row, const Value& ship) {
                            const Value& def = cfgStore().row(CfgType::SHIP_DATA, ship["shipId"]);
                            row.setText("Text_ship_Name", def["name"].toText());
                            row.widget<Image>("ship_icon").setPicture(warshipPicture(def["type"]));
                            row.widget<Bar>("hp_bar").setFraction(ship["endure"].toNumber(),
                                                                  ship["maxEndure"].toNumber());
                          }};
  TableList<Value> rounds_{*this, "rounds", "Image_Cell", [](Row& row, const Value& round) {
                             row.widget("Image_bg").setVisible(row.index % 2 == 0);
                             // Rounds are counted from 0 in the report: its round 0 is shown as 1.
                             row.setText("Text_turns", std::to_string(round["round"].toInt() + 1));
                             // Each pair is a text widget and the field it shows. The two bullet
                             // widgets run against their numbers: bullet2 is ammunition spent,
                             // bullet1 ammunition recovered.
                             for (const auto& [text, field] : {std::pair{"attnum", "normalDamage"},
                                                               {"skillnum", "skillDamage"},
                                                               {"skilltimes", "useSkillTimes"},
                                                               {"bullet2", "ammoConsume"},
                                                               {"bullet1", "ammoRecover"}})
                               row.setText(text, me::formatThousands(round[field].toNumber()));
                           }};
  TableList<DetailLine> details_{*this, "listinfo", "detail", fillDetail};
};

void warshipPVPMailInfo::refreshTab(int tab) {
  constexpr int details = 2;
  widget("Image_mid").setVisible(tab != details);
  widget("Image_info").setVisible(tab == details);
  const auto listOf = [this](const char* key) {
    const auto items = report_[key].items();
    return std::vector<Value>(items.begin(), items.end());
  };
  // The lists of ships and rounds keep their old records while the details are shown; they are set
  // again when tab 0 or 1 is chosen.
  if (tab == details) return details_.setRecords(detailLines(report_["battleDetails"]));
  // Only tabs 0 and 1 get here, so any tab but 0 means the defender.
  ships_.setRecords(listOf(tab ? "defShips" : "atkShips"));
  rounds_.setRecords(listOf(tab ? "defRpt" : "atkRpt"), 0);
}

}  // namespace

void openDuelReport(int64_t mail) {
  winMgr::openOnce<warshipPVPMailInfo>([mail](warshipPVPMailInfo& window) { window.setMail(mail); });
}
