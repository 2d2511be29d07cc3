// The kinds of places on the map.
#pragma once

#include "world/scene/cells/mapCellBase.h"

class cityMapCell final : public mapCellBase {
 public:
  using mapCellBase::mapCellBase;

 private:
  void refreshKind(const mapCellData& cell) override;
  void showLord(const overLordData& lord);
  void showTitle(const mapCellData& cell);
};

class strongholdMapCell final : public mapCellBase {
 public:
  using mapCellBase::mapCellBase;

 private:
  void refreshKind(const mapCellData& cell) override;
};

/// A fort, with the land around it that its alliance rules.
class fortressMapCell final : public mapCellBase {
 public:
  using mapCellBase::mapCellBase;
  void leave() override;

 private:
  void refreshKind(const mapCellData& cell) override;
  void showManor(const mapCellData& cell);
  void showGeneral(const mapCellData& cell);
  void showCapture(const mapCellData& cell);

  Weak<Node> manor_;
};

/// A post beside a road, which is lit where it stands.
class stationMapCell final : public mapCellBase {
 public:
  using mapCellBase::mapCellBase;
  void leave() override;
  void playBuilt();

 private:
  void refreshKind(const mapCellData& cell) override;
};

class throneMapCell final : public mapCellBase {
 public:
  using mapCellBase::mapCellBase;

 private:
  void refreshKind(const mapCellData& cell) override;
  /// What a strategy does to the throne; those in a row come one after the other.
  void playStrategy();
};
