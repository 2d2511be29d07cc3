/*
 * Takes one player from founding an alliance through a gift, two studies and a policy, comparing
 * what each window says with what then changes hands. The steps build on each other: the alliance
 * founded first holds the technology and the points used later. Between steps the test changes the
 * practice server's alliance directly.
 */
#include "alliance/alliance.h"
#include "practice/Alliances.h"
#include "protocol/build.h"
#include "tests/shell/promises/PromiseTest.h"
#include "troops/research/allianceTechs.h"
#include "troops/troops.h"

TEST_F(PromiseTest, ofAlliances) {
  openAlliance();
  play();
  tap("AllianceTipView/btn_ok");
  tap("Button_alliance_create");
  type("img_edit_box_name", "Lionheart");
  expect("an alliance", price({{GEMS, "text_cost"}}), [&] { tap("btn_create"); });
  winMgr::removeAllWindows();
  Alliance& own = *world.part<Alliances>().of(lord);

  openAllianceTechs();
  play();
  tap("allianceTechView/tech_51/Button_Center");
  const double points = number("Text_resouce_1");
  expect(
      "a gift to a technology",
      price({{resourceOfNow().id, "Text_resouce_num1"}}) + Deal{{{CONTRIBUTION, number("Text_resouce_2")}}},
      [&] { tap("Button_given_1"); });
  EXPECT_EQ(double(own.techs[51].point), points);
  own.techs[51].point = row("tech_family", 5101)["point"].toInt();
  // The points were set on the server's side only; asking again brings them to the client before
  // the window is used.
  sendCommand(build::FAMILY_TECH());
  play();
  expect("its study", {{}, time("Text_studyTime")}, [&] { tap("Button_study"); });
  EXPECT_TRUE(own.techs[51].active);

  own.techs[51].point = row("tech_family", 5102)["point"].toInt();
  sendCommand(build::FAMILY_TECH());
  play();
  tap("allianceTechView/tech_51/Button_Center");
  tap("Button_study");
  tap("allianceTechView/tech_51/Button_Center");
  const Deal help =
      price({{resourceOfNow().id, "text_num_need"}}) + Deal{{{CONTRIBUTION, number("text_num_out1")}}};
  const double shorter = number("text_num_out2");
  // Kept before the tap, since help moves the end of the running job. The deal names no seconds,
  // so expect() doesn't wait for that job.
  const int64_t end = lord.jobs.back().until;
  expect("help with a study", help, [&] { tap("btn_speedUp"); });
  EXPECT_EQ(double(end - lord.jobs.back().until) / 1000, shorter) << text("text_num_out2");
  expect("its end at once", price({{GEMS, "techingView_Alliance/Text_Gem"}}),
         [&] { tapAndAgree("Button_immediately"); });
  // Unlike expect(), this also polls the world.
  pass(0);
  EXPECT_EQ(own.techs[51].id, 5102);

  openAlliancePolicies();
  play();
  const int64_t power = own.points;
  const double cost = number("Panel_base[0]/costTxt");
  // The alliance's points pay, so the player's own goods must stay unchanged.
  expect("a policy", {}, [&] { tapAndAgree("Panel_base[0]/Button_publish"); });
  EXPECT_EQ(double(power - own.points), cost);
}
