/*
 * Draws the parts of the explore views: bosses, attack costs, tickets, bonus times and the team. A
 * boss's table row becomes a BossDetails, which decides the figure, name and colours of his card,
 * while his life and remaining time come from the model's record. The health bar, the cost and the
 * bonus times refresh themselves once a second; the ticket count and the dot on the line-up button
 * follow events instead. An attack checks the boss and the tickets again at the tap, because what
 * the screen shows may be a second old.
 */
#include "app/views/explore/widgets.h"
#include "app/manager/colors.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/lineup.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/collection.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/refill.h"
#include "table/monsters.pb.h"
#include "table/towers.pb.h"
#include "vz/Clock.h"

using vz::Size;
using vz::Vec2;

namespace explore {

BossDetails bossDetailsOf(const Boss& boss)
{
    BossDetails details;
    auto row = app.configUtils->getExploreEventInfo(boss.boss_entry());
    // An unknown entry keeps the defaults: an empty name, quality 3 and hero 0.
    if (!row)
        return details;
    details.name = text(row->name());
    // Table quality 0 becomes 3 and 3 becomes 6; values beyond are clamped, since the result is
    // part of the card's picture names.
    details.quality = std::clamp<int64_t>(row->quality() + 3, 3, 6);
    // The group is the row's second argument. A shorter row asks for group 0, and without a leader
    // the hero stays 0.
    auto leader = app.configUtils->getMaxClassNpcByGroupId(row->arg_size() > 1 ? row->arg(1) : 0).first;
    details.hero = leader ? leader->hero_entry() : 0;
    return details;
}

Role* showFigure(vz::Node& on, const vz::Place& place, const BossDetails& details, float zoom)
{
    auto figure = on.add<Role>(place, imageOfHero(details.hero), zoom);
    // A point just left of the figure's own place makes it look left.
    figure->faceAt(place.at.x - 1);
    figure->touchable = app.configUtils->getPokedexNpcByEntry(details.hero) != nullptr;
    // The hero is captured by value, because the details may be gone by the time of the tap.
    figure->onClick = [hero = details.hero] { app.scene->pushView(BOSS_DETAIL_VIEW, hero); };
    return figure;
}

// --- condition of a boss

BossHealthBar::BossHealthBar(const ExploreModel& model, const Boss& boss, Size bar)
    : Node(Size{bar.w, bar.h + 34}), model_(model), boss_(boss)
{
    // Hangs from the middle of its top edge. The 34 below the bar hold the line with finder and
    // remaining time.
    anchor = {.5f, 1};
}

void BossHealthBar::build()
{
    float high = size.h - 34;
    bar_ = kit::bar(*this, {.at = {size.w / 2, size.h - high / 2}}, kit::Bar::Foe, {size.w, high});
    health_ = kit::label(*this, {.at = {size.w / 2, size.h - high / 2}, .z = 1}, "", style::LABEL.sized(high * .74f));
    auto finder = kit::label(*this, {.at = {4, 13}, .anchor = {0, .5f}},
                             text(TEXT_FINDER) + (model_.isMine(boss_) ? text(TEXT_ME) : boss_.boss_owner_name()),
                             style::LABEL.sized(17).colored(PALE));
    finder->shrinkTo(size.w * .48f, 11);
    left_ = kit::label(*this, {.at = {size.w - 4, 13}, .anchor = {1, .5f}}, "", style::LABEL);
    refresh();
    every(1, [this] { refresh(); });
    // The refresh above may find the boss already over before the owner has been able to set
    // `onOver`, so this is looked at again once build is done.
    delay(0, [this] {
        if (isOver_ && onOver)
            onOver();
    });
}

void BossHealthBar::refresh()
{
    constexpr int64_t SOON = 300; // seconds
    // If the model no longer has the boss, the last copy stays on show.
    if (auto now = model_.getBossDataById(boss_.boss_id(), boss_.boss_level()))
        boss_ = *now;
    auto [now, whole] = ExploreModel::getBossHp(boss_);
    int64_t left = ExploreModel::getBossLeftTime(boss_);
    // A whole of 0 gives an empty bar instead of a division by zero; 250 of 1000 gives 25.
    bar_->setPercent(whole > 0 ? 100 * static_cast<float>(now) / static_cast<float>(whole) : 0);
    health_->setText(fmt::format("{}/{}", now, whole));
    health_->shrinkTo(size.w - 16, 9);
    // Beaten is tested before gone, so a boss without life reads as beaten even when his time is
    // up too. The colour below must keep the same order.
    left_->setText(now <= 0    ? text(TEXT_BEATEN)
                   : left <= 0 ? text(TEXT_GONE)
                               : vz::format(text(TEXT_LEFT), app.timeUtils.getTimeStr4_2_diff(left)));
    left_->setColor(now <= 0      ? colors::LABEL_TEXT_GREEN
                    : left <= 0   ? colors::LABEL_TEXT_RED
                    : left < SOON ? colors::LABEL_TEXT_YELLOW
                                  : colors::WHITE);
    // The exchange comes before the test of `onOver`, so the end is noted even while nobody
    // listens, which the delayed check in build relies on. Later ticks find the flag set and don't
    // call again.
    if ((now <= 0 || left <= 0) && !std::exchange(isOver_, true) && onOver)
        onOver();
}

// --- the cards

static constexpr Size CARD{304, 446};
static constexpr float HEAD_ROOM = 40; // heads stick out above the cards

// The boss is copied, but the model is only referenced and must outlive the card and its health
// bar.
BossCard::BossCard(const ExploreModel& model, const Boss& boss, bool isNext)
    : Node(Size{CARD.w, CARD.h + HEAD_ROOM}), model_(model), boss_(boss), isNext_(isNext)
{}

// Cells and view are 446 + 40 = 486 high, so the heads have room. Three cards need a width of 3 *
// 304 + 2 * 14 + 2 * 22 = 984 to show without scrolling.
vz::GridOptions BossCard::row(float width)
{
    return {.view = {width, CARD.h + HEAD_ROOM},
            .cell = {CARD.w, CARD.h + HEAD_ROOM},
            .gap = {14, 0},
            .margin = {.left = 22, .right = 22},
            .way = vz::ScrollView::Way::Sideways};
}

void BossCard::build()
{
    auto details = bossDetailsOf(boss_);
    bool isAlive = ExploreModel::isAlive(boss_);
    // The paper sits in the bottom left corner, which leaves the head room free above it.
    auto paper = add<Node>({.anchor = {0, 0}}, CARD);
    if (isNext_)
        kit::glow(*paper, CARD);
    auto ground = paper->add<Node>({.at = {6, 6}, .anchor = {0, 0}}, Size{CARD.w - 12, CARD.h - 12});
    // The ground's picture and the mound are wider than the ground and are cut off at its edges.
    ground->clips = true;
    ground->add<vz::Sprite>({.at = ground->center()}, fmt::format("ui/card_ground_{}", details.quality))->size = {
        CARD.w * 1.12f, CARD.h * 1.12f};
    auto mound = ground->add<vz::Sprite>({.at = {ground->size.w / 2, 288}, .anchor = {.5f, 1}}, "ui/explore_mound");
    // Scales the mound to a width of 380 whatever its picture's size: one 190 wide is doubled. The
    // minimum of 1 prevents a division by zero.
    mound->scale = {380 / std::max(1.f, mound->size.w), 380 / std::max(1.f, mound->size.w)};
    ground->add<vz::Sprite>({.at = {ground->size.w / 2, 4}, .anchor = {.5f, 0}}, "ui/card_veil")->size = {
        ground->size.w - 8, 240};
    auto frame = paper->add<vz::NinePatch>({.at = paper->center(), .z = 1},
                                           fmt::format("ui/card_hero_{}", isAlive ? details.quality : 1), CARD);
    // The figure is a child of the paper, not of the clipped ground, so that its head can stick
    // out above the card.
    auto figure = showFigure(*paper, {.at = {CARD.w / 2, 230}, .z = 2}, details, 1.5f);
    if (!isAlive)
        ground->gray = frame->gray = figure->gray = true;

    auto color = style::quality(static_cast<int>(details.quality));
    // The level has to be made before the name, which gets the width that is left: beside a level
    // 60 wide, 304 - 56 - 60 = 188.
    auto level = kit::label(*paper, {.at = {22, 160}, .anchor = {0, .5f}, .z = 3},
                            text(WORD_LV_OF, {boss_.boss_level()}), style::LABEL.sized(19).colored(GOLD));
    kit::label(*paper, {.at = {CARD.w - 22, 160}, .anchor = {1, .5f}, .z = 3}, details.name,
               style::LABEL.sized(22).colored(color))
        ->shrinkTo(CARD.w - 56 - level->size.w, 12);
    // With 24 for the bar and 34 for the line below, this reaches from 144 down to 86; buttons fit
    // beneath.
    healthBar_ = paper->add<BossHealthBar>({.at = {CARD.w / 2, 144}, .z = 3}, model_, boss_, Size{CARD.w - 40, 24});
}

// The cells must already lie in their final places, because these are read here as the goals of
// the movement. The fourth card starts after 0.18 seconds and arrives after 0.43.
void playEntrance(vz::ScrollView& row)
{
    constexpr float APART = .06f, TIME = .25f;
    float wait = 0;
    for (auto& cell : row.content()->children()) {
        Vec2 rest = cell->position;
        cell->position = rest + Vec2{row.size.w, 0};
        cell->run(vz::seq(vz::wait(wait), vz::moveTo(rest, TIME, vz::Ease::SineOut)));
        wait += APART;
    }
}

// --- attacks

void showCost(vz::Node& on, const vz::Place& place, ExploreAttack attack, float size)
{
    // An empty holder, so that each refresh can throw away the old price and draw a new one in the
    // same place.
    auto tag = on.add<vz::Node>(place, Size{1, 1});
    auto refresh = [tag, attack, size] {
        int64_t now = vz::Clock::get().serverTime(), cost = exploreFightCost(attack, now);
        bool isCheap = attack == EXPLORE_SUPER && isInExploreHours(EXPLORE_HALF_TIME, now);
        tag->removeChildren();
        // Too few tickets outrank the half price: the warning colour shows even when the attack is
        // cheap.
        auto look = style::LABEL.sized(size).colored(cost > app.roleModel->getItemNum(ITEM_EXPLORE_FIGHT)
                                                         ? style::NOT_ENOUGH_DARK
                                                     : isCheap ? GOOD
                                                               : style::CREAM);
        kit::price(*tag, {}, displayInfo(ITEM_EXPLORE_FIGHT).picture, std::to_string(cost), look);
    };
    refresh();
    tag->every(1, refresh);
}

void attack(ExploreModel& model, ExploreAttack attack, const Boss& boss, bool isFromList)
{
    constexpr int64_t TEXT_DEFEATED = 3144;
    // Prefers the model's present record to the caller's copy, which may have been taken when the
    // boss still had life.
    auto known = model.getBossDataById(boss.boss_id(), boss.boss_level());
    auto& now = known ? *known : boss;
    if (ExploreModel::getBossHp(now).now <= 0)
        return toast(text(TEXT_DEFEATED), colors::ITEM_NAME_ORGIN_COLOR);
    if (ExploreModel::getBossLeftTime(now) <= 0)
        return toast(text(TEXT_GONE), colors::ITEM_NAME_ORGIN_COLOR);
    // Exactly enough tickets will do. With too few, the purchase dialog opens and no request is
    // sent; the player has to tap again afterwards.
    if (exploreFightCost(attack, vz::Clock::get().serverTime()) > app.roleModel->getItemNum(ITEM_EXPLORE_FIGHT))
        return app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::TICKETS});
    model.sendFightReq(attack, now, isFromList);
}

