// Everything that the client remembers between runs about the machine's players: the last account and server,
// switches, marks on what is new, mails sent, notices not yet read.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/files/Secrets.h"
#include "engine/files/Settings.h"
#include "engine/map/Tile.h"

struct InforNotice;

struct SentMail {
  std::string rname, title, content;
  int64_t date = 0;  // ms
  int64_t CrossType = 0;
};
/// A building of the player's culture that may be new to them.
struct BuildingOffer {
  int64_t id = 0;
  int64_t level = 1;
  bool open = false;  // what it takes stands
  bool wonder = false;
  std::vector<int> pages;  // of the build shop
};

/// A player's own values lie under their key, the server's id and the player's, one after the other.
class userSettings {
 public:
  static constexpr int sendMaxMail = 20;

  userSettings(Settings& store, Secrets& secrets);
  userSettings(const userSettings&) = delete;

  // ---- of the machine
  std::string getUserAccount() const {
    return store_.text("userAccount");
  }  // after the sign-in the player's id
  void setUserAccount(std::string_view id) { save("userAccount", std::string(id)); }
  /// The account that signed in last is a secret, known soon after the start; until then it reads as empty.
  std::string getLastAccount() const { return secrets_.value(accountKey); }
  void setLastAccount(std::string_view name) { secrets_.write(accountKey, std::string(name)); }
  std::string getUserPassword() const { return secrets_.value(passwordKey); }
  void setUserPassword(std::string_view password) { secrets_.write(passwordKey, std::string(password)); }
  /// Calls back as soon as both are known, which may be at once.
  void whenAccountKnown(Owned<void()> then);

  std::string getUserSid() const { return store_.text("usersid"); }
  std::string getUserIpName() const { return store_.text("useripname"); }
  std::string getLastIp() const { return store_.text("lastloginip"); }
  /// Leaves alone what is not given.
  void saveLastServer(std::optional<std::string> ip, std::optional<std::string> name,
                      std::optional<std::string> sid);
  /// Recent servers as JSON.
  std::string getLastServerList(std::string_view account = "0") const {
    return store_.text(listKey(account));
  }
  void setLastServerList(std::string_view account, std::string json) {
    save(listKey(account), std::move(json));
  }

  std::string getSmMode() const { return store_.text("sm", "nor"); }  // "sm" or "nor"
  void setSmMode(std::string mode) { save("sm", std::move(mode)); }
  std::string getNoticeId() const { return store_.text("noticeId"); }
  void setNoticeId(std::string id) { save("noticeId", std::move(id)); }
  std::string getButtonStatus() const { return store_.text("buttonStatus"); }
  void setButtonStatus(std::string status) { save("buttonStatus", std::move(status)); }
  std::string getDate() const { return store_.text("date"); }
  void setDate(std::string date) { save("date", std::move(date)); }
  std::string getAchievementRedPoint() const { return store_.text("achievementRedPoint"); }
  void setAchievementRedPoint(std::string points) { save("achievementRedPoint", std::move(points)); }
  std::string getGoogleUserId() const { return store_.text("GoogleUserId"); }
  void setGoogleUserId(std::string id) { save("GoogleUserId", std::move(id)); }
  bool isDevMode() const { return store_.flag("userDevMode"); }
  void setDevMode(bool on) { save("userDevMode", on); }

