/*
 * Lets a new player pick a culture and sends the choice to the game server. selectCulture moves
 * the highlight, flag, arrow, description and sound to one culture, and enterGame sends the number
 * it has stored. The server's AUTH_ENTRY_GAME then reaches entered, which goes on to the loading
 * screen. The listeners added in init live until onExit.
 */
#include "login/cultureView.h"

#include <fmt/format.h>

#include "common/Client.h"
#include "common/MessageBox.h"
#include "common/me.h"
#include "common/phone/phoneCalls.h"
#include "common/sound/soundFiles.h"
#include "engine/ui/Image.h"
#include "login/login.h"
#include "model/CfgStore.h"
#include "model/Journey.h"
#include "model/UserDataModel.h"
#include "model/formatText.h"
#include "model/state/role.h"
#include "protocol/Connection.h"
#include "protocol/build.h"
#include "shell/shell.h"

namespace {

struct Culture {
  TextId name;
  std::string_view sound;
};
// The order matters: entry 0 is culture 1, and the same number picks the widgets c1 to c5, the
// picture race_1.png and the row in COUNTRY.
constexpr Culture cultures[] = {{"northlands"_text, soundFiles::MUSIC_EFFECT_N_EUROPE},
                                {"westmark"_text, soundFiles::MUSIC_EFFECT_W_EUROPE},
                                {"sunlitCoast"_text, soundFiles::MUSIC_EFFECT_ARAB},
                                {"jadeRivers"_text, soundFiles::MUSIC_EFFECT_ASIAN},
                                {"jungleCrown"_text, soundFiles::MUSIC_EFFECT_AMERICA}};

}  // namespace

void cultureView::init() {
  messageKey_ = gameConn().addMsgListener(own([this](const Message& message) { entered(message); }));
  // The server knows nobody yet whom it could take back.
  stateKey_ = gameConn().addStateListener([](NetEvent event) {
    // The callback holds nothing of this view, so it can still open the login screen when the view
    // is gone.
    if (event != NET_EVT_CONNECTED) showOkBox("connectionLost"_text, [](bool) { openLogin(); });
  });
  for (int i = 1; i <= int(std::size(cultures)); i++) {
    View& button = viewOn<View>(widget(fmt::format("c{}", i)));
    button.setText("c13_txt", cultures[i - 1].name);
    for (auto area : {"c", "c13"}) button.onClick(area, [this, i] { selectCulture(i); });
  }
  onClick("enterGame", [this] { enterGame(); });

  const Phone& phone = client().phone;
  if (phone.isAndroid()) {
    const std::string channel = phone.getMetaData("UMENG_CHANNEL");
    client().sdk.setAnalyticsChannel(channel.empty() ? "NAN" : channel);
  }
}

void cultureView::onEnter() { selectCulture(int(me::randomInt(std::size(cultures)))); }

void cultureView::onExit() {
  client().sounds.stop(sound_);
  gameConn().removeMsgListener(messageKey_);
  gameConn().removeStateListener(stateKey_);
}

void cultureView::selectCulture(int culture) {
  // Another tap on the chosen culture neither restarts the pulse nor plays the sound again.
  if (culture == selectedCulture_) return;
  selectedCulture_ = culture;
  for (int i = 1; i <= int(std::size(cultures)); i++) {
    Node& place = widget(fmt::format("c{}", i));
    widgetBelow(place, "c0").setVisible(i == culture);
    Node& city = widgetBelow(place, "c");
    // Without this the city chosen before would go on pulsing.
    city.stopActions();
    if (i == culture) city.run(Action::pulse(1.08, 1.2));
  }
  const auto& [name, sound] = cultures[culture - 1];
  widget<Image>("img_flag").setPicture(fmt::format("race_{}.png", culture));
  setText("text_name", name);

  Node& arrow = widget("arrowAnim");
  Node& place = widgetBelow(widget(fmt::format("c{}", culture)), "pos");
  // The arrow and the mark it points at have different parents, so the position goes through
  // screen coordinates.
  arrow.setPosition(arrow.parent()->fromScreen(place.toScreen({})));

  std::string description;
  for (const Value& text : cfgStore().row(CfgType::COUNTRY, culture)["desces"].items()) {
    // A space goes between two pieces, not before the first.
    if (!description.empty()) description += wordSpace();
    description += textOrTid(text);
  }
  setText("descTxt", description);

  client().sounds.stop(sound_);
  sound_ = client().sounds.playEffect(sound);
}

void cultureView::enterGame() {
  widget("enterGame").lockClicks(1);
  const Phone& phone = client().phone;
  const std::string device = client().sdk.getDeviceId();
  const bool isMac = phone.targetPlatform == Platform::mac;
  // Android is 0, Apple devices other than a Mac are 1, and everything else, the Mac included, is
  // 2.
  const int64_t system = phone.isAndroid() ? 0 : phone.isApple() && !isMac ? 1 : 2;
  gameConn().send(build::AUTH_SELECT_COUNTRY(selectedCulture_, device.empty() ? "null" : device, system));
}

void cultureView::entered(const Message& message) {
  // The listener also hears other messages, which are ignored here.
  if (message.t != MsgType::AUTH_ENTRY_GAME) return;
  const Value& culture = message.c["value"];
  sdkOnCreateRole(culture);
  chooseCulture(culture.toInt());
  openLoading();
}
