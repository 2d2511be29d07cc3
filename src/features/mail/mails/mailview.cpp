// All mails and reports, a page for each kind.
#include "common/Client.h"
#include "common/Ways.h"
#include "common/blocks/TabBar.h"
#include "common/blocks/rewards.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "common/userSettings.h"
#include "engine/ui/Button.h"
#include "engine/ui/TableView.h"
#include "mail/mail.h"
#include "mail/mails/letters.h"
#include "mail/mails/pages.h"
#include "mail/mails/reports.h"
#include "model/records/alliance.h"
#include "model/state/mail.h"
#include "protocol/build.h"
#include "rules/alliance.h"

namespace {

// Runs the mail window. box_, a type and a server side, is the state they all share: open settles
// the side and then the type, choose stores the type, asks the server for what is missing and
// leads to refresh, which picks the page and sets the buttons and badges. News from the server
// goes through hearOfNew, which fetches it only if it belongs to the side on view.
struct Tab {
  const char* button;
  int64_t type;
};
// A tab's number is its index here. tabButtons, choose, markTabs and the tab bar's callback rely
// on this one order.
constexpr Tab kinds[] = {{"Button_fight", MAILFIGHT},   {"Button_mail_spy", MAILSPY},
                         {"Button_system", MAILSYSTEM}, {"Button_personal", MAILPERSONAL},
                         {"Button_union", MAILUNION},   {"Button_mail_information", MAILINFORTION}};

std::vector<std::string_view> tabButtons() {
  std::vector<std::string_view> names;
  for (const Tab& tab : kinds) names.push_back(tab.button);
  return names;
}

// A system mail with items counts as unread even after it was read, until its status says that the
// items were taken.
bool isUnread(const mailData& mail) {
  return mail.status == MAIL_UNREAD ||
         (mail.type == MAILSYSTEM && mail.status != MAIL_ITEMS_TAKEN && mail.item.size() > 0);
}

class mailview final : public View {
 public:
  using View::View;
  void open(int64_t type);

 private:
  void init() override;
  void onExit() override {
    client().settings.setMailType(box_.type);
    // What came meanwhile he has seen here.
    const auto hasNews = [this](const Tab& tab) { return Mailbox{tab.type, box_.cross}.news() > 0; };
    // The mark goes only if none of the tabs has news on the side that was on view.
    if (std::ranges::none_of(kinds, hasNews)) markMails(false);
  }
  void switchServer(bool cross);
  void choose(int64_t type);
  void ask(int64_t list);
  void askForNew();
  /// The other server's mails give way to this one's.
  void keepOnly(bool cross);
  void refresh();
  void markTabs();
  void hearOfNew(const Value& c);
  void write();

