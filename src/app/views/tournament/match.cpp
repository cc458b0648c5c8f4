#include "app/views/tournament/match.h"
#include "app/config/texts.h"
#include "app/models/RoleBase.h"
#include "vz/Date.h"
#include "vz/Text.h"

namespace tournament {

namespace {

constexpr int64_t TEXT_DATE = 9506012;

}

vz::Label* ink(Node& on, Vec2 at, const std::string& words, float size, vz::Color color, Side side)
{
    return kit::label(on, {.at = at, .anchor = {side == LEFT ? 0.f : 1.f, .5f}}, words,
                      style::PAPER.sized(size).colored(color));
}

vz::Button* replayButton(Node& on, Vec2 at, std::function<void()> click)
{
    auto film =
        on.add<vz::Button>({.at = at, .z = 3}, vz::Button::Options{.picture = "ui/func_replay", .size = {52, 52}});
    film->onClick = std::move(click);
    return film;
}

std::string clockText(int64_t time)
{
    return vz::dateText("%H:%M", vz::localDate(time));
}

std::string dateOf(int64_t time)
{
    auto date = vz::localDate(time);
    return text(TEXT_DATE, {date.month, date.day});
}

vz::Ptr<PlayerHeadIcon> headOf(const msg::Fighter& fighter, float width)
{
    return vz::make<PlayerHeadIcon>(PlayerHeadIcon::Data{.avatar = fighter.avatar(), .frame = fighter.frame()}, width);
}

std::string powerText(int64_t power)
{
    return vz::numberSwitch(static_cast<double>(power));
}

Role* showFighter(Node& on, Vec2 feet, const msg::Fighter& fighter, Side side, float zoom)
{
    constexpr float FAR = 10000; // a place to look at, far beyond the screen
    on.add<vz::Sprite>({.at = feet, .z = -1}, side == LEFT ? "ui/fx_ring_stand_blue" : "ui/fx_ring_stand_red")->size =
        Size{168, 63} * zoom;
    auto role = on.add<Role>({.at = feet, .anchor = {.5f, 0}}, imageOfHero(fighter.avatar()), FIGURE * zoom);
    role->faceAt(side == LEFT ? FAR : -FAR);
    role->touchable = false;
    bool isOwn = fighter.id() == app.role().getRoleId();
    auto name = on.add<vz::NinePatch>({.at = feet - Vec2{0, 24}, .z = 2}, "ui/name", Size{160, 28});
    kit::label(*name, {.at = name->center()}, fighter.name(), style::LABEL.colored(isOwn ? GOLD : style::CREAM))
        ->shrinkTo(132, 12);
    return role;
}

vz::Label* showVersus(Node& on, Vec2 at, float size)
{
    auto look = style::TITLE.sized(size).colored(vz::Color(0xffe27a));
    look.outline = size * .11f;
    look.outlineColor = vz::Color(0x7a1734);
    return kit::label(on, {.at = at, .z = 3}, "VS", look);
}

vz::Label* plate(Node& on, const vz::Place& place, const std::string& words, float width)
{
    auto ground = kit::field(on, place, {width, 42}, .8f);
    ground->cascades = false; // the words stay opaque
    auto label = kit::label(*ground, {.at = ground->center()}, words, style::LABEL.sized(20).colored(GOLD));
    label->shrinkTo(width - 24, 12);
    return label;
}

}
