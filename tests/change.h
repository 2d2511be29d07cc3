#pragma once

/// A test prepares what the player has: change(user()).lv = 3;
template <class State>
State& change(const State& state) {
  return const_cast<State&>(state);
}
