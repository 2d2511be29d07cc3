#include "hud/Hud.h"
#include "mail/mail.h"
#include "model/records/mail.h"
#include "model/state/chat.h"
#include "model/state/mail.h"

static constexpr HudButton buttons[] = {{"chat_area", openChat}, {"Button_weChat", openChat}};

static const OnHud shown([](Hud& hud) {
  using enum MsgType;
  hud.bind(buttons);
  hud.bind("mailBtn", [&hud](Node&) {
    openMail();
    markMails(false);
    hud.refreshMarks();
  });
  // Items in a mail wait for the player, whenever it came.
  if (hasUnclaimedMailItems()) markMails(true);
  hud.mark("mail_red_hint", [] { return mailState().mailRedHintOn; }, {ROLE_MAIL_NEW});
  hud.mark("wechat_redpoint", [] { return chatState().worldMsgUnread || chatState().familyMsgUnread; },
           {FAMLIY_CHAT_INFO, WORLD_CHAT_INFO});
  hud.onEvent(News::chatRead, [&hud] { hud.refreshMarks(); });
  showChatTicker(hud.widget("Node_chat"));
});
