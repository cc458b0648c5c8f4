#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/teamfight.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/lines.h"
#include "app/views/result/BattleTeamRewardsItem.h"
#include "app/views/result/NewBattleResultPanel.h"
#include "app/views/result/TeamAfterFight.h"
#include "message/crossteam.pb.h"
#include "table/contests.pb.h"
#include "table/heroes.pb.h"

namespace result {

/// Result pages for fights of several players, and for the championship.

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_NO_LEVEL = 48236,
    TEXT_LOST = 48237,
    TEXT_WON = 48238,
    TEXT_BEST = 91100538,
    TEXT_COINS = 91100539,
    TEXT_POINTS = 91100540,
    TEXT_BONUS = 91100541,
    TEXT_DOUBLED = 91100542,
};

PlayerHeadIcon::Data faceOf(const msg::GeneralTeamMemberInfo& member)
{
    return {.avatar = member.avatar(), .frame = member.frame(), .level = member.level()};
}

}

BattleTeamRewardsItem::BattleTeamRewardsItem(FightEnd::Team::Member member)
    : Node(Size{340, 84}), member_(std::move(member))
{}

/// A stamp on a prize that has been doubled, which shrinks onto it.
static void addDoubleStamp(vz::Node& icon)
{
    auto stamp = icon.add<vz::NinePatch>({.at = {icon.size.w / 2, icon.size.h - 8}, .z = 9}, "ui/btn_small_yellow",
                                         Size{50, 24});
    kit::label(*stamp, {.at = stamp->center()}, text(WORD_DOUBLE), style::LABEL.sized(14));
    stamp->scale = {2.6f, 2.6f};
    stamp->run(vz::scaleTo(1, .4f, vz::Ease::BackOut));
}

void BattleTeamRewardsItem::build()
{
    constexpr int64_t TEXT_NOTHING = 48232;
    constexpr float ICON = 70, STEP = 78;
    bool isMine = app.role().equalGuid(member_.info.guid());
    add<PlayerHeadIcon>({.at = {48, 52}}, faceOf(member_.info), 60.f);
    fitName(*kit::label(*this, {.at = {48, 10}}, member_.info.name(),
                        style::LABEL.sized(16).colored(isMine ? colors::BLUE4 : colors::WHITE)),
            102, 10);
    if (member_.awards.empty()) {
        kit::label(*this, {.at = {220, 42}}, text(TEXT_NOTHING), style::LABEL.sized(18));
        return;
    }
    auto strip = add<vz::ScrollView>({.at = {102, 2}, .anchor = {0, 0}}, Size{230, 80}, vz::ScrollView::Way::Sideways);
    strip->setContentSize({std::max(230.f, STEP * static_cast<float>(member_.awards.size())), 80});
    float x = STEP / 2;
    for (auto& prize : member_.awards) {
        auto icon = itemOf(prize, ICON);
        strip->content()->add({.at = {x, 40}, .anchor = {.5f, .5f}}, icon);
        x += STEP;
        bool isExtra = prize.extra() != 0; // extra prizes aren't doubled
        if (member_.isDouble && !isExtra)
            addDoubleStamp(*icon);
    }
}

static void showTeamPrizes(NewBattleResultPanel& panel)
{
    static constexpr Size VIEW{348, 260};
    constexpr float ROW = 86, WAIT = .5f, MOVE = .2f;
    bool hasPrizes = panel.end().team && !panel.end().team->members.empty(); // replays of single fights have none
    if (!hasPrizes)
        return panel.listPrizes(Prizes()); // says that there are none
    panel.caption(WORD_PRIZES_WON);
    auto ground = panel.withFadeIn(panel.addPart(VIEW.h + 16));
    kit::field(*ground, {.at = ground->center()}, ground->size);
    auto list = ground->add<vz::ScrollView>({.at = ground->center(), .anchor = {.5f, .5f}}, VIEW);
    auto& members = panel.end().team->members;
    float height = std::max(VIEW.h, ROW * static_cast<float>(members.size()));
    list->setContentSize({VIEW.w, height});
    for (size_t i = 0; i < members.size(); i++)
        list->delay(static_cast<double>(WAIT) * static_cast<double>(i + 1), [list, height, i, member = members[i]] {
            float bottom = ROW * static_cast<float>(i + 1);
            list->content()->add<BattleTeamRewardsItem>({.at = {4, height - bottom + 1}, .anchor = {0, 0}}, member);
            if (height > VIEW.h)
                list->scrollTo(std::max(0.f, bottom - VIEW.h) / (height - VIEW.h) * 100, MOVE);
        });
}

