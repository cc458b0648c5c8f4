#include "app/manager/temple.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "table/temple.pb.h"

namespace temple {

const table::TempleInfo* floorRow(int64_t floor)
{
    auto floors = app.configUtils->getTable<table::TempleInfo>();
    return floor >= 1 && floor <= top() ? &floors[static_cast<size_t>(floor - 1)] : nullptr;
}

int64_t top()
{
    return static_cast<int64_t>(app.configUtils->getTable<table::TempleInfo>().size());
}

}
