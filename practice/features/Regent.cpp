// Rules for lords whom nobody plays. He hears what a client would hear, and gives orders like one: some at
// once, others in his rounds. What he writes stands in practice/data/talk.json.
#include <fmt/format.h>

#include <algorithm>
#include <cctype>

#include "folders.h"
#include "practice/Alliances.h"
#include "practice/Feature.h"
#include "practice/features/Kingdom.h"
#include "practice/features/Mails.h"
#include "practice/tables.h"
#include "protocol/codes.h"
#include "tables/places.h"

namespace {

// Plays the lords who have no player and makes them company for those who have one. Regent works
// for a neighbour: it receives his messages through lord.link, reacts after a random delay and
// makes rounds. Company works for a player: while he is there it looks every few minutes for a
// neighbour who could invite, attack, or call him. Both act mainly by handing requests to
// lord.hear, as a client would, and share march and build. Delayed work holds pointers to features
// and lords, so these must outlive the wait.
constexpr int64_t second = 1000;

// Both ends are included: between(1, 8) has eight results. most may equal least but not be
// smaller, since most = least - 1 would divide by 0.
int64_t between(int64_t least, int64_t most) {
  return least + int64_t(serverChance()() % uint64_t(most - least + 1));
}

// ---------------------------------------------------------------- what he writes

bool isChinese(std::string_view text) {
  // Looks at the first bytes of UTF-8 characters. 0xE3 to 0xED begin those from U+3000 to U+DFFF,
  // so Japanese and Korean count as well. Accented Latin letters begin lower, emoji higher, and a
  // wide question mark begins with 0xEF, so none of them counts.
  return std::ranges::any_of(text, [](char c) { return uint8_t(c) >= 0xE3 && uint8_t(c) < 0xEE; });
}

/// The answers to the first row of which the text has a word; the last row fits all.
const Value& topicOf(const std::string& text) {
  // Read at the first call and kept, so the references returned from here stay valid while the
  // program runs.
  static const Value topics = dataFrom(PRACTICE_DIR + "/data/talk.json");
  // Everything but letters and digits becomes a blank, and blanks stand around the whole: "Hi,
  // Bob" turns into " hi  bob ". Bytes of other scripts are kept.
  std::string words = " ";
  for (const char c : text)
    words += uint8_t(c) >= 0x80 || std::isalnum(uint8_t(c)) ? char(std::tolower(uint8_t(c))) : ' ';
  // The loop has blanked the question mark, so it comes back as a word of its own that a row can
  // ask for.
  if (text.find('?') != text.npos || text.find("？") != text.npos) words += " ?";
  words += ' ';
  const auto fits = [&](const Value& word) {
    // A word must begin where a word of the text begins but need not end there: "help" fits
    // "helping", not "unhelpful". Chinese has no blanks between words and is sought anywhere.
    return words.find(isChinese(word.text()) ? word.toText() : " " + word.toText()) != words.npos;
  };
  const auto all = topics.items();
  const auto known = std::ranges::find_if(
      all, [&](const Value& one) { return std::ranges::any_of(one["words"].items(), fits); });
  // The fallback needs at least one row in the table.
  return known == all.end() ? all.back() : *known;
}

/// Short, and in the language of the question.
std::string answerOf(Lord& lord, Lord& writer, const std::string& text) {
  const Value& topic = topicOf(text);
  // A topic can do more than answer: the invitation goes out before the reply, if he has an
  // alliance and the writer has none.
  if (topic["invites"].toBool() && allianceOf(lord) && !allianceOf(writer))
    lord.hear({MsgType::FAMILY_REQUEST, Value::table({{"uid", writer.uid}})});
  const Value& answers = topic[isChinese(text) ? "cn" : "en"];
  // Each topic needs at least one answer in both languages, or between would get an empty range.
  std::string answer = answers[size_t(between(0, std::ssize(answers.items()) - 1))].toText();
  // Only the first occurrence of each mark is replaced.
  for (const auto& [mark, value] : {std::pair<std::string_view, std::string>{"$name", writer.name},
                                    {"$place", fmt::format("{},{}", lord.x, lord.y)}})
    if (const size_t at = answer.find(mark); at != answer.npos) answer.replace(at, mark.size(), value);
  return answer;
}

// ---------------------------------------------------------------- lords whom nobody plays

/// With that part of the soldiers who are at home.
void march(Lord& lord, int64_t status, Tile to, double part, int64_t team = 0) {
  const Tile home = lord.world.part<Land>().cities.at(lord.uid).tile;
  Army army;
  // Kinds are taken in the order of their ids until the march is full. With room for 100, half of
  // 120 and of 160 soldiers gives 60 and then 40 instead of 80; later kinds get nothing. Traps
  // stay at home.
  int64_t room = lord.marchSize();
  for (const auto& [id, count] : lord.soldiers)
    if (!isTrap(id)) room -= army[id] = std::min(room, int64_t(part * double(count)));
  constexpr int64_t minutes = 10;
  // With no soldiers no order is given. The caller isn't told whether an army left.
  if (sizeOf(army))
    lord.hear({MsgType::WORLD_ARMY_DP, Value::table({{"ox", home.x},
                                                     {"oy", home.y},
                                                     {"x", to.x},
                                                     {"y", to.y},
                                                     {"status", status},
                                                     {"army", tablesOf(army)},
                                                     {"waitTime", minutes},
                                                     {"teamId", team}})});
}

/// Raises the lowest of his buildings, as the town centre allows; his allies may help. Null if he can't.
/// `isPaid`: he lacks nothing for it, and builds his watchtower anew when all else is finished.
const Lord::Job* build(Lord& lord, bool isPaid = false) {
  const auto levelOf = [](const auto& one) { return row("building", one.second)["level"].toInt(); };
  // A copy that can be sorted; buildings of equal level stay in the order of their plots.
  std::vector<std::pair<int64_t, int64_t>> all(lord.buildings.begin(), lord.buildings.end());
  std::ranges::stable_sort(all, {}, levelOf);
  for (const auto& [plot, defId] : all) {
    const Value& next = row("building", row("building", defId)["nextlvid"].toInt());
    // isPaid lifts only the question of cost. A running job, unmet needs or too few idle workers
    // still rule a building out.
    if (!next || lord.jobOn(plot) || !(isPaid || lord.owns(costOf(next))) ||
        !lord.meets(next["buildLevel"]) || lord.idleWorkers() < next["farmer"].toInt())
      continue;
    // He gets exactly the cost just before the order that spends it, so his stores end as they
    // were.
    if (isPaid) lord.give(costOf(next));
    lord.hear({MsgType::CITY_BUILDING_UPLEVEL, Value::table({{"index", plot}, {"farmer", next["farmer"]}})});
    if (allianceOf(lord)) lord.hear({MsgType::FAMILY_HELP, Value::table({{"index", plot}})});
    // Null if the order was refused; no other building is tried then.
    return lord.jobOn(plot);
  }
  const auto canGrow = [](const auto& one) { return row("building", one.second)["nextlvid"].toInt() > 0; };
  // Reached when nothing could be started. As long as some building still has a next level he just
  // has to wait.
  if (!isPaid || std::ranges::any_of(all, canGrow)) return nullptr;
  int64_t& tower = lord.buildings.at(lord.plotOf("tower"));
  // Sets the tower back to level 1. This relies on the ids of its levels being consecutive: at
  // level 30 the id drops by 29.
  tower -= row("building", tower)["level"].toInt() - 1;
  // The tower has a next level again, so the second call returns before it could come here once
  // more.
  return build(lord, true);
}

/// Who answers a line of chat: whom it names, else one of those who hear it.
const Lord* speakerFor(const Lord& writer, const std::string& line, bool toAllies) {
  std::vector<Lord*> all;
  for (Lord* one : writer.world.lords) {
    if (!one->isNeighbour() || (toAllies && !areAllies(*one, writer))) continue;
    // The first lord whose name is in the line answers, spelled exactly as it is.
    if (line.find(one->name) != line.npos) return one;
    all.push_back(one);
  }
  // Each regent who hears the line asks this for himself. The clock instead of chance gives them
  // the same result within one second, so one answers and the rest keep silent: with 5 listeners,
  // second 1002 picks index 2.
  return all.empty() ? nullptr : all[size_t(serverNow() / second) % all.size()];
}

// Has three sources of action: messages that arrive through listen, single delayed reactions set
// by soon, and the round that plans its own successor. For a lord with a player it is made too but
// stays idle.
class Regent final : public Feature {
 public:
  explicit Regent(Lord& owner) : Feature(owner) {
    if (!lord.isNeighbour()) return;
    lord.link = [this](const Message& message) { listen(message); };
    // The first round falls anywhere within three hours, so the neighbours don't all act at once
    // after a start.
    soon(0, round, &Regent::makeRound);
  }

