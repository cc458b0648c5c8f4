// Precompiled into what client and server share, and into the server: what nearly every file there reads.
#pragma once
#include "app/config/tables.h"
#include "app/rules/things.h"
#include "common.h"
#include <fmt/format.h>
#include <ranges>
#include <span>
