/*
 * Checks how a player's settings are written to the store and read back, with the account and
 * password kept apart in the secrets. The fixture picks server "12" and account "345", and many
 * keys end in both, as in "musicoff12345". Some tests write such keys into the store directly, to
 * show that data in those places and formats is still understood. Others go through the setters
 * and read back the result, including the order and number of entries in lists.
 */
#include "common/userSettings.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "common/notices/InforNotices.h"
#include "tests/TempFolder.h"

using namespace std::chrono_literals;

namespace {
struct UserSettingsTest : testing::Test {
  // The empty arguments leave address and name as they are; just the server id and the account are
  // needed for the keys.
  UserSettingsTest() { settings.saveLastServer({}, {}, "12"), settings.setUserAccount("345"); }

  TempFolder temp;
  Files files{temp.path};
  Settings store{files, "settings.json"};
  Secrets secrets{files, 0ms};
  userSettings settings{store, secrets};
};

std::vector<std::string> titles(const std::vector<SentMail>& mails) {
  std::vector<std::string> titles;
  for (auto& mail : mails) titles.push_back(mail.title);
  return titles;
}
}  // namespace

TEST_F(UserSettingsTest, defaultsOfAPlayerWhoNeverChoseAnything) {
  EXPECT_TRUE(settings.isMusicOn());
  EXPECT_TRUE(settings.isEffectOn());
  EXPECT_EQ(settings.getSmMode(), "nor");
  EXPECT_EQ(settings.getMailType(), 0);
  EXPECT_FALSE(settings.getAllotGuideDone());
  EXPECT_FALSE(settings.isDevMode());
}

TEST_F(UserSettingsTest, valuesLieWhereEarlierVersionsLeftThem) {
  settings.storeMusicOn(false);
  settings.setNewTaskFlag(7, 1);
  settings.setAllotGuideDone();
  settings.setLastServerList("ann", "[1]");
  // The list read without an account lies under the suffix 0.
  store.set("LastServerList_0", "[2]");
  // The key says "off" but holds whether music is on. The fallback is true, so false proves that
  // the value was stored.
  EXPECT_FALSE(store.flag("musicoff12345", true));
  // The task number follows server and account: 12, 345, 7.
  EXPECT_EQ(store.whole("KEYS.userNewTask123457"), 1);
  EXPECT_EQ(store.text("allotGuide12345"), "1");
  EXPECT_EQ(settings.getLastServerList("ann"), "[1]");
  EXPECT_EQ(settings.getLastServerList(), "[2]");

  // Another account means other keys, so the defaults show again.
  settings.setUserAccount("678");
  EXPECT_TRUE(settings.isMusicOn());
  EXPECT_FALSE(settings.getAllotGuideDone());
}

TEST_F(UserSettingsTest, theLastServerKeepsWhatIsNotGiven) {
  settings.saveLastServer("10.0.0.1", "First", {});
  settings.saveLastServer({}, {}, "13");
  EXPECT_EQ(settings.getLastIp() + " " + settings.getUserIpName() + " " + settings.getUserSid(),
            "10.0.0.1 First 13");
}

TEST_F(UserSettingsTest, anAccountInPlainSightMovesToTheSecrets) {
  store.set("getUserAccountNEW", "ali baba");
  store.set("userPassword", "open sesame");
  // Building a second userSettings on the same store makes the move: the plain keys are read,
  // handed to the secrets and removed.
  userSettings later(store, secrets);
  EXPECT_EQ(later.getLastAccount(), "ali baba");
  EXPECT_EQ(later.getUserPassword(), "open sesame");
  EXPECT_FALSE(store.has("getUserAccountNEW") || store.has("userPassword"));
  later.setLastAccount("kasim");
  later.setUserPassword("better");
  std::ostringstream file;
  // Reads the file on disk, not the store in memory, since no trace of the old or the new values
  // may be left there.
  file << std::ifstream(files.writable() / "settings.json").rdbuf();
  for (auto secret : {"ali baba", "sesame", "kasim", "better"})
    EXPECT_EQ(file.str().find(secret), std::string::npos) << secret;
  std::string heard;
  later.whenAccountKnown(ownerless([&] { heard = later.getLastAccount() + " " + later.getUserPassword(); }));
  // The account is known already, so the listener has been called by the time this line runs.
  EXPECT_EQ(heard, "kasim better");
}

