#include "app/views/powerrace/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/powerrace.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/scripted.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/ranks.h"
#include "app/views/heroes/HeroFacts.h"
#include "table/heroes.pb.h"
#include "vz/GridView.h"
#include "vz/RichText.h"

namespace powerrace {

using vz::Size;
using vz::Vec2;
using Place = PowerRankingModel::Place;
using Goal = PowerRankingModel::Goal;

namespace {

enum Text : int64_t { TEXT_REACHED = 1556, TEXT_MISSING = 990730, TEXT_RULES, TEXT_PAID_AT_END };

constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff};
constexpr float EDGE = 26, WIDTH = Panel::FRAME.w - 2 * EDGE;
constexpr float PLACE = 60; // so low that a part of the next row is visible

/// The player's card, with buttons to write a message, compare heroes or fight a duel.
void showCard(const RankingModel::Row& who)
{
    RankingReturn where{RANKING_ABILITY, who.number(&RankingModel::Row::id), who.number(&RankingModel::Row::district)};
    if (where.owner != app.role().getRoleId() || where.district != app.role().getDistrict())
        app.chatModel->requestOtherInfo(where.owner, where.district, 0,
                                        {.isHideCompare = false, .back = {POWER_RANKING_VIEW, where}});
}

void showPrizes(vz::Node& on, int64_t drop, Vec2 last, float width)
{
    if (!drop)
        return;
    auto prizes = app.role().getItemsByDropId(drop);
    for (auto prize = prizes.rbegin(); prize != prizes.rend(); ++prize) {
        on.add({.at = last, .anchor = {.5f, .5f}}, itemOf(*prize, width));
        last.x -= width + 5;
    }
}

vz::Ptr<vz::Node> rowOf(const Place& place, bool isOwn)
{
    constexpr Size ROW{WIDTH, PLACE};
    constexpr float MIDDLE = ROW.h / 2;
    auto cell = vz::make<vz::Button>(vz::Button::Options{.size = ROW, .zooms = false});
    auto& row = *cell->face();
    cell->onClick = [who = place.who] { showCard(who); };
    kit::row(row, {.at = row.center()}, ROW, isOwn ? kit::Row::Mine : kit::Row::Plain);
    showRank(row, {.at = {32, MIDDLE}}, place.rank, 48);
    row.add<PlayerHeadIcon>(
        {.at = {90, MIDDLE}, .anchor = {.5f, .5f}},
        PlayerHeadIcon::Data{place.who.number(&RankingModel::Row::avatar), place.who.number(&RankingModel::Row::frame)},
        50.f);
    kit::label(row, {.at = {128, MIDDLE + 13}, .anchor = {0, .5f}}, place.who.name, style::PAPER.sized(19))
        ->shrinkTo(230, 13);
    kit::label(row, {.at = {128, MIDDLE - 14}, .anchor = {0, .5f}},
               text(WORD_STRENGTH) + " " + PowerRankingModel::getFormatStr(place.ability),
               style::PAPER.sized(17).colored(style::INK_LABEL));
    showPrizes(row, place.award, {ROW.w - 42, MIDDLE}, 50);
    return cell;
}

}

// --- places

void PRRankingAwardPanel::updateUI(const PowerRankingModel& model)
{
    constexpr size_t ON_STEPS = 3;
    removeChildren();
    auto stage = add<Node>({.at = {EDGE - 2, 248}, .anchor = {0, 0}}, Size{WIDTH + 4, 330});
    stage->add<vz::ColorRect>({.anchor = {0, 0}}, Size{stage->size.w, 290}, vz::Color(0x5f7ade));
    auto sky = stage->add<Node>({.anchor = {0, 0}}, Size{stage->size.w, 290});
    sky->clips = true;
    auto rays = sky->add<vz::Sprite>({.at = {sky->size.w / 2, 130}}, "ui/fx_rays");
    rays->size = {760, 760};
    rays->opacity = .6f;
    auto places = model.getRankingAwardAry();
    for (size_t i = std::min(places.size(), ON_STEPS); i-- > 0;)
        showStep(*stage, places[i]);
    auto list = add<vz::GridView<Place>>({.at = {EDGE, 98}, .anchor = {0, 0}},
                                         vz::GridOptions{.view = {WIDTH, 142}, .cell = {WIDTH, PLACE}, .gap = {0, 4}},
                                         [](const Place& place, int) { return rowOf(place, false); });
    if (places.size() > ON_STEPS)
        list->fill(std::vector(places.begin() + ON_STEPS, places.end()));
    if (auto own = model.getSelfRankingInfo())
        showOwn(*own, places);
}

void PRRankingAwardPanel::showStep(Node& on, const Place& place)
{
    struct
    {
        Vec2 feet;
        float zoom;
    } constexpr STEPS[] = {{{263, 150}, 1.05f}, {{89, 124}, .98f}, {{437, 116}, .92f}};
    auto& [feet, zoom] = STEPS[std::clamp<int64_t>(place.rank, 1, 3) - 1];
    auto step = on.add<vz::Button>({.at = feet - Vec2{0, 58}}, vz::Button::Options{.picture = "", .size = {176, 147}});
    step->onClick = [who = place.who] { showCard(who); };
    auto& face = *step->face();
    face.add<vz::Sprite>({.at = face.center()}, fmt::format("ui/power_step_{}", place.rank))->size = face.size;
    showRank(face, {.at = {26, 78}}, place.rank, 46);
    kit::label(face, {.at = {102, 97}}, place.who.name, style::LABEL.sized(19))->shrinkTo(126, 12);
    kit::label(face, {.at = {102, 76}}, PowerRankingModel::getFormatStr(place.ability),
               style::LABEL.sized(18).colored(GOLD));
    showPrizes(face, place.award, {130, 38}, 52);
    if (auto model = app.configUtils->getHeroModelInfo(place.who.number(&RankingModel::Row::avatar) * 100 + 1)) {
        auto figure = on.add<Role>({.at = feet, .anchor = {.5f, 0}, .z = 1}, model->image(), zoom);
        figure->onClick = step->onClick;
        if (place.rank == 3)
            figure->faceAt(-10000);
    }
}

