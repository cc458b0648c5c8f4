#include "app/views/lineup/LineView.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/Sockets.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens.h"
#include "app/manager/texts.h"
#include "app/manager/toast.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/heads.h"
#include "message/lineup.pb.h"
#include "table/functions.pb.h"
#include "vz/ranges.h"

static const vz::Shows<lineup::LineView> shows{LINE_VIEW};

namespace lineup {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float FOOT = 200;
/// The front row right, the back row left, each running down to the left.
constexpr Vec2 PLACES[] = {{871, 432}, {778, 360}, {684, 288}, {642, 432}, {548, 360}, {455, 288}};

enum Text : int64_t {
    TEXT_POWER = 0,
    TEXT_MOST = 990020,
    TEXT_MORE_AT = 990021,
    TEXT_SAVE = 990023,
    TEXT_NOBODY = 990024
};

}

std::string LineView::title() const
{
    return text(app.configUtils->getFunctionByEntry(FUNCTION_LINE)->name());
}

LineView::Units LineView::load() const
{
    return app.roleModel->getLineInfo();
}

size_t LineView::mostHeroes() const
{
    return static_cast<size_t>(std::max<int64_t>(1, app.roleModel->getCanLineUpNum().now));
}

/// New heroes use their ultimates after the others.
void LineView::save(const Units& units)
{
    constexpr int64_t TEAM_SPELLS = 117, NONE = 1; // what the player's state answers before he has chosen one
    msg::SetLineupReq request;
    Units supers;
    for (int64_t hero : app.roleModel->getSuperSequence())
        if (hero && vz::contains(units, hero))
            supers.push_back(hero);
    for (int64_t hero : units) {
        request.add_units(hero);
        if (hero && !vz::contains(supers, hero))
            supers.push_back(hero);
    }
    supers.resize(units.size());
    request.mutable_supers()->Add(supers.begin(), supers.end());
    auto spell = app.roleModel->getTeamSpellIndex();
    request.set_spell(spell != NONE && app.roleModel->isOpen(TEAM_SPELLS) ? spell : 0);
    app.sockets->send(SOCKET_GAME, request, app.roleModel->life());
}

void LineView::build()
{
    for (auto [picture, x, y] :
         {std::tuple("ui/battle_far", -82.f, 60.f), std::tuple("ui/battle_mid", -232.f, 30.f),
          std::tuple("ui/battle_near", -568.f, 0.f)}) {
        auto layer = add<vz::Sprite>({.at = {x, size.h + 140 - y}, .anchor = {0, 1}, .z = -5}, picture);
        layer->position.y = size.h + 100 + (60 - y);
    }
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = title(), .hideBg = true}));
    auto band = add<vz::NinePatch>({.at = {size.w / 2, size.h - 30}, .z = 2}, "ui/ribbon_toast", Size{380, 52});
    power_ = kit::label(*band, {.at = band->center()}, "", style::LABEL.sized(26).colored(vz::Color(0xffe98a)));
    limit_ = kit::label(*this, {.at = {size.w / 2, size.h - 72}, .z = 2}, "", style::LABEL.sized(17));
    add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 3}, "ui/bottom", Size{size.w, FOOT});

    before_ = units_ = load();
    units_.resize(std::size(PLACES));
    showField();
    showCards();
    showSum();
    auto done = kit::button(
        *this, {.at = {size.w - 116, FOOT + 50}, .z = 4}, text(TEXT_SAVE), kit::ButtonKind::Yellow,
        [] { app.scene->popView(); }, 190);
    if (app.guideModel)
        for (int64_t step : {10140, 10150})
            app.guideModel->setCheckPoint(step, done, FUNCTION_LINE);
}

double LineView::onLoseFocus()
{
    if (std::ranges::all_of(units_, [](int64_t hero) { return hero == 0; }))
        toast(TEXT_NOBODY);
    else if (units_ != before_)
        save(units_);
    before_ = units_;
    return 0;
}

// --- the field

void LineView::showField()
{
    field_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    float off = (size.w - 1136) / 2;
    for (size_t i = 0; i < std::size(PLACES); i++) {
        Vec2 at = PLACES[i] + Vec2{off, 0};
        slots_.push_back(field_->add<vz::Sprite>({.at = at, .z = -1}, "ui/stage_slot_off"));
        kit::label(*field_, {.at = at + Vec2{44, -20}, .z = -1}, std::to_string(i + 1), style::LABEL.sized(15));
    }
    placeHeroes();
}

