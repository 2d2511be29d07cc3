// Mails of the system, with what is attached, and of the alliance.
#include "common/MessageBox.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/TableList.h"
#include "common/notices/noticeTexts.h"
#include "common/request.h"
#include "common/text/Markup.h"
#include "common/text/emojiText.h"
#include "common/text/richTextLabel.h"
#include "common/text/translate.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "mail/mails/pages.h"
#include "mail/mails/reports.h"
#include "mail/speechRow.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"

/// Yesterday ends at midnight.
static std::string ageOf(double seconds) {
  constexpr double day = 86'400'000;
  // The mail's time is in seconds, while the clock and the date functions here work in
  // milliseconds.
  const double now = double(me::nowMs()), sent = seconds * 1000;
  const std::string date = me::formatDate(sent);
  // Dates are compared, not hours: a mail of 23:50 read at 00:10 is from yesterday, though only 20
  // minutes old.
  if (date == me::formatDate(now - day)) return "yesterday"_text;
  // Catches mails from two dates back that are less than 48 hours old. One sent on Monday at 15:00
  // and read on Wednesday at 10:00 is 43 hours old, but counts as 2 days.
  const bool isOlder = date != me::formatDate(now) && now - sent < 2 * day;
  return isOlder ? formatText("daysAgo"_text, 2) : timeAgoText(seconds);
}

void fillMailRow(View& row, const mailData& mail, bool selected) {
  const bool system = mail.type == MAILSYSTEM, personal = mail.type == MAILPERSONAL;
  const std::string from = system ? "system"_text : mail.source;
  row.widget("Image_pitch_on").setVisible(selected);
  row.widget<Image>("In_mail_Icon")
      .setPicture(mail.status == MAIL_UNREAD ? "youjian_tubiao_xinjian_weidu.png"
                                             : "youjian_tubiao_xinjian_du.png");
  // A personal mail is listed by its sender, as is one without a title; the line for people below
  // then stays empty for personal mails.
  row.setText("In_cell_title", cutTextWidth(oneLine(personal || mail.title.empty() ? from : mail.title), 24));
  row.setText("In_cell_people", personal ? "" : oneLine(from));
  row.setText("In_cell_time", ageOf(double(mail.time)));
  row.widget("In_mail_hint").setVisible(mail.status == MAIL_UNREAD);
  row.widget("In_read_Icon").setVisible(system && mail.status != MAIL_ITEMS_TAKEN && mail.item.size() > 0);
}

// Finds the row to select after the list has changed. If the mail is still there, its new row is
// returned; if it has gone, the row above its old one: 3 becomes 2, and 0 stays 0. An empty list
// also gives 0, so the caller must check for that before using it as an index.
int nextSelected(const std::vector<Mail>& mails, int64_t uid, int before) {
  const auto same = std::ranges::find(mails, uid, [](const Mail& mail) { return mail->uid; });
  if (same != mails.end()) return int(same - mails.begin());
  return std::clamp(before - 1, 0, std::max(int(mails.size()) - 1, 0));
}

namespace {

class lettersPage final : public MailPage {
 public:
  using MailPage::MailPage;
  void show(const Mailbox& box) override;

 private:
  void init() override;
  void open(const Mail& mail);
  void write(const std::string& title, const std::string& markup);
  void writeOriginal();
  void toggleTranslation();
  std::string title() const;
  std::string body() const;
  void deleteRead();
  void deleteNext();

