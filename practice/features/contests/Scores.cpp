/*
 * Turns what lords do into points, points into places and places into mailed prizes. A Score hears
 * deeds and adds what they bring to the Scores that the whole world shares, kept by list and by
 * the beginning of the contest. From there ranked and latest make a sorted Ranking, placeOf finds
 * a lord in it, and sendPrize looks up the band of his place.
 */
#include "practice/features/contests/Scores.h"

#include "practice/Land.h"
#include "practice/features/Mails.h"

int64_t placeOf(const Lord& lord, const Ranking& ranking) {
  const auto own = std::ranges::find(ranking, &lord, &Ranking::value_type::first);
  return own == ranking.end() ? 0 : own - ranking.begin() + 1;
}

Ranking sorted(Ranking all) {
  // Lords with equal points keep their order and still get different places.
  std::ranges::stable_sort(all, std::greater(), &Ranking::value_type::second);
  return all;
}
std::map<int64_t, int64_t> byAlliance(const Ranking& lords) {
  std::map<int64_t, int64_t> all;
  for (const auto& [one, points] : lords)
    if (const int64_t alliance = allianceOf(*one)) all[alliance] += points;
  return all;
}
Ranking rankedBy(const World& world, const std::function<int64_t(Lord&)>& amount) {
  Ranking all;
  for (Lord* one : world.lords) {
    const bool isThere = one->hasBegun() && one->townCentre();  // it is built as he first comes
    if (const int64_t has = isThere ? amount(*one) : 0; has > 0) all.emplace_back(one, has);
  }
  return sorted(std::move(all));
}

Ranking Scores::ranked(int64_t ranking, int64_t begin) const {
  const auto list = all_.find(ranking);
  if (list == all_.end() || !list->second.contains(begin)) return {};
  const auto& points = list->second.at(begin);
  return sorted({points.begin(), points.end()});
}

Ranking Scores::latest(int64_t ranking, size_t before) const {
  const auto list = all_.find(ranking);
  if (list == all_.end() || list->second.size() <= before) return {};
  return ranked(ranking, std::next(list->second.rbegin(), int64_t(before))->first);
}

int64_t Score::hearOf(const Deed& deed) {
  if (!count_.hears(deed)) return 0;
  // The ranking already has told_, so only the difference is added: going from 30 to 45 points
  // adds 15.
  const int64_t gained = points() - std::exchange(told_, points());
  if (gained) scores_.add(ranking_, begin_, lord_, gained);
  return gained;
}

void Score::finish(const std::string& contest) const { sendPrize(lord_, place(), contest); }

const std::vector<PrizeBand>& prizeBands() {
  static const std::vector<PrizeBand> bands = [] {
    // The divisions drop the rest: places 2 and 3 win 80 / 3 = 26 gems, 3 of item 302 and 21 of
    // item 80.
    std::vector<PrizeBand> bands{{1, 1, {}}, {2, 3, {}}, {4, 10, {}}, {11, 50, {}}};
    for (PrizeBand& band : bands)
      band.prize = {{GEMS, 80 / (band.first + 1)}, {302, 4 / band.first + 1}, {80, 40 / band.first + 1}};
    return bands;
  }();
  return bands;
}

void sendPrize(Lord& lord, int64_t place, const std::string& contest, bool forAll) {
  // Place 0 is below the first band and wins nothing, even with forAll. Place 70 wins the last
  // band's prize only with it.
  for (const PrizeBand& band : prizeBands())
    if (place >= band.first && (place <= band.last || (forAll && &band == &prizeBands().back())))
      sendGift(lord, contest, band.prize, "tid94619@" + std::to_string(place));
}

void sendGift(Lord& lord, const std::string& title, const Amounts& goods, const std::string& text) {
  mailTo(lord, notice(title, text, goods));
}
