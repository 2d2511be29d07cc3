// What the windows of the court share.
#pragma once

#include <memory>
#include <string>

#include "common/View.h"
#include "rules/court.h"

/// On the layout "stock", which the view has under that name.
void showStock(View& view, std::string_view name, const Stock& amounts, std::string_view sign = "");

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
