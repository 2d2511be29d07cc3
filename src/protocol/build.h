// One function for each command to a server, named like its message type:
//
//   sendCommand(build::CITY_P_SOLDIER(soldier, amount, plot));
//
// Most come from the rows of messages.def; look there for what a command takes. Where the
// argument is nothing, the field is left out.
#pragma once

#include "protocol/Message.h"

namespace build {

#define MESSAGE(name, number)
#define COMMAND(name, number, server, parameters, ...) Message name parameters;
#define INQUIRY(name, number, server, parameters, ...) Inquiry name parameters;
#include "protocol/messages.def"

// ---- The content is the record itself, not a copy.
inline Message AUTH_SIGN_LOGIN(Value login) { return {MsgType::AUTH_SIGN_LOGIN, login}; }
inline Message AUTH_SIGN_RELOGIN(Value login) { return {MsgType::AUTH_SIGN_RELOGIN, login}; }
inline Message FAMILY_CAPTIVE_REVERT(Value captive) { return {MsgType::FAMILY_CAPTIVE_REVERT, captive}; }
inline Message MSG_SAVE_ARMY_TEAM(Value team) { return {MsgType::MSG_SAVE_ARMY_TEAM, team}; }
inline Message PVP_FORMATION_SET(Value formation) { return {MsgType::PVP_FORMATION_SET, formation}; }

/// `id`: the culture, the first if there is none. `sys`: 0 on Android, 1 on iOS, 2 elsewhere.
Message AUTH_SELECT_COUNTRY(Value id, Value deviceid, int sys);

// ---- A line of chat, typed or spoken.
Message CAMOP_CHAT_INFO(Value text, Value voiceid = {}, Value seconds = {});
Message CROSS_CHAT_INFO(Value text, Value voiceid = {}, Value seconds = {});
Message FAMLIY_CHAT_INFO(Value text, Value voiceid = {}, Value seconds = {});
Message WORLD_CHAT_INFO(Value text, Value voiceid = {}, Value seconds = {});

}  // namespace build
