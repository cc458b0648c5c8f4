#pragma once
#include <cstddef>
#include <string>
#include <vector>

/// What doesn't fit together in a folder of table files: rows, settings and code that name something that isn't there.
/// Each line says the table, the row, the column and what is missing; of a column that is wrong in many rows only some.
std::vector<std::string> checkData(const std::string& folder, size_t shownPerColumn = 5);

/// Texts and settings that the sources ask for by a written number or key and that the tables don't have.
std::vector<std::string> checkCode(const std::string& folder, const std::string& sources);
