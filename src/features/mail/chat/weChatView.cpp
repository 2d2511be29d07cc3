// The chat, at the left edge of whatever the player is doing.
#include "alliance/alliance.h"
#include "common/blocks/TabBar.h"
#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/text/emojiText.h"
#include "common/text/textCheck.h"
#include "common/userSettings.h"
#include "engine/ui/Button.h"
#include "engine/ui/ListView.h"
#include "engine/ui/TextField.h"
#include "mail/chat/chatLines.h"
#include "mail/mail.h"
#include "model/PlayerData.h"
#include "model/state/alliance.h"
#include "model/state/chat.h"
#include "model/text.h"
#include "model/time.h"
#include "protocol/build.h"
#include "shell/shell.h"

namespace {

constexpr double cooldown = 10;  // seconds between two lines to everybody

void say(Channel channel, const std::string& text) {
  switch (channel) {
    case Channel::alliance:
      return sendCommand(build::FAMLIY_CHAT_INFO(text));
    case Channel::camp:
      return sendCommand(build::CAMOP_CHAT_INFO(text));
    case Channel::cross:
      return sendCommand(build::CROSS_CHAT_INFO(text));
    default:
      return sendCommand(build::WORLD_CHAT_INFO(text));
  }
}

// Shows one channel at a time. choose rebuilds the list from linesOf, while add appends the newest
// line and keeps the reading position; both draw with put. A message for another channel changes
// nothing but the badges. The draft lives in chatState(), so it outlasts the window, and init puts
// it back into the field.
class weChatView final : public View {
 public:
  using View::View;
  /// Lets the player say it there once he taps "send".
  void shareToChannel(const std::string& text, Channel channel) {
    tabs_.select(int(channel));
    choose(channel);
    write(text);
  }

 private:
  void init() override;
  void onEnter() override;
  void choose(Channel channel);
  /// Somebody has spoken. The player goes on reading older lines unless he said it himself.
  void add(bool mine);
  void put(const ChatLine& line);
  void markRead();
  void showBadges();
  void tick();
  // Takes the draft from the field and not from the argument, so that it equals what the field
  // really holds; send compares the two later.
  void write(const std::string& text) {
    field_.setText(text);
    setChatDraft(field_.text());
  }
  void send();

  /// The cooldown goes on while the window is closed.
  std::string sentKey() const { return "chatSent" + std::to_string(int(channel_)); }
  bool coolsDown() const { return channel_ != Channel::alliance; }

