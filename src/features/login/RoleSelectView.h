#pragma once

#include "common/blocks/TableList.h"

/// The roles of the account on all servers: the player changes to another one, or begins a new one.
class RoleSelectView final : public View {
 public:
  using View::View;
  /// As the account server lists them.
  void setData(const Value& roles);

 private:
  void init() override;
  void fill(Row& slot, const Value& role);
  void choose(const Value& role);

  Value roles_;
  GridList<Value> slots_{*this,
                         "ListView_panel",
                         "Panel_temple",
                         [this](Row& slot, const Value& role) { fill(slot, role); },
                         {.tap = [this](Row&, const Value& role) { choose(role); }}};
};