/// The best player of both sides stands in the light.
static void showBest(NewBattleResultPanel& panel, const msg::GeneralTeamMemberInfo& best, float x)
{
    constexpr float FEET = 174, CAPTION = 457;
    constexpr Size CARD{300, 62};
    auto& stage = panel.stage();
    addLight(stage, {x, 300}, {760, 560}, .8f);
    stage.add<vz::Sprite>({.at = {x, FEET}, .z = -1}, "ui/fx_ring_stand_gold")->size = {260, 84};
    auto look = app.configUtils->getHeroModelInfo(best.model());
    panel.withFadeIn(stage.add<Fighter>({.at = {x, FEET}}, look ? look->image() : imageOfHero(best.avatar()), .94f))
        ->play("proud");
    auto plate = panel.withFadeIn(stage.add<vz::NinePatch>({.at = {x, CAPTION}}, "ui/name", Size{220, 34}));
    kit::label(*plate, {.at = plate->center()}, text(TEXT_BEST), style::LABEL.sized(20).colored(colors::GOLD));
    auto card = panel.withFadeIn(stage.add<vz::Node>({.at = {x, 121}, .anchor = {.5f, .5f}, .z = 1}, CARD));
    kit::row(*card, {.at = card->center()}, CARD, kit::Row::Gold);
    card->add<PlayerHeadIcon>({.at = {41, 32}}, faceOf(best), 74.f)->touchable = false;
    kit::label(*card, {.at = {92, 43}, .anchor = {0, .5f}}, best.name(), style::LABEL.sized(20))->shrinkTo(196, 12);
    kit::price(*card, {.at = {90, 18}, .anchor = {0, .5f}}, "image/common/fightValue/icon.png",
               std::to_string(best.ability()), style::LABEL.sized(18));
}

/// The best player of both sides in the middle; or to the left, if the player has won coins and points, which are then
/// listed to the right.
static void showHalvane(NewBattleResultPanel& panel)
{
    constexpr float BESIDE = 336, WINDOW = 827;
    auto& team = panel.end().team;
    bool hasPrizes = team && team->gains;
    if (team && team->best)
        showBest(panel, *team->best, hasPrizes ? BESIDE : panel.stage().center().x);
    if (!hasPrizes)
        return;
    panel.placeWindow({WINDOW, 283});
    panel.heading(WORD_PRIZES_WON);
    // What the fight brought, counted up from 0, and behind it the bonus.
    auto row = [&](const char* icon, int64_t title, const FightEnd::Team::Gain& gain) {
        auto bonus = fmt::format("+{}", gain.add) + inBrackets(fmt::format("{}{}%", text(TEXT_BONUS), gain.odds));
        return panel.valueRow({.icon = icon, .title = title, .value = gain.base, .remark = bonus, .change = gain.base});
    };
    row("ui/res_halvane_coin", TEXT_COINS, team->gains->first);
    auto points = row("ui/res_fame", TEXT_POINTS, team->gains->second);
    if (team->isDouble)
        kit::tag(*points, {.at = {points->size.w - 60, points->size.h - 4}, .anchor = {.5f, .5f}, .z = 2},
                 text(TEXT_DOUBLED));
}

static const table::ChampionshipScoreLevel* scoreLevel(int64_t level)
{
    return app.configUtils->getChampionshipScoreLevel(level);
}

/// How much of the way from a level to the next one a score is, in percent.
static float percentOfLevel(int64_t score, int64_t level)
{
    auto from = scoreLevel(level), to = scoreLevel(level + 1);
    return from && to && to->score() > from->score()
               ? static_cast<float>(score - from->score()) / static_cast<float>(to->score() - from->score()) * 100
               : 100;
}