void Tickets::build()
{
    anchor = {.5f, .5f};
    kit::field(*this, {.at = {80, 20}}, {136, 32}, .9f);
    add<vz::Sprite>({.at = {14, 20}, .z = 1}, displayInfo(ITEM_EXPLORE_FIGHT).picture)->size = {42, 42};
    label_ = kit::label(*this, {.at = {76, 20}, .z = 1}, "", style::LABEL);
    auto more = add<vz::Button>({.at = {139, 20}, .z = 1}, vz::Button::Options{.picture = "ui/plus", .size = {30, 30}});
    more->onClick = [] { app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::TICKETS}); };
    listen(app.events, ITEM_INFO_CHANGED, &Tickets::refresh);
    refresh();
}

void Tickets::refresh()
{
    int64_t has = app.roleModel->getItemNum(ITEM_EXPLORE_FIGHT), most = refillLimit(ITEM_EXPLORE_FIGHT);
    label_->setText(fmt::format("{}/{}", has, most));
    // None at all is tested first, then a full stock; at or above the refill limit the count turns
    // green.
    label_->setColor(has < 1 ? style::NOT_ENOUGH_DARK : has >= most ? GOOD : style::CREAM);
    label_->shrinkTo(84, 11);
}

// --- bonus times

namespace {

// `name` and `effect` are text numbers, looked up only when shown.
struct Words
{
    int64_t name, effect;
    const char* icon;
};
const Words& wordsOf(ExploreBonus bonus)
{
    // Static, because a reference to them is returned.
    static constexpr Words HALF{48487, 4308, "ui/item_ticket_arena"}, DOUBLE{48488, 4309, "ui/res_star_coin"};
    return bonus == EXPLORE_HALF_TIME ? HALF : DOUBLE;
}

std::string hoursOf(ExploreBonus bonus)
{
    auto [from, to] = exploreHours(bonus);
    // The hours are seconds of the day, so 43200 reads 12:00. The division drops minutes; the
    // times have to be full hours.
    return fmt::format("{}:00 - {}:00", from / 3600, to / 3600);
}

}

