// The skills that the player can use.
#include "hero/hero.h"
#include "protocol/codes.h"
#include "tests/Stage.h"

namespace {

class HeroSkills : public testing::Test {
 protected:
  // The panel is opened before its list arrives, as in the game, and then gets half a second to
  // settle.
  void open(std::string_view skills) {
    openHeroSkills();
    stage.receive(MsgType::WORLD_FORT_HERO_SKILL_LIST, skills);
    stage.wait(0.5);
  }
  Stage stage;
};

TEST_F(HeroSkills, oneIsUsedAndRests) {
  open(R"({"list": [{"id": 12, "tm": 3000}, {"id": 54, "tm": 0}]})");
  // Places beyond the two skills of the list are shown as locked.
  EXPECT_TRUE(stage.shows("Panel_skillSample[5]/Panel_locked"));
  // Times come in milliseconds and are rounded up: after the half second in open, 2.5 of the 3
  // seconds are left and still read as 3.
  EXPECT_EQ(stage.text("Panel_skillSample[0]/Text_countDown"), "0:00:03");
  stage.shot("fortHeroSkillPanel");
  stage.tap("Panel_skillSample[0]/Button_heroSkill");
  stage.wait(0.5);
  EXPECT_FALSE(stage.find("Button_use")->enabled());
  stage.shot("fortHeroUseSkillView_rests");
  // The rest ends while the view is open, so the button has to wake up and the sign on the panel
  // has to go without a new message.
  stage.wait(3);
  EXPECT_TRUE(stage.find("Button_use")->enabled());
  EXPECT_FALSE(stage.shows("Panel_skillSample[0]/Image_skillCD"));

  stage.shot("fortHeroUseSkillView");
  stage.tap("Button_use");
  EXPECT_EQ(stage.lastSent(MsgType::WORLD_FORT_HERO_USE_SKILL), R"({"id":12})");
  stage.receive(MsgType::WORLD_FORT_HERO_USE_SKILL, R"({"id": 12, "tm": 3600000})");
  EXPECT_FALSE(stage.shows("fortHeroUseSkillView"));
  EXPECT_TRUE(stage.shows("Panel_skillSample[0]/Image_skillCD"));
  // A tap beside the panel closes it.
  stage.tap(Vec2{640, 600});
  stage.wait(0.3);
  EXPECT_FALSE(stage.shows("fortHeroSkillPanel"));
}

TEST_F(HeroSkills, theFirstKindWithAnyIsShown) {
  // The answer has no skills under list, so the panel must turn to the totems by itself. An aTime
  // of -1 means without end.
  open(R"({"totem": [{"id": 201, "tm": 0, "aTime": -1}, {"id": 202, "tm": 9000000, "aTime": 61200}]})");
  stage.tap("Panel_skillSample[0]/Button_heroSkill");
  stage.wait(0.5);
  EXPECT_EQ(stage.text("Text_Totem_Cd"), "It stands for good.");
  stage.tap("fortHeroUseSkillView/close");
  stage.tap("Panel_skillSample[1]/Button_heroSkill");
  stage.wait(0.5);
  // Three waits of half a second leave 59.7 of the 61.2 seconds, which round up to a minute.
  EXPECT_EQ(stage.text("Text_Totem_Cd"), "It stands for another 0:01:00");
}

}  // namespace
