#include "engine/draw/ArtKit.h"

#include <fmt/format.h>

#include <pugixml.hpp>
#include <sstream>

#include "engine/core/report.h"
#include "engine/files/Files.h"

namespace {

constexpr std::string_view rulesFolder = "art/rules";
constexpr std::string_view wildcards = "*#@";
bool isWildcard(char letter) { return wildcards.find(letter) != wildcards.npos; }

/// What is wrong in a file; caught where the file is known, and reported from there.
struct Problem {
  std::string reason;
  ptrdiff_t offset = 0;  // in the file, for the line
};

// One more than the line breaks before the offset. Clamping lets an offset of -1 or one past the
// end still give a line.
int lineAt(std::string_view text, ptrdiff_t offset) {
  return 1 +
         int(std::count(text.begin(), text.begin() + std::clamp<ptrdiff_t>(offset, 0, text.size()), '\n'));
}

void report(std::string_view file, std::string_view content, const Problem& problem) {
  reportProblem(fmt::format("{}:{}: {}", file, lineAt(content, problem.offset), problem.reason));
}

// The offset comes from the parser, so the report names the line where reading stopped.
void parse(pugi::xml_document& document, const std::string& content) {
  if (auto result = document.load_buffer(content.data(), content.size()); !result)
    throw Problem{result.description(), result.offset};
}

// Separators inside brackets don't count, so "sword(steel gold) 60%" split at spaces gives two
// pieces. Spaces around pieces are cut and empty pieces dropped. The pieces are views: the text
// has to outlive them.
std::vector<std::string_view> split(std::string_view text, char separator) {
  std::vector<std::string_view> pieces;
  int depth = 0;
  size_t begin = 0;
  // Runs one step past the end, which closes the last piece.
  for (size_t i = 0; i <= text.size(); i++) {
    if (i < text.size() && text[i] == '(') depth++;
    if (i < text.size() && text[i] == ')') depth--;
    if (i < text.size() && (text[i] != separator || depth > 0)) continue;
    auto piece = text.substr(begin, i - begin);
    while (!piece.empty() && piece.front() == ' ') piece.remove_prefix(1);
    while (!piece.empty() && piece.back() == ' ') piece.remove_suffix(1);
    if (!piece.empty()) pieces.push_back(piece);
    begin = i + 1;
  }
  return pieces;
}

// A word that is no number reads as 0 and still counts, so callers can check how many there were.
// The copy gives strtod its closing zero byte.
std::vector<double> numbers(std::string_view text) {
  std::vector<double> result;
  for (auto word : split(text, ' ')) result.push_back(std::strtod(std::string(word).c_str(), nullptr));
  return result;
}

/// One number for all sides, or left, top, right and bottom.
Insets insets(std::string_view text) {
  // Any count other than one or four gives no insets at all.
  auto n = numbers(text);
  if (n.size() == 1) n.assign(4, n[0]);
  return n.size() == 4 ? Insets{n[0], n[1], n[2], n[3]} : Insets{};
}

/// The name without folders and ending; empty for what is no picture.
std::string_view baseName(std::string_view name) {
  if (auto slash = name.rfind('/'); slash != name.npos) name.remove_prefix(slash + 1);
  if (!name.ends_with(".png") && !name.ends_with(".jpg")) return {};
  return name.substr(0, name.size() - 4);
}

/// The same on every machine, unlike std::hash: an item keeps its look.
uint32_t steadyHash(std::string_view text) {
  uint32_t hash = 2166136261u;
  // Bytes are taken as unsigned, because the sign of char differs between platforms. The last line
  // mixes the high bits into the low ones, which weigh most in the remainders taken later.
  for (unsigned char c : text) hash = (hash ^ c) * 16777619u;
  return hash ^ hash >> 15;
}

/// Light is warm and shadow is cool, so that everything seems to stand under the same sky.
Color shade(Color color, int percent) {
  Color to = percent > 0 ? Color{255, 246, 218, 255} : Color{16, 13, 26, 255};
  // Moves each channel that share of the way to the target: a red of 155 at 20 percent goes to
  // 175. Percentages beyond 100 count as 100, and alpha stays.
  double k = std::min(std::abs(percent), 100) / 100.0;
  auto mix = [k](uint8_t from, uint8_t to) { return uint8_t(std::lround(from + (to - from) * k)); };
  return {mix(color.r, to.r), mix(color.g, to.g), mix(color.b, to.b), color.a};
}

std::string hexOf(Color color) { return fmt::format("{:02x}{:02x}{:02x}", color.r, color.g, color.b); }

// Goes on behind the inserted text; otherwise a replacement that contains the searched text, as
// addPart's do, would never end.
void replaceAll(std::string& text, std::string_view from, std::string_view to) {
  for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
    text.replace(at, from.size(), to);
}

std::string svgOf(Size size, std::string_view definitions, std::string_view body) {
  return fmt::format(
      R"(<svg xmlns="http://www.w3.org/2000/svg" width="{0}" height="{1}" viewBox="0 0 {0} {1}"><defs>{2}</defs>{3}</svg>)",
      size.width, size.height, definitions, body);
}

}  // namespace

