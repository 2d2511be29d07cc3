/*
 * Turns config rows and the arguments of notices into finished texts. A row's text is cut at '|',
 * arguments are read as a tid, a place or a config entry unless the row calls them names, and
 * joined() puts both together. Some empty arguments get a word in their place first. Where
 * arguments are escaped for markup, this comes after the reading and the filling in but before the
 * joining, so that the row's own markup works and signs in a player's name stand as text.
 */
#include "common/notices/noticeTexts.h"

#include <fmt/format.h>

#include "common/text/Markup.h"
#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "model/time.h"

namespace {

const Value& systemNotice(int64_t id) {
  const Value& row = cfgStore().row(CfgType::SYS_NOTICE, id);
  if (!row) logLine(fmt::format("showNoticeWithCfg : id = {} is nil !", id));
  return row;
}

/// The pieces of a row's text; what the notice tells goes between them.
std::vector<std::string> piecesOf(const Value& row) {
  std::vector<std::string> pieces;
  // splitStr gives views into data, which therefore has a name and lives as long as the loop; the
  // pieces are copies.
  const std::string data = textOrTid(row["data"]);
  for (std::string_view piece : me::splitStr(data, '|')) pieces.emplace_back(piece);
  return pieces;
}

/// Piece, value, piece, value ..., and a piece at the end.
std::string joined(const std::vector<std::string>& pieces, const std::vector<std::string>& values) {
  std::string text;
  // Pieces a, b, c with the values 1, 2, 3 give "a1b2c": the last piece takes no value, and a
  // missing value leaves nothing in its gap.
  for (size_t i = 0; i < pieces.size(); i++)
    text += pieces[i] + (i < values.size() && i + 1 < pieces.size() ? values[i] : "");
  return text;
}

std::vector<std::string> textsOf(const Value& list) {
  std::vector<std::string> texts;
  for (const Value& text : list.items()) texts.push_back(text.toText());
  return texts;
}

std::string placeText(std::string_view place) {
  const auto parts = me::splitStr(place, ':');
  // "12:34" becomes "12,34", while "12:ab" or "1:2:3" stays as it is.
  const bool isPlace = parts.size() == 2 && Value(parts[0]).number() && Value(parts[1]).number();
  return isPlace ? fmt::format("{},{}", parts[0], parts[1]) : std::string(place);
}

/// Whether the row has a name that players chose there, counted from 0. Names stand as they are, whatever
/// else they could mean: "tid90801", "12:34", "3@9008".
bool isName(const Value& row, size_t argument) {
  // The row counts from 1: argument 0 is a name if "names" holds a 1.
  return std::ranges::any_of(row["names"].items(),
                             [&](const Value& place) { return place.toInt() == int64_t(argument) + 1; });
}

/// The arguments as the row's text takes them up.
std::vector<std::string> valuesOf(const Value& row, const std::vector<std::string>& arguments,
                                  std::string (*read)(std::string_view)) {
  std::vector<std::string> values;
  for (size_t i = 0; i < arguments.size(); i++)
    values.push_back(oneLine(isName(row, i) ? arguments[i] : read(arguments[i])));
  return values;
}

/// Somebody without an alliance, a name or a rank has a word in their place.
void orElse(std::vector<std::string>& values, size_t place, TextId id) {
  if (place < values.size() && values[place].empty()) values[place] = id;
}

std::string nameOf(CfgType kind, std::string_view id) { return textOrTid(cfgStore().row(kind, id)["name"]); }

}  // namespace

std::vector<std::string> noticeValues(const Value& row, const Value& told) {
  return valuesOf(row, textsOf(told), resolveTidText);
}

std::string timeAgoText(double moment) {
  if (moment == 0) return "";      // nobody has told it
  constexpr double latest = 1e11;  // in seconds, the year 5138
  // 1.7e12 must be milliseconds and becomes 1.7e9; 1.7e9 is taken as seconds.
  const double seconds = moment > latest ? moment / 1000 : moment;
  const int64_t ago = me::nowMs() / 1000 - int64_t(seconds);
  constexpr int64_t minute = 60, hour = 60 * minute, day = 24 * hour, month = 30 * day, year = 365 * day;
  if (ago >= day && ago < 2 * day) return "yesterday"_text;
  // The largest unit that fits wins and the division drops the rest: 7000 seconds are 1 hour,
  // 200000 are 2 days. A moment in the future fits none of them and ends as "justNow".
  for (auto [unit, id] : {std::pair{year, "yearsAgo"_text},
                          {month, "monthsAgo"_text},
                          {day, "daysAgo"_text},
                          {hour, "hoursAgo"_text},
                          {minute, "minutesAgo"_text}})
    if (ago >= unit) return formatText(id, ago / unit);
  return "justNow"_text;
}

