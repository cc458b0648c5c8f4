#include "app/views/cg/ChatBubble.h"
#include "app/views/common/kit.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace cg {

using vz::Vec2;

/// The node's position is the tip of the tail. The paper begins a little below the tail's upper end.
constexpr float TAIL = 34, PAPER_BOTTOM = TAIL - 11;

void ChatBubble::build()
{
    everyFrame([this](float) { follow(); });
}

void ChatBubble::showWords(const std::string& words, int kind)
{
    constexpr float WIDEST = 330, BESIDE = 46, ABOVE = 30;
    auto letters = style::PAPER.sized(22).aligned(vz::Align::Center);
    auto label = vz::make<vz::Label>(words, letters);
    if (label->size.w > WIDEST)
        label->setStyle(letters.wrapped(WIDEST));
    vz::Size inside{std::max(label->size.w + BESIDE, 90.f), label->size.h + ABOVE};
    auto paper =
        add<vz::NinePatch>({.at = {0, PAPER_BOTTOM + inside.h / 2}}, fmt::format("ui/talk_bubble_{}", kind), inside);
    paper->add({.at = paper->center()}, label);
    paper_ = paper;
    add<vz::Sprite>({.at = {0, TAIL / 2}, .z = 1}, fmt::format("ui/talk_tail_{}", kind));
}

/// Shows these words instead of the last ones, for as long as it takes to read them.
void ChatBubble::talk(const std::string& words, int kind)
{
    constexpr int LIFE = 1; // a tag: new words end the action that would remove the last ones
    kind = std::clamp<int>(kind, Speech, Shout);
    removeChildren();
    showWords(words, kind);
    scale = {.2f, .2f};
    auto come = vz::scaleTo(1, .15f, vz::Ease::BackOut);
    if (kind == Shout)
        come = vz::seq(std::move(come),
                       vz::repeat(2, vz::seq(vz::rotateTo(3, .04f), vz::rotateTo(-3, .08f), vz::rotateTo(0, .04f))));
    float stays = 1.2f + .13f * static_cast<float>(vz::countLetters(words)); // seconds
    run(vz::seq(std::move(come), vz::wait(stays), vz::fadeOut(.15f), vz::removeSelf()), LIFE);
    opacity = 1; // the words before may have been fading out
    follow();
}

/// Keeps the tail over the speaker's head, and the paper over the tail, but both within the screen.
void ChatBubble::follow()
{
    constexpr float EDGE = 8, TAIL_EDGE = EDGE + 40;
    constexpr float TOP = 58; // keeps the button for skipping free
    if (!who_ || !who_->isInScene())
        return remove();
    if (!paper_) // nothing has been said yet
        return;
    auto& screen = vz::Stage::get().size;
    Vec2 head = who_->parent()->onScreen(who_->position + head_);
    auto half = paper_->size.w / 2;
    position = {std::clamp(head.x, TAIL_EDGE, screen.w - TAIL_EDGE),
                std::min(head.y, screen.h - TOP - paper_->size.h - PAPER_BOTTOM)};
    // The paper is within the screen if its middle is between these two.
    float leftmost = half + EDGE, rightmost = std::max(leftmost, screen.w - half - EDGE);
    paper_->position.x = std::clamp(position.x, leftmost, rightmost) - position.x; // relative to the tail
}

static ChatBubble* bubbleOf(vz::Node& on, const vz::Node& who)
{
    for (auto& child : on.children())
        if (auto bubble = dynamic_cast<ChatBubble*>(child.get()); bubble && bubble->isOf(who))
            return bubble;
    return nullptr;
}

void say(vz::Node& on, Actor& who, const std::string& words, int kind)
{
    constexpr int ABOVE_PROPS = 1;
    auto bubble = bubbleOf(on, who.node());
    if (!bubble)
        bubble = on.add<ChatBubble>({.z = ABOVE_PROPS}, who.node(), who.head());
    bubble->talk(words, kind);
}

void removeBubbles(vz::Node& on, const vz::Node* who)
{
    auto all = on.children();
    for (auto& child : all)
        if (auto bubble = dynamic_cast<ChatBubble*>(child.get()); bubble && (!who || bubble->isOf(*who)))
            bubble->remove();
}

}
