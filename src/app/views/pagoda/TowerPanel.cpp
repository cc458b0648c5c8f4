#include "app/views/pagoda/TowerPanel.h"
#include "app/config/localized.h"
#include "app/config/tables.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/cg/ChatBubble.h"
#include "app/views/common/heads.h"
#include "app/views/common/stage.h"
#include "app/views/dungeon/BuffTipsDialog.h"
#include "message/dungeon.pb.h"
#include "table/heroes.pb.h"
#include "table/towers.pb.h"
#include "vz/Audio.h"
#include "vz/Effect.h"
#include "vz/Random.h"
#include "vz/runInstead.h"

namespace pagoda {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_PLACE = 1612, // a floor's number and what is there
    TEXT_BOX = 1613,
    TEXT_GUARD = 1618, // what a guard says
};

constexpr vz::Color PALE{0xd4deff}, GOLD{0xffe98a}, ORANGE{0xffb25a}, GREEN{0x8be07a};
constexpr int64_t WICK = 6011; // the figure of the player's companion, who carries the light
constexpr int64_t DEFAULT_FIGURE = 8041;
constexpr float GROUND = 32; // height of the ground above a floor's lower edge
constexpr float SPEED = 420;

void plate(vz::Node& on, float x, const std::string& words, vz::Color color)
{
    auto name = kit::label(on, {.at = {x, 14}, .z = 6}, words, style::LABEL.colored(color));
    on.add<vz::NinePatch>({.at = name->position, .z = 5}, "ui/name", Size{name->size.w + 56, 28});
}

/// The guard's name, or the words for a box or for buffs.
std::string encounterName(const table::PagodaFloorInfo& floor)
{
    if (paradise::isFight(floor.catalog()))
        return displayInfo(floor.model(), TYPE_HERO).name;
    return text(floor.catalog() == paradise::BOX ? TEXT_BOX : WORD_BUFF);
}

}

void TowerPanel::build()
{
    left_ = (size.w - DESIGN_SIZE.w) / 2;
    clips = true;
    touchable = true;
    onTouch = [](auto&) { return true; }; // taps don't reach what lies behind the tower
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x2a2a5a));
    world_ = add<Node>({.at = {0, FOOTER}, .anchor = {0, 0}}, size);
    footer_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, FOOTER});
    if (auto here = model_.floor())
        showFloors(*here);
    refresh();
    listen(model_.events, ParadiseModel::PARADISE_CHANGED, &TowerPanel::refresh);
    if (player_ && (model_.status() == paradise::DEFEATED || model_.status() == paradise::GIVEN_UP))
        player_->playAction("weak");
}

float TowerPanel::mirrored(int64_t floor, float x) const
{
    return floor % 2 ? left_ + x : size.w - left_ - x;
}

// --- the floors

void TowerPanel::showFloors(const table::PagodaFloorInfo& here)
{
    world_->removeChildren();
    world_->position = {0, FOOTER};
    player_ = nullptr;
    auto floors = paradise::floorsOf(here.chapter());
    // The floor below and the two above are in sight.
    for (auto floor : floors)
        if (int64_t above = floor->floor() - here.floor(); above >= -1 && above <= 2)
            showFloor(*floor, static_cast<int>(above));
    if (here.floor() == std::ssize(floors)) { // the roof, under the open sky
        auto sky = world_->add<vz::Sprite>({.at = {size.w / 2, size.h - FOOTER}, .anchor = {.5f, 1}, .z = -1},
                                           "ui/bg_paradise");
        sky->size = sky->size * std::max(1.f, size.w / std::max(sky->size.w, 1.f));
    }
    showPlayer(here);
}