void LineView::placeHeroes()
{
    for (auto& [slot, role] : roles_)
        role->remove();
    roles_.clear();
    for (size_t i = 0; i < units_.size(); i++) {
        auto hero = units_[i] ? app.roleModel->getHeroByHeroEntry(units_[i]) : nullptr;
        slots_[i]->show(hero ? "ui/stage_slot_off" : "ui/stage_slot_on");
        if (!hero)
            continue;
        auto role = field_->add<Role>(
            {.at = slots_[i]->position, .z = static_cast<int>(size.h - slots_[i]->position.y)}, *hero, .9f);
        role->onTouch = [this, i](const vz::Touch& touch) { return drag(i, touch); };
        role->onClick = {};
        roles_[i] = role;
    }
}

/// To another place, where the two change, or off the field.
bool LineView::drag(size_t slot, const vz::Touch& touch)
{
    auto role = roles_[slot];
    constexpr float NEAR = 60;
    if (touch.phase == vz::Touch::Moved) {
        role->position = field_->fromScreen(touch.at) - Vec2{0, 50};
        role->z = 1000;
        return true;
    }
    if (touch.phase != vz::Touch::Ended && touch.phase != vz::Touch::Cancelled)
        return true;
    auto at = role->position;
    if (touch.isTap() || at.y < FOOT - 30) {
        tapped(units_[slot]);
        return true;
    }
    for (size_t i = 0; i < slots_.size(); i++) {
        auto way = slots_[i]->position - at;
        if (std::hypot(way.x, way.y) < NEAR && i != slot) {
            std::swap(units_[i], units_[slot]);
            break;
        }
    }
    after(0, [this] { placeHeroes(); });
    return true;
}

// --- the heroes

void LineView::showCards()
{
    constexpr Size CARD{156, 186};
    constexpr float STEP = 165;
    auto heroes = app.roleModel->getOrderHeroList();
    std::ranges::stable_sort(heroes, std::greater(), [this](auto hero) {
        return std::tuple(vz::contains(units_, hero->entry()), hero->ability());
    });
    if (cards_) {
        scrolled_ = static_cast<vz::ScrollView*>(cards_.get())->offset();
        cards_->remove();
    }
    auto list = add<vz::ScrollView>({.anchor = {0, 0}, .z = 4}, Size{size.w, FOOT - 6}, vz::ScrollView::Way::Sideways);
    cards_ = list;
    list->setContentSize({std::max(size.w, 16 + STEP * static_cast<float>(heroes.size())), FOOT - 6});
    float x = 88;
    for (auto hero : heroes) {
        auto card = list->content()->add<HeroCard>({.at = {x, CARD.h / 2 + 4}}, *hero, CARD);
        if (vz::contains(units_, hero->entry())) {
            constexpr int64_t TEXT_THERE = 990004;
            auto tag = card->add<vz::NinePatch>({.at = {4, CARD.h - 52}, .anchor = {0, .5f}, .z = 6},
                                                "ui/ribbon_tag_green", Size{62, 26});
            kit::label(*tag, {.at = tag->center()}, text(TEXT_THERE), style::LABEL.sized(14));
        }
        card->onClick = [this, entry = hero->entry()] { tapped(entry); };
        x += STEP;
    }
    list->setOffset(scrolled_);
}

void LineView::tapped(int64_t hero)
{
    auto place = std::ranges::find(units_, hero);
    if (place != units_.end()) {
        *place = 0;
    } else {
        auto limit = app.roleModel->getCanLineUpNum();
        auto there = static_cast<size_t>(std::ranges::count_if(units_, [](int64_t unit) { return unit != 0; }));
        if (there >= mostHeroes())
            return toast(limit.nextLevel ? text(TEXT_MORE_AT, {limit.nextLevel}) : text(TEXT_MOST, {mostHeroes()}));
        *std::ranges::find(units_, 0) = hero;
    }
    after(0, [this] {
        placeHeroes();
        showCards();
        showSum();
    });
}

void LineView::showSum()
{
    int64_t power = 0, count = 0;
    for (int64_t entry : units_)
        if (auto hero = entry ? app.roleModel->getHeroByHeroEntry(entry) : nullptr) {
            power += hero->ability();
            count++;
        }
    power_->setText(text(TEXT_POWER) + "  " + std::to_string(power));
    limit_->setText(fmt::format("{} / {}", count, mostHeroes()));
}

}
