/*
 * Builds the parts that the hero upgrade panels share: fields with attribute values, costs,
 * payment options, experience bars and the action button, along with the texts for attribute
 * bonuses. A change event leads through `refreshSoon` to `refresh`, which empties the content
 * node, makes a new card and calls the subclass's `show`. While `show` runs, the helpers draw on
 * that card and record in `limit_` and `lacking_` what stands in the way of the upgrade. A later
 * tap on the action button reads those two to explain a refusal, so they must match the page that
 * is visible.
 */
#include "app/views/heroes/GrowthPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/heroes.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/common.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/rules/attributes.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace heroes {

using vz::Vec2;

// An id without a table row gives an empty text, so callers can print the result unchecked.
std::string attributeName(int64_t id)
{
    auto row = app.configUtils->getAttributeInfoById(id);
    return row ? text(row->total_lang()) : "";
}

std::string bonusName(int64_t attrClass)
{
    return attributeName(attributeOfClass(attrClass));
}

std::string bonusValueText(int64_t attrClass, double value)
{
    auto shown = getShowStr({attrClass, value});
    return vz::numberText(shown.number) + shown.unit;
}

std::string bonusText(int64_t attrClass, double value)
{
    return fmt::format("{} +{}", bonusName(attrClass), bonusValueText(attrClass, value));
}

// Requires that the model knows `entry_`, because the result of the lookup is dereferenced.
// `refresh` tests this before it calls `show`.
HeroModel& GrowthPanel::hero() const
{
    return *app.role().getHeroModeByEntry(entry_);
}

void GrowthPanel::build()
{
    content_ = add<Node>({.anchor = {0, 0}}, size);
    refresh();
    listen(app.events, HEROES_CHANGED, &GrowthPanel::refreshSoon);
    listen(app.events, NEW_HERO, &GrowthPanel::refreshSoon);
    listen(app.events, HERO_EQUIP_CHANGED, &GrowthPanel::refreshSoon);
    listen(app.events, ARTIFACT_CHANGED, &GrowthPanel::refreshSoon);
    listen(app.events, FETTER_CHANGED, &GrowthPanel::refreshSoon);
    listen(app.events, ITEM_INFO_CHANGED, &GrowthPanel::refreshSoon);
    listen(app.events, PRACTICE_CHANGED, &GrowthPanel::refreshSoon);
}

/// One notification triggers several of these events: refresh only once. A tap on a button that is replaced meanwhile
/// would be lost.
void GrowthPanel::refreshSoon()
{
    // A timer that is already running covers this event too, so the events that follow within the
    // same frame add no further refresh.
    if (!refreshing_.isRunning())
        refreshing_ = nextFrame([this] { vz::Stage::get().isBeingTapped(*this) ? refreshSoon() : refresh(); });
}

void GrowthPanel::refresh()
{
    content_->removeChildren();
    // The reasons of the previous build have to go before `show` runs. `noteLacking` keeps the
    // first entry it gets, so an old one would hide the new one, and a tap would explain an
    // obstacle that is gone.
    limit_.clear();
    lacking_.reset();
    // Without the hero the panel stays empty, since `show` may use `hero()`.
    if (!app.role().getHeroModeByEntry(entry_))
        return;
    // The position depends on the height so that the top edge stays at the panel's top: with the
    // default height of 256, y is 462 - 128 = 334.
    card = kit::card(*content_, {.at = {SIZE.w / 2, SIZE.h - cardHeight / 2}}, {CARD.w, cardHeight});
    show();
}

void GrowthPanel::showValue(int place, const std::string& name, const std::string& value, const std::string& gain)
{
    constexpr vz::Size FIELD{230, 34};
    // Even places stand in the left column, odd ones in the right, and each pair is 42 lower than
    // the one before. Place 3 gets x = 18 + 248 = 266 and y = 256 - 34 - 42 = 180.
    Vec2 at{18 + 248 * static_cast<float>(place % 2), CARD.h - 34 - 42 * static_cast<float>(place / 2)};
    card->add<vz::ColorRect>({.at = at, .anchor = {0, .5f}}, FIELD, vz::Color(0xc99b58, 64));
    kit::label(*card, {.at = at + Vec2{10, 0}, .anchor = {0, .5f}}, name, style::PAPER.colored(style::INK_LABEL))
        ->shrinkTo(68, 12);
    auto number = kit::label(*card, {.at = at + Vec2{86, 0}, .anchor = {0, .5f}}, value, style::PAPER.sized(20));
    if (gain.empty())
        return number->shrinkTo(FIELD.w - 92, 13);
    auto more = kit::label(*card, {.at = at + Vec2{FIELD.w - 8, 0}, .anchor = {1, .5f}}, gain,
                           style::PAPER.sized(17).colored(style::GAIN));
    // The gain is shrunk before the value because its width decides what remains: a gain 40 wide
    // leaves 230 - 100 - 40 = 90.
    more->shrinkTo(72, 12);
    number->shrinkTo(FIELD.w - 100 - more->size.w, 13);
}