std::string noticeArgument(std::string_view argument) {
  // Without '@' it is a tid, a place or plain text. "3@9008" is the name of row 9008 in config 3,
  // and "3@[[9008,2],[9009,5]]" a list of such names with their amounts. Anything but a number
  // before '@', as in "me@home", leaves the whole as it stands.
  const size_t at = argument.find('@');
  if (at == argument.npos)
    return argument.starts_with("tid") ? resolveTidText(argument) : placeText(argument);
  const Value kindNumber = argument.substr(0, at);
  if (!kindNumber.number()) return std::string(argument);
  const auto kind = CfgType(kindNumber.toInt());
  const std::string_view rows = argument.substr(at + 1);
  if (!rows.starts_with('[')) return nameOf(kind, rows);
  std::string list;
  const Value pairs = parseJson(rows);
  for (const Value& pair : pairs.items())
    list += fmt::format("{}{}{}x{}{}", list.empty() ? "" : ", ", nameOf(kind, pair[0].toText()), wordSpace(),
                        wordSpace(), me::formatThousands(pair[1].toNumber()));
  return list;
}

std::string buildMapEventDesc(const Value& row) {
  constexpr TextId kinds[] = {"food"_text, "wood"_text, "stone"_text, "gold"_text};
  constexpr colorPreset look{"f8eedd", 18};
  Markup markup;
  // "1:500|3:20" reads as food 500, stone 20. A kind outside 1 to 4 leaves its word empty but
  // keeps the amount, and a third part follows the amount without a space.
  for (std::string_view entry : me::splitStr(row["extdesc"].text(), '|')) {
    const auto parts = me::splitStr(entry, ':');
    if (parts.empty()) continue;
    const int64_t kind = Value(parts[0]).toInt();
    if (!markup.str().empty()) markup.text(",", look);
    markup.text(fmt::format("{}{}", wordSpace(), kind >= 1 && kind <= 4 ? kinds[kind - 1] : ""), look);
    if (parts.size() > 1) markup.text(fmt::format("{}{}", wordSpace(), parts[1]), look);
    if (parts.size() > 2) markup.text(parts[2], look);
  }
  return markup;
}

std::string buildInforText(const InforNotice& notice) {
  const Value& row = cfgStore().row(CfgType::NOTICE_INFO, notice.id);
  const std::vector<std::string>& told = notice.text;
  if (told.empty()) return textOrTid(row["data"]);
  std::vector<std::string> pieces = piecesOf(row), values;

  constexpr int landTaken = 2, landLost = 3, freed = 32, captured = 37;
  const bool endsWithValue = notice.id == landTaken || notice.id == landLost ||
                             (notice.id == freed && told.size() == 1) ||
                             (notice.id == captured && told.size() == 4);
  // joined() puts nothing behind the last piece, so an empty one must follow where the text ends
  // with an argument: {"a"} with {"1"} gives "a", {"a", ""} gives "a1".
  if (endsWithValue) pieces.emplace_back();  // a value may follow the last piece too
  if (notice.id == landTaken || notice.id == landLost) {
    const Value& land = cfgStore().row(CfgType::MAP_EVENT_DATA, told.size() > 3 ? told[3] : "");
    values = {textOrTid(land["name"]), land["landlv"].toText(), placeText(told.size() > 2 ? told[2] : "")};
    // This is markup already; the branch returns before the escaping below, which would spoil it.
    if (notice.id == landTaken) values.push_back(buildMapEventDesc(land));
    return joined(pieces, values);
  }
  values = valuesOf(row, told, noticeArgument);
  if (notice.id == captured) values[0] = oneLine(textOrTid(told[0]));  // places do so as well
  for (const size_t alliance : {1, 3})                                 // behind the lord who is in it
    if (isName(row, alliance)) orElse(values, alliance, "noAlliance"_text);
  for (std::string& value : values) value = Markup::escape(value);

  // Two kinds of notices come with fewer arguments than their row has places.
  if (notice.id == freed && values.size() == 1) pieces[0] = formatText("plainValue"_text, pieces[0]);
  if (notice.id == captured && values.size() == 4 && pieces.size() >= 3) {
    // With the pieces A to E and the empty one added above, A, B and the first two values become
    // one text, which is joined with C. The empty first value then fills the gap before D, so that
    // the third argument still comes after D and the fourth after E.
    const std::string who = pieces[0] + values[0] + pieces[1] + values[1];
    pieces.erase(pieces.begin(), pieces.begin() + 2);
    pieces[0] = formatText("valuesJoined"_text, who, pieces[0]);
    values = {"", values[2], values[3]};
  }
  return joined(pieces, values);
}

