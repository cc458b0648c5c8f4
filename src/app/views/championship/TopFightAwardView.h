/*
 * Declares a dialog that turns the model's state into Goal values and draws one row for each.
 */
#pragma once
#include "app/models/championship/TopFightModel.h"
#include "app/views/common/LayerDialog.h"

namespace championship {

/// Prizes for fights in this season, and for places in the last one.
class TopFightAwardView : public LayerDialog
{
public:
    explicit TopFightAwardView(std::shared_ptr<TopFightModel> model);
    void build() override;

private:
    struct Goal
    {
        std::string name;
        Prizes prizes;
        bool isReached = false, isClaimed = false;
        std::function<void()> claim;
        // Seen only while the goal is neither reached nor claimed; rankings leave it empty.
        std::string progress = {};
    };
    std::vector<Goal> goals() const;
    void show();
    void showRow(const Goal& goal, float y);
    Goal rankGoal(int64_t rank, int64_t name, int64_t none, const char* setting, bool isClaimed,
                  std::function<void()> claim) const;

    std::shared_ptr<TopFightModel> model_;
    // Null until build() creates it, so show() must not run earlier.
    vz::Node* list_ = nullptr;
};

}
