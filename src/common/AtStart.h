#pragma once

#include <vector>

/// What a feature does as the game starts, before anything is shown: it answers what messages ask for.
///
///   const AtStart answers([] { client().answer(Ask::exileNotice, openExileNotice); });
class AtStart {
 public:
  explicit AtStart(void (*start)()) { all().push_back(start); }
  static void run() {
    for (const auto start : all()) start();
  }

 private:
  static std::vector<void (*)()>& all();
};
