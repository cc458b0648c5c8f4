#include "app/views/recruit/RecruitItem.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/heroes.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/heads.h"
#include "app/views/recruit/RecruitPreviewDialog.h"
#include "app/views/recruit/RecruitRewardItem.h"
#include "app/views/recruit/addDrawButton.h"
#include "vz/Clock.h"
#include "vz/Figure.h"

namespace recruit {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_HEROES = 2584,
    TEXT_WHO = 990034,
    TEXT_SURE,
    TEXT_FREE_AT = 990039,
    TEXT_WICKS = 990413,
};

constexpr Size WINDOW{610, 350}, HERO{134, 184};
constexpr size_t SHOWN = 4;

}

RecruitItem::RecruitItem(const RecruitPoolRow& row, std::shared_ptr<RecruitModel> model)
    : Node(SIZE), row_(row), model_(std::move(model))
{
    anchor = {.5f, .5f};
    touchable = true;
}

void RecruitItem::build()
{
    add<vz::NinePatch>({.at = center(), .z = -1}, "ui/glow_soft_gold", Size{SIZE.w + 66, SIZE.h + 66});
    auto inside = add<Node>({.at = center(), .anchor = {.5f, .5f}}, Size{SIZE.w - 16, SIZE.h - 16});
    inside->clips = true;
    inside->add<vz::Sprite>({.at = inside->center()}, fmt::format("ui/card_ground_{}", row_.quality))->size = SIZE;
    auto light = inside->add<vz::Sprite>({.at = {inside->size.w / 2, 210}, .scale = 2}, "ui/fx_rays");
    light->opacity = .35f;
    light->run(vz::forever(vz::rotateBy(360, 30)));
    if (auto heroes = model_->heroesOf(row_.entry); !heroes.empty())
        if (auto hero = app.configUtils->getHeroInfoByEntry(heroes.front()))
            inside->add<vz::Figure>({.at = {inside->size.w / 2, 46}, .scale = 1.9f}, std::to_string(hero->image_id()))
                ->play("idle");
    inside->add<vz::Sprite>({.at = {inside->size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2}, "ui/card_veil")->size = {
        inside->size.w, 120};
    add<vz::NinePatch>({.at = center(), .z = 3}, fmt::format("ui/card_hero_{}", row_.quality), SIZE);
    kit::label(*this, {.at = {SIZE.w / 2, 60}, .z = 4}, text(row_.name), style::TITLE.sized(36));
    wait_ = kit::label(*this, {.at = {SIZE.w / 2, 26}, .z = 4}, "", style::LABEL.sized(17));
    free_ = kit::tag(*this, {.at = {6, SIZE.h - 36}, .anchor = {0, .5f}, .z = 4}, text(WORD_DRAW_FREE), "green");
    dot_ = kit::dot(*this);
    listen(app.events, CHANGE_GACHA_DATA, &RecruitItem::refresh);
    listen(app.events, ITEM_INFO_CHANGED, &RecruitItem::refresh);
    refresh();
}

/// Updates the marks for a draw that the player can have now, and the countdown to the next free one.
void RecruitItem::refresh()
{
    bool isFree = model_->isFree(row_.entry);
    auto [item, amount] = model_->getCostInfoByEntry(row_.entry);
    free_->visible = isFree;
    dot_->visible = isFree || ticketsNeedDot(item, amount);
    auto state = model_->getGachaDataByEntry(row_.entry);
    int64_t nextFree = state && !isFree ? state->free_cd_time() : 0; // 0: no countdown
    auto showAsFree = [] { app.events.dispatch(CHANGE_GACHA_DATA); };
    countDown(*wait_, nextFree, text(TEXT_FREE_AT), showAsFree);
}

/// A tap tells the screen to unfold this card, or to fold it again. The screen finds its cards by their class types.
bool RecruitItem::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        app.events.dispatch(RECRUIT_ITEM_CLICKED, {row_.classType, isUnfolded_});
    return true;
}

