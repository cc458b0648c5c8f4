#include "app/views/wish/WishTreeLvUpPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/sounds.h"
#include "app/views/common/kit.h"
#include "table/recruit.pb.h"
#include "vz/Audio.h"

namespace wish {

enum Text : int64_t { TEXT_GROWN = 990051, TEXT_WISHES, TEXT_BOXES };

void WishTreeLvUpPanel::build()
{
    Celebration::build();
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_POWER_UP);
    showRibbon({size.w / 2, size.h - 70}, text(TEXT_GROWN, {to_}), 1.15f);

    vz::Vec2 bottom{size.w / 2, 170};
    auto before = add<vz::Sprite>({.at = bottom, .anchor = {.5f, 0}, .scale = .74f},
                                  fmt::format("image/wish/tree_level{}.png", from_));
    before->run(seq(vz::wait(.5f), vz::fadeOut(.3f)));
    auto after = add<vz::Sprite>({.at = bottom, .anchor = {.5f, 0}, .z = 1, .scale = .6f},
                                 fmt::format("image/wish/tree_level{}.png", to_));
    after->opacity = 0;
    after->run(seq(vz::wait(.5f), spawn(vz::fadeIn(.3f), vz::scaleTo(.86f, .5f, vz::Ease::BackOut))));

    int64_t times = 0;
    for (auto& level : app.configUtils->getDipperLevelInfos())
        if (level.level() == to_)
            times = level.times();
    kit::label(*this, {.at = {size.w / 2, 136}, .z = 2}, text(TEXT_WISHES, {times}), style::LABEL.sized(24));
    kit::label(*this, {.at = {size.w / 2, 104}, .z = 2}, text(TEXT_BOXES), style::LABEL.sized(18));
    showTapHint(*this, {size.w / 2, 50});
}

}
