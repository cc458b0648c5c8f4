/*
 * Declares the dialog for inviting friends; `list_` and `nobody_` are null until build() makes
 * them, and show() uses both, so it may run only after build().
 */
#pragma once
#include "app/models/halvane/HalvaneModel.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace halvane {

/// Friends who are online, with buttons to invite them.
class InvateFriendsView : public LayerDialog
{
public:
    explicit InvateFriendsView(std::shared_ptr<HalvaneModel> model);
    void build() override;

private:
    void show(const std::vector<HalvaneModel::Friend>& friends);

    std::shared_ptr<HalvaneModel> model_;
    vz::GridView<HalvaneModel::Friend>* list_ = nullptr;
    vz::Label* nobody_ = nullptr;
};

}
