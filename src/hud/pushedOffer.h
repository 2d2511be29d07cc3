#pragma once

#include "common/View.h"

/// An advice of the server may bring an offer along, which "panel_gift" of its window shows and leads to.
/// `push`: the content of MSG_GIFT_PUSH.
void showPushedOffer(View& window, const Value& push);

/// False in the city, where such advice is followed; elsewhere the way there is pointed out.
bool pointHome();
