#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/rankings.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/older/OlderScreen.h"
#include "app/views/rankings/RankingList.h"
#include "message/ranking.pb.h"
#include "vz/TabGroup.h"
#include "vz/runInstead.h"

namespace rankings {

namespace {

enum Text : int64_t {
    TEXT_AMOUNT = 11,
    TEXT_GOLD = 2515,
    TEXT_SIGN_INS = 6001,
    TEXT_MEALS = 9126,
    TEXT_TITLE = 500000072,
    TEXT_NO_TIME = 500000236,
};

/// The rankings of this screen, each with its own tab.
std::vector<RankingModel::Tab> resourceRankings()
{
    struct Resource
    {
        int64_t name;
        int64_t number;       // of the ranking on this screen
        int64_t serverNumber; // of the ranking in requests
    };
    constexpr Resource RESOURCES[] = {{TEXT_GOLD, 1, 11}, {TEXT_SIGN_INS, 2, 12}, {TEXT_MEALS, 3, 13}};
    using Row = RankingModel::Row;
    constexpr auto GUILD = &Row::guid_name, AMOUNT = &Row::arg2;
    std::vector<RankingModel::Tab> tabs;
    for (auto& resource : RESOURCES)
        tabs.push_back({.rank_type = resource.number,
                        .name = resource.name,
                        // What the server tells of each place: the player, then his level, amount and guild.
                        .columns = RankingModel::withPlayerColumns({&Row::level, AMOUNT, GUILD}),
                        // What it tells of the player's own place.
                        .ownColumns = {&Row::rank, &Row::level, AMOUNT},
                        // What the list shows of a place, below these titles.
                        .title = {WORD_RANK, WORD_PLAYER, WORD_GUILD_NAME, TEXT_AMOUNT},
                        .values = {GUILD, AMOUNT},
                        .request = RankingModel::rankingRequest<msg::ExtraLadderRes>(
                            &msg::ExtraLadderReq::set_ladder_type, resource.serverNumber)});
    return tabs;
}

}

/// Rankings of who has gathered the most gold, days and meals.
class ResRankView : public BaseView
{
public:
    explicit ResRankView(ResRankParam param) : param_(param) {}
    void build() override;
    void onFocus() override;

private:
    static constexpr float TABS = 182;
    void showTabs();

    ResRankParam param_;
    RankingModel model_{resourceRankings()};
    PublicPanel* header_ = nullptr;
    RankingList* list_ = nullptr;
    vz::TabGroup<size_t>* tabs_ = nullptr;
};

static const vz::RegisterScreen<ResRankView> registration{RES_RANK_VIEW};
static const OlderScreen older{"資源排行", [] { app.scene->pushView(RES_RANK_VIEW, {}); }};

void ResRankView::build()
{
    showBg("ui/home_day");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x14123a, 150));
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}}));
    auto openAfterDuel = [](size_t tab) { // a duel, which a player's card offers, closes this screen
        app.scene->pushView(RES_RANK_VIEW, {.selectIndex = static_cast<int>(tab) + 1});
    };
    list_ = add<RankingList>({.at = {(size.w + TABS) / 2, 2}, .anchor = {.5f, 0}}, model_, openAfterDuel);
    // These rankings never end, so the field for the remaining time shows none.
    auto time = kit::field(*this, {.at = {TABS / 2 + 10, 60}}, {TABS, 76});
    kit::label(*time, {.at = {TABS / 2, 54}}, text(WORD_TIME_TO_GO), style::LABEL.colored(vz::Color(0xb9c8ff)));
    kit::label(*time, {.at = {TABS / 2, 26}}, text(TEXT_NO_TIME), style::LABEL.sized(20));
    showTabs();
}

void ResRankView::showTabs()
{
    tabs_ = add<vz::TabGroup<size_t>>(
        {.at = {10, 548}, .z = 1}, vz::TabGroup<size_t>::Options{.column = true, .gap = 25},
        [this](size_t index, int) { return kit::sideTab(text(model_.getFuncs()[index].name), TABS); });
    tabs_->onLook = kit::styleTab;
    tabs_->fill({0, 1, 2});
    constexpr int NONE = -1;
    tabs_->mark(NONE); // else choosing the first tab would change nothing, and its list wouldn't be loaded
    tabs_->onChange = [this](size_t index) { list_->openTab(index); };
    // Whoever opens the screen names a ranking or the place of a tab. Both count from 1, in the same order.
    bool namesRanking = param_.selectId >= 1 && param_.selectId <= tabs_->count();
    int wanted = namesRanking ? param_.selectId : param_.selectIndex;
    tabs_->choose(wanted - 1);
}

void ResRankView::onFocus()
{
    header_->showEnterAction();
    tabs_->position.x = -size.w;
    runInstead(*tabs_, vz::moveTo({10, tabs_->position.y}, .3f, vz::Ease::SineOut));
}

}
