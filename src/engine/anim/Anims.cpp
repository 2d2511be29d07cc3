/*
 * Reads animation files into Anim objects and keeps them by name. A file is chosen and its {look}
 * marks are filled in, then the tree of parts becomes a flat list, and only then are the clips
 * read, because moves refer to parts by their place in that list. Mistakes are reported and passed
 * over: a bad move is left out, a bad length or easing is replaced, and the rest is still used.
 */
#include "engine/anim/Anims.h"

#include <fmt/format.h>

#include "engine/core/Engine.h"
#include "engine/core/report.h"
#include "engine/ui/Attributes.h"

namespace {

Ease easeOf(std::string_view name, const Element& element) {
  // In the order of the enum Ease, since the place found is cast to it.
  constexpr std::string_view names[] = {"linear", "in", "out", "inOut", "backIn", "backOut"};
  const auto found = std::find(std::begin(names), std::end(names), name);
  if (found != std::end(names)) return Ease(found - names);
  reportProblem(fmt::format("{}: there is no easing \"{}\"", element.where, name));
  return Ease::linear;
}

void readParts(Anim& anim, const Element& element, int inside) {
  for (const Element& child : element.children) {
    if (child.tag != "part") continue;
    const Attributes attributes(child);
    const Vec2 at = attributes.point("at");
    const double scale = attributes.number("scale", 1);
    anim.parts.push_back({.name = std::string(attributes.text("name")),
                          .inside = inside,
                          .picture = engine().pictures.get(attributes.text("picture")),
                          .anchor = attributes.point("anchor", {0.5, 0.5}),
                          .color = attributes.color("color"),
                          .glows = attributes.flag("glows"),
                          .rest = {at.x, at.y, attributes.number("rotation"), scale, scale,
                                   attributes.number("opacity", 255) / 255}});
    // The part is already in the list when its children are read, so they come after the part
    // around them, as draw needs. The first arm in a body at place 0 gets place 1 and inside 0.
    readParts(anim, child, int(anim.parts.size()) - 1);
  }
}

Anim::Move readMove(const Anim& anim, const Element& element, double length) {
  const Attributes attributes(element);
  Anim::Move move{.part = anim.part(attributes.text("part")),
                  .ease = easeOf(attributes.text("ease", "linear"), element)};
  if (move.part < 0)
    reportProblem(fmt::format("{}: there is no part \"{}\"", element.where, attributes.text("part")));

  constexpr const char* names[] = {"x", "y", "rotation", "scalex", "scaley", "opacity"};
  for (size_t i = 0; i < move.keys.size(); i++) move.keys[i] = attributes.numbers(names[i]);
  for (double& opacity : move.keys[Anim::opacity]) opacity /= 255;
  // Wins over scalex and scaley.
  if (auto scale = attributes.numbers("scale"); !scale.empty())
    move.keys[Anim::scaleX] = move.keys[Anim::scaleY] = scale;
  for (std::string_view rest = attributes.text("picture"); !rest.empty();) {
    const size_t end = std::min(rest.find(' '), rest.size());
    if (end > 0) move.pictures.push_back(engine().pictures.get(rest.substr(0, end)));
    rest.remove_prefix(std::min(end + 1, rest.size()));
  }

  size_t count = move.pictures.size();
  for (const auto& keys : move.keys) count = std::max(count, keys.size());
  move.times = attributes.numbers("times");
  // Four values in a clip of 0.8 seconds have 3 spans and fall at 0, 0.27, 0.53 and 0.8; two
  // pictures have 2 spans and change at 0 and 0.4. With nothing to spread, count - 1 wraps round,
  // but the loop then does not run.
  if (move.times.empty()) {
    // The last value is reached at the end; the last picture still has its share of the time.
    const size_t spans = std::max<size_t>(1, move.pictures.empty() ? count - 1 : count);
    for (size_t i = 0; i < count; i++) move.times.push_back(length * double(i) / double(spans));
  }
  auto wrong = [&](const auto& keys) { return !keys.empty() && keys.size() != move.times.size(); };
  // Drawing reads the lists with the same index and expects at least one time, so a move that
  // breaks this gets part -1, and readClip leaves it out.
  if (count == 0 || !std::is_sorted(move.times.begin(), move.times.end()) || wrong(move.pictures) ||
      std::any_of(move.keys.begin(), move.keys.end(), wrong)) {
    reportProblem(
        fmt::format("{}: needs as many values as times, and the times in their order", element.where));
    move.part = -1;
  }
  return move;
}

Anim::Clip readClip(const Anim& anim, const Element& element) {
  const Attributes attributes(element);
  Anim::Clip clip{.name = std::string(attributes.text("name")),
                  .length = attributes.number("length", 1),
                  .loops = attributes.flag("loop")};
  // Settled before the moves are read, since they may spread their times over the length.
  if (clip.length <= 0) {
    reportProblem(fmt::format("{}: a clip needs a length above 0", element.where));
    clip.length = 1;
  }
  for (const Element& child : element.children) {
    if (child.tag == "event") {
      const Attributes event(child);
      clip.events.push_back({std::string(event.text("name")), event.number("at")});
    } else if (auto move = readMove(anim, child, clip.length); move.part >= 0) {
      clip.moves.push_back(std::move(move));
    }
  }
  // Events at the same time keep the order of the file.
  std::stable_sort(clip.events.begin(), clip.events.end(), [](auto& a, auto& b) { return a.at < b.at; });
  return clip;
}

void fillLook(Element& element, std::string_view look) {
  constexpr std::string_view mark = "{look}";
  // The search goes on behind the inserted text, so a look that contains the mark itself cannot
  // keep it going for ever.
  for (auto& [name, value] : element.attributes)
    for (size_t at = 0; (at = value.find(mark, at)) != value.npos; at += look.size())
      value.replace(at, mark.size(), look);
  for (Element& child : element.children) fillLook(child, look);
}

/// The file's content, or that of the one it is like.
Element readFile(std::string_view name) {
  std::string path = fmt::format("anim/{}.xml", name);
  std::string_view look;
  // The first underscore divides the name: walk_a_b without a file of its own asks for
  // anim/shared/walk_.xml with the look a_b.
  if (const size_t end = name.find('_'); end != name.npos && !engine().files.find(path))
    if (std::string family = fmt::format("anim/shared/{}.xml", name.substr(0, end + 1));
        engine().files.find(family)) {
      path = std::move(family);
      look = name.substr(end + 1);
    }
  Element root = engine().layouts.read(path, name);
  fillLook(root, look);
  // `like` counts only as the first attribute, and it is followed once: one in the shared file is
  // not looked at.
  if (root.attributes.empty() || root.attributes[0].first != "like") return root;
  const Attributes attributes(root);
  Element shared = engine().layouts.read(fmt::format("anim/shared/{}.xml", attributes.text("like")), name);
  fillLook(shared, attributes.text("look"));
  return shared;
}

}  // namespace

