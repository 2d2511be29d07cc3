/*
 * Draws one line of a chat or letter: face, header, bubble with the words and, if wanted, their
 * translation. addSpeech makes the row, and show fills it and ends in fit, which derives every
 * size from the labels. translateWords and showTranslation change the content later and call fit
 * again, so the row's height follows. show has to come first, because fit reads the label that it
 * creates.
 */
#include "mail/speechRow.h"

#include "common/gotoTile.h"
#include "common/notices/feedback.h"
#include "common/notices/noticeTexts.h"
#include "common/text/Markup.h"
#include "common/text/emojiText.h"
#include "common/text/richTextLabel.h"
#include "common/text/translate.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/records/tasks.h"
#include "model/state/tasks.h"

namespace {
constexpr double face = 84, header = 30, footer = 26, margin = 16, beside = 56;  // points around the words
constexpr colorPreset placeLook{"8fd0ff", 20};
}  // namespace

std::string wordsOf(const std::string& text, std::string_view colour) {
  return emojiText::emojiToRichText(
      linkifyCoordinates(text.empty() ? " " : text, placeLook, {colour, placeLook.size}, true).first);
}

// The world map can be visited only once the battle button is among the player's unlocked ones;
// before that a tip is all he gets.
void visitPlace(Tile place) {
  if (taskState().newBtnIDs.contains(BTN_ID_BATTLE)) return jumpToWorldPos(place);
  showTip("opensLaterInGame"_text);
}

// Meant to be called once for each row: widgets with nothing to show are removed, not hidden, and
// a second call would not find them.
void speechRow::show(const Speech& speech, double width, Callback<void()> tap) {
  speech_ = speech;
  width_ = width;
  const auto side = speech.mine ? Pins::right : Pins::left;
  // The distance is given for both left and right, and the chosen edge decides which counts. So
  // one call serves the player's lines and those of others.
  const auto pin = [&](Node& node, double aside, double top) {
    node.setPins({.edges = uint8_t(side | Pins::top), .at = {aside, top, aside, 0}});
  };
  const auto picture = [&](std::string_view name, CfgType kind, const Value& id) {
    const std::string icon = cfgStore().row(kind, id)["icon"].toText();
    if (icon.empty()) return widget(name).remove();
    widget<Image>(name).setPicture(icon + ".png");
  };
  picture("img_head", CfgType::ROLE_HEAD, speech.head);
  picture("Image_flag", CfgType::FAMILY_BANNER_LIST, speech.flag);
  // The picture may just have been removed for want of an icon, hence the optional lookup.
  if (Node* head = optional("img_head")) pin(*head, 6, 4);
  pin(widget("header"), face, 2);

  const std::string title = cfgStore().row(CfgType::ROLE_TITLE, speech.title)["name"].toText();
  for (const auto& [name, text] : {std::pair<const char*, std::string>{"Text_worldDegree", speech.office},
                                   {"Text_Alliance", speech.mine ? "" : speech.alliance},
                                   {"Text_Name", speech.mine ? "me"_text : speech.name},
                                   {"vip", speech.vip > 0 ? "VIP " + std::to_string(speech.vip) : ""},
                                   {"roleTitle", title.empty() ? "" : "☆" + title + "☆"},
                                   {"Text_status", timeAgoText(speech.time)}})
    text.empty() ? widget(name).remove() : setText(name, oneLine(text));
  // Reads the time from the member, since the parameter is gone when the timer runs.
  if (speech.time > 0) every(20, [this](double, bool) { setText("Text_status", timeAgoText(speech_.time)); });

  Node& bubble = widget("talkBg");
  widget<Image>("talkBg").setPicture(speech.mine ? "speech_mine.png" : "speech.png");
  pin(bubble, face - 4, header);
  // The words wrap at what is left beside face, margins and the space next to the bubble: a row of
  // 600 leaves 600 - 84 - 32 - 56 = 428.
  words_ = &bubble.make<richTextLabel>(speech.markup, width - face - 2 * margin - beside);
  words_->setPins({.edges = Pins::left | Pins::top, .at = {margin, 10}});
  words_->setLinkCallback(own([](const richTextLabel::Element& tapped) {
    if (tapped.pId == 1) visitPlace({tapped.x, tapped.y});
  }));
  onClick("img_fanyi", [this] { translateWords(); }).setVisible(!speech.mine && !speech.text.empty());
  if (speech.mine) widget("txt_translate_state").remove();
  if (tap) node().onClick(own(std::move(tap)));
  // A translation that was kept from an earlier row is shown at once, without asking again. Either
  // way the row ends up measured by fit.
  speech.translation && !speech.translation->empty() ? showTranslation(*speech.translation) : fit();
}

std::optional<Tile> speechRow::place() const { return words_ ? words_->getLinkPoint() : std::nullopt; }

void speechRow::translateWords() {
  Node& button = widget("img_fanyi");
  // While the answer is awaited the button is hidden, so a second request cannot be started. It
  // comes back only on failure.
  button.setVisible(false);
  setText("txt_translate_state", "translating"_text);
  fit();
  translation_ = translate(speech_.text, own([this](const std::string& text) {
                             // Writes through the shared pointer, so another row made from the
                             // same speech finds the translation there.
                             if (speech_.translation) *speech_.translation = text;
                             showTranslation(text);
                           }),
                           own([this, &button] {
                             button.setVisible(true);
                             setText("txt_translate_state", "");
                             fit();
                           }));
}

void speechRow::showTranslation(const std::string& text) {
  widget("img_fanyi").setVisible(false);
  translated_ =
      &widget("talkBg").make<richTextLabel>(wordsOf(text, "c9e8b0"), width_ - face - 2 * margin - beside);
  setText("txt_translate_state", "translated"_text);
  fit();
}

// Has to run after each change to the labels. Words of 200 x 40 with a translation of 150 x 40
// give 200 x (40 + 12 + 40) = 200 x 92, a bubble of 232 x 114 and a row 30 + 114 + 26 = 170 high.
void speechRow::fit() {
  Size size = words_->size();
  if (translated_) {
    constexpr double gap = 12;
    translated_->setPins({.edges = Pins::left | Pins::top, .at = {margin, 10 + size.height + gap}});
    size = {std::max(size.width, translated_->size().width), size.height + gap + translated_->size().height};
  }
  const Size bubble = {size.width + 2 * margin, size.height + 22};
  widget("talkBg").setSize(bubble);
  node().setSize({width_, header + bubble.height + footer});
  // The bubble of another speaker starts at face - 4 = 80. If it is 232 wide it ends at 312, and
  // the button stands at 84 + 232 + 4 = 320, eight points beside it.
  const Insets right = {face + bubble.width + 4, header + 2, 0, 0};
  widget("img_fanyi").setPins({.edges = Pins::left | Pins::top, .at = right});
  const double aside = face + 6;
  widget("footer").setPins({.edges = uint8_t((speech_.mine ? Pins::right : Pins::left) | Pins::top),
                            .at = {aside, header + bubble.height + 2, aside, 0}});
}

speechRow& addSpeech(Node& list, const Speech& speech, Callback<void()> tap) {
  auto node = engine().layouts.load("speechRow");
  node->setName("speechRow");
  auto& row = viewOn<speechRow>(*node);
  // The row is filled before it joins the list, so the list receives it with its final height. The
  // returned reference stays good for as long as the list keeps the node.
  row.show(speech, list.size().width, std::move(tap));
  list.add(std::move(node));
  return row;
}
