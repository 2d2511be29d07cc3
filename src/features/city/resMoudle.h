#pragma once

#include <memory>

#include "common/View.h"
#include "engine/ui/Button.h"
#include "model/records/resources.h"

class cityView;

enum SpotState : int64_t { RES_STATE_IDEL = 1, RES_STATE_WORK = 2, RES_STATE_EXHAUSTED = 3 };

/// An orchard or a mine in the city. The player sends workers, and later collects what they have gathered.
class resMoudle final : public View {
 public:
  resMoudle(Node& node, cityView& city) : View(node), city_(city) {}

  void initWithData(std::shared_ptr<const randResourceData> record);
  /// Workers of a spot that was being worked before the city was seen are there at once.
  void setSpotState(int64_t state, bool before = false);
  int64_t getSpotState() const { return state_; }
  int64_t getToftId() const { return data_->place; }
  const randResourceData& data() const { return *data_; }
  Vec2 getWorkPoint() const { return node().box().centre(); }

  Image& icon = widget<Image>("icon");  // lit while the option menu is open
  Button& optBtn = widget<Button>("optBtn");
  Button& gainBtn = widget<Button>("gainBtn");
  Image& gain_img = widget<Image>("gain_img");

 private:
  struct Kind;
  const Kind& kind() const;
  void init() override;
  void openMenu();
  void sendWorkers();
  void collect();
  void showGain(bool on);
  void showGainSoon();
  void callWorkers(bool walk);

  cityView& city_;
  std::shared_ptr<const randResourceData> data_;
  int64_t state_ = RES_STATE_IDEL;
  Timer gainTimer_;
};