 private:
  static constexpr int64_t round = 3 * hour;

  // The method gets no arguments and looks at the state when it runs, not when the message came.
  // What has changed during the delay is thus taken into account.
  void soon(int64_t least, int64_t most, void (Regent::*what)()) {
    lord.world.after(between(least, most), [this, what] { (this->*what)(); });
  }
  // Whether the order was accepted is not passed on. give finds out by looking at what has
  // changed.
  void order(MsgType type, std::initializer_list<Value::Field> content = {}) {
    lord.hear({type, Value::table(content)});
  }

  void listen(const Message& message) {
    const Value& c = message.c;
    switch (message.t) {
      case MsgType::FAMILY_INVITE_LIST:
        if (c["list"].size()) soon(10 * second, 50 * second, &Regent::takeApplicants);
        return;
      case MsgType::FAMILY_REQUEST_LIST:
        if (c["type"].toInt()) soon(10 * second, 50 * second, &Regent::acceptInvitation);
        return;
      case MsgType::FAMILY_HELP_CREATE:
        return soon(5 * second, 90 * second, &Regent::help);
      case MsgType::WORLD_TEAM_CREATE:
        return soon(10 * second, 50 * second, &Regent::joinRally);
      case MsgType::ROLE_MAIL_NEW:
        // Each matching entry plans a reading of its own; other kinds of mail lead to none.
        for (const Value& news : c["list"].items())
          if (news[0].toInt() == LETTER && news[1].toInt())
            soon(8 * second, 40 * second, &Regent::readLetters);
        return;
      // The reply to the order of readLetters arrives here, through the same link.
      case MsgType::ROLE_MAIL_INFO:
        return answerLetters(c["list"]);
      case MsgType::WORLD_CHAT_INFO:
      case MsgType::FAMLIY_CHAT_INFO:
        return listenToChat(message);
      default:
        return;
    }
  }
  void listenToChat(const Message& message) {
    Lord* writer = lord.world.lord(message.c["uid"].toInt());
    const std::string line = message.c["content"][0].toText();
    // Lines of neighbours are passed over, or one answer would call forth the next without end.
    if (!writer || writer->isNeighbour() ||
        speakerFor(*writer, line, message.t == MsgType::FAMLIY_CHAT_INFO) != &lord)
      return;
    // Copies the line and the channel, because the message may be gone when the answer is due. It
    // goes back to the channel the question came from.
    lord.world.after(between(2 * second, 6 * second), [this, writer, line, channel = message.t] {
      order(channel, {{"text", answerOf(lord, *writer, line)}});
    });
  }