void GrowthPanel::showAttributeBonus(int place, int64_t attrClass, double now, double next)
{
    // Attributes beyond the last field are left out. From 120 to 150 the gain reads "+30"; with an
    // equal or lower `next`, such as the default 0, there is none.
    if (place < PLACES)
        showValue(place, bonusName(attrClass), bonusValueText(attrClass, now),
                  next > now ? "+" + bonusValueText(attrClass, next - now) : "");
}

// Stands at the same height as places 0 and 1, so a card with a title has to begin its fields at
// BELOW_TITLE.
void GrowthPanel::showTitle(const std::string& words)
{
    kit::label(*card, {.at = {CARD.w / 2, CARD.h - 34}}, words,
               {.size = 24, .color = style::COST, .face = vz::Face::Serif})
        ->shrinkTo(CARD.w - 130, 14);
}

void GrowthPanel::showLimit(const std::string& words, bool isBelowCard)
{
    // Kept besides the label because `explainRefusal` repeats the words as a toast.
    limit_ = words;
    if (isBelowCard)
        kit::label(*card, {.at = {CARD.w / 2, -12}}, words, style::LABEL.colored(style::NOT_ENOUGH_DARK));
    else
        kit::label(*card, {.at = {CARD.w / 2, 26}}, words, style::PAPER.sized(18).colored(style::NOT_ENOUGH));
}

void GrowthPanel::noteLacking(int64_t item, int64_t needed)
{
    if (!lacking_)
        lacking_ = {item, needed};
}

void GrowthPanel::showHighestReached()
{
    kit::label(*content_, {.at = {SIZE.w / 2, 110}}, text(WORD_LIMIT_REACHED), style::LABEL.sized(24));
}

bool GrowthPanel::isAtMaxPlayerLevel()
{
    // The highest level is the one after which the table has no further row.
    return !app.configUtils->getPlayerInfo(app.role().getRoleLevel() + 1);
}

bool GrowthPanel::showCosts(const Costs& costs, float y)
{
    constexpr float ICON = 78, STEP = 96;
    Costs real;
    // `costsOf` adds gold even when its amount is 0. Such entries are dropped before the layout,
    // so that they leave no gap in the centred row.
    for (auto& cost : costs)
        if (cost.first && cost.second > 0)
            real.push_back(cost);
    bool isEnough = true;
    // Centres the row: three costs stand at 161, 257 and 353. When no cost remains, the loop below
    // is skipped and the result is true.
    float x = SIZE.w / 2 - STEP * static_cast<float>(real.size() - 1) / 2;
    for (auto& [item, amount] : real) {
        auto icon = content_->add<Item>({.at = {x, y - 36}, .anchor = {.5f, .5f}}, Item::Data{item}, ICON);
        icon->showNeed(amount);
        icon->onClick = [item = item, amount = amount](Item&) {
            app.scene->openPanel(GAIN_RESOURCE_PANEL, item, amount);
        };
        isEnough &= icon->isEnough();
        if (!icon->isEnough())
            noteLacking(item, amount);
        x += STEP;
    }
    return isEnough;
}

bool GrowthPanel::showPaymentOptions(const std::vector<Costs>& ways)
{
    constexpr vz::Size WAY{162, 74};
    // Three ways fill the card's width, with their centres at 85, 255 and 425.
    float x = WAY.w / 2 + 4;
    bool canPay = false;
    for (size_t i = 0; i < ways.size(); i++, x += WAY.w + 8) {
        auto box =
            card->add<vz::Button>({.at = {x, -54}}, vz::Button::Options{.picture = "", .size = WAY, .zooms = false});
        kit::row(*box->face(), {.at = box->center()}, WAY, i == chosenWay ? kit::Row::Gold : kit::Row::Blue);
        bool isEnough = true;
        // The prices are centred around the middle of the box: two of them stand at 52 and 22, a
        // single one at 37.
        float y = WAY.h / 2 + 15 * static_cast<float>(ways[i].size() - 1);
        for (auto& [item, amount] : ways[i]) {
            bool has = app.role().getItemNum(item) >= amount;
            isEnough &= has;
            kit::price(*box->face(), {.at = {WAY.w / 2, y}, .z = 3}, displayInfo(item).picture, std::to_string(amount),
                       i == chosenWay ? style::PAPER : style::LABEL, has);
            y -= 30;
        }
        box->onClick = [this, i] {
            // The choice is a member, so it outlasts the rebuild, which then draws this box in
            // gold and judges `canPay` by it.
            chosenWay = i;
            refreshSoon();
        };
        if (i == chosenWay)
            canPay = isEnough; // if not, a tap on the panel's button tells what is missing
    }
    return canPay;
}

