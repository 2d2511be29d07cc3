/*
 * Registers a callback that ties the mail and chat buttons of the Hud to their windows, reads the
 * red marks from the mail and chat state, and starts the chat ticker.
 */
#include "hud/Hud.h"
#include "mail/mail.h"
#include "model/records/mail.h"
#include "model/state/chat.h"
#include "model/state/mail.h"

static constexpr HudButton buttons[] = {{"chat_area", openChat}, {"Button_weChat", openChat}};

static const OnHud shown([](Hud& hud) {
  hud.bind(buttons);
  hud.bind("mailBtn", [](Node&) {
    openMail();
    // Opening the mail takes the mark away even if items are left in it; the check below sets it
    // again when the callback next runs.
    markMails(false);
  });
  // Items in a mail wait for the player, whenever it came.
  if (hasUnclaimedMailItems()) markMails(true);
  hud.mark("mail_red_hint", [] { return mailState().mailRedHintOn; });
  hud.mark("wechat_redpoint", [] { return chatState().worldMsgUnread || chatState().familyMsgUnread; });
  showChatTicker(hud.widget("Node_chat"));
});
