/*
 * Adds a line with name and description to the column for each id in the soldier's comma-separated
 * `skill` text; ids without a CFG_SOLDIER_SKILL row are passed over, and what the column already
 * holds stays.
 */
#include "common/blocks/soldierSkills.h"

#include "common/View.h"
#include "model/CfgStore.h"
#include "model/text.h"

void showSoldierSkills(Node& column, const Value& soldier) {
  const std::string skills = soldier["skill"].toText();
  for (const std::string_view id : me::splitStr(skills, ','))
    if (const Value& skill = cfgStore().row(CfgType::CFG_SOLDIER_SKILL, id)) {
      View& line = viewOn<View>(column.add(engine().layouts.load("soldierSkill")));
      line.setText("name", skill["name"].toText());
      line.setText("desc", skill["desc"].toText());
    }
}
