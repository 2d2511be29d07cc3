/*
 * Opens a placeholder for each of the lord's windows, from a window name and a text id. The page
 * given to openLordPage and the row given to openBuffs are not used.
 */
#include "lord/lord.h"

#include "common/placeholder.h"

void openLord() { openPlaceholder("overlordView", "tid08141"); }
void openLordPage(int64_t) { openLord(); }
void openGemExchange() { openPlaceholder("expchageLayer", "tid08319"); }
void openCitySkins() { openPlaceholder("citySkinLayer", "tid08142"); }
void openAccountBinding() { openPlaceholder("bindAccountView", "tid08143"); }
void openBuffs(int64_t) { openPlaceholder("roleBuffLayer", "tid08199"); }
