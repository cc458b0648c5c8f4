#include "app/views/lineup/TeamScene.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/heroes.h"
#include "table/heroes.pb.h"
#include "vz/Figure.h"
#include "vz/Sprite.h"
#include <fmt/format.h>

namespace lineup {

using vz::Size;
using vz::Vec2;

namespace {

constexpr int BEHIND = -2;

/// Moves a node there and back, forever.
void sway(vz::Node& node, Vec2 way, float seconds)
{
    node.run(vz::forever(
        seq(vz::moveBy(way, seconds, vz::Ease::SineInOut), vz::moveBy(way * -1.f, seconds, vz::Ease::SineInOut))));
}

}

TeamScene::TeamScene(Size size, int spell, std::vector<int64_t> heroes)
    : Node(size), spell_(spell), heroes_(std::move(heroes))
{
    std::erase(heroes_, 0); // empty places
    clips = true;
}

void TeamScene::build()
{
    // One for each team spell, in the order in which these unlock.
    constexpr void (TeamScene::*SCENES[])() = {&TeamScene::march, &TeamScene::sitRoundTheFire, &TeamScene::pileUp,
                                               &TeamScene::pullTheRope, &TeamScene::lightLanterns};
    team_ = add<Node>({.at = {size.w / 2, 0}, .anchor = {0, 0}}, Size{});
    constexpr int LAST = static_cast<int>(std::size(SCENES)) - 1;
    (this->*SCENES[std::min(spell_, LAST)])(); // also for a new spell that has no scene yet
}

/// Shows a battlefield with its landmark in the middle.
void TeamScene::showGround(const char* name)
{
    constexpr float ZOOM = .86f, LANDMARK = 490, ABOVE = 60;
    auto addLayer = [&](const char* layer, float x) {
        add<vz::Sprite>({.at = {x, size.h + ABOVE}, .anchor = {0, 1}, .z = BEHIND - 1, .scale = ZOOM},
                        fmt::format("ui/battle_{}_{}", name, layer));
    };
    float left = size.w / 2 - LANDMARK * ZOOM;
    addLayer("far", left);
    addLayer("mid", left);
    constexpr float ANY_PART = -400; // the ground is much wider, and has no landmark
    addLayer("near", ANY_PART);
}

void TeamScene::showLight(Vec2 at, float width, float opacity)
{
    auto light = team_->add<vz::Sprite>({.at = at, .z = BEHIND}, "ui/login_glow");
    light->size = {width, width};
    light->opacity = opacity;
}

/// Shows the heroes at these places, of which the first is in front. The hero there can have another action, `leading`.
void TeamScene::showTeam(std::span<const Stand> places, const char* action, const std::vector<int64_t>& heroes,
                         const char* leading)
{
    for (size_t i = 0; i < std::min(places.size(), heroes.size()); i++) {
        auto hero = tables().getHeroInfoByEntry(heroes[i]);
        if (!hero)
            continue;
        auto& [at, scale, looksBack] = places[i];
        auto shadow = team_->add<vz::Sprite>({.at = at, .z = BEHIND}, "ui/shadow");
        shadow->size = {80 * scale, 18 * scale};
        auto figure = team_->add<vz::Figure>({.at = at, .z = 10 - static_cast<int>(i), .scale = scale},
                                             std::to_string(hero->image_id()));
        figure->scale.x *= looksBack ? -1 : 1;
        figure->play(i || !leading ? action : leading);
    }
}

void TeamScene::march()
{
    constexpr Stand PLACES[] = {
        {{7, 32}, 1.61f}, {{103, 58}, 1.39f}, {{-91, 58}, 1.43f}, {{-173, 92}, 1.29f}, {{179, 92}, 1.29f}};
    showGround("wheat");
    showLight({0, 228}, 500);
    auto rays = team_->add<vz::Sprite>({.at = {0, 238}, .z = BEHIND}, "ui/fx_rays");
    rays->size = {460, 460};
    rays->opacity = .45f;
    rays->run(vz::forever(vz::rotateBy(360, 40)));
    showTeam(PLACES, "march", heroes_, "cheer");
    constexpr Vec2 NOTES[] = {{-203, 306}, {-143, 334}, {-73, 304}, {-13, 322}, {59, 328}, {143, 330}};
    constexpr const char* COLORS[] = {"gold", "blue", "pink"};
    for (size_t i = 0; i < std::size(NOTES); i++) {
        auto note =
            team_->add<vz::Sprite>({.at = NOTES[i], .z = 20, .scale = .7f}, fmt::format("ui/song_{}", COLORS[i % 3]));
        note->rotation = i % 2 ? 8.f : -10.f;
        sway(*note, {0, 14}, .8f + .07f * static_cast<float>(i));
    }
}

void TeamScene::sitRoundTheFire()
{
    constexpr Stand PLACES[] = {
        {{-137, 30}, 1.43f}, {{143, 30}, 1.43f, true}, {{-159, 116}, 1.25f}, {{163, 112}, 1.29f, true}};
    showGround("forest");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = BEHIND - 1}, size, vz::Color(0x141440, 140));
    showLight({0, 148}, 640, 1);
    showTeam(PLACES, "glad", heroes_);
    auto fire = team_->add<vz::Sprite>({.at = {0, 56}, .anchor = {.5f, 0}, .z = 8, .scale = .84f}, "ui/team_fire");
    fire->run(vz::forever(seq(vz::scaleTo({.82f, .88f}, .3f), vz::scaleTo({.86f, .82f}, .3f))));
}

