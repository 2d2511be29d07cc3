/*
 * Lets the leader change the alliance's two names, its notice, its language and its flag, one tab
 * for each. The names share one text field, so choose() swaps the typed text when the tab changes.
 * Texts go through a check before they are sent, while language and flag are sent at once. Each
 * change ends in send(), which closes the window and opens the hall once the answer shows that the
 * change was taken.
 */
#include "alliance/choices.h"
#include "alliance/windows.h"
#include "common/blocks/TabBar.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/textCheck.h"
#include "engine/ui/TextField.h"
#include "model/PlayerData.h"
#include "model/UserDataModel.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "protocol/build.h"
#include "tables/gameConstants.h"

namespace {

/// The leadership changes the alliance's names, notice, language and flag.
class allianceManage final : public View {
 public:
  using View::View;

 private:
  // The order matters: it is that of the buttons in tabs_, the two names index typed_ and the
  // prices, and choose() takes whatever comes after name as a tab without the shared field.
  enum Tab { shortName, name, notice, language, flag };
  void init() override;
  void choose(Tab tab);
  void rename();
  void saveNotice();
  void send(const Message& change);
  int64_t price(Tab tab) const;

  FlagChoice flags_{*this};
  LanguageChoice languages_{*this, "languages"};
  TabBar tabs_{*this,
               {"Button_short_name", "Button_name", "Button_notice", "Button_language", "Button_flag"},
               [this](int tab) { choose(Tab(tab)); }};
  // The name whose text is in the shared field now, thus the slot of typed_ that it is saved to.
  Tab edited_ = shortName;
  std::string typed_[2];  // each name keeps what was typed
  HttpRequest check_;
};

void allianceManage::init() {
  closeOn({"close"});
  onClick("doBtn", [this] { rename(); });
  onClick("saveBtn", [this] { saveNotice(); });
  onClick("langOkBtn", [this] { send(build::ALLIANCE_SETTING_LANGUAGE(languages_.chosen())); });
  onClick("btn_select", [this] { send(build::ALLIANCE_SETTING_FLAG(flags_.chosen())); });
  onEvent(News::closeAlliance, [this] { close(); });
  // Someone who loses the lead while the window is open can't go on editing.
  shows([this] {
    if (!leadsAlliance()) close();
  });
  // A refused name is reported by this separate message; the answer to the change itself just
  // leaves the window open.
  onMessage(MsgType::FAMILY_NOT_INFOR_HINT, [](const Value& c) {
    constexpr int64_t nameRefused = 450;
    if (c["alertId"].toInt() == nameRefused) showTip("allianceNameNotAllowed"_text, "ff0000");
  });
  if (const auto alliance = allianceState().famliyInit) {
    widget<TextField>("decInput").setText(alliance->notice);
    languages_.choose(alliance->language);
    flags_.choose(alliance->nationIcon);
  }
  tabs_.select(shortName);
  // Selecting the tab isn't enough: choose() shows its body and sets the field's limit,
  // placeholder and price.
  choose(shortName);
}

/// In gems.
int64_t allianceManage::price(Tab tab) const {
  const std::string prices = cfgStore().constant(PRICES_OF_ALLIANCE_NAMES).toText();
  const auto parts = me::splitStr(prices, ':');
  return size_t(tab) < parts.size() ? Value(parts[size_t(tab)]).toInt() : 0;
}

void allianceManage::choose(Tab tab) {
  widget("cellBody").setVisible(tab == shortName || tab == name);
  widget("decBody").setVisible(tab == notice);
  widget("langBody").setVisible(tab == language);
  widget("flagBody").setVisible(tab == flag);
  if (tab > name) return;
  auto& field = widget<TextField>("textBg");
  // The old text must be saved before edited_ changes. Going from the short name to the name with
  // "ABC" typed puts "ABC" into typed_[0] and shows typed_[1]; going back restores "ABC".
  typed_[edited_] = field.text();
  edited_ = tab;
  field.setText(typed_[tab]);
  field.setMaxLength(tab == shortName ? 3 : 12);
  field.setPlaceholder(tab == shortName ? "upToThreeCharacters"_text : "threeToTwelveCharacters"_text);
  setText("payNum", "x" + std::to_string(price(tab)));
}

void allianceManage::rename() {
  const Tab tab = Tab(tabs_.selected());
  const std::string typed = me::cleanInputText(widget<TextField>("textBg").text());
  constexpr size_t shortest = 3;  // bytes: a Chinese character has as many
  const auto refuse = [](TextId why) { showTip(why, "ff0000"); };
  if (price(tab) > user().diamond) return refuse("notEnoughGems"_text);
  // The minimum is for the long name; a short name just has to be non-empty, which the next line
  // sees to.
  if (tab == name && typed.size() < shortest) return refuse("nameIsTooShort"_text);
  if (typed.empty()) return refuse("writeNewNameFirst"_text);
  constexpr int ofName = 1, ofShortName = 2;
  // The command is built from the cleaned text now, so typing on during the check doesn't change
  // what is sent.
  check_ = checkName(typed, own([this, command = build::FAMILY_NOTICE_EDIT(tab == name ? ofName : ofShortName,
                                                                           typed)] { send(command); }));
}

void allianceManage::saveNotice() {
  constexpr int ofNotice = 3;
  check_ =
      checkText(me::cleanInputText(widget<TextField>("decInput").text()),
                own([this](const std::string& clean) { send(build::FAMILY_NOTICE_EDIT(ofNotice, clean)); }));
}

void allianceManage::send(const Message& change) {
  const bool isText = change.t == MsgType::FAMILY_NOTICE_EDIT;  // only its answer tells whether it was taken
  request(change, own([this, isText](const Value& c) {
            // A text that wasn't taken leaves the window open for another try. For language and
            // flag any answer that arrives here counts as success.
            if (isText && !c["notice"].toBool()) return;
            showTip("changeIsSaved"_text);
            close();
            openAllianceHall();
          }));
}

}  // namespace

void openAllianceManagement() { winMgr::openOnce<allianceManage>(); }
