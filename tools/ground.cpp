// Paints the ground of the city: "ground FOLDER LAYOUT" writes its nine tiles, "neicheng_1_1.jpg" and so on.
// Plots, streets and places are where the layout has them; the wall, the woods, the fields and the sea lie
// around them.
#include <cstdio>
#include <cstring>
#include <map>
#include <pugixml.hpp>
#include <string>

#include "streets.h"
#include "town.h"

namespace {

// Three tiles to either side make the map; `main` and `paintTile` count on that ratio.
constexpr int mapSize = 3360, tileSize = 1120;

// The x axis runs to the right and down, the y axis to the left and down: (2, 1) is half a tile's
// width right and one and a half of its heights down. Height above the ground is dropped.
Vec onPicture(Vec p) { return {(p.x - p.y) * tileWidth / 2, (p.x + p.y) * tileHeight / 2, 0}; }

// ---------------------------------------------------------------- the plan

struct Plot {
  // What follows "bPace" in the layout's name, like "3_6"; parts of the painting are chosen by it.
  std::string kind;
  Vec middle;
  // Half of its side, in units of the ground.
  float half;
};
struct Street {
  // A straight piece; order doesn't matter for the distance to it.
  Vec from, to;
  float narrower;  // than a main street, on either side
};
/// A piece of land that somebody tends.
struct Field {
  // `from` has the smaller x and y. The tests below count on that.
  Vec from, to;
  int kind;  // 0 wheat, 1 cabbage, 2 soil, 3 clover, 4 fruit trees, 5 flowers
};
/// The wall is a rectangle that is open to the sea.
constexpr float wallLeft = 33.1f, wallTop = -.95f, wallBottom = 28.05f, shore = 68.85f;

// Read once from the layout, then just asked for distances: to streets, plots, places and the sea.
// Painter and Things decide by these what goes where, so both see the same town.
struct Plan {
  std::vector<Plot> plots;
  std::vector<Street> streets;
  std::vector<Vec> places;  // where people stand and work; nothing may grow there
  std::vector<Field> fields;
  // Middle of plot 3_6, around which `toSea` cuts the basin.
  Vec harbour;

  explicit Plan(const char* layout) {
    pugi::xml_document document;
    document.load_file(layout);
    std::map<std::string, Vec> points;
    // Takes whatever has a position, at any depth below the node "mNode".
    for (auto found : document.select_nodes("//node[@name='mNode']//*[@at]")) {
      const pugi::xml_node node = found.node();
      const std::string name = node.attribute("name").value();
      // Zeros stay where an attribute is missing, so something without a size is treated as a
      // point.
      float x = 0, y = 0, width = 0, height = 0;
      std::sscanf(node.attribute("at").value(), "%f %f", &x, &y);
      std::sscanf(node.attribute("size").value(), "%f %f", &width, &height);
      if (name.starts_with("bPace")) {
        // The layout counts y from below and names the lower left corner, the picture counts from
        // above: with y 100 and height 60 the middle is at 3360 - 100 - 30 = 3230.
        plots.push_back(
            {name.substr(5), onGround(x + width / 2, mapSize - y - height / 2), width / tileWidth / 2});
        if (name == "bPace3_6") harbour = plots.back().middle;
      } else if (name.starts_with("paht_") || name.starts_with("floor_") || name.starts_with("crowds") ||
                 name.starts_with("wood_") || name.starts_with("warship_") || name.starts_with("activity")) {
        points[name] = onGround(x, mapSize - y);
        // Points of the paths are just needed for streets; the rest are kept free of trees and
        // fields.
        if (!name.starts_with("paht_")) places.push_back(points[name]);
      }
    }
    // Comes after the whole layout is read, since a waypoint may name points and plots from
    // anywhere in it.
    for (const Waypoint& point : waypoints) {
      const Vec here = points["paht_p" + std::to_string(point.number)];
      // A number of 0 before it means that a way begins here, and there is nothing to join it to.
      if (point.before) streets.push_back({points["paht_p" + std::to_string(point.before)], here, 0});
      for (const Plot& plot : plots) {
        // Turns "3_6" into 3006, the form in which waypoints name their plots. Both parts have to
        // begin with digits, or `stoi` throws.
        const size_t cut = plot.kind.find('_');
        const int number = std::stoi(plot.kind.substr(0, cut)) * 1000 + std::stoi(plot.kind.substr(cut + 1));
        // Kinds that begin with 9 get no street, just as `plots` paints no yard for them. Small
        // plots get a narrower path than large ones.
        if (std::ranges::count(point.plots, number) && plot.kind[0] != '9')
          streets.push_back({here, plot.middle, plot.half > 1 ? .08f : .16f});
      }
    }
    // Has to be last: it asks for the distance to plots, streets, places and harbour, which must
    // be known by now.
    layOutFields();
  }

