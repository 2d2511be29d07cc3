// The lord's page: his name, his pictures and titles.
#include <algorithm>

#include "practice/Feature.h"
#include "practice/Land.h"
#include "practice/features/Map.h"
#include "practice/tables.h"
#include "protocol/codes.h"

namespace {

class Profile final : public Feature {
 public:
  explicit Profile(Lord& owner) : Feature(owner) {
    using enum MsgType;
    on(ROLE_INFO, &Profile::enter);
    on(ROLE_DATELINE_DATA, [this](const Value&) { lord.signIn(); });
    on(LORD_RENAME, [this](const Value& c) { rename(c["name"].toText()); });
    on(GET_HEAD_LIST, [this](const Value&) { tellPictures(GET_HEAD_LIST, heads()); });
    on(GET_LORD_IMAGE_LIST, [this](const Value&) { tellPictures(GET_LORD_IMAGE_LIST, images()); });
    on(CHANGE_HEAD, [this](const Value& c) { choose(lord.head, c["id"], heads(), CHANGE_HEAD); });
    on(CHANGE_LORD_IMAGE,
       [this](const Value& c) { choose(lord.image, c["id"], images(), CHANGE_LORD_IMAGE); });
    on(SHOW_VIP_MSG, &Profile::showVip);
    on(MSG_TITLE_LIST, &Profile::tellTitles);
    on(UPDATE_ROLE_TITLE, &Profile::wearTitle);

    on(ROLE_BINDING_OTHER_ACCOUNT, &Profile::bind);
    on(ROLE_BINDING_GET_AWARD, &Profile::rewardBinding);
    onWeb("/google/bindings", [this](const WebQuery&) { return bindings(); });
    on(MSG_WE_CHAT_CODE, [this](const Value&) {
      lord.tell(MSG_WE_CHAT_CODE, {{"code", "K" + std::to_string(lord.uid * 7919 + 40'000)}});
    });
  }
  /// Whatever takes long teaches him much.
  void hearOf(const Deed& deed) override {
    constexpr double seconds = 10;  // for each point
    if (const auto learnt = int64_t(deed.seconds / seconds)) lord.give({{EXPERIENCE, learnt}});
  }
  /// His level and his title.
  void grant(Bonuses& grant) const override {
    grant.addAll(row("level", lord.level)["ext"]);
    grant.addAll(row("role_title", lord.title)["property"]);
  }

 private:
  void enter(const Value& c) {
    constexpr int64_t again = -1;
    lord.goesOn = c["opt"].toInt() == again;
    lord.signIn();
    lord.goesOn = false;
    lord.tell(MsgType::ROLE_INFO, with(lord.told(), {{"opt", c["opt"]}}));
  }

  // ---- pictures of himself, as role_head and role_image describe who gets them
  std::vector<int64_t> heads() const {
    constexpr int64_t heroesOfWar = 9, guests = 13, ofEach[] = {4, 3};
    std::vector<int64_t> heads{1, 2, 3, 4, 5, 6, 7, 8};
    const auto add = [&](int64_t first, int64_t most, Deed::Kind kind) {
      for (int64_t i = 0; i < std::min(most, lord.done(kind).times); ++i) heads.push_back(first + i);
    };
    add(heroesOfWar, ofEach[0], Deed::triumphed);
    add(guests, ofEach[1], Deed::bought);
    return heads;
  }
  std::vector<int64_t> images() const {
    constexpr int64_t leastVip = 10;
    std::vector<int64_t> images{1, 2, 3, 4, 5};
    if (lord.vipLevel >= leastVip) images.insert(images.end(), {6, 7});
    if (lord.done(Deed::enthroned).times) images.push_back(8);
    return images;
  }
  void tellPictures(MsgType answer, const std::vector<int64_t>& ids) const {
    Value list = Value::list();
    for (const int64_t id : ids) list.push(Value::table({{"id", id}}));
    lord.tell(answer, {{"list", list}});
  }
  void choose(int64_t& picture, const Value& id, const std::vector<int64_t>& his, MsgType answer) const {
    if (!std::ranges::count(his, id.toInt())) return lord.refuse("CANT_EQUIP");
    picture = id.toInt();
    lord.tell(answer, {{"id", id}});
  }
  void showVip(const Value& c) {
    lord.showVip = c["show"].toBool();
    lord.tell(MsgType::SHOW_VIP_MSG, c);
  }
  void rename(const std::string& name) {
    constexpr int64_t card = 1, gems = 200, bad = 202, taken = 407, poor = 408;
    const auto refuse = [&](int64_t why) { lord.tell(MsgType::LORD_RENAME, {{"alertId", why}}); };
    if (!isName(name)) return refuse(bad);
    if (lord.world.lordNamed(name)) return refuse(taken);
    if (!lord.updateName) {
      const std::pair price = lord.owned(ITEM_RENAME) ? std::pair(int64_t(ITEM_RENAME), card)
                                                      : std::pair(int64_t(PAID_GEMS), gems);
      if (lord.owned(price.first) < price.second) return refuse(poor);
      lord.give({{price.first, -price.second}});
    }
    lord.name = name;
    lord.updateName = false;
    lord.tell(MsgType::LORD_RENAME, {{"name", true}, {"updateName", 0}});
    showAnew(lord);
  }

  DeedSum done(Deed::Kind kind, int64_t what = 0) const {
    const auto known = lord.deeds.find(kind);
    if (known == lord.deeds.end() || !known->second.contains(what)) return {};
    return known->second.at(what);
  }
  int64_t looks(int64_t type) const {
    int64_t sum = 0;
    for (const auto& [skin, look] : lord.looks) sum += row("city_skin", skin)["type"].toInt() == type;
    return sum;
  }
  /// As role_title describes them: one for each ten levels, and what deeds have won. The one that he wears
  /// stays his, even if he has lost what it stands for.
  std::vector<int64_t> titles() const {
    enum Look { ofCity = 1, companion = 3, rider };
    const bool isWon[] = {lord.level >= 10,
                          lord.level >= 20,
                          lord.level >= 30,
                          lord.level >= 40,
                          lord.level >= 50,
                          done(Deed::rallied, TROOP_STATE_RALLY_WAIT_3).times > 0,
                          lord.world.part<Land>().sizeOf(lord) >= 50,
                          done(Deed::marched, TROOP_STATE_REINFORCE).times >= 100,
                          1 + looks(ofCity) >= 5,  // with the one that all have
                          looks(companion) >= 3,
                          done(Deed::dug).count >= 200,
                          looks(rider) >= 3};
    std::vector<int64_t> titles;
    for (int64_t title = 1; const bool won : isWon) {
      if (won || title == lord.title) titles.push_back(title);
      ++title;
    }
    return titles;
  }
  void tellTitles() const {
    Value list = Value::list();
    for (const int64_t id : titles()) list.push(Value::table({{"id", id}, {"duration", 0}}));
    lord.tell(MsgType::MSG_TITLE_LIST, {{"list", list}});
  }

  void wearTitle(const Value& c) {
    if (!std::ranges::count(titles(), c["title"].toInt())) return lord.refuse("TITLE_NOT_FOUND");
    lord.title = c["title"].toInt();
    lord.tell(MsgType::UPDATE_ROLE_TITLE, c);
    lord.recount();
    showAnew(lord);
  }

  // ---- another account by which he signs in
  void bind(const Value& c) {
    isBound_ = !c["token"].toText().empty();
    lord.tell(MsgType::ROLE_BINDING_OTHER_ACCOUNT, {{"result", isBound_}, {"binding", isBound_}});
  }
  Value bindings() const {
    const Value kinds = isBound_ ? Value::list({1}) : Value::list();
    return Value::table({{"rs", 1}, {"cn", Value::table({{"binding", isBound_}, {"bdList", kinds}})}});
  }
  void rewardBinding() {
    if (!isBound_ || lord.bindingReward) return lord.refuse("NOT_GET_REWARD_CONDITION");
    lord.bindingReward = true;
    lord.give({{GEMS, 500}});
    lord.tell(MsgType::ROLE_BINDING_GET_AWARD, {{"bindingReward", true}});
  }

  void keep(Memory& memory) override { memory("isBound", isBound_); }
  bool isBound_ = false;
};

const Registered<Profile> profile;

}  // namespace
