#pragma once
#include "app/rules/protocol.h"

/// The star-gazer's dot comes behind the fields of NOTIFY_CRP.
inline constexpr int RED_ASTROLOGY = proto::RED_MINING_REPORT + 1;
