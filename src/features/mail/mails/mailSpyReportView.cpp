// What the player's scouts have seen. The server leaves out what they could not find.
#include <fmt/format.h>

#include "common/blocks/TableList.h"
#include "common/notices/feedback.h"
#include "common/request.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "mail/mails/reports.h"
#include "model/CfgStore.h"
#include "model/formatText.h"
#include "model/itemQueries.h"
#include "model/text.h"
#include "protocol/build.h"
#include "rules/icons.h"

namespace {

// Turns what scouts saw into a flat list of lines and shows it in a window. openSpyReport asks the
// server first, and the answer either opens the window or, for a report whose rType is not 1,
// shows a tip. linesOf gathers items, traps, troops, tower and lord in that order. A line with a
// caption heads a section and one without is a finding; the row filler and the list's row kind
// both go by that alone, so a finding must leave its caption empty.
struct Finding {
  TextId caption;  // of a section, which it begins
  std::string icon, name, value;
};

std::string amount(const Value& value) { return me::formatThousands(value.toNumber()); }

/// Soldiers or traps: kind by kind, or only how many in all.
void addUnits(std::vector<Finding>& lines, TextId caption, const Value& units) {
  // Leaving before the caption is pushed keeps an empty group from showing as a bare heading.
  if (units.size() == 0) return;
  lines.push_back({.caption = caption});
  // With "num" there is one total line and no icon. Otherwise each entry is a pair: the soldier's
  // id at 0 and the number at 1.
  if (units.has("num")) return lines.push_back({.name = "numberInAll"_text, .value = amount(units["num"])});
  for (const Value& unit : units.items()) {
    const Value& row = cfgStore().row(CfgType::CFG_SOLDIER, unit[0]);
    lines.push_back({.icon = cfgRowIcon(row), .name = textOrTid(row["name"]), .value = amount(unit[1])});
  }
}

std::vector<Finding> linesOf(const mailData& report) {
  std::vector<Finding> lines;
  if (report.item.size() > 0) lines.push_back({.caption = "resources"_text});
  for (const Value& item : report.item.items())
    lines.push_back({.icon = itemIcon(item[0].toInt()),
                     .name = textOrTid(cfgStore().row(CfgType::ETC, item[0])["name"]),
                     .value = amount(item[1])});
  addUnits(lines, "traps"_text, report.trap);
  addUnits(lines, "troops"_text, report.army);
  if (report.tower.size() > 0) {
    const Value& row = cfgStore().row(CfgType::BUILDING, report.tower[0]);
    lines.push_back({.caption = "tower"_text});
    lines.push_back(
        {.icon = getEraIcon(row),
         .name = fmt::format("{} {}{}", textOrTid(row["name"]), getLvPrefix(), row["level"].toInt()),
         .value = oneLine(textOrTid(report.tower[1])) + " " + amount(report.tower[2])});
  }
  // The heading waits for the first entry that has a config row. Entries without one are skipped,
  // so if none is known the section does not appear at all.
  bool first = true;
  for (const Value& entry : report.property.items()) {
    const Value& row = cfgStore().row(CfgType::LORD_INFO, entry[0]);
    if (!row) continue;
    if (std::exchange(first, false)) lines.push_back({.caption = "theLord"_text});
    // Shares are stored as fractions. In doubles 0.29 * 100 gives 28.999999999999996, and the tiny
    // addition lifts it just past 29, so cutting off the decimals cannot lose a whole percent.
    const bool percent = row["isPercent"].toInt() == 1;
    lines.push_back(
        {.name = textOrTid(row["name"]),
         .value = percent ? me::formatThousands(entry[1].toNumber() * 100 + 1e-6) + "%" : amount(entry[1])});
  }
  return lines;
}

void showFinding(Row& row, const Finding& finding) {
  if (!finding.caption.empty()) return row.setText("caption", finding.caption);
  row.widget("icon").setVisible(!finding.icon.empty());
  if (!finding.icon.empty()) row.widget<Image>("icon").setPicture(finding.icon);
  row.setText("name", finding.name);
  row.setText("num", finding.value);
}

class mailSpyReportView final : public View {
 public:
  using View::View;
  void showSpyReport(const Mailbox& box, const mailData& report) {
    setText("m_inves_Rival_name", oneLine(report.defender.name));
    widget<Button>("m_inves_Rival_point").setTitle(placeOf(report, box.type));
    // The handler keeps its own copies of the box and the tile, so a later tap does not need the
    // report that was passed in.
    onClick("m_inves_Rival_point", [box, at = Tile{report.x, report.y}] { goToReport(box, at); });
    // The hint is hidden only when npc is present and false; a report that lacks the field shows
    // it.
    widget("mail_arch_hint").setVisible(report.npc.isNothing() || report.npc.toBool());
    lines_.setRecords(linesOf(report));
  }

 private:
  void init() override { closeOn({"Button_cancel", "fixLayout"}); }

  TableList<Finding> lines_{*this,
                            "border",
                            "cell",
                            showFinding,
                            {.empty = "nothingIsKnown"_text, .kind = [](const Finding& finding) {
                               return finding.caption.empty() ? "" : "section";
                             }}};
};

}  // namespace

void openSpyReport(const Mailbox& box, const Mail& report) {
  // The handler holds the mail itself and ignores the answer's argument. What is shown comes from
  // box.latest, read once the answer is there.
  request(build::ROLE_MAIL_SPY_REPORT(report->uid), ownerless([box, report](const Value&) {
            if (report->rType != 1)
              return showTip(formatText("playerScoutedYou"_text, report->attacker.name));
            winMgr::openOnce<mailSpyReportView>(
                [&](mailSpyReportView& window) { window.showSpyReport(box, *box.latest(report)); });
          }),
          {.fits = where("uid", report->uid), .server = box.server()});
}
