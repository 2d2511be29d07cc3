/*
 * Opens a card about one alliance: its uid goes out in a request, and the answer fills the fields
 * for name, level, members, power, owner and notice.
 */
#include "common/request.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rank/windows.h"
#include "rules/icons.h"

namespace {

class RanAllianceInfor final : public View {
 public:
  using View::View;
  // The fields are written by show() from the answer alone; the card itself keeps nothing about
  // the alliance.
  void setAlliance(int64_t uid) {
    shows(build::RANK_FAMILY_INFO(uid), [this](const Value& alliance) { show(alliance); });
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
  void show(const Value& alliance) {
    setText("Rank_alliance_name", alliance["name"].toText());
    setText("Rank_level", getLvPrefix() + alliance["level"].toText());
    setText("Rank_alliance_number", alliance["memberNumber"].toText());
    setText("Rank_alliance_fight", me::formatThousands(alliance["power"].toNumber()));
    setText("owner", alliance["ownerName"].toText());
    setText("alliance_notice", textOrTid(alliance["notice"]));
  }
};

}  // namespace

void openAllianceCard(int64_t uid) {
  winMgr::openOnce<RanAllianceInfor>([uid](RanAllianceInfor& card) { card.setAlliance(uid); });
}