  Channel channel_ = Channel::world;
  int64_t alliance_ = allianceState().familyUid;
  ListView& lines_ = widget<ListView>("lines");
  TextField& field_ = widget<TextField>("input");
  TabBar tabs_{*this,
               {"chat_world", "chat_union", "chat_trumpet", "chat_system", "chat_camp", "chat_Cross"},
               [this](int tab) { choose(Channel(tab)); }};
};

void weChatView::init() {
  using enum MsgType;
  closeOn({"closeBtn", "maskLayer"});
  onEvent(News::closeChat, [this] { close(); });
  if (!journey().isAway())
    for (const char* tab : {"chat_camp", "chat_Cross"}) widget(tab).setVisible(false);
  onClick("joinUnionBtn", openAlliance);
  onClick("Button_Quesetion", [this] {
    close();
    openHelpPage();
  });
  onClick("newMsgText", [this] {
    lines_.scrollToPercent(100, 0.2);
    widget("newMsgText").setVisible(false);
  });
  lines_.onScroll(own([this] {
    if (lines_.atEnd()) widget("newMsgText").setVisible(false);
  }));
  onClick("Button_send", [this] { send(); });
  field_.setText(chatState().chat_draft);
  field_.onEvent(own([this](TextField::Event) { setChatDraft(field_.text()); }));

  const auto hear = [this](MsgType type, Channel channel) {
    onMessage(type, [this, channel](const Value& c) {
      if (channel_ != channel) return showBadges();
      add(c["uid"].toInt() == user().uid);
      markRead();
    });
  };
  hear(WORLD_CHAT_INFO, Channel::world);
  hear(FAMLIY_CHAT_INFO, Channel::alliance);
  hear(CAMOP_CHAT_INFO, Channel::camp);
  hear(CROSS_CHAT_INFO, Channel::cross);
  hear(CROSS_CHAT_TRUMPET, Channel::trumpet);
  onMessage({GET_CHAT_RECORD, CROSS_CHAT_RECORD, MSG_WORLD_CHAT_CLEAR}, [this] { choose(channel_); });
  shows([this] {
    const int64_t alliance = allianceState().familyUid;
    // exchange stores the new alliance even while another channel is open, so one change triggers
    // at most one rebuild here.
    if (std::exchange(alliance_, alliance) != alliance && channel_ == Channel::alliance) choose(channel_);
  });
  every(0.5, [this](double, bool) { tick(); });
  tabs_.select(0);
  choose(Channel::world);
}

/// It slides in from the side.
void weChatView::onEnter() {
  Node& panel = widget("fixPanel");
  const Vec2 place = panel.position();
  // The position is read first because it is the goal: a panel 600 wide at x 0 starts at -600 and
  // is back at 0 after 0.2 seconds.
  panel.setX(place.x - panel.size().width);
  panel.run(Action::moveTo(0.2, place, Ease::out));
}

void weChatView::choose(Channel channel) {
  channel_ = channel;
  const bool outside = channel == Channel::alliance && allianceState().familyUid == 0;
  const bool writes = !outside && channel != Channel::system && channel != Channel::trumpet;
  widget("bg_input").setVisible(writes);
  const Pins* known = widget("said").pins();
  Pins place = known ? *known : Pins();
  place.at.bottom = writes ? 84 : 14;
  widget("said").setPins(place);
  lines_.removeChildren();
  for (const ChatLine& line : linesOf(channel)) put(line);
  lines_.scrollToPercent(100);
  widget("newMsgText").setVisible(false);
  widget("joinUnionBtn").setVisible(outside);
  setText("empty", outside || !lines_.items().empty() ? ""
                   : channel == Channel::system       ? "nothingHasHappenedLately"_text
                                                      : "nobodyHasSpokenYet"_text);
  markRead();
  // The cooldown belongs to the channel, so the button is set at once instead of up to half a
  // second later.
  tick();
}

void weChatView::put(const ChatLine& line) {
  // The tap needs the row to ask for its place, but addSpeech wants the tap before the row exists.
  // Both share this weak handle, which the last line fills; if the row is gone by the time of a
  // tap, the place is nullopt.
  auto row = std::make_shared<Weak<speechRow>>();
  const auto place = [row] { return *row ? (*row)->place() : std::nullopt; };
  // Stays empty for other speakers' trumpet lines and for system lines that call nobody to arms.
  Callback<void()> tap;
  if (line.speech.mine)
    tap = [place] {
      if (const auto at = place()) jumpToWorldPos(*at);
    };
  else if ((line.uid > 0 || line.rally) && channel_ != Channel::trumpet)
    tap = own([this, line, place] {
      openPlayerCard(line, place(), channel_,
                     own([this, name = line.speech.name] { write("@" + name + " "); }));
    });
  *row = &addSpeech(lines_, line.speech, tap);
}

// Draws the last line of linesOf, so the message must be in chatState() before this runs.
void weChatView::add(bool mine) {
  const std::vector<ChatLine> lines = linesOf(channel_);
  if (lines.empty()) return;
  // Asked before put, since the new row moves the end away.
  const bool follows = mine || lines_.atEnd();
  const auto top = [this] { return lines_.offset().y + lines_.inner().size().height; };
  const double view = lines_.size().height;
  // In a view of 500 over 2000 of content, an offset of -1000 gives a top of 1000 and so 500 read.
  double read = top() - view;  // how far he has scrolled
  setText("empty", "");
  put(lines.back());
  // More rows than lines means that the state has dropped its oldest. The surplus goes from the
  // front, and read shrinks by the height removed so that the visible text stays where it is.
  while (lines_.items().size() > lines.size()) {
    const double before = lines_.inner().size().height;
    lines_.items().front()->remove();
    read -= before - lines_.inner().size().height;
  }
  if (follows) return lines_.scrollToPercent(100, 0.2);
  // The reverse of the sum above: 500 read with 2100 of content gives 500 + 500 - 2100 = -1100.
  // max covers the case that the lines being read were themselves removed.
  lines_.scrollTo({0, std::max(read, 0.0) + view - lines_.inner().size().height});
  widget("newMsgText").setVisible(true);
}

void weChatView::markRead() {
  if (channel_ == Channel::world) readWorldChat();
  if (channel_ == Channel::alliance) readFamilyChat();
  showBadges();
}

void weChatView::showBadges() {
  tabs_.setBadge(int(Channel::world), chatState().worldMsgUnread && channel_ != Channel::world);
  tabs_.setBadge(int(Channel::alliance), chatState().familyMsgUnread && channel_ != Channel::alliance);
}

void weChatView::tick() {
  const double since = double(me::nowMs() - getUserSettings().getPlayerInt(sentKey())) / 1000;
  // A line sent 3.4 seconds ago leaves 6.6, shown as 6 on a disabled button. A negative value
  // means free to send, which also holds in the alliance and when the clock stands before the
  // stored time.
  const double left = coolsDown() && since >= 0 ? cooldown - since : -1;
  auto& button = widget<Button>("Button_send");
  me::setBtnEnabled(button, left < 0);
  button.setTitle(left < 0 ? "send"_text : std::to_string(int(left)));
}

void weChatView::send() {
  // Since bytes count, 61 characters of three bytes each make 183 and are refused.
  constexpr size_t most = 180;  // bytes
  const std::string text = me::cleanInputText(field_.text());
  if (text.empty()) return showTip("writeSomethingFirst"_text);
  if (text.size() > most) return showTip("writeShortText"_text);
  if (coolsDown()) getUserSettings().setPlayerInt(sentKey(), me::nowMs());
  tick();
  // While the words are checked the player may choose another channel, write on or close the window.
  const Owned<void()> showDraft = own([this] { field_.setText(chatState().chat_draft); });
  // The channel and the typed text are copied now, since both may change before the answer.
  // Sending and clearing the draft do not touch the window; only showDraft does.
  checkText(emojiText::wrapEmoji(text),
            ownerless([channel = channel_, typed = field_.text(), showDraft](const std::string& clean) {
              say(channel, clean);
              // typed is the raw text of the field, as the draft is, and not the cleaned one. If
              // the player has written on, the draft differs and stays, and showDraft puts it back
              // into the field.
              if (chatState().chat_draft == typed) setChatDraft({});
              showDraft();
            }))
      .detach();
}

}  // namespace

void openChat() {
  if (!winMgr::getWindow<weChatView>()) winMgr::addWindow(makeView<weChatView>());
}

void shareToChannel(const std::string& text, int kind) {
  constexpr int everybody = 1, alliance = 2;
  // Checked before openChat, so an unknown kind does not even open the window.
  if (kind != everybody && kind != alliance) return;
  openChat();
  if (auto* chat = winMgr::getWindow<weChatView>())
    chat->shareToChannel(text, kind == alliance ? Channel::alliance : Channel::world);
}
