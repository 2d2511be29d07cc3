// The city moves to the land of the alliance: the offer, and what has become of it.
#include "alliance/alliance.h"
#include "common/AtStart.h"
#include "common/Client.h"
#include "common/blocks/RewardRow.h"
#include "common/blocks/fillScroll.h"
#include "common/request.h"
#include "engine/ui/ScrollView.h"
#include "model/Ask.h"
#include "model/formatText.h"
#include "model/records/alliance.h"
#include "model/state/alliance.h"
#include "protocol/build.h"

namespace {

// The offer itself. Nothing is sent until the player confirms; cancelling just closes the window.
class familyCityMoveView final : public View {
 public:
  using View::View;

 private:
  void init() override {
    closeOn({"optBtn_cancel"});
    onClick("optBtn_ensure", [this] {
      sendCommand(build::ROLE_FAMILY_MOVE_CITY());
      close();
    });
    // The offer's data must be in the alliance state before this window opens, because the name is
    // read from it during init.
    fillScrollText(widget<ScrollView>("Panel_richText"),
                   formatPercent("allianceOffersPlace"_text, allianceState().familyCityMoveData->familyName),
                   24);
  }
};

/// Tells the outcome, with what the player gets for it.
class CityMoveNews : public View {
 public:
  using View::View;

 protected:
  void init() override { closeOn({"optBtn_ensure"}); }
  // Rewards decide the layout: with some, the text goes into the area above them and the item row
  // is filled; with none, the item background is hidden and the text gets the other panel.
  void tell(TextId title, const std::string& text, const Value& rewards = {}) {
    setText("Text_title", title);
    widget("Image_itemBg").setVisible(rewards.size() > 0);
    auto& body = widget<ScrollView>(rewards.size() > 0 ? "aboveRewards" : "Panel_richText");
    fillScrollText(body, text, 24);
    if (rewards.size() > 0) RewardRow(*this, "Panel_items").show(rewards);
  }
};

class familyCityMoveSuccess final : public CityMoveNews {
 public:
  using CityMoveNews::CityMoveNews;
  // Turns the server's result into one of three messages: not moved, moved with gifts, or moved
  // without. True is the fallback for "move".
  void setData(const Value& result) {
    const bool moved = result["move"].toBool(true), gifts = result["reward"].toBool();
    // A failed move is tested first, so title and text then ignore the gifts, while the item list
    // depends on the gifts alone.
    tell(!moved  ? "movingToAlliance"_text
         : gifts ? "yourCityHasMoved"_text
                 : "welcome"_text,
         formatPercent(!moved  ? "noFreePlaceForCity"_text
                       : gifts ? "cityMovedWithGifts"_text
                               : "cityNowStandsOnLandOf"_text,
                       result["familyName"]),
         gifts ? result["rewardItems"] : Value());
  }
};

class familyCityMoveTips final : public CityMoveNews {
 public:
  using CityMoveNews::CityMoveNews;
  // A value that tests true means the alliance has moved the city, and its rewards are shown;
  // otherwise the window explains why a move is worthwhile.
  void setData(const Value& move) {
    move ? tell("yourCityHasMoved"_text, formatPercent("allianceMovedYourCity"_text, move["familyName"]),
                move["rewardItems"])
         : tell("movingToAlliance"_text, "whyMoveToAlliance"_text);
  }
};

}  // namespace

void openAllianceCityMove() { winMgr::openOnce<familyCityMoveView>(); }
// The callback captures the result by reference, so it has to run before this function returns.
void openAllianceCityMoved(const Value& result) {
  winMgr::openOnce<familyCityMoveSuccess>([&](familyCityMoveSuccess& window) { window.setData(result); });
}
void openAllianceCityMoveTips(const Value& move) {
  winMgr::openOnce<familyCityMoveTips>([&](familyCityMoveTips& window) { window.setData(move); });
}

// Ties three requests for a window to the openers above. The offer takes no data, as it reads the
// alliance state; the other two pass the value on to setData.
static const AtStart answers([] {
  client().answer(Ask::familyCityMoveView, openAllianceCityMove);
  client().answer(Ask::familyCityMoveSuccess, openAllianceCityMoved);
  client().answer(Ask::familyCityMoveTips, openAllianceCityMoveTips);
});
