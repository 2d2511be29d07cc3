// Mails and reports.
#include "model/records/mail.h"
#include "model/families.h"

namespace {

using U = State;

/// Null for those that nobody counts.
int64_t* countOf(mailCountData& counts, int64_t type) {
  // The pointer leads into the counts passed in, so it must not outlive them.
  switch (type) {
    case MAILPERSONAL:
      return &counts.infoNew;
    case MAILFIGHT:
      return &counts.battleNew;
    case MAILSYSTEM:
      return &counts.sysNew;
    case MAILUNION:
      return &counts.unionNew;
    case MAILSPY:
      return &counts.spyNew;
  }
  return nullptr;
}
int64_t* countOf(bool cross, int64_t type) {
  // The result is null also while no counts are held for the chosen side, so callers have to check
  // it even for types that are counted.
  const auto counts = writable(cross ? state().newMail.NetBattle : state().newMail.Netan);
  return counts ? countOf(*counts, type) : nullptr;
}

void mailsHaveCome(const Value& c) {
  // A new record starts every count at 0, so types that are not sent lose their old number.
  // Entries are pairs of type and unread number, and pairs of one type add up: 2 and then 3 give
  // 5.
  auto counts = std::make_shared<mailCountData>();
  for (const Value& entry : c["list"].items()) {
    const int64_t unread = entry[1].toInt();
    if (int64_t* count = countOf(*counts, entry[0].toInt())) *count += unread;
    // Types that nobody counts turn the hint on as well. Nothing here turns it off; that is left
    // to markMails.
    if (unread > 0) state().mailRedHintOn = true;
  }
  newMailData& news = state().newMail;
  news.SeverType = c["tp"].toInt() == 1;
  (news.SeverType ? news.NetBattle : news.Netan) = counts;
}

ById<mailData>& listOf(int64_t type) {
  // Five types have a list to themselves. The others share mailList, so whoever walks that one
  // must also compare the type of each mail.
  switch (type) {
    case MAILHEROLEVEL:
      return state().mailHeroLevelList;
    case MAILRESIST:
      return state().mailResistList;
    case MAILSHIPPVP:
      return state().mailShipPvpList;
    case MAILDIGORE:
      return state().mailDigoreList;
    case MAZEBOSS:
      return state().mailMazeList;
    default:
      return state().mailList;
  }
}

void mails(Value& c) {
  const int64_t type = c["type"].toInt();
  ById<mailData>& list = listOf(type);
  if (&list != &state().mailList) list.clear();  // those come whole
  // insert succeeds only for the first answer since the type was last taken out of toldMails. That
  // answer drops the old mails of the type from the shared list, while later ones add to what is
  // there.
  if (state().toldMails.insert(type).second)
    for (const auto& mail : list.all())
      if (mail->type == type) list.remove(mail->uid);
  for (const Value& entry : c["list"].items())
    list.put(entry["uid"].toInt(), std::make_shared<mailData>(entry));
}

void itemsTaken(const Value& c) {
  // Searches the shared list alone, so a mail kept in a list of its own type is not touched.
  if (auto mail = state().mailList[c["uid"].toInt()]) mail->status = MAIL_ITEMS_TAKEN;
}
void allItemsTaken(const Value& c) {
  // Wraps each uid in a small message of the form that itemsTaken reads.
  for (const Value& uid : c["uids"].items()) itemsTaken(Value::table({{"uid", uid}}));
}

void battleReport(const Value& c) {
  // The mail itself must have come before; a report for an unknown uid is dropped.
  if (auto mail = listOf(c["mtype"].toInt())[c["uid"].toInt()]) mail->takeBattle(c);
}

/// What the player writes himself stands in no news: the letters are asked for anew.
void letterSent(const Value&) { state().toldMails.erase(MAILPERSONAL); }

void spyReport(const Value& c) {
  auto mail = state().mailList[c["uid"].toInt()];
  if (!mail) return;
  mail->item = c["item"];
  mail->npc = c["npc"];
  mail->army = c["army"];
  mail->trap = c["trap"];
  mail->tower = c["tower"];
  mail->property = c["property"];
}

}  // namespace

