#include "app/views/campaign/NewChapterOpenTip.h"

namespace campaign {

void NewChapterOpenTip::build()
{
    auto rays = add<vz::Sprite>({.scale = 1.1f}, "ui/fx_rays");
    rays->opacity = .7f;
    rays->run(vz::forever(vz::rotateBy(360, 14)));
    auto ribbon = kit::title(*this, {.at = {0, 0}, .z = 1, .scale = 1.2f}, words_);
    ribbon->anchor = {.5f, .5f};
    scale = {0, 0};
    run(seq(vz::scaleTo(1, .3f, vz::Ease::BackOut), vz::wait(1.6f), vz::scaleTo(0, .2f), vz::removeSelf()));
}

}
