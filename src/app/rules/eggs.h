#pragma once

inline constexpr int EGGS = 3; // on the table
