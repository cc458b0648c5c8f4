#include "app/views/common/ranks.h"

vz::Node* showRank(vz::Node& on, const vz::Place& place, int64_t rank, float size)
{
    constexpr int64_t SHIELDS = 3;
    auto mark = on.add<vz::Node>(place, vz::Size{size, size});
    mark->anchor = {.5f, .5f};
    auto look = style::TITLE.sized(size * .48f);
    if (rank >= 1 && rank <= SHIELDS)
        mark->add<vz::Sprite>({.at = mark->center()}, fmt::format("ui/rank_shield_{}", rank))->size = mark->size;
    else
        kit::label(*mark, {.at = mark->center()}, rank > 0 ? std::to_string(rank) : "—", look)->shrinkTo(size * 1.3f);
    return mark;
}
