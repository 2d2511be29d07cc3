/*
 * Keeps the two newest chat lines in a deque and draws them in the two rows of a strip. Lines
 * arrive by two paths: init() subscribes to live messages, which lineOf() turns into a Line for
 * push(), while fillFromRecords() replaces the deque from the kept chat state. Both end in
 * refreshLines(), which reads the deque alone and has setLine() cut each text to the space its
 * head leaves. Code that empties the deque has to redraw afterwards, as nothing watches it.
 */
#include <deque>

#include "common/notices/noticeTexts.h"
#include "common/text/Markup.h"
#include "common/text/emojiText.h"
#include "engine/ui/Text.h"
#include "mail/mail.h"
#include "model/Host.h"
#include "model/formatText.h"
#include "model/records/chat.h"
#include "model/state/chat.h"
#include "protocol/Message.h"

namespace {

/// The strip of a HUD that shows the last two lines of all chat channels.
class chatTicker final : public View {
 public:
  using View::View;
  /// From now on each line begins with its channel.
  void showChannels();

 private:
  struct Channel {
    TextId name;
    Color color;
  };
  static const Channel ofAlliance, ofLoudspeaker, ofWorld, ofServers, ofCamp;
  struct Line {
    const Channel* channel;
    // The head is the speaker with a colon, or empty for a line of the system.
    std::string head, text;
    // Set only for lines from the records, which are sorted by it; a pushed line keeps 0 because
    // it goes to the end anyway.
    int64_t date = 0;
  };
  static Line lineOf(const Channel& channel, const std::string& alliance, const std::string& name,
                     const std::string& text);

  void init() override;
  void onEnter() override { fillFromRecords(); }
  void push(Line line);
  void fillFromRecords();
  void refreshLines();
  void setLine(std::string_view container, const Line& line, bool newest);

  std::deque<Line> lines_;  // the newest last
  bool hasChannels_ = false;
};

}  // namespace

void showChatTicker(Node& strip) { viewOn<chatTicker>(strip); }
void showChatOfChannels(Node& strip) { viewOn<chatTicker>(strip).showChannels(); }

const chatTicker::Channel chatTicker::ofAlliance{"ofAlliance"_text, {27, 197, 234}},
    chatTicker::ofLoudspeaker{"byLoudspeaker"_text, {244, 90, 90}},
    chatTicker::ofWorld{"ofWorld"_text, {33, 243, 58}},
    chatTicker::ofServers{"ofAllServers"_text, {226, 110, 236}},
    chatTicker::ofCamp{"ofCamp"_text, {248, 220, 33}};

/// Nobody has sent the lines of the system.
static std::string textOf(const Value& content, int64_t sender, int64_t noticeId) {
  return sender && !noticeId ? buildNoticeText(content)
                             : Markup::plain(buildNoticeText(content, noticeId, true));
}

void chatTicker::init() {
  using enum MsgType;
  // The handlers outlive this loop, so each copies its channel pointer; the channels themselves
  // are static and stay valid.
  for (const auto& [type, channel] : {std::pair{FAMLIY_CHAT_INFO, &ofAlliance},
                                      {WORLD_CHAT_INFO, &ofWorld},
                                      {CAMOP_CHAT_INFO, &ofCamp},
                                      {CROSS_CHAT_INFO, &ofServers}})
    onMessage(type, [this, channel = channel](const Value& c) {
      push(lineOf(*channel, c["shorName"].toText(), c["name"].toText(),
                  textOf(c["content"], c["uid"].toInt(), c["noticeId"].toInt())));
    });
  onMessage(CROSS_CHAT_TRUMPET, [this](const Value& c) {
    push(lineOf(ofLoudspeaker, c["shorName"].toText(), c["nm"].toText(), buildNoticeText(c["ct"])));
  });
  // The message only says that records came; the lines themselves are read from chatState().
  onMessage(GET_CHAT_RECORD, [this](const Value&) { fillFromRecords(); });
  onMessage(MSG_WORLD_CHAT_CLEAR, [this](const Value&) {
    lines_.clear();
    refreshLines();
  });
  onMessage({MSG_CROSS_PLAYER_ENTRY, CROSS_SEVER_ONEXIT, CROSS_SEVER_SHUT_DOWN}, [this] {
    lines_.clear();  // some were said where the player is no longer
    fillFromRecords();
    // Needed although fillFromRecords() draws too: with no records it returns early, and the lines
    // just cleared would stay on screen.
    refreshLines();
  });
  refreshLines();
}