/// `above` counts from the player's floor.
void TowerPanel::showFloor(const table::PagodaFloorInfo& floor, int above)
{
    int z = above == 0 ? 1 : 0; // in front of the next floor, since its guard may be taller than a floor
    auto made = world_->add<Node>({.at = {0, FLOOR * static_cast<float>(above)}, .anchor = {0, 0}, .z = z},
                                  Size{size.w, FLOOR});
    auto picture = made->add<vz::Sprite>({.at = made->center(), .z = -2},
                                         above > 0 ? "ui/paradise_floor_off" : "ui/paradise_floor_on");
    float wide = std::max(1.f, size.w / std::max(1.f, picture->pictureSize().w));
    picture->scale = {floor.floor() % 2 ? wide : -wide, 1};
    if (above > 0)
        made->add<vz::ColorRect>({.anchor = {0, 0}, .z = -1}, made->size, vz::Color(0x1a1a5a, 60));
    if (above == 0 || above == 1)
        showEncounter(*made, floor, above == 0);
}

/// Adds what waits on a floor: a guard, a box, or lamps that stand for buffs.
void TowerPanel::showEncounter(Node& on, const table::PagodaFloorInfo& floor, bool isHere)
{
    constexpr float MIDDLE = 568, STAIRS = 742;
    // The player's floor is empty after the climb, and while he still gets the boxes and buffs of skipped floors.
    bool isEmpty = isHere && (model_.isSweeping() || model_.isOver());
    bool isFight = paradise::isFight(floor.catalog());
    float x = mirrored(floor.floor(), isFight ? STAIRS : MIDDLE);
    auto what = isEmpty ? std::string() : encounterName(floor);
    plate(on, x, text(TEXT_PLACE, {floor.floor(), what}), isHere ? ORANGE : PALE);
    if (isHere)
        encounterX_ = x;
    if (isEmpty)
        return;
    auto light = on.add<vz::Sprite>({.at = {x, 100}, .z = -1}, "ui/glow_soft_gold");
    light->size = {300, 240};
    light->opacity = isHere ? .9f : .6f;
    if (isFight)
        showGuard(on, floor, x, isHere);
    else
        showBoxOrLamps(on, x, floor.catalog() == paradise::BOX, isHere);
}

/// Adds a box, or three lamps that stand for the buffs to choose from.
void TowerPanel::showBoxOrLamps(Node& on, float x, bool isBox, bool isHere)
{
    auto button =
        on.add<vz::Button>({.at = {x, GROUND + 60}, .z = 2}, vz::Button::Options{.picture = "", .size = {150, 130}});
    if (isBox)
        button->face()->add<vz::Sprite>({.at = {75, 62}}, "ui/item_box_4")->size = {128, 128};
    else
        for (int i = 0; i < 3; i++)
            button->face()->add<vz::Sprite>({.at = {25 + 50 * static_cast<float>(i), i == 1 ? 44.f : 36.f}},
                                            "ui/paradise_skylamp");
    button->onClick = [this, isHere] {
        if (isHere)
            onEncounter();
    };
}

/// Adds the guard, who says something if the player has come to this floor.
void TowerPanel::showGuard(Node& on, const table::PagodaFloorInfo& floor, float x, bool isHere)
{
    auto guard = on.add<Role>({.at = {x, GROUND}, .z = 2}, imageOfHero(floor.model(), DEFAULT_FIGURE), 1.3f);
    guard->faceAt(mirrored(floor.floor(), 0));
    guard->playAction("fidle"); // ready to fight
    guard->gray = !isHere;
    if (!isHere)
        return;
    guard->onClick = [this] { onEncounter(); };
    auto lines = app.configUtils->getVariable("PAGODA_BOSS_WORD").texts();
    bool isBoss = floor.catalog() == paradise::BOSS && !lines.empty();
    after(.5, [this, guard = vz::Ref<Role>(guard),
               line = isBoss ? localized(vz::Random::get().oneOf(lines)) : text(TEXT_GUARD)] {
        if (!guard)
            return;
        constexpr float OUTWARDS = 52; // keeps the name on the next floor visible
        float aside = guard->position.x > size.w / 2 ? OUTWARDS : -OUTWARDS;
        add<cg::ChatBubble>({.z = 2}, *guard, Vec2{aside, 192})->talk(line, cg::ChatBubble::Speech);
    });
}