  /// A patchwork wherever nothing else is.
  void layOutFields() {
    for (int row = -4; row < 24; row++)
      for (int column = -20; column < 36; column++) {
        // A grid of 4.4 by 3.4, in which a field takes 3.9 by 2.9 and leaves lanes of half a unit.
        // Each row is shifted by its own chance, so the lanes don't line up.
        const Vec from{float(column) * 4.4f + 2 * chance(row, 7), float(row) * 3.4f - 1, 0},
            to = from + Vec{3.9f, 2.9f, 0};
        const Vec middle = (from + to) * .5f;
        // Both corners have to be inside; a field that crosses the wall counts as outside.
        const bool town = inTown(from) && inTown(to);
        // Outside the walls, fields lie just beyond the lower one; woods and mountains have the
        // other sides.
        if (!town && from.y < wallBottom + 1.5f) continue;
        bool free = chance(row, column, 52) < (town ? .8f : .7f);
        // Far enough from a plot along one of the axes is enough. The distances are half a field
        // and some room, so that the two can't touch.
        for (const Plot& plot : plots)
          free = free && (std::abs(plot.middle.x - middle.x) > plot.half + 2.4f ||
                          std::abs(plot.middle.y - middle.y) > plot.half + 1.9f);
        // Tests four corners and the middle instead of the whole area.
        for (Vec corner : {from, to, middle, {from.x, to.y, 0}, {to.x, from.y, 0}})
          free = free && toStreet(corner) > .8f && toSea(corner) > 2.5f && toPlaces(corner) > 1.5f;
        const float kind = chance(row, column, 53);
        // The same number means different things: .5 gives fruit trees in town, but int(2.495) =
        // 2, bare soil, outside. Wheat and soil don't occur among the town's patches.
        if (free)
          fields.push_back({from, to,
                            town ? (kind < .2f    ? 1
                                    : kind < .4f  ? 3
                                    : kind < .75f ? 4
                                                  : 5)
                                 : int(kind * 4.99f)});
      }
    // Workers plant where the layout says.
    for (const Vec& place : places)
      if (place.x > wallLeft && place.y > wallBottom)
        fields.push_back({place - Vec{1.7f, 1.3f, 0}, place + Vec{1.7f, 1.3f, 0}, 2});
  }

  /// What the ground around a point looks like depends on these alone.
  Plan around(Vec p, float reach) const {
    // A smaller copy for one block of the picture. Painting asks for the nearest street and plot
    // at each pixel, and short lists make that quick. `reach` must cover the block and as far as
    // the painter looks beyond it, or edges between blocks would show.
    Plan part(*this);
    std::erase_if(part.plots, [&](const Plot& plot) { return toPlot(plot, p) > reach; });
    std::erase_if(part.streets, [&](const Street& street) { return toStreet(street, p) > reach; });
    // The same as a test of the point against the field, made larger by `reach` on each side.
    std::erase_if(part.fields, [&](const Field& field) {
      return p.x < field.from.x - reach || p.y < field.from.y - reach || p.x > field.to.x + reach ||
             p.y > field.to.y + reach;
    });
    return part;
  }

  /// To the middle of a main street; others count as farther away.
  static float toStreet(const Street& street, Vec p) {
    // Finds the nearest point of the piece: the share of the way is held between 0 and 1, so
    // beyond an end the end itself counts. From (0, 0) to (4, 0), the point (5, 1) has share 1.25,
    // held to 1, and distance 1.41. The small number avoids dividing by 0 when both ends are the
    // same.
    const Vec along = street.to - street.from, way = p - street.from;
    const Vec off = way - along * std::clamp(dot(way, along) / std::max(dot(along, along), 1e-4f), 0.f, 1.f);
    // Makes narrow paths seem farther away, so one limit paints each of them in its own width.
    return std::sqrt(dot(off, off)) + street.narrower;
  }
  // Without streets the answer is a huge number, which reads as far away; the same holds for plots
  // and places below.
  float toStreet(Vec p) const {
    float nearest = 1e9;
    for (const Street& street : streets) nearest = std::min(nearest, toStreet(street, p));
    return nearest;
  }
  /// Below 0 inside.
  static float toPlot(const Plot& plot, Vec p) {
    // Both are negative inside, and the larger one is the way to the nearest edge: with half 1, a
    // point .6 beside the middle gets -.4. Outside, a corner is measured round: (2, 2) gets 1.41.
    const float x = std::abs(p.x - plot.middle.x) - plot.half, y = std::abs(p.y - plot.middle.y) - plot.half;
    return std::max(x, y) < 0 ? std::max(x, y) : std::hypot(std::max(x, 0.f), std::max(y, 0.f));
  }
  float toPlots(Vec p) const {
    float nearest = 1e9;
    for (const Plot& plot : plots) nearest = std::min(nearest, toPlot(plot, p));
    return nearest;
  }
  float toPlaces(Vec p) const {
    float nearest = 1e9;
    for (Vec place : places) nearest = std::min(nearest, std::hypot(p.x - place.x, p.y - place.y));
    return nearest;
  }
  /// Above 0 on land. The town has a straight quay with a basin for its ships.
  float toSea(Vec p) const {
    // 0 beside the town and growing to 1 within 4 units past its walls, so the bays set in
    // gradually and the quay stays straight.
    const float wild = std::max(step(0, 4, wallTop - p.y), step(0, 4, p.y - wallBottom));
    const float bays = 3.2f * noise(p.y * .16f, 3, 5) + 1.1f * noise(p.y * .6f, 9, 6) - 2.2f;
    // Along the town this is just the distance to x = 69.2: 1 at x = 68.2.
    const float coast = shore + .35f + wild * bays - p.x;
    // Below 0 in a strip 3 wide that runs from the harbour out to sea. The smaller of the two
    // values wins, so the basin is cut into the land.
    const float basin = std::max(std::abs(p.y - harbour.y) - 1.5f, harbour.x - .25f - p.x);
    return std::min(coast, basin);
  }
  // Has no limit towards the sea, since no wall stands there; ask `toSea` for that side.
  static bool inTown(Vec p) { return p.x > wallLeft && p.y > wallTop && p.y < wallBottom; }
};

// ---------------------------------------------------------------- the ground itself

class Painter {
 public:
  // Just refers to the plan, which must live as long as the painter does.
  explicit Painter(const Plan& plan) : plan_(plan) {}

