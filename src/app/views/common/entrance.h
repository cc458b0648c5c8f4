#pragma once
#include "vz/Action.h"
#include "vz/Node.h"

/// The animation for new cells in a list: they grow and fade in. `done` is called at its end.
inline void growIn(vz::Node& cell, std::function<void()> done = {})
{
    constexpr float SECONDS = .18f;
    auto full = cell.scale;
    cell.scale = full * .7f;
    cell.opacity = 0;
    cell.run(vz::seq(vz::spawn(vz::scaleTo(full, SECONDS, vz::Ease::BackOut), vz::fadeIn(SECONDS)),
                     vz::call([done = std::move(done)] {
                         if (done)
                             done();
                     })));
}

/// The same for a cell that its list has just created; it grows from its centre.
template<class Cell>
vz::Ptr<Cell> withEntrance(vz::Ptr<Cell> cell)
{
    cell->anchor = {.5f, .5f};
    growIn(*cell);
    return cell;
}
