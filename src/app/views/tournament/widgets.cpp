#include "app/views/tournament/widgets.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/stage.h"
#include "app/views/tournament/panels.h"
#include "table/heroes.pb.h"
#include "vz/Date.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace tournament {

namespace {

constexpr int64_t TEXT_DATE = 9506012;

}

Mount::Mount(Model model) : Node(vz::Stage::get().size), model_(std::move(model)) {}

void Mount::build()
{
    anchor = {0, 0};
    scene_ = addDesignNode(*this);
    footer_ = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 5}, "ui/bottom", Size{size.w, 84});
}

void Mount::showFooter()
{
    footerButton(*footer_, 52, "ui/func_rules", WORD_MATCH_RULES, [] { openRules(); });
    footerButton(*footer_, 144, "ui/func_gift", WORD_MATCH_PRIZES, [] { vz::make<RewardReViewPanel>()->open(); });
}

vz::TabGroup<int>* Mount::showTabs(const std::function<std::string(int tab)>& nameOf)
{
    add<vz::NinePatch>({.at = {size.w / 2, size.h}, .anchor = {.5f, 1}, .z = 4}, "ui/ribbon_bar", Size{size.w, 76});
    auto tabs = add<vz::TabGroup<int>>({.at = {272, size.h - 58}, .z = 6}, vz::TabGroup<int>::Options{.gap = 6},
                                       [nameOf](int tab, int) { return kit::topTab(nameOf(tab), 126); });
    tabs->onLook = kit::styleTab;
    return tabs;
}

void Mount::showHarbour(Vec2 middle, float zoom)
{
    struct Boat
    {
        const char* color;
        Vec2 waterline; // from the middle of the picture
        float scale;
        Side looksFrom;
    };
    constexpr Boat BOATS[] = {{"red", {-309, -21}, .74f, LEFT},
                              {"blue", {311, -21}, .74f, RIGHT},
                              {"gold", {-488, -76}, 1.1f, LEFT},
                              {"red", {488, -76}, 1.1f, RIGHT}};
    auto land = scene_->add<Node>({.at = middle, .z = -10, .scale = std::max(zoom, 1 / scene_->scale.x)});
    constexpr Size PICTURE{1280, 720};
    float reach = size.w / 2 + std::abs(middle.x - DESIGN_SIZE.w / 2); // to the farther edge of the screen
    auto pier = land->add<vz::Sprite>({.scale = std::max(1.f, 2 * reach / PICTURE.w / zoom)}, "ui/bg_melee");
    float seconds = 1.6f;
    for (auto& boat : BOATS) {
        auto hull = pier->add<vz::Sprite>({.at = pier->center() + boat.waterline, .anchor = {.5f, .04f}},
                                          fmt::format("ui/melee_boat_{}", boat.color));
        hull->scale = {boat.looksFrom == LEFT ? boat.scale : -boat.scale, boat.scale};
        seconds += .23f; // each boat sways at its own speed
        hull->run(vz::forever(vz::seq(
            vz::spawn(vz::rotateTo(2, seconds, vz::Ease::SineInOut), vz::moveBy({0, 3}, seconds, vz::Ease::SineInOut)),
            vz::spawn(vz::rotateTo(-2, seconds, vz::Ease::SineInOut),
                      vz::moveBy({0, -3}, seconds, vz::Ease::SineInOut)))));
    }
    for (float x : {-348.f, 352.f}) {
        auto flags = land->add<vz::Sprite>({.at = {x, 264}, .scale = 1.15f}, "ui/melee_flags");
        flags->run(vz::forever(
            vz::seq(vz::rotateTo(.8f, 1.3f, vz::Ease::SineInOut), vz::rotateTo(-.8f, 1.3f, vz::Ease::SineInOut))));
    }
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
    constexpr float FAR = 10000;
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
    ground->cascades = false;
    auto label = kit::label(*ground, {.at = ground->center()}, words, style::LABEL.sized(20).colored(GOLD));
    label->shrinkTo(width - 24, 12);
    return label;
}

}