  // Layers from below to above: grass, flowers, fields, plots, streets, coast. Each takes the
  // colour so far and returns a new one, so changing their order changes what covers what.
  Vec colourAt(float x, float y) const {
    const Vec p = onGround(x, y);
    // The first two follow the ground and are seen foreshortened with it; the last two follow the
    // pixels of the picture, as blades of grass stand upright.
    const float wide = noise(p.x * .23f, p.y * .23f, 11), middle = noise(p.x * .9f, p.y * .9f, 12),
                fine = noise(x * .32f, y * .5f, 13), blades = noise(x * .75f, y * .28f, 14);
    Vec colour = mix(rgb(0x7b9f4d), rgb(0x93b05a), .65f * wide + .35f * middle);
    colour = mix(colour, rgb(0xa9b565), .45f * step(.62f, .9f, noise(p.x * .5f + 40, p.y * .5f, 15)));
    colour = colour * (.93f + .08f * fine + .07f * blades);

    // Meadow flowers grow just in patches, where this noise is high.
    colour = flowers(p, colour, step(.66f, .8f, noise(p.x * .7f, p.y * .7f, 16)));

    const float sea = plan_.toSea(p);
    // Open water needs nothing of the land's layers. The last .3 before the edge goes on, because
    // `coast` paints the wall of the quay or the wet sand there.
    if (sea < -.3f) return water(p, -sea, x, y);
    colour = fields(p, colour, x, y);
    const bool town = Plan::inTown(p);
    colour = plots(p, colour, town, x, y);
    colour = street(p, colour, town, x, y);
    return coast(p, colour, sea, x, y);
  }

 private:
  static Vec earth(float x, float y) {
    return mix(rgb(0xb3966a), rgb(0xc4aa7e), noise(x * .05f, y * .09f, 21)) *
           (.93f + .13f * noise(x * .4f, y * .6f, 22));
  }
  // A larger `size` gives smaller stones. Near a gap the colour is darkened to .84, which draws
  // the joints.
  static Vec stones(Vec p, float size) {
    const auto [tint, gap] = pavement(p.x * size, p.y * size);
    return mix(rgb(0xb7ab95), rgb(0xcbc1ad), tint) * (.84f + .16f * step(.02f, .16f, gap));
  }

  // `depth` is the distance from the shore, above 0. It turns the water from pale to deep blue in
  // two steps, up to 2.4 and from 2 to 9.
  Vec water(Vec p, float depth, float x, float y) const {
    const float wave = noise(x * .022f + y * .01f, y * .085f, 31) * .6f + noise(x * .06f, y * .19f, 32) * .4f;
    Vec colour = mix(rgb(0x74b7bd), rgb(0x3f86a3), step(0, 2.4f, depth));
    colour = mix(colour, rgb(0x2f6d90), step(2, 9, depth));
    colour = colour * (.95f + .1f * wave);
    // Light on the crests of the waves, weaker farther out.
    colour = mix(colour, rgb(0xc3e0e6), .28f * step(.62f, .86f, wave) * (1 - .6f * step(0, 6, depth)));
    // Waves of the distance to the shore, so the foam forms lines along it, about .9 apart and
    // bent by noise. They are gone by a depth of 1.3.
    const float foam = std::sin(depth * 7 + 2 * noise(p.y * 1.5f, p.x, 33));
    return mix(colour, rgb(0xe8f4f1), .55f * step(.6f, 1, foam) * (1 - step(.3f, 1.3f, depth)));
  }
  Vec coast(Vec p, Vec colour, float sea, float x, float y) const {
    // Half a unit more than the walls on either side, so that the stone edge doesn't end before
    // them.
    const bool quay = p.y > wallTop - .5f && p.y < wallBottom + .5f;
    if (quay) {
      if (sea > .55f) return colour;
      // A strip of paving, darker close to the edge: from 1.02 down to .77.
      if (sea > 0) return stones(p, 4) * (1.02f - .25f * step(.1f, 0, sea));
      return rgb(0x7e776c) * (.8f + .2f * noise(p.y * 6, sea * 20, 41));  // the wall of the quay
    }
    const Vec sand = mix(rgb(0xdcc894), rgb(0xcfb880), noise(x * .1f, y * .2f, 42)) *
                     (.96f + .07f * noise(x * .6f, y * .6f, 43));
    // Sand gives way to grass between .7 and 1.7 from the water; the noise keeps that border from
    // being a line.
    colour = mix(sand, colour, step(.7f, 1.7f, sea + .5f * noise(p.x, p.y, 44)));
    return mix(colour, rgb(0x9dbfa8), .6f * step(.1f, -.3f, sea));
  }