void GrowthPanel::showExpItems(const std::vector<int64_t>& items, int64_t now, int64_t needed,
                               std::function<void(int64_t)> feed, std::function<void(int64_t)> buy)
{
    constexpr float STEP = 92;
    auto bar = kit::bar(*card, {.at = {CARD.w / 2, -20}}, kit::Bar::Experience, {480, 20});
    // The lower bound of 1 avoids a division by zero when nothing is needed.
    bar->setPercent(100 * static_cast<float>(now) / static_cast<float>(std::max<int64_t>(1, needed)));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{} / {}", now, needed), style::LABEL.sized(15));
    // Up to five items keep the full step of 92. Six would be wider than the card, so their step
    // becomes 514 / 6, about 85.7.
    float count = static_cast<float>(items.size()), step = std::min(STEP, CARD.w / std::max(1.f, count));
    float x = CARD.w / 2 - step * (count - 1) / 2;
    for (int64_t entry : items) {
        int64_t owned = app.role().getItemNum(entry);
        auto icon = card->add<Item>({.at = {x, -82}, .anchor = {.5f, .5f}}, Item::Data{entry, owned}, 78.f);
        icon->gray = owned == 0;
        // The item is grey when the player owns none, but a tap still calls `feed`, which has to
        // cope with that.
        icon->onClick = [feed, entry](Item&) { feed(entry); };
        auto row = app.configUtils->getItemInfoByEntry(entry);
        if (buy && row && row->price() > 0) {
            // Unlike with `kit::plus`, taps beside it don't count: there they are meant for the item.
            auto more = card->add<vz::Button>({.at = {x + 32, -52}, .z = 3},
                                              vz::Button::Options{.picture = "ui/plus", .size = {30, 30}});
            more->onClick = [buy, entry] { buy(entry); };
        }
        x += step;
    }
}

void GrowthPanel::showTrainedAttribute(float y, const std::string& name, int64_t now, int64_t most,
                                       const std::string& change)
{
    kit::label(*card, {.at = {28, y}, .anchor = {0, .5f}}, name, style::PAPER.colored(style::INK_LABEL));
    auto bar = kit::bar(*card, {.at = {292, y}}, kit::Bar::Life, {380, 24});
    // The bar stops at 100 even if the value exceeds the limit; the label shows the true numbers.
    bar->setPercent(std::min(100.f, 100 * static_cast<float>(now) / static_cast<float>(std::max<int64_t>(1, most))));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("+{} / {}{}", now, most, change),
               style::LABEL.sized(16));
}

bool GrowthPanel::checkHeroOwned() const
{
    return app.role().heroOwnedFlagJudge(entry_, /*saysIfNot=*/true);
}

void GrowthPanel::lockTouchesUntilResult()
{
    app.events.dispatch(HERO_VIEW_SHOW_TOUCH_LAYER, true);
}

bool GrowthPanel::explainRefusal() const
{
    // The limit comes first, because more items wouldn't help as long as it holds.
    if (!limit_.empty())
        toast(limit_);
    else if (lacking_)
        app.scene->openPanel(GAIN_RESOURCE_PANEL, lacking_->first, lacking_->second);
    return !limit_.empty() || lacking_;
}

vz::Button* GrowthPanel::showAction(const std::string& title, bool isPossible, std::function<void()> act, float x,
                                    kit::ButtonKind kind, float width)
{
    auto button = kit::button(
        *content_, {.at = {x, 46}}, title, kind,
        [this, isPossible, act = std::move(act)] {
            // Ownership is checked at the tap, before any other reason is given.
            if (!checkHeroOwned())
                return;
            bool isExplained = !isPossible && explainRefusal();
            if (!isExplained) // if no reason is known here, the server refuses and says why
                act();
        },
        width);
    // Grey is only a look here: the button still takes the tap, which the explanation above relies
    // on.
    button->gray = !isPossible || !hero().isHeroOwned();
    return button;
}

}
