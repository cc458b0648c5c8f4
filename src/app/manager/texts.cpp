#include "app/manager/texts.h"

std::string text(int64_t id)
{
    return "#" + std::to_string(id);
}
