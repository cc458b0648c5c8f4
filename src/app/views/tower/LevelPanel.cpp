#include "app/views/tower/LevelPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/tower/InfiniteModel.h"
#include "app/views/common/Item.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/towers.pb.h"
#include "vz/Effect.h"
#include "vz/Random.h"
#include "vz/Stage.h"

namespace tower {

namespace {

enum Text : int64_t { TEXT_FLOOR_AFTER = 48644, TEXT_FLOOR_BEFORE = 48868 };

constexpr int WALK = 1, FLOAT = 2;       // tags of actions
constexpr int64_t DEFAULT_FIGURE = 8041; // used when the tables name nobody
constexpr float FEET = 72;               // height above the lower edge, on the lowest floor
constexpr float TERRACE = 378;           // from the middle
constexpr float SINK = 30;               // how far a stone sinks under the player
constexpr float BOARD = 65;              // from a guard's feet down to the floor's board

/// z of what is behind the figures, from back to front. Each storey covers the foot of the one above it.
enum Depth { STOREYS = -1000, GATE = -900, YARD, LIGHT, TERRACES, STONE, RING };

/// The boss of the floor's group; without one, a member that differs from floor to floor.
int64_t guardOf(const table::TowerProgress& floor)
{
    constexpr int64_t BOSS = 13;
    auto group = monstersOf(floor);
    if (!group || group->npc().empty())
        return DEFAULT_FIGURE;
    for (int64_t entry : group->npc())
        if (auto npc = entry ? app.configUtils->getNpcInfoByNpcEntry(entry) : nullptr; npc && npc->class_() == BOSS)
            return imageOfHero(npc->hero_entry(), DEFAULT_FIGURE);
    for (int i = 0; i < group->npc_size(); i++) {
        auto place = static_cast<int>((floor.progress() + i) % group->npc_size());
        if (auto npc = group->npc(place) ? app.configUtils->getNpcInfoByNpcEntry(group->npc(place)) : nullptr)
            return imageOfHero(npc->hero_entry(), DEFAULT_FIGURE);
    }
    return DEFAULT_FIGURE;
}

/// Figures are larger than in a fight. But tall ones are scaled down, so that their heads stay below the next terrace
/// and the header.
float zoomOf(int64_t image, float emphasis = 1)
{
    constexpr float TALLEST = 200, USUAL_ZOOM = 1.3f;
    return zoomToFit(TALLEST, image, USUAL_ZOOM * emphasis);
}

std::string nameOf(int64_t floor)
{
    return floor ? fmt::format("{} {} {}", text(TEXT_FLOOR_BEFORE), floor, text(TEXT_FLOOR_AFTER)) : text(WORD_TOWER);
}

void addRopes(vz::Node& on, vz::Vec2 top, float width)
{
    constexpr float LENGTH = 34;
    for (float side : {-1.f, 1.f}) {
        vz::Vec2 at{top.x + side * (width / 2 - 22), top.y - 8};
        on.add<vz::ColorRect>({.at = at, .anchor = {.5f, 0}, .z = RING}, vz::Size{6, LENGTH}, vz::Color(0x2a1330));
        on.add<vz::ColorRect>({.at = at, .anchor = {.5f, 0}, .z = RING}, vz::Size{2.5f, LENGTH}, vz::Color(0xe8b45a));
    }
}

/// Flings a beaten figure up and to the side of the tower on which this row's terrace is.
vz::ActionPtr flungToSideOf(int row)
{
    float x = row % 2 ? 200.f : -200.f;
    return seq(vz::wait(.5f), spawn(vz::moveBy({x, 200}, 1), vz::scaleTo(0, 1), vz::rotateBy(1440, 1)));
}

}

void LevelPanel::build()
{
    clips = true;
    addSky();
    scrollView_ = add<vz::ScrollView>({.anchor = {0, 0}}, size);
    content_ = scrollView_->content();
}

/// The sky scrolls along, but more slowly than the tower.
void LevelPanel::addSky()
{
    sky_ = add<vz::Sprite>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = -1}, "ui/bg_tower_sky");
    auto own = sky_->pictureSize();
    constexpr float HIGHER = 1.25f; // than the screen, so that it can scroll
    float covers =
        std::max(size.w / std::max(own.w, 1.f), size.h / std::max(own.h, 1.f)); // scale that fills the screen
    sky_->size = own * (HIGHER * covers);
    everyFrame([this](float) {
        constexpr float PART = .55f;               // of its way: beyond, the screen's title would cover an island
        float down = scrollView_->percent() / 100; // from 0 at the top of the tower to 1 at its foot
        sky_->position.y = (size.h - sky_->size.h) * (1 - PART * down);
    });
}

