#include "app/views/common/FrameStatistics.h"
#include "app/manager/Scene.h"
#include "app/views/common/kit.h"
#include "vz/Stage.h"

void FrameStatistics::build()
{
    constexpr double INTERVAL = .5;
    auto label = kit::label(*this, {.at = {8, 8}, .anchor = {0, 0}}, "", style::LABEL.sized(14));
    everyFrame([this](float) { frames_++; });
    every(INTERVAL, [this, label] {
        label->setText(fmt::format("{:.0f} fps  {} nodes  {} moving", std::exchange(frames_, 0) / INTERVAL, alive(),
                                   vz::Stage::get().moving()));
    });
}

void FrameStatistics::show(bool shows)
{
    static vz::Ref<FrameStatistics> shown;
    if (shown && shown->isInScene())
        shown->remove();
    if (shows)
        shown = vz::Stage::get().root->add<FrameStatistics>({.z = ABOVE_ALL});
}
