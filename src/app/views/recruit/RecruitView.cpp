#include "app/views/recruit/RecruitView.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/role.h"
#include "app/manager/screens.h"
#include "app/manager/texts.h"
#include "app/manager/things.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/heads.h"
#include "table/functions.pb.h"
#include "vz/Clock.h"
#include "vz/Figure.h"
#include "vz/Stage.h"

static const vz::Shows<recruit::RecruitView> shows{vz::Screen<>{"RecruitView"}};

namespace recruit {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_OK = 48110,
    TEXT_COMMON = 990030,
    TEXT_DIAMOND,
    TEXT_DRAW,
    TEXT_FREE,
    TEXT_HEROES,
    TEXT_SURE,
    TEXT_REST,
    TEXT_RESULT,
    TEXT_AGAIN,
    TEXT_FREE_AT,
};

std::shared_ptr<HeroModel> previewOf(int64_t hero)
{
    msg::HeroRecord record;
    record.set_entry(hero);
    record.set_quality(thingOf(hero, TYPE_HERO).quality);
    return std::make_shared<HeroModel>(record, HeroModel::Preview);
}

}

void RecruitView::build()
{
    showBg("ui/result_rays");
    model_ = std::make_shared<RecruitModel>();
    attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(app.configUtils->getFunctionByEntry(FUNCTION_CARD)->name()),
                             .resType = {ITEM_DIAMOND_ENTRY, ITEM_TAVERN_NORMAL_TICKET, ITEM_TAVERN_DIAMONT_TICKET}}));
    float x = 342;
    for (auto [pool, title] :
         {std::pair(RecruitModel::COMMON, TEXT_COMMON), std::pair(RecruitModel::DIAMOND, TEXT_DIAMOND)}) {
        auto tab = add<vz::Button>({.at = {x, size.h - 34}, .z = 101}, vz::Button::Options{.picture = "ui/tab_off",
                                                                                           .size = {130, 44},
                                                                                           .title = text(title),
                                                                                           .style = style::TAB_OFF,
                                                                                           .sound = "UI_TAB_A",
                                                                                           .zooms = false});
        tab->onClick = [this, pool = pool] { choose(pool); };
        pools_[pool] = tab;
        x += 140;
    }
    content_ = add<Node>({.at = center(), .anchor = {.5f, .5f}}, Size{1136, 640});
    listen(model_->events, RecruitModel::CHANGED, &RecruitView::refresh);
    listen(model_->events, RecruitModel::DRAWN, [this](const RecruitModel::Result& result) {
        add<RecruitResult>({.anchor = {0, 0}, .z = 200}, model_, result);
    });
    listen(app.events, ITEM_INFO_CHANGED, &RecruitView::refresh);
}

void RecruitView::onFocus()
{
    choose(pool_);
}

void RecruitView::choose(int64_t pool)
{
    pool_ = pool;
    for (auto& [each, tab] : pools_) {
        tab->setPicture(each == pool ? "ui/tab_on" : "ui/tab_off");
        tab->label()->setStyle(each == pool ? style::TAB_ON : style::TAB_OFF);
    }
    refresh();
}

void RecruitView::refresh()
{
    content_->removeChildren();
    showPicture();
    showChances();
    showButtons();
}

