// What has happened around the player's city: a window of its own, and a page among his mails.
#include "common/Client.h"
#include "common/blocks/TableList.h"
#include "common/gotoTile.h"
#include "common/notices/noticeTexts.h"
#include "common/text/Markup.h"
#include "common/text/formatText.h"
#include "common/text/richTextLabel.h"
#include "common/winMgr.h"
#include "mail/mail.h"
#include "mail/mails/pages.h"
#include "model/CfgStore.h"

namespace {

class newsPage final : public MailPage {
 public:
  using MailPage::MailPage;
  // The mailbox is not needed: the news comes from the client's notices, whichever box is chosen.
  void show(const Mailbox&) override { refresh(); }

 private:
  void init() override {
    onEvent("inforNotices", [this](const Value&) { refresh(); });
    // Fills the list at once, because EventInforView only puts the page on its node and calls no
    // show().
    refresh();
  }
  void refresh() { list_.setRecords(client().notices.list()); }
  static void fill(Row& row, const InforNotice& notice) {
    row.setText("table_cell_title", textOrTid(cfgStore().row(CfgType::NOTICE_INFO, notice.id)["title"]));
    // The notice's time is in milliseconds and is divided to get seconds: 90000 becomes 90.0.
    row.setText("table_cell_time", timeAgoText(double(notice.time) / 1000));
    Node& place = row.widget("table_cell_text");
    auto& label = place.make<richTextLabel>(linkifyRichText(buildInforText(notice)), place.size().width);
    label.setPins({.edges = Pins::left | Pins::top});
    // A text that is too high is shrunk to fit, in width as well: 120 high in a place of 80 gives
    // a scale of about 0.67. A shorter one keeps its size.
    if (label.size().height > place.size().height) label.setScale(place.size().height / label.size().height);
    label.setLinkCallback([](const richTextLabel::Element& tapped) {
      // Only elements with a pId of 1 lead to a tile; a tap on another one does nothing. Both
      // windows that can hold this page are named for the jump.
      if (tapped.pId == 1) jumpToWorldPos({tapped.x, tapped.y}, {"EventInforView", "mailview"});
    });
  }

  TableList<InforNotice> list_{*this, "eventTable", "table_enent_cell_bg", fill, {.empty = "tid26003"}};
};

class EventInforView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"Button_cancel"});
    // The event has the window's own name, the same one that a tapped link hands to
    // jumpToWorldPos.
    onEvent("EventInforView", [this](const Value&) { close(); });
    showNews(widget("Node_Table"));
  }
};

}  // namespace

MailPage& showNews(Node& page) { return viewOn<newsPage>(page); }
void openEvents() { winMgr::openOnce<EventInforView>(); }