  // ---- of the player; those marked "later" reach the disk with the next value that is saved
  bool isMusicOn() const { return getPlayerBool("musicoff", true); }
  void storeMusicOn(bool on) { store_.set(playerKey("musicoff"), on); }  // later
  bool isEffectOn() const { return getPlayerBool("effectoff", true); }
  void storeEffectOn(bool on) { store_.set(playerKey("effectoff"), on); }  // later
  int64_t getMailType() const { return getPlayerInt("userMailType"); }
  void setMailType(int64_t tab) { setPlayerInt("userMailType", tab); }
  std::string getUserPet() const { return getPlayerString("userpet"); }  // "defId|1", 1: checked
  void setUserPet(std::string pet) { setPlayerString("userpet", std::move(pet)); }
  std::string getPayOrderList() const { return getPlayerString("payOrderList"); }
  void setPayOrderList(std::string orders) { setPlayerString("payOrderList", std::move(orders)); }
  bool getAllotGuideDone() const { return getPlayerString("allotGuide") == "1"; }
  void setAllotGuideDone() { setPlayerString("allotGuide", "1"); }
  int64_t getWarshipHint() const { return getPlayerInt("warshiphint"); }
  void setWarshipHint(int64_t hint) { store_.set(playerKey("warshiphint"), hint); }  // later

  // Marks by task, building or page of the build shop (0: the shop's button); later
  int64_t getNewTaskFlag(int64_t task) const { return store_.whole(numberedKey("KEYS.userNewTask", task)); }
  void setNewTaskFlag(int64_t task, int64_t flag) { store_.set(numberedKey("KEYS.userNewTask", task), flag); }
  int64_t getNewBuildingFlag(int64_t id) const { return store_.whole(numberedKey("userNewBuilding", id)); }
  void setNewBuildingFlag(int64_t id, int64_t flag) { store_.set(numberedKey("userNewBuilding", id), flag); }
  int64_t getNewBuildingPageFlag(int64_t page) const {
    return store_.whole(numberedKey("userNewBuildingPage", page));
  }
  void setNewBuildingPageFlag(int64_t page, int64_t flag) {
    store_.set(numberedKey("userNewBuildingPage", page), flag);
  }

  // ---- for keys of the callers' own
  bool getBool(std::string_view key) const { return store_.flag(key); }
  void setBool(std::string_view key, bool value) { store_.set(key, value); }  // later
  std::string playerKey(std::string_view key) const {
    return std::string(key) + getUserSid() + getUserAccount();
  }
  int64_t getPlayerInt(std::string_view key, int64_t otherwise = 0) const {
    return store_.whole(playerKey(key), otherwise);
  }
  void setPlayerInt(std::string_view key, int64_t value) { save(playerKey(key), value); }
  std::string getPlayerString(std::string_view key, std::string_view otherwise = "") const {
    return store_.text(playerKey(key), otherwise);
  }
  void setPlayerString(std::string_view key, std::string value) { save(playerKey(key), std::move(value)); }
  bool getPlayerBool(std::string_view key, bool otherwise = false) const {
    return store_.flag(playerKey(key), otherwise);
  }
  void setPlayerBool(std::string_view key, bool value) { save(playerKey(key), value); }

  // ---- what the player wrote, read and found
  /// The newest mails sent, oldest first.
  std::vector<SentMail> loadSentMails() const;
  /// Adds one and returns all; beyond `sendMaxMail` the oldest goes.
  std::vector<SentMail> addSentMail(SentMail mail);

  /// Hands over the marks not yet sent, the latest first; they are forgotten once `send` says that it has
  /// sent them.
  void uploadMapMarks(const std::function<bool(const std::vector<Tile>&)>& send);

  /// An empty list leaves the saved ones as they are.
  void saveNotices(const std::vector<InforNotice>& notices);
  /// From the last one saved to the first: the list holds the newest first, and each is added in front.
  std::vector<InforNotice> loadNotices() const;

  /// Marks buildings that have become available, and the shop's pages that offer them. False when nothing is
  /// new.
  bool markUnlockedBuildings(const std::vector<BuildingOffer>& offers);

 private:
  static constexpr std::string_view accountKey = "getUserAccountNEW", passwordKey = "userPassword";
  static std::string listKey(std::string_view account) { return "LastServerList_" + std::string(account); }
  std::string numberedKey(std::string_view key, int64_t number) const {
    return playerKey(key) + std::to_string(number);
  }
  void save(std::string_view key, Settings::Entry value);

  Settings& store_;
  Secrets& secrets_;
};

/// Those of the running client.
userSettings& getUserSettings();
