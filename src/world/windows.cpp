/*
 * Opens placeholders for lands, taxes and warnings; the tax content goes unused.
 */
#include "common/placeholder.h"
#include "world/world.h"

void openLands() { openPlaceholder("landInfoView", "tid08150"); }
void openTaxes(const Value&) { openPlaceholder("taxView", "tid08270"); }
void openWarnings() { openPlaceholder("warningView", "tid08151"); }
