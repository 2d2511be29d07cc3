/*
 * Turns layout files into Element trees and those into widgets. start reads the index and the
 * styles once; element then finds a file by name, has Reader expand its repeats, includes and
 * styles, and keeps the result. An include calls back into element, so layouts nest through the
 * same store. load builds nodes from the kept tree, which can serve many times. refresh drops all
 * that was read.
 */
#include "engine/ui/Layouts.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <iterator>
#include <pugixml.hpp>
#include <sstream>

#include "engine/core/report.h"
#include "engine/files/Files.h"
#include "engine/ui/widgets.h"

namespace {

using Fields = std::vector<std::pair<std::string, std::string>>;

const std::string* fieldOf(const Fields& fields, std::string_view name) {
  for (auto& [key, value] : fields)
    if (key == name) return &value;
  return nullptr;
}

// Fields that are already there win, so the order of calls sets the precedence.
void addMissing(Fields& fields, const Fields& more) {
  for (auto& field : more)
    if (!fieldOf(fields, field.first)) fields.push_back(field);
}

/// What a repeat has reached: "star{n}", "@{each}".
struct Turn {
  // Negative means outside a repeat, and fill then leaves the text as it is.
  int number = -1;
  std::string word;

  std::string fill(std::string text) const {
    if (number < 0) return text;
    for (const auto& [place, value] : {std::pair{"{n}", std::to_string(number)}, {"{each}", word}})
      for (size_t at; (at = text.find(place)) != std::string::npos;)
        text.replace(at, std::string_view(place).size(), value);
    return text;
  }
};

/// A file on its way to elements: with its repeats, what it includes and its styles.
class Reader {
 public:
  using Styles = std::map<std::string, std::map<std::string, Fields>>;
  using Find = std::function<const Element*(std::string_view layout)>;
  // Path, content and styles are held by reference and must outlive the reader.
  Reader(const std::string& path, const std::string& content, const Styles& styles, Find find)
      : path_(path), content_(content), styles_(styles), find_(std::move(find)) {}

  std::string placeOf(ptrdiff_t offset) const {
    const auto end = content_.begin() + std::clamp<ptrdiff_t>(offset, 0, ptrdiff_t(content_.size()));
    return fmt::format("{}:{}", path_, 1 + std::count(content_.begin(), end, '\n'));
  }

  void read(pugi::xml_node node, const Turn& turn, std::vector<Element>& into) const {
    if (node.type() != pugi::node_element) return;
    const std::string_view tag = node.name();
    // The turn is not handed on: inside a nested repeat, {n} and {each} mean the inner one.
    if (tag == "repeat") return repeat(node, into);
    Element element{.tag = std::string(tag), .where = placeOf(node.offset_debug())};
    for (auto attribute : node.attributes())
      element.attributes.emplace_back(attribute.name(), turn.fill(attribute.value()));
    // A failed include drops the whole element. After a good one, the children written inside the
    // include follow the included ones.
    if (tag == "include" && !include(element)) return;
    // The styles file defines the styles, so none are applied while it is read.
    if (path_ != "layouts/styles.xml") addStyles(element, tag);
    for (auto child : node.children()) read(child, turn, element.children);
    into.push_back(std::move(element));
  }

 private:
  void repeat(pugi::xml_node node, std::vector<Element>& into) const {
    std::istringstream each(node.attribute("each").value());
    const std::vector<std::string> words{std::istream_iterator<std::string>(each), {}};
    const int from = node.attribute("from").as_int(1);
    // Words decide the count if there are any: "a b c" gives three turns, numbered 1 to 3 unless
    // `from` says otherwise. With from 5 and count 3, {n} runs from 5 to 7.
    const int count = words.empty() ? node.attribute("count").as_int() : int(words.size());
    if (count < 1 || count > 1000)
      return reportProblem(placeOf(node.offset_debug()) + ": repeat needs a count from 1 to 1000");
    for (int i = 0; i < count; i++)
      for (auto child : node.children()) read(child, {from + i, words.empty() ? "" : words[size_t(i)]}, into);
  }

  /// False where there is none, which is reported.
  bool include(Element& element) const {
    const std::string* file = fieldOf(element.attributes, "file");
    const Element* included = file ? find_(*file) : nullptr;
    if (!included) {
      reportProblem(element.where + ": nothing to include");
      return false;
    }
    std::erase_if(element.attributes, [](auto& field) { return field.first == "file"; });
    element.tag = "node";
    // What the include says itself wins over the root of the included file, whose tag is replaced
    // by "node".
    addMissing(element.attributes, included->attributes);
    element.children = included->children;
    return true;
  }

  void addStyles(Element& element, std::string_view tag) const {
    // Looks up the element's present tag, which is "node" after an include; `tag` is the one
    // written in the file and serves the message.
    const auto looks = styles_.find(element.tag);
    if (looks == styles_.end()) return;
    if (const std::string* style = fieldOf(element.attributes, "style")) {
      if (const auto look = looks->second.find(*style); look != looks->second.end())
        addMissing(element.attributes, look->second);
      else
        reportProblem(fmt::format("{}: <{}> has no style \"{}\"", element.where, tag, *style));
    }
    // The unnamed style comes last: it fills what neither the element nor its named style has set.
    if (const auto look = looks->second.find(""); look != looks->second.end())
      addMissing(element.attributes, look->second);
    std::erase_if(element.attributes, [](auto& field) { return field.first == "style"; });
  }

