// Letters, mails with gifts, and reports.
#include "practice/features/Mails.h"

#include <fmt/format.h>

#include "practice/Feature.h"
#include "practice/Land.h"

namespace {

Value list(std::initializer_list<Value> items) { return Value::list(items); }

struct Mail {
  Value told;
  std::vector<Value> pages;
  void keep(Memory& memory) { memory("told", told)("pages", pages); }
};
using Letterbox = std::map<int64_t, Mail>;  // by the number of the mail
struct Post {
  explicit Post(World&) {}
  std::map<const Lord*, Letterbox> boxes;
  int64_t last = 0;
  void keep(Memory& memory) { memory("boxes", boxes)("last", last); }
};

/// How many of each kind he has not read.
void tellNew(const Lord& lord) {
  std::map<int64_t, int64_t> counts;
  for (const auto& [uid, mail] : lord.world.part<Post>().boxes[&lord])
    counts[mail.told["type"].toInt()] += mail.told["status"].toInt() == 0;
  Value news = Value::list();
  for (const auto& [kind, count] : counts) news.push(list({kind, count}));
  lord.tell(MsgType::ROLE_MAIL_NEW, {{"list", news}});
}

void put(const Lord& lord, int64_t kind, Value mail, std::vector<Value> pages = {}) {
  Post& post = lord.world.part<Post>();
  mail.set("uid", ++post.last);
  mail.set("type", kind);
  mail.set("status", 0);
  mail.set("time", serverNow() / 1000);
  post.boxes[&lord][post.last] = {std::move(mail), std::move(pages)};
}

class Mails final : public Feature {
 public:
  explicit Mails(Lord& owner) : Feature(owner) {
    using enum MsgType;
    lord.takeFromAccount(ROLE_MAIL_INFO);
    if (!lord.hasBegun())
      put(lord, NOTICE,
          Value::table({{"language", 1},
                        {"source", "tid94600"},
                        {"title", "tid94601"},
                        {"content", list({"tid94602"})}}));
    on(ROLE_MAIL_INFO, [this](const Value& c) {
      Value mails = Value::list();
      for (const auto& [uid, mail] : box())
        if (mail.told["type"] == c["type"]) mails.push(mail.told);
      lord.tell(ROLE_MAIL_INFO, {{"type", c["type"]}, {"list", mails}});
    });
    on(ROLE_MAIL_GET, [this](const Value& c) {
      constexpr int64_t all = -1;
      for (auto& [uid, mail] : box())
        if ((uid == c["uid"].toInt() || c["uid"].toInt() == all) && mail.told["type"] == c["type"] &&
            mail.told["status"].toInt() == 0) {
          mail.told.set("status", -1);
          if (!mail.pages.empty()) lord.did({Deed::read});  // a report
        }
    });
    on(ROLE_MAIL_DELETE, [this](const Value& c) {
      box().erase(c["uid"].toInt());
      lord.tell(ROLE_MAIL_DELETE, c);
    });
    on(ROLE_MAIL_GET_ITEM, [this](const Value& c) {
      if (take(c["uid"].toInt())) lord.tell(ROLE_MAIL_GET_ITEM, c);
    });
    on(ROLE_MAIL_ALL_GET_ITEM, [this](const Value&) {
      Value uids = Value::list();
      for (const auto& [uid, mail] : box())
        if (take(uid)) uids.push(uid);
      lord.tell(ROLE_MAIL_ALL_GET_ITEM, {{"uids", uids}});
    });
    on(ROLE_MAIL_BATTTLE_REPORT, [this](const Value& c) { open(c, c["index"].toInt()); });
    on(ROLE_MAIL_SPY_REPORT, [this](const Value& c) { open(c, 1); });
    on(MSG_SHIP_REFIT_PVP_MAILINFO, [this](const Value& c) {
      if (const auto mail = box().find(c["mailUid"].toInt()); mail != box().end())
        lord.tell(MSG_SHIP_REFIT_PVP_MAILINFO, mail->second.pages.at(0));
    });
    on(CHAT_MAIL, [this](const Value& c) { write(c["name"].toText(), c["content"].toText()); });
    on(UNION_MAIL, [this](const Value& c) {
      for (Lord* ally : lord.world.lords)
        if (ally == &lord || areAllies(*ally, lord))
          mailTo(*ally, CIRCULAR,
                 Value::table({{"source", lord.info()["name"]},
                               {"title", c["title"]},
                               {"content", list({c["content"]})}}));
      tellResult(UNION_MAIL, delivered);
    });
  }

