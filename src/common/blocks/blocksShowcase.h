#pragma once

/// The blocks that windows share, in all their states; docs/blocks.md tells which is which. For scripts: no
/// player gets here.
void openBlocks();
