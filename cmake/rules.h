// Precompiled for the rules that client and server share: headers that nearly all files there need.
#pragma once
#include "app/config/tables.h"
#include "app/rules/displayInfo.h"
#include "common.h"
#include <fmt/format.h>
#include <ranges>
#include <span>
