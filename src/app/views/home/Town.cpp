#include "app/views/home/Town.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/home.h"
#include "app/manager/screens/heroes.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/stage.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Effect.h"
#include "vz/Random.h"
#include "vz/Stage.h"
#include "vz/ranges.h"

namespace home {

using vz::Size;
using vz::Vec2;

namespace {

constexpr int SKY = 1601, METEOR = 1602, IDLE = 3045; // tags
constexpr float SPEED = 450, LEAVING_SPEED = 500;
constexpr float FIGURE_SCALE = 1.3f; // compared with the figures in a fight
constexpr Vec2 TOWER{410, 575};      // the top of the left tower in the picture

float random(float from, float to)
{
    return from + (to - from) * static_cast<float>(vz::Random::get().real());
}

}

void Town::build()
{
    size = vz::Stage::get().size;
    background_ = add<vz::Sprite>({.at = center(), .z = -20000});
    flag_ = background_->add<vz::Effect>({.at = TOWER}, "effects/effect_flag/skeleton");
    flag_->play("skill0", vz::LOOPS);
    smoke_ = add<Node>({.at = center(), .z = 9990});
    sky_ = add<Node>({.anchor = {0, 0}, .z = 9980}, size);
    for (auto [picture, at] : {std::pair("effects/effect_zctx_smoke_2/skeleton", Vec2{-312, 97}),
                               std::pair("effects/effect_zctx_smoke_1/skeleton", Vec2{-333, 102})})
        smoke_->add<vz::Effect>({.at = at}, picture)->play("effect", vz::LOOPS);
    // Figures further back are smaller, and drawn behind the others.
    everyFrame([this](float) {
        for (auto& [place, role] : roles_) {
            role->setDepthScale(getZScaleByY(role->position.y));
            role->z = getZOrderByY(role->position.y);
        }
    });
}

float Town::getZScaleByY(float y)
{
    return std::max(0.f, 1 - (y - vz::Stage::get().size.h / 2 + 225) / 200);
}

// --- the hours of the day

/// The town's time is that of UTC+8, wherever the player is.
Town::Hour Town::getBgType()
{
    constexpr int64_t ZONE = 8 * vz::HOUR;
    int64_t hour = (vz::Clock::get().serverTime() + ZONE) % vz::DAY / vz::HOUR;
    return hour < 5 || hour >= 19 ? Night : hour < 7 ? Dawn : hour < 17 ? Day : Dusk;
}

void Town::showDecorates(Hour hour)
{
    constexpr const char* PICTURES[] = {"home_dawn", "home_day", "home_dark", "home_night"};
    constexpr const char* MUSIC[] = {UI_EFFECT_MUSIC::CITY_DAWN, UI_EFFECT_MUSIC::CITY_DAY, UI_EFFECT_MUSIC::CITY_DUSK,
                                     UI_EFFECT_MUSIC::CITY_NIGHT};
    constexpr int64_t NEWCOMER = 8; // up to this level, the dawn's music plays all day
    int index = hour - 1;           // hours count from 1
    background_->show(fmt::format("image/common/bg/{}.jpg", PICTURES[index]));
    auto picture = background_->pictureSize();
    float cover = std::max(size.w / std::max(picture.w, 1.f), size.h / std::max(picture.h, 1.f));
    background_->scale = {cover, cover};
    bool isNewcomer = app.role().getRoleLevel() <= NEWCOMER;
    vz::Audio::get().playMusic(isNewcomer ? UI_EFFECT_MUSIC::CITY_DAWN : MUSIC[index]);
    smoke_->visible = hour == Dawn || hour == Dusk;
    flag_->tint = hour == Night ? vz::Color(0x7b7b7b) : vz::Color();
    showSky(hour);
}

void Town::showSky(Hour hour)
{
    stop(SKY);
    stop(METEOR);
    sky_->removeChildren();
    if (hour == Night) {
        run(vz::forever(vz::seq(vz::wait(1), vz::call([this] { showStars(); }))), SKY);
        run(vz::seq(vz::wait(random(1, 21)), vz::call([this] { showMeteor(); })), METEOR);
    } else if (hour != Dusk) {
        run(vz::forever(vz::seq(vz::wait(3), vz::call([this] { showBirds(); }))), SKY);
    }
}

void Town::showMeteor()
{
    auto meteor =
        sky_->add<vz::Effect>({.at = center() + Vec2{random(-300, 300), random(200, 400)}, .turn = random(0, 45)},
                              "effects/new_effect_zc_meteor/skeleton");
    float scale = random(.5f, 1.5f);
    meteor->scale = {random(0, 1) < .5f ? scale : -scale, scale};
    meteor->playAndRemove();
}

/// Called every second of the night. Mostly no star twinkles, sometimes one or two.
void Town::showStars()
{
    constexpr int COUNTS[] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2}; // all equally likely
    int stars = vz::Random::get().oneOf(COUNTS);
    for (int i = 0; i < stars; i++)
        sky_->add<vz::Effect>({.at = {random(0, size.w), random(size.h / 2 + 100, size.h)}, .scale = random(.2f, 1)},
                              "effects/new_effect_zc_star/skeleton")
            ->playAndRemove();
}