// An entry is "id,time,argument,argument..."; without a time it gets 0.
Value buildNoticeList(const Value& entries) {
  Value list = Value::list();
  for (const Value& entry : entries.items()) {
    const std::string text = entry.toText();
    const auto fields = me::splitStr(text, ',');
    const Value& row = cfgStore().row(CfgType::NOTICE_INFO, fields.empty() ? "" : fields[0]);
    const auto pieces = piecesOf(row);
    const auto values =
        valuesOf(row, {fields.begin() + std::min<std::ptrdiff_t>(2, std::ssize(fields)), fields.end()},
                 resolveTidText);
    std::string str = pieces.empty() ? "" : pieces[0];
    // As in joined(), an argument needs a piece behind it, but here each empty one gets the word
    // for no alliance.
    for (size_t i = 0; i < values.size() && i + 1 < pieces.size(); i++)
      str += (values[i].empty() ? "noAlliance"_text : Markup::escape(values[i])) + pieces[i + 1];
    list.push(Value::table({{"str", str}, {"time", fields.size() > 1 ? Value(fields[1]).toInt() : 0}}));
  }
  return list;
}

std::string buildNoticeText(const Value& pieces, int64_t id, bool asMarkup) {
  std::vector<std::string> values = textsOf(pieces);
  // A single text in place of a list has no items and counts as the one piece.
  if (values.empty()) values.push_back(pieces.toText());
  if (!isAllianceNotice(id)) {
    // Here the texts are the pieces themselves. With id 0 and no markup wanted they stay unread,
    // tids included; otherwise the empty row names nobody, and all are read.
    if (id || asMarkup) values = valuesOf({}, values, resolveTidText);
    const std::string text = joined(values, {});
    return asMarkup ? Markup().text(text, {"402b1d", 16}) : text;
  }
  const Value& row = systemNotice(id);
  values = valuesOf(row, values, resolveTidText);
  constexpr int64_t ofPlayers[] = {NOTICE_JOINED, NOTICE_RALLY_AGAINST_MONSTERS, NOTICE_RALLY,
                                   NOTICE_RALLY_NEEDS_SOLDIERS, NOTICE_RALLY_LEAVES};
  if (std::ranges::count(ofPlayers, id) == 0) orElse(values, 0, "noAlliance"_text);
  for (std::string& value : values) value = Markup::escape(value);
  if (id == NOTICE_PEACE || id == NOTICE_ALLIES)
    return fillNumbered(textOrTid(row["data"]), {values.begin(), values.end()});
  return joined(piecesOf(row), values);
}

std::string buildSystemNotice(const Value& content) {
  const int64_t id = content["id"].toInt();
  const Value& row = systemNotice(id);
  if (!row) return "";
  std::vector<std::string> told = textsOf(content["txt"]);
  // Done before the reading, because the row's "names" count the places of the full list. The
  // empty first argument then becomes the word for some lord.
  if (id == NOTICE_BEAST_DEFEATED && told.size() == 3) told.insert(told.begin(), "");  // nobody is named
  std::vector<std::string> values = valuesOf(row, told, resolveTidText);
  // The argument is the id of a row in ETC and must be exchanged for the name before the escaping.
  const auto itemName = [&](size_t place) {
    if (place < values.size()) values[place] = nameOf(CfgType::ETC, values[place]);
  };
  switch (id) {
    case NOTICE_RECEIVED:
      itemName(2);
      break;
    case NOTICE_FOUND_IN_CHEST:
    case NOTICE_WON_ON_WHEEL:
      itemName(1);
      break;
    case NOTICE_BEAST_DEFEATED:
    case NOTICE_MONSTER_CALLED:
      orElse(values, 0, "someLord"_text);
      break;
    case NOTICE_FORT_TAKEN:
      orElse(values, 2, "noAlliance"_text);
      break;
    case NOTICE_NEW_MARSHAL:
      orElse(values, 3, "someLord"_text);
      break;
  }
  for (std::string& value : values) value = Markup::escape(value);
  if (id == NOTICE_RECEIVED || id == NOTICE_LORD_LEVEL || id == NOTICE_VIP_LEVEL)
    return fillNumbered(textOrTid(row["data"]), {values.begin(), values.end()});
  return joined(piecesOf(row), values);
}

// The last digit of tp chooses the row: 23 gives NOTICE_TRUMPET + 3.
int64_t trumpetNoticeId(const Value& line) { return NOTICE_TRUMPET + line["tp"].toInt() % 10; }

std::string buildTrumpetNotice(const Value& line) {
  std::vector<std::string> values;
  // These are escaped but not read as arguments, so a "tid90801" in them stays that text. All
  // three appear if the row has at least four pieces.
  for (const char* field : {"sn", "nm", "ct"}) values.push_back(Markup::escape(line[field].toText()));
  return joined(piecesOf(cfgStore().row(CfgType::SYS_NOTICE, trumpetNoticeId(line))), values);
}