/// Whether the sign is lit: during the bonus, without its first and its last second.
bool BonusTime::isOn() const
{
    auto [from, to] = exploreHours(bonus_);
    int64_t now = exploreTimeOfDay(vz::Clock::get().serverTime());
    return from < now && now < to;
}

void BonusTime::build()
{
    constexpr Vec2 RING{33, 33};
    light_ = add<vz::Sprite>({.at = RING, .z = -1}, "ui/glow_soft_gold");
    light_->size = {110, 110};
    // Dims for a second and brightens for a second, without end. Refresh only switches visibility,
    // so the pulse needs no restart.
    light_->run(vz::forever(vz::seq(vz::fadeTo(.2f, 1), vz::fadeIn(1))));
    ring_ = add<vz::Sprite>({.at = RING}, "ui/round");
    ring_->size = {66, 66};
    icon_ = add<vz::Sprite>({.at = RING, .z = 1}, wordsOf(bonus_).icon);
    icon_->size = {40, 40};
    name_ = kit::label(*this, {.at = {74, 44}, .anchor = {0, .5f}}, text(wordsOf(bonus_).name), style::LABEL.sized(19));
    hours_ = kit::label(*this, {.at = {74, 18}, .anchor = {0, .5f}}, hoursOf(bonus_), style::LABEL.sized(16));
    refresh();
    every(1, [this] { refresh(); });
}