  Vec fields(Vec p, Vec colour, float x, float y) const {
    // The first field that holds the point paints it and the rest aren't asked, so where two
    // overlap the earlier one wins.
    for (const Field& field : plan_.fields) {
      const float u = p.x - field.from.x, v = p.y - field.from.y;
      // Distance to the nearest border, less some noise, which makes the edges ragged. It only
      // takes away, so a field never grows beyond its own land.
      const float inside = std::min(std::min(u, field.to.x - p.x), std::min(v, field.to.y - p.y)) -
                           .12f * noise(x * .05f, y * .05f, 51);
      if (inside < 0) continue;
      // In the order of `Field::kind`, which is the index; a new kind needs a colour here.
      const Vec crops[] = {rgb(0xc9b25c), rgb(0x96ab50), rgb(0xab8c60),
                           rgb(0xb3bb68), rgb(0x8fb055), rgb(0x97b45c)};
      // Falls from 1 to 0 and rises again 4.5 times in each unit, which makes rows. Odd kinds have
      // them along the other axis, so that neighbours differ.
      const float furrow = std::abs(std::fmod((field.kind % 2 ? u : v) * 4.5f, 1.f) - .5f) * 2;
      Vec crop = crops[field.kind] * (.94f + .1f * noise(x * .5f, y * .5f, 54));
      // Trees and flowers have no furrows.
      if (field.kind < 4) crop = crop * (.87f + .13f * step(.15f, .7f, furrow));
      if (field.kind == 5) crop = flowers(p, crop, 1);
      return mix(colour, crop, .8f * step(0, .1f, inside));
    }
    return colour;
  }

  // At most one flower in each cell of an eighth of a unit. `share` goes from 0 to 1; at 1 about
  // six cells of ten have one.
  static Vec flowers(Vec p, Vec colour, float share) {
    constexpr float size = 8;  // of them along one plot
    const int i = int(std::floor(p.x * size)), j = int(std::floor(p.y * size));
    if (chance(i, j, 55) > .6f * share) return colour;
    // The middle lies between .3 and .7 of the cell, so a blossom's full colour, .2 around it,
    // isn't cut off at the border.
    const float u = p.x * size - float(i) - .3f - .4f * chance(i, j, 56),
                v = p.y * size - float(j) - .3f - .4f * chance(i, j, 57);
    const Vec petals[] = {rgb(0xe58a7a), rgb(0xf0d468), rgb(0xc9a2d6), rgb(0xf6f1e4)};
    // The slow noise gives neighbours the same colour, and the chance added to it mixes in some of
    // the next, so beds run into each other.
    const int bed = int(4 * noise(p.x * .8f + 7, p.y * .8f, 58) + chance(i, j, 59)) % 4;
    return mix(colour, petals[bed], .85f * step(.34f, .2f, std::hypot(u, v)));
  }

  /// A cleared patch with a row of stones around it, which a building leaves to be seen as its yard.
  Vec plots(Vec p, Vec colour, bool town, float x, float y) const {
    for (const Plot& plot : plan_.plots) {
      // A cheap test first, as the rest asks for several noises.
      if (std::abs(p.x - plot.middle.x) > plot.half + .5f || std::abs(p.y - plot.middle.y) > plot.half + .5f)
        continue;
      if (plot.kind[0] == '9' || plot.kind == "3_6") continue;
      // The noise moves the edge by .05 to either side, and the patch ends about where the plot
      // does.
      const float d = Plan::toPlot(plot, p) + .03f + .1f * (noise(p.x * 5, p.y * 5, 61) - .5f);
      if (d > 0) continue;
      // Large plots in town are paved, with earth showing through; small ones and those outside
      // are bare earth.
      const bool paved = town && plot.half > 1;
      Vec ground = paved ? mix(stones(p, 4.5f), earth(x, y), .45f) : earth(x, y);
      // Adding 9 keeps the number above 0 left of the middle, where the rest of a division would
      // turn negative and break the pattern.
      if (plot.kind.starts_with("20_"))  // furrows
        ground =
            ground *
            (.84f + .12f * step(.2f, .8f, std::abs(std::fmod((p.x - plot.middle.x + 9) * 5, 1.f) - .5f) * 2));
      // Grass comes back from the middle, so that it stays a place in the green.
      const float worn = .86f - .25f * step(.45f, .75f, noise(p.x * 1.6f, p.y * 1.6f, 62));
      colour = mix(colour, ground, worn * step(0, -.1f, d));
      // The row of stones lies .16 inside the edge. Since it uses `d`, it follows the uneven edge.
      const float rim = std::abs(d + .16f);
      // Stones are counted along the side that the point is nearest to: along y at the left and
      // right ones, along x at the others.
      const float along = std::abs(p.x - plot.middle.x) > std::abs(p.y - plot.middle.y) ? p.y : p.x;
      const float stone = std::abs(std::fmod(along * 5 + 50, 1.f) - .5f);
      colour = mix(colour, rgb(0xe2d8c2), .75f * step(.055f, .03f, rim) * step(.42f, .33f, stone));
      // A thin shadow outside the stones, which lifts them from the ground.
      colour = colour * (1 - .12f * step(.1f, .05f, std::abs(d + .09f)));
    }
    return colour;
  }

  Vec street(Vec p, Vec colour, bool town, float x, float y) const {
    const float wobble = .09f * (noise(p.x * 3, p.y * 3, 71) - .5f);
    // Half of the width: streets in town are a little wider than the roads outside.
    const float d = plan_.toStreet(p) + wobble, half = town ? .36f : .3f;
    if (d > half + .2f) return colour;
    // Streets lead to the middle of their plots, so they have to stop at the edge. The gate, 5_1,
    // is the exception: there the street leads through.
    for (const Plot& plot : plan_.plots)
      if (Plan::toPlot(plot, p) < -.1f && plot.kind != "5_1") return colour;
    if (town) {
      // Darkens the ground just beside the street first, so that the paving seems to lie in it.
      colour = colour * (1 - .16f * step(half + .14f, half, d));
      const Vec edge = rgb(0xa59a86) * (.92f + .12f * noise(p.x * 9, p.y * 9, 72));
      // Paving in the middle and a plain edge in the last .05 to .09; the outer step blends both
      // into the ground.
      return mix(colour, mix(stones(p, 6), edge, step(half - .09f, half - .05f, d)),
                 step(half + .02f, half - .02f, d));
    }
    // `d` is the distance from the middle of the road, so one line at .13 makes a rut on either
    // side.
    const float ruts = step(.06f, .03f, std::abs(d - .13f));
    return mix(colour, earth(x, y) * (1 - .07f * ruts), .92f * step(half + .1f, half - .1f, d));
  }