vz::Vec2 LevelPanel::placeOf(int row) const
{
    return {size.w / 2 + (row % 2 ? TERRACE : -TERRACE), PITCH * static_cast<float>(row) + FEET};
}

/// The stones lead from the row's terrace up to the next one, on the other side of the tower.
vz::Vec2 LevelPanel::stonePosition(int row, int stone) const
{
    constexpr float FIRST = 158, STEP = 100, LOWEST = 30, RISE = 50;
    auto along = static_cast<float>(stone);
    float towards = row % 2 ? -1.f : 1.f; // the other side of the tower
    return {size.w / 2 - towards * (FIRST - STEP * along), placeOf(row).y + LOWEST + RISE * along};
}

void LevelPanel::updateUI(LastFight last)
{
    content_->removeChildren();
    guards_.clear();
    player_ = nullptr;
    std::ranges::fill(stones_, nullptr);
    stone_ = -1;
    isBusy_ = false;
    last_ = last;
    floor_ = app.infiniteModel->getNextLevel() - 1;
    constexpr int64_t SHOWN_BELOW = 9; // at least so many floors under the player's
    int64_t lowest = std::max<int64_t>(0, floor_ - SHOWN_BELOW);
    lowest_ = lowest - lowest % 2; // always an even floor, because these stand on the left, like the lowest row
    int rows = static_cast<int>(std::min<int64_t>(ROWS, ::tower::TOP - lowest_ + 1));
    scrollView_->setContentSize({size.w, PITCH * static_cast<float>(rows) + FEET});
    for (int row = 0; row < rows; row++)
        showFloor(row);
    showLastFight();
    scrollToPlayer(/*seconds=*/0);
}

void LevelPanel::scrollUpFromLowestFloor()
{
    constexpr float BOTTOM = 100, SECONDS = 4;
    updateUI();
    scrollView_->scrollTo(BOTTOM);
    scrollToPlayer(SECONDS);
}

/// Scrolls until the player's floor is at the bottom of the view. So the next guard is in sight, too.
void LevelPanel::scrollToPlayer(float seconds)
{
    float overflow = scrollView_->content()->size.h - size.h;
    if (overflow <= 0) // everything is in sight
        return;
    float fromBottom = std::min(1.f, PITCH * static_cast<float>(rowOf(floor_)) / overflow);
    scrollView_->scrollTo(100 * (1 - fromBottom), seconds); // in percent from the top
}

// --- floors

void LevelPanel::showFloor(int row)
{
    int64_t floor = floorOf(row);
    bool isYard = floor == 0;
    isYard ? showYard(row) : showStorey(row);
    if (floor < ::tower::TOP)
        showStones(row);
    if (floor == floor_)
        return showPlayer(row);
    if (floor > 0)
        if (auto guard = showGuard(row); guard && floor < floor_)
            guard->playAction("die", vz::ONCE); // lies where it was beaten
    showBoard(row);
}

void LevelPanel::showYard(int row)
{
    constexpr vz::Size SIZE{1280, 200}, GATE_SIZE{160, 196};
    float middle = size.w / 2, ground = placeOf(row).y;
    auto gate =
        content_->add<vz::Sprite>({.at = {middle, ground + 12}, .anchor = {.5f, 0}, .z = GATE}, "ui/tower_gate");
    gate->size = GATE_SIZE;
    auto yard =
        content_->add<vz::Sprite>({.at = {middle, ground + 112}, .anchor = {.5f, 1}, .z = YARD}, "ui/tower_yard");
    yard->size = {std::max(SIZE.w, size.w + 20), SIZE.h};
}