void BonusTime::refresh()
{
    constexpr vz::Color OFF{0xc6cdf0}, OFF_HOURS{0xa9b2dc};
    bool on = isOn();
    light_->visible = on;
    ring_->gray = icon_->gray = !on;
    name_->setColor(on ? GOLD : OFF);
    hours_->setColor(on ? GOOD : OFF_HOURS);
}

bool BonusTime::touched(const vz::Touch& touch)
{
    // Every touch event drops the old tip, and only a finger that is down or moving gets a new
    // one. Clearing the pointer keeps the next event from removing the same node twice.
    if (tip_)
        tip_->remove();
    tip_ = nullptr;
    if (touch.phase == vz::Touch::Began || touch.phase == vz::Touch::Moved)
        showTip();
    return true;
}

void BonusTime::showTip()
{
    constexpr int64_t TEXT_OFF = 2368;
    constexpr Size TIP{250, 60}; // there is no more room below the chat
    bool on = isOn();
    auto color = on ? colors::YELLOW : colors::GRAY2;
    tip_ = add<Node>({.at = {0, size.h + 4}, .anchor = {0, 0}, .z = 100}, TIP);
    kit::field(*tip_, {.at = tip_->center()}, TIP);
    kit::label(*tip_, {.at = {TIP.w / 2, 43}, .z = 1}, hoursOf(bonus_), style::LABEL.colored(color));
    // The effect ends by 14 + 140 = 154 and the state starts no earlier than 250 - 14 - 74 = 162,
    // so the two never touch.
    kit::label(*tip_, {.at = {14, 18}, .anchor = {0, .5f}, .z = 1}, text(wordsOf(bonus_).effect),
               style::LABEL.colored(color))
        ->shrinkTo(140);
    kit::label(*tip_, {.at = {TIP.w - 14, 18}, .anchor = {1, .5f}, .z = 1}, text(on ? WORD_ACTIVE : TEXT_OFF),
               style::LABEL.colored(on ? colors::YELLOW : style::NOT_ENOUGH_DARK))
        ->shrinkTo(74);
}