struct ArtKit::Inside {
  explicit Inside(Files& files) : files(files) {}

  // Held by unique_ptr, so that the pointers in the rules stay valid while the list of files
  // grows.
  struct RuleFile {
    std::string name, text;
    pugi::xml_document xml;
    void report(Problem problem, pugi::xml_node rule) const {
      // Any offset so far refers to a text put together from the rule, not to the file, so the
      // place of the rule's node replaces it.
      problem.offset = rule.offset_debug();
      ::report(name, text, problem);
    }
  };
  struct Rule {
    pugi::xml_node node;
    const RuleFile* file;
  };
  // "item_*_gold" is kept as "item_" and "*_gold", so that most names can be turned down by a
  // plain prefix comparison.
  struct Pattern {
    std::string_view plain, text;  // up to the first wildcard, and from there
    Rule rule;
  };
  struct Match {
    Rule rule;
    std::vector<std::string> captures;  // what the pattern's wildcards stand for
  };
  /// A drawing that grows part by part.
  struct Sheet {
    Size size;
    Insets slice;  // of the last part
    std::string definitions, body;
    // Names of the gradients already defined, so that parts painted in the same colour share one.
    std::set<std::string> gradients;
    // Also numbers the parts, which keeps their ids apart.
    int parts = 0;
  };

  Files& files;
  bool loaded = false;
  std::vector<std::unique_ptr<RuleFile>> ruleFiles;
  // The keys here and below are views into the XML documents held by ruleFiles.
  std::unordered_map<std::string_view, Rule> exact;
  std::vector<Pattern> patterns;
  std::unordered_map<std::string_view, Color> colours;
  std::unordered_map<std::string_view, std::string_view> lists;

  void load() {
    if (std::exchange(loaded, true)) return;
    for (const std::string& name : files.list(rulesFolder, ".xml")) {
      RuleFile& file = *ruleFiles.emplace_back(std::make_unique<RuleFile>());
      file.name = name;
      // A file that can't be read counts as empty, which the parser rejects, so it is reported
      // like a broken one.
      file.text = files.read(name).value_or("");
      try {
        parse(file.xml, file.text);
        add(file);
      } catch (const Problem& problem) {
        // Only this file is given up; the loop goes on with the next.
        report(name, file.text, problem);
      }
    }
    // The more of a name a pattern says, the better it fits.
    const auto letters = [](const Pattern& pattern) {
      // Counts the letters that are no wildcards: "item_*_gold" has 10 and is tried before
      // "item_*" with 5. The sort is stable, so among equals the rule loaded first wins.
      return pattern.plain.size() + pattern.text.size() - std::ranges::count_if(pattern.text, isWildcard);
    };
    std::ranges::stable_sort(patterns, std::greater(), letters);
  }

  void add(const RuleFile& file) {
    for (auto node : file.xml.document_element().children()) {
      std::string_view kind = node.name();
      // One node may serve several names, separated by spaces. For colours and lists a later entry
      // replaces an earlier one; for exact names the first rule stays and the second is reported.
      for (auto name : split(node.attribute("name").value(), ' ')) {
        if (kind == "colour")
          colours[name] = Color::hex(node.attribute("value").value());
        else if (kind == "list")
          lists[name] = node.attribute("value").value();
        else if (size_t plain = name.find_first_of(wildcards); plain != name.npos)
          patterns.push_back({name.substr(0, plain), name.substr(plain), {node, &file}});
        else if (!exact.emplace(name, Rule{node, &file}).second)
          file.report({fmt::format("{} has a rule already", name)}, node);
      }
    }
  }

