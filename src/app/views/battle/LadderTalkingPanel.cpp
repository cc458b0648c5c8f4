#include "app/views/battle/LadderTalkingPanel.h"
#include "app/manager/App.h"

namespace battle {

using vz::Size;

static std::string emojiPicture(int index)
{
    return fmt::format("image/configImage/chatRoom/face/{}", index);
}

void LadderTalkingPanel::build()
{
    constexpr int EMOJI_COUNT = 6;
    constexpr float STEP = 62;
    auto open = add<vz::Button>({.at = {34, 0}}, vz::Button::Options{.picture = "ui/func_face", .size = {52, 52}});
    emojis_ = add<vz::NinePatch>({.at = {66, 0}, .anchor = {0, .5f}}, "ui/inset", Size{STEP * EMOJI_COUNT + 16, 74});
    emojis_->visible = false;
    for (int i = 1; i <= EMOJI_COUNT; i++) {
        auto face = emojis_->add<vz::Button>({.at = {STEP * (static_cast<float>(i) - .5f) + 8, 37}},
                                             vz::Button::Options{.picture = emojiPicture(i), .size = {54, 54}});
        face->onClick = [this, i] {
            emojis_->visible = false;
            app.events.dispatch(LADDER_TALKING_TIPS_EVENT, {.emoji = i, .isOwn = true});
        };
    }
    open->onClick = [this] { emojis_->visible = !emojis_->visible; };
}

LadderTips::LadderTips(LadderTalk talk) : Node(Size{96, 96}), talk_(talk)
{
    anchor = {talk.isOwn ? 0.f : 1.f, 0};
}

void LadderTips::build()
{
    add<vz::NinePatch>({.at = center(), .z = -1}, "ui/inset", size);
    add<vz::Sprite>({.at = center()}, emojiPicture(talk_.emoji))->size = {78, 78};
    scale = {0, 0};
    run(vz::seq(vz::scaleTo(1, .17f, vz::Ease::BackOut), vz::wait(2.5f), vz::removeSelf()));
}

}