void TowerPanel::showPlayer(const table::PagodaFloorInfo& here)
{
    constexpr float HOME = 262, BESIDE = 400;
    playerX_ = mirrored(here.floor(), HOME);
    auto model = app.configUtils->getHeroModelInfo(app.role().getPlayerModel());
    player_ = world_->add<Role>({.at = {playerX_, GROUND}, .z = 3},
                                imageOfHero(model ? model->hero_entry() : 0, DEFAULT_FIGURE), 1.35f);
    player_->faceAt(encounterX_);
    player_->touchable = false;
    auto wick = world_->add<Role>({.at = {mirrored(here.floor(), BESIDE), GROUND}, .z = 2}, WICK, 1.3f);
    wick->faceAt(encounterX_);
    wick->touchable = false;
    plate(*world_, playerX_, app.role().getNickName(), GOLD);
}

// --- the figure's ways

void TowerPanel::goCall(std::function<void()> call)
{
    constexpr float BEFORE = 130;
    if (isClimbing_) // the player can tap again
        return;
    if (!player_)
        return call();
    float to = encounterX_ + (playerX_ < encounterX_ ? -BEFORE : BEFORE);
    if (std::abs(player_->position.x - to) < 1)
        return call();
    player_->moveTo({to, GROUND}, SPEED, std::move(call));
}

/// The player's figure walks back to where it came from.
void TowerPanel::playerRoleBackCall()
{
    if (player_)
        player_->moveTo({playerX_, GROUND}, SPEED, [this] { player_->faceAt(encounterX_); });
}

/// The team has been revived: its figure gets up.
void TowerPanel::reliveCall()
{
    refresh();
    if (!player_)
        return;
    player_->playAction("idle");
    player_->add<vz::Effect>({.at = {player_->size.w / 2, 60}, .z = 10}, "effects/effect_ui_what_up/skeleton")
        ->playAndRemove();
}

void TowerPanel::lightUp()
{
    vz::Audio::get().play("Mode_Lamp_Lit");
    auto flash = add<vz::ColorRect>({.at = {0, FOOTER}, .anchor = {0, 0}, .z = 2}, Size{size.w, FLOOR},
                                    vz::Color(0xfff0b0, 150));
    flash->run(vz::seq(vz::fadeOut(.3f), vz::removeSelf()));
}

void TowerPanel::scrollToNewFloor()
{
    // The panel is new and already shows the next floor, so the tower starts one floor too high and sinks to its place.
    world_->position.y = FOOTER + FLOOR;
    runInstead(*world_, vz::seq(vz::moveTo({0, FOOTER}, .6f, vz::Ease::SineInOut), vz::call([this] { lightUp(); })));
}

void TowerPanel::toNextFloor()
{
    constexpr float SINKS = .6f, STAIRS = 1040;
    auto next = model_.floor(); // the model is there already, the figure isn't
    refresh();
    if (!next || !player_)
        return;
    isClimbing_ = true;
    float stairs = mirrored(next->floor() - 1, STAIRS);
    player_->moveTo({stairs, GROUND + 40}, 2 * SPEED, [this, next] {
        vz::Audio::get().play("Mode_Upstairs");
        auto arrive = [this, next] {
            showFloors(*next);
            lightUp();
            isClimbing_ = false;
        };
        runInstead(*world_, vz::seq(vz::moveTo({0, FOOTER - FLOOR}, SINKS, vz::Ease::SineInOut), vz::call(arrive)));
    });
}

// --- the lower edge

void TowerPanel::refresh()
{
    footer_->removeChildren();
    auto here = model_.floor();
    if (!here)
        return;
    footer_->add<vz::NinePatch>({.at = {size.w / 2, FOOTER + 2}, .anchor = {.5f, 1}}, "ui/bottom", Size{size.w, 96});
    footer_->add<vz::Sprite>({.at = {38, 36}}, "ui/star_small_on")->size = {48, 48};
    kit::label(*footer_, {.at = {76, 34}}, std::to_string(model_.climb().star_rest()), style::LABEL.sized(26));
    showBuffs();
    showRemainingFloors(*here);
    showButtons(*here);
}

