/*
 * Keeps settings in a plain store, and the last account and password among the secrets. A player's
 * values lie under keys that end in the server's and the player's id, so both ids must be set
 * before such a value is read or written. Sent mails and notices are packed into strings with
 * separators, masked on the way in and unmasked on the way out. Methods that change several values
 * set them all first and flush once.
 */
#include "common/userSettings.h"

#include "common/Client.h"
#include "model/text.h"

userSettings& getUserSettings() { return client().settings; }

namespace {
// Stored texts are joined by "|" and ";". Where somebody typed one of them, a control character, which nobody
// can type, stands for it.
std::string masked(std::string text) {
  // A typed "a|b" thus remains one field when the stored text is split at "|".
  std::replace(text.begin(), text.end(), '|', '\x1f');
  std::replace(text.begin(), text.end(), ';', '\x1e');
  return text;
}
std::string unmasked(std::string_view masked) {
  std::string text(masked);
  std::replace(text.begin(), text.end(), '\x1f', '|');
  std::replace(text.begin(), text.end(), '\x1e', ';');
  return text;
}
}  // namespace

userSettings::userSettings(Settings& store, Secrets& secrets) : store_(store), secrets_(secrets) {
  for (std::string_view key : {accountKey, passwordKey}) {
    if (store.has(key)) {  // earlier versions kept it in plain sight
      // Copied before the removal, after which there would be nothing left to copy. The flush
      // takes the plain copy off the disk without waiting for another save.
      secrets.write(key, store.text(key));
      store.remove(key);
      store.flush();
    }
    secrets.read(key);
  }
}

void userSettings::whenAccountKnown(Owned<void()> then) {
  // The password is asked for only after the account has come, so `then` runs once, with both
  // known.
  secrets_.read(accountKey, ownerless([this, then = std::move(then)](const std::string&) {
                  secrets_.read(passwordKey, ownerless([then](const std::string&) { then(); }));
                }));
}

void userSettings::save(std::string_view key, Settings::Entry value) {
  store_.set(key, std::move(value));
  store_.flush();
}

void userSettings::saveLastServer(std::optional<std::string> ip, std::optional<std::string> name,
                                  std::optional<std::string> sid) {
  if (ip) store_.set("lastloginip", *ip);
  if (name) store_.set("useripname", *name);
  if (sid) store_.set("usersid", *sid);
  store_.flush();
}

std::vector<SentMail> userSettings::loadSentMails() const {
  std::vector<SentMail> mails;
  for (int slot = 1; slot <= sendMaxMail; ++slot) {
    const std::string stored = store_.text(numberedKey("userWriteMail", slot));
    auto fields = me::splitStr(stored, '|');
    // An empty slot or an incomplete entry is passed over.
    if (fields.size() < 5) continue;
    // Earlier versions stored a typed "|" as it was; more than likely it belongs to the content.
    const char* content = fields[2].data();
    // Date and CrossType are the last two fields, so the content runs from the third field to the
    // third from the end. "n|t|a|b|5|0" has six fields and gives "a|b". The views point into
    // `stored`, which makes the distance between them valid.
    const std::string_view last = fields[fields.size() - 3];
    mails.push_back({unmasked(fields[0]), unmasked(fields[1]),
                     unmasked({content, size_t(last.data() + last.size() - content)}),
                     Value(fields[fields.size() - 2]).toInt(), Value(fields.back()).toInt()});
  }
  return mails;
}

std::vector<SentMail> userSettings::addSentMail(SentMail mail) {
  std::vector<SentMail> mails = loadSentMails();
  // Loading yields at most `sendMaxMail` mails, so dropping one makes enough room.
  if (mails.size() == sendMaxMail) mails.erase(mails.begin());
  mails.push_back(std::move(mail));
  for (size_t i = 0; i < mails.size(); ++i) {
    const SentMail& m = mails[i];
    // All slots are written again, because dropping the oldest moves each mail down by one. Slots
    // count from 1.
    store_.set(numberedKey("userWriteMail", int64_t(i) + 1),
               masked(m.rname) + '|' + masked(m.title) + '|' + masked(m.content) + '|' +
                   std::to_string(m.date) + '|' + std::to_string(m.CrossType));
  }
  store_.flush();
  return mails;
}

void userSettings::uploadMapMarks(const std::function<bool(const std::vector<Tile>&)>& send) {
  const std::string stored = getPlayerString("mappointtable");
  std::vector<Tile> marks;
  for (std::string_view mark : me::splitStr(stored, ';')) {
    auto fields = me::splitStr(mark, ',');
    if (fields.size() < 2) continue;
    const Value x(fields[0]), y(fields[1]);
    // Inserting in front turns the stored order round. An entry without two numbers is left out.
    if (x.number() && y.number()) marks.insert(marks.begin(), {x.toInt(), y.toInt()});
  }
  // The marks stay stored when `send` returns false, so a later call can offer them again.
  if (!marks.empty() && send(marks)) setPlayerString("mappointtable", "");
}

void userSettings::saveNotices(const std::vector<InforNotice>& notices) {
  std::string stored;
  for (const InforNotice& notice : notices) {
    if (!stored.empty()) stored += ';';
    // Id and time come first, then any number of text parts: "7|1000|a|b;8|2000" holds two
    // notices, the second without text.
    stored += std::to_string(notice.id) + '|' + std::to_string(notice.time);
    for (const std::string& part : notice.text) stored += '|' + masked(part);
  }
  if (!stored.empty()) setPlayerString("noticeinfo", stored);
}

std::vector<InforNotice> userSettings::loadNotices() const {
  const std::string stored = getPlayerString("noticeinfo");
  std::vector<InforNotice> notices;
  for (std::string_view entry : me::splitStr(stored, ';')) {
    auto fields = me::splitStr(entry, '|');
    // Text parts may be missing, but an entry needs a time field and a numeric id.
    if (fields.size() < 2 || !Value(fields[0]).number()) continue;
    InforNotice& notice =
        notices.emplace_back(InforNotice{Value(fields[0]).toInt(), {}, Value(fields[1]).toInt()});
    for (size_t i = 2; i < fields.size(); ++i) notice.text.push_back(unmasked(fields[i]));
  }
  std::reverse(notices.begin(), notices.end());
  return notices;
}

bool userSettings::markUnlockedBuildings(const std::vector<BuildingOffer>& offers) {
  bool marked = false;
  for (const BuildingOffer& offer : offers) {
    // Only flag 0 counts as new; any other stored value keeps the building from being reported
    // again.
    if (!offer.open || getNewBuildingFlag(offer.id) != 0) continue;
    marked = true;
    setNewBuildingFlag(offer.id, 1);
    for (int page : offer.pages) {
      // Page 0 is marked along with a real page, so a building without pages leaves the shop's
      // button as it was.
      setNewBuildingPageFlag(page, 1);
      setNewBuildingPageFlag(0, 1);
    }
    // One wonder can be turned into any other.
    if (offer.wonder)
      for (const BuildingOffer& other : offers)
        if (other.wonder && other.level == 1) setNewBuildingFlag(other.id, 1);
  }
  return marked;
}
