// What the player's state needs of the game around it. `common` implements it; tests record the calls.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/lifetime.h"
#include "engine/ui/TextId.h"
#include "protocol/Value.h"

enum class Ask : int;  // its values stand in Ask.h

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

  /// Keeps the player from doing anything until what it returns has ended.
  [[nodiscard]] virtual std::shared_ptr<void> wait() = 0;

  virtual Value ask(Ask what, const Value& with = {}) = 0;
};

Host& host();
