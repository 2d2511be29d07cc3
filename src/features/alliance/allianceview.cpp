/*
 * Shows the alliance's hall: its figures, flag and notice, hints at news, and buttons that lead to
 * the other windows. It requests fresh data on opening and draws through refresh(), which reads
 * the shared alliance state. The notice can be edited by the leadership and translated by anyone;
 * showNotice() picks which text is seen, and a changed notice drops its translation.
 * openAlliance() is the way in, and leads players without an alliance to joining instead.
 */
#include <fmt/format.h>

#include "alliance/alliance.h"
#include "alliance/choices.h"
#include "alliance/windows.h"
#include "common/Client.h"
#include "common/blocks/RedPoint.h"
#include "common/blocks/descTips.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/textCheck.h"
#include "common/text/translate.h"
#include "engine/ui/Bar.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextField.h"
#include "items/items.h"
#include "mail/mail.h"
#include "model/UserDataModel.h"
#include "model/records/alliance.h"
#include "model/records/buildings.h"
#include "model/records/mail.h"
#include "model/state/alliance.h"
#include "model/state/buildings.h"
#include "model/state/ranks.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/alliance.h"
#include "world/world.h"

namespace {

void openShopOfMarket() {
  // The first building of the market's type is enough; the tip comes up when the loop has found
  // none.
  for (const auto& [plot, building] : buildingState().building)
    if (building->getDef()["type"].text() == BUILDING_TYPE_MARKET) return openAllianceShop();
  showTip("buildMarketFirst"_text);
}

void openResearchOfAlliance() {
  // The same key lights techHint in showHints(), so opening the research puts that hint out.
  removeRedPoint("up_tech");
  openAllianceTechs();
}

/// The hall of the player's alliance, from which he gets everywhere.
class allianceview final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void refresh();
  void showRank();
  void showHints();
  void showNotice();
  void editNotice(bool on);
  void saveNotice();
  void translateNotice();

  std::string notice_, translated_;  // empty: not translated
  std::string drafted_;              // the notice that the field began with
  HttpRequest check_, translation_;
};

void allianceview::init() {
  // The entries are plain function pointers, so a lambda here can't capture the window. A button
  // that needs it gets its own onClick() below.
  static constexpr std::pair<std::string_view, void (*)()> doors[] = {
      {"Button_manage", openMembers},
      {"Button_help", openAllianceHelp},
      {"Button_alliance_tech", openResearchOfAlliance},
      {"Button_alliance_battle", [] { openRallies(false); }},
      {"Button_alliance_activity", openAllianceActivities},
      {"Button_policy", openAlliancePolicies},
      {"Button_fort", openAllianceForts},
      {"Button_Shop", openShopOfMarket},
      {"Button_mail", [] { openMailOf(MAILUNION); }},
      {"Button_log", openAllianceLog},
      {"Button_build", [] { showTip("comingSoon"_text); }},
      {"Button_alliance_manage", openAllianceManagement},
  };
  for (const auto& [button, open] : doors) onClick(button, open);
  closeOn({"Button_cancel"});
  explain(*this, "btn_contribution_tip", "howToEarnContribution"_text);
  // One button opens and closes the editor, going by whether the editor's node is visible.
  onClick("Button_amend_notice", [this] { editNotice(!widget("alliance_cement_node").visible()); });
  onClick("Button_notice_save", [this] { saveNotice(); });
  onClick("Button_fanyi", [this] { translateNotice(); });

  onEvent(News::closeAlliance, [this] { close(); });
  shows(build::FAMILY_INIT());
  shows([this] { refresh(); });
}

