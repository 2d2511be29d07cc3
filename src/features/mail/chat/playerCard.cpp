// Who has said something, and what the player can do about it.
#include "common/Client.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "mail/chat/chatLines.h"
#include "mail/mails/letters.h"
#include "model/CfgStore.h"
#include "model/Journey.h"
#include "model/text.h"
#include "world/world.h"

namespace {

class chatPlayerCard final : public View {
 public:
  using View::View;
  void show(const ChatLine& line, std::optional<Tile> place, Channel channel,
            const Callback<void()>& callByName) {
    // The line's own image wins if there is one; otherwise the head is used, and a row without an
    // icon falls back to head_1.png.
    const Value& portrait = line.image ? cfgStore().row(CfgType::ROLE_IMAGE, line.image)
                                       : cfgStore().row(CfgType::ROLE_HEAD, line.speech.head);
    widget<Image>("img_hero").setPicture(portrait["icon"].toText("head_1") + ".png");
    setText("text_name", line.speech.name);
    setText("text_union", line.uid ? line.allianceName : "");
    const std::string flag = cfgStore().row(CfgType::FAMILY_BANNER_LIST, line.speech.flag)["icon"].toText();
    flag.empty() ? widget("Image_flag").remove() : widget<Image>("Image_flag").setPicture(flag + ".png");
    setText("text_fap", me::formatThousands(line.power));
    widget("power").setVisible(line.power > 0);

    // Removes a button that does not apply; otherwise a tap closes the card before the action
    // runs, so actions must not use the card.
    const auto button = [this](std::string_view name, bool shown, Callback<void()> action) {
      if (!shown) return widget(name).remove();
      onClick(name, [this, action] {
        const Callback<void()> then = action;  // outlives the card
        close();
        then();
      });
    };
    // The lambda is built even when there is no place, hence the empty Tile; the button is removed
    // then and never leads there.
    button("Button_jump", place.has_value(), [at = place.value_or(Tile{})] { visitPlace(at); });
    button("Button_jh", line.rally, [] {
      // weChatView listens for this event and closes itself.
      client().events.post(News::closeChat);
      openRallies();
    });
    const bool cross = channel == Channel::camp || channel == Channel::cross;
    // Uids of 0 and -1 stand for no player, so there is nobody to write to.
    button("Button_mail", line.uid > 0 && !journey().isAway(),
           [name = line.speech.name, cross] { writeLetter({.name = name, .cross = cross}); });
    button("Button_at", line.uid > 0, callByName);
  }

 private:
  void init() override { closeOn({"fixLayout", "close"}); }
};

}  // namespace

void openPlayerCard(const ChatLine& line, std::optional<Tile> place, Channel channel,
                    Owned<void()> callByName) {
  // The lambda refers to the arguments of this function and must not be kept beyond the call.
  winMgr::openOnce<chatPlayerCard>(
      [&](chatPlayerCard& card) { card.show(line, place, channel, callByName); });
}