void RecruitItem::moveToPosition(Vec2 to, std::function<void()> arrived)
{
    constexpr int MOVE = 1; // tag: a new move replaces the last one
    auto atEnd = [arrived = std::move(arrived)] {
        if (arrived)
            arrived();
    };
    run(seq(vz::moveTo(to, .2f, vz::Ease::SineIn), vz::call(atEnd)), MOVE);
}

/// Shows the pool's heroes beside the card, or hides them.
void RecruitItem::unfoldAction(bool unfolds)
{
    isUnfolded_ = unfolds;
    if (details_)
        details_->remove();
    details_ = nullptr;
    if (!unfolds)
        return;
    details_ = add<Node>({.at = {SIZE.w / 2 + 505, SIZE.h / 2 - 8}, .anchor = {.5f, .5f}}, WINDOW);
    showPoolHeroes();
    details_->opacity = 0;
    details_->run(seq(vz::wait(.15f), vz::fadeIn(.2f)));
}

/// The first heroes of the pool, with a button that shows all. The diamond pool gives whole heroes, each tenth draw for
/// certain. The other pool mostly gives wicks: with enough of a hero's wicks, the player can call him.
void RecruitItem::showPoolHeroes()
{
    constexpr float GUARANTEE = 74; // height of the progress bar below the heroes
    bool givesWholeHeroes = row_.entry == RecruitModel::DIAMOND;
    Size shown{WINDOW.w, givesWholeHeroes ? WINDOW.h : WINDOW.h - GUARANTEE};
    auto window = kit::panel(*details_, {.at = details_->center()}, shown);
    window->touchable = true;
    window->onTouch = [](const vz::Touch&) { return true; };
    kit::label(*window, {.at = {44, shown.h - 40}, .anchor = {0, .5f}}, text(givesWholeHeroes ? TEXT_WHO : TEXT_WICKS),
               style::TITLE.sized(23).colored(vz::Color(0xffe98a)));
    auto heroes = model_->heroesOf(row_.entry);
    auto title = text(givesWholeHeroes ? TEXT_HEROES : TEXT_WICKS);
    kit::button(
        *window, {.at = {shown.w - 104, shown.h - 40}}, text(WORD_ALL), kit::ButtonKind::Small,
        [heroes, title] { vz::make<RecruitPreviewDialog>(title, heroes)->open(); }, 116);
    float x = 95;
    for (size_t i = 0; i < std::min(heroes.size(), SHOWN); i++, x += 140) {
        auto hero = previewOf(heroes[i]);
        auto card = window->add<HeroCard>({.at = {x, shown.h - 164}}, *hero, HERO);
        card->onClick = [hero] { app.scene->openPanel(CARD_PANEL, {hero}); };
    }
    if (givesWholeHeroes)
        showGuaranteeProgress(*window);
}

void RecruitItem::showGuaranteeProgress(Node& window)
{
    static constexpr int64_t ROUND = 10; // each tenth draw is sure to bring a hero
    auto words = kit::label(window, {.at = {32, 68}, .anchor = {0, .5f}}, "", style::LABEL.sized(19));
    auto bar = kit::bar(window, {.at = {WINDOW.w / 2, 38}}, kit::Bar::Experience, {548, 26});
    auto number = kit::label(*bar, {.at = bar->center(), .z = 3}, "", style::LABEL.sized(18));
    auto update = [this, words, bar, number] {
        auto state = model_->getGachaDataByEntry(row_.entry);
        int64_t rest = state ? state->rest_num() : 0;
        words->visible = bar->visible = rest > 0;
        int64_t done = std::clamp<int64_t>(ROUND - rest, 0, ROUND);
        words->setText(text(TEXT_SURE, {rest}));
        bar->setPercent(100 * static_cast<float>(done) / ROUND);
        number->setText(fmt::format("{} / {}", done, ROUND));
    };
    bar->listen(app.events, CHANGE_GACHA_DATA, update);
    update();
}

}
