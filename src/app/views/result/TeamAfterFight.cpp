#include "app/views/result/TeamAfterFight.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/models/battle/Fights.h"
#include "app/views/common/Role.h"
#include "table/heroes.pb.h"
#include "vz/Random.h"
#include "vz/Sprite.h"

namespace result {

using vz::Size;
using vz::Vec2;

namespace {

constexpr size_t MAXIMUM = 6;
constexpr float WIDTH = 650, FIGHT_FIGURE_SCALE = 1.9f;

struct Spot
{
    Vec2 at;
    float zoom;
};
/// For one to six heroes; those in the back come first.
const std::vector<Spot> SPOTS[MAXIMUM] = {
    {{{0, 0}, 1}},
    {{{-115, 0}, .94f}, {{115, 0}, .94f}},
    {{{-190, 46}, .76f}, {{190, 46}, .76f}, {{0, 0}, .9f}},
    {{{-205, 70}, .68f}, {{205, 70}, .68f}, {{-95, 0}, .78f}, {{95, 0}, .78f}},
    {{{0, 104}, .62f}, {{-210, 82}, .64f}, {{210, 82}, .64f}, {{-100, 0}, .74f}, {{100, 0}, .74f}},
    {{{-52, 150}, .57f}, {{52, 150}, .57f}, {{-244, 84}, .6f}, {{244, 84}, .6f}, {{-140, 0}, .7f}, {{140, 0}, .7f}}};

/// Whether the hero survived the last wave. If the result has no statistics, all count as survivors.
bool stillStands(const FightEnd& end, const FightUnit& hero)
{
    auto& stats = end.fightResults.back().attacker_stats();
    return stats.empty() ||
           std::ranges::any_of(stats, [&](auto& unit) { return unit.pos() == hero.place && unit.hp() > 0; });
}

}

void addLight(vz::Node& on, Vec2 at, Size size, float strength)
{
    constexpr int BEHIND = -2;
    auto glow = on.add<vz::Sprite>({.at = at, .z = BEHIND}, "ui/light_round_gold");
    glow->size = size;
    glow->opacity = strength;
    auto rays = on.add<vz::Sprite>({.at = at, .z = BEHIND}, "ui/fx_rays");
    rays->size = Size{size.w, size.w} * 1.1f;
    rays->opacity = strength * .55f;
    rays->run(vz::forever(vz::rotateBy(360, 40)));
}

Fighter::Fighter(int64_t figure, float zoom, bool looksLeft) : figure_(figure), zoom_(zoom), looksLeft_(looksLeft) {}

void Fighter::build()
{
    constexpr Size SHADOW{164, 34};
    auto shadow = add<vz::Sprite>({.z = -1}, "ui/shadow");
    shadow->size = SHADOW * zoom_;
    shadow->opacity = .8f;
    body_ = add<vz::Figure>({.scale = zoom_ * FIGHT_FIGURE_SCALE}, std::to_string(figure_));
    if (looksLeft_)
        body_->scale.x *= -1;
    play("idle");
}

void Fighter::runInFromLeft(float way, float seconds, const std::string& then)
{
    Vec2 to = position;
    position = to - Vec2{way, 0};
    play("move");
    run(vz::seq(vz::moveTo(to, seconds), vz::call([this, then] { play(then); })));
}

void addConfetti(vz::Node& on, Vec2 middle, Size area)
{
    constexpr vz::Color COLORS[]{vz::Color(0xe2453f), vz::Color(0xffc531), vz::Color(0x3b83e6),
                                 vz::Color(0x4fb84a), vz::Color(0xf58fae), vz::Color(0xfffbe6)};
    constexpr int PIECES = 56;
    constexpr float SPEED = 84, FADES = .3f; // points and seconds
    auto rain = on.add<vz::Node>({.at = middle, .anchor = {.5f, .5f}, .z = -1}, area);
    constexpr uint64_t SEED = 56; // the confetti falls the same way each time
    vz::Random random(SEED);
    for (int i = 0; i < PIECES; i++) {
        auto part = [&] { return static_cast<float>(random.real()); };
        Vec2 from{area.w * part(), area.h * (.3f + .7f * part())}, way{30 - 60 * part(), -from.y};
        auto slip = rain->add<vz::Sprite>({.at = from, .turn = 180 * part()}, "ui/white_slip");
        slip->tint = COLORS[static_cast<size_t>(i) % std::size(COLORS)];
        slip->opacity = 0;
        float falls = from.y / SPEED;
        slip->run(vz::forever(vz::seq(vz::fadeIn(FADES),
                                      vz::spawn(vz::moveBy(way, falls), vz::rotateBy(part() < .5f ? 300 : -300, falls),
                                                vz::seq(vz::wait(falls - FADES), vz::fadeOut(FADES))),
                                      vz::moveBy(way * -1.f, 0))));
    }
}

TeamAfterFight::TeamAfterFight(const FightEnd& end, float width, Who who) : width_(width)
{
    bool isEndless = FightKind::of(end.fightType).traits.isEndless; // against a boss that can't be beaten
    std::vector<int64_t> standing, all;
    for (auto& hero : end.teams[0]) {
        all.push_back(hero.hero_entry);
        if (stillStands(end, hero))
            standing.push_back(hero.hero_entry);
    }
    isCheering_ = !standing.empty() && (end.isWin() || isEndless);
    heroes_ = isCheering_ ? standing : all;
    heroes_.resize(std::min(heroes_.size(), MAXIMUM));
    auto half = heroes_.begin() + (std::ssize(heroes_) + 1) / 2;
    if (who == FirstHalf)
        heroes_.erase(half, heroes_.end());
    else if (who == SecondHalf)
        heroes_.erase(heroes_.begin(), half);
}

void TeamAfterFight::build()
{
    if (heroes_.empty())
        return;
    scale = Vec2{1, 1} * std::min(1.f, width_ / WIDTH);
    addLight(*this, {0, 124}, {980, 580}, isCheering_ ? 1 : .35f);
    auto& spots = SPOTS[heroes_.size() - 1];
    for (size_t i = 0; i < heroes_.size(); i++)
        addHero(i, spots[i].at, spots[i].zoom);
    if (isCheering_)
        addConfetti(*this, {0, 190}, {800, 360});
}

void addHeroesOnBothSides(vz::Node& screen, const FightEnd& end, float window)
{
    constexpr float GROUND = 130;
    float room = (screen.size.w - window) / 2;
    screen.add<TeamAfterFight>({.at = {room / 2, GROUND}}, end, room, TeamAfterFight::FirstHalf);
    screen.add<TeamAfterFight>({.at = {screen.size.w - room / 2, GROUND}}, end, room, TeamAfterFight::SecondHalf);
}

/// Winners run in from the left, where the team fought. Losers just stand there.
void TeamAfterFight::addHero(size_t number, Vec2 at, float zoom)
{
    constexpr float WAY = 160, SECONDS = .4f;
    auto hero = add<Fighter>({.at = at}, imageOfHero(heroes_[number]), zoom);
    hero->opacity = 0;
    hero->run(vz::fadeIn(SECONDS / 2));
    if (!isCheering_)
        return hero->play("weak");
    add<vz::Sprite>({.at = at, .z = -1}, "ui/fx_ring_stand_gold")->size = Size{224, 72} * zoom;
    hero->runInFromLeft(WAY, SECONDS, "happy");
}

}
