#include "app/views/tower/LevelPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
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

enum Text { TEXT_FLOOR_AFTER = 48644, TEXT_FLOOR_BEFORE = 48868, TEXT_GROUND = 151231 };

constexpr int WALK = 1, FLOAT = 2; // tags of actions
constexpr int64_t SOMEBODY = 8041; // where the tables name nobody

int64_t imageOf(int64_t hero)
{
    auto row = app.configUtils->getHeroInfoByEntry(hero);
    return row ? row->image_id() : SOMEBODY;
}

/// The leader of the floor's group, or else another one on each floor.
int64_t guardOf(const table::TowerProgress& floor)
{
    constexpr int64_t BOSS = 13;
    auto group = floor.npc_group_size() > 1 ? app.configUtils->getNpcGroupInfo(floor.npc_group(1)) : nullptr;
    if (!group || group->npc().empty())
        return SOMEBODY;
    for (int64_t entry : group->npc())
        if (auto npc = entry ? app.configUtils->getNpcInfoByNpcEntry(entry) : nullptr; npc && npc->class_() == BOSS)
            return imageOf(npc->hero_entry());
    for (int i = 0; i < group->npc_size(); i++) {
        auto place = static_cast<int>((floor.progress() + i) % group->npc_size());
        if (auto npc = group->npc(place) ? app.configUtils->getNpcInfoByNpcEntry(group->npc(place)) : nullptr)
            return imageOf(npc->hero_entry());
    }
    return SOMEBODY;
}

vz::ActionPtr flungAway(float x)
{
    return seq(vz::wait(.5f), spawn(vz::moveBy({x, 200}, 1), vz::scaleTo(0, 1), vz::rotateBy(1440, 1)));
}

}

void LevelPanel::build()
{
    clips = true;
    sky_ = add<vz::Sprite>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = -1}, "image/tower/towerBg2");
    auto own = sky_->pictureSize();
    constexpr float HIGHER = 1.6f; // than the screen, so that it moves along
    sky_->size = own * (HIGHER * std::max(size.w / std::max(own.w, 1.f), size.h / std::max(own.h, 1.f)));
    scrollView_ = add<vz::ScrollView>({.anchor = {0, 0}}, size);
    content_ = scrollView_->content();
    everyFrame([this](float) {
        // The foot of the tower is seen from its first floors alone.
        constexpr float ABOVE_FOOT = .65f;
        constexpr int64_t LOW = 10;
        float least = floor_ > LOW ? ABOVE_FOOT : 0;
        sky_->position.y = (size.h - sky_->size.h) * (least + (1 - least) * (1 - scrollView_->percent() / 100));
    });
}

vz::Vec2 LevelPanel::placeOf(int row) const
{
    constexpr float EDGE = 190;
    return {row % 2 ? size.w - EDGE : EDGE, PITCH * static_cast<float>(row) + 100};
}

vz::Vec2 LevelPanel::stoneOf(int row, int stone) const
{
    auto from = placeOf(row), to = placeOf(row + 1);
    float part = (static_cast<float>(stone) + 1) / (STONES + 1);
    return from + (to - from) * part;
}

void LevelPanel::updateUI(Last last, bool rides)
{
    content_->removeChildren();
    guards_.clear();
    player_ = nullptr;
    std::ranges::fill(stones_, nullptr);
    stone_ = -1;
    isBusy_ = false;
    last_ = last;
    floor_ = app.infiniteModel->getNextLevel() - 1;
    bottom_ = floor_ < 9 ? 1 : floor_ % 2 ? floor_ - 8 : floor_ - 9;
    int rows = static_cast<int>(std::min<int64_t>(ROWS, InfiniteModel::TOP - floorOf(0) + 1));
    scrollView_->setContentSize({size.w, PITCH * static_cast<float>(rows) + 120});
    for (int row = 0; row < rows; row++)
        showFloor(row);
    showEnding();
    if (rides)
        scrollView_->scrollTo(100);
    scrollToPlayer(rides ? 4 : 0);

    constexpr int GUIDE_FIRST_GUARD = 40040;
    after(.5, [this] {
        auto next = guards_.find(rowOf(floor_ + 1));
        if (next == guards_.end())
            return;
        app.guideModel->setCheckPoint(GUIDE_FIRST_GUARD, next->second, FUNCTION_ANGLE);
        app.guideModel->check(GUIDE_FIRST_GUARD);
    });
}

