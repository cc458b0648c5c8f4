#pragma once
#include "app/models/guildboss/GveModel.h"
#include "app/views/common/ConfirmDialog.h"

namespace guildboss {

/// Chooses the stage at which the guild continues tomorrow. Only the guild's officers can choose.
class GveResetDialog : public BaseConfirmDialog
{
public:
    explicit GveResetDialog(GveModel& model);
    void build() override;

private:
    void onOk() override;
    void choose(int64_t rule);
    void showOptions();

    GveModel& model_;
    int64_t rule_;
    std::vector<vz::Button*> options_;
};

}