void LevelPanel::showStorey(int row)
{
    constexpr vz::Size WALL{520, 266}, LANDING{400, 280};
    int64_t floor = floorOf(row);
    auto at = placeOf(row);
    float middle = size.w / 2, side = row % 2 ? 1.f : -1.f;
    int behindLowerWalls = STOREYS - row;
    auto wall = content_->add<vz::Sprite>({.at = {middle, at.y + 28}, .anchor = {.5f, 1}, .z = behindLowerWalls},
                                          floor == 1 ? "ui/tower_wall_foot" : "ui/tower_wall_up");
    wall->size = WALL;
    wall->scale.x = side;
    auto landing = content_->add<vz::Sprite>({.at = {at.x - side * 10, at.y + 118}, .anchor = {.5f, 1}, .z = TERRACES},
                                             floor <= floor_ + 1 ? "ui/tower_landing_on" : "ui/tower_landing_off");
    landing->size = LANDING;
    landing->scale.x = -side;
}

void LevelPanel::showBoard(int row)
{
    constexpr vz::Size SIZE{118, 34};
    int64_t floor = floorOf(row);
    bool isYard = floor == 0;
    if (isYard)
        return;
    if (floor == floor_ + 1)
        return showNextBoard(row);
    auto at = placeOf(row) - vz::Vec2{0, BOARD};
    addRopes(*content_, at, SIZE.w);
    auto board = kit::row(*content_, {.at = at - vz::Vec2{0, SIZE.h / 2}, .z = 100}, SIZE, kit::Row::Blue);
    kit::label(*board, {.at = board->center()}, nameOf(floor), style::LABEL.sized(18).colored(vz::Color(0xd4deff)));
}

/// The board of the floor that the player can fight on next is a button: a tap on it counts as one on the guard.
void LevelPanel::showNextBoard(int row)
{
    constexpr vz::Size SIZE{176, 50};
    auto at = placeOf(row) - vz::Vec2{0, BOARD};
    addRopes(*content_, at, SIZE.w);
    bool canSweep = app.infiniteModel->canSweep(); // then the sweep button is highlighted instead
    auto board = kit::button(
        *content_, {.at = at - vz::Vec2{0, SIZE.h / 2}, .z = 100}, "",
        canSweep ? kit::ButtonKind::Small : kit::ButtonKind::SmallYellow,
        [this, row] {
            if (auto guard = guards_.find(row); guard != guards_.end() && guard->second->onClick)
                guard->second->onClick();
        },
        SIZE.w);
    auto& face = *board->face();
    face.add<vz::Sprite>({.at = {39, face.size.h / 2}}, "ui/func_campaign")->size = {46, 46};
    kit::label(face, {.at = {face.size.w / 2 + 24, face.size.h / 2}}, nameOf(floorOf(row)), style::LABEL.sized(22));
}

void LevelPanel::showStones(int row)
{
    static vz::Random random(1); // a generator of its own, so that others aren't affected
    for (int stone = 0; stone < STONES; stone++) {
        auto at = stonePosition(row, stone);
        auto made = content_->add<vz::Node>({.at = at, .anchor = {.5f, .5f}}, vz::Size{130, 70});
        made->z = STONE;
        auto shadow = made->add<vz::Sprite>({.at = made->center() + vz::Vec2{8, -46}}, "ui/shadow");
        shadow->size = {104, 38};
        shadow->opacity = .55f;
        if (row == rowOf(floor_))
            made->add<vz::Sprite>({.at = made->center()}, "ui/light_round_gold")->size = {176, 96};
        auto picture = made->add<vz::Sprite>({.at = made->center() - vz::Vec2{0, 5}},
                                             row == rowOf(floor_) ? "ui/tower_stone_on" : "ui/tower_stone_off");
        picture->size = {120, 86};
        auto swing = static_cast<float>(random.between(4, 9));
        auto seconds = static_cast<float>(random.between(2, 4));
        picture->run(vz::forever(seq(vz::moveBy({0, swing}, seconds, vz::Ease::SineInOut),
                                     vz::moveBy({0, -swing}, seconds, vz::Ease::SineInOut))),
                     FLOAT);
        if (row != rowOf(floor_)) // the player can only jump on the stones of his own floor
            continue;
        stones_[stone] = made;
        made->touchable = true;
        made->onTouch = [this, stone](const vz::Touch& touch) {
            if (touch.phase == vz::Touch::Ended && touch.isTap())
                jumpTowards(stone);
            return true;
        };
    }
}

