#include "app/rules/temple.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "table/temple.pb.h"

namespace temple {

const table::TempleInfo* floorRow(int64_t floor)
{
    auto floors = tables().getTable<table::TempleInfo>();
    return floor >= 1 && floor <= top() ? &floors[static_cast<size_t>(floor - 1)] : nullptr;
}

int64_t top()
{
    return static_cast<int64_t>(tables().getTable<table::TempleInfo>().size());
}

}
