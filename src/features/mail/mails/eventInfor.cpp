// What has happened around the player's city: a window of its own, and a page among his mails.
#include "common/Client.h"
#include "common/blocks/TableList.h"
#include "common/gotoTile.h"
#include "common/notices/noticeTexts.h"
#include "common/text/Markup.h"
#include "common/text/richTextLabel.h"
#include "common/winMgr.h"
#include "mail/mail.h"
#include "mail/mails/pages.h"
#include "model/CfgStore.h"
#include "model/formatText.h"

namespace {

// The list of notices as a page, used both among the mails and inside the window below.
class newsPage final : public MailPage {
 public:
  using MailPage::MailPage;
  // The page reads the client's notices and not a mailbox, so a change of box has nothing to
  // update.
  void show(const Mailbox&) override {}  // there is one

 private:
  void init() override {
    shows([this] { list_.setRecords(client().notices.list()); });
  }
  /// Rows are as high as what they tell.
  static constexpr double width = 1100, around = 58, lowest = 104;
  // Both sizeOf() and fill() build their label here, so the measured height belongs to the very
  // text and width that are drawn.
  static std::unique_ptr<richTextLabel> labelOf(const InforNotice& notice) {
    return std::make_unique<richTextLabel>(linkifyRichText(buildInforText(notice)), width);
  }
  static Size sizeOf(const InforNotice& notice) {
    // A label 80 high gives a row of 138; one 30 high would give 88 and is raised to 104.
    return {1150, std::max(lowest, around + labelOf(notice)->size().height)};
  }
  static void fill(Row& row, const InforNotice& notice) {
    row.node().setSize(sizeOf(notice));
    row.setText("table_cell_title", textOrTid(cfgStore().row(CfgType::NOTICE_INFO, notice.id)["title"]));
    row.setText("table_cell_time", timeAgoText(double(notice.time)));
    auto label = labelOf(notice);
    label->setPins({.edges = Pins::left | Pins::top});
    label->setLinkCallback([](const richTextLabel::Element& tapped) {
      // Only elements with pId 1 lead to a tile; taps on others do nothing.
      if (tapped.pId == 1) jumpToWorldPos({tapped.x, tapped.y});
    });
    row.widget("table_cell_text").add(std::move(label));
  }

  TableList<InforNotice> list_{*this,
                               "eventTable",
                               "table_enent_cell_bg",
                               fill,
                               {.empty = "nothingHasHappenedLately"_text, .size = sizeOf}};
};

class EventInforView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"Button_cancel"});
    // Puts the same page into this window, so its rows and links are handled in one place.
    showNews(widget("Node_Table"));
  }
};

}  // namespace

MailPage& showNews(Node& page) { return viewOn<newsPage>(page); }
void openEvents() { winMgr::openOnce<EventInforView>(); }
