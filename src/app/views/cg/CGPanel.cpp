#include "app/views/cg/CGPanel.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/stories.h"
#include "app/views/common/kit.h"
#include "vz/Audio.h"
#include "vz/Stage.h"

namespace cg {

static const vz::RegisterScreen<CGPanel> registration{CG_PANEL};

constexpr bool SKIPPED = true, WATCHED = false;

CGPanel::CGPanel(StorySteps steps, std::function<void(bool)> done)
    : Node(vz::Stage::get().size), steps_(std::move(steps)), done_(std::move(done)), hasOwnPlace_(hasPlace(steps_)),
      oldMusic_(vz::Audio::get().music())
{
    touchable = true;
}

void CGPanel::build()
{
    constexpr int BEHIND_STORY = -2, ABOVE_STORY = 9;
    if (hasOwnPlace_) // hides the screen below
        add<vz::ColorRect>({.anchor = {0, 0}, .z = BEHIND_STORY}, size, vz::Color(0x0c0a28));
    if (!steps_.empty()) {
        kit::button(
            *this, {.at = {size.w - 75, size.h - 37}, .z = ABOVE_STORY}, text(WORD_SKIP), kit::ButtonKind::Small,
            [this] { skip(); }, 122);
        onBackKey(*this, [this] { skip(); });
    }
    delay(0, [this] { begin(); }); // after the panel has been added to its screen
}

/// Plays the steps on the screen to which the panel was added, or in the place that they name. Then the panel closes.
void CGPanel::begin()
{
    if (steps_.empty())
        return leave(WATCHED);
    script_ = std::make_unique<StoryScript>(steps_, createHost(steps_, *this, parent()), [this] { leave(WATCHED); });
    script_->exe();
}

void CGPanel::skip()
{
    auto done = std::exchange(done_, nullptr); // or the script's end would report that the player has seen all
    if (script_)
        script_->onPassStory();
    done_ = std::move(done);
    leave(SKIPPED);
}

void CGPanel::leave(bool isSkipped)
{
    constexpr float FADE = .25f;
    if (!done_) // it has been left already
        return;
    auto done = std::exchange(done_, nullptr);
    if (hasOwnPlace_) {
        vz::Audio::get().playMusic(oldMusic_);
        touchable = false;
        run(vz::seq(vz::fadeOut(FADE), vz::removeSelf()));
    } else {
        remove();
    }
    done(isSkipped);
}

}