/// Null when the tables don't have this floor.
Role* LevelPanel::showGuard(int row)
{
    auto floor = app.configUtils->getTowerProgressInfo(floorOf(row));
    if (!floor)
        return nullptr;
    auto at = placeOf(row);
    bool isNext = floor->progress() == floor_ + 1;
    if (isNext)
        highlightGuard(at);
    int64_t image = guardOf(*floor);
    constexpr float NEXT = 1.14f; // larger than the others
    auto guard = content_->add<Role>({.at = at}, image, zoomOf(image, isNext ? NEXT : 1));
    guard->faceAt(size.w / 2);
    guard->onClick = [this, floor] {
        if (onGuard)
            onGuard(*floor);
    };
    guards_[row] = guard;
    bool hasFirstPrize = floor->client_show_itemid() && app.infiniteModel->isFirst(floor->progress());
    if (hasFirstPrize)
        showFirstPrize(at, floor->client_show_itemid(), isNext);
    return guard;
}

/// The best prize for the first victory on a floor. It lies beside the floor's board, which is larger on the next
/// floor.
void LevelPanel::showFirstPrize(vz::Vec2 guard, int64_t item, bool isNext)
{
    constexpr float SIDE = 56;
    float inwards = guard.x < size.w / 2 ? 1.f : -1.f;
    vz::Vec2 beside{inwards * (isNext ? 124.f : 95.f), isNext ? -90.f : -82.f};
    content_->add<Item>({.at = guard + beside, .z = 101}, Item::Data{item}, SIDE);
}

void LevelPanel::highlightGuard(vz::Vec2 at)
{
    auto rays = content_->add<vz::Sprite>({.at = at + vz::Vec2{0, 70}, .z = LIGHT}, "ui/fx_rays");
    rays->size = {460, 460};
    rays->tint = vz::Color(0xffe9a0);
    rays->opacity = .9f;
    rays->run(vz::forever(vz::rotateBy(360, 40)));
    content_->add<vz::Sprite>({.at = at, .z = RING}, "ui/fx_ring_stand_gold")->size = {200, 75};
}

void LevelPanel::showPlayer(int row)
{
    auto model = app.configUtils->getHeroModelInfo(app.role().getPlayerModel());
    auto at = placeOf(row);
    int64_t image = model ? imageOfHero(model->hero_entry(), DEFAULT_FIGURE) : DEFAULT_FIGURE;
    player_ = content_->add<Role>({.at = at, .z = 2}, image, zoomOf(image));
    player_->setIdleAction("stride");
    content_->add<vz::Sprite>({.at = at, .z = RING}, "ui/fx_ring_stand_blue")->size = {168, 63};
    auto plate = content_->add<vz::NinePatch>({.at = at - vz::Vec2{0, 37}, .z = 100}, "ui/name", vz::Size{160, 30});
    kit::label(*plate, {.at = plate->center()}, nameOf(floor_), style::LABEL.sized(18).colored(vz::Color(0xffe6b6)));
    player_->faceAt(size.w / 2);
}

// --- how the last fight ended

void LevelPanel::showLastFight()
{
    if (last_ == LastFight::Won && floor_ > 0)
        flingGuardAway();
    else if (last_ == LastFight::Lost)
        flingPlayerAway();
}

/// Shows the beaten guard once more, where the player stands now, and flings it away.
void LevelPanel::flingGuardAway()
{
    int row = rowOf(floor_);
    auto beaten = showGuard(row);
    if (!beaten)
        return;
    beaten->onClick = {};
    beaten->z = 1;
    beaten->run(seq(flungToSideOf(row), vz::removeSelf()));
    guards_.erase(row);
}

/// The next guard strikes the player on its terrace. He is flung back to the other side of the tower, where his own
/// floor is, and appears there again.
void LevelPanel::flingPlayerAway()
{
    int ownRow = rowOf(floor_), guardRow = ownRow + 1;
    auto guard = guards_.find(guardRow);
    if (guard == guards_.end())
        return;
    isBusy_ = true;
    guard->second->playAction("skill0", vz::ONCE, [role = guard->second] { role->rest(); });
    player_->position = placeOf(guardRow);
    player_->run(seq(flungToSideOf(ownRow), vz::wait(1), vz::call([this] { rebornPlayer(); })));
}

