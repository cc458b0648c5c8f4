#pragma once
#include "app/models/heroes/HeroListModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"

namespace heroes {

/// Everybody whom the player has, and whom he could call, by vocation.
class NewHeroListView : public BaseView
{
public:
    void build() override;
    void onFocus() override;

private:
    void fill();
    void showSum();
    void choose(const HeroListModel::Entry& entry);

    int vocation_ = 0; // 0: all
    vz::Ref<vz::Node> list_;
    vz::Node* foot_ = nullptr;
};

}