  Mailbox box_{.type = 0};
  Mail shown_;
  bool translated_ = false;
  HttpRequest translation_;
  std::vector<int64_t> old_;  // mails that are to be deleted
  RewardRow items_{*this, "Node_Goods", {.scale = 0.6}};
  TableList<Mail> list_{*this,
                        "mailTable",
                        "mailListCell",
                        [](Row& row, const Mail& mail) { fillMailRow(row, *mail, row.selected); },
                        {.tap = [this](Row&, const Mail& mail) { open(mail); },
                         .key = [](const Mail& mail) { return Value(mail->uid); }}};
};

void lettersPage::init() {
  onClick("img_fanyi", [this] { toggleTranslation(); });
  onClick("Button_delete", [this] {
    if (shown_) box_.remove(*shown_, widget("Button_delete"));
  });
  onClick("Button_delete_read", [this] { deleteRead(); });
  // Every answer to a deletion comes here, also that of the single delete button; with nothing
  // queued deleteNext() just returns.
  onMessage(MsgType::ROLE_MAIL_DELETE, [this] { deleteNext(); });
  onClick("Button_goods", [this] {
    if (!shown_ || shown_->status == MAIL_ITEMS_TAKEN) return;
    request(build::ROLE_MAIL_GET_ITEM(shown_->uid), {},
            {.button = &widget("Button_goods"), .server = box_.server()});
  });
}

/// Mails that have nothing more for the player.
std::vector<int64_t> readMails(const std::vector<Mail>& mails) {
  std::vector<int64_t> read;
  for (const Mail& mail : mails)
    if (mail->status == MAIL_ITEMS_TAKEN || (mail->status == MAIL_READ && mail->item.size() == 0))
      read.push_back(mail->uid);
  return read;
}

/// They go ten at a time: each answer lets the next one follow.
void lettersPage::deleteRead() {
  const std::vector<int64_t> read = readMails(box_.mails());
  confirmThen(formatText("askDeleteRead"_text, read.size()), own([this, read, box = box_] {
                // The question may be answered after the page has turned to another box; the uids
                // belong to the old one, so nothing is deleted then.
                if (!(box == box_)) return;
                old_ = read;
                // Of 25 mails, 10 go out at once and the other 15 follow one by one with the
                // answers. With fewer than 10 the surplus calls find the queue empty.
                for (int i = 0; i < 10; i++) deleteNext();
              }));
}

void lettersPage::deleteNext() {
  if (old_.empty()) return;
  // The uids are in the order of the list, the newest first, so taking from the back deletes the
  // oldest first.
  sendCommand(build::ROLE_MAIL_DELETE(old_.back()), box_.server());
  old_.pop_back();
}

void lettersPage::show(const Mailbox& box) {
  const bool same = box == box_;
  // deleteNext() sends to the server of the current box, so a queue left from another box must not
  // live on.
  if (!same) old_.clear();
  box_ = box;
  const std::vector<Mail> mails = box.mails();
  // Worked out before setRecords(), while the list's selection and shown_ still describe the old
  // state.
  const int row = same && shown_ ? nextSelected(mails, shown_->uid, list_.selected()) : 0;
  list_.setRecords(mails, same ? std::optional<int>() : 0);
  widget("detail").setVisible(!mails.empty());
  widget("none").setVisible(mails.empty());
  widget("Button_delete_read").setVisible(readMails(mails).size() > 1);
  if (mails.empty())
    shown_ = nullptr;
  else
    open(mails[size_t(row)]);
}

void lettersPage::open(const Mail& mail) {
  // Compared before shown_ is replaced, since the text is rewritten only for a different mail.
  const bool another = !shown_ || mail->uid != shown_->uid;
  shown_ = mail;
  box_.markRead(*mail);
  list_.select(mail->uid);
  list_.reload();

  const bool system = mail->type == MAILSYSTEM, items = system && mail->item.size() > 0;
  setText("In_people_label", system ? "system"_text : oneLine(mail->source));
  setText("In_Time_label", timeAgoText(double(mail->time)));
  widget("attached").setVisible(items);
  items_.show(items ? mail->item : Value::list());
  widget("Button_goods").setVisible(items && mail->status != MAIL_ITEMS_TAKEN);
  widget("goods_draw").setVisible(items && mail->status == MAIL_ITEMS_TAKEN);
  // A mail whose items are still waiting can't be deleted from here; the button returns once they
  // are taken.
  widget("Button_delete").setVisible(!items || mail->status == MAIL_ITEMS_TAKEN);
  // The same mail comes again whenever the list is renewed. Its status has been updated above,
  // while its text, a translation and the scroll position are left as the player has them.
  if (!another) return;
  // The request belongs to the previous mail, whose translation must not be written over this one.
  translation_ = {};
  translated_ = false;
  writeOriginal();
}

/// The system doesn't always say what it is about.
std::string lettersPage::title() const {
  return shown_->title.empty() && shown_->type == MAILSYSTEM ? "system"_text : oneLine(shown_->title);
}

/// The text as it came.
std::string lettersPage::body() const {
  if (shown_->type == MAILSYSTEM && shown_->nvalue >= 1) return "";
  return emojiText::stripEmojiMarks(shown_->content[0].toText());
}

void lettersPage::writeOriginal() {
  const std::string text = body();
  // The system's texts may come with a look of their own, a player's never do.
  const bool isMarkup =
      shown_->type == MAILSYSTEM &&
      std::ranges::any_of(Markup::parse(text), [](const auto& piece) { return !piece.source.empty(); });
  write(title(), isMarkup ? linkifyRichText(text) : wordsOf(text));
}

void lettersPage::write(const std::string& title, const std::string& markup) {
  constexpr int legible = 50;  // a longer one would be drawn in very small letters
  setText("In_Title_label", cutTextWidth(title, legible));
  auto& view = widget<ScrollView>("ListView_1");
  view.inner().removeChildren();
  auto& label = view.make<richTextLabel>(markup, view.size().width - 10);
  // The inner area is at least as high as the view, so a short text has a full page to be pinned
  // to the top of.
  view.setInnerSize({0, std::max(label.size().height, view.size().height)});
  label.setPins({.edges = Pins::left | Pins::top});
  label.setLinkCallback(own([this](const richTextLabel::Element& tapped) {
    if (tapped.pId == 1) goToReport(box_, {tapped.x, tapped.y});
  }));
  view.scrollToPercent(0);
}

void lettersPage::toggleTranslation() {
  if (!shown_) return;
  // Acts as a switch: a shown translation goes back to the original at once, without a request.
  // The flag is set again only when a new translation has arrived.
  if (std::exchange(translated_, false)) return writeOriginal();
  // Title and body are translated as one text, with a line break between them to split the answer
  // by.
  const std::string heading = title().empty() ? "" : title() + "\n";
  translation_ = translate(
      heading + Markup::plain(body()), own([this, titled = !heading.empty()](const std::string& text) {
        translated_ = true;
        // "Hello\nWorld" splits at 5 into the title "Hello" and the body from 6 on. If the answer
        // has no line break, all of it becomes the title and the body is empty; without a heading
        // all of it is body.
        const size_t end = titled ? std::min(text.find('\n'), text.size()) : 0;
        write(text.substr(0, end), wordsOf(text.substr(std::min(end + titled, text.size()))));
      }));
}

}  // namespace

MailPage& showLetters(Node& page) { return viewOn<lettersPage>(page); }
