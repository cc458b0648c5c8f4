#pragma once
#include "app/views/common/LayerDialog.h"

namespace table {
class GuildBadgeInfo;
}

namespace guild {

/// The guild's badges. Each one bought makes room for more members.
class BadgePanel : public LayerDialog
{
public:
    BadgePanel();
    void build() override;

private:
    void show();
    static void showBadge(vz::Node& card, const table::GuildBadgeInfo& row, bool isOwned);
    static void showDescription(vz::Node& card, const table::GuildBadgeInfo& row);
    static void showBuyButton(vz::Node& card, const table::GuildBadgeInfo& row);
    static void showState(vz::Node& card, const table::GuildBadgeInfo& row, bool isOwned, bool isInUse);

    vz::Node* list_ = nullptr;
};

}
