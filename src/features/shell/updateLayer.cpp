/*
 * Leads from the start of the app to the login, fetching newer content on the way. Each step
 * begins the next from its reply: checkWhiteList, checkUpdate, compare, askForSize, download,
 * install. They share verUrl_, cdn_ and newVersion_, which an earlier step must have filled, and
 * keep the running request in request_. When nothing newer is found, compare calls enterGame.
 * Failures pass through tryAgain or askToTryAgain, which go back to checkWhiteList, so the
 * addresses are asked for anew as well.
 */
#include "shell/updateLayer.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/blocks/fillScroll.h"
#include "common/network.h"
#include "common/notices/feedback.h"
#include "engine/core/report.h"
#include "engine/net/url.h"
#include "engine/ui/ScrollView.h"
#include "login/login.h"
#include "model/formatText.h"
#include "model/state/scene.h"
#include "protocol/codes.h"
#include "shell/shell.h"

namespace fs = std::filesystem;

void openUpdate() { engine().runScene(makeView<updateLayer>().release()); }

// That this folder exists is the sign that an update was installed: installedVersion and enterGame
// both go by it.
fs::path updateStoragePath() { return engine().files.writable() / "update"; }

/// That of the package, unless something newer was installed.
static std::string installedVersion() {
  constexpr std::string_view ofThePackage = "1.015";
  std::error_code none;
  // The stored number counts only together with the folder. If the folder is gone while the store
  // still says 1.020, the answer is 1.015 and the update is fetched again.
  return fs::exists(updateStoragePath(), none) ? client().store.text("localversion", ofThePackage)
                                               : std::string(ofThePackage);
}

void updateLayer::init() {
  enterScene(SCENE_UPDATE);
  // Shown when a newer app is out but not required. By then checkWhiteList has filled verUrl_ and
  // cdn_, so the check of the content can follow directly.
  onClick("Button_Enter", [this] {
    widget("fbg").setVisible(false);
    checkUpdate();
  });
}

// ---------------------------------------------------------------- failures

void updateLayer::tryAgain(TextId because) {
  say(because);
  after(2, [this] {
    // Tested before counting: failures one to five start again by themselves, the sixth asks the
    // player. A success in between doesn't reset the count.
    if (neterrorTimes_ >= 5) return askToTryAgain("serverNotReached"_text);
    neterrorTimes_++;
    showTip("connectionIsWeak"_text);
    checkWhiteList();
  });
}

void updateLayer::askToTryAgain(TextId id) {
  me::showSystemConfirm(id, own([this] {
                          // With the player's consent five more tries may run by themselves.
                          neterrorTimes_ = 0;
                          checkWhiteList();
                        }));
}

// ---------------------------------------------------------------- the app

void updateLayer::checkWhiteList() {
  const Phone& phone = client().phone;
  const std::string region = phone.getMetaData("regiontype");
  const std::string url = fmt::format("{}/checkUpdate?source={}&channel={}&version={}&kxtype={}",
                                      client().options.accountServerUrl, urlEncode(phone.getSource()),
                                      urlEncode(phone.getChannel()), phone.getVersionCode(),
                                      region.empty() ? "0" : urlEncode(region));
  request_ = me::httpGetJson(url, own([this](const Value& reply) {
                               const Value& cn = reply["cn"];
                               verUrl_ = me::prepareServerUrl(cn["url"].text());
                               cdn_ = me::prepareServerUrl(cn["cdn"].text());
                               // Without both addresses the later steps would build their requests
                               // on nothing, so such a reply counts as a failure.
                               if (reply["rs"].toInt() != 1 || verUrl_.empty() || cdn_.empty())
                                 return askToTryAgain("serverNotReached"_text);
                               // Added after the test above, since with this ending verUrl_ could
                               // no longer be empty.
                               verUrl_ += "?source=" + urlEncode(client().phone.getSource());
                               client().netResHostOverride = me::prepareServerUrl(cn["baseUrl"].text());
                               // State 0 goes straight on to the content, anything else shows the
                               // window for a newer app; 2 makes that one compulsory.
                               cn["state"].toInt() ? showAppUpdate(cn) : checkUpdate();
                             }),
                             own([this] {
                               say("noConnection"_text);
                               // A request that gets no reply is repeated after a second and isn't
                               // counted in neterrorTimes_.
                               after(1, [this] { checkWhiteList(); });
                             }));
}

// The chain of requests rests here until a button is pressed. When forced, "Button_Enter" is
// hidden, and with it the way on to checkUpdate.
void updateLayer::showAppUpdate(const Value& cn) {
  const bool forced = cn["state"].toInt() == 2;
  setText("Text_Update", "");
  fillScrollText(widget<ScrollView>("Text_Info"), cn["text"].toText("newVersionIsOut"_text), 24,
                 Color::hex("f2ead8"));
  widget("Button_Enter").setVisible(!forced);
  Node& ok = onClick("Button_OK",
                     [url = me::prepareServerUrl(cn["downurl"].text())] { client().phone.openStore(url); });
  // The only button left goes to the middle: x is 300 in a frame 600 wide.
  if (forced) ok.setX(widget("fbg").size().width / 2);
  widget("fbg").setVisible(true);
}

