#pragma once
#include "app/views/common/kit.h"

namespace rebirth {

/// What something was and what it has become, over the whole screen until the player taps.
class ChangeSuccesPanel : public vz::Node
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
    void close();

    Options options_;
    bool isReady_ = false; // a tap that was meant for the screen below doesn't close it
};

}
