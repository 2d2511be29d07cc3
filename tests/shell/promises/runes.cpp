/*
 * Plays through what can be done with runes: strengthening, refining, breaking, awakening,
 * composing and drawing them. Prices are read from the open window and compared with what the lord
 * loses, while changes to the runes themselves are checked against the backpack in the state. The
 * steps of a test build on each other, since windows stay open and used runes are gone.
 */
#include "model/records/runes.h"
#include "model/state/runes.h"
#include "protocol/build.h"
#include "rune/rune.h"
#include "rune/windows.h"
#include "tests/shell/promises/PromiseTest.h"

// Adds up what is left of a rune by good, so that a good named twice counts with its sum.
static Deal remains(const Rune& rune) {
  Deal deal;
  for (const Need& need : remainsOf(*rune)) deal.goods[need.id] += double(need.count);
  return deal;
}

TEST_F(PromiseTest, ofRunes) {
  constexpr int64_t strengthening = 2100;
  // Raised before the altar is opened, as the building's level is fixed by this row.
  raise(4001, 10130);
  openRuneAltar(2);
  play();
  tap("RuneItem[2]");
  tap("btn_qianghua");
  expect("a stronger rune",
         price({{GOLD, "text_gold_num_2"}, {WOOD, "text_wood_num_2"}, {strengthening, "text_stone_num_2"}}),
         [&] { tap("btn_strength"); });
  tap("runeStrengthView/close");
  tap("btn_xl");
  expect("a refined one", price({{REFINING_STONE, "needXLStone"}}), [&] {
    tapAndAgree("runeXL/btn_xl");  // without a wish
  });
  tapAndAgree("xlResultNode[0]/replaceBtn");
  tap("runeXL/close");

  // A reference, so the searches below see the bag as the earlier steps have left it.
  const auto& bag = runeState().runeBackpack;
  // Takes the first unlocked rune below four stars, which keeps the good ones for the awakening
  // below.
  const auto spare = std::ranges::find_if(
      bag, [](const auto& one) { return !one.second->lock.toBool() && one.second->star < 4; });
  // Kept apart from the iterator, because breaking the rune removes it from the bag.
  const Rune broken = spare->second;
  openRuneBreaking(broken);
  play();
  expect("a broken one", remains(broken), [&] { tap("runeBreakView/btn_takeoff"); });

  // A rune can be awakened only with enough stars and at the level that its own row asks for, so
  // both are checked here.
  const auto best = std::ranges::find_if(bag, [](const auto& one) {
    const Rune& rune = one.second;
    return rune->star >= AWAKENING_STARS && runeLevel(*rune) >= awakeningNeed(*rune)["needlv"].toInt();
  });
  const Rune awakened = best->second;
  openRuneAwakening(awakened);
  play();
  tap("runeAwaken/autoPlayBtn");
  expect("an awakened one",
         price({{GOLD, "runeAwaken/text_gold_num_2"}, {FOOD, "runeAwaken/text_wood_num_2"}}),
         [&] { tap("runeAwaken/btn_awaken"); });
  // The rune is looked up again, as awakening may have put a new record in place of the old one.
  openRuneSkill(currentRune(awakened));
  play();
  expect("another skill", {{{LUCKY_STONE, -1}}}, [&] { tap("resetBtn"); });
  winMgr::removeAllWindows();

  openRuneWindow("exchange");
  play();
  tap("clickArea");
  tap("btn_select");
  expect("exchanged bonuses",
         price({{GOLD, "text_gold_num_2"}, {STONE, "text_wood_num_2"}, {REFINING_STONE, "text_stone_num_2"}}),
         [&] { tapAndAgree("okBtn"); });
}

TEST_F(PromiseTest, ofNewRunes) {
  openRuneAltar(3);
  play();
  tap("cailiaoItem[3]");  // plain crystals
  expect("a finer material", costs({{2511, int64_t(number("clNumsTxt2"))}}) + gains({{2512, 1}}),
         [&] { tap("materialWarehousePage/btn_heceng"); });
  openRuneAltar(1);
  play();
  tap("hecengItem[2]");
  tap("autoPlayBtn");
  const Value& kind = row("rune_data", 102);
  const size_t runes = runeState().runeBackpack.size();
  expect("a rune of others", costs(contentsOf(kind["needItem"])), [&] { tap("Button_compose"); });
  // The runes used up leave the bag and one new rune comes in: with 3 needed, the bag shrinks by
  // 2.
  EXPECT_EQ(runes - runeState().runeBackpack.size(), size_t(kind["needRunNum"].toInt() - 1));
}

TEST_F(PromiseTest, ofDraws) {
  constexpr int64_t ticket = 78;
  openRuneSearch();
  play();
  // Wraps `expect` with what every draw has in common: the bag must grow, and the result must be
  // closed so that the next draw can start. The button to skip is not always there, so it is
  // tapped only if shown.
  const auto draw = [&](std::string_view order, const Deal& said, const std::function<void()>& act) {
    const auto& bag = runeState().runeBackpack;
    const size_t runes = bag.size();
    expect(order, said, act);
    EXPECT_GT(bag.size(), runes);
    if (shows("btn_skip")) tap("btn_skip");
    tap("runeSearchResult/okBtn");
  };
  EXPECT_EQ(text("freeTxt"), "Free");
  draw("a free rune", {}, [&] { tap("searchOneBtn"); });
  draw("ten runes", price({{ticket, "costIcon2/costTxt"}}), [&] { tap("searchTenBtn"); });
  // Without tickets the same button offers to pay in gems, and the price is read from that offer.
  lord.give({{ticket, -lord.owned(ticket)}});
  tap("searchTenBtn");
  draw("ten for gems", price({{GEMS, "costTxt2"}}), [&] { tap("btn_ok"); });
}

TEST_F(PromiseTest, ofBetterWells) {
  lord.give({{78, 200}, {79, 200}});
  // Draws twenty times from one well and counts the runes with four stars or more. The comparison
  // yields 0 or 1, which is added up.
  const auto goodOnes = [this](int64_t well) {  // among those of a day
    int64_t count = 0;
    for (int i = 0; i < 20; ++i) {
      lord.hear(build::RUNE_SEARCH_REQUEST(1, well, 0));
      for (const Value& one : heard[MsgType::RUNE_SEARCH_REQUEST]["list"].items())
        count += one["star"].toInt() >= 4;
    }
    return count;
  };
  const int64_t inOldWell = goodOnes(1);
  // With no good runes in the old well, the comparison below would pass with a single one in the
  // new well.
  EXPECT_GT(inOldWell, 0);
  // Means more than one and a half times as many, written without fractions: with 10 in the old
  // well, the new one needs at least 16.
  EXPECT_GT(2 * goodOnes(2), 3 * inOldWell) << "there, four stars are not rare";
}
