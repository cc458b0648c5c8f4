#pragma once
#include "app/views/common/kit.h"

/// `kit::sideTab` for a column at the right of its window.
inline vz::Ptr<vz::Button> rightTab(const std::string& title, float width, std::string_view icon = {})
{
    auto tab = kit::sideTab(title, width, icon);
    tab->setPicture("ui/tab_right_off");
    return tab;
}