// --- the team

vz::Button* lineupButton(vz::Node& on, const vz::Place& place, const Boss* against)
{
    auto button = on.add<vz::Button>(place, vz::Button::Options{.picture = "", .size = {80, 84}});
    button->face()->add<vz::Sprite>({.at = {40, 52}}, "ui/func_lineup")->size = {58, 58};
    kit::label(*button->face(), {.at = {40, 12}, .z = 1}, text(WORD_LINE_UP), style::LABEL);
    // Keeps the entry instead of the pointer, as the boss may be gone at the tap; 0 stands for no
    // boss. The line-up itself is fetched at the tap and so is current.
    button->onClick = [event = against ? against->boss_entry() : 0] {
        app.scene->pushView(LINE_VIEW, {.lineType = FIGHT_TYPE_EXPLORE,
                                        .lineInfo = app.roleModel->getLineInfo(FIGHT_TYPE_EXPLORE, {}, true),
                                        .event = event});
    };
    auto dot = kit::dot(*button);
    dot->visible = app.roleModel->canHeroLineUp();
    button->listen(app.events, LINEUP_LINRUP_NUM_RES, [dot](const LineupRoom& room) {
        // Changes to other line-ups don't concern the dot.
        if (room.lineType == LINEUP_TYPE_MAIN)
            dot->visible = room.isCanUp;
    });
    return button;
}

std::vector<Role*> showTeam(vz::Node& on, std::span<const Stand> stands)
{
    std::vector<Role*> team;
    for (int64_t entry : app.roleModel->getLineInfo(FIGHT_TYPE_EXPLORE, {}, true)) {
        auto hero = entry ? app.roleModel->getHeroByHeroEntry(entry) : nullptr;
        // Empty slots and unknown heroes use up no stand: a line-up of 0, A, B, 0, C puts A, B and
        // C on the first three. Heroes beyond the stands are left out, and the result can be
        // shorter than `stands`.
        if (!hero || team.size() == stands.size())
            continue;
        auto& stand = stands[team.size()];
        // Whoever stands lower is drawn in front: y 80 gives -80, above the -120 of y 120.
        auto role = on.add<Role>({.at = stand.at, .z = -static_cast<int>(stand.at.y)}, *hero, stand.zoom);
        role->touchable = false;
        role->faceAt(stand.at.x + (stand.looksLeft ? -1.f : 1.f));
        team.push_back(role);
    }
    return team;
}

}
