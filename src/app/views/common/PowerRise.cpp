#include "app/views/common/PowerRise.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"

void PowerRise::build()
{
    size = {360, 60};
    anchor = {.5f, .5f};
    add<vz::NinePatch>({.at = center()}, "ui/ribbon_toast", size);
    kit::label(*this, {.at = {132, 30}, .anchor = {1, .5f}}, text(WORD_POWER), style::LABEL.sized(24));
    auto now = kit::label(*this, {.at = {146, 30}, .anchor = {0, .5f}}, std::to_string(from_),
                          style::LABEL.sized(30).colored(colors::GRADE_COLOR));
    auto rise = kit::label(*this, {.at = {270, 30}, .anchor = {0, .5f}}, "+" + std::to_string(to_ - from_),
                           style::LABEL.sized(22).colored(colors::GREEN4));
    kit::countTo(*now, from_, to_, .8f);
    rise->run(vz::moveBy({0, 6}, .8f, vz::Ease::SineOut));
    scale = {.4f, .4f};
    run(seq(vz::scaleTo(1, .25f, vz::Ease::BackOut), vz::wait(1.2f), vz::fadeOut(.3f), vz::removeSelf()));
}
