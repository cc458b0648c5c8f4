#pragma once

/// From this priority on a dialog stays open when its screen closes.
inline constexpr int URGENT = 10000;
