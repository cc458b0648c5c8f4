#pragma once
#include "app/views/common/Celebration.h"

namespace rebirth {

/// Shows something before and after a change.
class ChangeSuccesPanel : public Celebration
{
public:
    struct Options
    {
        std::string title;
        vz::Ptr<vz::Node> before, after; // cards or icons
        std::function<void()> closed = {};
    };
    explicit ChangeSuccesPanel(Options options);
    void build() override;

    static void show(Options options);

private:
    Options options_;
};

}
