#include "app/config/tables.h"

Configs& tableFiles()
{
    static Configs files;
    return files;
}

ConfigUtils& tables()
{
    static ConfigUtils rows(tableFiles());
    return rows;
}

int64_t setting(const char* name, double fallback)
{
    return static_cast<int64_t>(tables().getVariable(name).number(fallback));
}