TEST_F(UserSettingsTest, theTwentyNewestSentMailsAreKept) {
  for (int i = 1; i <= 22; ++i)
    settings.addSentMail({"Bob", std::to_string(i), "Hi; a|b", 1700000000000 + i, 1});
  auto mails = settings.loadSentMails();
  ASSERT_EQ(mails.size(), 20u);
  // Of 22 mails the first two drop out, which leaves 3 to 22 with the oldest in front.
  EXPECT_EQ(mails.front().title + " " + mails.back().title, "3 22");
  EXPECT_EQ(mails.back().content, "Hi; a|b");
  EXPECT_EQ(mails.back().date, 1700000000022);
  EXPECT_EQ(mails.back().CrossType, 1);
}

TEST_F(UserSettingsTest, mailsOfEarlierVersionsAreReadAsTheyStand) {
  // Fields are name, title, content, date and type, parted by bars. The content may hold bars
  // itself, so it is whatever lies between the first two fields and the last two: here "a|b||c".
  store.set("userWriteMail123451", "Bob|Hello|a|b||c|1700000000000|2");
  // Too few fields: the entry is skipped and the next one is still read.
  store.set("userWriteMail123452", "broken");
  store.set("userWriteMail123453", "Eve|Bye||5|1");
  auto mails = settings.loadSentMails();
  ASSERT_EQ(titles(mails), (std::vector<std::string>{"Hello", "Bye"}));
  EXPECT_EQ(mails[0].content, "a|b||c");
  EXPECT_EQ(mails[0].CrossType, 2);
  EXPECT_EQ(mails[1].content, "");
}

TEST_F(UserSettingsTest, mapMarksAreForgottenOnceTheyAreSent) {
  settings.setPlayerString("mappointtable", "10,20;30,40,name;x,5");
  std::vector<Tile> got;
  // Keeps the marks in got and answers false for "not sent", so they must be offered again.
  settings.uploadMapMarks([&](const std::vector<Tile>& marks) { return got = marks, false; });
  // The last mark comes first, a name after the coordinates is ignored, and "x,5" is dropped
  // because x is no number.
  EXPECT_EQ(got, (std::vector<Tile>{{30, 40}, {10, 20}}));
  got.clear();
  settings.uploadMapMarks([&](const std::vector<Tile>& marks) { return got = marks, true; });
  EXPECT_EQ(got.size(), 2u);
  // With no marks left the callback must not be called at all.
  settings.uploadMapMarks([&](const std::vector<Tile>&) { return ADD_FAILURE(), true; });
}

TEST_F(UserSettingsTest, noticesComeBackTheOldestFirst) {
  settings.saveNotices({{2, {"10:20", "a|b;c"}, 2000}, {1, {}, 1000}});
  // Saving an empty list leaves the stored notices in place.
  settings.saveNotices({});
  auto notices = settings.loadNotices();
  ASSERT_EQ(notices.size(), 2u);
  EXPECT_EQ(notices[0].id, 1);
  EXPECT_TRUE(notices[0].text.empty());
  EXPECT_EQ(notices[1].time, 2000);
  EXPECT_EQ(notices[1].text, (std::vector<std::string>{"10:20", "a|b;c"}));
}

TEST_F(UserSettingsTest, anUnlockedBuildingIsNewOnce) {
  std::vector<BuildingOffer> offers = {{.id = 1, .open = true, .pages = {2}},
                                       {.id = 2, .open = false, .pages = {3}},
                                       {.id = 3, .wonder = true}};
  EXPECT_TRUE(settings.markUnlockedBuildings(offers));
  EXPECT_EQ(settings.getNewBuildingFlag(1), 1);
  EXPECT_EQ(settings.getNewBuildingPageFlag(2), 1);
  // Building 1 lies on page 2, and its news marks page 0 as well. Building 2 is closed, so its
  // page 3 stays unmarked.
  EXPECT_EQ(settings.getNewBuildingPageFlag(0), 1);
  EXPECT_EQ(settings.getNewBuildingPageFlag(3), 0);
  EXPECT_EQ(settings.getNewBuildingFlag(3), 0);
  settings.setNewBuildingFlag(1, 2);  // seen
  // The offers are the same and building 1 has the flag 2, so it does not become new again.
  EXPECT_FALSE(settings.markUnlockedBuildings(offers));

  offers.push_back({.id = 4, .open = true, .wonder = true});
  EXPECT_TRUE(settings.markUnlockedBuildings(offers));
  // The wonder that opened is 4, yet the flag that rises is that of 3, the first wonder on offer.
  EXPECT_EQ(settings.getNewBuildingFlag(3), 1);
}
