#pragma once
#include "app/views/common/Celebration.h"

namespace rebirth {

/// Celebrates a change: shows something before and after it, or two heroes who have exchanged their upgrades.
class ChangeSuccesPanel : public Celebration
{
public:
    struct Options
    {
        std::string title;
        vz::Ptr<vz::Node> left, right; // cards or icons
        std::function<void()> closed = {};
    };
    explicit ChangeSuccesPanel(Options options);
    void build() override;

    static void show(Options options);

private:
    Options options_;
};

}
