// Mails and reports.
#include "model/records/mail.h"
#include "model/families.h"

namespace {

using U = PlayerData;

void newMails(const Value& c) {
  auto counts = std::make_shared<mailCountData>();
  for (const Value& entry : c["list"].items()) {
    const int64_t count = entry[1].toInt();
    switch (entry[0].toInt()) {
      case MAILPERSONAL:
        counts->infoNew += count;
        break;
      case MAILFIGHT:
        counts->battleNew += count;
        break;
      case MAILSYSTEM:
        counts->sysNew += count;
        break;
      case MAILUNION:
        counts->unionNew += count;
        break;
      case MAILSPY:
        counts->spyNew += count;
        break;
    }
  }
  newMailData& news = user().newMail;
  news.SeverType = c["tp"].toInt() == 1;
  (news.SeverType ? news.NetBattle : news.Netan) = counts;
}

/// Reports of some activities have lists of their own.
ById<mailData>& listOf(int64_t type) {
  switch (type) {
    case MAILHEROLEVEL:
      return user().mailHeroLevelList;
    case MAILRESIST:
      return user().mailResistList;
    case MAILSHIPPVP:
      return user().mailShipPvpList;
    case MAILDIGORE:
      return user().mailDigoreList;
    case MAZEBOSS:
      return user().mailMazeList;
    default:
      return user().mailList;
  }
}

void mails(Value& c) {
  ById<mailData>& list = listOf(c["type"].toInt());
  if (&list != &user().mailList) list.clear();  // those come whole
  for (const Value& entry : c["list"].items())
    list.put(entry["uid"].toInt(), std::make_shared<mailData>(entry));
}

void itemsTaken(const Value& c) {
  if (auto mail = user().mailList[c["uid"].toInt()]) mail->status = -2;
}
void allItemsTaken(const Value& c) {
  for (const Value& uid : c["uids"].items()) itemsTaken(Value::table({{"uid", uid}}));
}

void battleReport(const Value& c) {
  auto mail = listOf(c["mtype"].toInt())[c["uid"].toInt()];
  if (!mail) return;
  mailBattleReportData &attacker = mail->attacker, &defender = mail->defender;
  mail->success = c["success"].toBool();
  if (c["index"].toInt() == 1) {
    mail->gold = c["gold"].toInt();
    mail->wood = c["wood"].toInt();
    mail->stone = c["stone"].toInt();
    mail->food = c["food"].toInt();
    mail->itemList = c["itemList"];
    attacker.info = c["attacker"];
    attacker.infoship = c["attackerShip"];
    attacker.inforune = c["attackerRune"];
    attacker.infohero = c["atkHeros"];
    defender.info = c["defender"];
    defender.infoship = c["defenderShip"];
    defender.inforune = c["defenderRune"];
    defender.infohero = c["defendHeros"];
  } else if (mail->rType > 2) {
    attacker.fullinfo = c["teamAttacker"];
    defender.fullinfo = c["teamDefneder"];
  } else {
    attacker.fullinfo = c["attacker"];
    attacker.fullinfoship = c["attackerShip"];
    defender.fullinfo = c["defender"];
    defender.fullinfoship = c["defenderShip"];
    mail->gArmy = c["gArmy"];
  }
}

void spyReport(const Value& c) {
  auto mail = user().mailList[c["uid"].toInt()];
  if (!mail) return;
  mail->item = c["item"];
  mail->npc = c["npc"];
  mail->army = c["army"];
  mail->trap = c["trap"];
  mail->tower = c["tower"];
  mail->property = c["property"];
}

}  // namespace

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
    content.set("attacker", attacker.name);
    content.set("defender", defender.name);
  } else if (type == MAILSYSTEM) {
    content = Value::list();
    for (const Value& paragraph : c["content"].items()) content.push(resolved(paragraph, 1));
  }
}

static bool hasMail(MailType type, int64_t doneStatus, bool withItems = false) {
  return std::ranges::any_of(user().mailList, [=](const auto& entry) {
    const mailData& mail = *entry.second;
    return mail.type == type && mail.status != doneStatus && (!withItems || mail.item.size() > 0);
  });
}
bool hasUnreadFightMail() { return hasMail(MAILFIGHT, -1); }
bool hasUnreadMailType4() { return hasMail(MAILSPY, -1); }
bool hasUnclaimedMailItems() { return hasMail(MAILSYSTEM, -2, true); }

Rules mailRules() {
  return {
      {MsgType::ROLE_MAIL_NEW, newMails},
      {MsgType::ROLE_MAIL_INFO, mails},
      {MsgType::ROLE_MAIL_GET_ITEM, itemsTaken},
      {MsgType::ROLE_MAIL_BATTTLE_REPORT, battleReport},
      {MsgType::ROLE_MAIL_ALL_GET_ITEM, allItemsTaken},
      {MsgType::ROLE_MAIL_SPY_REPORT, spyReport},
      {MsgType::ROLE_MAIL_DELETE, remove(&U::mailList, "uid")},
  };
}
