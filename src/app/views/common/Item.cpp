#include "app/views/common/Item.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/HeroInfoTip.h"
#include "app/views/common/ItemInfoDialog.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/Text.h"
#include "vz/ranges.h"
#include <fmt/format.h>

/// The level at which heroes can first take an item for a star. It may fall apart into star stones before.
static int64_t levelForStars(int64_t entry)
{
    auto steps = app.configUtils->getTable<table::HeroStarInfo>();
    auto first = std::ranges::find_if(steps, [&](auto& step) { return vz::contains(step.star_item(), entry); });
    return first == steps.end() ? 0 : first->require_level();
}

std::string nameAndLevel(int64_t entry, int64_t category)
{
    constexpr int64_t TEXT_USABLE_FROM = 2760;
    int64_t level = 0;
    if (auto item = category == TYPE_ITEM ? app.configUtils->getItemInfoByEntry(entry) : nullptr)
        level = item->class_() == STAR_ITEM ? levelForStars(entry) : item->required_level();
    else if (category == TYPE_SPRITE || category == TYPE_ELEMENT_JEWEL)
        level = app.role().conditionsTest(FUNCTION_ANGLE, RoleBase::TellNothing).level;
    auto name = displayInfo(entry, category).name;
    return level > app.role().getRoleLevel() ? name + " " + text(TEXT_USABLE_FROM, {level}) : name;
}

Item::Item(Data data, float width)
    : Node(vz::Size{width, width}), data_(data), info_(displayInfo(data.entry, data.category))
{
    anchor = {.5f, .5f};
    touchable = true;
}

void Item::build()
{
    float width = size.w;
    kit::framedIcon(*this, info_.picture, info_.quality, data_.category == TYPE_HERO ? .9f : .8f);
    numLabel_ = kit::label(*this, {.at = {width * .91f, width * .18f}, .anchor = {1, .5f}, .z = 3}, "",
                           style::LABEL.sized(std::max(15.f, width * .2f)));
    if (data_.num)
        setNum(*data_.num);
}

void Item::setNum(int64_t num)
{
    data_.num = num;
    auto shortNum = vz::numberSwitch(static_cast<double>(num)); // such as 123萬
    numLabel_->setText(shortNum);
    numLabel_->shrinkTo(size.w * .86f, 10);
}

void Item::showNeed(int64_t needed)
{
    needed_ = needed;
    int64_t owned = app.role().getItemNum(data_.entry);
    constexpr float READABLE = 13;
    float room = size.w * .9f;
    auto price = vz::numberSwitch(static_cast<double>(needed));
    numLabel_->setText(vz::numberSwitch(static_cast<double>(owned)) + "/" + price);
    numLabel_->setColor(owned >= needed ? colors::GREEN4 : style::NOT_ENOUGH_DARK);
    numLabel_->shrinkTo(room, READABLE);
    if (numLabel_->size.w <= room)
        return;
    numLabel_->setText(price); // the price matters more than the player's amount
    numLabel_->shrinkTo(room, 10);
}

bool Item::isEnough() const
{
    return app.role().getItemNum(data_.entry) >= needed_;
}

Item& Item::enableInfoDialog(bool enable)
{
    showsInfo_ = enable;
    return *this;
}

void Item::setSelected(bool selected)
{
    if (!choice_)
        choice_ = kit::glow(*this, size);
    choice_->visible = selected;
}

void Item::showDone()
{
    add<vz::ColorRect>({.at = center(), .anchor = {.5f, .5f}, .z = 4}, vz::Size{size.w * .88f, size.h * .88f},
                       vz::Color(0x1a1440, 140));
    add<vz::Sprite>({.at = center(), .z = 5}, "ui/row_check_done")->size = {size.w * .66f, size.w * .66f};
}

bool Item::touched(const vz::Touch& touch)
{
    if (!onClick && !showsInfo_)
        return Node::touched(touch);
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        onClick ? onClick(*this) : showDetails();
    return true;
}

void Item::showDetails()
{
    if (data_.category == TYPE_HERO) {
        constexpr int64_t TEXT_NEVER_JOINS = 2712;
        auto hero = app.configUtils->getHeroInfoByEntry(data_.entry);
        if (!hero || !hero->is_active())
            return toast(TEXT_NEVER_JOINS);
        return vz::make<HeroInfoTip>(data_.entry, *this)->open();
    }
    auto dialog = data_.category == TYPE_ELEMENT_JEWEL ? vz::make<ElementJewelDialog>(data_.entry)
                                                       : vz::make<ItemInfoDialog>(data_);
    dialog->open(onScreen({size.w / 2, size.h / 2}));
}

vz::Ptr<Item> itemOf(const msg::ClientPrizeEntry& prize, float width)
{
    return vz::make<Item>(Item::Data{prize.refer(), prize.amount(), prize.category()}, width);
}
