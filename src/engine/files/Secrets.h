// Passwords and tokens, kept by the desktop's secret service or, where none answers, in a file that only the
// user can read.
#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/lifetime.h"
#include "engine/files/Files.h"
#include "engine/files/Settings.h"

class Secrets {
 public:
  using Reader = Owned<void(const std::string&)>;

  /// A service that takes longer than `patience` to look something up is taken for absent; with none at all
  /// it is left alone, for tests and demos.
  explicit Secrets(const Files& files, std::chrono::milliseconds patience = std::chrono::seconds(3));
  Secrets(const Secrets&) = delete;
  ~Secrets();

  /// Hands over the value as soon as it is known, which may be at once; an absent one is empty.
  void read(std::string_view key, Reader then = {});
  /// The value if it is known by now, since it has been read or written.
  std::string value(std::string_view key) const;
  /// An empty value removes the secret.
  void write(std::string_view key, std::string value);

  /// Once a frame: hears what the secret service answers.
  void poll();

 private:
  struct Call;  // a question to the secret service
  struct Entry {
    std::optional<std::string> value;
    bool unsaved = false;
    std::vector<Reader> readers;
    Call* call = nullptr;  // one at a time
  };

  void ask(const std::string& key, Entry& entry);
  void answered(const Call& call, std::optional<std::string> value);
  void giveUp(Call& call);
  void tell(Entry& entry);

  std::string folder_;  // tells apart players with folders of their own
  Settings file_;       // what it holds is newer than what the service has
  std::chrono::milliseconds patience_;
  bool desktop_;  // whether the secret service is used
  std::map<std::string, Entry, std::less<>> entries_;
};