// ---------------------------------------------------------------- its content

void updateLayer::checkUpdate() {
  say("lookingForUpdates"_text);
  request_ = engine().http.get(
      verUrl_, own([this](const HttpReply& reply) {
        // Cuts the line end off: "1.020\r\n" becomes "1.020". For a body of nothing but blanks the
        // search gives npos, and npos + 1 is 0, so the version is empty.
        const std::string version = reply.body.substr(0, reply.body.find_last_not_of(" \r\n") + 1);
        // It becomes a part of addresses.
        const bool isVersion =
            Value(version).number() && version.find_first_not_of("0123456789.") == version.npos;
        // A page of HTML sent in place of the number ends here too, like a failed request.
        if (!reply || !isVersion) return tryAgain();
        compare(version);
      }));
}

void updateLayer::compare(const std::string& version) {
  const std::string old = installedVersion();
  // Writes back the version that really counts, which replaces a stored number whose folder is
  // gone.
  client().store.set("localversion", old);
  client().store.flush();
  setText("Text_Ver", client().phone.getVersionText());
  // Compared as decimal numbers: 1.02 is newer than 1.015 and the same as 1.020.
  if (Value(version).toNumber() <= Value(old).toNumber()) return enterGame();
  // Kept for install, which stores it once the content is in place.
  newVersion_ = version;
  // First the archive that leads from the old version to the new one, such as "<cdn>/1.020/1.015",
  // then the one under "public". If neither has a size file, everything begins again.
  askForSize(fmt::format("{}/{}/{}", cdn_, version, old),
             [this] { askForSize(cdn_ + "/public", [this] { tryAgain(); }); });
}

// `otherwise` is for a size file that can't be fetched. One that is there but holds no number
// above 0 leads to tryAgain instead. The size serves for this test alone.
void updateLayer::askForSize(const std::string& folder, Callback<void()> otherwise) {
  request_ =
      engine().http.get(folder + "/updatesize.txt", own([this, folder, otherwise](const HttpReply& reply) {
                          if (!reply) return otherwise();
                          Value(reply.body).toNumber() > 0 ? download(folder + "/update.zip") : tryAgain();
                        }));
}

void updateLayer::download(const std::string& url) {
  widget("image_update").setVisible(true);
  say("preparingDownload"_text);
  const fs::path archive = engine().files.writable() / "update.zip";
  request_ = engine().http.download(url, archive, own([this, archive](const HttpReply& reply) {
                                      if (reply) return install(archive);
                                      logLine("The update can't be downloaded: " + reply.error);
                                      // A full disk won't mend itself in two seconds, so the
                                      // player is asked at once; other failures are tried again
                                      // without him.
                                      reply.cannotWrite ? askToTryAgain("noRoomForUpdate"_text) : tryAgain();
                                    }),
                                    own([this](int64_t received, int64_t total) {
                                      bar_.setFraction(double(received), double(total));
                                      setText("Text_Update",
                                              formatPercent("downloadingUpdate"_text, int(bar_.percent())));
                                    }));
}

void updateLayer::install(const fs::path& archive) {
  say("installingUpdate"_text);
  engine().archives.unpack(archive, updateStoragePath(), own([this, archive](const std::string& problem) {
                             std::error_code ignored;
                             // Removed whether unpacking worked or not; a new try downloads it
                             // from the beginning.
                             fs::remove(archive, ignored);
                             // An update may hold no files, and count all the same.
                             if (problem.empty()) fs::create_directories(updateStoragePath(), ignored);
                             // The stored version is still the old one here, so the next round
                             // finds the same update again.
                             if (!problem.empty()) {
                               logLine("The update can't be installed: " + problem);
                               return tryAgain("updateIsDamaged"_text);
                             }
                             // Comes after unpacking and after the folder is made. Stored earlier,
                             // a broken installation would pass for the new version and never be
                             // repeated.
                             client().store.set("localversion", newVersion_);
                             client().store.flush();
                             client().leave(true);
                           }));
}

void updateLayer::enterGame() {
  Engine& e = engine();
  std::error_code none;
  if (fs::exists(updateStoragePath(), none)) {  // else all pictures would be made anew for nothing
    for (const std::string& folder : {std::string(), std::string("res"), "res/i18n/" + e.texts.language()})
      e.files.addSearchPath(updateStoragePath() / folder, true);
    // Has to follow the loop, so that the new folders are already searched when things are loaded
    // again.
    e.refreshResources();
  }
  openLogin();
}