/// The badge and name of a level, at one end of the bar.
struct LevelSign
{
    vz::Sprite* icon;
    vz::Label* name;
    void show(const table::ChampionshipScoreLevel* row) const
    {
        if (!row)
            return;
        icon->show(fmt::format("image/topFight/icon/{}.png", row->level()));
        icon->size = {76, 76};
        name->setText(text(vz::toNumber(row->name()).value_or(0)));
        name->shrinkTo(100, 12);
    }
};

static void showScore(NewBattleResultPanel& panel, int64_t score, int64_t change)
{
    auto footer = panel.withFadeIn(panel.addPart(30));
    auto line = footer->add<vz::Node>({.at = footer->center()});
    auto caption = kit::label(*line, {.anchor = {0, .5f}}, text(panel.end().isWin() ? TEXT_WON : TEXT_LOST),
                              style::LABEL.sized(20));
    auto value = kit::label(*line, {.anchor = {0, .5f}}, fmt::format("{}（{:+}）", score, change),
                            style::LABEL.sized(20).colored(colors::GREEN4));
    caption->position.x = -(caption->size.w + value->size.w) / 2;
    value->position.x = caption->position.x + caption->size.w;
}

static LevelSign addSign(NewBattleResultPanel& panel, vz::Node& row, float x, int64_t level)
{
    auto node = panel.withFadeIn(row.add<vz::Node>({.at = {x, 74}}));
    LevelSign sign{node->add<vz::Sprite>({}, "image/topFight/icon/1.png"),
                   kit::label(*node, {.at = {0, -52}}, "", style::LABEL.sized(18))};
    sign.show(scoreLevel(level));
    return sign;
}

/// The level after this one. The highest level stands at both ends of the bar.
static int64_t nextOf(int64_t level)
{
    return scoreLevel(level + 1) ? level + 1 : level;
}

/// Runs the bar to that percentage at an even pace.
static void runTo(vz::ProgressBar& bar, float percent, std::function<void()> done = {})
{
    constexpr float PACE = 100; // percent a second
    bar.progressTo(percent, std::abs(percent - bar.percent()) / PACE, std::move(done));
}

/// A bar between two levels, which runs from the old score to the new one. If the level has risen, it first runs to its
/// end, then on between the next two levels.
static void showChampionship(NewBattleResultPanel& panel)
{
    constexpr float MIDDLE = NewBattleResultPanel::WIDTH / 2;
    if (!panel.has("new_level")) { // the server's reply had no score
        auto row = panel.addPart(60);
        panel.withFadeIn(kit::label(*row, {.at = row->center()}, text(TEXT_NO_LEVEL), style::LABEL.sized(20)));
        return;
    }
    auto row = panel.addPart(124);
    int64_t oldLevel = panel.resultNumber("old_level"), newLevel = panel.resultNumber("new_level"),
            oldScore = panel.resultNumber("old_score"), newScore = panel.resultNumber("new_score");
    auto left = addSign(panel, *row, MIDDLE - 142, oldLevel);
    auto right = addSign(panel, *row, MIDDLE + 142, nextOf(oldLevel));
    auto bar = kit::bar(*row, {.at = {MIDDLE, 74}}, kit::Bar::Experience, {190, 22});
    bar->setPercent(percentOfLevel(oldScore, oldLevel));
    panel.withFadeIn(bar, [=] {
        bool wasHighest = !scoreLevel(oldLevel + 1);
        if (wasHighest)
            return;
        bool hasRisen = newLevel > oldLevel;
        if (!hasRisen) // after a fall to a lower level, the bar runs back until it is empty
            return runTo(*bar, percentOfLevel(newScore, oldLevel));
        runTo(*bar, 100, [=] {
            left.show(scoreLevel(newLevel));
            right.show(scoreLevel(nextOf(newLevel)));
            bar->setPercent(0);
            runTo(*bar, percentOfLevel(newScore, newLevel));
        });
    });
    showScore(panel, newScore, newScore - oldScore);
}

static const Page stage{FIGHT_TYPE_TEAM, showTeamPrizes, Page::Won, Page::WindowInMiddle};
static const Page halvane{FIGHT_TYPE_HALVANE, showHalvane, Page::WonOrLost, Page::OwnLayout};
static const Page championship{FIGHT_TYPE_TOPFIGHT, showChampionship, Page::WonOrLost};

}