void LevelPanel::scrollToPlayer(float seconds)
{
    // The next guard belongs into the picture too.
    if (player_)
        scrollView_->scrollToChild(stones_[3] ? *stones_[3] : *player_, seconds);
}

// --- floors

void LevelPanel::showFloor(int row)
{
    int64_t floor = floorOf(row);
    auto at = placeOf(row);
    content_->add<vz::Sprite>({.at = at, .z = -1}, floor == floor_ ? "ui/stage_slot_on" : "ui/stage_slot_off");
    auto plate = content_->add<vz::NinePatch>({.at = at - vz::Vec2{0, 44}, .z = 100}, "ui/name", vz::Size{130, 30});
    kit::label(*plate, {.at = plate->center()},
               floor ? fmt::format("{} {} {}", text(TEXT_FLOOR_BEFORE), floor, text(TEXT_FLOOR_AFTER))
                     : text(TEXT_GROUND),
               style::LABEL.sized(17).colored(vz::Color(0xffe7b0)));
    if (floor < InfiniteModel::TOP)
        showStones(row);
    if (floor == floor_) {
        showPlayer(row);
        return;
    }
    auto guard = showGuard(row);
    if (guard && floor < floor_) { // lies where he was beaten
        guard->playAction("die", false);
        guard->opacity = .75f;
    }
}

void LevelPanel::showStones(int row)
{
    static vz::Random random(1); // nobody else's draws depend on them
    for (int stone = 0; stone < STONES; stone++) {
        auto at = stoneOf(row, stone);
        auto made = content_->add<vz::Node>({.at = at, .anchor = {.5f, .5f}, .z = -2}, vz::Size{130, 70});
        auto picture = made->add<vz::Sprite>({.at = made->center(), .scale = .64f}, "ui/stage_slot_off");
        auto swing = static_cast<float>(random.between(6, 14));
        auto seconds = static_cast<float>(random.between(2, 4));
        picture->run(vz::forever(seq(vz::moveBy({0, swing}, seconds, vz::Ease::SineInOut),
                                     vz::moveBy({0, -swing}, seconds, vz::Ease::SineInOut))),
                     FLOAT);
        if (row != rowOf(floor_))
            continue;
        stones_[stone] = made;
        made->touchable = true;
        made->onTouch = [this, stone](const vz::Touch& touch) {
            if (touch.phase == vz::Touch::Ended && touch.isTap())
                hopTowards(stone);
            return true;
        };
    }
}

Role* LevelPanel::showGuard(int row)
{
    auto floor = app.configUtils->getTowerProgressInfo(floorOf(row));
    if (!floor)
        return nullptr;
    auto at = placeOf(row);
    auto guard = content_->add<Role>({.at = at}, guardOf(*floor));
    guard->faceAt(size.w / 2);
    guard->onClick = [this, floor] {
        if (onGuard)
            onGuard(*floor);
    };
    guards_[row] = guard;
    if (!floor->client_show_itemid() || !app.infiniteModel->isFirst(floor->progress()))
        return guard;
    float side = at.x < size.w / 2 ? 1.f : -1.f;
    auto bubble =
        content_->add<vz::NinePatch>({.at = at + vz::Vec2{92 * side, 150}, .z = 20}, "ui/inset", vz::Size{78, 78});
    bubble->add<Item>({.at = bubble->center()}, Item::Data{floor->client_show_itemid()}, 62.f);
    return guard;
}

void LevelPanel::showPlayer(int row)
{
    auto model = app.configUtils->getHeroModelInfo(app.role().getPlayerModel());
    player_ = content_->add<Role>({.at = placeOf(row), .z = 2}, model ? imageOf(model->hero_entry()) : SOMEBODY);
    player_->faceAt(size.w / 2);
}

// --- how the last fight ended