  // ---- with others
  void takeApplicants() {
    const Alliance* own = alliances_.of(lord);
    // A copy, because accepting an applicant can change the set during the loop. Without an
    // alliance it is empty.
    const auto applicants = own ? own->applicants : std::set<int64_t>();
    for (const int64_t uid : applicants)
      order(MsgType::FAMILY_APPLY_INVITE, {{"uid", uid}, {"RefuseAggree", 1}});
  }
  void acceptInvitation() {
    // The first invitation found is taken. Returning at once also matters because the order may
    // change the alliances being walked.
    for (const auto& [uid, one] : alliances_.all)
      if (one.invited.contains(lord.uid))
        return order(MsgType::FAMILY_AGREE, {{"uid", uid}, {"agree", true}});
  }
  /// Players; neighbours have time.
  void help() {
    for (Lord* ally : lord.world.lords)
      if (!ally->isNeighbour() && areAllies(*ally, lord))
        for (const auto& [plot, defId] : ally->buildings)
          if (const Lord::Job* job = ally->jobOn(plot); job && job->helpers)
            order(MsgType::FAMILY_SET_HELP, {{"roleUid", ally->uid}, {"uid", plot}});
  }
  void joinRally() {
    constexpr size_t most = 3;  // others want to come along
    // He joins only while none of his own armies is out and the team has fewer than three. The
    // loop ends with the march, which may change marches_.all.
    for (const auto& [id, rally] : marches_.all)
      if (rally.team == id && rally.lord != &lord && areAllies(*rally.lord, lord) &&
          rally.status == TROOP_STATE_RALLY_WAIT && marches_.of(lord).empty() &&
          marches_.team(id).size() < most)
        return march(lord, TROOP_STATE_RALLY_MARCH, land_.cities.at(rally.lord->uid).tile, 0.3, id);
  }

