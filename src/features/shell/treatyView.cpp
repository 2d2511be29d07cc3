/*
 * Shows the terms and leaves two ways out, as the close button is hidden: agreeing stores the
 * consent and calls back, cancelling leaves the client. Links in the text open pages of the web
 * site.
 */
#include "shell/treatyView.h"

#include "common/Client.h"
#include "common/text/richTextLabel.h"
#include "common/userSettings.h"
#include "engine/core/report.h"
#include "engine/ui/ListView.h"
#include "shell/shell.h"

// The pages of the game's web site; its address is a setting.
static constexpr const char* termsPage = "/html/activity_topic/static/2201109e7d9d.html&type=m_sdk_qz";
static constexpr const char* privacyPage = "/html/activity_topic/static/220110416743.html&type=m_sdk_qz";

void treatyView::init() {
  logLine("treatyView:init()");
  widget("btn_close").setVisible(false);
  onClick("btn_ok", [this] { agree(); });
  onClick("btn_cancel", [] { client().leave(false); });

  auto label = std::make_unique<richTextLabel>("termsExplained"_text, 570, "", 10);
  label->setLinkCallback([](const richTextLabel::Element& element) {
    // Read at each tap, so a changed setting counts at once. Links with ids other than 1 and 2 do
    // nothing.
    std::string site = client().store.text("webSite", "http://127.0.0.1");
    if (element.pId == 1) openWebPage(site + termsPage);
    if (element.pId == 2) openWebPage(site + privacyPage);
  });
  widget<ListView>("list").add(std::move(label));
}

void treatyView::agree() {
  client().settings.setBool("checkbox_treaty_click", true);
  client().store.flush();  // before anything else can go wrong
  // The callback may open another scene and destroy this view, so close is called only if it still
  // exists.
  Weak<treatyView> self = this;
  if (accepted_) accepted_();
  if (self) close();
}
