// Looks for messages that harm the client. An input is what a server says, in the form of practice/data/day,
// so that one that does harm can be read, and replayed by giving its file as the argument.
#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <vector>

#include "model/PlayerData.h"
#include "tests/model/SilentPlayer.h"
#include "tests/model/nonsense.h"

namespace {

std::vector<Message> read(std::string_view text) {
  std::vector<Message> messages;
  while (!text.empty()) {
    const size_t end = std::min(text.find('\n'), text.size());
    const Value line = parseJson(text.substr(0, end));
    for (const auto& [name, content] : line.fields())
      if (auto type = msgNamed(name); type && type != MsgType::ACTIVITY_CROSS_APPLY_AUTH)
        messages.push_back({*type, content});
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return messages;
}

/// The value with one thing in it changed.
Value changed(const Value& value, Nonsense& nonsense) {
  auto& random = nonsense.random;
  if (value.size() == 0 || random() % 5 == 0) return nonsense.value(1);
  Value copy = value.copy();
  const size_t place = random() % value.size();
  if (value.kind() == Value::Kind::list) {
    copy.set(place, changed(value[place], nonsense));
    return copy;
  }
  size_t at = 0;
  for (const auto& [key, field] : value.fields())
    if (at++ == place) random() % 4 ? copy.set(key, changed(field, nonsense)) : copy.remove(key);
  if (random() % 4 == 0) copy.set(nonsense.key(), nonsense.value(1));
  return copy;
}

}  // namespace

extern "C" {

int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static SilentPlayer& player = *new SilentPlayer;  // to the very end
  player.beginAnew();
  for (Message& message : read({reinterpret_cast<const char*>(data), size}))
    player.model.dispatchMsg(std::move(message), SERVER_MAIN);
  player.engine.clock.wind(1);
  player.engine.update();

  player.model.dispatchMsg({MsgType::ROLE_OUT_INFO, Value::table({{"food", 12}})}, SERVER_MAIN);
  if (user().foodPer != 12) std::abort();
  return 0;
}

size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t most, unsigned int seed) {
  Nonsense nonsense(seed);
  auto& random = nonsense.random;
  auto messages = read({reinterpret_cast<const char*>(data), size});
  const size_t place = messages.empty() ? 0 : random() % messages.size();
  switch (messages.empty() ? 0 : random() % 8) {
    case 0:
      messages.insert(messages.begin() + ptrdiff_t(place), {nonsense.type(), nonsense.value()});
      break;
    case 1:
      messages.erase(messages.begin() + ptrdiff_t(place));
      break;
    case 2:
      std::swap(messages[place], messages[random() % messages.size()]);
      break;
    case 3:
      messages[place].t = nonsense.type();
      break;
    case 4:  // short inputs run faster
      messages.resize((place + messages.size()) / 2);
      break;
    default:
      messages[place].c = changed(messages[place].c, nonsense);
  }
  size_t written = 0;
  for (const Message& message : messages) {
    const std::string line = toJson(Value::table({{msgName(message.t), message.c}})) + "\n";
    if (written + line.size() > most) break;
    std::copy(line.begin(), line.end(), data + written);
    written += line.size();
  }
  return written;
}

// Tells the fuzzer which code has run. The compiler calls the first name, which the fuzzer's own library
// takes for an older form and refuses; the linker turns such calls into this one.
__attribute__((section("__libfuzzer_extra_counters"))) uint8_t reached[1 << 17];
void __wrap___sanitizer_cov_trace_pc();
void __wrap___sanitizer_cov_trace_pc() {
  uint8_t& times = reached[reinterpret_cast<uintptr_t>(__builtin_return_address(0)) % sizeof reached];
  if (times < 255) ++times;
}
}
