// Without build.h, because the parameters of the table bring their defaults along, which C++ takes only once.
#include "protocol/Message.h"
#include "protocol/fieldNames.h"

namespace build {

namespace {

// Names and values are paired by position. The name is taken before the value is tested, so a
// value that is nothing uses up its own name and the later ones stay aligned: with "id, index" and
// only the second value present, index alone is set.
Message filled(MsgType type, std::string_view names, std::initializer_list<Value> values) {
  Message message{type};
  for (const Value& value : values) {
    const std::string_view name = takeName(names);
    if (value) message.c.set(name, value);
  }
  return message;
}

// Only the content of the inner message is used, so its type does not matter.
Message chat(MsgType type, Value text, Value voiceid, Value seconds) {
  return filled(type, "text, voice", {text, filled(type, "voiceid, seconds", {voiceid, seconds}).c});
}

}  // namespace

#define MESSAGE(name, number)
// The same argument list is turned into text for the names and passed on as the values, so
// renaming a parameter in messages.def renames the field that is sent, apart from one trailing
// underscore, which takeName drops.
#define COMMAND(name, number, server, parameters, ...) \
  Message name parameters { return filled(MsgType::name, #__VA_ARGS__, {__VA_ARGS__}); }
#define INQUIRY(name, number, server, parameters, ...) \
  Inquiry name parameters { return {filled(MsgType::name, #__VA_ARGS__, {__VA_ARGS__})}; }
#include "protocol/messages.def"

Message AUTH_SELECT_COUNTRY(Value id, Value deviceid, int sys) {
  return filled(MsgType::AUTH_SELECT_COUNTRY, "id, deviceid, sys", {id ? id : 1, deviceid, sys});
}

Message CAMOP_CHAT_INFO(Value text, Value voiceid, Value seconds) {
  return chat(MsgType::CAMOP_CHAT_INFO, text, voiceid, seconds);
}
Message CROSS_CHAT_INFO(Value text, Value voiceid, Value seconds) {
  return chat(MsgType::CROSS_CHAT_INFO, text, voiceid, seconds);
}
Message FAMLIY_CHAT_INFO(Value text, Value voiceid, Value seconds) {
  return chat(MsgType::FAMLIY_CHAT_INFO, text, voiceid, seconds);
}
Message WORLD_CHAT_INFO(Value text, Value voiceid, Value seconds) {
  return chat(MsgType::WORLD_CHAT_INFO, text, voiceid, seconds);
}

}  // namespace build
