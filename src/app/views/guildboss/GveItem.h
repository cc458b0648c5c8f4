#pragma once
#include "app/models/guildboss/GveModel.h"
#include "app/views/common/Role.h"
#include "table/guild_instance.pb.h"

namespace guildboss {

/// The figure of whoever stands in a lesson.
int64_t figureOf(const table::GveInfo& lesson);

/// The moon gate of a lesson, with the lion in it. It stands on its step.
class GveItem : public vz::Node
{
public:
    static constexpr vz::Size SIZE{340, 430};
    static constexpr float STEP = 22; // from its lower edge

    GveItem(const table::GveInfo& lesson, const GveModel& model);
    void build() override { refresh(); }

    void refresh();
    /// The one in the middle is larger, and shows how much life he has left.
    void setChosen(bool chosen);
    /// Somebody has hit him.
    void shake();
    /// Above his feet, on the screen.
    vz::Vec2 chest() const { return onScreen({SIZE.w / 2, 170}); }

    const int64_t stage;
    std::function<void()> onClick;
    bool touched(const vz::Touch& touch) override;

private:
    void showLion(GveModel::Stage state);
    void showLife();

    const table::GveInfo& lesson_;
    const GveModel& model_;
    bool isChosen_ = false;
    Role* lion_ = nullptr;
};

}
