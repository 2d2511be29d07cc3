#pragma once

#include "common/View.h"

class AnimNode;
class mAnimation;
struct worldTroopData;

/// An army as it walks over the map: its lord, who goes along, and how long it still takes. Where it is, is
/// the business of MarchLines.
class troopMartix final : public View {
 public:
  troopMartix(Node& node, std::shared_ptr<const worldTroopData> march)
      : View(node), march_(std::move(march)) {}

  /// It walks from one point of the map to another.
  void turn(Vec2 from, Vec2 to);
  void showMarchOpt();

 private:
  void init() override;
  mAnimation& walker(const std::string& name, int64_t z);
  void addSoldiers();
  void addLoadBar(const Value& look);

  const std::shared_ptr<const worldTroopData> march_;
  Weak<Node> options_;
  mAnimation *lord_ = nullptr, *follower_ = nullptr;
  std::vector<std::pair<mAnimation*, std::string>> others_;  // and their places around the lord
  AnimNode* dust_ = nullptr;
  Vec2 from_, to_;
};
