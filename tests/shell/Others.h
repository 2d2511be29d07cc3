// Lords whom nobody plays, and what they do while somebody else does.
#pragma once

#include <algorithm>
#include <initializer_list>

#include "practice/Alliances.h"
#include "practice/Marches.h"
#include "practice/features/Kingdom.h"
#include "protocol/build.h"
#include "protocol/codes.h"
#include "tables/goods.h"

/// They do the same again and again, for each window that is open meanwhile.
class Others {
 public:
  // The lord must be in an alliance already, and Tovar, Vilgard and Itzel must exist in his world,
  // since the members below look them up at once and hold on to them.
  explicit Others(Lord& lord) : lord_(lord) {}

  /// Things are as before: `lord` leads his alliance, in which some wait for others, and is king.
  void begin() {
    // Refilled before each round, because act() spends goods and sends riders out; marches still
    // under way from the last round are ended. The captive gives no orders and needs nothing.
    for (Lord* one : {&ally_, &friend_, &foe_, &stranger_}) {
      one->give(
          {{GEMS, 100'000}, {FOOD, 5'000'000}, {WOOD, 5'000'000}, {STONE, 5'000'000}, {GOLD, 5'000'000}});
      one->soldiers[rider] = 9000;
      for (const March* march : marches_.of(*one)) marches_.comeHome(march->id);
    }
    // Takes the throne back from the ally, whom act() made king.
    reign(lord_);
    // act() throws the friend out, so he has to be brought back. This comes before the
    // appointment, which needs the ally to be a member.
    for (Lord* one : {&ally_, &friend_})
      if (allianceOf(*one) != own_.uid) alliances_.join(*one, own_);
    alliances_.appoint(ally_, VICE_CHIEF);
    // Both applied in the last round, and the applicant was let in. They have to be outside again
    // to apply once more.
    for (Lord* one : {&applicant_, &stranger_})
      if (allianceOf(*one)) alliances_.leave(*one);
    // Closed, so that the application below waits until act() answers it.
    own_.isOpen = false;
    own_.points = 1000;
    own_.published.clear();
    own_.techs.clear();
    // The techs were just cleared, so work on them that is still running must not finish later.
    for (Lord* one : alliances_.members(own_))
      one->jobs.remove_if([](const Lord::Job& job) { return job.end == MsgType::FAMILY_FINISH_UPDATING; });
    // Both places go back to their old owners: act() gives the first to the foe and the second to
    // the ally.
    land_.take({600, 500}, &ally_);
    land_.take({550, 450}, nullptr);
    // Gives act() a captive to send into exile.
    land_.capture(captive_, own_.uid);
    order(applicant_, {build::FAMILY_APPLY(own_.uid)});
    // Building comes first, as help is asked for that very building. act() later cancels it and
    // deletes the mark at 600, 500, so both must be there by then.
    order(ally_, {build::CITY_BUILDING_UPLEVEL(2001, 4, 0), build::FAMILY_HELP(2001),
                  build::FAMILY_MARK_ADD(600, 500, 1, "Here", "Come")});
    world_.poll();
  }
  /// One of them has taken the throne.
  bool hasKing() const { return world_.part<Kingdom>().king() == &ally_; }
  /// All that a player may see others do.
  void act() {
    // The first turn is odd. Names, flags and texts alternate between two values, so that each
    // round changes what the one before had set.
    const bool isOdd = ++turn_ % 2;
    order(ally_, {
                     build::FAMILY_NOTICE_EDIT(1, isOdd ? "Golden Tide" : "Silver Tide"),
                     build::FAMILY_NOTICE_EDIT(2, isOdd ? "GLD" : "SLV"),
                     build::FAMILY_NOTICE_EDIT(3, isOdd ? "Gather at the north" : "Stay at home"),
                     build::FAMILY_SET_RESTRI(isOdd ? 12 : 15, 150'000),
                     build::ALLIANCE_SETTING_LANGUAGE(isOdd ? 2 : 1),
                     build::ALLIANCE_SETTING_FLAG(isOdd ? 7 : 3),
                     build::ALLIANCE_POLICY_PUBLISH(1),
                     build::FAMILY_APPLY_INVITE(applicant_.uid, 1),
                     build::FAMILY_KICK(friend_.uid),
                     build::MSG_EXILE(captive_.uid),
                     build::WORLD_MARK_DELETE(600, 500, 1),
                     build::FAMILY_MARK_ADD(601, 500, 1, "There", "Go"),
                     build::MSG_ALLIANCE_TECH_TAG(isOdd ? 5101 : 5201),
                     build::CITY_BUILDING_CANCEL(2001),
                     build::FAMILY_HELP_ALL(),
                     march(ally_, home(lord_), TROOP_STATE_REINFORCE),
                     march(ally_, home(foe_), TROOP_STATE_RALLY_WAIT),
                     build::FAMLIY_CHAT_INFO("Good morning, friends"),
                     build::CHANGE_HEAD(isOdd ? 4 : 3),
                     build::LORD_RENAME(isOdd ? "Frida" : "Tovar"),
                     build::UPDATE_ROLE_TITLE(isOdd ? 2 : 1),
                     build::CHAT_MAIL(lord_.name, "Hello", "How are you?"),
                 });
    // Read only now, when the friend is out and the applicant is in, so that the giver is somebody
    // who is a member at this moment.
    const auto members = alliances_.members(own_);  // they rest after it
    // Another member gives each time: turn 1 takes index 0, turn 3 index 1, turn 5 index 2, and so
    // on round the list.
    if (isOdd) order(*members[turn_ / 2 % members.size()], {build::FAMILY_TECH_GIVEN(51, FOOD, 1)});
    order(foe_, {march(foe_, home(lord_), TROOP_STATE_RALLY_WAIT),
                 march(foe_, home(lord_), TROOP_STATE_ATTACK), build::WORLD_MAP_SPY(lord_.x, lord_.y)});
    order(stranger_, {build::FAMILY_APPLY(own_.uid), build::WORLD_CHAT_INFO("Good morning")});
    land_.take({550, 450}, &ally_);
    land_.take({600, 500}, &foe_);
    // Has to stand before the orders below, which only a king may give.
    reign(ally_);
    order(ally_, {build::KINGDOM_CHANGE_MOTTO(isOdd ? "Nobody goes hungry." : "Everybody works."),
                  build::KINGDOM_ADMIN_OFFICER(lord_.name, 4, 1),
                  build::KINGDOM_GIVEN_ITEM(lord_.name, 24'000, 1, 1, 1),
                  build::KINGDOM_NATIONAL_POLICY_PUBLISH(2, "", 1)});
    world_.poll();
  }

 private:
  // The kind of soldier that all marches here are made of; begin() hands out 9000 of them and each
  // march takes 300.
  static constexpr int64_t rider = 103;
  static void order(Lord& who, std::initializer_list<Message> orders) {
    for (const Message& order : orders) {
      // The verdict is shared and outlives an order, so without this one refusal would be blamed
      // on all that follow. An order must be both understood and not refused; a failure is noted
      // and the rest still go out.
      verdict().refused = false;
      EXPECT_TRUE(who.hear(order) && !verdict().refused) << who.name << "'s " << msgName(order.t);
    }
  }
  void reign(Lord& king) {
    Kingdom& kingdom = world_.part<Kingdom>();
    // Nothing is reset if he reigns already, so the stock and what was published stay as they are.
    if (kingdom.king() == &king) return;
    // Replaces all offices, not just the throne: officers named under the former king are gone.
    kingdom.officers = {{Kingdom::KING, &king}};
    kingdom.published.clear();
    kingdom.isMottoFree = true;
    kingdom.stock.fill(1'000'000);
    world_.tell(MsgType::WORLD_THRONE_CREATE, kingdom.told());
    // Both are counted anew, since one may lose what the throne gives and the other gain it.
    for (Lord* one : {&lord_, &ally_}) one->recount();
  }
  Tile home(const Lord& one) const { return land_.cities.at(one.uid).tile; }
  Message march(const Lord& who, Tile to, int64_t status) const {
    const Value army = Value::list({Value::table({{"id", rider}, {"num", 300}})});
    constexpr int64_t minutes = 30;
    return build::WORLD_ARMY_DP(home(who).x, home(who).y, to.x, to.y, status, army, 0, 0, 0, minutes);
  }
  /// The last but so many in that alliance; 0: in none.
  Lord& memberOf(int64_t alliance, size_t before = 0) const {
    std::vector<Lord*> all;
    std::ranges::copy_if(world_.lords, std::back_inserter(all),
                         [&](const Lord* one) { return allianceOf(*one) == alliance && one->isNeighbour(); });
    // Counted from the end: of three lords, 0 gives index 2 and 1 gives index 1. With too few
    // lords the unsigned difference wraps to a huge number, and at() throws rather than handing
    // out a wrong lord.
    return *all.at(all.size() - 1 - before);
  }

  // The order of these members matters: each initialiser uses those above it, down to memberOf(),
  // which needs world_ and own_.
  Lord& lord_;
  World& world_ = lord_.world;
  Alliances& alliances_ = world_.part<Alliances>();
  Land& land_ = world_.part<Land>();
  Marches& marches_ = world_.part<Marches>();
  Alliance& own_ = *alliances_.of(lord_);
  // Looked up by name only once, so ally_ stays the same lord when act() renames him to Frida.
  Lord &ally_ = *world_.lordNamed("Tovar"), &foe_ = *world_.lordNamed("Vilgard"),
       &captive_ = *world_.lordNamed("Itzel");
  // The last and the last but one without an alliance, so applicant and stranger are never the
  // same lord.
  Lord &friend_ = memberOf(own_.uid), &applicant_ = memberOf(0), &stranger_ = memberOf(0, 1);
  size_t turn_ = 0;
};
