#include "app/views/common/speech.h"
#include "app/views/common/style.h"

vz::Node* speech(vz::Node& on, const vz::Place& place, std::string words, Bubble side, float point)
{
    bool isBelow = side == Bubble::Below; // then the tail points upwards
    std::ranges::replace(words, '|', '\n');
    auto label = vz::make<vz::Label>(words, style::PAPER.sized(20).aligned(vz::Align::Center));
    auto bubble = on.add<vz::NinePatch>(place, "ui/talk_bubble_1",
                                        vz::Size{std::max(label->size.w + 46, 110.f), label->size.h + 30});
    bubble->anchor = {point, isBelow ? 1.f : 0.f};
    auto tail = bubble->add<vz::Sprite>(
        {.at = {bubble->size.w * point, isBelow ? bubble->size.h - 11 : 11}, .anchor = {.5f, 1}}, "ui/talk_tail_1");
    if (isBelow)
        tail->scale.y = -1;
    bubble->add({.at = bubble->center()}, label);
    bubble->scale = {.2f, .2f};
    bubble->run(vz::scaleTo(1, .15f, vz::Ease::BackOut));
    return bubble;
}
