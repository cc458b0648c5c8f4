#pragma once

/// Whether the main line-up has any hero. When not, a message says so.
bool hasTeam();
