// What commands can hold. The server asks before it carries one out, so its features never meet amounts below
// zero, lists that name a thing twice, or texts without an end.
#pragma once

#include <string_view>

#include "protocol/Message.h"

/// Why no client can have sent that, as errors.cpp names the reasons; empty if one can.
std::string_view misfit(const Message& command);
