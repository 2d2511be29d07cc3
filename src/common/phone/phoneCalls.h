// What the game tells the phone's own side at certain moments of play, and what follows from it. On Apple's
// phones its app controller hears of them; elsewhere nothing happens unless said.
#pragma once

#include <string>

#include "engine/core/lifetime.h"
#include "protocol/Value.h"

void sdkAnalyticsInit();
void sdkOnRegister(const Value& account);
void sdkOnLogin(const Value& account);
/// Other phones report it as an event of that name.
void sdkOnCreateRole(const Value& name);
void sdkOnPay(const Value& account, const Value& orderId, const Value& amount, const Value& currencyType,
              const Value& payType);
/// The number by which advertisers know this phone; "NAN" where there is none.
std::string getIdfa();

/// Starts the whole app anew, once the player has had time to read why.
void restartAppLater();
/// The player comes back to the game. If he has shared something for a promotion, the server hears of it.
void onShareReturn();
/// The phone's back key: closes the help page, or asks whether to leave the game.
void askExitGame();

// ---- the store of Apple's phones; a desktop has a scripted one (Phone::answers)
/// Whether it sells that product.
void requestProducts(const std::string& productId, Owned<void(bool found)> done);
/// The player pays, or not; the receipt proves it.
void requestPayment(const std::string& productId, Owned<void(bool paid, const std::string& receipt)> done);
