#pragma once
#include "app/views/common/LayerDialog.h"
#include "table/guild_instance.pb.h"

namespace guildboss {

/// The beaten boss has run away. Fighting it again brings another prize.
class GVEDefaultBossPanel : public LayerDialog
{
public:
    GVEDefaultBossPanel(const table::GveInfo& row, std::function<void()> chase);
    void build() override;

private:
    const table::GveInfo& row_;
    std::function<void()> chase_;
};

}
