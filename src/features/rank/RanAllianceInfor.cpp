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
  void setData(const Value& alliance) {
    setText("Rank_alliance_name", alliance["name"].toText());
    setText("Rank_level", getLvPrefix() + alliance["level"].toText());
    setText("Rank_alliance_number", alliance["memberNumber"].toText());
    setText("Rank_alliance_fight", me::formatThousands(alliance["power"].toNumber()));
    setText("owner", alliance["ownerName"].toText());
    setText("alliance_notice", textOrTid(alliance["notice"]));
  }

 private:
  void init() override { closeOn({"close", "fixLayout"}); }
};

}  // namespace

void openAllianceCard(int64_t uid) {
  openOnReply<RanAllianceInfor>(build::RANK_FAMILY_INFO(uid),
                                [](RanAllianceInfor& card, const Value& c) { card.setData(c); });
}
