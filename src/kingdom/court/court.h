// What the windows of the court share. A policy and an office are rows of their tables, as a `Value`.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "common/View.h"
#include "model/CfgStore.h"

/// Food, wood, stone and gold.
using Stock = std::array<int64_t, 4>;
template <class Holder>
Stock stockOf(const Holder& holder) {
  return {holder.food, holder.wood, holder.stone, holder.gold};
}
Stock stockOf(const Value& c);
/// Of the kingdom; nothing before the server has told.
Stock treasuryStock();
/// On the layout "stock", which the view has under that name.
void showStock(View& view, std::string_view name, const Stock& amounts, std::string_view sign = "");

std::string officeName(const Value& id);
/// "1,2" as a table has it.
std::vector<int64_t> idsOf(const Value& list);
std::string policyIcon(const Value& policy);

// ---- the pages of the hall; what they show has arrived
std::unique_ptr<Node> makeOfficers();
std::unique_ptr<Node> makeTreasury();
std::unique_ptr<Node> makePolicies();

// ---- and what they open
/// `office`: {id, buffId}.
void openAppointment(const Value& office);
/// Something of the player's for the treasury.
void openDonation();
/// What the king gives away from it.
void openRoyalGift();