void LevelPanel::showEnding()
{
    int row = rowOf(floor_);
    float outwards = row % 2 ? 200.f : -200.f;
    if (last_ == Last::Won && floor_ > 0) {
        if (auto beaten = showGuard(row)) {
            beaten->onClick = {};
            beaten->z = 1;
            beaten->run(seq(flungAway(outwards), vz::removeSelf()));
            guards_.erase(row);
        }
    }
    auto guard = guards_.find(row + 1);
    if (last_ != Last::Lost || !player_ || guard == guards_.end())
        return;
    isBusy_ = true;
    guard->second->playAction("skill0", false, [role = guard->second] { role->playAction("idle"); });
    player_->position = placeOf(row + 1);
    player_->run(seq(flungAway(outwards), vz::wait(1), vz::call([this] { rebornPlayer(); })));
}

void LevelPanel::rebornPlayer()
{
    if (last_ != Last::Lost)
        return;
    last_ = Last::None;
    player_->stopActions();
    player_->position = placeOf(rowOf(floor_));
    player_->scale = {1, 1};
    player_->rotation = 0;
    player_->playAction("idle");
    player_->faceAt(size.w / 2);
    vz::playButtonSound(UI_EFFECT_MUSIC::HERO_BLINK);
    player_->add<vz::Effect>({.at = {player_->size.w / 2, 60}, .z = 10}, "effects/effect_ui_what_up/skeleton")
        ->playAndLeave();
    scrollToPlayer(1);
    isBusy_ = false;
}

// --- the way up

/// One stone nearer to the one that was tapped.
void LevelPanel::hopTowards(int wanted)
{
    if (isBusy_ || wanted == stone_)
        return;
    int next = wanted > stone_ ? stone_ + 1 : stone_ - 1;
    isBusy_ = true;
    if (stone_ >= 0)
        sink(stone_, false);
    stone_ = next;
    auto to = stones_[next]->position - vz::Vec2{0, 12};
    player_->faceAt(to.x);
    player_->playAction("move");
    player_->run(seq(vz::moveTo(to, .5f), vz::call([this, next] {
                         player_->playAction("idle");
                         sink(next, true);
                         player_->run(vz::moveBy({0, -30}, 1, vz::Ease::QuadOut), WALK);
                         isBusy_ = false;
                     })),
                 WALK);
}

/// A stone gives way under the player, and rises when he has gone.
void LevelPanel::sink(int stone, bool down)
{
    auto rest = stoneOf(rowOf(floor_), stone);
    stones_[stone]->run(seq(vz::moveTo(rest - vz::Vec2{0, down ? 30.f : 0.f}, 1, vz::Ease::QuadOut), vz::call([down] {
                                if (down)
                                    vz::playButtonSound(UI_EFFECT_MUSIC::UI_STONE);
                            })),
                        WALK);
}

void LevelPanel::goToNextLevel()
{
    constexpr float PAUSE = .4f; // between two stones
    int row = rowOf(floor_ + 1);
    if (!player_)
        return;
    rebornPlayer();
    isBusy_ = true;
    auto to = placeOf(row);
    float seconds = 2 * std::abs(to.x - player_->position.x) / size.w * 960 / 660;
    for (int stone = std::max(stone_, 0); stone < STONES; stone++) {
        auto dip = seq(vz::moveBy({0, -30}, .33f, vz::Ease::QuadOut), vz::moveBy({0, 30}, .33f));
        stones_[stone]->run(seq(vz::wait(PAUSE * static_cast<float>(stone - std::max(stone_, 0))), std::move(dip)),
                            WALK);
    }
    player_->faceAt(to.x);
    player_->playAction("move");
    auto arrived = [this, row, to] {
        auto dust =
            content_->add<vz::Effect>({.at = to + vz::Vec2{0, 60}, .z = 200}, "effects/effect_zd_smk_2/skeleton");
        dust->play("effect", true);
        player_->playAction("skill0");
        if (auto guard = guards_.find(row); guard != guards_.end())
            guard->second->playAction("hit");
        after(1, [this] {
            if (onFight)
                onFight();
        });
    };
    player_->run(seq(vz::moveTo(to + vz::Vec2{to.x < size.w / 2 ? 60.f : -60.f, 0}, seconds), vz::call(arrived)), WALK);
}

}
