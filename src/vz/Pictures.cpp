#include "vz/Pictures.h"
#include "vz/Log.h"

namespace vz {

struct Pictures::Index
{
    Picture standIn{-1, {}, {64, 64}, {}};
};

Pictures& Pictures::get()
{
    static Pictures pictures;
    if (!pictures.index_)
        pictures.index_ = std::make_shared<Index>();
    return pictures;
}

bool Pictures::open(const std::string&)
{
    return false;
}
bool Pictures::has(std::string_view)
{
    return false;
}

const Picture& Pictures::find(std::string_view path)
{
    logOnce(fmt::format("No picture {}", path));
    return index_->standIn;
}

Pixels Pictures::load(int)
{
    return {1, 1, {0, 0, 0, 0}};
}

}
