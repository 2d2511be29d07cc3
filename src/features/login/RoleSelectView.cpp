/*
 * Lists the account's roles on all servers and lets the player switch to one of them. openRoles
 * asks the account server and builds the window only after a good reply. setData then copies the
 * roles, brings the one being played up to date, sorts them by server and appends an empty record.
 * Both fill and choose take that empty record as the offer to begin a new role.
 */
#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/ScriptScreens.h"
#include "common/accountUrls.h"
#include "common/blocks/TableList.h"
#include "common/me.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "engine/ui/Image.h"
#include "login/login.h"
#include "login/newServerListLayer.h"
#include "model/CfgStore.h"
#include "model/PlayerData.h"
#include "model/state/login.h"
#include "model/state/looks.h"
#include "model/text.h"

namespace {

/// The roles of the account on all servers: the player changes to another one, or begins a new one.
class RoleSelectView final : public View {
 public:
  using View::View;
  /// As the account server lists them.
  void setData(const Value& roles);

 private:
  void init() override;
  void fill(Row& slot, const Value& role);
  void choose(const Value& role);

  // The sorted roles without the empty record at the end, handed to the server list when a new one
  // is begun.
  Value roles_;
  GridList<Value> slots_{*this,
                         "ListView_panel",
                         "Panel_temple",
                         [this](Row& slot, const Value& role) { fill(slot, role); },
                         {.tap = [this](Row&, const Value& role) { choose(role); }}};
};

}  // namespace

void openRoles() {
  const auto show = [](const Value& reply) {
    if (reply["rs"].toInt() != 1) return showTip("badReplyText"_text);
    auto view = makeView<RoleSelectView>();
    view->setData(reply["cn"]);
    me::showPopup(std::move(view), "img_bg");
  };
  me::httpGetJson(accountUrlBuilder::roleInfosUrl(loginState().sdkid), show, [] {
    showTip("netErrorText"_text);
  }).detach();
}

// A role without a uid reads as -1 here, so it is not confused with a uid of 0.
static bool isOwn(const Value& role) { return role["uid"].toInt(-1) == user().uid; }

void RoleSelectView::init() {
  onClick("btn_close", [this] { close(); });
}

void RoleSelectView::setData(const Value& roles) {
  std::vector<Value> slots;
  for (const Value& role : roles.items()) {
    // A copy, because the fields of the player's own role are overwritten below while the reply is
    // const.
    slots.push_back(role.copy());
    if (!isOwn(role)) continue;  // the account server may not know the latest of this one
    slots.back().set("head", looksState().head);
    slots.back().set("roleName", user().name);
    slots.back().set("fight", user().grade);
  }
  // Stable, so roles on one server keep the order of the reply: servers 3, 1, 3 become 1, 3, 3
  // with the two on server 3 in their old order.
  std::ranges::stable_sort(slots, {}, [](const Value& role) { return role["server"].toInt(); });
  roles_ = Value::list(slots);
  slots.emplace_back();  // to begin a new one
  slots_.setRecords(std::move(slots));
}

void RoleSelectView::fill(Row& slot, const Value& role) {
  slot.widget("Image_add").setVisible(!role);
  slot.widget("img_icon").setVisible(bool(role));
  slot.widget("text_server").setVisible(bool(role));
  slot.widget("text_cur").setVisible(role && isOwn(role));
  if (!role) {
    slot.setText("text_name", "newLord"_text);
    slot.setText("text_fight", "beginAnewOnAnotherServer"_text);
    return;
  }
  // A head of 0 or a missing one becomes 1, so the picture comes from the first head's row.
  const int64_t head = std::max<int64_t>(role["head"].toInt(), 1);
  slot.widget<Image>("img_icon")
      .setPicture(cfgStore().row(CfgType::ROLE_HEAD, head)["icon"].toText() + ".png");
  slot.setText("text_name", "levelLabel"_text + role["roleLv"].toText() + " " + role["roleName"].toText());
  slot.setText("text_server", role["serverName"].toText());
  slot.setText("text_fight", "power"_text + " " + me::formatThousands(role["fight"].toNumber()));
}

void RoleSelectView::choose(const Value& role) {
  if (!role) return void(me::showPopup(makeView<newServerListLayer>("x.csb", roles_), "bg"));
  if (isOwn(role)) return showTip("playingThisLordNow"_text);
  // Just the server's number is captured, so the question can stay open without holding on to the
  // record.
  confirmThen("askChangeLord"_text, own([sid = role["server"].toInt()] { switchToServer(sid); }));
}

static const ScriptScreens screens{{"roles", openRoles}};
