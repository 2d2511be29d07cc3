// Letters between the player and others, as conversations.
#include <map>

#include "common/MessageBox.h"
#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/text/Markup.h"
#include "engine/ui/Image.h"
#include "engine/ui/ListView.h"
#include "engine/ui/TextField.h"
#include "mail/mail.h"
#include "mail/mails/letters.h"
#include "mail/mails/pages.h"
#include "mail/speechRow.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/text.h"

namespace {

/// A line comes as "0|1700000000|Hello": 0 is the player himself, then when it was written.
Speech speechOf(const mailData& mail, const std::string& line) {
  // In the example above the bars are at 1 and 12, so the time is the ten characters from 2 on.
  // Further bars belong to the words: "0|1700000000|a|b" gives "a|b".
  const size_t first = line.find('|'), second = first == line.npos ? first : line.find('|', first + 1);
  // A line with fewer than two bars is taken whole as the words of the sender, with the time of
  // the mail itself.
  const bool whole = second == line.npos, mine = !whole && line.substr(0, first) == "0";
  const Value& who = mine ? mail.mine : mail.sender;
  Speech speech{
      .name = who["name"].toText(mail.source),
      .mine = mine,
      .head = who["head"].toInt(1),
      .flag = who["nationIcon"].toInt(),
      .title = who["title"].toInt(),
      .time = whole ? double(mail.time) : Value(line.substr(first + 1, second - first - 1)).toNumber(),
      .text = whole ? line : line.substr(second + 1)};
  if (const std::string alliance = who["shorName"].toText(); !alliance.empty())
    speech.alliance = "[" + alliance + "]" + (who.has("degree") ? me::degreeName(who["degree"].toInt()) : "");
  speech.markup = wordsOf(speech.text);
  return speech;
}

/// Some servers tell it first, others last.
size_t newestLine(const mailData& mail) {
  const auto timeOf = [&](size_t line) { return speechOf(mail, mail.content[line].toText()).time; };
  // The size is raised to at least 1 before the subtraction, as an unsigned 0 - 1 would wrap
  // round. On equal times the last line counts as the newest.
  const size_t last = std::max<size_t>(mail.content.size(), 1) - 1;
  return timeOf(0) > timeOf(last) ? 0 : last;
}

// Lists the conversations on the left and the lines of the chosen one on the right. Both a tap and
// a new mailbox lead to open, which alone changes conversations and swaps the drafts.
class talksPage final : public MailPage {
 public:
  using MailPage::MailPage;
  void show(const Mailbox& box) override;

 private:
  void init() override {
    onClick("Button_62", [this] { answer(); });
  }
  void open(const Mail& mail);
  void answer();
  void askToDelete(const Mail& mail, Node& button);
  std::string partner(const mailData& mail) const { return mail.sender["name"].toText(mail.source); }

  Mailbox box_{.type = 0};
  Mail shown_;
  std::map<int64_t, std::string> drafts_;  // by conversation
  HttpRequest check_;
  TableList<Mail> list_{
      *this,
      "personLeft",
      "talkCell",
      [this](Row& row, const Mail& mail) {
        fillMailRow(row, *mail, row.selected);
        // Another picture stands where the player had the last word: the mail carries his own uid,
        // or its newest line is his.
        if (mail->roleUid == user().uid || speechOf(*mail, mail->content[newestLine(*mail)].toText()).mine)
          row.widget<Image>("In_mail_Icon").setPicture("youjian_tubiao_xinjian_fa.png");
        Node& button = row.widget("delBtn");
        row.onClick("delBtn", [this, mail, &button] { askToDelete(mail, button); });
      },
      {.tap = [this](Row&, const Mail& mail) { open(mail); },
       .key = [](const Mail& mail) { return Value(mail->uid); }}};
};

void talksPage::show(const Mailbox& box) {
  // Has to be compared before box_ is replaced. When the page changes between cross and own mail,
  // the old selection means nothing and the first row is taken.
  const bool same = box.cross == box_.cross;
  box_ = box;
  const std::vector<Mail> mails = box.mails();
  // Worked out before setRecords, while the list still knows its old selection. With no mails the
  // row is not used.
  const int row = same && shown_ ? nextSelected(mails, shown_->uid, list_.selected()) : 0;
  list_.setRecords(mails);
  widget("personRight").setVisible(!mails.empty());
  widget("none").setVisible(mails.empty());
  if (mails.empty())
    shown_ = nullptr;
  else
    open(mails[size_t(row)]);
}

void talksPage::open(const Mail& mail) {
  const bool isShown = shown_ && mail->uid == shown_->uid;
  // The field still holds what was typed for the old conversation, so it is saved under the old
  // uid before shown_ changes. A conversation without a draft gets an empty one from the map,
  // which clears the field.
  if (!isShown) {
    auto& field = widget<TextField>("Image_214");
    if (shown_) drafts_[shown_->uid] = field.text();
    field.setText(drafts_[mail->uid]);
  }
  // If nothing in the conversation has changed, its lines are not built again and the player keeps
  // his place in them. Marking as read and selecting happen all the same.
  const bool same = isShown && mail->content == shown_->content && mail->sender == shown_->sender &&
                    mail->mine == shown_->mine;
  shown_ = mail;
  box_.markRead(*mail);
  list_.select(mail->uid);
  list_.reload();
  if (same) return;
  auto& lines = widget<ListView>("talk");
  lines.removeChildren();
  for (const Value& line : mail->content.items()) {
    const Speech speech = speechOf(*mail, line.toText());
    // 0 stands for nobody to look up: the player's own lines, and mails that carry his own uid,
    // get no tap.
    const int64_t other = speech.mine || mail->roleUid == user().uid ? 0 : mail->roleUid;
    addSpeech(lines, speech,
              other ? Callback<void()>([other, from = box_.server()] { openPlayerInfo(other, from); })
                    : Callback<void()>());
  }
  // Goes to whichever end holds the newest line: index 0 means the top, anything else the bottom.
  lines.scrollToPercent(newestLine(*mail) ? 100 : 0);
}

void talksPage::answer() {
  auto& field = widget<TextField>("Image_214");
  const std::string text = me::cleanInputText(field.text());
  constexpr size_t most = 300;
  if (text.empty()) return showTip("writeSomethingFirst"_text);
  // This counts bytes, not letters, so a script with three bytes to a letter reaches the limit
  // after 100 letters.
  if (text.size() > most) return showTip("textIsTooLong"_text);
  if (!shown_) return;
  // The empty title makes sendLetter leave out its mark and send the words alone.
  check_ = sendLetter({.name = partner(*shown_), .cross = box_.cross}, "", text,
                      own([this, &field, uid = shown_->uid] {
                        // The player may have opened another conversation by now. The draft is
                        // dropped by the uid it was sent from, and the field is cleared only if
                        // that conversation is still shown; otherwise words meant for somebody
                        // else would be lost.
                        drafts_.erase(uid);
                        if (shown_ && shown_->uid == uid) field.setText("");
                      }));
}

void talksPage::askToDelete(const Mail& mail, Node& button) {
  // The list may be rebuilt while the question is open, so the button is held weakly, and the
  // page's own node takes its place if it is gone.
  confirmThen(Markup().text(formatText("askDeleteLetters"_text, partner(*mail)), {"ffffff", 24}),
              own([this, mail, at = Weak<Node>(&button)] { box_.remove(*mail, at ? *at : node()); }));
}

}  // namespace

MailPage& showTalks(Node& page) { return viewOn<talksPage>(page); }
