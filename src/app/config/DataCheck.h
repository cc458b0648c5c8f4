#pragma once
#include <cstddef>
#include <string>
#include <vector>

/// Finds inconsistencies in a folder of table files: rows, settings and code that refer to something that doesn't
/// exist. Each line names the table, the row, the column and what is missing. Of a column with errors in many rows only
/// some are listed.
std::vector<std::string> checkData(const std::string& folder, size_t shownPerColumn = 5);

/// Finds texts and settings that the source code uses by a literal number or key, and that the tables don't have.
std::vector<std::string> checkCode(const std::string& folder, const std::string& sources);
