#pragma once
#include "app/models/guildboss/GveModel.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace guildboss {

/// Fifty small boxes, of which each member can open one. Shows who has opened which, and what was in it.
class GveBoxesDialog : public LayerDialog
{
public:
    GveBoxesDialog(GveModel& model, GveModel::Box box);
    void build() override;

private:
    void show(const GveModel::Box& box);
    vz::Ptr<Node> cellOf(int64_t smallBox);
    void choose(int64_t smallBox);
    const msg::GveKillBoxRecord* ownRecord() const;

    GveModel& model_;
    GveModel::Box box_;
    vz::Label* words_ = nullptr;
    vz::GridView<int64_t>* boxGrid_ = nullptr;
};

}