  const std::string &path_, &content_;
  const Styles& styles_;
  const Find find_;
};

}  // namespace

Layouts::Layouts(Files& files) : files_(files) {}

// ---------------------------------------------------------------- reading

static std::string withoutFolders(std::string_view name) {
  // Without a slash, rfind gives npos, and adding 1 wraps to 0, so the whole name stays.
  return std::string(name.substr(name.rfind('/') + 1));
}

void Layouts::start() {
  // Set before the work, since an include in the styles file would come back here through element.
  if (std::exchange(started_, true)) return;
  std::istringstream index(files_.read("layouts.index").value_or(""));
  for (std::string name, path; index >> name >> path;) {
    // Where two entries share a name, the first one stays and the second is reported.
    auto [known, fresh] = index_.emplace(withoutFolders(name), path);
    if (!fresh)
      reportProblem(fmt::format("layouts/{} and layouts/{} both say they are {}", known->second, path, name));
  }
  for (const Element& style : read("layouts/styles.xml", "styles").children) {
    const std::string* name = fieldOf(style.attributes, "style");
    Fields fields = style.attributes;
    std::erase_if(fields, [](auto& field) { return field.first == "style"; });
    // A style without a name is kept under "", where addStyles looks for the default. A later one
    // of the same tag and name replaces the earlier.
    styles_[style.tag][name ? *name : ""] = std::move(fields);
  }
}

Element Layouts::read(const std::string& path, std::string_view name) {
  auto content = files_.read(path);
  if (!content) {
    reportProblem(fmt::format("there is no {} ({})", name, path));
    return {};
  }
  const Reader reader(path, *content, styles_, [this](std::string_view layout) { return element(layout); });
  pugi::xml_document document;
  if (auto result = document.load_buffer(content->data(), content->size()); !result) {
    reportProblem(reader.placeOf(result.offset) + ": " + result.description());
    return {};
  }
  std::vector<Element> roots;
  reader.read(document.document_element(), {}, roots);
  if (roots.empty()) return {};
  // An include would otherwise take this attribute over from the root.
  std::erase_if(roots[0].attributes, [](auto& field) { return field.first == "file"; });
  return std::move(roots[0]);
}

const Element* Layouts::element(std::string_view name) {
  start();
  std::string base = withoutFolders(name);
  // An empty tag marks a layout that failed or is still being read. A failed one is thus not read
  // again until refresh.
  if (auto it = read_.find(base); it != read_.end()) return it->second.tag.empty() ? nullptr : &it->second;
  auto path = index_.find(base);
  if (path == index_.end()) {
    reportProblem(fmt::format("no layout {}", name));
    return nullptr;
  }
  read_[base];  // a layout that includes itself finds nothing there
  Element element = read("layouts/" + path->second, name);
  // Map entries stay in place as others are added, so the returned pointer holds until refresh
  // clears the map.
  Element& kept = read_[base] = std::move(element);
  return kept.tag.empty() ? nullptr : &kept;
}

void Layouts::refresh() {
  started_ = false;
  index_.clear();
  styles_.clear();
  read_.clear();
}

bool Layouts::has(std::string_view name) {
  start();
  return index_.contains(withoutFolders(name));
}

std::vector<std::string> Layouts::names() {
  start();
  std::vector<std::string> names;
  // Entries whose name differs from that of their file are left out; the rest come sorted, as the
  // map keeps them.
  for (auto& [name, path] : index_)
    if (path.ends_with("/" + name + ".xml")) names.push_back(name);
  return names;
}

// ---------------------------------------------------------------- building

static std::unique_ptr<Node> build(const Element& element) {
  auto node = makeWidget(element.tag);
  if (!node) {
    reportProblem(fmt::format("{}: there is no <{}>", element.where, element.tag));
    // A plain node takes the place of an unknown widget, so its children are still built.
    node = std::make_unique<Node>();
  }
  // Attributes are loaded before the children are added, and each child is complete when its
  // parent takes it.
  node->load(Attributes(element));
  for (const Element& child : element.children) {
    // Stays 0 where z is missing or is not a number.
    int64_t z = 0;
    if (const std::string* text = fieldOf(child.attributes, "z"))
      std::from_chars(text->data(), text->data() + text->size(), z);
    node->takeChild(build(child), z);
  }
  return node;
}

std::unique_ptr<Node> Layouts::load(std::string_view name) {
  const Element* found = element(name);
  auto root = found ? build(*found) : std::make_unique<Node>();
  // A root left without a size fills its parent in both directions.
  if (root->size() == Size{}) root->setPins({.widthPart = 1, .heightPart = 1});
  return root;
}