  // Declared before the tab bars and pages, so it is constructed first; the tab callbacks and
  // refresh work on it.
  Mailbox box_;
  TabBar tabs_{*this, tabButtons(), [this](int tab) { choose(kinds[tab].type); }};
  TabBar resist_{*this, {"Button_resist", "Button_resist_other"}, [this](int list) { ask(list); }};
  MailPage &letters_ = showLetters(widget("bg_under_In")), &talks_ = showTalks(widget("bg_person")),
           &reports_ = showReports(widget("bg_under_fight")), &news_ = showNews(widget("bg_under_event"));
};

void mailview::init() {
  using enum MsgType;
  closeOn({"Button_cancel"});
  onMessage(ROLE_MAIL_NEW, [this](const Value& c) { hearOfNew(c); });
  onMessage(ROLE_MAIL_GET_ITEM, [](const Value& c) {
    if (const Mail mail = mailState().mailList[c["uid"].toInt()]) flyRewardIcons(mail->item);
  });
  onMessage(ROLE_MAIL_ALL_GET_ITEM, [](const Value& c) {
    // The items of all mails are put into one list, so the icons fly once and not mail by mail.
    // Uids without a mail add nothing.
    Value items = Value::list();
    for (const Value& uid : c["uids"].items())
      if (const Mail mail = mailState().mailList[uid.toInt()])
        for (const Value& pair : mail->item.items()) items.push(pair);
    flyRewardIcons(items);
  });
  onClick("Button_goods_All", [this] {
    request(build::ROLE_MAIL_ALL_GET_ITEM(), {},
            {.button = &widget("Button_goods_All"), .server = box_.server()});
  });
  onClick("Button_fight_read", [this] {
    // Marking comes first, as refresh reads the statuses again to hide this button and set the
    // badges.
    box_.markAllRead();
    refresh();
  });
  onClick("Button_wirte_mail", [this] { write(); });
  onClick("Button_Cross_sever", [this] { switchServer(!box_.cross); });
}

void mailview::open(int64_t type) {
  const bool away = journey().isAway();
  // Depends on the order of the mail types: those above MAILINFORTION belong to activities. They
  // have no tabs and no switch of servers, and are read from the player's own side even while he
  // is away.
  const bool ofActivity = type > MAILINFORTION;
  widget("kinds").setVisible(!ofActivity);
  widget("resist").setVisible(type == MAILRESIST);
  widget("Button_Cross_sever").setVisible(away && !ofActivity);
  if (ofActivity) setText("backpack_title", type == MAILHEROLEVEL ? "campaignReports"_text : "reports"_text);
  resist_.select(0);
  // The side must be settled before choose, which asks the server that box_ names and checks what
  // is known of it.
  keepOnly(away && !ofActivity);
  choose(type);
}

void mailview::keepOnly(bool cross) {
  constexpr const char* key = "mailServer";
  box_.cross = cross;
  widget("Cross_server_hint").setVisible(false);
  // The setting tells whose mails the client holds. If 0 is stored and cross is true, 1 is stored
  // and the mails are forgotten; opening the window again on the same side keeps them.
  if (client().settings.getPlayerInt(key) == int64_t(cross)) return;
  client().settings.setPlayerInt(key, cross);
  forgetMails();
}

void mailview::switchServer(bool cross) {
  keepOnly(cross);
  choose(box_.type);
}

void mailview::choose(int64_t type) {
  box_.type = type;
  const auto tab = std::ranges::find(kinds, type, &Tab::type);
  // A type without a tab, such as that of an activity, is not found and selects -1.
  tabs_.select(tab == std::end(kinds) ? -1 : int(tab - kinds));
  ask(0);
  shows([this] { refresh(); });
}

/// For what the client doesn't know yet. The way to the other server rests until it is there.
void mailview::ask(int64_t list) {
  const int64_t type = box_.type;
  if (type == MAILINFORTION) return;
  // Read once, before the request, so that the request and the choice at the end go by the same
  // answer.
  const bool isKnown = box_.isKnown();
  shows(build::ROLE_MAIL_INFO(type, list), {},
        {.fits = where("type", type),
         .button = widget("Button_Cross_sever"),
         .isKnown = isKnown,
         .server = box_.server()});
  // A known list needs only what is new. An unknown one is being fetched whole, so its news is
  // marked as seen without a second request.
  isKnown ? askForNew() : seeNewMails(box_.cross, type);
}

void mailview::askForNew() {
  // Without news no request is sent, so this may be called on each change of tab.
  if (box_.news() == 0) return;
  seeNewMails(box_.cross, box_.type);
  constexpr int64_t onlyNew = 1;
  request(
      build::ROLE_MAIL_INFO(box_.type, onlyNew), {},
      {.fits = where("type", box_.type), .button = widget("Button_Cross_sever"), .server = box_.server()});
}

void mailview::refresh() {
  const int64_t type = box_.type;
  const std::pair<MailPage&, bool> pages[] = {{letters_, type == MAILSYSTEM || type == MAILUNION},
                                              {talks_, type == MAILPERSONAL},
                                              {news_, type == MAILINFORTION}};
  const bool isTold = box_.isTold();  // until then nobody says that it is empty
  // Reports are the fallback: the flag stays true only if no page above claims the type. Battles,
  // scouts and the activities all end up there.
  bool reports = true;
  for (const auto& [page, shown] : pages) {
    page.node().setVisible(shown && isTold);
    // The page is filled even while it is still hidden.
    if (shown) page.show(box_);
    reports = reports && !shown;
  }
  reports_.node().setVisible(reports && isTold);
  if (reports) reports_.show(box_);

  const std::vector<Mail> mails = box_.mails();
  widget("Button_fight_read").setVisible(reports && std::ranges::any_of(mails, [](const Mail& mail) {
                                           return mail->status == MAIL_UNREAD;
                                         }));
  widget("Button_goods_All").setVisible(type == MAILSYSTEM && hasUnclaimedMailItems());
  widget("Button_wirte_mail").setVisible(type == MAILPERSONAL || type == MAILUNION);
  widget<Button>("Button_Cross_sever").setTitle(box_.cross ? "crossServer"_text : "ownServer"_text);
  markTabs();
}

void mailview::markTabs() {
  for (int tab = 0; tab < int(std::size(kinds)); tab++) {
    const int64_t type = kinds[tab].type;
    const Mailbox box{type, box_.cross};
    // The open tab gets no badge. Others get one for news not yet fetched or for an unread mail in
    // the list. The list is not filtered by server here, as keepOnly forgets it when the side
    // changes.
    tabs_.setBadge(tab,
                   type != box_.type &&
                       (box.news() > 0 || std::ranges::any_of(mailState().mailList, [&](const auto& entry) {
                          return entry.second->type == type && isUnread(*entry.second);
                        })));
  }
}

void mailview::hearOfNew(const Value& c) {
  // A tp of 1 means the other server. News for the side that is not on view only raises the hint,
  // which keepOnly takes away again.
  if ((c["tp"].toInt() == 1) != box_.cross) return widget("Cross_server_hint").setVisible(true);
  askForNew();
}

void mailview::write() {
  const bool alliance = box_.type == MAILUNION;
  // The check applies to the alliance tab alone; from any other tab the letter is a personal one.
  if (alliance && !leadsAlliance()) return showTip("onlyLeadersWriteToAlliance"_text);
  writeLetter({.alliance = alliance, .cross = box_.cross});
}

}  // namespace

void openMail() { openMailOf(MAILFIGHT); }
// With openOnce the type is handed over in the callback, so open runs on the window that it
// supplies.
void openMailOf(int64_t type) {
  winMgr::openOnce<mailview>([type](mailview& window) { window.open(type); });
}

static const Ways ways{{"readReport", openMail}};
