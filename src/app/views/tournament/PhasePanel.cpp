#include "app/views/tournament/PhasePanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/Item.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/footerButton.h"
#include "table/heroes.pb.h"
#include "vz/Stage.h"

namespace tournament {

namespace {

enum Text : int64_t { TEXT_ALL_RULES = 9506060, TEXT_GROUP_STAGE = 9506092 };

/// A row of prizes that ends at `right`, with the first one there.
void showPrizes(Node& on, float right, float y, const Prizes& prizes, float width)
{
    for (auto& prize : prizes) {
        on.add({.at = {right - width / 2, y}}, itemOf(prize, width));
        right -= width + 8;
    }
}

struct PlacePrizes
{
    std::string place;
    Prizes prizes;
};

/// A column with the prizes of each place, from the first one down.
void showColumn(Node& on, float x, int64_t title, const std::vector<PlacePrizes>& places)
{
    constexpr float ITEM = 54, ROW = 72, WIDTH = 392;
    kit::label(on, {.at = {x + WIDTH / 2, 478}}, text(title), style::TITLE.sized(22).colored(GOLD));
    float y = 424;
    for (auto& entry : places) {
        bool isFirst = &entry == &places.front();
        auto row =
            kit::row(on, {.at = {x + WIDTH / 2, y}}, {WIDTH, ROW - 4}, isFirst ? kit::Row::Gold : kit::Row::Plain);
        ink(*row, {20, row->size.h / 2}, entry.place, 20)->shrinkTo(190, 12);
        showPrizes(*row, WIDTH - 12, row->size.h / 2, entry.prizes, ITEM);
        y -= ROW;
    }
}

/// The prizes for each place in the playoff, and for each place among all players of the group stage.
class RewardReViewPanel : public LayerDialog
{
public:
    RewardReViewPanel();
    void build() override;
};

RewardReViewPanel::RewardReViewPanel() : LayerDialog(text(WORD_MATCH_PRIZES), {860, 540}) {}

void RewardReViewPanel::build()
{
    LayerDialog::build();
    std::vector<PlacePrizes> playoff, groups;
    int64_t name = WORD_MATCH_PLACES; // of the champion; the names of the other places follow
    for (auto& rankAndDrop : MeleeModel::getEliminateRankInfo()) {
        auto rank = static_cast<int64_t>(rankAndDrop.front());
        playoff.push_back({text(name++), MeleeModel::getReardsByEliminateRank(rank)});
    }
    for (auto& rankAndDrop : MeleeModel::getGroupRankInfo()) {
        auto rank = static_cast<int64_t>(rankAndDrop.front());
        groups.push_back({MeleeModel::getTitleStrByRank(rank), MeleeModel::getRewardsByRank(rank)});
    }
    showColumn(*bg, 28, WORD_MATCH_PLAYOFF, playoff);
    showColumn(*bg, 440, TEXT_GROUP_STAGE, groups);
}

}

/// The rules' text contains the present settings.
static void openRules()
{
    auto bets = betTerms();
    vz::make<RulePanel>(text(WORD_MATCH_RULES),
                        text(TEXT_ALL_RULES, {bets.mostPerRound, bets.stake, bets.right, bets.wrong, MAX_RED_PACKETS}),
                        Size{720, 500})
        ->open();
}

PhasePanel::PhasePanel(Model model) : Node(vz::Stage::get().size), model_(std::move(model)) {}

/// What the panels of all phases have in common: a scene for their content, and the bar at the bottom.
void PhasePanel::build()
{
    anchor = {0, 0};
    scene_ = addDesignNode(*this);
    footer_ = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 5}, "ui/bottom", Size{size.w, 84});
}

void PhasePanel::showFooter()
{
    footerButton(*footer_, 52, "ui/func_rules", WORD_MATCH_RULES, [] { openRules(); });
    footerButton(*footer_, 144, "ui/func_gift", WORD_MATCH_PRIZES, [] { vz::make<RewardReViewPanel>()->open(); });
}

vz::TabGroup<int>* PhasePanel::showTabs(const std::function<std::string(int tab)>& nameOf)
{
    add<vz::NinePatch>({.at = {size.w / 2, size.h}, .anchor = {.5f, 1}, .z = 4}, "ui/ribbon_bar", Size{size.w, 76});
    auto tabs = add<vz::TabGroup<int>>({.at = {272, size.h - 58}, .z = 6}, vz::TabGroup<int>::Options{.gap = 6},
                                       [nameOf](int tab, int) { return kit::topTab(nameOf(tab), 126); });
    tabs->onLook = kit::styleTab;
    return tabs;
}

static void showBoats(vz::Sprite& pier)
{
    struct Boat
    {
        const char* color;
        Vec2 waterline; // from the middle of the picture
        float scale;
        Side looksFrom;
    };
    constexpr Boat BOATS[] = {{"red", {-309, -21}, .74f, LEFT},
                              {"blue", {311, -21}, .74f, RIGHT},
                              {"gold", {-488, -76}, 1.1f, LEFT},
                              {"red", {488, -76}, 1.1f, RIGHT}};
    float seconds = 1.6f;
    for (auto& boat : BOATS) {
        auto hull = pier.add<vz::Sprite>({.at = pier.center() + boat.waterline, .anchor = {.5f, .04f}},
                                         fmt::format("ui/melee_boat_{}", boat.color));
        hull->scale = {boat.looksFrom == LEFT ? boat.scale : -boat.scale, boat.scale};
        seconds += .23f; // each boat sways at its own speed
        hull->run(vz::forever(vz::seq(
            vz::spawn(vz::rotateTo(2, seconds, vz::Ease::SineInOut), vz::moveBy({0, 3}, seconds, vz::Ease::SineInOut)),
            vz::spawn(vz::rotateTo(-2, seconds, vz::Ease::SineInOut),
                      vz::moveBy({0, -3}, seconds, vz::Ease::SineInOut)))));
    }
}

static void showFlags(Node& land)
{
    for (float x : {-348.f, 352.f}) {
        auto flags = land.add<vz::Sprite>({.at = {x, 264}, .scale = 1.15f}, "ui/melee_flags");
        flags->run(vz::forever(
            vz::seq(vz::rotateTo(.8f, 1.3f, vz::Ease::SineInOut), vz::rotateTo(-.8f, 1.3f, vz::Ease::SineInOut))));
    }
}

/// The width that a picture with this middle needs to reach both edges of the screen.
static float widthToFill(float screen, float middle)
{
    float toFartherEdge = screen / 2 + std::abs(middle - DESIGN_SIZE.w / 2);
    return 2 * toFartherEdge;
}

void PhasePanel::showHarbour(Vec2 middle, float zoom)
{
    constexpr float PICTURE = 1280;          // width of the pier's picture
    float fillsTablet = 1 / scene_->scale.x; // in its own size, although the scene is scaled down there
    float fillsPhone = widthToFill(size.w, middle.x) / PICTURE; // long phones are wider than the picture
    float landZoom = std::max(zoom, fillsTablet), pierZoom = std::max(landZoom, fillsPhone);
    auto land = scene_->add<Node>({.at = middle, .z = -10, .scale = landZoom});
    auto pier = land->add<vz::Sprite>({.scale = pierZoom / landZoom}, "ui/bg_melee"); // `land` enlarges it as well
    showBoats(*pier);
    showFlags(*land);
}

}
