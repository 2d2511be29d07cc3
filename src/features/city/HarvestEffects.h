#pragma once

#include <memory>

#include "city/CityPart.h"
#include "model/records/items.h"

class Text;
class resMoudle;
struct packageData;

/// The resources of the city, by the numbers that the server gives them.
enum ResourceKind : int64_t { RES_FOOD = 1, RES_WOOD, RES_STONE, RES_GOLD };

/// Shows where goods come from and where they go: from farms, quarries, lumber camps and resource spots to
/// the HUD, and from the market into the bag.
class HarvestEffects final : public CityPart {
 public:
  using CityPart::CityPart;

  /// The HUD's picture of a resource grows and shrinks once.
  void pulseResIcon(int64_t kind);
  /// Icons fly from a spot that is being harvested. The server tells how much it was with the stock.
  void flySpotIcons(resMoudle& spot);

 private:
  void init() override;
  void onShow() override;
  void onHarvest(const Value& list);
  void showSpotGain();
  void showHarvestGain(Node& parent, Vec2 at, int64_t amount);
  void showHarvestTotal(int64_t kind, int64_t amount);
  void flyResIcons(int64_t kind, Node& source);
  std::unique_ptr<Text> gainText(int64_t amount);
  Vec2 middleOf(const Node& source) const;

  void onPackageUpdate();
  void playPackageAni(const Value& award, double wait);

  Weak<resMoudle> spot_;  // its gain is still to be told
  int64_t stock_ = 0;     // what the player had of its resource
  double tappedAt_ = 0;
  std::shared_ptr<const packageData> caravan_;
};