  void readLetters() { order(MsgType::ROLE_MAIL_INFO, {{"type", LETTER}}); }
  void answerLetters(const Value& letters) {
    for (const Value& letter : letters.items()) {
      // Only letters with status 0 are answered; the rest of the list is passed over.
      if (letter["status"].toInt() || letter["type"].toInt() != LETTER) continue;
      order(MsgType::ROLE_MAIL_GET, {{"uid", letter["uid"]}, {"type", LETTER}});
      const Value& last = letter["content"][letter["content"].size() - 1];  // "1|1700000000|Good morning!"
      // The text begins after the second bar, so bars within it survive. In the example the bars
      // are at 1 and 12 and the text starts at 13. Without any bar the search wraps to 0 and the
      // whole line is taken.
      const std::string line = last.toText(), text = line.substr(line.find('|', line.find('|') + 1) + 1);
      Lord* writer = lord.world.lord(letter["roleUid"].toInt());
      if (writer && !writer->isNeighbour())
        order(MsgType::CHAT_MAIL, {{"name", letter["source"]}, {"content", answerOf(lord, *writer, text)}});
    }
  }

  // ---- his rounds
  void makeRound() {
    // Planned before anything else, so the return below doesn't end the chain of rounds. The next
    // comes after 1.5 to 4.5 hours.
    soon(round / 2, round * 3 / 2, &Regent::makeRound);
    if (!isWatched()) return;
    // The order sets what comes first: the harvest is in before he builds, and the alliance is
    // given from what building and training have left.
    bringIn();
    build(lord);
    train();
    give();
    if (between(1, 8) == 1) takeLand();
    if (rankOf(lord) == LEADER) lead();
  }

  /// Where nobody plays any more he rests: each start of the server lives through all of it again.
  bool isWatched() const {
    // One player at home is enough. Otherwise somebody must have been seen within two days: 47
    // hours ago keeps the rounds going, 49 doesn't.
    constexpr int64_t aWhile = 2 * day;
    return std::ranges::any_of(lord.world.lords, [](const Lord* one) {
      return !one->isNeighbour() && (one->home || one->lastSeen() + aWhile > serverNow());
    });
  }

