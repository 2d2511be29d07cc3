/*
 * Runs a node's flight as one sequence that ends by removing it, so the caller has nothing to
 * clean up.
 */
#include "common/effects/flyAway.h"

void flyAway(Node& parent, std::unique_ptr<Node> thing, Vec2 from, Flight flight) {
  thing->setPosition(from);
  thing->setVisible(flight.wait <= 0);
  thing->run(Action::sequence(
      {Action::delay(flight.wait), Action::show(), std::move(flight.way), Action::removeSelf()}));
  parent.add(std::move(thing), flight.z);
}