void Town::showBirds()
{
    constexpr int CHANCES[] = {22, 5, 4, 3, 1}; // of no bird, one bird, two birds ...
    auto birds = vz::Random::get().draw(CHANCES, std::identity()) - std::begin(CHANCES);
    for (; birds > 0; birds--)
        sky_->delay(random(0, 3), [this] {
            bool isHigh = random(0, 1) < .5f;
            float scale = 1 + random(-.35f, .35f);
            auto bird = sky_->add<vz::Effect>({.at = center() + Vec2{0, isHigh ? random(300, 400) : random(70, 150)}},
                                              isHigh ? "effects/effect_zctx_bird_2/skeleton"
                                                     : "effects/effect_zctx_bird/skeleton");
            bird->scale = {random(0, 1) < .5f ? scale : -scale, scale};
            bird->playAndRemove();
        });
}

// --- the heroes

void Town::createHeroList()
{
    line_ = app.role().getLineInfo();
    sendFormerHeroesAway();
    rankHeroes();
    next_ = 0;
    arrivalTimer_ = every(.1, [this] { createOneHero(); });
}

/// Figures whose heroes have left the line-up walk off over the nearer edge of the screen. The others stay.
void Town::sendFormerHeroesAway()
{
    staying_.clear();
    for (auto [place, role] : std::exchange(roles_, {}))
        if (vz::contains(line_, role->hero_entry)) {
            staying_[role->hero_entry] = role; // for `createOneHero`, which gives it its new place
            roles_[place] = role;              // until then it is still found under the old one
        } else {
            float edge = role->position.x > size.w / 2 ? size.w + 150 : -150;
            role->moveTo({edge, role->position.y}, LEAVING_SPEED, [role = role] { role->remove(); });
        }
}

/// The best heroes get the places in front.
void Town::rankHeroes()
{
    std::vector<const HeroModel*> heroes;
    for (int64_t entry : line_)
        if (auto hero = entry ? app.role().getHeroByHeroEntry(entry) : nullptr)
            heroes.push_back(hero);
    std::ranges::sort(heroes, std::greater(),
                      [](auto hero) { return std::tuple(hero->quality(), hero->ability(), hero->entry()); });
    ranks_.clear();
    for (auto hero : heroes)
        ranks_.emplace(hero->entry(), static_cast<int>(ranks_.size()));
}

/// Where the hero with this rank stands, relative to the middle.
Vec2 Town::standOf(int rank) const
{
    auto offsets = app.configUtils->getVariable("LOCAL_POS_OFF_LIST").pairs();
    auto place = static_cast<size_t>(rank);
    if (place >= offsets.size() || offsets[place].size() < 2)
        return {};
    constexpr float CONTROLS = 400; // keeps clear of the buttons on narrow screens
    float narrower = std::min(1.f, (size.w - CONTROLS) / (DESIGN_SIZE.w - CONTROLS));
    return {narrower * static_cast<float>(offsets[place][0]), static_cast<float>(offsets[place][1])};
}