const Anim::Clip& Anim::clip(std::string_view wanted) {
  for (const Clip& clip : clips)
    if (wanted.empty() || clip.name == wanted) return clip;
  if (!parts.empty()) reportProblem(fmt::format("The animation {} has no clip \"{}\"", name, wanted));
  // Kept, so the next request finds it under its name and reports nothing. A deque leaves its
  // clips in place as it grows at the end, so the clip_ pointers of nodes stay valid.
  return clips.emplace_back(Clip{.name = std::string(wanted), .missing = true});
}

int Anim::part(std::string_view wanted) const {
  for (size_t i = 0; i < parts.size(); i++)
    if (parts[i].name == wanted) return int(i);
  return -1;
}

std::shared_ptr<Anim> Anims::get(std::string_view name) {
  if (const auto known = read_.find(name); known != read_.end()) return known->second;
  auto anim = std::make_shared<Anim>(Anim{.name = std::string(name)});
  // Entered before anything is read, so a file that cannot be read is not tried again until
  // refresh.
  read_.emplace(name, anim);
  if (name.empty()) return anim;
  const Element root = readFile(name);
  if (root.tag.empty()) return anim;
  anim->size = Attributes(root).size("size");
  readParts(*anim, root, -1);
  for (const Element& child : root.children)
    if (child.tag == "clip") anim->clips.push_back(readClip(*anim, child));
  return anim;
}
