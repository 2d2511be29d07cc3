#include "lord/lord.h"

#include "common/placeholder.h"

void openLord() { openPlaceholder("overlordView", "tid08141"); }
void openCitySkins() { openPlaceholder("citySkinLayer", "tid08142"); }
void openAccountBinding() { openPlaceholder("bindAccountView", "tid08143"); }
void openBuffs(int64_t) { openPlaceholder("roleBuffLayer", "tid08199"); }