  /// `*` stands for any text, `#` for a number, `@` for the name of a colour.
  bool matches(std::string_view pattern, std::string_view name, std::vector<std::string>& captures) const {
    size_t plain = std::min(pattern.find_first_of(wildcards), pattern.size());
    if (!name.starts_with(pattern.substr(0, plain))) return false;
    pattern.remove_prefix(plain), name.remove_prefix(plain);
    // A pattern without wildcards left has to use up the whole name.
    if (pattern.empty()) return name.empty();
    size_t longest = name.size();
    if (pattern[0] == '#') longest = std::min(name.find_first_not_of("0123456789"), name.size());
    // Only "*" may stand for nothing. The other two need at least one letter, so a "#" without a
    // digit there never enters the loop.
    for (size_t length = longest + 1; length-- > (pattern[0] == '*' ? 0 : 1);) {
      if (pattern[0] == '@' && !colours.contains(name.substr(0, length))) continue;
      captures.emplace_back(name.substr(0, length));
      if (matches(pattern.substr(1), name.substr(length), captures)) return true;
      // Every failed try takes its capture back, so after a failure the list is as it was; match
      // relies on this when it tries one pattern after another with the same list.
      captures.pop_back();
    }
    return false;
  }

  std::optional<Match> match(std::string_view name) {
    load();
    name = baseName(name);
    if (name.empty()) return {};
    // An exact name wins over every pattern, however closely one fits.
    if (auto found = exact.find(name); found != exact.end()) return Match{found->second, {}};
    Match match;
    for (const auto& pattern : patterns)
      if (name.starts_with(pattern.plain) &&
          matches(pattern.text, name.substr(pattern.plain.size()), match.captures))
        return match.rule = pattern.rule, match;
    return {};
  }

  /// Fills in what the wildcards stand for and the named lists, then makes the choices: of "a|b|c" the one
  /// that the name's number says, of "?a|b|c" any, but always the same for this name.
  struct Chooser {
    const Inside& kit;
    const std::vector<std::string>& captures;
    // Changes with every "?" choice, so the order in which texts are chosen matters: a new "?" in
    // one attribute changes the picks in those read after it.
    uint32_t chance;

    std::string operator()(std::string_view text) {
      std::string filled;
      for (size_t i = 0; i < text.size();) {
        if (text[i] != '$') {
          filled += text[i++];
          continue;
        }
        // The word takes in all letters and digits that follow, so "$1" must be followed by
        // something else: "$1x" asks for a list named "1x".
        size_t end = ++i;
        while (end < text.size() && std::isalnum(uint8_t(text[end]))) end++;
        auto word = text.substr(i, end - i);
        i = end;
        if (word.size() == 1 && std::isdigit(uint8_t(word[0]))) {
          // "$1" is the first capture. "$0" wraps around to a huge index and fails the check like
          // any other that is too high.
          size_t index = size_t(word[0] - '1');
          if (index >= captures.size()) throw Problem{fmt::format("the name has no wildcard ${}", word)};
          filled += captures[index];
        } else if (auto list = kit.lists.find(word); list != kit.lists.end()) {
          // The text of a list goes in as it stands; a "$" inside it is not filled in again.
          filled += list->second;
        } else {
          throw Problem{fmt::format("no list is named \"{}\"", word)};
        }
      }
      // Choices come after filling in, so a list may supply the options of a choice.
      return choose(filled);
    }

    // A choice reaches only to the next space, bracket or comma, and these are copied unchanged.
    // With the number 5, "blade(red|gold|blue)" becomes "blade(gold)".
    std::string choose(std::string_view text) {
      std::string result;
      for (size_t i = 0; i < text.size();) {
        size_t end = std::min(text.find_first_of(" (),", i), text.size());
        auto word = text.substr(i, end - i);
        if (word.find('|') != word.npos) {
          bool any = word[0] == '?';
          auto options = split(word.substr(any), '|');
          // Numbers count from 1 and start over after the last option: of three, 1 takes the
          // first, 4 the first again, and 0 the last.
          word = options[any ? nextChance(options.size()) : (number() + options.size() - 1) % options.size()];
        }
        result += word;
        if (end < text.size()) result += text[end++];
        i = end;
      }
      return result;
    }

    size_t nextChance(size_t options) {
      size_t chosen = chance % options;
      // Leaves a different number for the next choice: 7 with three options picks index 1 and goes
      // on with 2 ^ 896, which is 898.
      chance = chance / uint32_t(options) ^ chance << 7;
      return chosen;
    }

    // Takes the first capture that begins with a digit, whichever wildcard caught it, so "12_a"
    // from a "*" counts as 12.
    size_t number() const {
      for (const auto& capture : captures)
        if (!capture.empty() && std::isdigit(uint8_t(capture[0])))
          return std::strtoul(capture.c_str(), nullptr, 10);
      throw Problem{"a choice needs a number in the name"};
    }
  };