  void bringIn() {
    for (const auto& [plot, defId] : lord.buildings)
      if (const std::string_view type = row("building", defId)["type"].text();
          type == "food" || type == "lumber" || type == "stone")
        order(MsgType::CITY_GET_RESOURCE, {{"index", plot}});
    order(MsgType::CITY_TAX_GET, {{"quick", 1}});
  }
  void train() {
    const int64_t plot = lord.plotOf("barrack"), level = lord.building(plot)["level"].toInt();
    const Army army = lord.soldiers;
    // The limit grows with the square of the level: a barrack of level 5 trains until his strength
    // at home reaches 60 * 25 = 1500.
    const double enough = 60.0 * double(level * level);
    if (!plot || lord.jobOn(plot) || strengthOf(army) >= enough) return;
    int64_t best = 0;
    // Only kinds for which nothing is missing count, and of these the highest number wins.
    for (const auto& [soldier, missing] : contentsOf(lord.building(plot)["show"]))
      if (!missing) best = std::max(best, soldier);
    order(
        MsgType::CITY_P_SOLDIER,
        {{"sid", best}, {"num", std::min<int64_t>(lord.building(plot)["out2"].toInt(), 20)}, {"bid", plot}});
  }
  /// For the technologies of his alliance, what his next town centre doesn't need. Its leader starts all that
  /// have enough.
  void give() {
    const Alliance* own = alliances_.of(lord);
    if (!own) return;
    // A technology that the alliance doesn't have yet counts as incomplete, which is what ends the
    // search further down.
    const auto isComplete = [own](int64_t techid) {
      const auto tech = own->techs.find(techid);
      return tech != own->techs.end() && tech->second.active &&
             row("tech_family", tech->second.id)["nextid"].toInt() == 0;
    };
    const Value& centre = row("building", lord.townCentre()["nextlvid"].toInt());
    // Can be negative, and then he gives nothing. With 900 food of which the centre needs 700, and
    // 500 lumber of which it needs none, lumber is chosen.
    const auto spare = [&](const Resource& one) { return lord.owned(one.id) - centre[one.name].toInt(); };
    const Resource good = std::ranges::max(resources, {}, spare);
    const auto giveFor = [&](int64_t techid) {
      if (spare(good) > 0) order(MsgType::FAMILY_TECH_GIVEN, {{"techId", techid}, {"resourceId", good.id}});
    };
    constexpr int64_t first = 51;
    // Noted to see whether the gift for the recommended technology was taken: own->given must
    // change during the order itself.
    const int64_t before = own->given, recommended = row("tech_family", own->recommended)["techid"].toInt();
    if (recommended) giveFor(recommended);
    if (own->given == before) {  // it takes nothing now
      // Steps over complete ones and the one just tried; if 51 is recommended, 52 is the first
      // candidate.
      int64_t next = first;
      while (isComplete(next) || next == recommended) ++next;
      giveFor(next);
    }
    if (!leadsAlliance(rankOf(lord))) return;
    for (const auto& [techid, tech] : own->techs) order(MsgType::FAMILY_TECH_UPDATING, {{"techId", techid}});
  }

  /// Beside his city, but never where a newcomer begins.
  void takeLand() {
    const Tile home = land_.cities.at(lord.uid).tile;
    constexpr int64_t reach = 3, ofPlayers = 6;
    // Rises by one for every two levels: at level 7 he stops at 5 tiles.
    const int64_t most = lord.level / 2 + 2;
    if (land_.sizeOf(lord) >= most) return;
    // Goes row by row from one corner of the square and takes the first tile that fits, not the
    // nearest.
    for (int64_t y = -reach; y <= reach; ++y)
      for (int64_t x = -reach; x <= reach; ++x) {
        const Tile tile{home.x + x, home.y + y};
        const auto isPlayers = [&](const auto& city) {
          return !city.second.lord->isNeighbour() && distance(city.second.tile, tile) < ofPlayers;
        };
        // The tile must be free, close to what he has, and at least 6 away from the cities of
        // players. His soldiers at home must be more than twice as strong as its guards: guards of
        // 40 need more than 80. marchSize may still limit how many of them go.
        if (Land::isDry(tile) && !land_.at(tile) && !land_.cityOn(tile) && land_.isNear(lord, tile) &&
            !Land::isFort(tile) && !land_.guestAt(tile).isGuarded() &&
            std::ranges::none_of(land_.cities, isPlayers) &&
            strengthOf(guardsFrom(Land::ground(tile)["npc"])) * 2 < strengthOf(lord.soldiers))
          return march(lord, TROOP_STATE_ATTACK, tile, 1);
      }
  }