// ---------------------------------------------------------------- which lines

chatTicker::Line chatTicker::lineOf(const Channel& channel, const std::string& alliance,
                                    const std::string& name, const std::string& text) {
  // Alliance "ABC" and name "Tom" give "[ABC]Tom"; without an alliance the brackets go too.
  const std::string speaker = (alliance.empty() ? "" : "[" + alliance + "]") + name;  // none: the system
  return {&channel, speaker.empty() ? "" : oneLine(speaker + "："),
          oneLine(emojiText::stripEmojiMarks(text))};
}

void chatTicker::showChannels() {
  hasChannels_ = true;
  refreshLines();
}

void chatTicker::push(Line line) {
  lines_.push_back(std::move(line));
  // Keeps the deque at two at most, which refreshLines() relies on when it takes front() for the
  // line before the newest.
  if (lines_.size() > 2) lines_.pop_front();
  refreshLines();
}

/// The last lines of each channel, as far as the player's state has kept them.
void chatTicker::fillFromRecords() {
  std::vector<Line> last;
  const auto take = [&last](const auto& channel, auto lineOf) {
    // Starts two before the end: of 5 lines it takes 3 and 4, of a single one it takes 0. The
    // min() keeps the unsigned subtraction from wrapping on short lists.
    for (size_t i = channel.size() - std::min<size_t>(channel.size(), 2); i < channel.size(); i++) {
      last.push_back(lineOf(*channel[i]));
      last.back().date = channel[i]->date;
    }
  };
  const ChatState& u = chatState();
  for (const auto& [lines, channel] : {std::pair{&u.msgFamilyInfo, &ofAlliance},
                                       {&u.msgWorldInfo, &ofWorld},
                                       {&u.msgCampInfo, &ofCamp},
                                       {&u.msgCrossInfo, &ofServers}})
    take(*lines, [channel = channel](const chatMsgData& line) {
      return lineOf(*channel, line.shorName, line.name, textOf(line.content, line.uid, line.noticeId));
    });
  take(u.msgTrumpetInfo, [](const trumpetMsgData& line) {
    return lineOf(ofLoudspeaker, line.shorName, line.name, buildNoticeText(line.content));
  });
  // Without records the lines already shown stay, so entering the view doesn't wipe what was
  // pushed live.
  if (last.empty()) return;
  // Being stable, lines of the same date keep the order in which the channels were taken above.
  std::ranges::stable_sort(last, {}, &Line::date);
  lines_.assign(last.end() - std::min<std::ptrdiff_t>(std::ssize(last), 2), last.end());
  refreshLines();
}

// ---------------------------------------------------------------- how they look

/// The newest one below, bright; a single one in the middle.
void chatTicker::refreshLines() {
  Node &newest = widget("chatCon1"), &before = widget("chatCon2");
  newest.setVisible(!lines_.empty());
  before.setVisible(lines_.size() > 1);
  if (lines_.empty()) return;
  newest.setPosition({0, lines_.size() > 1 ? -20.0 : -13.0});
  setLine("chatCon1", lines_.back(), true);
  if (lines_.size() > 1) setLine("chatCon2", lines_.front(), false);
}

void chatTicker::setLine(std::string_view container, const Line& line, bool newest) {
  constexpr int width = 37;
  constexpr Color grey{191, 191, 191};
  Node& place = widget(container);
  auto &head = widgetBelow<Text>(place, "head"), &text = widgetBelow<Text>(place, "txt1");
  // The head is written first, because the room for the text is what the measured head leaves of
  // the strip.
  head.setText(hasChannels_ ? line.channel->name + " " + line.head : line.head);
  head.setColor(hasChannels_ ? line.channel->color : newest ? Color{255, 188, 58} : grey);
  // Wide letters leave room for fewer of them.
  const double room = place.size().width - head.size().width;
  // A budget in text width, not pixels: a head of width 10 leaves 27, or 39 when channels are
  // shown.
  int shown = width + (hasChannels_ ? 12 : 0) - textWidth(head.text());
  // The first pass cuts to the full budget, and each further pass allows one less until the drawn
  // text fits the room or the budget is used up.
  do text.setText(cutTextWidth(line.text, shown--));
  while (text.size().width > room && shown > 0);
  text.setColor(newest ? Color{255, 233, 189} : grey);
}
