// How a contest between servers has gone, and the way home from it.
#include "common/Client.h"
#include "common/blocks/TableList.h"
#include "common/blocks/ranking.h"
#include "common/request.h"
#include "common/userSettings.h"
#include "kingdom/cross/cross.h"
#include "kingdom/kingdom.h"
#include "model/PlayerData.h"
#include "model/formatText.h"
#include "model/records/cross.h"
#include "model/text.h"
#include "protocol/build.h"

namespace {

// One window for two occasions: the fate of a throne, or the final ranking. init only wires the
// buttons, so whoever opens it must call one of the two show methods, which fill it from user()
// and decide whether closing it also leaves the contest.
class kingdomView_Cross_Out final : public View {
 public:
  using View::View;
  void showOccupyResult();
  void showEndRanking();

 private:
  void init() override {
    for (const char* button : {"fixLayout", "Button_Out"})
      onClick(button, [this] {
        // Read at the click and not in init, so the value set by the show method counts.
        if (leaves_) sendCommand(build::CROSS_SEVER_ONEXIT());
        close();
      });
  }
  static std::string nameOf(const crossThroneEndData& server);

  bool leaves_ = false;  // closing it is the way home
  using Server = std::shared_ptr<const crossThroneEndData>;
  TableList<Server> servers_{
      *this, "ScrollView_cell", "Panel_cell", [](Row& row, const Server& server) {
        showPlace(row, row.index + 1, 4);
        row.setText("score", me::formatThousands(server->score));
        // Marks the player's own server. The fallback of -1 keeps a server setting that is no
        // number from being taken for id 0.
        row.widget("Image_6").setVisible(server->id == Value(client().settings.getUserSid()).toInt(-1));
        row.setText("server", nameOf(*server));
      }};
};

// Needs user().Cross_Throne_Occupy to be set, as it is dereferenced at once.
void kingdomView_Cross_Out::showOccupyResult() {
  const crossThroneOccupyData& result = *user().Cross_Throne_Occupy;
  // Only a loser is sent home on closing; after a win the window just closes.
  leaves_ = result.win.toInt() == 0;
  widget("ranking").setVisible(false);
  widget("outcome").setVisible(true);
  // The two texts name the sides in opposite order: a loss starts with the server that was taken,
  // a win with its conqueror.
  setText("result", leaves_ ? formatText("lostThroneTo"_text, result.shortName, result.name,
                                         result.mstShortName, result.mstName)
                            : formatText("conqueredKingdom"_text, result.mstShortName, result.mstName,
                                         result.shortName, result.name));
}

void kingdomView_Cross_Out::showEndRanking() {
  leaves_ = true;
  // An unknown event yields an empty row, and then the title of the layout stays.
  if (const Value& event = crossEventRow(journey().event())["name"]) setText("title", event.toText());
  if (journey().isAt(CROSS_ACT_FLAG)) setText("side", "camps"_text);
  servers_.setRecords(user().Cross_Throne_End);
}

// A server with a conqueror is shown together with him, but only if both of his names are known.
// Otherwise the short name goes in front of the name, or the name stands alone if there is no
// short one. In the flag battle the name goes through textOrTid.
std::string kingdomView_Cross_Out::nameOf(const crossThroneEndData& server) {
  if (!server.mstShortName.empty() && !server.mstName.empty())
    return formatText("conquerorServes"_text, server.shortName, server.name, server.mstShortName,
                      server.mstName);
  const std::string name = journey().isAt(CROSS_ACT_FLAG) ? textOrTid(server.name) : server.name;
  return server.shortName.empty() ? name : formatText("campAndName"_text, server.shortName, name);
}

}  // namespace

void openThroneResult(bool ended) {
  winMgr::openOnce<kingdomView_Cross_Out>([ended](kingdomView_Cross_Out& window) {
    ended ? window.showEndRanking() : window.showOccupyResult();
  });
}