  /// For his alliance: officers, a fort, the throne, and offices once he is king.
  void lead() {
    constexpr int64_t faithful = 100;  // players who have helped so often
    // Only plain members are raised, so nobody is appointed again in the next round.
    for (const Lord* one : lord.world.lords)
      if (!one->isNeighbour() && areAllies(*one, lord) && rankOf(*one) == MEMBER &&
          one->done(Deed::helped).count >= faithful)
        order(MsgType::FAMILY_SET_DEGREE, {{"uid", one->uid}, {"degree", OFFICER}});
    const auto isOurs = [own = allianceOf(lord)](const auto& one) { return one.second.alliance == own; };
    const double strength = strengthOf(lord.soldiers);
    constexpr int64_t grown = 12;  // no battle: the guards would beat any army of neighbours
    // One fort is enough: this is skipped as soon as his alliance holds any.
    if (lord.townCentre()["level"].toInt() >= grown && std::ranges::none_of(land_.forts, isOurs)) {
      const Value* nearest = nullptr;
      const auto away = [&](const Value& fort) { return distance(home(), Land::fortTile(fort)); };
      // Forts that already have an entry in land_.forts are left alone, whoever holds them.
      for (const Value& fort : rows("fortdata").items())
        if (!land_.forts.contains(Land::fortTile(fort)) && (!nearest || away(fort) < away(*nearest)))
          nearest = &fort;
      // Taken without sending an army. The throne and the offices wait for a later round.
      if (nearest) return marches_.takeFort(Land::fortTile(*nearest), lord);
    }
    const Kingdom& kingdom = lord.world.part<Kingdom>();
    const auto state = kingdom.state();
    // An ally's army counts as much as his whole strength, so a single one there keeps him at
    // home. At strength 1000, strangers with 400 are below the limit of 500 and he marches.
    double guards = 0;
    for (const March* guard : marches_.guards(Kingdom::throne))
      guards += areAllies(*guard->lord, lord) ? strength : strengthOf(guard->army);
    if ((state == Kingdom::contested || state == Kingdom::held) && guards < strength / 2)
      march(lord, TROOP_STATE_OCCUPY, Kingdom::throne, 0.7);
    if (kingdom.king() != &lord || !allianceOf(lord)) return;
    const auto allies = alliances_.members(*alliances_.of(lord));
    // Office 3 goes to allies[2], and so on down the list. Those beyond the number of members are
    // left as they are.
    for (const Value& office : rows("kingdom_officer").items())
      if (const auto id = office["id"].toInt(); id > Kingdom::KING && id <= std::ssize(allies))
        order(MsgType::KINGDOM_ADMIN_OFFICER,
              {{"type", 1}, {"degree", id}, {"target", allies[size_t(id - 1)]->name}});
  }

  Tile home() const { return land_.cities.at(lord.uid).tile; }

  Alliances& alliances_ = lord.world.part<Alliances>();
  Land& land_ = lord.world.part<Land>();
  Marches& marches_ = lord.world.part<Marches>();
};

const Registered<Regent> regent;

// ---------------------------------------------------------------- what they do with a player

/// While he plays, they invite him or ask to join him, call him to rallies and now and then try his walls.
class Company final : public Feature {
 public:
  using Feature::Feature;
  // The flag keeps a second sign-in from starting another chain of timers beside the running one.
  void signIn() override {
    if (!lord.isNeighbour() && !std::exchange(watches_, true)) watch();
  }
  void hearOf(const Deed& deed) override {
    // The half minute lets the present request finish first. needHelp does nothing if an ally's
    // job still waits for his help.
    if ((deed.kind == Deed::joined || deed.kind == Deed::helped) && !lord.isNeighbour())
      lord.world.after(minute / 2, [this] { needHelp(); });
  }

