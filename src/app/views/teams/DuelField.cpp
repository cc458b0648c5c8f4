#include "app/views/teams/DuelField.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/toast.h"
#include "app/views/teams/zoom.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "vz/Effect.h"

namespace teams {

using vz::Size;
using vz::Vec2;
using ShowInfo = TeamPVEFieldModel::FightShowInfo;

namespace {

constexpr float ROLES_LENGTH = 200; // from the middle to where somebody stands
constexpr float FIGURE = .8f, TALLEST = 190;
constexpr int WALK = 1; // tag

}

// --- head cards

void HeadCard::fill(const PlayerHeadIcon::Data& head, const std::string& name, int64_t power)
{
    constexpr float HEAD = 66;
    removeChildren();
    add<vz::NinePatch>({.at = center(), .z = -1}, "image/teamPVE/team_group_head_bg_1.png", size)->opacity = .85f;
    bool isLeft = side_ == Player;
    auto at = [&](float x) { return isLeft ? x : size.w - x; };
    float side = isLeft ? 0 : 1;
    head_ = add<PlayerHeadIcon>({.at = {at(44), size.h / 2}, .anchor = {.5f, .5f}}, head, HEAD);
    head_->touchable = false;
    kit::label(*this, {.at = {at(86), 68}, .anchor = {side, .5f}}, name, style::LABEL.sized(18))->shrinkTo(122, 11);
    auto strength = kit::price(*this, {.at = {at(86), 42}, .anchor = {side, .5f}}, "ui/func_power",
                               std::to_string(power), style::LABEL.sized(17).colored(colors::ORANGE12));
    strength->anchor = {side, .5f};
    bar_ = kit::bar(*this, {.at = {at(147), 18}}, isLeft ? kit::Bar::Life : kit::Bar::Foe, {122, 14});
    bar_->scale.x = isLeft ? 1.f : -1.f;
    bar_->setPercent(100);
}

void HeadCard::showHp(int64_t hp, int64_t most, float seconds)
{
    if (!bar_)
        return;
    bar_->progressTo(most > 0 ? static_cast<float>(hp) / static_cast<float>(most) * 100 : 100, seconds);
    head_->run(vz::seq(vz::wait(seconds), vz::call([head = head_, isOut = hp <= 0] { head->gray = isOut; })));
}

// --- who stands where

void DuelField::build()
{
    constexpr float BAND = 226, CARD = 106;
    constexpr float EDGE = 96; // that is drawn with its gold
    add<vz::Shade>({.anchor = {0, 0}, .z = 4}, Size{size.w, BAND - EDGE + 1}, vz::Color(0x141a46));
    add<vz::NinePatch>({.at = {size.w / 2, BAND - EDGE}, .anchor = {.5f, 0}, .z = 5}, "ui/bottom", Size{size.w, EDGE});
    add<vz::Sprite>({.at = {size.w / 2 + 10, BAND / 2 - 10}, .z = 6}, "image/teamPVE/logo_vs.png")->size = {92, 76};
    for (auto side : {LEFT, RIGHT})
        for (int lane = 0; lane < LANES; lane++) {
            auto& own = slot(side, lane);
            bool isLeft = side == LEFT;
            own.home = {size.w / 2 + (isLeft ? -ROLES_LENGTH : ROLES_LENGTH), rowOf(lane)};
            own.card = add<HeadCard>({.at = {isLeft ? 6 : size.w - 6, size.h - static_cast<float>(lane) * CARD - 54},
                                      .anchor = {isLeft ? 0.f : 1.f, .5f},
                                      .z = 6},
                                     isLeft ? HeadCard::Player : HeadCard::Monster);
            own.card->visible = false;
        }
}

void DuelField::dress(Side side, int lane, int64_t image, float zoom)
{
    auto& own = slot(side, lane);
    if (own.figure)
        own.figure->remove();
    own.figure = add<Role>({.at = own.home, .z = lane + 1}, image, FIGURE * zoom);
    own.figure->touchable = false;
    own.figure->faceAt(side == LEFT ? size.w : 0);
}

void DuelField::showPlayer(int lane, const msg::TeamFightPlayer& player)
{
    constexpr int64_t TEXT_NO = 500000860, TEXT_MODEL = 500000581;
    auto& own = slot(LEFT, lane);
    own.card->visible = true;
    own.card->fill({.avatar = player.avatar(), .frame = player.frame(), .level = player.level()}, nameOf(player),
                   player.ability());
    auto model = app.configUtils->getHeroModelInfo(player.model());
    if (!model)
        return toast(text(TEXT_NO) + std::to_string(player.model()) + text(TEXT_MODEL));
    dress(LEFT, lane, model->image(), 1);
    if (player.ghost_idx() > 0)
        own.figure->opacity = .6f;
}

void DuelField::showMonsters(int lane, int64_t entry)
{
    auto& own = slot(RIGHT, lane);
    auto [leader, group] = app.configUtils->getMaxClassNpcByGroupId(entry);
    auto hero = leader ? app.configUtils->getHeroInfoByEntry(leader->hero_entry()) : nullptr;
    own.card->visible = hero != nullptr;
    if (!hero) {
        if (own.figure)
            own.figure->remove();
        own.figure = nullptr;
        return showHeroes(RIGHT, lane, {});
    }
    own.card->fill({.avatar = hero->head_icon_id(), .level = leader->level(), .quality = leader->quality()},
                   text(hero->name()), group->ability());
    std::vector<HeroIcon::Data> heroes;
    for (int64_t entry : group->npc()) {
        auto npc = app.configUtils->getNpcInfoByNpcEntry(entry);
        heroes.push_back(npc ? HeroIcon::Data{.entry = npc->hero_entry(), .quality = npc->quality()}
                             : HeroIcon::Data{});
    }
    showHeroes(RIGHT, lane, heroes);
    dress(RIGHT, lane, hero->image_id(), std::min(1.f, zoomTo(TALLEST, hero->image_id())));
}

void DuelField::showHeroes(Side side, int lane, const std::vector<HeroIcon::Data>& heroes)
{
    constexpr float STEP = 65, WIDTH = 88, SMALLER = .6f;
    auto& own = slot(side, lane);
    for (auto& [place, icon] : own.heroes)
        icon->remove();
    own.heroes.clear();
    float along = 0;
    for (size_t place = 0; place < heroes.size(); place++) {
        if (!heroes[place].entry)
            continue;
        along += STEP;
        Vec2 at{size.w / 2 + (side == LEFT ? -20 - along : 40 + along), 160 - 60 * static_cast<float>(lane)};
        own.heroes[static_cast<int64_t>(place) + 1] =
            add<HeroIcon>({.at = at, .anchor = {.5f, .5f}, .z = 7, .scale = SMALLER}, heroes[place], WIDTH);
    }
}

void DuelField::showLineup(Side side, int lane, const std::map<int64_t, int64_t>& heroByPlace)
{
    std::vector<HeroIcon::Data> heroes(6);
    for (auto [place, hero] : heroByPlace)
        if (place >= 1 && place <= std::ssize(heroes))
            heroes[static_cast<size_t>(place) - 1].entry = hero;
    showHeroes(side, lane, heroes);
}

// --- a duel

namespace {

struct Push
{
    float way, seconds;
    vz::Ease ease;
};

/// The longer the fight was, the more often it turns.
std::vector<Push> pushesOf(float fightTime, bool isLeft)
{
    constexpr float SHORT = 1.2f, MEDIUM = 4, SHORTEST = .6f, SPEED = ROLES_LENGTH * 4 / 5 / SHORT;
    float way = isLeft ? 1.f : -1.f;
    if (fightTime <= SHORT) {
        float seconds = std::max(SHORTEST, fightTime);
        return {{way * SPEED * seconds, seconds, vz::Ease::Linear}};
    }
    if (fightTime <= MEDIUM)
        return {{-80 * way, .4f, vz::Ease::SineOut}, {240 * way, .8f, vz::Ease::QuadIn}};
    return {
        {80 * way, .4f, vz::Ease::SineOut}, {-160 * way, .6f, vz::Ease::SineOut}, {240 * way, .8f, vz::Ease::QuadIn}};
}

}

void DuelField::duel(const ShowInfo& info, std::function<void()> ended)
{
    constexpr float RUN_IN = .3f;
    for (auto [side, lane] : {std::pair(LEFT, info.lane), std::pair(RIGHT, info.npc_line)}) {
        auto figure = slot(side, lane).figure;
        if (!figure)
            continue;
        float way = side == LEFT ? -ROLES_LENGTH : ROLES_LENGTH;
        figure->position = {size.w / 2 + way, rowOf(info.npc_line)};
        figure->visible = true;
        figure->playAction("move");
        figure->run(vz::moveTo({size.w / 2 + way / 3, figure->position.y}, RUN_IN), WALK);
    }
    delay(RUN_IN, [this, info, ended = std::move(ended)] { push(info, ended); });
}

void DuelField::push(const ShowInfo& info, std::function<void()> ended)
{
    auto aim =
        add<vz::Effect>({.at = {size.w / 2, rowOf(info.npc_line) + 40}, .z = 8}, "effects/zdfb_effect_a/skeleton");
    aim->scale = {.7f, .7f};
    aim->play("effect", true);
    auto& left = slot(LEFT, info.lane);
    auto& right = slot(RIGHT, info.npc_line);
    auto pushes = pushesOf(info.fightTime, info.isLeft);
    float seconds = 0;
    for (auto& each : pushes)
        seconds += each.seconds;
    for (auto moved : {static_cast<Node*>(left.figure), static_cast<Node*>(right.figure), static_cast<Node*>(aim)}) {
        std::vector<vz::ActionPtr> moves;
        for (auto& each : pushes)
            moves.push_back(vz::moveBy({each.way, 0}, each.seconds, each.ease));
        if (moved)
            moved->run(vz::sequence(std::move(moves)), WALK);
    }
    left.card->showHp(info.leftHP, info.leftHPMax, seconds);
    right.card->showHp(info.rightHP, info.rightHPMax, seconds);
    grey(left, info.left_order, seconds);
    grey(right, info.right_order, seconds);
    delay(seconds, [this, info, aim, ended = std::move(ended)] {
        aim->remove();
        fall(info, ended);
    });
}

/// One after the other, the last with the end of the push.
void DuelField::grey(LaneSlot& slot, const std::vector<int64_t>& order, float seconds)
{
    for (size_t i = 0; i < order.size(); i++)
        if (auto icon = slot.heroes.find(order[i]); icon != slot.heroes.end())
            icon->second->delay(seconds * static_cast<float>(i + 1) / static_cast<float>(order.size()),
                                [icon = icon->second] { icon->gray = true; });
}

void DuelField::fall(const ShowInfo& info, std::function<void()> ended)
{
    constexpr float LYING = .4f;
    auto winner = info.isLeft ? slot(LEFT, info.lane).figure : slot(RIGHT, info.npc_line).figure;
    auto loser = info.isLeft ? slot(RIGHT, info.npc_line).figure : slot(LEFT, info.lane).figure;
    if (winner)
        winner->playAction("idle");
    if (loser) {
        loser->playAction("die", false);
        add<vz::Effect>({.at = loser->position + Vec2{0, 50}, .z = 8}, "effects/zdfb_effect_a_hit/skeleton")
            ->playAndLeave();
    }
    delay(LYING, [loser, ended = std::move(ended)] {
        if (loser)
            loser->visible = false;
        ended();
    });
}

void DuelField::goHome(Side side, int lane)
{
    constexpr float BACK = .25f;
    auto& own = slot(side, lane);
    if (own.figure)
        own.figure->run(vz::moveTo(own.home, BACK), WALK);
}

void DuelField::showSummary(Side side, int lane, const TeamPVEFieldModel::Summary& summary)
{
    constexpr float AT_ONCE = .1f;
    auto& own = slot(side, lane);
    if (own.figure && summary.leftHp)
        own.figure->visible = *summary.leftHp > 0;
    own.card->showHp(summary.leftHp.value_or(1), std::max<int64_t>(1, summary.maxHp), AT_ONCE);
    for (auto& [place, icon] : own.heroes)
        icon->gray = summary.isOut(place);
}

}