  /// A colour by name, lighter or darker by some percent: "gold", "gold-20"; letters are the part's own
  /// colours. "ink" draws the outline of a thing in the dark of its first colour.
  Color colour(std::string_view text, std::span<const Color> own = {}) const {
    auto name = text.substr(0, text.find_first_of("+-"));
    // The sign belongs to the number: "gold-20" reads as -20, which shade takes as darker.
    int percent = name.size() < text.size() ? std::atoi(std::string(text.substr(name.size())).c_str()) : 0;
    // The part's own letters come before named colours. Beyond the last own colour, a letter is
    // looked up like any other name.
    if (name.size() == 1 && name[0] >= 'a' && size_t(name[0] - 'a') < own.size())
      return shade(own[size_t(name[0] - 'a')], percent);
    if (name == "ink" && !own.empty()) return shade(own[0], -74);
    if (auto found = colours.find(name); found != colours.end()) return shade(found->second, percent);
    throw Problem{fmt::format("no colour is named \"{}\"", name)};
  }

  /// Replaces "{a+20}" by that colour, "{a/}" by the colour lit from the upper left, and "{a*}" by the same
  /// on a ball.
  std::string paint(std::string_view text, std::span<const Color> own, Sheet& sheet) const {
    std::string result;
    for (size_t i = 0; i < text.size();) {
      size_t open = std::min(text.find('{', i), text.size());
      result += text.substr(i, open - i);
      if (open == text.size()) break;
      size_t close = text.find('}', open);
      if (close == text.npos) throw Problem{"a colour lacks its \"}\"", ptrdiff_t(open)};
      auto name = text.substr(open + 1, close - open - 1);
      i = close + 1;
      bool ball = name.ends_with('*'), lit = name.ends_with('/');
      if (ball || lit) name.remove_suffix(1);
      Color color;
      try {
        color = colour(name, own);
      } catch (Problem& problem) {
        // Points at the brace within this text; addPart turns it into a place in the file.
        problem.offset = ptrdiff_t(open);
        throw;
      }
      result += ball || lit ? "url(#" + gradient(color, ball, sheet) + ")" : "#" + hexOf(color);
    }
    return result;
  }

  // Returns the id to refer to. The definition, running from lighter over the colour itself to
  // darker, is added only the first time the sheet needs it.
  static std::string gradient(Color color, bool ball, Sheet& sheet) {
    auto name = (ball ? "ball" : "lit") + hexOf(color);
    if (!sheet.gradients.insert(name).second) return name;
    sheet.definitions += fmt::format(
        R"(<{0} id="{1}" {2}><stop offset="0" stop-color="#{3}"/><stop offset=".5" stop-color="#{4}"/><stop offset="1" stop-color="#{5}"/></{0}>)",
        ball ? "radialGradient" : "linearGradient", name,
        ball ? R"(cx="36%" cy="30%" r="75%" fx="36%" fy="30%")" : R"(x1="20%" y1="0%" x2="60%" y2="100%")",
        hexOf(shade(color, ball ? 48 : 32)), hexOf(color), hexOf(shade(color, ball ? -48 : -38)));
    return name;
  }

