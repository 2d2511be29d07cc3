#pragma once

#include "common/View.h"
#include "engine/map/Tile.h"
#include "engine/net/Http.h"

class richTextLabel;

/// What somebody said, in a chat or a letter.
struct Speech {
  std::string name, alliance;  // of the speaker; "[TIDE][Leader]"
  bool mine = false;           // the player's own words stand on the right
  Value head;                  // a ROLE_HEAD id; nobody's face without one
  int64_t flag = 0, title = 0, vip = 0;
  std::string office;
  double time = 0;     // seconds
  std::string markup;  // as it is drawn
  std::string text;    // as it can be translated; empty where that makes no sense
  /// Where its translation is kept, if it outlasts the row.
  std::shared_ptr<std::string> translation;
};

/// A player's words as markup: nothing in them is markup of its own, a place is a link.
std::string wordsOf(const std::string& text, std::string_view colour = "f2ead8");

/// Asks whether to go there.
void visitPlace(Tile place);

/// A line with the speaker's face, as high as its text needs.
class speechRow final : public View {
 public:
  using View::View;
  /// `tap` hears of taps beside links.
  void show(const Speech& speech, double width, Callback<void()> tap = {});
  /// The place that the words name.
  std::optional<Tile> place() const;

 private:
  void translateWords();
  void showTranslation(const std::string& text);
  void fit();

  Speech speech_;
  double width_ = 0;
  richTextLabel *words_ = nullptr, *translated_ = nullptr;
  HttpRequest translation_;
};

/// A new row at the end of a list.
speechRow& addSpeech(Node& list, const Speech& speech, Callback<void()> tap = {});