void TowerPanel::showBuffs()
{
    constexpr int64_t BLUE = 3; // the quality whose frames have this colour
    float x = 122;
    auto& buffs = model_.climb().buffs();
    float pitch = buffs.size() > 3 ? 180.f / static_cast<float>(buffs.size()) : 62;
    for (auto& buff : buffs) {
        auto icon = footer_->add<vz::Button>({.at = {x, 45}}, vz::Button::Options{.picture = "", .size = {50, 50}});
        kit::framedIcon(*icon->face(), dungeon::BuffTipsDialog::pictureOf(buff.catalog()), BLUE);
        kit::label(*footer_, {.at = {x, 13}, .z = 2}, fmt::format("+{}%", buff.buff_value()),
                   style::LABEL.sized(15).colored(GREEN));
        icon->onClick = [this, icon] {
            std::vector<msg::ClientDungeonBuff> all;
            for (auto& each : model_.climb().buffs()) {
                all.emplace_back().set_catalog(each.catalog());
                all.back().set_value(each.buff_value());
            }
            vz::make<dungeon::BuffTipsDialog>(std::move(all))->open(icon->onScreen(icon->center()));
        };
        x += pitch;
    }
}

void TowerPanel::showRemainingFloors(const table::PagodaFloorInfo& here)
{
    constexpr float LEFT = 320, BUTTONS = 450; // room for what stands on both sides
    constexpr int64_t VIOLET = 4;              // the quality whose frames have this colour
    float length = size.w - LEFT - BUTTONS;
    auto floors = paradise::floorsOf(here.chapter());
    auto all = static_cast<float>(std::max<size_t>(1, floors.size()));
    bool isAtTop = model_.status() == paradise::FIRST_TOP || model_.status() == paradise::TOP;
    auto bar = kit::bar(*footer_, {.at = {LEFT + length / 2, 32}}, kit::Bar::Experience, {length, 24});
    bar->setPercent(100 * static_cast<float>(isAtTop ? here.floor() : here.floor() - 1) / all);
    for (auto floor : floors) {
        if (floor->catalog() != paradise::BOSS)
            continue;
        float x = LEFT + length * static_cast<float>(floor->floor()) / all;
        auto head = footer_->add<HeroIcon>({.at = {x, 44}, .z = 1},
                                           HeroIcon::Data{.entry = floor->model(), .quality = VIOLET}, 46.f);
        head->gray = floor->floor() < here.floor();
        kit::label(*footer_, {.at = {x, 12}, .z = 2}, std::to_string(floor->floor()), style::LABEL.sized(16));
    }
}

void TowerPanel::showButtons(const table::PagodaFloorInfo& here)
{
    int64_t word = model_.status() == paradise::DEFEATED ? WORD_PAGODA_REVIVE
                   : model_.isOver()                     ? WORD_PAGODA_LEAVE
                   : model_.isSweeping()                 ? WORD_FAST_CLIMB
                   : paradise::isFight(here.catalog())   ? WORD_CHALLENGE
                   : here.catalog() == paradise::BOX     ? WORD_PAGODA_OPEN_BOX
                                                         : WORD_PAGODA_CHOOSE_BUFF;
    kit::button(
        *footer_, {.at = {size.w - 133, 36}}, text(word), kit::ButtonKind::Yellow, [this] { onEncounter(); }, 238);
    if (model_.canSweep())
        kit::dot(*kit::button(
            *footer_, {.at = {size.w - 344, 36}}, text(WORD_FAST_CLIMB), kit::ButtonKind::Small, [this] { onSweep(); },
            150));
    else if (!model_.isSweeping() && !model_.isOver())
        kit::button(
            *footer_, {.at = {size.w - 344, 36}}, text(WORD_PAGODA_LEAVE), kit::ButtonKind::Small,
            [this] { onGiveUp(); }, 150);
}

void TowerPanel::onEncounter()
{
    if (model_.isOver())
        return onGiveUp();
    if (model_.isSweeping())
        return onSweep();
    model_.floorRenderCall(); // opens what waits on the floor or, after a defeat, the offer to revive
}

}