void allianceview::refresh() {
  showRank();
  showHints();
  const auto alliance = allianceState().famliyInit;
  // Rank and hints are drawn before this because they can do without the alliance's record;
  // everything below reads it.
  if (!alliance) return;
  setText("alliance_name", fmt::format("[{}]{}", alliance->shortname, alliance->name));
  setText("alliance_owner_name", alliance->ownerName);
  setText("alliance_fight", me::formatThousands(alliance->power));
  setText("alliance_level", std::to_string(alliance->level));
  setText("alliance_exp_label",
          fmt::format("{}/{}", me::formatThousands(alliance->exp), me::formatThousands(alliance->levelExp)));
  widget<Bar>("alliance_exp_LoadingBar").setFraction(double(alliance->exp), double(alliance->levelExp));
  setText("alliance_member_num", fmt::format("{}/{}", alliance->memberNumber, alliance->maxMember));
  setText("alliance_language", getLanguageRow(alliance->language)["languageList"].toText("-"));
  const Value& flag = cfgStore().row(CfgType::FAMILY_BANNER_LIST, alliance->nationIcon);
  // A flag without a row or icon in the config gets the default picture.
  widget<Image>("Image_flag").setPicture(flag["icon"].toText("ui_aa_qizhi_1") + ".png");
  showNotice();
}

void allianceview::showRank() {
  const auto member = allianceState().familyMember;
  setText("alliance_position", me::degreeName(allianceState().familyDegree));
  setText("clliance_ contribution_num", member ? me::formatThousands(member->contribution) : "");
  widget("Button_amend_notice").setVisible(leadsAlliance());
  widget("Button_alliance_manage").setVisible(leadsAlliance());
  // Closes the editor of a player who loses the lead while writing.
  if (!leadsAlliance()) editNotice(false);
}

void allianceview::showHints() {
  // Both places have a child of the same name, so each is looked up below its own parent.
  for (const std::string_view place : {"bg_frame", "Button_alliance_tech"})
    widgetBelow(widget(place), "Image_attacked").setVisible(bool(allianceState().captor));
  widget("allianceConvergeHint").setVisible(isRallyCalled());
  widget("techHint").setVisible(rankState().red_point.contains("up_tech"));
  widget("allianceActivityHint").setVisible(hasBossNews());
}

// ---------------------------------------------------------------- the notice

void allianceview::showNotice() {
  const std::string& notice = allianceState().famliyInit->notice;
  // notice_ is the text shown last. When it differs from the new one, the translation belongs to
  // an old text, and the request for it is let go too, so that it can't be laid over the new
  // notice.
  if (std::exchange(notice_, notice) != notice) {
    translated_.clear();
    translation_ = {};
  }
  setText("alliance_announcement", !translated_.empty() ? translated_
                                   : notice.empty()     ? "nothingAnnouncedYet"_text
                                                        : notice);
}

void allianceview::editNotice(bool on) {
  widget("Node_notice_emend").setVisible(!on);
  widget("alliance_cement_node").setVisible(on);
  if (!on || !allianceState().famliyInit) return;
  const std::string& notice = allianceState().famliyInit->notice;
  // The field is refilled just when the notice has changed since the last draft began. So closing
  // the editor with half a text and opening it again keeps that text, while a notice changed in
  // the meantime replaces it.
  if (std::exchange(drafted_, notice) != notice) widget<TextField>("alliance_input").setText(notice);
}

void allianceview::saveNotice() {
  const std::string typed = me::cleanInputText(widget<TextField>("alliance_input").text());
  // Two steps: the check hands back the text, and that text is what is requested and, if taken,
  // put into the state.
  check_ =
      checkText(typed, own([this](const std::string& notice) {
                  constexpr int64_t ofNotice = 3;
                  request(build::FAMILY_NOTICE_EDIT(ofNotice, notice), own([this, notice](const Value& c) {
                            // An answer without the field counts as success; an explicit false
                            // leaves the editor open with the text in it.
                            if (!allianceState().famliyInit || !c["notice"].toBool(true)) return;
                            setAllianceNotice(notice);
                            editNotice(false);
                          }));
                }));
}

void allianceview::translateNotice() {
  if (!allianceState().famliyInit) return;
  // Works as a switch: if a translation is showing, it is emptied and the original comes back
  // without a new request.
  if (!std::exchange(translated_, "").empty()) return showNotice();
  translation_ =
      translate(widget<Text>("alliance_announcement").text(), own([this](const std::string& translated) {
                  translated_ = translated;
                  showNotice();
                }));
}

}  // namespace

void openAllianceHall() { winMgr::openOnce<allianceview>(); }

void openAlliance() { allianceState().familyUid > 0 ? openAllianceHall() : openAllianceJoin(); }
