#pragma once
#include "app/views/common/kit.h"
#include "vz/GridView.h"

/// Adds an empty field for each place in the visible part of a list, row by row from the top.
inline vz::Node* addPlaceholders(vz::Node& list, const vz::GridOptions& options, float faint)
{
    auto places = list.add<vz::Node>({.anchor = {0, 0}, .z = -1}, list.size);
    vz::Vec2 step{options.cell.w + options.gap.x, options.cell.h + options.gap.y};
    constexpr float CUT = 1; // the lowest field still counts if it lacks no more than a point
    for (float y = list.size.h - options.margin.top - options.cell.h; y >= -CUT; y -= step.y)
        for (int column = 0; column < options.columns; column++)
            kit::field(*places,
                       {.at = {options.margin.left + static_cast<float>(column) * step.x, y}, .anchor = {0, 0}},
                       options.cell, faint);
    return places;
}

/// A list that shows its free places as empty fields, so that a window with few entries doesn't look bare.
template<class Record>
vz::GridView<Record>* listWithPlaceholders(vz::Node& on, const vz::Place& at, const vz::GridOptions& options,
                                           typename vz::GridView<Record>::MakeCell makeCell, float faint = .4f)
{
    auto list = on.add<vz::GridView<Record>>(at, options, std::move(makeCell));
    auto places = addPlaceholders(*list, options, faint);
    places->everyFrame([places, list](float) {
        places->position.y = list->size.h - places->size.h; // the window may have made the list lower
        auto& fields = places->children();
        for (int i = 0; i < std::ssize(fields); i++)
            fields[static_cast<size_t>(i)]->visible = i >= list->count(); // the others are taken
    });
    return list;
}
