// Each side of a battle, unit by unit.
#include <algorithm>

#include "common/blocks/TableList.h"
#include "common/request.h"
#include "engine/ui/Image.h"
#include "mail/mails/reports.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"
#include "rules/soldierNames.h"

namespace {

/// A row: the name of a group, its ship, or [unit, survivors, dead, enemies defeated, wounded].
struct Line {
  // fill() tests the fields in this order: a group name wins, then a ship, and otherwise the row
  // is a unit.
  std::string group;
  Value ship, unit;
  bool general = false;  // soldiers of a general look like him
};

/// Soldiers in the order of the tables, traps after them, buildings at the end.
auto rankOf(const Value& unit) {
  const int64_t id = unit[0].toInt();
  const Value& row = cfgStore().row(CfgType::CFG_SOLDIER, id);
  // The first sort key: soldiers 0, traps 1, buildings 2. Buildings are recognised by an id of
  // zero or less.
  const int64_t kind = id <= 0 ? 2 : row["bigType"].toInt() == SOLDIER_TRAP ? 1 : 0;
  // Traps are ordered by their losses, negated so that the largest come first: 30 lost ranks as
  // -30, before 5 lost as -5. Soldiers go by their position in the table, with level and id
  // deciding ties.
  return std::tuple(kind, kind == 1 ? -unit[2].toInt() : row["position"].toInt(), row["lv"].toInt(), id);
}

void addUnits(std::vector<Line>& lines, const Value& units, const Value& ship, bool sorted,
              bool general = false) {
  if (ship.size() > 0) lines.push_back({.ship = ship});
  std::vector<Value> list = units.toVector();
  // Only a side without groups is sorted; units within groups stay in the order in which they
  // came.
  if (sorted) std::ranges::stable_sort(list, {}, rankOf);
  for (const Value& unit : list) lines.push_back({.unit = unit, .general = general});
}

std::vector<Line> linesOf(const mailData& report, bool attacker) {
  const mailBattleReportData& side = attacker ? report.attacker : report.defender;
  std::vector<Line> lines;
  const auto addGroup = [&lines](const std::string& name, const Value& units, const Value& ship = {}) {
    lines.push_back({.group = oneLine(name)});
    addUnits(lines, units, ship, false);
  };
  // Guards may be named by the id of a text, players never.
  const bool arePlayers = attacker && report.content["attackerLanguage"].toInt() == 0;
  // Such reports hold a list of groups on each side, each with its own name, army and ship.
  if (report.rType > 2) {
    for (const Value& group : side.fullinfo.items()) {
      const std::string name = group["name"].toText();
      addGroup(arePlayers ? name : formatTidPercentS(name), group["army"], group["ship"]);
    }
  } else if (!attacker && report.gArmy["army"].size() > 0) {
    // A defender with an extra army is split into two groups, so that his own units and the guards
    // can be told apart.
    const std::string army = report.gArmy["name"].toText();
    addGroup(army.empty() ? side.name : formatTidPercentS(army), side.fullinfo);
    addGroup("guards"_text, report.gArmy["army"]);
  } else {
    // With ft GENERAL only the side opposite the player's is marked: if he attacked, the defender
    // gets false != true, which is true, and the attacker gets false.
    addUnits(lines, side.fullinfo, side.fullinfoship, true,
             report.ft == GENERAL && attacker != attacked(report));
  }
  return lines;
}

void fill(Row& row, const Line& line) {
  if (!line.group.empty()) return row.setText("converge_name", line.group);
  // A building comes as a negative id: -1005 is row 1005 of the building table.
  const bool ship = line.ship.size() > 0, building = !ship && line.unit[0].toInt() <= 0;
  const Value& def = ship       ? cfgStore().row(CfgType::SHIP_DATA, line.ship["id"])
                     : building ? cfgStore().row(CfgType::BUILDING, -line.unit[0].toInt())
                                : cfgStore().row(CfgType::CFG_SOLDIER, line.unit[0]);
  row.widget<Image>("m_s_i_icon")
      .setPicture(ship           ? warshipPicture(def["icon"])
                  : building     ? getEraIcon(def)
                  : line.general ? "shenjiang_tu_texiao_" + cfgRowIcon(def)
                                 : cfgRowIcon(def));
  row.setText("m_s_i_name", textOrTid(def["name"]));
  const auto show = [&](const char* label, TextId caption, const Value& value) {
    row.setText(label, caption);
    // A missing value is shown as a dash, so that it isn't mistaken for a zero that was really
    // reported.
    row.setText(std::string(label) + "_num", value.isNothing() ? "-" : me::formatThousands(value.toNumber()));
  };
  // An empty value, passed for the dead and wounded of buildings to get the dash.
  const Value none;
  if (ship) {
    show("m_s_i_surplus", "ammunition"_text, line.ship["endure"]);
    show("m_s_i_death", "defeated"_text, line.ship["killSolider"]);
    show("m_s_i_wipeout", "shipsSunk"_text, line.ship["killShip"]);
    show("m_s_i_hurt", "damageTaken"_text, line.ship["costEndure"]);
  } else {
    show("m_s_i_surplus", line.general && !building ? "remainingSoldiers"_text : "unharmed"_text,
         line.unit[1]);
    show("m_s_i_death", "dead"_text, building ? none : line.unit[2]);
    show("m_s_i_wipeout", "defeated"_text, line.unit[3]);
    show("m_s_i_hurt", "injured"_text, building ? none : line.unit[4]);
  }
}

class mailFightDetail final : public View {
 public:
  using View::View;
  void setReport(const mailData& report) {
    // Decides which role goes to which table: the player's side always fills ours_, and the other
    // table gets the opposite role.
    const bool attacks = attacked(report);
    for (const auto& [table, role, name, attacker] : {std::tuple{&ours_, "Text_1", "m_s_our_name", attacks},
                                                      {&theirs_, "Text_3", "m_s_other_name", !attacks}}) {
      setText(role, attacker ? "attacker"_text : "defender"_text);
      setText(name, oneLine((attacker ? report.attacker : report.defender).name));
      table->setRecords(linesOf(report, attacker));
    }
  }

