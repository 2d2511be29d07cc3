/*
 * Lets a player found an alliance: he writes a name and a notice, picks a language and a flag, and
 * the request goes out once both texts have been checked. The language is picked in a window of
 * its own, the flag in a panel of the same window. Both choices are kept in members through
 * setLanguage() and setFlag(), which also redraw them, and found() reads them at the end. The
 * window closes when the alliance exists.
 */
#include "alliance/choices.h"
#include "alliance/joining.h"
#include "alliance/windows.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/textCheck.h"
#include "engine/ui/Image.h"
#include "engine/ui/TextField.h"
#include "model/UserDataModel.h"
#include "model/state/alliance.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

class allianceSelectLanguage final : public View {
 public:
  using View::View;
  // Must be called after opening, as it gives the OK button its action. Closing the window in
  // another way leaves the caller's language as it was.
  void choose(int64_t language, Callback<void(int64_t)> done) {
    languages_.choose(language);
    onClick("Button_ok", [this, done] {
      done(languages_.chosen());
      close();
    });
  }

 private:
  void init() override { closeOn({"close"}); }

  LanguageChoice languages_{*this, "Panel"};
};

/// A player founds an alliance. What he has written stays until the server has taken it.
class AllianceCreateNewView final : public View {
 public:
  using View::View;

 private:
  void init() override;
  void setLanguage(int64_t language);
  void setFlag(int64_t flag);
  void found();

  // The language stays 0 if no config row matches the game's language; the flag starts as 1.
  int64_t language_ = 0, flag_ = 1;
  FlagChoice flags_{*this};
  HttpRequest nameCheck_, noticeCheck_;
};

void AllianceCreateNewView::init() {
  closeOn({"btn_close"});
  onClick("btn_create", [this] { found(); });
  onClick("img_lang", [this] {
    winMgr::openOnce<allianceSelectLanguage>([this](allianceSelectLanguage& window) {
      window.choose(language_, own([this](int64_t language) { setLanguage(language); }));
    });
  });

  Node& picker = widget("img_select_flag");
  onClick("img_flag", [this, &picker] {
    // Each opening starts from the flag in use, so a choice that was dropped with the close button
    // is forgotten.
    flags_.choose(flag_);
    picker.setVisible(true);
  });
  // The window has a `btn_close` too, so this one is looked up below the picker; it hides the
  // picker and not the whole window.
  widgetBelow(picker, "btn_close").onClick([&picker] { picker.setVisible(false); });
  onClick("btn_select", [this, &picker] {
    setFlag(flags_.chosen());
    picker.setVisible(false);
  });

  constexpr int64_t price = 100;
  setText("text_cost", std::to_string(price));
  for (const Value& row : cfgStore()[CfgType::LANGUAGE].items())
    if (row["logo"].text() == engine().texts.language()) language_ = row["id"].toInt();
  setLanguage(language_);
  setFlag(flag_);

  onMessage(MsgType::FAMILY_CREATE, [this] { close(); });
  shows(build::ALLIANCE_CD(), [this](const Value& c) { showWait(*this, "text_create_cd", c["time"]); });
  // This covers joining by any other way as well: the window has no use once the player has an
  // alliance.
  shows([this] {
    if (allianceState().familyUid > 0) close();
  });
}

void AllianceCreateNewView::setLanguage(int64_t language) {
  language_ = language;
  setText("txt_language", getLanguageRow(language)["languageList"].toText());
}

void AllianceCreateNewView::setFlag(int64_t flag) {
  flag_ = flag;
  const Value& row = cfgStore().row(CfgType::FAMILY_BANNER_LIST, flag);
  widget<Image>("img_flag_icon").setPicture(row["icon"].toText() + ".png");
}

void AllianceCreateNewView::found() {
  const std::string name = me::cleanInputText(widget<TextField>("img_edit_box_name").text()),
                    notice = me::cleanInputText(widget<TextField>("text_field_introduce").text());
  if (name.empty()) return showTip("writeAllianceNameFirst"_text);
  // The checks run one after the other: the notice is checked only when the name has passed, and
  // the request follows from the second callback. The name is the one written at the click, while
  // language and flag are read when the request is built, so a later change of these still counts.
  nameCheck_ = checkName(name, own([this, name, notice] {
                           noticeCheck_ =
                               checkText(notice, own([this, name](const std::string& clean) {
                                           request(build::FAMILY_CREATE(name, clean, language_, flag_), {},
                                                   {.button = widget("btn_create")});
                                         }));
                         }));
}

}  // namespace

void openFounding() { winMgr::openOnce<AllianceCreateNewView>(); }