  /// Adds one part, as in "sword(steel gold) 60% at 0 -10 turn 45 flip stretch": its own colours, its size
  /// and place in percent of the picture.
  void addPart(std::string_view text, Sheet& sheet) const {
    auto words = split(text, ' ');
    // For "sword(steel gold)" the bracket is at 5 and the colours are the 10 letters from 6 on;
    // the word is taken to end with the closing bracket.
    auto bracket = std::min(words[0].find('('), words[0].size());
    auto name = words[0].substr(0, bracket);
    auto chosen =
        bracket < words[0].size() ? words[0].substr(bracket + 1, words[0].size() - bracket - 2) : "";
    auto file = fmt::format("art/parts/{}.svg", name);
    auto content = files.read(file);
    if (!content) throw Problem{fmt::format("no part is named \"{}\"", name)};
    // Reports the mistake against the part's file at once and returns a second, general one, to be
    // thrown on for the rule that uses the part.
    auto blamed = [&](const Problem& problem) {
      report(file, *content, problem);
      return Problem{fmt::format("part \"{}\" can't be drawn", name)};
    };

    pugi::xml_document part;
    pugi::xml_node root;
    std::vector<double> box;
    std::vector<Color> own;
    try {
      parse(part, *content);
      root = part.document_element();
      box = numbers(root.attribute("viewBox").value());
      // Width and height are divided by further down, so zero is refused here.
      if (box.size() != 4 || box[2] <= 0 || box[3] <= 0) throw Problem{"a part needs a viewBox"};
      // Default colours are looked up without own ones, so they have to be named in the kit.
      for (auto word : split(root.attribute("colours").value(), ' ')) own.push_back(colour(word));
    } catch (const Problem& problem) {
      throw blamed(problem);
    }
    // Chosen colours replace the defaults from the first on. With one chosen out of two, "a"
    // changes and "b" keeps its default.
    if (auto colours = split(chosen, ' '); colours.size() <= own.size())
      std::transform(colours.begin(), colours.end(), own.begin(), [&](auto word) { return colour(word); });
    else
      throw Problem{fmt::format("part \"{}\" has only {} colours", name, own.size())};
    // Without a size in the rule, the first part sets that of the picture, and later parts are
    // fitted into it.
    if (sheet.size == Size{}) sheet.size = {box[2], box[3]};
    auto slice = insets(root.attribute("slice").value());
    double x = sheet.size.width / box[2], y = sheet.size.height / box[3];
    // Converted from the part's units to the picture's: 12 in a box 100 wide becomes 24 in a
    // picture 200 wide.
    sheet.slice = {slice.left * x, slice.top * y, slice.right * x, slice.bottom * y};

    // Large pictures would look coarse if their outlines grew as much as they do.
    double scale = std::min(x, y);
    for (auto word : words)
      if (word.ends_with('%')) scale *= std::strtod(std::string(word).c_str(), nullptr) / 100;
    // The group's scaling still applies on top of this. At scale 4 a width of 2 is set to about
    // 0.81 and shows as about 3.25 instead of 8. Only the width on the root is changed; children
    // with their own keep it.
    if (auto width = root.attribute("stroke-width"); width && scale > 1)
      width = width.as_double() * std::pow(scale, -0.65);

    // The part becomes a group, so that its children inherit what is set for all of it.
    auto transform = place(std::span(words).subspan(1), root, sheet.size);
    // Removed only now, because place has just read the viewBox and the anchor.
    for (auto attribute : {"viewBox", "colours", "anchor", "slice"}) root.remove_attribute(attribute);
    root.set_name("g");
    root.append_attribute("transform") = transform.c_str();
    std::ostringstream group;
    // Printed without added indentation.
    root.print(group, "", pugi::format_raw | pugi::format_no_declaration);
    auto svg = std::move(group).str();
    // Parts may use the same names for their gradients.
    auto prefix = fmt::format("p{}", sheet.parts++);
    // Has to happen before paint, whose gradients are shared by all parts and carry no prefix;
    // their references would otherwise lead nowhere.
    replaceAll(svg, "id=\"", "id=\"" + prefix);
    replaceAll(svg, "(#", "(#" + prefix);
    try {
      sheet.body += paint(svg, own, sheet);
    } catch (Problem& problem) {
      auto place = size_t(problem.offset);  // in the group; the same words stand in the file
      problem.offset = ptrdiff_t(content->find(svg.substr(place, svg.find('}', place) - place)));
      throw blamed(problem);
    }
  }

  /// Where a part goes: it is fitted into the picture, then sized and turned around its anchor, which is the
  /// middle unless the part says otherwise (a building stands on its ground).
  static std::string place(std::span<const std::string_view> words, pugi::xml_node part, Size size) {
    auto box = numbers(part.attribute("viewBox").value()), anchor = numbers(part.attribute("anchor").value());
    Vec2 middle{box[0] + box[2] / 2, box[1] + box[3] / 2};
    Vec2 pivot = anchor.size() == 2 ? Vec2{anchor[0], anchor[1]} : middle;
    double scale = 1, x = 0, y = 0, turn = 0;
    bool flip = false, stretch = false;
    // A number missing at the end counts as 0.
    auto number = [&](size_t i) {
      return i < words.size() ? std::strtod(std::string(words[i]).c_str(), nullptr) : 0;
    };
    for (size_t i = 0; i < words.size(); i++) {
      if (words[i].ends_with('%')) {
        scale = number(i) / 100;
      } else if (words[i] == "at") {
        // Takes the next two words whatever they are, so both numbers have to be written.
        x = number(i + 1), y = number(i + 2), i += 2;
      } else if (words[i] == "turn") {
        turn = number(++i);
      } else if (words[i] == "flip") {
        flip = true;
      } else if (words[i] == "stretch") {
        stretch = true;
      } else {
        throw Problem{fmt::format("\"{}\" is not understood", words[i])};
      }
    }
    double fitX = size.width / box[2], fitY = size.height / box[3];
    // The smaller factor keeps the proportions and lets the whole part fit; with "stretch" each
    // direction fills the picture by itself.
    if (!stretch) fitX = fitY = std::min(fitX, fitY);
    return fmt::format("translate({:.2f} {:.2f}) rotate({:g}) scale({:.4f} {:.4f}) translate({:g} {:g})",
                       size.width * (.5 + x / 100) + (pivot.x - middle.x) * fitX,
                       size.height * (.5 - y / 100) + (pivot.y - middle.y) * fitY, turn,
                       fitX * scale * (flip ? -1 : 1), fitY * scale, -pivot.x, -pivot.y);
  }

