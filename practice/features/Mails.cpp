// Letters, mails with gifts, and reports.
#include "practice/features/Mails.h"

#include <fmt/format.h>

#include <algorithm>
#include <ranges>

#include "practice/Alliances.h"
#include "practice/tables.h"
#include "tables/alliance.h"

namespace {

using Letterbox = std::map<int64_t, Mail>;  // by the number of the mail
// The letterboxes of all lords, one part of the world. `last` numbers mails across all boxes and
// only grows, so within a box the order of the map is also the order of arrival.
struct Post {
  explicit Post(World&) {}
  std::map<const Lord*, Letterbox> boxes;
  int64_t last = 0;
  void keep(Memory& memory) { memory("boxes", boxes)("last", last); }
};

// A lord without a box gets an empty one here.
Letterbox& boxOf(const Lord& lord) { return lord.world.part<Post>().boxes[&lord]; }

/// How many of each kind he has not read, at home or abroad.
void tellNew(const Lord& lord, bool abroad = false) {
  std::map<int64_t, int64_t> counts;
  // Adds 0 for mails that aren't unread, so a kind whose mails are all read is still told, with 0.
  // Two unread battles and one read notice give {2, 0}, {3, 2}.
  for (const auto& [uid, mail] : boxOf(lord))
    if (mail.isAbroad == abroad) counts[mail.kind] += mail.state == Mail::unread;
  Value news = Value::list();
  for (const auto& [kind, count] : counts) news.push(Value::list({kind, count}));
  const Value content = Value::table({{"tp", int64_t(abroad)}, {"list", news}});
  abroad ? lord.tellThere(MsgType::ROLE_MAIL_NEW, content) : lord.tell(MsgType::ROLE_MAIL_NEW, content);
}

/// Of a kind the oldest goes when there are very many, unless something lies in it: they are told together.
Mail& put(const Lord& lord, Mail mail) {
  constexpr int64_t most = 200;
  Letterbox& box = boxOf(lord);
  const auto isDone = [kind = mail.kind](const auto& one) {
    return one.second.kind == kind && (one.second.gifts.empty() || one.second.state == Mail::emptied);
  };
  // The first match is the oldest, as numbers grow. One goes before one comes, which keeps such
  // mails at 200 of a kind; those with gifts still in them are neither counted nor dropped.
  if (std::ranges::count_if(box, isDone) >= most) box.erase(std::ranges::find_if(box, isDone));
  mail.time = serverNow() / 1000;
  // The reference stays good while other mails come and go, as a map doesn't move its entries.
  return box[++lord.world.part<Post>().last] = std::move(mail);
}

// Answers what a lord asks of his letterbox: lists, reading, gifts, pages of reports, and letters
// to others. The mails lie in Post, where other features put them through mailTo() and
// sendUnclaimed() whether or not he plays. A mail goes from unread to read or emptied, and most
// requests find it by its number. Lists carry only the words; the pages of a report follow when it
// is opened.
class Mails final : public Feature {
 public:
  explicit Mails(Lord& owner) : Feature(owner) {
    using enum MsgType;
    lord.takeFromAccount(ROLE_MAIL_INFO);
    // Only put, not told: signIn() tells how many are unread.
    if (!lord.hasBegun()) put(lord, notice("tid94601", "tid94602"));
    on(ROLE_MAIL_INFO, &Mails::tellMails);
    on(ROLE_MAIL_GET, &Mails::read);
    on(ROLE_MAIL_DELETE, &Mails::remove);
    on(ROLE_MAIL_GET_ITEM, &Mails::takeGifts);
    on(ROLE_MAIL_ALL_GET_ITEM, &Mails::takeAllGifts);
    on(ROLE_MAIL_BATTTLE_REPORT, [this](const Value& c) { open(c, c["index"].toInt()); });
    on(ROLE_MAIL_SPY_REPORT, [this](const Value& c) { open(c, 1); });
    on(MSG_SHIP_REFIT_PVP_MAILINFO, &Mails::openDuel);
    on(CHAT_MAIL, &Mails::write);
    on(UNION_MAIL, &Mails::writeToAllies);
  }

  void signIn() override { tellNew(lord); }

 private:
  static constexpr int64_t delivered = 559, nobody = 557;

  Letterbox& box() const { return boxOf(lord); }
  /// Null: there is none.
  Mail* find(const Value& uid) const {
    // Points into the box, so it holds only until that mail is erased.
    const auto mail = box().find(uid.toInt());
    return mail == box().end() ? nullptr : &mail->second;
  }