  const Plan& plan_;
};

// ---------------------------------------------------------------- what stands on it

struct Stamp {
  // Belongs to `Things::pictures_`; a stamp must not outlive that.
  const Drawn* drawn;
  float x, y;  // in points of the picture
};

/// Pictures of things, and where they stand.
class Things {
 public:
  // The pictures are drawn by the members' initialisers before this runs; here they are just given
  // places. Sorting comes last: what stands lower in the picture is nearer and has to be painted
  // over what is behind it. Equal heights keep their order.
  explicit Things(const Plan& plan) : plan_(plan) {
    makeWall();
    plantFields();
    scatter();
    std::ranges::stable_sort(stamps, {}, &Stamp::y);
  }
  std::vector<Stamp> stamps;

 private:
  using Looks = std::vector<const Drawn*>;  // of the same thing

  const Drawn& draw(float left, float right, float bottom, const std::function<void(Town&)>& build,
                    float scale = 1) {
    // Each picture gets a town of its own, with one thing at its middle, (0, 0).
    Town town(ages[1]);
    build(town);
    Drawn& drawn = *pictures_.emplace_back(std::make_unique<Drawn>(town.draw(left, right, bottom, scale)));
    // Brings the offsets to points of the map, in which stamps are placed.
    drawn.left *= scale, drawn.top *= scale;
    layHaze(drawn);
    return drawn;
  }
  // `build` gets the number of the look and varies size or colour by it. There is more room on the
  // right than on the left.
  Looks looks(int count, float reach, const std::function<void(Town&, int)>& build, float scale = 1) {
    Looks result;
    for (int i = 0; i < count; i++)
      result.push_back(&draw(
          -reach, reach * 1.3f, reach * .6f, [&](Town& town) { build(town, i); }, scale));
    return result;
  }
  void put(const Drawn& drawn, Vec p) {
    const Vec at = onPicture(p);
    stamps.push_back({&drawn, at.x, at.y});
  }
  void putAny(const Looks& looks, Vec p) {
    // Chosen by the place itself, so the same layout gives the same picture. The .999 keeps the
    // index below the size even for a chance of 1: of 8 looks, .5 gives 3.
    put(*looks[size_t(chance(int(p.x * 31), int(p.y * 31), 81) * .999f * float(looks.size()))], p);
  }

  /// Pieces from tower to tower, with gaps where streets lead through and where the gate has its plot.
  void makeWall() {
    using Gap = std::pair<float, float>;
    // Room left for a street on either side of its middle.
    constexpr float half = .85f;
    std::vector<Gap> left, top, bottom;
    // Where a street meets the line of a wall. One from (32.1, 10) to (34.1, 12) meets 33.1 half
    // way, at 11. NAN stands for no crossing, and since comparisons with it are false, the tests
    // below drop it.
    auto crossing = [](float a, float b, float other, float to, float line) {
      return (a - line) * (b - line) < 0 ? other + (to - other) * (line - a) / (b - a) : NAN;
    };
    for (const Street& s : plan_.streets) {
      const float y = crossing(s.from.x, s.to.x, s.from.y, s.to.y, wallLeft),
                  x = crossing(s.from.y, s.to.y, s.from.x, s.to.x, wallTop);
      if (y > wallTop && y < wallBottom) left.emplace_back(y - half, y + half);
      if (x > wallLeft && x < shore) top.emplace_back(x - half, x + half);
    }
    // The lower wall opens for the gate's plot alone and isn't asked about streets.
    for (const Plot& plot : plan_.plots)
      if (plot.kind == "5_1") bottom.emplace_back(plot.middle.x - 2.2f, plot.middle.x + 2.2f);

    auto build = [&](std::vector<Gap> gaps, Vec from, Vec along, float length) {
      // Gaps are given as x or y of the ground, so the start of the wall has to be in that measure
      // too.
      const float begin = dot(from, along);
      std::ranges::sort(gaps);
      // An empty gap at the far end, so that the last stretch is built by the same loop.
      gaps.emplace_back(begin + length, begin + length);
      float at = begin;
      for (auto [gap, end] : gaps) {
        // Pieces of about 6, at least one: a stretch of 20 is cut into 3 of 6.67. Short pieces
        // matter because each is sorted by one point, and trees have to fit in before and behind.
        const int pieces = std::max(1, int(std::lround((gap - at) / 6)));
        for (int i = 0; i < pieces; i++)
          wallPiece(from + along * (at - begin + (gap - at) * float(i) / float(pieces)), along,
                    (gap - at) / float(pieces), i + 1 == pieces);
        at = end;
      }
    };
    // The upper wall runs 4 units past the shore and the lower one .4; the left one spans the town
    // from one to the other.
    build(left, {wallLeft, wallTop, 0}, {0, 1, 0}, wallBottom - wallTop);
    build(top, {wallLeft, wallTop, 0}, {1, 0, 0}, shore + 4 - wallLeft);
    build(bottom, {wallLeft, wallBottom, 0}, {1, 0, 0}, shore + .4f - wallLeft);
  }
  void wallPiece(Vec from, Vec along, float length, bool last) {
    constexpr float thick = .2f, high = .72f, tower = 60, shadow = 110;
    // Half a tile's width for each unit: a wall along x grows to the right of its start, one along
    // y to the left.
    const float reach = length * tileWidth / 2;
    const Drawn& drawn =
        draw(-reach * along.y - tower, reach * along.x + shadow, length * tileHeight / 2 + 50, [&](Town& t) {
          t.keep({-thick * along.y, -thick * along.x, 0},
                 along * length + Vec{thick * along.y, thick * along.x, high});
          // A piece has a tower at its beginning, and just the last of a stretch has one at its
          // end, so none is built twice and each gap has a tower on both sides.
          t.tower(0, 0, 0, .34f, .95f, false, false);
          if (last) t.tower(along.x * length, along.y * length, 0, .34f, .95f, false, false);
        });
    put(drawn, from);
  }

