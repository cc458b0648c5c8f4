#pragma once
#include "app/models/dungeon/DungeonModel.h"
#include "app/views/common/kit.h"

namespace dungeon {

/// A step of the run in the list.
class DungeonLeftItem : public vz::Node
{
public:
    DungeonLeftItem(int64_t step, DungeonModel::Status status) : Node(SIZE), step_(step), status_(status) {}
    void build() override { updateUI(status_); }
    void updateUI(DungeonModel::Status status);

    static constexpr vz::Size SIZE{272, 61};

private:
    int64_t step_;
    DungeonModel::Status status_;
};

/// The icon for a kind of step.
const char* pictureOf(int64_t kind);

}
