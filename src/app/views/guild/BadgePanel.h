#pragma once
#include "app/views/common/LayerDialog.h"

namespace guild {

/// The guild's badges: each that somebody buys makes room for more members.
class BadgePanel : public LayerDialog
{
public:
    BadgePanel();
    void build() override;

private:
    void show();
    vz::Node* list_ = nullptr;
};

}
