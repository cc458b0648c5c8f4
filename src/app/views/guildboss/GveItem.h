#pragma once
#include "app/models/guildboss/GveModel.h"
#include "app/views/common/Role.h"
#include "table/guild_instance.pb.h"

namespace guildboss {

inline constexpr int64_t TEXT_LESSON_NUMBER = 4411;

/// The figure of a stage's boss.
int64_t figureOf(const table::GveInfo& row);

/// A stage: a moon gate with the boss on its step.
class GveItem : public vz::Node
{
public:
    static constexpr vz::Size SIZE{340, 430};
    static constexpr float STEP = 22; // height of the step above the lower edge

    GveItem(const table::GveInfo& row, const GveModel& model);
    void build() override { refresh(); }

    void refresh();
    /// The chosen gate is larger, and shows the boss's health.
    void setChosen(bool chosen);
    /// Plays the boss's reaction to a hit.
    void shake();
    /// Where hits land on the boss, in screen coordinates.
    vz::Vec2 hitPosition() const { return onScreen({SIZE.w / 2, 170}); }

    const int64_t stage;
    std::function<void()> onClick;
    bool touched(const vz::Touch& touch) override;

private:
    void showBossFigure(GveModel::Stage state);
    void showWin();
    void showLife();

    const table::GveInfo& row_;
    const GveModel& model_;
    bool isChosen_ = false;
    Role* bossFigure_ = nullptr;
};

}
