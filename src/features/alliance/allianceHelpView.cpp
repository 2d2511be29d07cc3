/*
 * Shows two lists of help requests: on the left what the player has asked for and how far it has
 * come, on the right what others ask of him. Both are filled from the alliance state, and
 * titleOf() names the request in either list. The player can help one member by the button in a
 * row, or all at once; both only send a command, and the lists change when the state does.
 */
#include <fmt/format.h>

#include "alliance/alliance.h"
#include "alliance/joining.h"
#include "common/request.h"
#include "engine/ui/Bar.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "protocol/build.h"

namespace {

using Help = std::shared_ptr<const familyHelpData>;

/// "Upgrade: City Gate".
std::string titleOf(const familyHelpData& help) {
  const auto with = [&](TextId kind, const std::string& what) {
    return formatText("labelled"_text, kind, what);
  };
  // Looked up for each kind, but used only for upgrading and building. For research the same defId
  // is a key of another table.
  const std::string building = cfgStore().row(CfgType::BUILDING, help.defId)["name"].toText();
  switch (help.ptype) {
    case HELP_UPGRADE:
      return with("upgrade"_text, building);
    case HELP_BUILD:
      return with("build"_text, building);
    case HELP_HEAL:
      return with("heal"_text, "soldiersInSentence"_text);
    case HELP_RESEARCH:
    case HELP_RESEARCH_2: {
      const Value& tech = cfgStore().row(CfgType::TECH_UPDATE, help.defId);
      // A technology without a config row still gets a title, with a general word for its name.
      return with("research"_text, tech ? tech["name"].toText() : "technology"_text);
    }
  }
  // Other kinds get an empty title, so a new one needs a case above.
  return "";
}

/// What the player has asked the others to speed up, and what they have asked him.
class allianceHelpView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"Button_cancel"});
    onClick("a_r_all_help_Button", [this] {
      // The same condition greys the button below; here it keeps a click on an empty list from
      // sending anything.
      if (!others_.records().empty()) sendCommand(build::FAMILY_HELP_ALL());
    });
    onEvent(News::closeAlliance, [this] { close(); });
    shows(build::FAMILY_HELP_LIST());
    shows([this] {
      own_.setRecords(recordsOf(allianceState().familyBeHelpList));
      others_.setRecords(recordsOf(allianceState().familyHelpList));
      // This reads the records of the right list, so it has to follow setRecords().
      me::setBtnEnabled(widget("a_r_all_help_Button"), !others_.records().empty());
    });
  }

  TableList<Help> own_{*this,
                       "alliance_left_node",
                       "a_h_left_cell",
                       [](Row& row, const Help& help) {
                         row.setText("a_h_left_title", titleOf(*help));
                         // With 3 helpers of 10 the row shows "3/10" and the bar is filled to
                         // three tenths.
                         row.setText("a_h_left_num",
                                     fmt::format("{}/{}", help->helpNumber, help->countHelpNumber));
                         row.widget<Bar>("LoadingBar_help")
                             .setFraction(double(help->helpNumber), double(help->countHelpNumber));
                       },
                       {.empty = "noHelpAskedFor"_text}};
  TableList<Help> others_{*this,
                          "alliance_right_Node",
                          "a_h_right_cell",
                          [](Row& row, const Help& help) {
                            row.setText("a_h_right_name", help->name);
                            row.setText("a_h_right_center", titleOf(*help));
                            // Both ids are copied, so the click does not depend on the record,
                            // which may have left the state by then.
                            row.onClick("a_h_right_help_Button", [uid = help->uid, role = help->roleUid] {
                              sendCommand(build::FAMILY_SET_HELP(uid, role));
                            });
                          },
                          {.empty = "nobodyNeedsHelp"_text}};
};

}  // namespace

void openAllianceHelp() {
  // Without an alliance there is nobody to help, so the player is led to the alliance window
  // instead.
  if (allianceState().familyUid <= 0) return openAlliance();
  winMgr::openOnce<allianceHelpView>();
}