void RecruitView::showPicture()
{
    constexpr Size CARD{356, 404};
    auto heroes = model_->heroesOf(pool_);
    int64_t quality = pool_ == RecruitModel::DIAMOND ? 6 : 4;
    auto card = content_->add<Node>({.at = {256, 358}, .anchor = {.5f, .5f}}, CARD);
    kit::glow(*card, CARD);
    auto inside = card->add<Node>({.at = card->center(), .anchor = {.5f, .5f}}, Size{CARD.w - 16, CARD.h - 16});
    inside->clips = true;
    inside->add<vz::Sprite>({.at = inside->center()}, fmt::format("ui/card_ground_{}", quality))->size = CARD;
    if (!heroes.empty())
        if (auto hero = app.configUtils->getHeroInfoByEntry(heroes.front()))
            inside->add<vz::Figure>({.at = {inside->size.w / 2, 20}, .scale = 2}, std::to_string(hero->image_id()))
                ->play("idle");
    inside->add<vz::Sprite>({.at = {inside->size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2}, "ui/card_veil")->size = {
        inside->size.w, 110};
    card->add<vz::NinePatch>({.at = card->center(), .z = 3}, fmt::format("ui/card_hero_{}", quality), CARD);
    kit::label(*card, {.at = {CARD.w / 2, 42}, .z = 4},
               text(pool_ == RecruitModel::DIAMOND ? TEXT_DIAMOND : TEXT_COMMON), style::TITLE.sized(34));
}

void RecruitView::showChances()
{
    constexpr Size WINDOW{610, 330}, HERO{134, 184};
    constexpr size_t SHOWN = 4;
    auto window = kit::panel(*content_, {.at = {761, 356}}, WINDOW);
    kit::label(*window, {.at = {30, WINDOW.h - 36}, .anchor = {0, .5f}}, text(TEXT_HEROES),
               style::TITLE.sized(22).colored(vz::Color(0xffe98a)));
    auto heroes = model_->heroesOf(pool_);
    float x = 94;
    for (size_t i = 0; i < std::min(heroes.size(), SHOWN); i++, x += 140) {
        auto preview = previewOf(heroes[i]);
        auto card = window->add<HeroCard>({.at = {x, WINDOW.h - 152}}, *preview, HERO);
        card->onClick = [preview] {}; // lives as long as the card
    }
    auto state = model_->state(pool_);
    if (!state || state->rest_num() <= 0)
        return;
    kit::label(*window, {.at = {30, 64}, .anchor = {0, .5f}}, text(TEXT_SURE, {state->rest_num()}),
               style::LABEL.sized(19));
    auto bar = kit::bar(*window, {.at = {WINDOW.w / 2, 36}}, kit::Bar::Experience, {552, 24});
    constexpr int64_t ROUND = 10;
    bar->setPercent(100 * static_cast<float>(std::max<int64_t>(0, ROUND - state->rest_num())) / ROUND);
}

void RecruitView::showButtons()
{
    bool isFree = model_->isFree(pool_);
    for (bool isTen : {false, true}) {
        float x = isTen ? 708 : 428;
        auto button = kit::button(
            *content_, {.at = {x, 62}}, text(TEXT_DRAW, {isTen ? 10 : 1}),
            isTen ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue, [this, isTen] { model_->draw(pool_, isTen); },
            208);
        if (isFree && !isTen) {
            kit::label(*content_, {.at = {x, 112}}, text(TEXT_FREE), style::LABEL.sized(21).colored(colors::GREEN4));
            kit::dot(*button);
        } else {
            auto [item, amount] = model_->price(pool_, isTen);
            kit::price(*content_, {.at = {x, 112}, .anchor = {.5f, .5f}}, thingOf(item).picture, std::to_string(amount),
                       style::LABEL.sized(22), app.roleModel->getItemNum(item) >= amount);
        }
        if (!isTen && app.guideModel)
            for (int64_t step : {1002, 10095, 10161})
                app.guideModel->setCheckPoint(step, button, FUNCTION_CARD);
    }
    auto state = model_->state(pool_);
    if (!isFree && state)
        if (int64_t left = state->free_cd_time() - vz::Clock::get().serverTime(); left > 0)
            kit::label(*content_, {.at = {428, 18}}, text(TEXT_FREE_AT, {app.timeUtils.timeToString(left)}),
                       style::LABEL.sized(16));
}

// --- the result

RecruitResult::RecruitResult(std::shared_ptr<RecruitModel> model, RecruitModel::Result result)
    : Node(vz::Stage::get().size), model_(std::move(model)), result_(std::move(result))
{
    touchable = true;
}

void RecruitResult::build()
{
    constexpr size_t IN_A_ROW = 5;
    vz::playButtonSound(UI_EFFECT_MUSIC::RECRUIT);
    add<vz::Sprite>({.at = center(), .z = -1}, "ui/result_rays")->size = {std::max(size.w, 1136.f), 640};
    auto title = add<vz::Sprite>({.at = {size.w / 2, size.h - 44}}, "image/common/other/battle_success_new.png");
    title->scale = {.7f, .7f};
    kit::label(*this, {.at = {size.w / 2, size.h - 52}, .z = 1}, text(TEXT_RESULT), style::TITLE.sized(30));
    auto& prizes = result_.prizes;
    for (size_t i = 0; i < prizes.size(); i++) {
        size_t row = i / IN_A_ROW, inRow = std::min(IN_A_ROW, prizes.size() - row * IN_A_ROW);
        float x = size.w / 2 + (static_cast<float>(i % IN_A_ROW) - static_cast<float>(inRow - 1) / 2) * 172;
        float y = prizes.size() > IN_A_ROW ? 418 - 212 * static_cast<float>(row) : 330;
        auto card = cardOf(prizes[i]);
        card->anchor = {.5f, .5f};
        card->position = {x, y};
        card->scale = {0, 0};
        auto shown = attach(card);
        shown->run(vz::seq(vz::wait(.15f + .12f * static_cast<float>(i)),
                           vz::call([] { vz::playButtonSound(UI_EFFECT_MUSIC::RECRUIT_KAPAI); }),
                           vz::scaleTo(prizes.size() > 1 ? 1 : 1.3f, .25f, vz::Ease::BackOut)));
    }
    delay(.5 + .12 * static_cast<double>(prizes.size()), [this] { showButtons(); });
}

vz::Ptr<vz::Node> RecruitResult::cardOf(const msg::ClientPrizeEntry& prize) const
{
    constexpr Size CARD{166, 204};
    if (prize.category() == TYPE_HERO) {
        auto preview = previewOf(prize.refer());
        auto card = vz::make<HeroCard>(*preview, CARD);
        card->onClick = [preview] {};
        return card;
    }
    auto thing = thingOf(prize);
    int64_t quality = std::clamp<int64_t>(thing.quality, 1, 6);
    auto card = vz::make<Node>(CARD);
    card->add<vz::Sprite>({.at = card->center()}, fmt::format("ui/card_ground_{}", quality))->size = {CARD.w - 8,
                                                                                                      CARD.h - 8};
    card->add<vz::Sprite>({.at = {CARD.w / 2, CARD.h - 82}}, thing.picture)->size = {104, 104};
    card->add<vz::NinePatch>({.at = card->center(), .z = 1}, fmt::format("ui/card_hero_{}", quality), CARD);
    kit::label(*card, {.at = {CARD.w - 20, 58}, .anchor = {1, .5f}, .z = 2}, fmt::format("×{}", prize.amount()),
               style::LABEL.sized(21));
    kit::label(*card, {.at = {CARD.w / 2, 28}, .z = 2}, thing.name,
               style::LABEL.sized(18).colored(style::quality(static_cast<int>(quality))))
        ->shrinkTo(CARD.w - 22, 11);
    return card;
}

void RecruitResult::showButtons()
{
    auto ok = kit::button(
        *this, {.at = {size.w / 2 - 134, 50}, .z = 5}, text(TEXT_OK), kit::ButtonKind::Blue, [this] { remove(); }, 208);
    onBackKey(*ok, [ok] { ok->click(); });
    int times = result_.isTen ? 10 : 1;
    kit::button(
        *this, {.at = {size.w / 2 + 146, 50}, .z = 5}, text(TEXT_AGAIN, {times}), kit::ButtonKind::Yellow,
        [this] {
            if (model_->draw(result_.pool, result_.isTen))
                remove();
        },
        230);
    if (app.guideModel)
        for (int64_t step : {1003, 10100, 10162})
            app.guideModel->setCheckPoint(step, ok, FUNCTION_CARD);
}

}