  void plantFields() {
    // A field of 3.9 by 2.9 holds 4 by 3 trees, the first .63 from its border. Other kinds leave
    // the loop at once through its condition.
    constexpr float gap = .9f;
    for (const Field& field : plan_.fields)
      for (float x = field.from.x + gap * .7f; field.kind == 4 && x < field.to.x - gap * .3f; x += gap)
        for (float y = field.from.y + gap * .7f; y < field.to.y - gap * .3f; y += gap)
          put(*fruitTree_, {x, y, 0});
  }

  /// Whatever grows or lies about, where nothing else is.
  void scatter() {
    constexpr float cell = .62f;
    for (int i = -2; float(i) * cell < 104; i++)
      for (int j = -60; float(j) * cell < 70; j++) {
        // One point in each cell, at a chance place within it, which looks natural and yet leaves
        // no large holes.
        const Vec p{(float(i) + chance(i, j, 82)) * cell, (float(j) + chance(i, j, 83)) * cell, 0},
            at = onPicture(p);
        // Things just outside may still reach into the picture. There is more room below, as they
        // stand upwards from their place.
        if (at.x < -60 || at.y < -60 || at.x > mapSize + 60 || at.y > mapSize + 120) continue;
        const float luck = chance(i, j, 84), places = plan_.toPlaces(p);
        // Wide enough to keep people from being hidden by what stands in front of them.
        if (places < 2.3f) continue;
        // On the water, and up to 1.2 from it on land, nothing grows. Islands and boats take
        // opposite ends of `luck`, so they can't fall on the same point.
        if (const float sea = plan_.toSea(p); sea < 1.2f) {
          if (sea < -4 && luck > .9965f && places > 6) putAny(islands_, p);
          if (sea < -3 && luck < .0035f && places > 4) put(*boat_, p);
          continue;
        }
        const float street = plan_.toStreet(p), plots = plan_.toPlots(p);
        if (street < .62f || plots < .3f || toWall(p) < 1.1f || inField(p)) continue;
        // One chance number decides everything: each kind of land divides the range from 0 to 1
        // among what it has, and what is left over stays empty.
        grow(p, luck, noise(p.x * .3f, p.y * .3f, 85), street, plots);
      }
  }
  void grow(Vec p, float luck, float groves, float street, float plots) {
    if (Plan::inTown(p)) {
      // Branches are tried in order, so bushes and trees get what the first one leaves. In a grove
      // the limit rises from .06 to .36, and most of that is trees.
      if (plots > .75f && street > .85f && luck < .035f)
        putAny(comforts_, p);
      else if (plots > .45f && luck < .06f + .3f * step(.55f, .8f, groves))
        putAny(luck < .05f ? bushes_ : trees_, p);
      else if (luck > .975f)
        putAny(bushes_, p);
    } else if (p.y < wallTop && p.x > wallLeft - 3) {  // mountains
      // 0 near the wall and 1 from 9 units above the middle line on, so the mountains rise slowly
      // behind the town.
      const float height = step(-5.5f, -9, p.y);
      // Crests are wide and need room on all sides; where that is missing, rocks and pines stand
      // instead.
      if (plots > 1.8f && street > 2 && plan_.toPlaces(p) > 4.5f && luck < .075f * height)
        putAny(crests_, p);
      else if (luck < .12f + .2f * height)
        putAny(luck < .06f ? rocks_ : pines_, p);
    } else if (p.x < wallLeft) {  // woods, and a meadow before them
      // Dense far from the wall and thin near it; farther left groves matter less, and the wood
      // closes.
      const float deep = step(31.5f, 25.5f, p.x) * step(.2f, .45f, groves + .35f * step(28, 20, p.x));
      // Beside the lower end of the wall just a few groves, elsewhere from .06 up to .68 of all
      // points.
      const float density = p.y > wallBottom - 4 ? .12f * step(.4f, .7f, groves) : .06f + .62f * deep;
      if (luck < density)
        putAny(chance(int(p.x * 9), int(p.y * 9), 86) < .7f ? pines_ : trees_, p);
      else if (luck > .95f)
        putAny(luck > .98f ? rocks_ : bushes_, p);
    } else {  // farmland
      // Below .02 a haystack, then trees in groves, and bushes from the upper end of the range.
      if (luck < .02f && plots > .6f)
        putAny(stacks_, p);
      else if (luck < .04f + .2f * step(.62f, .8f, groves))
        putAny(trees_, p);
      else if (luck > .98f)
        putAny(bushes_, p);
    }
  }
  static float toWall(Vec p) {
    // The left wall counts just along its own length; 9 stands for far away.
    const float left = p.y > wallTop - 1 && p.y < wallBottom + 1 ? std::abs(p.x - wallLeft) : 9;
    return p.x > wallLeft - 1 ? std::min({left, std::abs(p.y - wallTop), std::abs(p.y - wallBottom)}) : left;
  }
  // A margin of .2 keeps trunks off the borders.
  bool inField(Vec p) const {
    return std::ranges::any_of(plan_.fields, [p](const Field& field) {
      return p.x > field.from.x - .2f && p.y > field.from.y - .2f && p.x < field.to.x + .2f &&
             p.y < field.to.y + .2f;
    });
  }

