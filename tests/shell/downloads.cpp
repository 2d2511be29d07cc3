// Updates and network resources, against a small patch server.
#include <fmt/format.h>
#include <zip.h>

#include <fstream>

#include "practice/Listener.h"
#include "shell/BackDownloadMgr.h"
#include "shell/shell.h"
#include "shell/updateLayer.h"
#include "tests/TempFolder.h"
#include "tests/workUntil.h"

namespace fs = std::filesystem;

namespace {

using Contents = std::map<std::string, std::string>;

// Packs the files into a temporary archive and returns its bytes. The source buffers are not
// copied and libzip reads them only in zip_close, so the contents must live until then, and the
// file can be read only afterwards. For an empty map libzip writes no file, and the result is an
// empty string.
std::string makeZip(const Contents& files) {
  TempFolder temp;
  const fs::path archive = temp.path / "a.zip";
  zip_t* zip = zip_open(archive.c_str(), ZIP_CREATE, nullptr);
  for (const auto& [name, content] : files)
    zip_file_add(zip, name.c_str(), zip_source_buffer(zip, content.data(), content.size(), 0), 0);
  EXPECT_EQ(zip_close(zip), 0);
  std::ifstream in(archive, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

// The members depend on their order: the server's answers use `pages` and `asked`, the address
// needs the server's port, and the stage needs the address.
struct Downloads : testing::Test {
  Contents pages;  // by path
  std::vector<std::string> asked;
  Listener server{[this](const Listener::Request& request) -> Listener::Reply {
    // Noted before the look-up, so that requests answered with 404 are counted as well.
    asked.push_back(request.path);
    const auto page = pages.find(request.path);
    return page == pages.end() ? Listener::Reply{404} : Listener::Reply{.body = page->second};
  }};
  std::string address = fmt::format("http://127.0.0.1:{}", server.port());
  Stage stage{{.accountServerUrl = address, .hotUpdateEnabled = true}};

  template <class F>
  bool until(F done) {
    return workUntil(stage, server, std::move(done));
  }
  bool comes(std::string_view widget) {
    return until([&] { return stage.shows(widget); });
  }
  bool wasAsked(const std::string& path) { return std::ranges::find(asked, path) != asked.end(); }

  // ---- updates
  void offer(const std::string& version, const Contents& patch, const std::string& more = "") {
    // The url has a leading space and no scheme, and the client has to cope with both. `more` goes
    // in right behind the closing quote of the cdn, so it must begin with a comma.
    pages["/checkUpdate"] =
        fmt::format(R"({{"rs":1,"cn":{{"url":" 127.0.0.1:{}/version","cdn":"{}/patch"{}}}}})", server.port(),
                    address, more);
    pages["/version"] = version + "\n";
    // For version 1.2 the client is to fetch /patch/1.2/1.015/updatesize.txt and update.zip from
    // the same folder.
    const std::string folder = "/patch/" + version + "/1.015";
    pages[folder + "/updatesize.txt"] = "12";
    pages[folder + "/update.zip"] = makeZip(patch);
  }
  // Looks for the unpacked files, the finished archive and the half-loaded one, since a failure
  // may strike at each of these stages.
  bool isNothingInstalled() {
    return !fs::exists(updateStoragePath()) && !fs::exists(stage.folder() / "update.zip") &&
           !fs::exists(stage.folder() / "update.zip.part");
  }
};

// The first run installs the patch and asks for a restart; the second one finds it in place. In
// between, the new version is known already, but the old texts still hold.
TEST_F(Downloads, aPatchIsActiveAfterTheRestart) {
  offer("1.2", {{"res/text/en/new.txt", "newVersion = Patched"}, {"src/main.lua", "os.exit()"}});
  openUpdate();
  EXPECT_TRUE(until([&] { return stage.client.left(); }));
  EXPECT_TRUE(stage.client.again());
  EXPECT_EQ(stage.text("Text_Ver"), "desktop.3.1.015");
  EXPECT_EQ(stage.client.phone.getVersionText(), "desktop.3.1.2");
  EXPECT_EQ(stage.engine.texts.get("newVersion"_text), "New version");
  EXPECT_FALSE(fs::exists(stage.folder() / "update.zip"));

  asked.clear();
  openUpdate();
  EXPECT_TRUE(comes("loginView"));
  EXPECT_EQ(stage.engine.texts.get("newVersion"_text), "Patched");
  // The installed version now equals the offered one, so neither the size nor the archive is asked
  // for again.
  EXPECT_EQ(asked, (std::vector<std::string>{"/checkUpdate", "/version"}));
}

TEST_F(Downloads, anUpdateWithoutFilesIsInstalledOnce) {
  offer("1.2", {});
  // An archive without entries is just the end record of the zip format: a signature of 4 bytes
  // and 18 zeros, 22 bytes in all. It replaces the page from offer(), because makeZip() can't make
  // one.
  pages["/patch/1.2/1.015/update.zip"] = std::string("PK\5\6", 4) + std::string(18, '\0');
  openUpdate();
  EXPECT_TRUE(until([&] { return stage.client.left(); }));
  asked.clear();
  openUpdate();
  EXPECT_TRUE(comes("loginView"));
  // Though nothing was unpacked, the version must have been remembered, or each start would fetch
  // the archive and restart again.
  EXPECT_EQ(asked, (std::vector<std::string>{"/checkUpdate", "/version"}));
}

TEST_F(Downloads, withoutAPatchOfItsOwnAVersionTakesThePublicOne) {
  offer("1.2", {});
  for (const char* file : {"updatesize.txt", "update.zip"}) {
    const std::string name = std::string("/1.2/1.015/") + file;
    // Without these pages the server answers 404, which sends the client on to /patch/public/.
    pages.extract("/patch" + name);
  }
  pages["/patch/public/updatesize.txt"] = "12";
  pages["/patch/public/update.zip"] = makeZip({{"a", "b"}});
  openUpdate();
  EXPECT_TRUE(until([&] { return stage.client.left(); }));
  EXPECT_TRUE(fs::exists(updateStoragePath() / "a"));
}

TEST_F(Downloads, onlyAHigherVersionIsFetched) {
  fs::create_directories(updateStoragePath());
  stage.client.store.set("localversion", "1.9");
  // None of these is higher than the stored 1.9. For 1.10 this means that versions are compared as
  // decimal numbers, not part by part: 1.10 is less than 1.9.
  for (const char* version : {"1.9", "1.10", "1"}) {
    offer(version, {});
    openUpdate();
    EXPECT_TRUE(comes("loginView")) << version;
    EXPECT_FALSE(stage.client.left());
  }
}

TEST_F(Downloads, theAppItselfMayBeOutOfDate) {
  // With state 1 the player may go on with the old app: Button_OK leaves the window open, and
  // Button_Enter leads to the login.
  offer("1", {}, R"(,"state":1,"text":"Ships!","downurl":"store.example/app")");
  openUpdate();
  ASSERT_TRUE(comes("fbg"));
  EXPECT_EQ(stage.text("Text_Info"), "Ships!");
  stage.tap("Button_OK");
  EXPECT_TRUE(stage.shows("fbg"));
  stage.tap("Button_Enter");
  EXPECT_TRUE(comes("loginView"));

  // State 2, here as a string and not a number, leaves no way into the game. As the answer brings
  // no text, the window shows its own.
  offer("1", {}, R"(,"state":"2")");
  openUpdate();
  ASSERT_TRUE(comes("fbg"));
  EXPECT_EQ(stage.text("Text_Info"), "A new version of the game is out.");
  EXPECT_FALSE(stage.shows("Button_Enter"));
}

// Each case starts from a good offer and spoils a single page of it. The player must get a
// message, nothing may stay on the disk, and a second try must work on the same stage.
TEST_F(Downloads, everyFailureCanBeTriedAgainAndLeavesNothing) {
  const std::string folder = "/patch/1.2/1.015";
  const std::string whole = makeZip({{"a", std::string(1000, 'x')}});
  struct Case {
    std::string page, content;
  };
  for (const auto& [page, content] :
       std::vector<Case>{{"/checkUpdate", R"({"rs":0})"},
                         {"/checkUpdate", R"({"rs":1,"cn":[]})"},
                         {"/version", "<html>"},
                         {"/version", "../../1.2"},
                         {folder + "/updatesize.txt", ""},
                         {folder + "/updatesize.txt", "-1"},
                         {folder + "/update.zip", whole.substr(0, whole.size() / 2)},
                         {folder + "/update.zip", makeZip({{"a", ""}, {"../b", ""}})},
                         {folder + "/update.zip", makeZip({{"/tmp/b", ""}})}}) {
    SCOPED_TRACE(page + " " + content.substr(0, 20));
    offer("1.2", {{"a", "b"}});
    pages[page] = content;
    openUpdate();
    ASSERT_TRUE(comes("MessageBox/btn_ok"));
    EXPECT_TRUE(isNothingInstalled());
    EXPECT_FALSE(stage.client.left());
    stage.wait(0.5);
    // Version 1 needs no download, and offer() also mends /checkUpdate and /version, so the second
    // try goes straight to the login.
    offer("1", {});
    stage.tap("MessageBox/btn_ok");
    EXPECT_TRUE(comes("loginView"));
    stage.wait(0.5);
  }
}

TEST_F(Downloads, aServerThatComesBackIsFoundByItself) {
  offer("1", {});
  // Keeps the good page for later and puts an unreadable one in its place. Such an answer is asked
  // for again without a tap, unlike the readable refusal {"rs":0}, which brings a message box.
  const std::string good = std::exchange(pages["/checkUpdate"], "no JSON");
  openUpdate();
  EXPECT_TRUE(until([&] { return asked.size() > 8; }));
  EXPECT_EQ(stage.text("Text_Update"), "No connection to the server. Trying again...");
  pages["/checkUpdate"] = good;
  EXPECT_TRUE(comes("loginView"));
}

// ---------------------------------------------------------------- network resources

struct NetResources : Downloads {
  TempFolder package;
  std::string host = "/slg_qz_patch/update/net_res/1/";
  fs::path saved = stage.folder() / "emp_net_res";

  void ship(const std::string& index) {
    // The stream is a temporary and closes at the end of the statement, so the list is complete on
    // the disk before its folder is searched.
    std::ofstream(package.path / "net_res_data.data") << index;
    stage.engine.files.addSearchPath(package.path, true);
  }
  // Reads the saved list afresh on each call, so that until() can watch it shrink as the files
  // arrive.
  Value index() {
    std::ifstream in(saved / "net_res_data.data");
    return parseJson(std::string(std::istreambuf_iterator<char>(in), {}));
  }
  // Five requests and no more: a sixth would make this false. Clearing `asked` starts the count
  // anew.
  bool isGivenUp() { return std::ranges::count(asked, host + "missing") == 5; }
};

TEST_F(NetResources, arriveInTheBackground) {
  // Besides two good files the list has one that the server lacks, a path that leads out of the
  // folder, and two entries of the wrong type. The latter three must neither stop the others nor
  // be asked for.
  ship(R"({"search_paths": ["res/", "i18n/en", "i18n/cn"],
           "require_files": [{"path": "pack.zip", "files": ["ship.svg"]}, "nonsense"],
           "files": [{"path": "res/1"}, {"path": "res/two words"}, {"path": "missing"}, {"path": "../3"}, 7]})");
  pages[host + "pack.zip"] = makeZip({{"res/ship.svg", "<svg width='70' height='30'></svg>"}});
  pages[host + "res/1"] = pages[host + "res/two words"] = "content";
  // The size tells the two pictures apart; without this check the later one would prove nothing.
  EXPECT_NE(stage.engine.pictures.get("ship.svg")->size, (Size{70, 30}));

  startNetResources();
  EXPECT_TRUE(until(
      [&] { return index()["files"].size() == 2 && index()["require_files"].size() == 0 && isGivenUp(); }));
  EXPECT_EQ(stage.engine.pictures.get("ship.svg")->size, (Size{70, 30}));
  EXPECT_TRUE(stage.engine.files.find("1") && stage.engine.files.find("two words"));
  EXPECT_FALSE(fs::exists(saved / "pack.zip"));
  const auto& paths = stage.engine.files.searchPaths();
  EXPECT_NE(std::ranges::find(paths, saved / "i18n/en"), paths.end());
  EXPECT_EQ(std::ranges::find(paths, saved / "i18n/cn"), paths.end());

  // The next start asks for nothing but what is still missing.
  asked.clear();
  // Stands for a new start on the same stage: the manager goes, the search paths shrink to the
  // package, and the pictures are looked up again.
  stage.engine.overlay().find("BackDownloadMgr")->remove();
  stage.engine.files.setSearchPaths({package.path});
  stage.engine.pictures.refresh();
  EXPECT_NE(stage.engine.pictures.get("ship.svg")->size, (Size{70, 30}));  // shown before they are looked for
  startNetResources();
  // Nothing has been waited for, so the picture comes from the folder saved by the first run.
  EXPECT_EQ(stage.engine.pictures.get("ship.svg")->size, (Size{70, 30}));
  EXPECT_TRUE(until([&] { return isGivenUp(); }));
  EXPECT_EQ(asked.size(), 5);
  EXPECT_FALSE(stage.shows("MessageBox"));

  // An update may bring another list.
  ship(R"({"files": [{"path": "later"}]})");
  pages[host + "later"] = "content";
  stage.engine.overlay().find("BackDownloadMgr")->remove();
  startNetResources();
  // The saved list still held two entries, so it can become empty only if the newly shipped one
  // replaces it.
  EXPECT_TRUE(until([&] { return index()["files"].size() == 0; }));
  EXPECT_TRUE(fs::exists(saved / "later"));
}

TEST_F(NetResources, aRequiredOneThatNeverComesEndsTheGame) {
  ship(R"({"require_files": [{"path": "a"}, {"path": "b.zip"}]})");
  pages[host + "a"] = "content";
  pages[host + "b.zip"] = "no archive";
  Node& node = stage.engine.overlay().make<Node>();
  // Attached by hand instead of through startNetResources(), because the test calls the manager's
  // own methods. attach() returns a more general type, hence the cast.
  auto& resources = static_cast<BackDownloadMgr&>(node.attach(std::make_unique<BackDownloadMgr>(node)));
  resources.checkAndDownload();
  resources.waitRequired();
  EXPECT_EQ(stage.text("tip"), "Some of the game is still on its way: 2 left.");
  ASSERT_TRUE(comes("MessageBox"));
  // "a" has arrived. The other one was answered, too, but can't be unpacked, so it still counts as
  // lacking and its file is removed.
  EXPECT_EQ(resources.requiredCount(), 1);
  EXPECT_FALSE(fs::exists(saved / "b.zip"));
  stage.wait(0.5);
  stage.tap("MessageBox/btn_ok");
  EXPECT_TRUE(stage.client.left());
  // The game ends here; it doesn't start again as it does after an update.
  EXPECT_FALSE(stage.client.again());
}

TEST_F(NetResources, manyAskForOneDownload) {
  pages["/a"] = "content";
  NetResMgr files(address);
  int came = 0;
  // All three ask before the server has had a chance to answer, so they have to share one request.
  for (int i = 0; i < 3; i++) files.loadByPath("a", ownerless([&](auto&) { came++; }), {});
  EXPECT_TRUE(until([&] { return came == 3; }));
  files.loadByPath("a", ownerless([&](const fs::path& file) { came += int(fs::file_size(file)); }), {});
  // 3 calls and the 7 bytes of "content" make 10. The fourth caller is served at once from the
  // file, without until() and without a second request.
  EXPECT_EQ(came, 10);
  EXPECT_EQ(asked.size(), 1);
}

}  // namespace
