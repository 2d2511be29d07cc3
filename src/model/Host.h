// What the player's state needs of the game around it. `common` implements it; tests record the calls.
#pragma once

#include <any>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/lifetime.h"
#include "engine/ui/TextId.h"
#include "protocol/Value.h"

/// What one part of the game may ask of another, or tell it, with the types of what it carries. They stand in
/// Ask.h.
template <class Signature>
struct Question {};

class Host {
 public:
  virtual ~Host() = default;

  /// The text of that id in the player's language, its places filled in turn.
  virtual std::string text(TextId id, const std::vector<std::string>& arguments = {}) = 0;
  /// A text as the server sends it. Mode 0: as it stands; 1 and 2: an id with its arguments
  /// ("tid91023@tid90608@12"); 3: the same as a list; 4: a text with ids in it.
  virtual std::string resolveTextByMode(const Value& text, int64_t mode) = 0;

  /// `colour`: six hexadecimal digits; the usual one if empty.
  virtual void showTip(const std::string& text, std::string_view colour = {}) = 0;
  /// The box has a Cancel button too if `cancel` is set; `answer` hears whether it was OK.
  virtual void showConfirm(const std::string& text, Owned<void(bool ok)> answer = {},
                           bool cancel = false) = 0;

  /// A message has changed the player's state, and all who listen have heard it.
  virtual void heard() {}

  /// Keeps the player from doing anything until what it returns has ended.
  [[nodiscard]] virtual std::shared_ptr<void> wait() = 0;

  /// Where nobody answers, nothing happens.
  template <class R, class... A>
  R ask(const Question<R(A...)>& what, std::type_identity_t<A>... with) {
    const auto* answer = std::any_cast<Owned<R(A...)>>(&answers_[&what]);
    return answer ? (*answer)(std::move(with)...) : R();
  }
  /// A scene or a feature answers while its life lasts. Replaces an earlier answer.
  template <class R, class... A>
  void answer(const Question<R(A...)>& what, std::type_identity_t<Owned<R(A...)>> f) {
    answers_[&what] = std::move(f);
  }
  /// Whether anybody answers now.
  template <class R, class... A>
  bool answers(const Question<R(A...)>& what) {
    const auto* answer = std::any_cast<Owned<R(A...)>>(&answers_[&what]);
    return answer && answer->life();
  }

 private:
  std::map<const void*, std::any> answers_;  // by question
};

Host& host();
