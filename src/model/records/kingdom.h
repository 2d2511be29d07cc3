#pragma once

/// The throne, the court and the king's marks.
struct KingdomState {};
