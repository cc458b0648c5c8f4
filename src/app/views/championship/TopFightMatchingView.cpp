#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/championship/panels.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/Role.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Random.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace championship {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_FAILED = 9072, TEXT_SEEKING = 9085 };
constexpr float ASIDE = 250, FEET = 190;

int64_t imageOf(int64_t hero)
{
    auto row = app.configUtils->getHeroInfoByEntry(hero);
    return row ? row->image_id() : hero;
}

}

TopFightMatchingView::TopFightMatchingView(Model model) : Node(vz::Stage::get().size), model_(std::move(model)) {}

void TopFightMatchingView::build()
{
    auto dark = add<MaskLayer>({.at = center()}, vz::Color(0x1c1650, 215));
    dark->opacity = 0;
    dark->run(vz::fadeIn(.2f));
    onBackKey(*this, [] {}); // who leaves now has lost
    auto own = add<Node>({.at = {center().x - ASIDE, FEET}, .anchor = {0, 0}}, Size{0, 0});
    showSide(*own, app.role().getNickName(), app.role().getAvatar(), model_->myPlayer().ability());
    stranger_ = add<Node>({.at = {center().x + ASIDE, FEET}, .anchor = {0, 0}}, Size{0, 0});
    kit::label(*this, {.at = center()}, "VS", style::TITLE.sized(84));
    words_ = kit::label(*this, {.at = {center().x, 80}}, text(TEXT_SEEKING), style::LABEL.sized(24));
    listen(model_->events, TopFightModel::MATCHED, [this] {
        isFound_ = true;
        waiting_.stop();
    });
    listen(model_->events, TopFightModel::MATCH_FAILED, [this] { remove(); });
}

void TopFightMatchingView::showSide(Node& on, const std::string& name, int64_t hero, int64_t power)
{
    on.add<vz::Sprite>({}, "ui/fx_ring_stand_gold")->size = {260, 70};
    on.add<Role>({.anchor = {.5f, 0}}, imageOf(hero), 1.5f)->faceAt(on.position.x < center().x ? 10000 : -10000);
    auto plate = on.add<vz::NinePatch>({.at = {0, -50}}, "ui/name", Size{250, 60});
    kit::label(*plate, {.at = {125, 42}}, name, style::LABEL.sized(21))->shrinkTo(220, 13);
    kit::label(*plate, {.at = {125, 18}}, vz::numberSwitch(static_cast<double>(power)),
               style::LABEL.sized(17).colored(vz::Color(0xffe98a)));
}

void TopFightMatchingView::beginMatch(int64_t strangers)
{
    constexpr double PATIENCE = 8;
    left_ = strangers;
    model_->toMatchingRqst();
    waiting_ = after(PATIENCE, [this] { giveUp(); });
    showNext();
}

void TopFightMatchingView::showNext()
{
    constexpr double SEEN = .13;
    if (isFound_ && left_-- <= 0)
        return showFound();
    auto heroes = app.configUtils->getTable<table::HeroInfo>();
    auto place = vz::Random::get().between(0, static_cast<int64_t>(heroes.size()) - 1);
    stranger_->removeChildren();
    for (auto& hero : heroes)
        if (place-- == 0) {
            auto figure = stranger_->add<Role>({.anchor = {.5f, 0}}, hero.image_id(), 1.5f);
            figure->tint = vz::Color(0x2a2a5a);
            figure->faceAt(-10000);
        }
    faces_ = after(SEEN, [this] { showNext(); });
}

void TopFightMatchingView::showFound()
{
    constexpr float SEEN = 1.3f;
    vz::Audio::get().play(UI_EFFECT_MUSIC::UI_ENEMY);
    words_->setText("");
    stranger_->removeChildren();
    auto& team = model_->matched().defenders(0).team_info();
    int64_t power = 0, hero = 0, best = 0;
    for (auto& unit : team.units()) {
        power += unit.ability();
        if (unit.ability() > best) {
            best = unit.ability();
            hero = unit.refer();
        }
    }
    showSide(*stranger_, team.name(), hero, power);
    stranger_->scale = {1.5f, 1.5f};
    stranger_->run(vz::scaleTo(1, .25f, vz::Ease::BackOut));
    after(SEEN, [this] { model_->toFightRqst(); });
}

void TopFightMatchingView::giveUp()
{
    toast(TEXT_FAILED);
    remove();
}

}