// Resolves the texts once, on arrival, so that readers get names and titles ready to show. The
// flag beside each text tells the host how to resolve it.
mailData::mailData(Value entry) : Record(std::move(entry)) {
  auto resolved = [](const Value& text, const Value& mode) {
    return host().resolveTextByMode(text, mode.toInt());
  };
  const int64_t byId = c["language"].toInt() == 1;
  source = resolved(c["source"], byId);
  title = resolved(c["title"], byId);
  name = resolved(content["nm"], content["language"]);
  attacker = {resolved(content["attacker"], content["attackerLanguage"]), content["alv"].toInt(),
              content["atkCountry"].toInt()};
  defender = {resolved(content["defender"], content["defenderLanguage"]), content["dlv"].toInt(),
              content["defCountry"].toInt()};

  if (type == MAILSPY) {
    // Spy mails are also read through content, so the resolved names replace the raw ones there.
    content.set("attacker", attacker.name);
    content.set("defender", defender.name);
  } else if (type == MAILSYSTEM) {
    // Content changes from an object to a list of paragraphs here, so the fields above must have
    // been read from it before.
    content = Value::list();
    for (const Value& paragraph : c["content"].items()) content.push(resolved(paragraph, 1));
  }
}

// One mail can take several reports: index 1 fills the summary fields, and any other index fills
// the full ones, so neither kind wipes out the other.
void mailData::takeBattle(const Value& report) {
  constexpr int64_t summary = 1;
  success = report["success"].toBool();
  if (report["index"].toInt() == summary) {
    plundered = stockOf(report);
    itemList = report["itemList"];
    attacker.info = report["attacker"];
    attacker.infoship = report["attackerShip"];
    attacker.inforune = report["attackerRune"];
    attacker.infohero = report["atkHeros"];
    defender.info = report["defender"];
    defender.infoship = report["defenderShip"];
    defender.inforune = report["defenderRune"];
    defender.infohero = report["defendHeros"];
  } else if (rType > 2) {
    // For rType above 2 the sides come under team keys, and ships and gArmy are not read.
    attacker.fullinfo = report["teamAttacker"];
    defender.fullinfo = report["teamDefneder"];
  } else {
    attacker.fullinfo = report["attacker"];
    attacker.fullinfoship = report["attackerShip"];
    defender.fullinfo = report["defender"];
    defender.fullinfoship = report["defenderShip"];
    gArmy = report["gArmy"];
  }
}

static bool hasMail(MailType type, int64_t doneStatus, bool withItems = false) {
  // Only the shared list is searched. Any status other than doneStatus counts as open, so the
  // caller decides what done means.
  return std::ranges::any_of(state().mailList, [=](const auto& entry) {
    const mailData& mail = *entry.second;
    return mail.type == type && mail.status != doneStatus && (!withItems || mail.item.size() > 0);
  });
}
bool hasUnreadFightMail() { return hasMail(MAILFIGHT, MAIL_READ); }
bool hasUnreadMailType4() { return hasMail(MAILSPY, MAIL_READ); }
bool hasUnclaimedMailItems() { return hasMail(MAILSYSTEM, MAIL_ITEMS_TAKEN, true); }

const ById<mailData>& mailsOf(int64_t type) { return listOf(type); }
void readMail(int64_t type, int64_t uid) {
  // min lets the status only go down: one already below MAIL_READ is kept, so reading a mail again
  // does not undo a later step.
  if (auto mail = listOf(type)[uid]) mail->status = std::min<int64_t>(mail->status, MAIL_READ);
}
void readMails(int64_t type) {
  // A list of its own is marked whole, while in the shared list only mails of the asked type are.
  for (const auto& mail : listOf(type).all())
    if (&listOf(type) != &state().mailList || mail->type == type) readMail(type, mail->uid);
}
std::optional<int64_t> newMails(bool cross, int64_t type) {
  // No value means that the type is not counted or that no counts are held, which callers can tell
  // apart from a count of 0.
  const int64_t* count = countOf(cross, type);
  return count ? std::optional(*count) : std::nullopt;
}
void seeNewMails(bool cross, int64_t type) {
  if (int64_t* count = countOf(cross, type)) *count = 0;
}

void markMails(bool on) { changed().mailRedHintOn = on; }
// The mails stay readable, but the next answer for each type replaces the old ones instead of
// adding to them.
void doubtMails() { state().toldMails.clear(); }
// Empties the shared list only; the lists of single types stay until their next answer clears
// them.
void forgetMails() {
  doubtMails();
  state().mailList.clear();
}

Rules mailRules() {
  return {
      {MsgType::ROLE_MAIL_NEW, mailsHaveCome},
      {MsgType::ROLE_MAIL_INFO, mails},
      {MsgType::ROLE_MAIL_GET_ITEM, itemsTaken},
      {MsgType::ROLE_MAIL_BATTTLE_REPORT, battleReport},
      {MsgType::ROLE_MAIL_ALL_GET_ITEM, allItemsTaken},
      {MsgType::ROLE_MAIL_SPY_REPORT, spyReport},
      {MsgType::ROLE_MAIL_DELETE, remove(&U::mailList, "uid")},
      {MsgType::CHAT_MAIL, letterSent},
  };
}
