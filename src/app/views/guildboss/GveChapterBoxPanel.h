#pragma once
#include "app/models/guildboss/GveModel.h"
#include "app/views/arena/AwardRender.h"
#include "app/views/common/LayerDialog.h"
#include "table/guild_instance.pb.h"
#include "vz/GridView.h"

namespace guildboss {

/// Prizes for each completed stage.
class GveChapterBoxPanel : public LayerDialog
{
public:
    explicit GveChapterBoxPanel(GveModel& model);
    void build() override;

private:
    vz::Ptr<arena::AwardRender> cardOf(const table::GveInfo& row);

    GveModel& model_;
    vz::GridView<const table::GveInfo*>* list_ = nullptr;
};

}