  const Plan& plan_;
  // Has to stay above the looks: their initialisers call `draw`, which puts pictures in here, and
  // members are made in the order they are declared. Each has its own allocation, so pointers to
  // them hold when the list grows.
  std::vector<std::unique_ptr<Drawn>> pictures_;

  // Size and green both go by the rest of a division by 4, so they change together.
  const Looks trees_ = looks(8, 44, [](Town& t, int i) {
    const unsigned greens[] = {0x6f9440, 0x7c9f46, 0x648a40, 0x86a54c};
    t.tree(0, 0, 1.05f + .12f * float(i % 4), greens[i % 4]);
  });
  // Sizes repeat after 4 and greens after 3, so all six differ.
  const Looks pines_ = looks(6, 44, [](Town& t, int i) {
    const unsigned greens[] = {0x477648, 0x3f6c45, 0x52804a};
    t.pine(0, 0, 1.1f + .16f * float(i % 4), greens[i % 3]);
  });
  const Looks bushes_ = looks(4, 26, [](Town& t, int i) {
    t.bush(0, 0, 1 + .25f * float(i), 0x759a44), t.bush(.16f, .08f, .8f, 0x829f48);
  });
  // One picture for all fruit trees, as they stand in rows.
  const Drawn* fruitTree_ = &draw(-34, 44, 22, [](Town& t) {
    t.tree(0, 0, .8f, 0x7fa145);
    for (int i = 0; i < 8; i++) {
      // Angles from -.1 to 1.58, the quarter between +x and +y: that side is seen, and fruit
      // behind the leaves would be wasted.
      const float angle = .24f * float(i) - .1f;
      t.ball({.2f * std::cos(angle), .2f * std::sin(angle), .32f + .16f * chance(i, 1)},
             {.025f, .025f, .025f}, plain(0xd2452f));
    }
  });
  const Looks rocks_ =
      looks(6, 60, [](Town& t, int i) { t.rock(0, 0, .8f + .3f * float(i), i % 2 ? 0xa8a49a : 0x9b988f); });
  const Looks crests_ = looks(6, 230, [](Town& t, int i) {  // with snow on the higher ones
    // Four heights, from 1.5 to 2.85.
    const float top = 1.5f + .45f * float(i % 4);
    for (int k = 0; k < 11; k++) {
      // The first cone is the peak in the middle; the other ten stand around it, .45 to 1.4 away,
      // each in its own tenth of the circle.
      const float out = k ? .45f + .95f * chance(k, i, 3) : 0,
                  turn = 6.28f * (float(k) + chance(k, i, 4)) / 10;
      // Lower the farther out, so that the mountain falls off to its foot, and higher cones are
      // wider.
      const float high = top * (1 - .45f * out) * (k ? .6f + .4f * chance(k, i, 5) : 1),
                  wide = .45f + .28f * high;
      const Vec foot{std::cos(turn) * out, std::sin(turn) * out, 0};
      t.round(foot, high, wide, .04f, {Stuff::earth, rgb(0x8f8f84), rgb(0xa9a595)});
      // A second cone from .68 of the height. It is slightly wider than the rock there and ends
      // just above its tip, so the snow covers it.
      if (high > 1.55f)
        t.round(foot + Vec{0, 0, high * .68f}, high * .33f, wide * .34f + .03f, .02f,
                {Stuff::earth, rgb(0xe6e8e6), rgb(0xf6f5ef)});
    }
  });
  const Looks stacks_ = looks(
      3, 40,
      [](Town& t, int i) {
        t.round({0, 0, 0}, .3f, .2f, .03f, hay);
        // The first look is one stack, the second has two and the third a cart as well.
        if (i) t.round({.32f, .1f, 0}, .22f, .15f, .03f, hay);
        if (i == 2) t.cart(-.55f, .1f);
      },
      1.25f);
  // Six different things, one for each number; the count above the builder has to match the cases.
  const Looks comforts_ = looks(
      6, 46,
      [](Town& t, int i) {
        if (i == 0) {  // a well
          t.round({0, 0, 0}, .17f, .17f, .17f, stone(0xb5ada0), plain(0x4f7f96));
          for (float x : {-.16f, .16f}) t.box({x - .015f, -.015f, 0}, {x + .015f, .015f, .42f}, darkOak);
          t.gable({-.24f, -.15f, .4f}, {.24f, .15f, .56f}, true, ages[1].roof, oak);
        } else if (i == 1) {
          t.cart(-.1f, 0), t.crate(.42f, .3f, .12f);
        } else if (i == 2) {
          t.crate(0, 0), t.crate(.17f, .04f, .11f), t.crate(.05f, .03f, .1f, .13f), t.barrel(.08f, .26f),
              t.barrel(.24f, .24f);
        } else if (i == 3) {  // a garden
          t.fence({-.4f, -.35f, 0}, {.4f, -.35f, 0}), t.fence({-.4f, -.35f, 0}, {-.4f, .35f, 0});
          // Four rows of five plants, in two greens, one for each half of the bed.
          for (float x = -.28f; x < .35f; x += .2f)
            for (float y = -.2f; y < .35f; y += .13f)
              t.ball({x, y, .03f}, {.05f, .05f, .05f}, leaves(x < 0 ? 0x7fa84a : 0xa6b552));
          t.fence({-.4f, .35f, 0}, {.4f, .35f, 0}), t.fence({.4f, -.35f, 0}, {.4f, .35f, 0});
        } else if (i == 4) {
          t.logs(-.3f, -.1f, .55f, 3);
        } else {  // a fountain
          const Paint marble = stone(0xc9c1b2);
          t.round({0, 0, 0}, .1f, .34f, .34f, marble, plain(0x6fb0c8)),
              t.round({0, 0, .08f}, .22f, .06f, .05f, marble);
          t.round({0, 0, .3f}, .04f, .14f, .16f, marble, plain(0x8fc6d8));
        }
      },
      1.35f);
  const Looks islands_ = looks(3, 120, [](Town& t, int i) {
    // Sand, and on it a smaller patch of grass, so that a beach is left around.
    t.round({0, 0, 0}, .05f, 1.2f, 1.05f, {Stuff::earth, rgb(0xdcc894), rgb(0xcfb880)});
    t.round({0, 0, .04f}, .08f, .9f, .75f, {Stuff::earth, rgb(0x86a654), rgb(0x9ab35c)});
    t.rock(.5f, .6f, .8f), t.rock(-.5f, -.2f, 1.2f);
    // Three, four or five trees, by the number of the look.
    for (int k = 0; k < 3 + i; k++)
      t.tree(.9f * chance(k, i, 7) - .5f, .9f * chance(k, i, 8) - .45f, 1.1f, 0x759a44);
  });
  const Drawn* boat_ = &draw(-50, 70, 36, [](Town& t) {
    t.ball({0, 0, .04f}, {.5f, .17f, .13f}, planks(0x8a5a34));
    t.box({-.34f, -.1f, .1f}, {.34f, .1f, .15f}, planks(0x8a5a34), planks(0xc59a63));
    t.round({0, 0, .1f}, .85f, .02f, .015f, darkOak);
    t.box({-.28f, .02f, .26f}, {.28f, .05f, .8f}, plain(0xf6eedc));
  });
};

// ---------------------------------------------------------------- tiles

Drawn paintTile(int column, int row, const Plan& plan, const Things& things) {
  // Paints the ground pixel by pixel, then sets the things on it. Tiles don't depend on each
  // other, just on the finished plan and things.
  Drawn tile{.width = tileSize, .height = tileSize};
  tile.pixels.resize(size_t(tileSize) * tileSize);
  const int left = column * tileSize, top = row * tileSize;
  // Must divide the size of a tile: 1120 / 140 = 8, so 64 blocks.
  constexpr int block = 140;
  for (int corner = 0; corner < tileSize * tileSize / block; corner += block) {
    // One number counts both ways: 1260 gives x 1260 % 1120 = 140 and y 1260 / 1120 * 140 = 140.
    // The division has to come first, as it drops the rest.
    const int x0 = corner % tileSize, y0 = corner / tileSize * block;
    const Vec middle = onGround(float(left + x0 + block / 2), float(top + y0 + block / 2));
    // Made anew for each block and kept in a variable, because the painter just refers to it.
    const Plan nearby = plan.around(middle, 3.2f);
    const Painter painter(nearby);
    for (int y = y0; y < y0 + block; y++)
      for (int x = x0; x < x0 + block; x++) {
        // Asks with the place on the whole map, not on the tile, so that colours go on across the
        // edges; the half is the middle of a pixel.
        const Vec colour = painter.colourAt(float(left + x) + .5f, float(top + y) + .5f);
        tile.pixels[size_t(y) * tileSize + x] = {byte(colour.x), byte(colour.y), byte(colour.z), 255};
      }
  }
  // In their sorted order, from the back to the front. Each tile goes through them all with places
  // counted from its own corner, so something on an edge is set on both sides of it.
  for (const Stamp& thing : things.stamps)
    stamp(tile, *thing.drawn, int(std::lround(thing.x + thing.drawn->left)) - left,
          int(std::lround(thing.y + thing.drawn->top)) - top);
  return tile;
}

}  // namespace

int main(int, char** arguments) {
  // Both have to outlive the saving below, since things refer to the plan and jobs to both.
  const Plan plan(arguments[2]);
  const Things things(plan);
  std::vector<Job> jobs;
  // From left to right, then down: i = 5 is column 2 of row 1, written as "neicheng_1_6.jpg". The
  // number is copied into the job, since the loop has moved on when it runs.
  for (int i = 0; i < 9; i++)
    jobs.push_back({"neicheng_1_" + std::to_string(i + 1) + ".jpg",
                    [&, i] { return paintTile(i % 3, i / 3, plan, things); }});
  return saveAll(arguments[1], jobs);
}
