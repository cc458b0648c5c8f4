#include "app/views/campaign/ChapterGround.h"
#include <fmt/format.h>
#include <map>

namespace campaign {

using vz::Vec2;

namespace {

/// A rotating part, such as a wheel. A negative time turns it to the left.
struct RotatingPart
{
    int64_t background;
    const char* picture;
    Vec2 middle;
    float width;
    float seconds;
};
constexpr RotatingPart ROTATING_PARTS[] = {{11000, "ui/map_sails", {80, 491}, 108, 12},
                                           {13000, "ui/map_sails", {330, 460}, 236, 8},
                                           {14000, "ui/map_gear", {726, 506}, 120, 10},
                                           {14000, "ui/map_gear", {648, 470}, 84, -7}};

constexpr int64_t TOWN_GATE = 10000, IRON_VALLEY = 14000, FROST_PLAIN = 18000, COLD_PASS = 24000, ASH_VALLEY = 25000;

vz::Sprite* addPicture(vz::Node& on, const char* picture, Vec2 middle, float width)
{
    auto sprite = on.add<vz::Sprite>({.at = middle}, picture);
    sprite->size = sprite->size * (width / std::max(sprite->size.w, 1.f));
    return sprite;
}

void hangLamp(vz::Node& on)
{
    constexpr auto SWING = vz::Ease::SineInOut;
    auto lamp = addPicture(on, "ui/map_lamp", {446, 474}, 190);
    lamp->run(vz::seq(vz::moveBy({3, 0}, 1, SWING),
                      vz::forever(vz::seq(vz::moveBy({-6, 0}, 2, SWING), vz::moveBy({6, 0}, 2, SWING)))));
}

void addSmoke(vz::Node& on, Vec2 chimney, float width, float later)
{
    constexpr float RISES = 30, SECONDS = 4;
    auto cloud = addPicture(on, "ui/map_smoke", chimney, width);
    cloud->opacity = 0;
    auto rise = vz::tween(SECONDS, [chimney](vz::Node& node, float part) {
        node.position = chimney + Vec2{0, RISES * part};
        node.opacity = std::min({1.f, 5 * part, 2 * (1 - part)});
    });
    cloud->run(vz::seq(vz::wait(later), vz::forever(std::move(rise))));
}

/// Adds falling snow or ash. Each flake has its own path.
void addFlakes(vz::Node& on, vz::Color color)
{
    constexpr int COUNT = 40;
    constexpr float HEIGHT = 640, SWAY = 26;
    constexpr float GOLDEN = .618034f; // its multiples spread the flakes evenly
    for (int i = 0; i < COUNT; i++) {
        float x = std::fmod(static_cast<float>(i) * GOLDEN, 1.f) * ChapterGround::WIDTH;
        float width = 9 + i % 5 * 3.f, seconds = 26 - width; // large flakes are near, so they fall faster
        float ahead = static_cast<float>(i) / COUNT;
        auto flake = on.add<vz::Sprite>({}, "ui/fx_smoke");
        flake->size = {width, width};
        flake->tint = color;
        flake->run(vz::forever(vz::tween(seconds, [x, ahead](vz::Node& node, float part) {
            float fallen = std::fmod(part + ahead, 1.f);
            node.position = {x + SWAY * std::sin(12 * fallen), HEIGHT * (1 - fallen)};
        })));
    }
}

}

ChapterGround::ChapterGround(int64_t background)
    : Sprite(fmt::format("image/configImage/chapterBg/{}", background)), background_(background)
{}

void ChapterGround::build()
{
    // On the widest phones its mirror image continues it, mostly behind the chosen stage's details.
    add<vz::Sprite>({.at = {2 * WIDTH, 0}, .anchor = {0, 0}, .z = -1}, path())->scale.x = -1;
    for (auto& part : ROTATING_PARTS)
        if (part.background == background_)
            addPicture(*this, part.picture, part.middle, part.width)
                ->run(vz::forever(vz::rotateBy(part.seconds > 0 ? 360 : -360, std::abs(part.seconds))));
    if (background_ == TOWN_GATE)
        hangLamp(*this);
    if (background_ == IRON_VALLEY) {
        addSmoke(*this, {488, 530}, 50, 0);
        addSmoke(*this, {272, 442}, 46, 1.5f);
    }
    if (background_ == FROST_PLAIN || background_ == COLD_PASS)
        addFlakes(*this, vz::Color(0xffffff));
    if (background_ == ASH_VALLEY)
        addFlakes(*this, vz::Color(0x8f9cc8));
}

const std::vector<Vec2>& ChapterGround::stagePositionsOn(int64_t background)
{
    // clang-format off
    static const std::map<int64_t, std::vector<Vec2>> PLACES{
        // the heroes' dreams: a light, a strange and a dark background
        {1, {{100, 162}, {262, 148}, {424, 178}, {590, 160}, {716, 248}, {530, 348}}},
        {2, {{104, 170}, {276, 232}, {440, 162}, {622, 216}, {446, 348}, {680, 378}}},
        {3, {{104, 166}, {262, 152}, {424, 178}, {596, 164}, {512, 298}, {676, 350}}},
        // the chapters of the campaign
        {10000, {{176, 152}, {318, 200}, {448, 304}, {534, 176}, {716, 308}}},
        {11000, {{96, 132}, {284, 130}, {432, 138}, {664, 170}, {600, 262}, {300, 252}, {654, 408}}},
        {12000, {{100, 156}, {286, 256}, {452, 164}, {622, 188}, {508, 322}, {668, 404}}},
        {13000, {{110, 150}, {256, 216}, {406, 312}, {500, 178}, {650, 224}, {676, 412}}},
        {14000, {{134, 154}, {286, 214}, {450, 142}, {604, 176}, {500, 302}, {690, 392}}},
        {15000, {{112, 148}, {262, 204}, {430, 144}, {600, 170}, {712, 264}, {548, 334}, {392, 412}}},
        {16000, {{92, 144}, {214, 176}, {350, 144}, {484, 178}, {616, 150}, {744, 222}, {590, 268}, {464, 292}, {320, 290}, {400, 414}}},
        {17000, {{84, 140}, {214, 162}, {346, 140}, {474, 166}, {606, 148}, {716, 168}, {784, 288}, {628, 300}, {452, 336}, {600, 434}}},
        {18000, {{92, 146}, {196, 220}, {108, 300}, {236, 362}, {398, 318}, {530, 220}, {690, 160}, {640, 350}}},
        {19000, {{92, 144}, {232, 172}, {372, 142}, {520, 172}, {690, 194}, {560, 306}, {372, 380}}},
        {20000, {{104, 152}, {250, 220}, {392, 178}, {540, 236}, {380, 342}, {664, 390}}},
        {21000, {{96, 152}, {236, 204}, {392, 160}, {560, 206}, {704, 274}, {500, 368}}},
        {22000, {{100, 162}, {226, 232}, {376, 178}, {530, 160}, {704, 202}, {560, 340}}},
        {23000, {{92, 144}, {212, 174}, {338, 144}, {464, 174}, {598, 150}, {738, 200}, {660, 272}, {500, 288}, {300, 348}}},
        {24000, {{110, 148}, {330, 152}, {580, 166}, {360, 256}, {190, 298}, {440, 372}}},
        {25000, {{96, 154}, {242, 220}, {392, 162}, {556, 210}, {420, 328}, {676, 394}}},
        {26000, {{96, 162}, {262, 178}, {440, 154}, {640, 190}, {556, 310}, {350, 368}}},
        {27000, {{96, 160}, {246, 210}, {348, 146}, {594, 194}, {424, 328}, {640, 388}}},
        {28000, {{84, 154}, {208, 170}, {334, 146}, {464, 170}, {610, 178}, {738, 242}, {636, 290}, {430, 318}, {560, 390}}},
    };
    // clang-format on
    static const std::vector<Vec2> NOWHERE;
    auto found = PLACES.find(background);
    return found == PLACES.end() ? NOWHERE : found->second;
}

}
