/*
 * Asks a server for a player by uid and shows the answer on a card, from which a letter can be
 * written. openPlayerInfo opens the card and setPlayer sends the question; show fills the fields
 * once the answer is there. The server kind is passed along all the way, so that the letter goes
 * to where the player was found.
 */
#include "common/request.h"
#include "mail/mail.h"
#include "mail/mails/letters.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

/// What others may know of a player.
class memberCard final : public View {
 public:
  using View::View;
  void setPlayer(int64_t uid, ServerKind server) {
    shows(build::ROLE_VIEW_PLAYER_INFO(uid), [this, server](const Value& player) { show(player, server); },
          {.server = server});
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void show(const Value& player, ServerKind server) {
    const std::string name = player["name"].toText();
    setText("Text_name", name);
    setText("fightNum", me::formatThousands(player["fightPower"].toNumber()));
    // Without a known power both label and number are hidden, as the number would otherwise read
    // as a real value.
    widget("Text_fight").setVisible(player.has("fightPower"));
    widget("fightNum").setVisible(player.has("fightPower"));
    setText("Text_union",
            player.has("familyName") ? formatText("allianceIs"_text, player["familyName"]) : "");
    const std::string rank = me::degreeName(player["degree"].toInt());  // none without an alliance
    setText("Text_dep", rank.empty() ? "" : formatText("rankIs"_text, rank));
    onClick("Button_mail", [this, name, server] {
      close();
      writeLetter({.name = name, .cross = server == SERVER_CROSS});
    });
    // Nobody writes to himself; the two are compared by name, not by uid.
    me::setBtnEnabled(widget("Button_mail"), name != user().name);
  }
};

}  // namespace

void openPlayerInfo(int64_t uid, ServerKind server) {
  winMgr::openOnce<memberCard>([=](memberCard& card) { card.setPlayer(uid, server); });
}