/// The player's own place; without one, how much power is missing.
void PRRankingAwardPanel::showOwn(const PowerRankingModel::Standing& own, const std::vector<Place>& places)
{
    if (own.isIn) {
        add({.at = {EDGE, 24}, .anchor = {0, 0}}, rowOf(own.place, true));
        return;
    }
    auto row = kit::row(*this, {.at = {FRAME.w / 2, 58}}, {WIDTH, 68}, kit::Row::Mine);
    int64_t power = app.role().getTotalAbility(), least = places.empty() ? 0 : places.back().ability;
    kit::label(*row, {.at = row->center()},
               text(TEXT_MISSING, {PowerRankingModel::getFormatStr(std::max<int64_t>(1, least - power + 1))}),
               style::PAPER.sized(20))
        ->shrinkTo(WIDTH - 40, 13);
}

// --- goals

static constexpr Size GOAL{WIDTH, 102};

static vz::Ptr<vz::Node> rowOf(const Goal& goal, int64_t power, bool isNext)
{
    auto cell = vz::make<vz::Node>(GOAL);
    auto& row = *cell;
    bool isReached = goal.power <= power;
    kit::row(row, {.at = row.center()}, GOAL, isReached ? kit::Row::Done : isNext ? kit::Row::Mine : kit::Row::Plain);
    kit::label(row, {.at = {20, 70}, .anchor = {0, .5f}}, text(WORD_STRENGTH),
               style::PAPER.sized(18).colored(style::INK_LABEL));
    kit::label(row, {.at = {62, 71}, .anchor = {0, .5f}}, PowerRankingModel::getFormatStr(goal.power),
               style::PAPER.sized(28));
    if (isReached) {
        row.add<vz::Sprite>({.at = {40, 30}}, "ui/row_check_done")->size = {40, 40};
        kit::label(row, {.at = {70, 30}, .anchor = {0, .5f}}, text(TEXT_REACHED),
                   style::PAPER.sized(20).colored(style::GAIN));
    } else {
        int64_t percent = 100 * power / goal.power;
        auto bar = kit::bar(row, {.at = {95, 32}}, kit::Bar::Experience, {150, 22});
        bar->setPercent(static_cast<float>(percent));
        kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{}%", percent), style::LABEL.sized(16));
    }
    showPrizes(row, goal.award, {GOAL.w - 52, GOAL.h / 2}, 74);
    return cell;
}

void PRPowerAwardPanel::updateUI(const PowerRankingModel& model)
{
    int64_t power = app.role().getTotalAbility();
    auto goals = model.getPowerAwardAry();
    std::ranges::reverse(goals);
    auto ahead = std::ranges::find_if(goals, [power](auto& goal) { return goal.power > power; });
    int64_t next = ahead == goals.end() ? 0 : ahead->power;
    std::reverse(goals.begin(), ahead); // of the reached ones, the highest comes first
    std::rotate(goals.begin(), ahead, goals.end());
    removeChildren();
    kit::label(*this, {.at = {FRAME.w / 2, 38}}, text(TEXT_PAID_AT_END), style::LABEL.sized(17).colored(PALE));
    add<vz::GridView<Goal>>({.at = {EDGE, 58}, .anchor = {0, 0}},
                            vz::GridOptions{.view = {WIDTH, 478}, .cell = GOAL, .gap = {0, 6}},
                            [power, next](const Goal& goal, int) { return rowOf(goal, power, goal.power == next); })
        ->fill(goals);
}

// --- the prize

void PRHeroPreview::updateUI(const PowerRankingModel&)
{
    constexpr int64_t STAGE = 210; // for trying the hero
    if (!children().empty())
        return;
    auto model = PowerRankingModel::getHeroInfo();
    if (!model)
        return;
    auto hero = std::make_shared<const HeroModel>(*model);
    kit::label(*this, {.at = {42, FRAME.h - 54}, .anchor = {0, .5f}}, text(hero->info().name()),
               style::TITLE.sized(36).colored(style::quality(static_cast<int>(hero->quality()))));
    add<heroes::HeroFacts>({.at = {EDGE, 110}, .anchor = {0, 0}}, *hero, Size{WIDTH, 366});
    kit::button(*this, {.at = {158, 66}}, text(WORD_HERO_CARD), kit::ButtonKind::Blue,
                [hero] { app.scene->openPanel(CARD_PANEL, {.hero = hero}); });
    kit::button(
        *this, {.at = {408, 66}}, text(WORD_TRY_OUT), kit::ButtonKind::Yellow,
        [] {
            openTrialFight(STAGE, {POWER_RANKING_VIEW, RankingReturn()});
        },
        240);
}

// --- rules

void PRRulePanel::updateUI(const PowerRankingModel&)
{
    if (!children().empty())
        return;
    auto card = kit::card(*this, {.at = center()}, {WIDTH, FRAME.h - 2 * EDGE});
    auto words =
        card->add<vz::RichText>({.at = {26, card->size.h - 26}, .anchor = {0, 1}}, WIDTH - 52, style::PAPER.sized(20));
    words->setText(text(TEXT_RULES));
}

}
