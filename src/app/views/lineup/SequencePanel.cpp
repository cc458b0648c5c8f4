#include "app/views/lineup/SequencePanel.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/words.h"
#include "vz/Stage.h"

namespace lineup {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float HEIGHT = 207, STEP = 160, SLIDE = .2f;
constexpr Size BOX{145, 190};

enum Text : int64_t { TEXT_DRAG = 3020, TEXT_OK = 4144 };

}

SequencePanel::SequencePanel(std::shared_ptr<LineModel> model, MakeIcon makeIcon)
    : Node(vz::Stage::get().size), model_(std::move(model)), makeIcon_(std::move(makeIcon))
{
    touchable = true;
}

void SequencePanel::build()
{
    mask_ = add<MaskLayer>({.anchor = {0, 0}}, vz::Color(0x0c0a28, 128));
    mask_->touchable = false;
    mask_->visible = false;
    onBackKey(*this, [this] { confirm(); }); // keeps the new order
    sheet_ = add<Node>({.at = {0, -HEIGHT - 80}, .anchor = {0, 0}, .z = 1}, Size{size.w, HEIGHT});
    addCardBar(*sheet_);
    kit::label(*sheet_, {.at = {size.w - 210, HEIGHT + 34}, .anchor = {1, .5f}}, text(TEXT_DRAG),
               style::LABEL.sized(20));
    kit::button(
        *sheet_, {.at = {size.w - 106, HEIGHT + 36}, .z = 2}, text(TEXT_OK), kit::ButtonKind::SmallYellow,
        [this] { confirm(); }, 160);
    if (model_->getLineTypeId() == LINEUP_TYPE_MAIN)
        kit::button(
            *sheet_, {.at = {size.w / 2 - 90, HEIGHT + 36}, .z = 2}, text(WORD_TEAM_SPELL_DAMAGE),
            kit::ButtonKind::Small, [this] { app.scene->openPanel(AOYI_DAMAGE_DIALOG, order()); }, 190);
    // The model calls the heroes of the line-up "right", and all from whom the player can choose "left".
    for (int64_t entry : model_->getRightSupers()) {
        auto hero = entry ? model_->getLeftHeroInfoByEntry(entry) : nullptr;
        if (!hero) // empty places come last
            break;
        addBox(*hero);
    }
}

void SequencePanel::addBox(const LineHero& hero)
{
    auto index = boxes_.size();
    auto box = kit::field(*sheet_, {.at = {7 + STEP * static_cast<float>(index), 5}, .anchor = {0, 0}, .z = 1}, BOX);
    auto icon =
        sheet_->add({.z = 2, .scale = .86f}, makeIcon_(hero, [this](auto& moved, auto& touch) { drag(moved, touch); }));
    auto badge = sheet_->add<vz::Sprite>({.at = box->position + Vec2{BOX.w / 2, 16}, .z = 5}, "ui/round");
    badge->size = {34, 34};
    auto number = kit::label(*badge, {.at = badge->center()}, std::to_string(index + 1), style::LABEL.sized(19));
    boxes_.push_back({box, number, icon});
    placeIcon(index);
}

void SequencePanel::open()
{
    sheet_->run(seq(vz::moveTo({0, 0}, SLIDE), vz::call([this] {
                        mask_->visible = true;
                        onOpened();
                    })));
}

void SequencePanel::close()
{
    onClosing();
    mask_->visible = false;
    sheet_->run(seq(vz::moveTo({0, -HEIGHT - 80}, SLIDE), vz::call([this] {
                        remove();
                        onClosed();
                    })));
}

/// Gets the touches that miss the cards. A tap above them closes the panel, unless this would lose a new order.
bool SequencePanel::touched(const vz::Touch& touch)
{
    constexpr float ABOVE_CARDS = 150; // lower taps fall between them
    bool isAboveCards = touch.at.y >= ABOVE_CARDS, isOpen = mask_->visible;
    if (touch.phase == vz::Touch::Ended && isAboveCards && isOpen && !hasChanged())
        close();
    return true;
}

LineModel::Units SequencePanel::order() const
{
    LineModel::Units heroes;
    for (auto& box : boxes_)
        heroes.push_back(box.icon->hero().entry);
    return heroes;
}

bool SequencePanel::hasChanged() const
{
    auto now = order(), before = model_->getRightSupers();
    // Both can end with empty places, which don't count.
    before.resize(std::max(before.size(), now.size()));
    now.resize(before.size());
    return now != before;
}

void SequencePanel::confirm()
{
    if (!mask_->visible)
        return;
    if (hasChanged())
        model_->setRightSupers(order());
    close();
}

// --- dragging

size_t SequencePanel::boxOf(const LineHeroIcon& icon) const
{
    return static_cast<size_t>(std::ranges::find(boxes_, &icon, &Box::icon) - boxes_.begin());
}

void SequencePanel::placeIcon(size_t box)
{
    auto& icon = *boxes_[box].icon;
    icon.position = boxes_[box].node->position + Vec2{BOX.w / 2, BOX.h / 2 + 6};
    icon.z = 2;
    boxes_[box].number->parent()->visible = true;
}

/// A card follows the finger. Its number is hidden meanwhile.
void SequencePanel::drag(LineHeroIcon& icon, const vz::Touch& touch)
{
    auto box = boxOf(icon);
    if (touch.phase == vz::Touch::Began) {
        icon.z = 10;
        boxes_[box].number->parent()->visible = false;
    } else if (touch.phase == vz::Touch::Moved) {
        icon.position = sheet_->fromScreen(touch.at);
    } else if (touch.phase == vz::Touch::Ended && touch.isTap()) {
        placeIcon(box);
    } else {
        drop(box, sheet_->fromScreen(touch.at));
    }
}

/// Exchanges two cards. A card that is dropped beside the boxes, or high above their middle, returns to its own box.
void SequencePanel::drop(size_t from, Vec2 finger)
{
    constexpr float TOO_HIGH = 125;
    auto target = static_cast<int>(std::ceil(finger.x / STEP)) - 1;
    bool isOnBox = finger.y >= 0 && finger.y <= TOO_HIGH && target >= 0 && target < static_cast<int>(boxes_.size());
    if (isOnBox) {
        auto to = static_cast<size_t>(target);
        std::swap(boxes_[from].icon, boxes_[to].icon);
        placeIcon(to);
    }
    placeIcon(from);
}

}
