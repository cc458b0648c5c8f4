#include "app/views/explore/BossStage.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/stage.h"
#include "app/views/explore/attack.h"
#include "vz/Audio.h"
#include "vz/Stage.h"

using vz::Size;
using vz::Vec2;

namespace explore {

namespace {

constexpr float FOOTER = 92;   // height of the bar at the bottom
constexpr float LIFTED = 150;  // how far outside the screen sliding parts start
constexpr Vec2 BOSS{706, 144}; // position of the boss
constexpr float TITLE_BAR_WIDTH = 536;

}

BossStage::BossStage(ExploreModel& model, const Boss& boss)
    : Node(vz::Stage::get().size), model_(model), boss_(boss), left_((size.w - DESIGN_SIZE.w) / 2)
{
    touchable = true;
    onTouch = [](auto&) { return true; }; // takes all taps, which would else reach the screen behind
}

void BossStage::build()
{
    showLand();
    showFighters();
    showHead();
    showFooter();
    attach(vz::make<PublicPanel>(PublicPanel::Options{.backCall =
                                                          [this] {
                                                              if (onBack)
                                                                  onBack();
                                                          },
                                                      .hideBg = true}))
        ->setBackAction(false); // the header needn't slide out: it disappears together with the boss
}

void BossStage::showLand()
{
    constexpr float NEARER = 1.2f; // than on the explorers' way, where this picture is also seen
    land_ = add<Node>({.at = center(), .anchor = {.5f, .5f}}, size);
    auto far = land_->add<vz::Sprite>({.at = center()}, "ui/bg_explore");
    float cover = std::max(1.f, size.w / std::max(1.f, far->size.w));
    far->scale = {cover * NEARER, cover * NEARER};
    land_->add<vz::ColorRect>({.anchor = {0, 0}}, size, vz::Color(0x1c1a56, 107));
    auto rays = land_->add<vz::Sprite>({.at = {left_ + 702, 350}}, "ui/fx_rays");
    rays->size = {660, 660};
    rays->run(vz::forever(vz::rotateBy(360, 60)));
    land_->add<vz::Sprite>({.at = center()}, "ui/bg_explore_front")->scale = {cover, cover};
    auto mound = land_->add<vz::Sprite>({.at = {left_ + 700, 244}, .anchor = {.5f, 1}}, "ui/explore_mound");
    mound->scale = {560 / std::max(1.f, mound->size.w), 560 / std::max(1.f, mound->size.w)};
}

void BossStage::showFighters()
{
    constexpr int BEHIND_TEAM = -1000;
    auto details = bossDetailsOf(boss_);
    auto field = land_->add<Node>({.anchor = {0, 0}}, size);
    figure_ = showFigure(*field, {.at = {left_ + BOSS.x, BOSS.y}, .z = BEHIND_TEAM}, details, 2.3f);
    const Stand stands[] = {{.at = {left_ + 416, 126}, .zoom = 1.26f},
                            {.at = {left_ + 300, 144}, .zoom = 1.12f},
                            {.at = {left_ + 190, 170}, .zoom = 1.05f}};
    team_ = showTeam(*field, stands);
}

void BossStage::showHead()
{
    auto details = bossDetailsOf(boss_);
    head_ = add<Node>({.at = {size.w / 2, size.h}, .anchor = {.5f, 1}, .z = 2}, Size{TITLE_BAR_WIDTH, 150});
    auto ribbon = head_->add<vz::NinePatch>({.at = {TITLE_BAR_WIDTH / 2, 112}}, "ui/title", Size{TITLE_BAR_WIDTH, 64});
    kit::label(*ribbon, {.at = {136, 34}}, text(WORD_LV_OF, {boss_.boss_level()}),
               style::LABEL.sized(21).colored(GOLD));
    kit::label(*ribbon, {.at = {298, 34}}, details.name, style::TITLE.colored(vz::Color(0xffe0d0)))->shrinkTo(250);
    head_->add<BossHealthBar>({.at = {TITLE_BAR_WIDTH / 2, 74}}, model_, boss_, Size{TITLE_BAR_WIDTH, 32})->onBossOver =
        [this] { showBossOver(); };
}

void BossStage::showFooter()
{
    enum : int64_t { TEXT_MORE_DAMAGE = 4295, TEXT_MORE_POINTS = 4296 };
    footer_ =
        add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2}, "ui/bottom", Size{size.w, FOOTER});
    lineupButton(*footer_, {.at = {55, 44}}, &boss_);
    footer_->add<Tickets>({.at = {212, 38}});
    float extra = size.w - DESIGN_SIZE.w; // on wide screens; it keeps attacks and tags at the right edge
    struct
    {
        ExploreAttack attack;
        int64_t words;
        kit::ButtonKind kind;
        float x;
    } options[] = {{EXPLORE_NORMAL, TEXT_NORMAL, kit::ButtonKind::Blue, 672},
                   {EXPLORE_SUPER, TEXT_SUPER, kit::ButtonKind::Yellow, 918}};
    for (auto& option : options) {
        attacks_.push_back(kit::button(
            *footer_, {.at = {extra + option.x, 40}}, text(option.words), option.kind,
            [this, attack = option.attack] { explore::attack(model_, attack, boss_, From::Stage); }, 224));
        showCost(*footer_, {.at = {extra + option.x, 88}, .z = 1}, option.attack, 21);
    }
    kit::tag(*footer_, {.at = {extra + 1082, 58}}, text(TEXT_MORE_DAMAGE), "red");
    kit::tag(*footer_, {.at = {extra + 1082, 24}}, text(TEXT_MORE_POINTS), "gold");
}

void BossStage::playEntrance()
{
    constexpr float FALL = .15f, SLIDE = .2f;
    Vec2 ground = figure_->position;
    figure_->position = ground + Vec2{0, size.h};
    figure_->run(vz::seq(vz::wait(.2f), vz::moveTo(ground, FALL, vz::Ease::QuadIn), vz::call([this] {
                             vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_BIG_ONE);
                             land_->run(vz::seq(vz::moveBy({0, -10}, .04f), vz::moveBy({0, 16}, .06f),
                                                vz::moveBy({0, -9}, .06f), vz::moveBy({0, 3}, .05f)));
                             for (auto hero : team_)
                                 hero->run(vz::seq(vz::moveBy({-14, 34}, .12f, vz::Ease::SineOut),
                                                   vz::moveBy({-14, -34}, .12f, vz::Ease::SineIn),
                                                   vz::moveBy({28, 0}, .2f)));
                         })));
    for (auto [part, away] : {std::pair(head_, LIFTED), std::pair(footer_, -LIFTED)}) {
        Vec2 rest = part->position;
        part->position = rest + Vec2{0, away};
        part->run(vz::seq(vz::wait(.2f + FALL + .25f), vz::moveTo(rest, SLIDE, vz::Ease::SineOut)));
    }
}

/// A beaten boss lies on the ground; one whose time is over turns grey.
void BossStage::showBossOver()
{
    auto now = model_.getBossDataById(boss_.boss_id(), boss_.boss_level());
    if (now && ExploreModel::getBossHp(*now).now <= 0)
        figure_->playAction("die", vz::ONCE);
    else
        figure_->gray = true;
    for (auto button : attacks_)
        button->gray = true;
}

}