  void signIn() override { tellNew(lord); }

 private:
  static constexpr int64_t delivered = 559, nobody = 557;

  Letterbox& box() { return lord.world.part<Post>().boxes[&lord]; }
  void tellResult(MsgType command, int64_t result) { lord.tell(command, {{"alertId", result}}); }

  /// Nothing is given twice.
  bool take(int64_t uid) {
    const auto mail = box().find(uid);
    if (mail == box().end() || !mail->second.told["item"].size() || mail->second.told["status"].toInt() == -2)
      return false;
    mail->second.told.set("status", -2);
    lord.give(amountsFrom(mail->second.told["item"]));
    return true;
  }

  /// A page of a report.
  void open(const Value& c, int64_t page) {
    const auto mail = box().find(c["uid"].toInt());
    if (mail == box().end() || page < 1 || page > std::ssize(mail->second.pages)) return;
    Value report = mail->second.pages[size_t(page - 1)].copy();
    report.set("uid", mail->first);
    report.set("index", page);
    report.set("mtype", c["type"]);
    const bool isBattle = mail->second.told["type"].toInt() != SCOUTS;
    lord.tell(isBattle ? MsgType::ROLE_MAIL_BATTTLE_REPORT : MsgType::ROLE_MAIL_SPY_REPORT, report);
  }

  // ---- letters: what two have written to each other lies as one mail in the box of each

  void write(const std::string& name, const std::string& text) {
    const auto& lords = lord.world.lords;
    const auto other =
        std::ranges::find_if(lords, [&](Lord* one) { return one->info()["name"].text() == name; });
    if (other == lords.end() || *other == &lord) return tellResult(MsgType::CHAT_MAIL, nobody);
    say(lord, **other, true, text);
    say(**other, lord, false, text);
    lord.did({Deed::wrote});
    tellResult(MsgType::CHAT_MAIL, delivered);
  }
  static void say(Lord& owner, Lord& other, bool isOwn, const std::string& text) {
    Letterbox& box = owner.world.part<Post>().boxes[&owner];
    const auto isTalk = [&](const auto& one) {
      return one.second.told["type"].toInt() == LETTER && one.second.told["roleUid"].toInt() == other.uid;
    };
    auto talk = std::ranges::find_if(box, isTalk);
    if (talk == box.end()) {
      const auto card = [](Lord& lord) {
        const Value& own = lord.info();
        return Value::table({{"name", own["name"]},
                             {"head", own["head"].toInt(1)},
                             {"shorName", own["shorName"]},
                             {"degree", own["familyDegree"]}});
      };
      put(owner, LETTER,
          Value::table({{"source", other.info()["name"]},
                        {"roleUid", other.uid},
                        {"content", Value::list()},
                        {"mine", card(owner)},
                        {"sender", card(other)}}));
      talk = std::prev(box.end());
    }
    Value& told = talk->second.told;
    Value lines = told["content"].copy();
    lines.push(fmt::format("{}|{}|{}", isOwn ? 0 : 1, serverNow() / 1000, text));
    told.set("content", lines);
    told.set("time", serverNow() / 1000);
    told.set("status", isOwn ? -1 : 0);
    tellNew(owner);
  }
};

const Registered<Mails> mails;

}  // namespace

void mailTo(Lord& lord, int64_t kind, Value mail, std::vector<Value> pages) {
  put(lord, kind, std::move(mail), std::move(pages));
  tellNew(lord);
}