 private:
  static constexpr int64_t pause = 4 * minute;

  void watch() {
    // Clearing the flag when he has gone is what lets the next sign-in start the chain again.
    watches_ = lord.home;
    if (!watches_) return;
    needHelp();
    // These run even if he has left during the pause; only the next call of watch looks whether he
    // is there.
    lord.world.after(pause, [this] {
      invite();
      apply();
      raid();
      challenge();
      callRally();
      watch();
    });
  }

  /// The nearest who can do that; null if nobody can.
  Lord* nearest(const std::function<bool(Lord&)>& can) const {
    constexpr double reach = 40;
    const Tile home = land_.cities.at(lord.uid).tile;
    Lord* best = nullptr;
    // Starts at the reach, so a city exactly 40 away is already too far. Neighbours with an army
    // out are passed over, and can is asked only about one closer than the best so far.
    double least = reach;
    for (const auto& [uid, city] : land_.cities)
      if (const double away = distance(city.tile, home);
          away < least && city.lord->isNeighbour() && marches_.of(*city.lord).empty() && can(*city.lord)) {
        best = city.lord;
        least = away;
      }
    return best;
  }

  /// An ally builds something and asks him as well, unless another one still does when he looks next. He who
  /// has least to do begins, wherever he lives.
  void needHelp() {
    // A job counts only if he hasn't helped yet and it lasts beyond the next pause; a shorter one
    // could be over before he sees it.
    const auto asks = [this](const Lord::Job& job) {
      return job.helpers && !job.helpers->contains(lord.uid) && job.left() > pause;
    };
    std::vector<Lord*> allies;
    for (Lord* one : lord.world.lords)
      if (one->isNeighbour() && areAllies(*one, lord)) allies.push_back(one);
    if (std::ranges::any_of(allies, [&](Lord* one) { return std::ranges::any_of(one->jobs, asks); })) return;
    // Allies with equally many jobs keep the order of the world's lords.
    std::ranges::stable_sort(allies, {}, [](const Lord* one) { return one->jobs.size(); });
    for (Lord* one : allies)
      if (const Lord::Job* job = build(*one, true)) {
        // A job shorter than the pause is no use to him. When it is over the search starts anew,
        // with that building one level higher.
        if (job->left() >= pause) return;
        return lord.world.after(job->left(), [this] {
          if (lord.home) needHelp();
        });
      }
    // They all wait for their town centres: one buys the rest of the time.
    const auto waits = std::ranges::find_if(allies, [](Lord* one) { return !one->jobs.empty(); });
    // Nobody has a job that could be finished, so the search ends here instead of repeating each
    // second.
    if (waits == allies.end()) return;
    (*waits)->finishJobs();
    lord.world.after(second, [this] { needHelp(); });
  }

  /// Once, unless somebody else has.
  void invite() {
    constexpr int64_t grown = 3;
    // The flag starts as false in each new object, so invitations still open in the alliances are
    // looked up again.
    for (const auto& [uid, one] : lord.world.part<Alliances>().all)
      isInvited_ |= one.invited.contains(lord.uid);
    if (isInvited_ || allianceOf(lord) || lord.townCentre()["level"].toInt() < grown) return;
    Lord* host = nearest([](Lord& one) { return rankOf(one) == LEADER; });
    // Stays false if no leader is near or the order fails, and the next look tries again.
    isInvited_ = host && host->hear({MsgType::FAMILY_REQUEST, Value::table({{"uid", lord.uid}})});
  }

  /// Once to each alliance that he has all to himself.
  void apply() {
    const Alliance* own = lord.world.part<Alliances>().of(lord);
    // Keeps the uid of the alliance instead of a flag, so one he founds later gets an applicant
    // too.
    if (!own || own->uid == appliedTo_ || lord.world.part<Alliances>().members(*own).size() > 1) return;
    Lord* guest = nearest([](Lord& one) { return !allianceOf(one); });
    if (guest && guest->hear({MsgType::FAMILY_APPLY, Value::table({{"uid", own->uid}})}))
      appliedTo_ = own->uid;
  }

