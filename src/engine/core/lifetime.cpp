/*
 * Creates the shared flag behind weak handles on first demand and clears it when the object ends.
 */
#include "engine/core/lifetime.h"

Living::~Living() { end(); }

Life Living::life() const {
  if (!life_.alive_) life_.alive_ = std::make_shared<bool>(true);
  return life_;
}

void Living::end() {
  // Makes the flag if nobody has asked yet, so later handles find it cleared.
  life();
  *life_.alive_ = false;
}
