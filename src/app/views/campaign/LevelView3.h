#pragma once
#include "app/manager/screens.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"

namespace campaign {

/// The journey's stages as a list, the next one first.
class LevelView3 : public BaseView
{
public:
    explicit LevelView3(LevelViewParam) {}
    void build() override;
    void onFocus() override;

private:
    vz::Node* window_ = nullptr;
};

}
