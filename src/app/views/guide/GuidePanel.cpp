#include "app/views/guide/GuidePanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/guide.h"
#include "app/manager/screens/guide.h"
#include "app/models/UserModel.h"
#include "app/views/common/lines.h"
#include "table/functions.pb.h"
#include "vz/Stage.h"

namespace guide {

static const vz::RegisterScreen<GuidePanel> registration{GUIDE_PANEL};

using vz::Rect;
using vz::Size;
using vz::Vec2;

/// Room for the pointing hand beside the window.
static constexpr float HAND = 110;

GuidePanel::GuidePanel(GuideStep step, std::function<void(Vec2)> tapped)
    : Node(vz::Stage::get().size), step_(std::move(step)), tapped_(std::move(tapped))
{
    touchable = true;
}

void GuidePanel::build()
{
    show(window());
    everyFrame([this](float) {
        // When the connection is lost, a dialog says so: the player must be able to reach it.
        bool covers = !app.userModel->isOnline() && app.dialogs->getDialogOpened();
        visible = !covers;
        // The control may still be sliding or growing: then the bright area follows. What grows gets wider, so the
        // height needn't be compared.
        constexpr float NEGLIGIBLE = 1;
        auto now = window();
        float change = std::abs(now.x - shown_.x) + std::abs(now.y - shown_.y) + std::abs(now.w - shown_.w);
        if (change > NEGLIGIBLE)
            show(now);
    });
}

void GuidePanel::show(const Rect& around)
{
    shown_ = around;
    removeChildren();
    darken(around);
    if (around.w > 0) {
        frame(around);
        point(around);
    }
    if (step_.guideData->talk())
        speak(around);
}

struct Corners
{
    Vec2 low, high; // lower left and upper right
};
/// The corners of a control on the screen. Some nodes have no size, such as figures: then it is `sizeIfNone`.
static Corners cornersOf(const vz::Node& node, Size sizeIfNone)
{
    Vec2 from = node.onScreen({0, 0}), to = node.onScreen({node.size.w, node.size.h});
    if (node.size.w <= 0 || node.size.h <= 0) {
        Vec2 half{sizeIfNone.w / 2, sizeIfNone.h / 2};
        to = from + half;
        from = from - half;
    }
    // In a mirrored node the right edge comes first.
    return {{std::min(from.x, to.x), std::min(from.y, to.y)}, {std::max(from.x, to.x), std::max(from.y, to.y)}};
}

Rect GuidePanel::window() const
{
    auto& row = *step_.guideData;
    if (!step_.node || row.size_x() <= 0 || row.size_y() <= 0)
        return {};
    constexpr float EDGE = 6;
    auto [low, high] = cornersOf(*step_.node, {static_cast<float>(row.size_x()), static_cast<float>(row.size_y())});
    float left = std::max(low.x - EDGE, EDGE), right = std::min(high.x + EDGE, size.w - EDGE);
    float bottom = std::max(low.y - EDGE, EDGE), top = std::min(high.y + EDGE, size.h - EDGE);
    return {left, bottom, right - left, top - bottom};
}

/// Four shades around the bright area, or a single one if there is none.
void GuidePanel::darken(const Rect& hole)
{
    static constexpr vz::Color DARK(0x0c0a28, 150);
    auto shade = [this](float x, float y, float w, float h) {
        if (w > 0 && h > 0)
            add<vz::ColorRect>({.at = {x, y}, .anchor = {0, 0}, .z = -1}, Size{w, h}, DARK);
    };
    if (hole.w <= 0)
        return shade(0, 0, size.w, size.h);
    shade(0, 0, size.w, hole.y);
    shade(0, hole.y + hole.h, size.w, size.h - hole.y - hole.h);
    shade(0, hole.y, hole.x, hole.h);
    shade(hole.x + hole.w, hole.y, size.w - hole.x - hole.w, hole.h);
}

void GuidePanel::frame(const Rect& at)
{
    constexpr float LINE = 4;
    constexpr vz::Color LIGHT(0xffe27a);
    auto ring = add<Node>({.at = {at.x, at.y}});
    ring->add<vz::ColorRect>({.at = {-LINE, -LINE}, .anchor = {0, 0}}, Size{at.w + 2 * LINE, LINE}, LIGHT);
    ring->add<vz::ColorRect>({.at = {-LINE, at.h}, .anchor = {0, 0}}, Size{at.w + 2 * LINE, LINE}, LIGHT);
    ring->add<vz::ColorRect>({.at = {-LINE, 0}, .anchor = {0, 0}}, Size{LINE, at.h}, LIGHT);
    ring->add<vz::ColorRect>({.at = {at.w, 0}, .anchor = {0, 0}}, Size{LINE, at.h}, LIGHT);
    ring->run(vz::forever(vz::seq(vz::fadeTo(.4f, .5f), vz::fadeTo(1, .5f))));
}

static void swipe(vz::Node& hand)
{
    constexpr float STROKE = 90;
    Vec2 from = hand.position;
    hand.run(vz::forever(vz::seq(vz::moveTo(from + Vec2{0, STROKE}, .7f, vz::Ease::SineOut), vz::fadeOut(.15f),
                                 vz::moveTo(from, 0), vz::fadeIn(.15f))));
}

static void tap(vz::Node& hand, bool isAbove)
{
    Vec2 from = hand.position, away{0, isAbove ? 16.f : -16.f};
    hand.run(vz::forever(
        vz::seq(vz::moveTo(from + away, .35f, vz::Ease::SineOut), vz::moveTo(from, .25f, vz::Ease::SineIn))));
}

/// A hand points at the control: from below; if there is no room, from above; if the control fills the screen, from
/// within. Near the right edge the hand is mirrored.
void GuidePanel::point(const Rect& at)
{
    constexpr int64_t SWIPE = 1;
    bool swipes = step_.guideData->play_type() == SWIPE;
    bool fitsBelow = at.y >= HAND, fitsAbove = at.y + at.h + HAND <= size.h;
    bool isAbove = !fitsBelow && fitsAbove;
    bool isMirrored = at.center().x > size.w - HAND;
    float target = fitsBelow ? at.y : isAbove ? at.y + at.h : at.center().y;
    constexpr float ASIDE = 26, APART = 30; // from the picture's middle to its fingertip
    Vec2 place{at.center().x + (isMirrored ? -ASIDE : ASIDE), target + (isAbove ? APART : -APART)};
    constexpr float LOWER = 90;
    if (swipes && isAbove)
        place.y -= LOWER; // the stroke leads across the control, not behind the text above it
    auto hand = add<vz::Sprite>({.at = place, .z = 2}, "ui/hand");
    hand->scale = {isMirrored ? -1.f : 1.f, isAbove ? -1.f : 1.f};
    swipes ? swipe(*hand) : tap(*hand, isAbove);
}

static constexpr Size TEXT_BOX{460, 120};
static constexpr float FACE = 110, GAP = 20; // the speaker is to the left of the text

static Rect around(Vec2 middle, Size box)
{
    return {middle.x - box.w / 2, middle.y - box.h / 2, box.w, box.h};
}

/// The text's place if it is about something else than the control.
static Rect leftOf(const vz::Node& subject)
{
    Vec2 edge = subject.onScreen({0, subject.size.h / 2});
    float width = std::min(TEXT_BOX.w, edge.x - GAP - FACE);
    return around({edge.x - GAP - width / 2, edge.y}, {width, TEXT_BOX.h});
}

/// The place for a text beside a control that leaves no room above and below.
static Rect besideControl(const Rect& control, Size screen)
{
    // What must fit on either side of the text's middle: the speaker's face is on the left.
    constexpr float LEFT_PART = TEXT_BOX.w / 2 + FACE, RIGHT_PART = TEXT_BOX.w / 2 + GAP;
    bool isControlLeft = control.center().x < screen.w / 2;
    float x = isControlLeft ? std::min(control.x + control.w + LEFT_PART, screen.w - RIGHT_PART)
                            : std::max(control.x - RIGHT_PART, LEFT_PART);
    return around({x, screen.h / 2}, TEXT_BOX);
}

/// The text's place: above or below the control, where there is more room. The hand stays visible.
Rect GuidePanel::textBox(const Rect& control) const
{
    if (step_.subject)
        return leftOf(*step_.subject);
    if (control.w <= 0) // the step has no control
        return around({size.w / 2 + 50, size.h * .42f}, TEXT_BOX);
    bool handIsBelow = control.y >= HAND;
    float above = control.y + control.h + (handIsBelow ? GAP : HAND); // where the room above begins
    float below = control.y - (handIsBelow ? HAND : GAP);             // where the room below ends
    float roomAbove = size.h - above, roomBelow = below;
    if (std::max(roomAbove, roomBelow) < TEXT_BOX.h + GAP)
        return besideControl(control, size);
    float x = std::clamp(control.center().x, TEXT_BOX.w / 2 + FACE, size.w - TEXT_BOX.w / 2 - GAP);
    float y = roomAbove > roomBelow ? above + TEXT_BOX.h / 2 : below - TEXT_BOX.h / 2;
    return around({x, y}, TEXT_BOX);
}

void GuidePanel::speak(const Rect& beside)
{
    auto area = textBox(beside);
    auto box = add<vz::NinePatch>({.at = area.center(), .z = 3}, "ui/card", Size{area.w, area.h});
    auto face = fmt::format("image/configImage/headIcon/{}.png", step_.guideData->face_img());
    box->add<vz::Sprite>({.at = {-34, area.h / 2}}, face)->size = {110, 110};
    BalancedLines lines(text(step_.guideData->talk()), style::PAPER.sized(21), area.w - 70);
    kit::label(*box, {.at = {area.w / 2 + 12, area.h / 2}}, lines.words, lines.letters);
    if (beside.w > 0)
        return;
    auto hint = kit::label(*box, {.at = {area.w / 2, -20}}, text(WORD_TAP_TO_GO_ON), style::LABEL.sized(18));
    hint->run(vz::forever(vz::seq(vz::fadeTo(.4f, .6f), vz::fadeTo(1, .6f))));
}

bool GuidePanel::touched(const vz::Touch& touch)
{
    if (touch.phase != vz::Touch::Ended || !tapped_)
        return true;
    auto hole = window();
    if (hole.w <= 0 || hole.contains(touch.from)) { // a swipe may end outside
        auto call = std::exchange(tapped_, nullptr);
        call(touch.at);
    }
    return true;
}

}
