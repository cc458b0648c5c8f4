/*
 * Lets the player mark spirits or jewels in a grid, shows what they yield and sends the marked ids
 * off to be dismantled. materials() supplies the list for the grid, the automatic choice and the
 * check for valuable items. The choice is a set of ids rather than cells, so it outlives a change
 * of sorting. A tap redraws just the strip at the bottom through showSum(), while sorting, the
 * automatic choice and a finished dismantling go through refresh().
 */
#include "app/views/rebirth/SpiritExchangePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/rules/amounts.h"
#include "app/views/rebirth/confirmations.h"
#include "message/login.pb.h"
#include "table/spirit.pb.h"
#include "vz/GridView.h"
#include "vz/ranges.h"

namespace rebirth {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_BY_POWER = 990510,
    TEXT_BY_KIND = 990511,
    TEXT_CHOSEN = 990512,
    TEXT_NOTHING_LOOSE = 990513,
    TEXT_MOST_AT_ONCE = 990516,
    TEXT_CHOOSE_PLAIN = 990517,
    TEXT_NONE_PLAIN = 990523,
    TEXT_ASK_PRECIOUS = 990524,
};

void showEmptyText(vz::Node& on, int64_t why)
{
    kit::label(on, {.at = on.center()}, text(why), style::PAPER.sized(22).colored(style::INK_LABEL));
}

}

SpiritExchangePanel::SpiritExchangePanel(Model model, Kind kind) : RebirthPanel(std::move(model)), kind_(kind)
{
    // The dismantled ids no longer stand for anything, so the choice is emptied before the
    // refresh; otherwise the new sum would still count them.
    listen(this->model->events, SPRITE_DESTORY_SUCCESS, [this] {
        chosen_.clear();
        refresh();
    });
}

// Pairs the id, which the choice and the requests use, with the data that an icon needs. Spirits
// carry their level; for jewels it is left at its default, and isPrecious() looks the level up by
// entry instead.
std::vector<SpiritExchangePanel::Material> SpiritExchangePanel::materials() const
{
    std::vector<Material> materials;
    if (kind_ == Spirits)
        for (auto spirit : model->getSortElementSprites(sort_))
            materials.push_back({spirit->id(), {spirit->entry(), spirit->level(), TYPE_SPRITE}});
    else
        for (auto jewel : model->getSortElementJewels(sort_))
            materials.push_back({jewel->id(), {.entry = jewel->entry(), .category = TYPE_ELEMENT_JEWEL}});
    return materials;
}

void SpiritExchangePanel::show()
{
    auto all = materials();
    sum_ = nullptr; // the old one was removed with the old content
    // Without materials there is no sum strip, so sum_ stays null. That is harmless to
    // setChosen(), as only a cell of the grid calls it.
    if (all.empty())
        return showEmptyText(*paper, TEXT_NOTHING_LOOSE);
    showSorting();
    kit::button(
        *paper, {.at = {SIZE.w - 100, SIZE.h - 38}}, text(TEXT_CHOOSE_PLAIN), kit::ButtonKind::Small,
        [this] { chooseAllOrdinary(); }, 150);
    showMaterials(all);
    // This strip is 100 high from the bottom edge, and the field of the grid starts at 108, so the
    // two don't overlap.
    sum_ = paper->add<Node>({.anchor = {0, 0}}, Size{SIZE.w, 100});
    showSum();
}

void SpiritExchangePanel::showSorting()
{
    float x = 90;
    for (auto [sort, title] :
         {std::pair(RenascenceModel::Sort::Ability, TEXT_BY_POWER), {RenascenceModel::Sort::Kind, TEXT_BY_KIND}}) {
        // The initializer in the capture gives each button its own copy of the sort, since the
        // loop variable is gone by the time of a tap. The current sort gets the yellow button.
        kit::button(*paper, {.at = {x, SIZE.h - 38}}, text(title),
                    sort == sort_ ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small, [this, sort = sort] {
                        sort_ = sort;
                        refresh();
                    });
        x += 134;
    }
}

void SpiritExchangePanel::showMaterials(const std::vector<Material>& all)
{
    static constexpr float CELL = 96, OPACITY = .9f;
    auto ground =
        kit::field(*paper, {.at = {SIZE.w / 2, 108}, .anchor = {.5f, 0}}, {SIZE.w - 40, SIZE.h - 180}, OPACITY);
    auto grid = ground->add<vz::GridView<Material>>({.at = ground->center(), .anchor = {.5f, .5f}},
                                                    vz::GridOptions{.view = {ground->size.w - 20, ground->size.h - 12},
                                                                    .cell = {CELL, CELL},
                                                                    .columns = 8,
                                                                    .gap = {5, 10},
                                                                    .margin = {8, 8, 8, 8}},
                                                    [this](const Material& material, int) {
                                                        auto item = vz::make<Item>(material.data, CELL);
                                                        // The mark is taken from chosen_ each time a cell is
                                                        // made, so a rebuilt grid shows the same choice
                                                        // again.
                                                        item->setSelected(chosen_.contains(material.id));
                                                        item->onClick = [this, id = material.id](Item& item) {
                                                            bool chosen = !chosen_.contains(id);
                                                            // The icon follows only if the choice was accepted.
                                                            // At the limit setChosen() returns false, and the
                                                            // item stays unmarked.
                                                            if (setChosen(id, chosen))
                                                                item.setSelected(chosen);
                                                        };
                                                        return item;
                                                    });
    grid->fill(all);
}