  /// Each server tells of the battles on its own map; all else is read on both.
  bool isHere(const Mail& mail) const { return mail.pages.empty() || mail.isAbroad == lord.asksThere; }
  /// Invasions have two: the waves that he has resisted, and the others.
  bool isOnList(const Mail& mail, int64_t list) const {
    // List 0 takes invasions with `win` set, any other number those without. For other kinds the
    // number doesn't matter.
    return isHere(mail) && (mail.kind != INVASION || mail.words["content"]["win"].toBool() == (list == 0));
  }
  /// Of very long ones the latest: whoever is told too much at once is hung up on (practice/Listener.h).
  void tellMails(const Value& c) const {
    constexpr size_t most = 4'000'000;  // bytes
    std::vector<Value> mails;
    size_t told = 0;
    for (const auto& [uid, mail] : std::views::reverse(box())) {
      if (mail.kind != c["type"].toInt() || !isOnList(mail, c["isNew"].toInt())) continue;
      mails.push_back(mail.told(uid, lord));
      // Checked after adding, so the newest mail is told however long it is. With 3 MB and then 2
      // MB, both go out and older ones don't.
      if ((told += toJson(mails.back()).size()) > most) break;
    }
    // They were gathered from the newest back; the client gets them from the oldest on.
    std::ranges::reverse(mails);
    lord.tell(MsgType::ROLE_MAIL_INFO, {{"type", c["type"]}, {"list", Value::list(mails)}});
  }
  void read(const Value& c) {
    constexpr int64_t all = -1;
    const int64_t chosen = c["uid"].toInt();
    for (auto& [uid, mail] : box()) {
      // Even "all" means all of one kind. Emptied mails are passed over, or their state would fall
      // back to read and their gifts could be taken again.
      if ((chosen != uid && chosen != all) || mail.kind != c["type"].toInt() || mail.state != Mail::unread ||
          !isHere(mail))
        continue;
      mail.state = Mail::read;
      if (!mail.pages.empty()) lord.did({Deed::read});  // a report
    }
  }
  void remove(const Value& c) {
    // An unknown number erases nothing and is confirmed all the same.
    box().erase(c["uid"].toInt());
    lord.tell(MsgType::ROLE_MAIL_DELETE, c);
  }

  /// Nothing is given twice.
  bool empty(Mail& mail) {
    if (mail.gifts.empty() || mail.state == Mail::emptied) return false;
    // Marked before the gifts are handed over. The result tells callers whether anything was
    // given, by which takeAllGifts() picks the numbers that it reports.
    mail.state = Mail::emptied;
    lord.give(mail.gifts);
    return true;
  }
  void takeGifts(const Value& c) {
    Mail* mail = find(c["uid"]);
    if (!mail || !empty(*mail)) return lord.refuse("ALREADY_RECIEVE_REWARD");
    lord.tell(MsgType::ROLE_MAIL_GET_ITEM, c);
  }
  void takeAllGifts() {
    Value uids = Value::list();
    for (auto& [uid, mail] : box())
      if (empty(mail)) uids.push(uid);
    lord.tell(MsgType::ROLE_MAIL_ALL_GET_ITEM, {{"uids", uids}});
  }

  /// A page of a report.
  void open(const Value& c, int64_t page) const {
    const Mail* mail = find(c["uid"]);
    // Pages count from 1 for the client and from 0 in the vector.
    if (!mail || page < 1 || page > std::ssize(mail->pages)) return lord.refuse("MAIL_NOT_FOUND");
    // The kind of the mail decides on the answer, not the request. The page is copied, so the
    // added fields don't end up in the stored report.
    lord.tell(mail->kind == SCOUTS ? MsgType::ROLE_MAIL_SPY_REPORT : MsgType::ROLE_MAIL_BATTTLE_REPORT,
              with(mail->pages[size_t(page - 1)].copy(),
                   {{"uid", c["uid"]}, {"index", page}, {"mtype", c["type"]}}));
  }
  void openDuel(const Value& c) const {
    const Mail* mail = find(c["mailUid"]);
    if (!mail || mail->kind != DUEL) return lord.refuse("MAIL_NOT_FOUND");
    lord.tell(MsgType::MSG_SHIP_REFIT_PVP_MAILINFO, mail->pages.at(0));
  }

