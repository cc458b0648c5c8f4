#include "app/views/fame/FameItem.h"
#include "app/manager/constants/sounds.h"
#include "app/models/RoleBase.h"
#include "app/views/common/purchases.h"
#include "table/items.pb.h"
#include "vz/Audio.h"

namespace fame {

constexpr vz::Size SIZE{120, 156};

FameItem::FameItem(int64_t letter) : Node(SIZE), letter_(letter)
{
    anchor = {.5f, .5f};
    touchable = true;
}

void FameItem::build()
{
    item_ = add<Item>({.at = {SIZE.w / 2, SIZE.h - 60}, .anchor = {.5f, .5f}}, Item::Data{.entry = letter_, .num = 0},
                      116.f);
    item_->onClick = [this](Item&) { openSourceOf(letter_); };
    auto info = app.configUtils->getItemInfoByEntry(letter_);
    kit::label(*this, {.at = {SIZE.w / 2, 14}}, fmt::format("+{}", info ? info->exp() : 0),
               style::LABEL.sized(20).colored(vz::Color(0x8be07a)));
    refresh();
    listen(app.events, ITEM_INFO_CHANGED, &FameItem::refresh);
}

/// Shows how many letters are left, without those that are being given now. If the player has none at all, a tap on the
/// icon shows where to get some.
void FameItem::refresh()
{
    int64_t left = app.role().getItemNum(letter_) - count_;
    item_->setNum(left);
    bool isGiving = count_ > 0, hasNone = left <= 0 && !isGiving;
    item_->touchable = hasNone;
    item_->gray = hasNone || isGray_;
}

void FameItem::setGray(bool gray)
{
    isGray_ = gray;
    refresh();
}

/// Gives one letter; called again and again while the finger is down.
void FameItem::give()
{
    if (count_ >= app.role().getItemNum(letter_))
        return stop();
    count_++;
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_GIFT);
    refresh();
    if (onProgress)
        onProgress(count_);
}

/// While the finger is down, letters are given one after the other. When it is lifted, `onUse` sends them together.
bool FameItem::touched(const vz::Touch& touch)
{
    constexpr double PACE = .15; // seconds for each letter
    if (touch.phase == vz::Touch::Moved)
        return true;
    if (touch.phase == vz::Touch::Began) {
        if (app.role().getItemNum(letter_) <= 0)
            return false; // there is nothing to give
        holding_ = every(PACE, [this] { give(); });
        give();
        return true;
    }
    stop();
    int64_t given = std::exchange(count_, 0);
    if (given && onUse)
        onUse(given);
    return true;
}

}
