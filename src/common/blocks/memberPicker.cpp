/*
 * Lets the player pick a member of his alliance from a list of names. chooseMember() opens the
 * window and offer() keeps the callback and asks for the member list, whose reply fills the table.
 * A tap hands the name over and closes the window.
 */
#include "common/blocks/memberPicker.h"

#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "model/PlayerData.h"
#include "model/state/alliance.h"
#include "protocol/build.h"

namespace {

class memberPicker final : public View {
 public:
  using View::View;
  void offer(bool orHimself, Callback<void(const std::string&)> chosen) {
    chosen_ = std::move(chosen);
    shows(build::MSG_FAMILY_INIT_MEMBER_LIST(), [this, orHimself](const Value& c) {
      std::vector<std::string> names;
      // The player is recognised by uid and not by name. If nobody else is left, the table shows
      // its text for an empty list.
      for (const Value& member : c["list"].items())
        if (orHimself || member["uid"].toInt() != user().uid) names.push_back(member["name"].toText());
      members_.setRecords(std::move(names));
    });
  }

 private:
  void init() override { closeOn({"fixLayout", "close_0"}); }

  Callback<void(const std::string&)> chosen_;
  TableList<std::string> members_{
      *this,
      "Panel_table",
      "Panel_cell",
      [](Row& row, const std::string& name) { row.setText("Text_cell_name", name); },
      {.tap =
           [this](Row&, const std::string& name) {
             // Called before close(), since both the callback and the name belong to this window.
             chosen_(name);
             close();
           },
       .empty = "noOtherMembers"_text}};
};

}  // namespace

void chooseMember(Owned<void(const std::string& name)> chosen, bool orHimself) {
  // A familyUid of 0 means no alliance; the player gets a tip and `chosen` is not called.
  if (allianceState().familyUid == 0) return showTip("youAreInNoAlliance"_text);
  winMgr::openOnce<memberPicker>([&](memberPicker& window) { window.offer(orHimself, chosen); });
}