/// Brings the figure back after a lost fight, unless it is back already.
void LevelPanel::rebornPlayer()
{
    if (last_ != LastFight::Lost)
        return;
    last_ = LastFight::None;
    player_->stopActions();
    player_->position = placeOf(rowOf(floor_));
    player_->scale = {1, 1};
    player_->rotation = 0;
    player_->rest();
    player_->faceAt(size.w / 2);
    vz::playButtonSound(UI_EFFECT_MUSIC::HERO_BLINK);
    player_->add<vz::Effect>({.at = {player_->size.w / 2, 60}, .z = 10}, "effects/effect_ui_what_up/skeleton")
        ->playAndRemove();
    constexpr float SECONDS = 1;
    scrollToPlayer(SECONDS);
    isBusy_ = false;
}

// --- the way up

/// Jumps one stone towards the one that was tapped.
void LevelPanel::jumpTowards(int wanted)
{
    if (isBusy_ || wanted == stone_)
        return;
    int next = wanted > stone_ ? stone_ + 1 : stone_ - 1;
    isBusy_ = true;
    if (stone_ >= 0)
        moveStone(stone_, Way::Up);
    stone_ = next;
    auto to = stones_[next]->position;
    player_->faceAt(to.x);
    player_->playAction("move");
    player_->run(seq(vz::moveTo(to, .5f), vz::call([this, next] {
                         player_->rest();
                         moveStone(next, Way::Down);
                         player_->run(vz::moveBy({0, -SINK}, 1, vz::Ease::QuadOut), WALK);
                         isBusy_ = false;
                     })),
                 WALK);
}

/// A stone sinks under the player, and rises afterwards.
void LevelPanel::moveStone(int stone, Way way)
{
    auto to = stonePosition(rowOf(floor_), stone) - vz::Vec2{0, way == Way::Down ? SINK : 0.f};
    stones_[stone]->run(seq(vz::moveTo(to, 1, vz::Ease::QuadOut), vz::call([way] {
                                if (way == Way::Down)
                                    vz::playButtonSound(UI_EFFECT_MUSIC::UI_STONE);
                            })),
                        WALK);
}

void LevelPanel::goToNextLevel()
{
    constexpr float PAUSE = .4f;          // between two stones
    constexpr float ACROSS = 960 / 330.f; // seconds for the screen's width: 960 points, at 330 a second
    int row = rowOf(floor_ + 1);
    rebornPlayer(); // after a lost fight, the figure may not be back yet
    isBusy_ = true;
    auto to = placeOf(row);
    float seconds = ACROSS * std::abs(to.x - player_->position.x) / size.w;
    int first = std::max(stone_, 0); // the player's own stone, or the first one from the terrace
    for (int stone = first; stone < STONES; stone++) {
        auto dip = seq(vz::moveBy({0, -SINK}, .33f, vz::Ease::QuadOut), vz::moveBy({0, SINK}, .33f));
        stones_[stone]->run(seq(vz::wait(PAUSE * static_cast<float>(stone - first)), std::move(dip)), WALK);
    }
    player_->faceAt(to.x);
    player_->playAction("move");
    auto besideGuard = to + vz::Vec2{to.x < size.w / 2 ? 60.f : -60.f, 0};
    player_->run(seq(vz::moveTo(besideGuard, seconds), vz::call([this] { strikeGuard(); })), WALK);
}

/// The player strikes the next guard. Then the fight begins.
void LevelPanel::strikeGuard()
{
    int row = rowOf(floor_ + 1);
    auto dust =
        content_->add<vz::Effect>({.at = placeOf(row) + vz::Vec2{0, 60}, .z = 200}, "effects/effect_zd_smk_2/skeleton");
    dust->play("effect", vz::LOOPS);
    player_->playAction("skill0");
    if (auto guard = guards_.find(row); guard != guards_.end())
        guard->second->playAction("hit");
    after(1, [this] {
        if (onFight)
            onFight();
    });
}

}
