/*
 * Turns the steps of a duel into lines of coloured markup and puts such a line into a table row.
 * addStep chooses the sentence by the step's tag; for shots and skills addEffects adds indented
 * lines below it. All wording passes through sentence, which sets Words into the places of a text,
 * and small helpers make these words with their colours.
 */
#include "ship/duel/battleDetails.h"

#include "common/text/Markup.h"
#include "common/text/richTextLabel.h"
#include "model/CfgStore.h"
#include "model/text.h"

namespace {

constexpr std::string_view white = "ffffff", green = "9bf434", red = "e74120", yellow = "f4f128",
                           blue = "6fb8f0", lightGreen = "7fe67f";

struct Word {
  std::string text;
  // Only a view: the colour must outlive the Word, as the constants above do.
  std::string_view colour = white;
};

/// The text of that id with coloured words in its places, "$1" and so on.
std::string sentence(TextId id, const std::vector<Word>& words = {}) {
  constexpr int size = 18;
  const std::string text = id;
  Markup line;
  size_t from = 0;
  // For "$1 fires at $2" this adds word 0, then " fires at " in white, then word 1. A "$" at the
  // very end has no digit after it and stays as plain text. One digit is read, so "$10" is the
  // first word followed by "0".
  for (size_t at; (at = text.find('$', from)) != std::string::npos && at + 1 < text.size(); from = at + 2) {
    if (at > from) line.text(text.substr(from, at - from), {white, size});
    // "1" gives 0. For "0" the result is -1, which becomes a huge size_t, so the test below drops
    // it like any number without a word.
    const auto word = size_t(text[at + 1] - '1');
    if (word < words.size()) line.text(words[word].text, {words[word].colour, size});
  }
  if (from < text.size()) line.text(text.substr(from), {white, size});
  return line;
}

/// The player's own ship in green.
Word ship(const Value& id, const Value& isOwn) {
  // A ship missing from the table is named by its id, so the sentence keeps its subject.
  return {cfgStore().row(CfgType::SHIP_DATA, id)["name"].toText(id.toText()), isOwn.toBool() ? green : red};
}
Word amount(const Value& value) { return {me::formatNumber(value.toNumber())}; }
Word buff(const Value& entry) {
  return {cfgStore().row(CfgType::BUFF_NAME, entry["buffType"])["desc"].toText(entry["buffType"].toText()),
          blue};
}
Word strength(const Value& entry) { return {me::formatNumber(entry["buffValue"].toNumber()), lightGreen}; }

/// What a move has done to hull and ammunition, a line for each.
void addEffects(std::vector<DetailLine>& lines, const Value& move) {
  // One kind of effect: its sentence, the field with the amount, the field with what is left, and
  // whose ship it names.
  struct Effect {
    TextId id;
    const char *amount, *left;
    bool onTarget = true;
  };
  // The lines appear in this order. Ammunition spent is the one effect on the ship that acts; the
  // others concern its target.
  constexpr Effect effects[] = {{"losesHull"_text, "damageTake", "targetHp"},
                                {"losesAmmunition"_text, "ammoTake", "targetEndure"},
                                {"spendsAmmunition"_text, "ammoConsume", "initiatorEndure", false},
                                {"mendsItsHull"_text, "hpRecover", "targetHp"},
                                {"regainsAmmunition"_text, "ammoRecover", "targetEndure"}};
  for (const Effect& effect : effects) {
    // A move without a number in that field gets no line for it.
    if (!move[effect.amount].number()) continue;
    const Word who = effect.onTarget ? ship(move["target"], move["targetIsSelf"])
                                     : ship(move["initiator"], move["isSelf"]);
    lines.push_back(
        {sentence(effect.id, {who, amount(move[effect.amount]), amount(move[effect.left])}), true});
  }
  // A buff of 10000 rounds is told as lasting until the end; one of 3 rounds is told with its
  // number.
  constexpr int64_t wholeBattle = 10'000;
  for (const Value& entry : move["buffs"].items()) {
    const bool isLasting = entry["round"].toInt() == wholeBattle;
    // The rounds are handed over in both cases, as sentence ignores words for which the text has
    // no place.
    lines.push_back({sentence(isLasting ? "gainsValueUntilEnd"_text : "gainsValueForRounds"_text,
                              {ship(entry["target"], entry["isSelf"]), buff(entry), strength(entry),
                               amount(entry["round"])}),
                     true});
  }
}

void addStep(std::vector<DetailLine>& lines, const Value& step) {
  const std::string_view tag = step["tag"].text();
  // For the steps that have an initiator. "startAction" and "shipDead" keep their ship in other
  // fields and build their own word.
  const Word who = ship(step["initiator"], step["isSelf"]);
  const auto say = [&](TextId id, const std::vector<Word>& words = {}) {
    lines.push_back({sentence(id, words)});
  };
  if (tag == "btlStart") say("duelBegins"_text);
  if (tag == "round") say("roundNumber"_text, {{step["round"].toText(), yellow}});
  if (tag == "startAction") say("turnOf"_text, {ship(step["ship"], step["isSelf"])});
  if (tag == "normalAtk") say("firesAllGuns"_text, {who});
  if (tag == "skillMove")
    say("usesSkill"_text,
        {who, {cfgStore().row(CfgType::SHIP_REFIX_SKILL, step["skillId"])["name"].toText(), yellow}});
  // After the sentence of the move itself, since the effects are to stand below it.
  if (tag == "normalAtk" || tag == "skillMove") addEffects(lines, step);
  if (tag == "buffEnd") say("losesValue"_text, {who, buff(step), strength(step)});
  if (tag == "shipBattleEnd") say("duelIsOver"_text);
  if (tag == "shipDead") say("hasSunk"_text, {ship(step["shipId"], step["isSelf"])});
}

}  // namespace

std::vector<DetailLine> detailLines(const Value& details) {
  std::vector<DetailLine> lines;
  for (const Value& step : details.items()) addStep(lines, step);
  return lines;
}

void fillDetail(Row& row, const DetailLine& line) {
  auto& label = row.node().make<richTextLabel>(line.text);
  // Anchored at the middle of its left edge, so the position below is where the text begins,
  // halfway up the row.
  label.setAnchor({0, 0.5});
  label.setPosition({line.isIndented ? 44.0 : 8.0, row.node().size().height / 2});
}