 private:
  void init() override { closeOn({"Button_cancel", "fixLayout"}); }
  static TableList<Line>::Options options() {
    return {.empty = "nothingIsKnown"_text,
            .kind = [](const Line& line) { return line.group.empty() ? "" : "converge_cell"; }};
  }

  TableList<Line> ours_{*this, "Node_m_s_ourpar", "m_s_i_cell", fill, options()},
      theirs_{*this, "Node_m_s_otherside", "m_s_i_cell", fill, options()};
};

}  // namespace

void openBattleDetails(const Mailbox& box, const Mail& report) {
  // The index of this part of a report. The summary is asked for with 1 by the same commands, so
  // the answer is matched by index as well as by id.
  constexpr int64_t details = 2;
  const bool isArena = box.type == MAILPVP;
  request(isArena ? build::PVP_WAR_REPORT_DETAIL(report->uid, details)
                  : build::ROLE_MAIL_BATTTLE_REPORT(report->uid, details,
                                                    box.type > MAILINFORTION ? box.type : 0),
          ownerless([report](const Value& c) {
            // The stored mail is shared and const, so the units are taken into a copy that lives
            // only until the tables are filled.
            mailData whole = *report;
            whole.takeBattle(c);
            winMgr::openOnce<mailFightDetail>([&](mailFightDetail& window) { window.setReport(whole); });
          }),
          {.fits = ownerless([uid = report->uid, key = isArena ? "id" : "uid"](const Value& c) {
             // Arena answers carry the report's number under another key than mails do.
             return c[key].toInt() == uid && c["index"].toInt() == details;
           }),
           .server = box.server()});
}
