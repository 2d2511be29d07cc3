/*
 * Shows up to two skills of a card type side by side, with a line on how they grow with the card's
 * level. The opener passes the card type's id to setBookType, which splits the skill list in its
 * row and lets showSkill fill one side for each id. Both sides share one set of widget names, told
 * apart by the number at the end.
 */
#include <fmt/format.h>

#include "common/blocks/Stars.h"
#include "common/blocks/fillScroll.h"
#include "common/winMgr.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "hero/cards/cards.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "rules/icons.h"

namespace {

/// A skill, and what a higher level of the card makes of it.
class heroSkillUpLayer final : public View {
 public:
  using View::View;
  void setBookType(int64_t book);

 private:
  void init() override { closeOn({"close", "btn_ok", "fixLayout"}); }
  void showSkill(int side, const Value& row);
};

void heroSkillUpLayer::setBookType(int64_t book) {
  const Value& row = cfgStore().row(CfgType::HERO_BOOK_TYPE, book);
  const std::string skills = row["skilltips"].toText();
  // A list such as "12,15" puts 12 on side 1 and 15 on side 2. A third id would end the loop, and
  // with a single id side 2 is not filled here.
  for (int side = 1; const std::string_view id : me::splitStr(skills, ',')) {
    if (side > 2) break;
    showSkill(side++, cfgStore().row(CfgType::HERO_SKILL, id));
  }
  // Growth is counted from level 1, so level 4 is told as 3.
  setText("text_skill", formatText("skillGrowsWithCard"_text, row["herobooklv"].toInt() - 1));
}

void heroSkillUpLayer::showSkill(int side, const Value& row) {
  // Builds the widget name for this side: "Text_Name" on side 2 becomes "Text_Name2".
  const auto name = [side](const char* widget) { return fmt::format("{}{}", widget, side); };
  const double rest = row["coldtime"].toNumber();
  setText(name("Text_Name"), row["skillname"].toText());
  widget<Image>(name("sicon")).setPicture(heroSkillIcon(row["skillicon"]));
  setText(name("cdtime"), rest > 0 ? me::formatTimeLeft(rest) : "never"_text);
  showHeroStars(widget(name("Panel_star")), row["star"].toInt());
  fillScrollText(widget<ScrollView>(name("ScrollView_label_")), row["skilldesc"].toText(), 20,
                 {177, 153, 124});
}

}  // namespace

void openSkillLevelUp(int64_t book) {
  winMgr::openOnce<heroSkillUpLayer>([book](heroSkillUpLayer& layer) { layer.setBookType(book); });
}
