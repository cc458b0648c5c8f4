/*
 * Draws the ranking anew at each updateUI: up to three leaders on steps, the rest in a list, and a
 * row at the bottom for the player. The list and the player's own place share rowOf and differ
 * only in the row's look. A click on a row, step or figure leads to showCard, which requests that
 * player's details and passes along the way back to this screen. The click handlers keep their own
 * copy of the player's data, because the places read in updateUI are gone by then.
 */
#include "app/views/powerrace/PRRankingAwardPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/powerrace.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include "app/rules/profile.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/kit.h"
#include "app/views/common/ranks.h"
#include "table/heroes.pb.h"
#include "vz/GridView.h"

namespace powerrace {

using vz::Size;
using vz::Vec2;
using Place = PowerRankingModel::Place;

namespace {

constexpr int64_t TEXT_MISSING = 990730;

constexpr vz::Color GOLD{0xffe98a};

constexpr float PLACE = 60; // so low that a part of the next row is visible

/// Another player's card, with buttons to write a message, compare heroes or fight a duel. After a duel it opens again.
void showCard(const RankingModel::Row& who)
{
    int64_t id = who.playerId(), district = who.districtId();
    // The id alone doesn't decide: the same id in another district is another player and still
    // gets a card.
    bool isOneself = id == app.role().getRoleId() && district == app.role().getDistrict();
    if (isOneself)
        return;
    // Names the player whose card is open, so that PowerRankingView::build can request the same
    // card after the return.
    RankingReturn thisCard{RANKING_ABILITY, id, district};
    app.chatModel->requestOtherInfo(id, district, {.offersComparison = true, .back = {POWER_RANKING_VIEW, thisCard}});
}

vz::Ptr<vz::Node> rowOf(const Place& place, kit::Row look)
{
    constexpr Size ROW{WIDTH, PLACE};
    constexpr float MIDDLE = ROW.h / 2;
    auto cell = vz::make<vz::Button>(vz::Button::Options{.size = ROW, .zooms = false});
    auto& row = *cell->face();
    cell->onClick = [who = place.who] { showCard(who); };
    kit::row(row, {.at = row.center()}, ROW, look);
    showRank(row, {.at = {32, MIDDLE}}, place.rank, 48);
    row.add<PlayerHeadIcon>({.at = {90, MIDDLE}, .anchor = {.5f, .5f}},
                            PlayerHeadIcon::Data{place.who.avatarId(), place.who.frameId()}, 50.f);
    kit::label(row, {.at = {128, MIDDLE + 13}, .anchor = {0, .5f}}, place.who.name, style::PAPER.sized(19))
        ->shrinkTo(230, 13);
    kit::label(row, {.at = {128, MIDDLE - 14}, .anchor = {0, .5f}},
               text(WORD_STRENGTH) + " " + PowerRankingModel::getFormatStr(place.ability),
               style::PAPER.sized(17).colored(style::INK_LABEL));
    showPrizes(row, place.award, {ROW.w - 42, MIDDLE}, 50);
    return cell;
}

}

void PRRankingAwardPanel::updateUI(const PowerRankingModel& model)
{
    constexpr size_t ON_STEPS = 3;
    removeChildren();
    auto stage = add<Node>({.at = {EDGE - 2, 248}, .anchor = {0, 0}}, Size{WIDTH + 4, 330});
    stage->add<vz::ColorRect>({.anchor = {0, 0}}, Size{stage->size.w, 290}, vz::Color(0x5f7ade));
    auto sky = stage->add<Node>({.anchor = {0, 0}}, Size{stage->size.w, 290});
    // The rays are 760 wide and high, but the sky only 526 by 290; without clipping they would
    // cover the list and the frame.
    sky->clips = true;
    auto rays = sky->add<vz::Sprite>({.at = {sky->size.w / 2, 130}}, "ui/fx_rays");
    rays->size = {760, 760};
    rays->opacity = .6f;
    auto places = model.getRankingAwardAry();
    // Counts down with the test before the decrement, so the unsigned index never wraps: three
    // places give 2, 1, 0, and an empty ranking draws no step.
    for (size_t i = std::min(places.size(), ON_STEPS); i-- > 0;) // the first stands in front of the others
        showStep(*stage, places[i]);
    // Two rows with their gaps take 2 * (60 + 4) = 128 of the 142, which leaves 14 for the top of
    // the third.
    auto list = add<vz::GridView<Place>>({.at = {EDGE, 98}, .anchor = {0, 0}},
                                         vz::GridOptions{.view = {WIDTH, 142}, .cell = {WIDTH, PLACE}, .gap = {0, 4}},
                                         [](const Place& place, int) { return rowOf(place, kit::Row::Plain); });
    // With fewer than three places, begin() + ON_STEPS would point past the end.
    if (places.size() > ON_STEPS)
        list->fill(std::vector(places.begin() + ON_STEPS, places.end()));
    if (auto own = model.getSelfRankingInfo())
        showOwn(*own, places);
}

/// Where one of the first three players stands, and how large.
struct Spot
{
    Vec2 feet;
    float zoom;
};

static void showFigure(vz::Node& on, const Place& place, const Spot& spot)
{
    auto model = app.configUtils->getHeroModelInfo(defaultModelOf(place.who.avatarId()));
    // Without a hero model only the figure is missing; the step with name, power and prizes was
    // drawn before.
    if (!model)
        return;
    auto figure = on.add<Role>({.at = spot.feet, .anchor = {.5f, 0}, .z = 1}, model->image(), spot.zoom);
    figure->onClick = [who = place.who] { showCard(who); };
    bool isRight = place.rank == 3;
    if (isRight)
        figure->faceLeft();
}

void PRRankingAwardPanel::showStep(Node& on, const Place& place)
{
    // The stage is 526 wide, so 263 is its middle; the second stands 174 to the left and the third
    // 174 to the right. Height and zoom shrink with the rank.
    constexpr Spot SPOTS[] = {{{263, 150}, 1.05f}, {{89, 124}, .98f}, {{437, 116}, .92f}}; // by rank
    // Clamping keeps the index inside the array: a rank of 0 would take the first spot, a rank of
    // 5 the third.
    auto& spot = SPOTS[std::clamp<int64_t>(place.rank, 1, 3) - 1];
    auto step =
        on.add<vz::Button>({.at = spot.feet - Vec2{0, 58}}, vz::Button::Options{.picture = "", .size = {176, 147}});
    step->onClick = [who = place.who] { showCard(who); };
    auto& face = *step->face();
    face.add<vz::Sprite>({.at = face.center()}, fmt::format("ui/power_step_{}", place.rank))->size = face.size;
    showRank(face, {.at = {26, 78}}, place.rank, 46);
    kit::label(face, {.at = {102, 97}}, place.who.name, style::LABEL.sized(19))->shrinkTo(126, 12);
    kit::label(face, {.at = {102, 76}}, PowerRankingModel::getFormatStr(place.ability),
               style::LABEL.sized(18).colored(GOLD));
    showPrizes(face, place.award, {130, 38}, 52);
    // The figure is added to the stage and not to the step's face, so it needs a click handler of
    // its own.
    showFigure(on, place, spot);
}

/// The player's own place; without one, how much power is missing.
void PRRankingAwardPanel::showOwn(const PowerRankingModel::Standing& own, const std::vector<Place>& places)
{
    if (own.isIn) {
        add({.at = {EDGE, 24}, .anchor = {0, 0}}, rowOf(own.place, kit::Row::Gold));
        return;
    }
    auto row = kit::row(*this, {.at = {FRAME.w / 2, 58}}, {WIDTH, 68}, kit::Row::Gold);
    int64_t power = app.role().getTotalAbility(), least = places.empty() ? 0 : places.back().ability;
    // One more than the gap to the last listed place: with 5000 there and 4800 here, 201 are
    // missing. An empty ranking, or a power already above the last place, shows 1 and not zero or
    // less.
    kit::label(*row, {.at = row->center()},
               text(TEXT_MISSING, {PowerRankingModel::getFormatStr(std::max<int64_t>(1, least - power + 1))}),
               style::PAPER.sized(20))
        ->shrinkTo(WIDTH - 40, 13);
}

}
