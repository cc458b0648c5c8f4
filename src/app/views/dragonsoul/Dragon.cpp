#include "app/views/dragonsoul/Dragon.h"
#include "app/manager/constants/sounds.h"
#include "vz/Audio.h"
#include "vz/Effect.h"
#include "vz/Random.h"

namespace dragonsoul {

using vz::Size;
using vz::Vec2;

enum Soul : int64_t { Head = 1, Claw, Wing, Tail }; // a part of the dragon for each
constexpr float ZOOM = .82f; // scale of the drawn parts
constexpr Size SIZE{850 * ZOOM, 550 * ZOOM};

/// The dragon's pictures with their souls, from the back to the front. "far" is the wing on the dragon's other side.
constexpr std::pair<const char*, int64_t> PICTURES[] = {{"far", Wing},  {"body", Head}, {"tail", Tail},
                                                        {"wing", Wing}, {"claw", Claw}, {"head", Head}};

Dragon::Dragon() : Node(SIZE)
{
    touchable = true;
}

void Dragon::build()
{
    add<vz::Sprite>({.at = {324, 31}}, "ui/shadow")->size = {640, 60};
    for (auto& [name, soul] : PICTURES)
        addPart(name, soul);
    addSnoringLetters();
    snore();
}

/// Adds a part of the dragon, still of stone, and behind it the glow that shows that its soul is chosen.
void Dragon::addPart(const char* name, int64_t soul)
{
    auto addPicture = [&](const char* state) {
        auto picture = add<vz::Sprite>({.at = center()}, fmt::format("ui/dragonsoul_dragon_{}_{}", name, state));
        picture->size = SIZE;
        return picture;
    };
    auto light = addPicture("glow");
    light->visible = false;
    light->run(vz::forever(vz::seq(vz::fadeTo(.25f, 2), vz::fadeIn(2))));
    auto body = addPicture("off");
    bool breathes = soul == Wing || name == std::string_view("body");
    if (breathes)
        breathe(*body);
    parts_.push_back({name, soul, light, body});
}

void Dragon::addSnoringLetters()
{
    constexpr Vec2 SNORES[] = {{574, 246}, {603, 276}, {641, 313}};
    for (int i = 0; i < 3; i++) {
        auto letter = add<vz::Label>({.at = SNORES[i], .turn = -12 + 8 * static_cast<float>(i)}, "Z",
                                     vz::TextStyle{.size = 22 + 9 * static_cast<float>(i),
                                                   .color = vz::Color(0xfffbe6),
                                                   .face = vz::Face::Serif,
                                                   .outline = 3,
                                                   .outlineColor = vz::Color(0x3f6a8a)});
        auto rises = vz::seq(vz::wait(.5f * static_cast<float>(i)), vz::fadeIn(.4f),
                             vz::spawn(vz::moveBy({10, 24}, 1.6f), vz::fadeOut(1.6f)), vz::moveTo(SNORES[i], 0),
                             vz::wait(.5f * static_cast<float>(2 - i)));
        letter->opacity = 0;
        letter->run(vz::forever(std::move(rises)));
    }
}

void Dragon::breathe(vz::Sprite& part)
{
    part.run(vz::forever(vz::seq(vz::scaleTo(1.01f, 2, vz::Ease::SineInOut), vz::scaleTo(1, 2, vz::Ease::SineInOut))));
}

void Dragon::snore()
{
    after(8 + 4 * vz::Random::get().real(), [this] {
        vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_DRAGON_SNORE);
        snore();
    });
}

void Dragon::show(const Levels& levels, int64_t chosen)
{
    for (auto& part : parts_) {
        bool isAwake = levels[static_cast<size_t>(part.soul - 1)] > 0;
        part.body->show(fmt::format("ui/dragonsoul_dragon_{}_{}", part.name, isAwake ? "on" : "off"));
        part.body->size = part.light->size = SIZE; // a new picture has brought its own size
        // The first soul has the head and the body, but only the head glows.
        part.light->visible = part.soul == chosen && part.name != std::string_view("body");
    }
}

void Dragon::celebrate()
{
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_DRAGON_STONE);
    auto burst = add<vz::Effect>({.at = center(), .z = 1}, "effects/dragon_level_up/skeleton");
    burst->scale = {3, 3};
    burst->playAndRemove();
}

/// A tap chooses the soul of the part that it hits.
bool Dragon::touched(const vz::Touch& touch)
{
    struct Zone
    {
        int64_t soul;
        vz::Rect area;
    };
    constexpr Zone ZONES[] = {{Head, {392, 90, 250, 120}},
                              {Claw, {240, 14, 150, 80}},
                              {Wing, {85, 160, 290, 270}},
                              {Wing, {420, 215, 200, 175}},
                              {Tail, {30, 20, 205, 140}}};
    if (touch.phase != vz::Touch::Ended || !touch.isTap() || !onChoose)
        return true;
    auto at = fromScreen(touch.at);
    auto zone = std::ranges::find_if(ZONES, [at](auto& each) { return each.area.contains(at); });
    if (zone != std::end(ZONES))
        onChoose(zone->soul);
    return true;
}

}