/// Lets the next hero of the line-up walk to the place that the rank gives. One hero at a time, so that the screen
/// opens at once.
void Town::createOneHero()
{
    bool haveAllCome = next_ == line_.size();
    if (haveAllCome) {
        arrivalTimer_.stop();
        return updateHeroRedPot();
    }
    int64_t entry = line_[next_++];
    int place = static_cast<int>(next_); // in the line-up, from 1
    auto hero = entry ? app.role().getHeroByHeroEntry(entry) : nullptr;
    if (!hero)
        return;
    Vec2 fromMiddle = standOf(ranks_[entry]);
    auto stays = staying_.find(entry);
    auto role = stays != staying_.end() ? stays->second : addRole(*hero, fromMiddle);
    roles_[place] = role;
    setRoleName(*role);
    role->stop(IDLE);
    role->moveTo(center() + fromMiddle, SPEED + random(0, 200), [this, role] {
        role->faceAt(role->position.x + 1); // to the right
        goIdle(*role);
    });
}

/// Adds a figure beyond the nearer edge of the screen, at the height of its place.
Role* Town::addRole(const HeroModel& hero, Vec2 fromMiddle)
{
    constexpr float OUTSIDE = 150, SPREAD = .8f;
    float edge = fromMiddle.x < 0 ? -OUTSIDE : size.w + OUTSIDE;
    float y = center().y + fromMiddle.y;
    Vec2 from{edge + SPREAD * fromMiddle.x, y}; // who stands further out starts further out: all walk about as far
    auto role = add<Role>({.at = from, .z = getZOrderByY(y)}, hero, FIGURE_SCALE);
    role->onClick = [entry = hero.entry()] { app.scene->pushView(HERO_VIEW, {.hero_entry = entry}); };
    return role;
}

/// The figure stands still for a while, makes one of two gestures, and so on.
void Town::goIdle(Role& role)
{
    role.playAction("idle");
    float rest = std::floor(random(8, 21)); // 8 to 20 whole seconds
    role.run(vz::seq(vz::wait(rest), vz::call([this, &role] {
                         bool isEvenSecond = vz::Clock::get().serverTime() % 2 == 0; // as good as chance
                         role.playAction(isEvenSecond ? "style" : "idle1", vz::ONCE, [this, &role] { goIdle(role); });
                     })),
             IDLE);
}

Role* Town::getRoleByHeroEntry(int64_t hero) const
{
    auto found = std::ranges::find_if(roles_, [&](auto& role) { return role.second->hero_entry == hero; });
    return found == roles_.end() ? nullptr : found->second;
}

/// Without `dot`, the red dot stays as it is.
void Town::setRoleName(Role& role, std::optional<bool> dot)
{
    auto hero = app.role().getHeroByHeroEntry(role.hero_entry);
    if (!hero)
        return;
    auto name = text(hero->info().name());
    if (hero->grade() > 0)
        name += fmt::format("+{}", hero->grade());
    role.showText(name, style::quality(static_cast<int>(hero->quality())));
    if (dot)
        role.showRedPot(*dot);
}

void Town::updateNames()
{
    for (auto& [place, role] : roles_)
        setRoleName(*role);
}

void Town::heroTransform()
{
    // `canAttrUpdate` tells what the last check found; `updateHeroRedPot` checks again when the player comes back.
    for (auto& [place, role] : roles_)
        if (auto hero = app.role().getHeroByHeroEntry(role->hero_entry))
            setRoleName(*role, hero->canAttrUpdate());
}

void Town::updateHeroRedPot()
{
    dots_ = every(.033, [this, line = line_, next = size_t{0}]() mutable {
        if (next == line.size()) {
            app.events.dispatch(HERO_RED_POT_SHOW); // only now the dots are known
            return dots_.stop();
        }
        int64_t entry = line[next++];
        auto hero = entry ? app.role().getHeroByHeroEntry(entry) : nullptr;
        if (!hero)
            return;
        bool canGrow = hero->calHeroUpdate();
        if (auto role = getRoleByHeroEntry(entry))
            setRoleName(*role, canGrow);
    });
}

/// The ids "npc11" to "npc16" stand for places of the line-up.
Role* Town::getRoleByStoryId(const std::string& id) const
{
    if (id.size() != 5 || !id.starts_with("npc1"))
        return nullptr;
    auto found = roles_.find(id.back() - '0');
    return found == roles_.end() ? nullptr : found->second;
}

}