/// Defenders stand at the bottom and carry the others.
void TeamScene::pileUp()
{
    constexpr Stand PLACES[] = {{{-1, 22}, 1.29f},  {{-113, 32}, 1.29f},     {{117, 32}, 1.16f, true},
                                {{-57, 142}, .93f}, {{67, 142}, .89f, true}, {{7, 236}, .82f}};
    showGround("melee");
    showLight({0, 238}, 520);
    auto heroes = heroes_;
    std::ranges::stable_sort(heroes, std::greater(), [](int64_t entry) {
        auto hero = tables().getHeroInfoByEntry(entry);
        return hero && hero->vocation_id() == DEFEND_HERO;
    });
    showTeam(PLACES, "glad", heroes);
    team_->run(vz::forever(seq(vz::rotateTo(1.5f, .9f), vz::rotateTo(-1.5f, .9f))));
}

/// The team pulls at one end of a rope, a goblin and a boar at the other.
void TeamScene::pullTheRope()
{
    constexpr Stand PLACES[] = {{{-97, 30}, 1.39f}, {{-19, 36}, 1.32f}, {{-177, 42}, 1.39f}};
    constexpr const char* GOBLIN = "7011";
    constexpr const char* BOAR = "7051";
    struct Foe
    {
        const char* figure;
        Vec2 at;
        float scale;
    };
    constexpr Foe FOES[] = {{GOBLIN, {151, 42}, 1.79f}, {BOAR, {215, 36}, 1.11f}};
    showGround("sheep");
    showLight({-89, 188}, 460);
    for (auto& [figure, at, scale] : FOES) {
        auto foe = team_->add<vz::Figure>({.at = at, .z = 2, .scale = scale}, figure);
        foe->scale.x *= -1; // faces the team
        foe->play("angry");
    }
    for (auto [thick, color] : {std::pair(16.f, vz::Color(0x2a1330)), {10.f, vz::Color(0xe8c48a)}})
        team_->add<vz::ColorRect>({.at = {0, 92}, .anchor = {.5f, .5f}, .z = 3}, Size{500, thick}, color);
    showTeam(PLACES, "pull", heroes_);
    sway(*team_, {-12, 0}, .7f);
}

void TeamScene::lightLanterns()
{
    constexpr Stand PLACES[] = {{{5, 28}, 1.43f}, {{-133, 34}, 1.29f}, {{137, 34}, 1.32f, true}};
    add<vz::Sprite>({.at = {size.w / 2, size.h + 90}, .anchor = {.5f, 1}, .z = BEHIND - 1, .scale = .86f},
                    "ui/bg_lampnight");
    constexpr std::pair<Vec2, float> LAMPS[] = {{{-189, 292}, .9f}, {{-103, 338}, .6f}, {{-19, 274}, 1.1f},
                                                {{71, 338}, .7f},   {{151, 284}, .95f}, {{209, 332}, .55f}};
    for (auto& [at, zoom] : LAMPS) {
        showLight(at, 200 * zoom);
        auto lamp = team_->add<vz::Sprite>({.at = at, .scale = 1.5f * zoom}, "ui/paradise_skylamp");
        sway(*lamp, {0, 22 * zoom}, 1.6f + zoom);
    }
    showTeam(PLACES, "style", heroes_);
}

}
