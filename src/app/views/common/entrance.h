#pragma once
#include "vz/Action.h"
#include "vz/Node.h"

/// How the cells of a list come in: they grow and light up. `done` runs once the cell stands.
inline void enter(vz::Node& cell, std::function<void()> done = {})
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

/// The same for a cell that its list has just made, out of its middle.
template<class Cell>
vz::Ptr<Cell> entering(vz::Ptr<Cell> cell)
{
    cell->anchor = {.5f, .5f};
    enter(*cell);
    return cell;
}
