#include "app/views/teams/DuelField.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/views/battle/BattleBG.h"
#include "app/views/common/DottedLine.h"
#include "app/views/common/stage.h"
#include "app/views/common/versus.h"
#include "app/views/teams/zoom.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "vz/Effect.h"

namespace teams {

using vz::Size;
using vz::Vec2;
using ShowInfo = TeamPVEFieldModel::FightShowInfo;

namespace {

constexpr float TALLEST = 150;
constexpr Size CARD{292, 132};
constexpr vz::Color OURS{0x9fd4ff}, THEIRS{0xffb0a0};
constexpr int WALK = 1;       // tag: a new walk of a figure ends the last one
constexpr float CLOSEST = 76; // distance of a fighting figure from the middle between both

}

// --- head cards

void HeadCard::fill(const PlayerHeadIcon::Data& head, const std::string& name, int64_t power)
{
    constexpr float HEAD = 68;
    if (content_)
        content_->remove();
    content_ = add<Node>({.anchor = {0, 0}}, size);
    auto& on = *content_;
    bool isLeft = side_ == Player;
    auto at = [&](float x) { return isLeft ? x : size.w - x; }; // the monsters' cards are mirrored
    float side = isLeft ? 0 : 1;
    kit::row(on, {.at = center(), .z = -2}, size, kit::Row::Blue)->opacity = .92f;
    on.add<vz::ColorRect>({.at = {size.w / 2, size.h - 41}, .z = -1}, Size{size.w - 14, 68},
                          isLeft ? vz::Color(0x3b83e6, 76) : vz::Color(0xb52a3a, 76));
    head_ = on.add<PlayerHeadIcon>({.at = {at(42), size.h - 41}, .anchor = {.5f, .5f}}, head, HEAD);
    head_->touchable = false;
    kit::label(on, {.at = {at(86), size.h - 22}, .anchor = {side, .5f}}, name,
               style::LABEL.sized(19).colored(isLeft ? OURS : THEIRS))
        ->shrinkTo(190, 11);
    kit::price(on, {.at = {at(86), size.h - 46}, .anchor = {side, .5f}}, "ui/func_power", std::to_string(power),
               style::LABEL.sized(16).colored(colors::ORANGE12));
    bar_ = kit::bar(on, {.at = {at(183), size.h - 66}}, isLeft ? kit::Bar::Life : kit::Bar::Foe, {194, 15});
    bar_->scale.x = isLeft ? 1.f : -1.f;
    bar_->setPercent(100);
}

void HeadCard::showHp(int64_t hp, int64_t maximum, float seconds)
{
    if (!bar_)
        return;
    bar_->progressTo(maximum > 0 ? static_cast<float>(hp) / static_cast<float>(maximum) * 100 : 100, seconds);
    head_->run(vz::seq(vz::wait(seconds), vz::call([head = head_, isOut = hp <= 0] { head->gray = isOut; })));
}

// --- the lanes

void addGround(vz::Node& view, int64_t battlefield)
{
    constexpr float NEARER = 4.f / 3;
    view.add({.at = {-view.size.w * (NEARER - 1) / 2, 0}, .z = -1, .scale = NEARER},
             vz::make<battle::BattleBGMultiLayer>(battle::BackgroundOptions{.id = battlefield}));
}

void DuelField::build()
{
    float beside = CARD.w * cardScale() + 12; // where the lanes begin
    for (int lane = 0; lane < LANES; lane++)
        add<DottedLine>({.at = {beside, rowOf(lane) - 4}}, size.w - 2 * beside, 6.f, vz::Color(0xc08a5a, 190));
    for (auto side : {LEFT, RIGHT})
        for (int lane = 0; lane < LANES; lane++) {
            auto& laneSlot = slot(side, lane);
            bool isLeft = side == LEFT;
            laneSlot.home = {size.w / 2 + (isLeft ? -reach() : reach()), rowOf(lane)};
            laneSlot.card = add<HeadCard>(
                {.at = cardAt(side, lane), .anchor = {isLeft ? 0.f : 1.f, .5f}, .z = 6, .scale = cardScale()},
                isLeft ? HeadCard::Player : HeadCard::Monster);
            laneSlot.card->visible = false;
        }
}

float DuelField::reach() const
{
    constexpr float FARTHEST = 200, ROOM = 74;
    return std::min(FARTHEST, size.w / 2 - CARD.w * cardScale() - ROOM); // between the cards
}

float DuelField::cardScale() const
{
    return designScale(size.w);
}

Vec2 DuelField::cardAt(Side side, int lane) const
{
    return {side == LEFT ? 6 : size.w - 6, rowOf(lane) + 56};
}

void DuelField::showStartBanner()
{
    constexpr float STAYS = 1.5f;
    auto middle = center() + Vec2{0, 20};
    auto banner = add<vz::NinePatch>({.at = middle, .z = 30}, "ui/ribbon_toast", Size{620, 110});
    banner->opacity = 0;
    banner->run(vz::seq(vz::fadeIn(.5f, vz::Ease::SineIn), vz::wait(STAYS - .5f), vz::removeSelf()));
    auto title = add<vz::Sprite>({.at = middle, .z = 31, .scale = 2}, "image/common/other/fight_start.png");
    title->visible = false;
    title->run(vz::seq(vz::wait(.5f), vz::show(), vz::scaleTo(1, .5f, vz::Ease::BackOut), vz::wait(STAYS - 1),
                       vz::removeSelf()));
}

void DuelField::slideIn(int lane)
{
    constexpr float FROM = 300, TIME = .4f;
    auto& laneSlot = slot(RIGHT, lane);
    if (!laneSlot.figure)
        return;
    laneSlot.card->position = cardAt(RIGHT, lane) + Vec2{FROM, 0};
    laneSlot.card->run(vz::moveTo(cardAt(RIGHT, lane), TIME, vz::Ease::SineOut));
    laneSlot.figure->position.x += FROM;
    laneSlot.figure->playAction("move");
    laneSlot.figure->run(
        vz::seq(vz::moveTo(laneSlot.home, TIME), vz::call([figure = laneSlot.figure] { figure->rest(); })), WALK);
}

/// Puts a figure on its place in the lane, where it stands ready to fight and faces the other side.
void DuelField::setFigure(Side side, int lane, int64_t image, float zoom)
{
    auto& laneSlot = slot(side, lane);
    if (laneSlot.figure)
        laneSlot.figure->remove();
    auto figure = add<Role>({.at = laneSlot.home, .z = lane + 1}, image, zoom);
    laneSlot.figure = figure;
    figure->touchable = false;
    figure->setIdleAction("fidle"); // the stance for a fight
    figure->faceAt(side == LEFT ? size.w : 0);
    auto ring = side == LEFT ? "ui/fx_ring_stand_blue" : "ui/fx_ring_stand_red";
    figure->add<vz::Sprite>({.at = {figure->size.w / 2, 0}, .z = -2}, ring)->size = {136, 51};
}

/// Shows a player's card and figure. A ghost, a copy of a player on a free seat, is half transparent.
void DuelField::showPlayer(int lane, const msg::TeamFightPlayer& player)
{
    auto& laneSlot = slot(LEFT, lane);
    laneSlot.card->visible = true;
    laneSlot.card->fill({.avatar = player.avatar(), .frame = player.frame(), .level = player.level()}, nameOf(player),
                        player.ability());
    auto model = app.configUtils->getHeroModelInfo(player.model());
    if (!model)
        return toast(text(WORD_NOT_FOUND) + std::to_string(player.model()) + text(WORD_NO_MODEL));
    constexpr float FULL_SIZE = 1;
    setFigure(LEFT, lane, model->image(), FULL_SIZE);
    bool isGhost = player.ghost_idx() > 0; // a player's ghosts have numbers from 1
    if (isGhost)
        laneSlot.figure->opacity = .6f;
}

void DuelField::removeMonsters(int lane)
{
    auto& laneSlot = slot(RIGHT, lane);
    laneSlot.card->visible = false;
    if (laneSlot.figure)
        laneSlot.figure->remove();
    laneSlot.figure = nullptr;
    showHeroes(RIGHT, lane, {});
}

void DuelField::showMonsters(int lane, int64_t groupId)
{
    auto& laneSlot = slot(RIGHT, lane);
    auto [leader, group] = app.configUtils->getMaxClassNpcByGroupId(groupId);
    auto hero = leader ? app.configUtils->getHeroInfoByEntry(leader->hero_entry()) : nullptr;
    if (!hero)
        return removeMonsters(lane);
    laneSlot.card->visible = true;
    laneSlot.card->fill({.avatar = hero->head_icon_id(), .level = leader->level(), .quality = leader->quality()},
                        text(hero->name()), group->ability());
    std::vector<HeroIcon::Data> heroes;
    for (int64_t entry : group->npc()) {
        auto npc = app.configUtils->getNpcInfoByNpcEntry(entry);
        heroes.push_back(npc ? HeroIcon::Data{.entry = npc->hero_entry(), .quality = npc->quality()}
                             : HeroIcon::Data{});
    }
    showHeroes(RIGHT, lane, heroes);
    setFigure(RIGHT, lane, hero->image_id(), std::min(1.f, zoomTo(TALLEST, hero->image_id())));
}

void DuelField::showHeroes(Side side, int lane, const std::vector<HeroIcon::Data>& heroes)
{
    constexpr float STEP = 46, WIDTH = 44, FIRST = 31, BOTTOM = 29;
    auto& laneSlot = slot(side, lane);
    for (auto& [place, icon] : laneSlot.heroes)
        icon->remove();
    laneSlot.heroes.clear();
    float along = FIRST;
    int64_t place = 0; // counts from 1, as in the results of fights
    for (auto& hero : heroes) {
        place++;
        if (!hero.entry)
            continue;
        Vec2 at{side == LEFT ? along : CARD.w - along, BOTTOM};
        laneSlot.heroes[place] = laneSlot.card->add<HeroIcon>({.at = at, .anchor = {.5f, .5f}, .z = 2}, hero, WIDTH);
        along += STEP;
    }
}

void DuelField::showLineup(Side side, int lane, const std::map<int64_t, int64_t>& heroByPlace)
{
    constexpr size_t PLACES = 6;
    std::vector<HeroIcon::Data> heroes(PLACES);
    for (auto [place, hero] : heroByPlace)
        if (place >= 1 && place <= std::ssize(heroes))
            heroes[static_cast<size_t>(place) - 1].entry = hero;
    showHeroes(side, lane, heroes);
}

// --- a duel

namespace {

struct Push
{
    float distance, seconds;
    vz::Ease ease;
};

/// How the two figures push each other to and fro, until the loser has been pushed back. The longer the fight took, the
/// more often they change direction.
std::vector<Push> pushesOf(float fightTime, bool isWon, float reach)
{
    constexpr float SHORTEST = .6f, SHORT = 1.2f, MEDIUM = 4; // seconds
    constexpr float PART = .8f;                               // of the reach, so that they never leave the screen
    // The player stands on the left. So the figures move to the right, by positive distances, when the player pushes.
    float total = (isWon ? PART : -PART) * reach;
    if (fightTime <= SHORT) { // a very short fight doesn't get that far
        float seconds = std::max(SHORTEST, fightTime);
        return {{total * seconds / SHORT, seconds, vz::Ease::Linear}};
    }
    // The distances add up to `total`.
    if (fightTime <= MEDIUM)
        return {{-.5f * total, .4f, vz::Ease::SineOut}, {1.5f * total, .8f, vz::Ease::QuadIn}};
    return {
        {.5f * total, .4f, vz::Ease::SineOut}, {-total, .6f, vz::Ease::SineOut}, {1.5f * total, .8f, vz::Ease::QuadIn}};
}

}

void DuelField::duel(const ShowInfo& info, std::function<void()> ended)
{
    constexpr float RUN_IN = .3f;
    for (auto [side, lane] : {std::pair(LEFT, info.lane), std::pair(RIGHT, info.npc_line)}) {
        auto figure = slot(side, lane).figure;
        if (!figure)
            continue;
        float fromMiddle = side == LEFT ? -reach() : reach();
        // The player's figure comes over into the monsters' lane.
        figure->position = {size.w / 2 + fromMiddle, rowOf(info.npc_line)};
        figure->visible = true;
        figure->playAction("move");
        figure->run(vz::moveTo({size.w / 2 + std::copysign(CLOSEST, fromMiddle), figure->position.y}, RUN_IN), WALK);
    }
    delay(RUN_IN, [this, info, ended = std::move(ended)] { push(info, ended); });
}

vz::Node* DuelField::addClash(int lane)
{
    constexpr float SMALL = .34f;
    auto clash = add<Node>({.at = {size.w / 2, rowOf(lane) + 60}, .anchor = {0, 0}, .z = 8});
    clash->add<vz::Sprite>({.z = -1}, "ui/light_round_white")->size = {180, 160};
    clash->add<vz::Effect>({.scale = .4f}, "effects/zdfb_effect_a/skeleton")->play("effect", vz::LOOPS);
    versus::showVersusLetters(*clash, {0, 78}, SMALL, /*later=*/0);
    return clash;
}

/// The two figures and the clash between them move to and fro, while the cards show who loses life and heroes.
void DuelField::push(const ShowInfo& info, std::function<void()> ended)
{
    auto clash = addClash(info.npc_line);
    auto& left = slot(LEFT, info.lane);
    auto& right = slot(RIGHT, info.npc_line);
    bool hasPlayerWon = info.isLeft;
    auto pushes = pushesOf(info.fightTime, hasPlayerWon, reach());
    float seconds = 0;
    for (auto& each : pushes)
        seconds += each.seconds;
    for (auto [figure, off] : {std::pair(left.figure, -CLOSEST), std::pair(right.figure, CLOSEST)})
        if (figure) {
            figure->position.x = size.w / 2 + off; // exactly there, even if there were too few frames to run
            figure->rest();
        }
    for (auto moved : {static_cast<Node*>(left.figure), static_cast<Node*>(right.figure), clash}) {
        std::vector<vz::ActionPtr> moves;
        for (auto& each : pushes)
            moves.push_back(vz::moveBy({each.distance, 0}, each.seconds, each.ease));
        if (moved)
            moved->run(vz::sequence(std::move(moves)), WALK);
    }
    left.card->showHp(info.leftHP, info.leftHPMax, seconds);
    right.card->showHp(info.rightHP, info.rightHPMax, seconds);
    greyOutHeroes(left, info.left_order, seconds);
    greyOutHeroes(right, info.right_order, seconds);
    delay(seconds, [this, info, clash, ended = std::move(ended)] {
        clash->remove();
        playDefeat(info, ended);
    });
}

/// Turns the icons grey one after the other; the last one when the push ends.
void DuelField::greyOutHeroes(LaneSlot& slot, const std::vector<int64_t>& order, float seconds)
{
    for (size_t i = 0; i < order.size(); i++)
        if (auto icon = slot.heroes.find(order[i]); icon != slot.heroes.end())
            icon->second->delay(seconds * static_cast<float>(i + 1) / static_cast<float>(order.size()),
                                [icon = icon->second] { icon->gray = true; });
}

void DuelField::playDefeat(const ShowInfo& info, std::function<void()> ended)
{
    constexpr float LYING = .4f;
    bool hasPlayerWon = info.isLeft;
    auto player = slot(LEFT, info.lane).figure, monster = slot(RIGHT, info.npc_line).figure;
    auto winner = hasPlayerWon ? player : monster, loser = hasPlayerWon ? monster : player;
    if (winner)
        winner->rest();
    if (loser) {
        loser->playAction("die", vz::ONCE);
        add<vz::Effect>({.at = loser->position + Vec2{0, 50}, .z = 8}, "effects/zdfb_effect_a_hit/skeleton")
            ->playAndRemove();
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
    auto& laneSlot = slot(side, lane);
    if (laneSlot.figure)
        laneSlot.figure->run(vz::moveTo(laneSlot.home, BACK), WALK);
}

/// Shows how a player or a group of monsters has come out of all fights.
void DuelField::showSummary(Side side, int lane, const TeamPVEFieldModel::Summary& summary)
{
    auto& laneSlot = slot(side, lane);
    if (laneSlot.figure && summary.leftHp)
        laneSlot.figure->visible = *summary.leftHp > 0;
    int64_t full = std::max<int64_t>(1, summary.maxHp);
    laneSlot.card->showHp(summary.leftHp.value_or(full), full, /*seconds=*/.1f); // who had no fight has lost nothing
    for (auto& [place, icon] : laneSlot.heroes)
        icon->gray = summary.isOut(place);
}

}
