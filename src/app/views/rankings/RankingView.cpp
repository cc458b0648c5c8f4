#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/rankings.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/models/rankings/RankingModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/ranks.h"
#include "app/views/common/rightTab.h"
#include "app/views/common/stage.h"
#include "app/views/rankings/RankingCell.h"
#include "app/views/rankings/RankingList.h"
#include "vz/TabGroup.h"
#include "vz/runInstead.h"

namespace rankings {

namespace {

constexpr float TABS_WIDTH = 182;
constexpr vz::Size LEADER{288, 552};

}

/// The server's rankings: kinds on the right, the first player's figure on the left, and the list with the player's own
/// place.
class RankingView : public BaseView
{
public:
    explicit RankingView(int64_t rank_type) : wanted_(rank_type) {}
    void build() override;
    void onFocus() override;

private:
    using Row = RankingModel::Row;

    void showTabs();
    void showLeader(const Row& row);
    void showLeadersValue(vz::Node& field, const Row& row);
    void outAction();

    int64_t wanted_;
    RankingModel model_;
    PublicPanel* header_ = nullptr;
    vz::Node *scene_ = nullptr, *leader_ = nullptr;
    RankingList* list_ = nullptr;
    vz::TabGroup<size_t>* tabs_ = nullptr;
};

static const vz::RegisterScreen<RankingView> registration{RANKING_VIEW};
static const Door door{FUNCTION_RANK, RANKING_VIEW};
static const Door later{FUNCTION_RANK2, RANKING_VIEW};

void RankingView::build()
{
    showBg("ui/home_day");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x14123a, 150));
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(WORD_RANKING), .backCall = [this] { outAction(); }}));
    scene_ = addDesignNode(*this);
    leader_ = scene_->add<vz::Node>({.at = {10, 10}, .anchor = {0, 0}}, LEADER);

    // A fight closes all screens. After a duel with a player from the list, this one opens anew.
    auto reopen = [rankings = model_.getFuncs()](size_t tab) {
        app.scene->pushView(RANKING_VIEW, rankings[tab].rank_type);
    };
    list_ = scene_->add<RankingList>({.at = {300, 2}, .anchor = {0, 0}}, model_, reopen);
    list_->onPage = [this](const RankingModel::Page& page) {
        leader_->removeChildren();
        if (!page.rows.empty())
            showLeader(page.rows.front());
    };
    showTabs();
}

/// A tab for each ranking. The one that was asked for is open at first.
void RankingView::showTabs()
{
    tabs_ = scene_->add<vz::TabGroup<size_t>>(
        {.at = {scene_->size.w - TABS_WIDTH - 10, 548}, .z = 1},
        vz::TabGroup<size_t>::Options{.column = true, .gap = 25},
        [this](size_t index, int) { return rightTab(text(model_.getFuncs()[index].name), TABS_WIDTH); });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](size_t index) { list_->openTab(index); };
    std::vector<size_t> indices;
    for (size_t i = 0; i < model_.getFuncs().size(); i++)
        indices.push_back(i);
    size_t first = model_.getIndexByRankType(wanted_);
    tabs_->fill(indices, static_cast<int>(first));
}

void RankingView::showLeader(const Row& row)
{
    auto field = kit::field(*leader_, {.at = leader_->center()}, LEADER);
    float middle = LEADER.w / 2;
    field->add<vz::Sprite>({.at = field->center()}, "ui/ranking_stage");
    showOnPedestal(*field, {middle, 156}, row, list_->tab());
    showRank(*field, {.at = {36, LEADER.h - 42}}, row.place(), 60);
    kit::label(*field, {.at = {middle + 6, LEADER.h - 40}}, row.name, style::TITLE.sized(26))->shrinkTo(180, 14);
    if (!row.guid_name.empty()) // the player's guild; guilds themselves have none
        kit::label(*field, {.at = {middle, LEADER.h - 72}}, row.guid_name, style::LABEL.sized(17));
    showLeadersValue(*field, row);
}

/// The value by which the players are ranked, which is the last column, and a button that opens the leader's card.
void RankingView::showLeadersValue(vz::Node& field, const Row& row)
{
    auto& tab = list_->tab();
    auto footer = kit::field(field, {.at = {LEADER.w / 2, 52}}, {LEADER.w - 36, 76});
    kit::label(*footer, {.at = {18, 38}, .anchor = {0, .5f}}, text(tab.title.back()),
               style::LABEL.colored(vz::Color(0xffcf6a)));
    kit::label(*footer, {.at = {64, 38}, .anchor = {0, .5f}}, shortNumber(row.*tab.values.back()),
               style::LABEL.sized(25).colored(vz::Color(0xffe98a)));
    auto& role = app.role();
    bool isPlayer = !row.id.empty(); // and not a guild, which has no card
    bool isHimself = row.playerId() == role.getRoleId() && row.districtId() == role.getDistrict();
    if (isPlayer && !isHimself)
        kit::button(
            *footer, {.at = {footer->size.w - 50, 38}}, text(WORD_LOOK), kit::ButtonKind::Small,
            [this, row] { list_->showCard(row); }, 84);
}

// --- coming and going

void RankingView::onFocus()
{
    header_->showEnterAction();
    leader_->position.x = -LEADER.w;
    runInstead(*leader_, vz::moveTo({10, 10}, .3f, vz::Ease::SineOut));
    tabs_->position.y = size.h + 480;
    runInstead(*tabs_, vz::moveTo({tabs_->position.x, 548}, .3f, vz::Ease::SineOut));
}

/// Everything slides out, then the screen closes.
void RankingView::outAction()
{
    runInstead(*leader_, vz::moveBy({-LEADER.w - 10, 0}, .15f));
    runInstead(*tabs_, vz::moveBy({TABS_WIDTH + 10, 0}, .15f));
    runInstead(*list_, seq(vz::moveBy({0, -size.h}, .18f, vz::Ease::SineIn), vz::call([this] { pop(); })));
}

}
