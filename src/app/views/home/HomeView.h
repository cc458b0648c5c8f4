#pragma once
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"

namespace home {

/// The town: who the player is, what he has, and the way into everything else.
class HomeView : public BaseView
{
public:
    void build() override;
    void onFocus() override;

private:
    void showPlayer();
    void refreshPlayer();
    void showStages();
    static void resumeTutorial();
    void fillStages();

    bool isNew_ = true;
    vz::Label* name_ = nullptr;
    vz::Label* power_ = nullptr;
    vz::ProgressBar* experience_ = nullptr;
    vz::Node* stages_ = nullptr;
};

}
