/*
 * Declares the window in which a march is put together, with the state that its methods share.
 * plan_ holds the order and the choices; the lists for soldiers and ships report touches through
 * the callbacks given here, which lead back into methods that change plan_ and redraw. The members
 * are initialised from top to bottom, so plan_ has to stay above soldiers_, which is built with
 * plan_.army.
 */
#pragma once

#include "common/army/expedCell.h"
#include "common/army/fillModes.h"
#include "common/army/fleet.h"
#include "common/blocks/TableList.h"
#include "engine/ui/CheckBox.h"
#include "rules/march/MarchPlan.h"
#include "world/march/pets.h"

/// The player chooses who marches, and sees at every touch what comes of it.
class expedLayer final : public View {
 public:
  expedLayer(Node& node, MarchOrder order) : View(node), plan_(std::move(order)) {}

 private:
  void init() override;
  void onEnter() override;

  void showOrder();

  // ---- who goes
  void offerFilling();
  // Runs through shows(); keeps or replaces the soldiers, depending on isHandPicked_ and
  // capacity_.
  void update();
  void refill();
  void takeTeam(int64_t teamId);
  void tellLimit() const;

  void showShips();
  void widenList();
  void fillShip(Row& row, const FleetShip& ship);
  void tapShip(const FleetShip& ship);
  void takeShip(int64_t type);
  void warnOfAmmunition() const;

  void offerPets();
  void takePet(int64_t defId);

  // ---- what comes of it
  void refresh();
  void showForecast();
  void showStamina();
  void showDigs();
  void showStrongholds();

  void warnOfFort();
  void send(MarchPlan::Step from);

  MarchPlan plan_;
  // Set by a touch on the soldier list and by takeTeam(), cleared by refill().
  bool isHandPicked_ = false;  // soldier by soldier, or as a saved army
  // Written by refresh() alone; 0 until the first one.
  int64_t capacity_ = 0;       // that he has seen
  SoldierList soldiers_{*this,
                        "border",
                        {.choice = plan_.army,
                         .limit = [this] { return plan_.limit(); },
                         .changed =
                             [this] {
                               isHandPicked_ = true;
                               refresh();
                             },
                         .overLimit = [this] { tellLimit(); }}};
  TableList<FleetShip> ships_{*this,
                              "Panel_table",
                              "Panel_warship_cell",
                              [this](Row& row, const FleetShip& ship) { fillShip(row, ship); },
                              {.tap = [this](Row&, const FleetShip& ship) { tapShip(ship); }}};
  fillModeMenu& modes_ = viewOn<fillModeMenu>(widget("Panel_Rec"));
  petCell& pet_ = viewOn<petCell>(widget("petBtn"));
  CheckBox& petGoes_ = widget<CheckBox>("petCheckBox");
  // 0 while none is chosen. Whether it goes along is up to petGoes_.
  int64_t chosenPet_ = 0;
  // 0 except while takeTeam() reloads the ships.
  int64_t missedShip_ = 0;  // of a saved army; it can't sail now
};
