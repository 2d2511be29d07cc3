// The player writes a letter.
#include "common/blocks/memberPicker.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/emojiText.h"
#include "common/text/textCheck.h"
#include "engine/ui/TextField.h"
#include "mail/mail.h"
#include "mail/mails/letters.h"
#include "model/constants.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// Half a point for each letter, and one for each of a wide script.
int wordsIn(const std::string& text) { return (textWidth(text) + 1) / 2; }

// Gathers recipient, title and text and hands them to sendLetter. The window closes itself only
// when the server confirms delivery, so a letter that was turned down is still there to be
// changed.
class sendMailCell final : public View {
 public:
  using View::View;
  void setTo(const Addressee& to);

 private:
  void init() override;
  void count();
  void send();

  static constexpr int mostWords = 100, longestTitle = 25;
  Addressee to_;
  HttpRequest check_;
  TextField &name_ = widget<TextField>("Image_1"), &title_ = widget<TextField>("Image_1_0"),
            &text_ = widget<TextField>("Node_1");
};

void sendMailCell::init() {
  closeOn({"close"});
  onClick("Button_send", [this] { send(); });
  onClick("Button_list",
          [this] { chooseMember(own([this](const std::string& name) { name_.setText(name); })); });
  text_.onEvent(own([this](TextField::Event) { count(); }));
  // No text event has come yet, so the label gets its first value here.
  count();
}

// For a letter to the alliance the name field holds a mere label and is locked together with the
// picker. The label also fills the field, which send would otherwise report as empty.
void sendMailCell::setTo(const Addressee& to) {
  to_ = to;
  name_.setText(to.alliance ? "allMembers"_text : to.name);
  name_.setEnabled(!to.alliance);
  widget("Button_list").setVisible(!to.alliance);
}

// With mostWords at 100 the percentage equals the number of words. 100 shows as 100% in the normal
// colour, 101 turns red, which is the same limit that send applies.
void sendMailCell::count() {
  const int words = wordsIn(me::cleanInputText(text_.text()));
  setText("wordNums", std::to_string(100 * words / mostWords) + "%");  // as letters count differently
  widget("wordNums").setColor(words > mostWords ? COLOR_RED : Color{201, 191, 168});
}

void sendMailCell::send() {
  const std::string name = me::cleanInputText(name_.text()), title = me::cleanInputText(title_.text()),
                    text = me::cleanInputText(text_.text());
  // The first condition that holds decides, so the player gets one tip at a time. The title is
  // measured by its plain width, the text by half of it: a text of width 200 counts as 100 and
  // passes, 201 counts as 101 and does not.
  TextId missing = name.empty()                      ? "whoShouldGetIt"_text
                   : title.empty()                   ? "giveItATitle"_text
                   : textWidth(title) > longestTitle ? "titleIsTooLong"_text
                   : text.empty()                    ? "whatToSay"_text
                   : wordsIn(text) > mostWords       ? "textIsTooLong"_text
                                                     : "";
  if (missing) return showTip(missing);
  // Only the name comes from the field; the alliance and cross flags from setTo stay as they are.
  to_.name = name;
  check_ = sendLetter(to_, title, text, own([this] { close(); }));
}

// Calls sent for a delivered letter alone. After a refusal it stays uncalled, and the caller keeps
// its window or its draft.
void tellResult(const Value& answer, const Callback<void()>& sent) {
  constexpr int64_t delivered = 559;
  constexpr std::pair<int64_t, TextId> refusals[] = {
      {557, "noPlayerOfThatName"_text},  {558, "letterNotDelivered"_text},
      {463, "someWordsCantBeUsed"_text}, {202, "nameCantBeUsed"_text},
      {996, "cantWriteLettersNow"_text}, {997, "playerTakesNoLetters"_text}};
  const int64_t result = answer["alertId"].toInt();
  if (result == delivered) {
    showTip("letterIsOnItsWay"_text);
    return sent();
  }
  for (const auto& [number, text] : refusals)
    if (number == result) showTip(text);
}

}  // namespace

void writeLetter(const Addressee& to) {
  // The lambda borrows `to`, so it has to run before this function returns.
  winMgr::openOnce<sendMailCell>([&](sendMailCell& window) { window.setTo(to); });
}
void writeMailTo(const std::string& player) { writeLetter({.name = player}); }

HttpRequest sendLetter(const Addressee& to, const std::string& title, const std::string& text,
                       Owned<void()> sent) {
  // Both pass the check as one text. The mark between them may not stand in the title.
  constexpr std::string_view mark = "|#|";
  std::string heading = title;
  // The search starts afresh after each removal, because taking out one mark can form another:
  // "||#|#|" first becomes "|#|" and then nothing.
  for (size_t at; (at = heading.find(mark)) != heading.npos;) heading.erase(at, mark.size());
  const std::string words = emojiText::wrapEmoji(text);
  // A letter without a title, such as an answer in a conversation, is checked without the mark.
  // The callback remembers the same condition in titled, so joining and splitting agree.
  return checkText(
      title.empty() ? words : heading + std::string(mark) + words,
      ownerless([to, sent, mark, titled = !title.empty()](const std::string& clean) {
        // "Hi|#|Hello" has its mark at 2: the title is the first two characters, and the text
        // begins at 2 + 3 = 5.
        const size_t end = titled ? clean.find(mark) : 0;
        // The check may hand back a changed text. If the mark is gone, nobody can tell where the
        // title ends, and nothing is sent.
        if (end == clean.npos) return showTip("textCouldNotBeChecked"_text);
        const std::string title = clean.substr(0, end), text = clean.substr(titled ? end + mark.size() : 0);
        // The cross server is used for letters to a single player only; one to the alliance goes
        // to the main server even if cross is set.
        request(to.alliance ? build::UNION_MAIL(title, text) : build::CHAT_MAIL(to.name, title, text),
                ownerless([sent](const Value& answer) { tellResult(answer, sent); }),
                {.server = to.cross && !to.alliance ? SERVER_CROSS : SERVER_MAIN});
      }));
}