/// Keeps what was chosen and still exists.
void SpiritExchangePanel::reload()
{
    auto left = materials();
    // Ids that are no longer in the list must go, or they would take up places below the limit and
    // be sent with the next request.
    std::erase_if(chosen_, [&](int64_t id) { return !vz::contains(left, id, &Material::id); });
    refresh();
}

static bool isPrecious(const Item::Data& material)
{
    if (material.category == TYPE_ELEMENT_JEWEL) { // returns hardly anything of what its levels have cost
        // A jewel counts as precious from grade 2 or level 2 on; one of grade 1 and level 1 is
        // ordinary. So is a jewel without a row in the configuration.
        auto row = app.configUtils->getSpiritJewelInfoByEntry(material.entry);
        return row && (row->grade() > 1 || row->level() > 1);
    }
    constexpr int64_t PLAIN = 3;
    return displayInfo(material.entry, material.category).quality > PLAIN;
}

/// How many spirits are left over when each hero of the line-up wears one.
static size_t spareSpirits()
{
    constexpr size_t HEROES = 6;
    size_t all = app.roleModel->getElementSprites().size();
    // The comparison comes first because size_t can't go below zero: 20 spirits leave 14, but 4
    // would otherwise wrap round to a huge number instead of 0.
    return all > HEROES ? all - HEROES : 0;
}

/// Chooses all that isn't valuable or needed, up to the limit.
void SpiritExchangePanel::chooseAllOrdinary()
{
    // With 9 spirits, 3 are spare, so the automatic choice stops at 3 even if more are ordinary.
    // Jewels have just the general limit.
    size_t most = kind_ == Spirits ? std::min<size_t>(SPIRITS_AT_ONCE, spareSpirits()) : SPIRITS_AT_ONCE;
    for (auto& material : materials())
        if (chosen_.size() < most && !isPrecious(material.data))
            chosen_.insert(material.id);
    if (chosen_.empty())
        return toast(TEXT_NONE_PLAIN);
    refresh();
}

void SpiritExchangePanel::takeApart()
{
    auto take = [this] {
        // The ids are read when this runs, which is after the confirmation if there is one, and
        // copied from the set into the vector that the requests take.
        std::vector<int64_t> ids(chosen_.begin(), chosen_.end());
        kind_ == Spirits ? model->elementSpriteDestroyReq(ids) : model->elementJewelDestroyReq(ids);
    };
    bool isLoss = std::ranges::any_of(
        materials(), [this](auto& each) { return chosen_.contains(each.id) && isPrecious(each.data); });
    isLoss ? confirmLoss(*this, TEXT_ASK_PRECIOUS, take) : take();
}

/// Adds a spirit or jewel to the choice, or removes it. Returns false if it can't be added, since no more can be
/// dismantled at once; a message says so.
bool SpiritExchangePanel::setChosen(int64_t id, bool chosen)
{
    // The limit blocks only additions. With a full choice an item can still be removed, which
    // makes room for another.
    bool isFull = chosen_.size() >= SPIRITS_AT_ONCE;
    if (chosen && isFull) {
        toast(text(TEXT_MOST_AT_ONCE, {SPIRITS_AT_ONCE}));
        return false;
    }
    if (chosen)
        chosen_.insert(id);
    else
        chosen_.erase(id);
    showSum();
    return true;
}

void SpiritExchangePanel::showSum()
{
    sum_->removeChildren();
    kit::label(*sum_, {.at = {28, 54}, .anchor = {0, .5f}},
               text(TEXT_CHOSEN, {static_cast<int64_t>(chosen_.size()), SPIRITS_AT_ONCE}),
               style::PAPER.colored(style::INK_LABEL));
    auto yield = kind_ == Spirits ? RenascenceModel::getDestorySpriteRewards(chosen_)
                                  : RenascenceModel::getDestoryJewelRewards(chosen_);
    constexpr float STEP = 80;
    auto row = sum_->add<vz::ScrollView>({.at = {180, 14}, .anchor = {0, 0}}, Size{SIZE.w - 430, STEP},
                                         vz::ScrollView::Way::Sideways);
    // The content is at least as wide as the visible row and grows by 80 for each prize. The icons
    // sit in the middle of their steps, so three prizes are placed at 40, 120 and 200.
    row->setContentSize({std::max(row->size.w, STEP * static_cast<float>(yield.size())), STEP});
    float x = STEP / 2;
    for (auto& prize : yield) {
        row->content()->add({.at = {x, STEP / 2}}, itemOf(prize, 72));
        x += STEP;
    }
    auto take = kit::button(*sum_, {.at = {SIZE.w - 130, 54}}, text(WORD_TAKE_APART), kit::ButtonKind::Yellow,
                            [this] { takeApart(); });
    // An empty choice can't be sent, as the button is off until something is chosen.
    take->setEnabled(!chosen_.empty());
}

}
