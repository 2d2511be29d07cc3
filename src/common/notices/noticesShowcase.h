#pragma once

/// Figures that walk and work, notices and effect words on one screen, for looks and end-to-end tests; no
/// player gets here.
void openNoticesShowcase();