  /// Seldom, unless a chapter asks him to hold out; and with fewer than he has at home.
  void raid() {
    const City& city = land_.cities.at(lord.uid);
    const double strength = strengthOf(lord.soldiers);
    constexpr double least = 50;
    // Chance is drawn only when the time has come and no chapter asks. At one in ten every four
    // minutes, the raid then takes about 40 minutes on average.
    const bool isDue = lord.seeks("pvpDefVic") || (serverNow() > nextRaid_ && between(1, 10) == 1);
    const auto comes = [&](const auto& one) {
      return one.second.to == city.tile && one.second.status == TROOP_STATE_ATTACK;
    };
    if (!isDue || city.isProtected() || strength < least || std::ranges::any_of(marches_.all, comes)) return;
    // The least strength also keeps the division below from meeting 0.
    Lord* foe = nearest([&](Lord& one) { return !areAllies(one, lord) && strengthOf(one.soldiers) > least; });
    if (!foe) return;
    // Aims at half of his strength. Against 1000, a foe of 2000 sends a quarter, about 500; one of
    // 500 would need all and sends 0.8, about 400.
    march(*foe, TROOP_STATE_ATTACK, city.tile, std::min(0.8, strength / 2 / strengthOf(foe->soldiers)));
    nextRaid_ = serverNow() + between(20 * hour, 40 * hour);
  }

  /// Nobody wins the throne by waiting there: now and then the strongest of another alliance comes.
  void challenge() {
    const Lord* holder = lord.world.part<Kingdom>().holder();
    // One look in four goes on, and only while he or an ally holds the throne.
    if (!holder || (holder != &lord && !areAllies(*holder, lord)) || between(1, 4) != 1) return;
    Lord* foe = nullptr;
    // Doesn't use nearest, because here strength decides and distance doesn't.
    for (Lord* one : lord.world.lords)
      if (one->isNeighbour() && allianceOf(*one) && !areAllies(*one, lord) && marches_.of(*one).empty() &&
          (!foe || strengthOf(one->soldiers) > strengthOf(foe->soldiers)))
        foe = one;
    if (foe) march(*foe, TROOP_STATE_OCCUPY, Kingdom::throne, 1);
  }

  /// Against a monster near an ally.
  void callRally() {
    if (!allianceOf(lord) || serverNow() < nextRally_) return;
    // Without soldiers the ally's march would give no order at all.
    Lord* ally = nearest([&](Lord& one) { return areAllies(one, lord) && !one.soldiers.empty(); });
    if (!ally) return;
    constexpr int64_t reach = 8;
    const Tile home = land_.cities.at(ally->uid).tile;
    for (int64_t y = -reach; y <= reach; ++y)
      for (int64_t x = -reach; x <= reach; ++x) {
        const Tile tile{home.x + x, home.y + y};
        const Guest guest = land_.guestAt(tile);
        const Value& monster = row("boss_data", guest.monster);
        // The monster must stay for at least another half hour, so that there is time to gather
        // and arrive.
        if (!monster || monster["type"].toInt() == BOSS_OF_RUNES || guest.until < serverNow() + hour / 2)
          continue;
        // Set only when a monster is found; otherwise the next look searches again.
        nextRally_ = serverNow() + between(2 * hour, 5 * hour);
        // The ally opens the rally with half of his soldiers and waits; other neighbours may come
        // through joinRally.
        return march(*ally, TROOP_STATE_RALLY_WAIT, tile, 0.5);
      }
  }

  Land& land_ = lord.world.part<Land>();
  Marches& marches_ = lord.world.part<Marches>();
  bool watches_ = false, isInvited_ = false;
  // A raid by chance can't come within two hours after this object is made, whereas a rally can be
  // called at the first look. 0 in appliedTo_ means no alliance yet.
  int64_t nextRaid_ = serverNow() + 2 * hour, nextRally_ = 0, appliedTo_ = 0;
};

const Registered<Company> company;

}  // namespace