  // ---- letters: what two have written to each other lies as one mail in the box of each
  void write(const Value& c) {
    Lord* other = lord.world.lordNamed(c["name"].text());
    // An unknown name and his own are answered alike, with `nobody`.
    const bool isThere = other && other != &lord;
    if (isThere) {
      const std::string title = c["title"].toText(), text = c["content"].toText();
      const std::string words = title.empty() ? text : title + "\n" + text;
      say(lord, *other, true, words);
      say(*other, lord, false, words);
      lord.did({Deed::wrote});
    }
    lord.tell(MsgType::CHAT_MAIL, {{"alertId", isThere ? delivered : nobody}});
  }
  static void say(Lord& owner, Lord& other, bool isOwn, const std::string& text) {
    Letterbox& box = boxOf(owner);
    // Only letters have a partner, so this finds the one talk with him, if there is one.
    const auto known = std::ranges::find_if(box, [&](auto& one) { return one.second.partner == &other; });
    Mail& talk = known == box.end() ? put(owner, {.kind = LETTER, .partner = &other}) : known->second;
    talk.time = serverNow() / 1000;
    // The first field tells who wrote: "Hi" at second 1700 is "0|1700|Hi" in the writer's box and
    // "1|1700|Hi" in the other's.
    talk.lines.push_back(fmt::format("{}|{}|{}", isOwn ? 0 : 1, talk.time, text));
    constexpr size_t most = 100, longest = 20'000;  // the latest ones; bytes
    size_t length = 0;
    for (const std::string& line : talk.lines) length += line.size();
    // The body takes off the length of the oldest line before the loop's step erases it; the other
    // way round, it would subtract that of the next one.
    for (; talk.lines.size() > most || length > longest; talk.lines.erase(talk.lines.begin()))
      length -= talk.lines.front().size();
    // Writing marks the whole talk as read for the writer; for the other, the new line makes it
    // unread again, even if he had read it before.
    talk.state = isOwn ? Mail::read : Mail::unread;
    tellNew(owner);
  }
  void writeToAllies(const Value& c) {
    if (!leadsAlliance(rankOf(lord))) return lord.refuse("FAMILY_NOT_DEGREE");
    const Value words = Value::table(
        {{"source", lord.name}, {"title", c["title"]}, {"content", Value::list({c["content"]})}});
    // Each gets a mail of his own, with its own number and state.
    for (Lord* one : sideOf(lord)) mailTo(*one, {.kind = CIRCULAR, .words = words});
    lord.tell(MsgType::UNION_MAIL, {{"alertId", delivered}});
  }
};

const Registered<Mails> mails;

Value cardOf(const Lord& lord) {
  return Value::table({{"name", lord.name},
                       {"head", lord.head},
                       {"title", lord.title},
                       {"shorName", lord.shorName},
                       {"degree", lord.familyDegree},
                       {"nationIcon", lord.world.part<Alliances>().flagOf(lord)}});
}

}  // namespace

Value Mail::told(int64_t uid, const Lord& owner) const {
  // Works on a copy, so what is added for the client never gets into the stored words.
  Value told = with(words.copy(), {{"uid", uid}, {"type", kind}, {"status", state}, {"time", time}});
  if (!gifts.empty()) told.set("item", listOf(gifts));
  if (!partner) return told;
  return with(told, {{"source", partner->name},
                     {"roleUid", partner->uid},
                     {"content", listOf(lines)},
                     {"mine", cardOf(owner)},
                     {"sender", cardOf(*partner)}});
}

void Mail::keep(Memory& memory) {
  memory("kind", kind)("words", words)("gifts", gifts)("pages", pages)("state", state)("time", time);
  memory("isAbroad", isAbroad)("partner", partner)("lines", lines);
}

Mail notice(const std::string& title, const std::string& text, const Amounts& gifts) {
  return {.kind = NOTICE,
          .words = Value::table(
              {{"language", 1}, {"source", "tid94600"}, {"title", title}, {"content", Value::list({text})}}),
          .gifts = gifts};
}

// The mail has been moved away by then, so whether it is from abroad is asked of the stored one.
void mailTo(Lord& lord, Mail mail) { tellNew(lord, put(lord, std::move(mail)).isAbroad); }
void sendUnclaimed(Lord& lord, const std::string& event, const Amounts& goods) {
  if (goods.empty() || lord.isNeighbour()) return;
  Mail fresh = notice(event, "tid94664");
  Letterbox& box = boxOf(lord);
  // Letters are matched by their words, which don't include the gifts. If 100 and later 50 of
  // something go unclaimed in one event, a single letter holds 150; once it is emptied, the next
  // loss starts a new one.
  const auto known = std::ranges::find_if(box, [&](const auto& one) {
    return one.second.state != Mail::emptied && one.second.words == fresh.words;
  });
  Mail& letter = known == box.end() ? put(lord, std::move(fresh)) : known->second;
  addTo(letter.gifts, goods);
  // A letter that he has read without taking its gifts shows up as new again, though it keeps its
  // number and so its place in the box.
  letter.state = Mail::unread;
  letter.time = serverNow() / 1000;
  tellNew(lord);
}
void tellReportsThere(const Lord& lord) { tellNew(lord, true); }
