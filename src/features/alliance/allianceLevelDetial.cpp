/*
 * Lists the rows of the FAMILY_BASE table, one for each level with its limits, and marks the level
 * that the player's alliance has. The config fills the list once, in init(); the alliance's state
 * then picks the selection, which the row filler reads back as row.selected.
 */
#include "alliance/windows.h"
#include "common/blocks/TableList.h"
#include "common/winMgr.h"
#include "engine/ui/TableView.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"

namespace {

/// What an alliance may have at each level; its own is marked.
class allianceLevelDetial final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"close", "fixLayout"});
    levels_.setRecords(cfgStore()[CfgType::FAMILY_BASE].toVector());
    shows([this] {
      if (const auto alliance = allianceState().famliyInit) levels_.select(alliance->level);
    });
    // Stands outside the callback above, so a later run of that moves the mark but doesn't scroll
    // the list. With no level selected the list isn't scrolled.
    if (levels_.selected() >= 0) levels_.table().scrollToRow(levels_.selected());
  }

  TableList<Value> levels_{*this,
                           "boxright",
                           "cell",
                           [](Row& row, const Value& level) {
                             row.setText("lvTxt", level["id"].toText());
                             row.setText("txt1", level["depLeader"].toText());
                             row.setText("txt2", level["official"].toText());
                             row.setText("txt3", level["maxMember"].toText());
                             row.widget("chosen").setVisible(row.selected);
                             row.widget("Image_5").setVisible(row.index % 2 == 1);
                           },
                           {.key = [](const Value& level) { return level["id"]; }}};
};

}  // namespace

void openAllianceLevels() { winMgr::openOnce<allianceLevelDetial>(); }
