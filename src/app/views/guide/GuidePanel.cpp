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
        // While the connection is lost, the dialog about it must be in reach.
        visible = app.userModel->isOnline() || !app.dialogs->getDialogOpened();
        // The control may still be moving to its place.
        constexpr float MOVED = 1;
        auto now = window();
        if (std::abs(now.x - shown_.x) + std::abs(now.y - shown_.y) + std::abs(now.w - shown_.w) > MOVED)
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

/// Empty for a step that only shows a text: then a tap anywhere continues.
Rect GuidePanel::window() const
{
    if (!step_.node)
        return {};
    auto& row = *step_.guideData;
    if (row.size_x() <= 0 || row.size_y() <= 0)
        return {};
    constexpr float EDGE = 6;
    auto& node = *step_.node;
    Vec2 from = node.onScreen({0, 0}), to = node.onScreen({node.size.w, node.size.h}); // swapped in a mirrored one
    if (node.size.w <= 0 || node.size.h <= 0) { // a figure, for example: the row tells its size
        Vec2 half{static_cast<float>(row.size_x()) / 2, static_cast<float>(row.size_y()) / 2};
        to = from + half;
        from = from - half;
    }
    // A little larger than the control, but within the screen
    float left = std::max(std::min(from.x, to.x) - EDGE, EDGE);
    float right = std::min(std::max(from.x, to.x) + EDGE, size.w - EDGE);
    float low = std::max(std::min(from.y, to.y) - EDGE, EDGE);
    float high = std::min(std::max(from.y, to.y) + EDGE, size.h - EDGE);
    return {left, low, right - left, high - low};
}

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

/// The hand points from below; from above if there is no room below; from within if the control fills the screen. Near
/// the right edge it is mirrored.
void GuidePanel::point(const Rect& at)
{
    constexpr int64_t SWIPE = 1;
    bool swipes = step_.guideData->play_type() == SWIPE;
    bool fitsBelow = at.y >= HAND, fitsAbove = at.y + at.h + HAND <= size.h;
    bool isAbove = !fitsBelow && fitsAbove;
    bool isMirrored = at.center().x > size.w - HAND;
    constexpr float ASIDE = 26, APART = 30; // from the picture's middle to its fingertip
    Vec2 place{at.center().x + (isMirrored ? -ASIDE : ASIDE), at.y - APART};
    if (isAbove)
        place.y = at.y + at.h + APART;
    else if (!fitsBelow)
        place.y = at.center().y - APART;
    constexpr float STROKE = 90;
    if (swipes && isAbove)
        place.y -= STROKE; // so that it moves across the control, not below the text
    auto hand = add<vz::Sprite>({.at = place, .z = 2}, "ui/hand");
    hand->scale = {isMirrored ? -1.f : 1.f, isAbove ? -1.f : 1.f};
    if (swipes)
        hand->run(vz::forever(vz::seq(vz::moveTo(place + Vec2{0, STROKE}, .7f, vz::Ease::SineOut), vz::fadeOut(.15f),
                                      vz::moveTo(place, 0), vz::fadeIn(.15f))));
    else
        hand->run(vz::forever(vz::seq(vz::moveTo(place - Vec2{0, isAbove ? -16.f : 16.f}, .35f, vz::Ease::SineOut),
                                      vz::moveTo(place, .25f, vz::Ease::SineIn))));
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

/// The text's place: above or below the control, where there is more room, without covering the hand; beside it if
/// neither fits.
Rect GuidePanel::textBox(const Rect& control) const
{
    if (step_.subject)
        return leftOf(*step_.subject);
    if (control.w <= 0)
        return around({size.w / 2 + 50, size.h * .42f}, TEXT_BOX);
    bool handIsBelow = control.y >= HAND;
    float above = control.y + control.h + (handIsBelow ? GAP : HAND), roomAbove = size.h - above;
    float below = control.y - (handIsBelow ? HAND : GAP), roomBelow = below;
    float leftmost = TEXT_BOX.w / 2 + FACE, rightmost = size.w - TEXT_BOX.w / 2 - GAP;
    if (std::max(roomAbove, roomBelow) >= TEXT_BOX.h + GAP)
        return around({std::clamp(control.center().x, leftmost, rightmost),
                       roomAbove > roomBelow ? above + TEXT_BOX.h / 2 : below - TEXT_BOX.h / 2},
                      TEXT_BOX);
    bool isLeft = control.center().x < size.w / 2; // then the text stands to its right
    float x = isLeft ? std::min(control.x + control.w + leftmost, rightmost)
                     : std::max(control.x - TEXT_BOX.w / 2 - GAP, leftmost);
    return around({x, size.h / 2}, TEXT_BOX);
}

void GuidePanel::speak(const Rect& beside)
{
    auto area = textBox(beside);
    auto box = add<vz::NinePatch>({.at = area.center(), .z = 3}, "ui/card", Size{area.w, area.h});
    auto face = fmt::format("image/configImage/headIcon/{}.png", step_.guideData->face_img());
    box->add<vz::Sprite>({.at = {-34, area.h / 2}}, face)->size = {110, 110};
    Lines lines(text(step_.guideData->talk()), style::PAPER.sized(21), area.w - 70);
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
    if (hole.w <= 0 || hole.contains(touch.from)) {
        auto call = std::exchange(tapped_, nullptr);
        call(touch.at);
    }
    return true;
}

}
