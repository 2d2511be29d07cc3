#pragma once

/// Research of the city and the alliance.
struct TechState {};