  Drawing draw(const Match& match, std::string_view name) const {
    // The hash leaves out folder and ending, so a picture keeps its look when it moves to another
    // folder.
    Chooser choose{*this, match.captures, steadyHash(baseName(name))};
    auto attribute = [&](const char* key) { return choose(match.rule.node.attribute(key).value()); };
    Drawing drawing;
    Sheet sheet;
    // A single number makes a square.
    if (auto size = numbers(attribute("size")); !size.empty())
      sheet.size = {size[0], size.size() > 1 ? size[1] : size[0]};
    // Kept in a variable because the pieces split from it are views.
    auto parts = attribute("draw");
    for (auto part : split(parts, ',')) addPart(part, sheet);
    if (sheet.size == Size{}) throw Problem{"a rule needs a size or a part"};
    drawing.size = sheet.size;
    drawing.svg = svgOf(sheet.size, sheet.definitions, sheet.body);
    // Only a picture of one part stretches as that part does: what stands on a frame must not be cut.
    if (auto slice = attribute("slice"); !slice.empty())
      drawing.slice = insets(slice);
    else if (sheet.parts == 1)
      drawing.slice = sheet.slice;
    drawing.caption = attribute("caption");
    if (auto color = attribute("captionColour"); !color.empty()) drawing.captionColor = colour(color);
    // Read without choices or wildcards; 0 where the rule doesn't give it.
    drawing.captionSize = match.rule.node.attribute("captionSize").as_double();
    return drawing;
  }
};

ArtKit::ArtKit(Files& files) : inside_(std::make_unique<Inside>(files)) {}
// Defined here because unique_ptr can delete Inside only where it is a complete type.
ArtKit::~ArtKit() = default;

bool ArtKit::has(std::string_view name) { return inside_->match(name).has_value(); }

// The other picture's name, made with the same wildcards and choices, always ending in ".png".
// Empty if no rule fits, the rule has no "same", or its text can't be filled in.
std::string ArtKit::sameAs(std::string_view name) {
  const auto match = inside_->match(name);
  if (!match || !match->rule.node.attribute("same")) return "";
  Inside::Chooser choose{*inside_, match->captures, steadyHash(baseName(name))};
  try {
    return choose(match->rule.node.attribute("same").value()) + ".png";
  } catch (const Problem& problem) {
    match->rule.file->report(problem, match->rule.node);
    return "";
  }
}

std::optional<Drawing> ArtKit::find(std::string_view name) {
  auto match = inside_->match(name);
  if (!match) return {};
  try {
    return inside_->draw(*match, name);
  } catch (Problem& problem) {
    // One rule can serve many names, so the report says which of them failed.
    problem.reason = fmt::format("{}: {}", name, problem.reason);
    match->rule.file->report(problem, match->rule.node);
    return standIn(name);
  }
}

Drawing ArtKit::standIn(std::string_view name) {
  // The slice of 12 below covers the frame's round corners, 2 of margin and 10 of radius, so they
  // keep their shape when it is stretched.
  Size size{96, 96};
  // Names without a picture ending have no base; the caption then shows the name in full.
  auto base = baseName(name);
  return {
      .svg = svgOf(
          size, "",
          R"(<rect x="2" y="2" width="92" height="92" rx="10" fill="#2a303b" stroke="#8a7444" stroke-width="2"/>)"
          R"(<rect x="7" y="7" width="82" height="82" rx="6" fill="#343c4a"/>)"),
      .size = size,
      .slice = {12, 12, 12, 12},
      .caption = std::string(base.empty() ? name : base),
      .captionColor = {219, 199, 148, 255}};
}
