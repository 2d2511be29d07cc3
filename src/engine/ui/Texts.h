#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "engine/ui/TextId.h"

class Files;

/// Every text that the player reads, by its id, in the current language. The number by which servers and
/// tables call a text stands for its id everywhere (`res/text/numbers.txt`).
class Texts {
 public:
  explicit Texts(Files& files) : files_(files) {}

  /// "cn", "en", "tn" or "yn"; where a language has no text of its own, the English one is shown.
  void setLanguage(std::string language);
  const std::string& language() const { return language_; }
  /// An id without a text is reported and given back as it is.
  const std::string& get(TextId id) { return find(id.name()); }
  /// Files have come or gone: from now on texts are read anew.
  void refresh();
  /// What layouts and drawings say: "@soldOut" is the text of that id, everything else stands as it is.
  std::string written(std::string_view text);
  /// What servers and tables say where a text or its number may stand: "tid90801" is looked up.
  std::string resolve(std::string_view text);

 private:
  const std::string& find(std::string_view id);
  using Lines = std::map<std::string, std::string, std::less<>>;

  void read();
  void read(const std::string& language);
  void read(const std::filesystem::path& folder, const std::filesystem::path& file, Lines& lines) const;
  std::string_view idOf(std::string_view idOrNumber) const;

  Files& files_;
  std::string language_ = "en";
  bool read_ = false;
  Lines texts_, idsOfNumbers_;
};
