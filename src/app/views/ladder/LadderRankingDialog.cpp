/*
 * Shows the ladder's rankings and season prizes in a dialog with three tabs. Choosing a ranking
 * tab clears the page and sends a request, and the page is built only when the reply arrives as an
 * event. The prizes come from the game's tables and are shown at once. `tab_` holds the current
 * choice, and `show` checks replies against it, because the player may have switched tabs
 * meanwhile.
 */
#include "app/views/ladder/LadderRankingDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/ladder.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/heads.h"
#include "table/contests.pb.h"
#include "vz/GridView.h"

namespace ladder {

using vz::Size;

namespace {

constexpr Size WINDOW{900, 560}, ROW{690, 68}, PAGE{690, 440};
constexpr int64_t SHOWN = 100; // places

enum Text : int64_t {
    TEXT_LAST_SEASON = 9089,
    TEXT_SEASON = 9090,
    TEXT_RANK = 9107,
    TEXT_RANKS = 9108,
    TEXT_PRIZES = 48016,
    TEXT_BAND = 48017,
    TEXT_NO_PLACE = 990420,
};

// Any tab but the first gives the last season, even the prize tab, so callers have to rule that
// one out themselves.
LadderModel::Season seasonOf(LadderRanking tab)
{
    return tab == RANKING_LADDER_SEASON ? LadderModel::ThisSeason : LadderModel::LastSeason;
}

/// Opens a player's card, which allows duels. After a duel the ladder opens again with its ranking.
void showCard(const msg::RealtimeLadderPlayer& player)
{
    auto [id, district] = LadderModel::getIdAndDistrict(player.guid());
    app.chatModel->requestOtherInfo(id, district, {.offersComparison = true, .back = [] {
                                                       // The screen is pushed first, because its own
                                                       // listener answers the event by opening this dialog.
                                                       app.scene->pushView(LADDER_PVP_VIEW);
                                                       app.events.dispatch(LADDER_PANEL_OPEN_RANKING_EVNET);
                                                   }});
}

}

LadderRankingDialog::LadderRankingDialog(LadderModel& model) : LayerDialog(text(WORD_RANKING), WINDOW), model_(model) {}

void LadderRankingDialog::build()
{
    LayerDialog::build();
    // Has to come before the column, whose first choice already sends a request.
    listen(app.events, LADDER_RANKING_ARRIVED, &LadderRankingDialog::show);
    // In the order of `LadderRanking`. The column chooses its first tab at once.
    kit::column(*bg, {.at = {18, 26}, .anchor = {0, 0}}, {160, PAGE.h},
                {text(TEXT_SEASON), text(TEXT_LAST_SEASON), text(TEXT_PRIZES)},
                [this](int index) { choose(static_cast<LadderRanking>(RANKING_LADDER_SEASON + index)); });
}

void LadderRankingDialog::choose(LadderRanking tab)
{
    // Stored before the request goes out, since `show` compares the reply with it.
    tab_ = tab;
    if (page_)
        page_->remove();
    if (tab == RANKING_LADDER_PRIZE)
        return showPrizes();
    model_.requestLadderRanking(seasonOf(tab));
}

/// Creates an empty page with column titles, each at a part of its width.
void LadderRankingDialog::addHead(const std::vector<std::pair<float, int64_t>>& titles)
{
    auto page = bg->add<Node>({.at = {WINDOW.w - 20, 26}, .anchor = {1, 0}}, PAGE);
    page_ = page;
    // The x values are fractions of the page's width: .56 of 690 puts a title at about 386.
    // `makeRow` uses the same .56 and .8 for its grade and points.
    for (auto [x, title] : titles)
        kit::label(*page, {.at = {PAGE.w * x, PAGE.h - 14}, .anchor = {0, .5f}}, text(title), style::LABEL.sized(17));
}

/// Ignores a reply for a page that isn't open any more.
void LadderRankingDialog::show(const LadderList& list)
{
    // The prize tab needs its own test: `seasonOf` would map it to the last season, and a late
    // reply for that would replace the prizes.
    if (tab_ == RANKING_LADDER_PRIZE || list.season != seasonOf(tab_))
        return;
    // A second reply for the same tab replaces the page instead of covering it.
    if (page_)
        page_->remove();
    addHead({{.046f, WORD_RANK}, {.27f, WORD_PLAYER}, {.56f, WORD_GRADE}, {.8f, WORD_LADDER_POINTS}});
    // A copy, because the list is sorted and shortened below while the reply is const.
    std::vector<msg::RealtimeLadderPlayer> players(list.reply.players().begin(), list.reply.players().end());
    std::ranges::stable_sort(players, {}, [](auto& player) { return player.rank(); });
    if (players.empty()) {
        kit::label(*page_, {.at = page_->center()}, text(WORD_NOBODY_YET), style::LABEL.sized(22));
        return;
    }
    // The player's own row is below the list, even when the place is too low for the list.
    constexpr float FOOTER = ROW.h + 8;
    // Looked up before the cut below, so a player at place 250 still gets the row at the bottom.
    auto own = std::ranges::find_if(players, [](auto& player) { return app.role().equalGuid(player.guid()); });
    if (own != players.end())
        page_->add({.anchor = {0, 0}}, makeRow(*own))->touchable = false;
    else
        kit::label(*page_, {.at = {ROW.w / 2, ROW.h / 2}}, text(TEXT_NO_PLACE), style::LABEL.sized(20));
    // Cuts by rank, not by count, so players who share place 100 would all stay.
    std::erase_if(players, [](auto& player) { return player.rank() > SHOWN; });
    page_
        ->add<vz::GridView<msg::RealtimeLadderPlayer>>(
            {.at = {0, FOOTER}, .anchor = {0, 0}},
            vz::GridOptions{.view = {ROW.w, PAGE.h - 34 - FOOTER}, .cell = ROW, .gap = {0, 6}},
            [this](auto& player, int) { return makeRow(player); })
        ->fill(players);
}

vz::Ptr<vz::Node> LadderRankingDialog::makeRow(const msg::RealtimeLadderPlayer& player)
{
    constexpr float MIDDLE = ROW.h / 2;
    auto cell = vz::make<vz::Button>(vz::Button::Options{.size = ROW, .zooms = false});
    auto row = cell->face();
    // The closure keeps its own copy of the player, since the row outlives the list in `show`. A
    // click on the player's own row does nothing.
    cell->onClick = [player] {
        if (!app.role().equalGuid(player.guid()))
            showCard(player);
    };
    kit::row(*row, {.at = row->center()}, ROW, app.role().equalGuid(player.guid()) ? kit::Row::Gold : kit::Row::Plain);
    if (player.rank() <= 3)
        row->add<vz::Sprite>({.at = {52, MIDDLE}}, fmt::format("ui/res_rank_{}", player.rank()))->size = {56, 56};
    else
        kit::label(*row, {.at = {52, MIDDLE}}, std::to_string(player.rank()), style::PAPER.sized(24));
    row->add({.at = {130, MIDDLE}},
             vz::make<PlayerHeadIcon>(PlayerHeadIcon::Data{player.avatar(), player.frame(), player.level()}, 58));
    auto words = [&](float x, const std::string& what, vz::Color color) {
        return kit::label(*row, {.at = {x, MIDDLE}, .anchor = {0, .5f}}, what, style::PAPER.sized(20).colored(color));
    };
    words(178, player.nickname(), style::INK)->shrinkTo(200);
    // A grade missing from the table leaves its column blank.
    if (auto grade = app.configUtils->row<table::RealtimeInfo>(player.grade()))
        words(ROW.w * .56f, text(grade->name()), style::INK_LABEL);
    words(ROW.w * .8f, std::to_string(player.point()), style::COST);
    return cell;
}

void LadderRankingDialog::showPrizes()
{
    constexpr float MIDDLE = ROW.h / 2, ITEM = 56;
    addHead({{.08f, TEXT_BAND}, {.42f, WORD_PRIZES}});
    auto bands = app.configUtils->getVariable("REALTIME_RANK_AWARD").pairs();
    auto list = page_->add<vz::ScrollView>({.anchor = {0, 0}}, Size{ROW.w, PAGE.h - 34});
    // At least the height of the view, so that a few rows start at its top: five bands need 5 * 74
    // = 370 and get 406, six get 444.
    float height = std::max(list->size.h, (ROW.h + 6) * static_cast<float>(bands.size()));
    list->setContentSize({ROW.w, height});
    // The table gives only the last rank of each band, so the first follows from the band before.
    // Ends of 1, 3 and 10 become 1, 2 to 3 and 4 to 10. This needs the bands in rising order.
    int64_t lastBefore = 0; // the last rank of the band before
    for (auto& band : bands) {
        auto last = static_cast<int64_t>(band[0]);
        int64_t first = lastBefore ? lastBefore + 1 : last; // the table begins with the winner alone
        auto row = kit::row(*list->content(), {.at = {ROW.w / 2, height - MIDDLE}}, ROW);
        // A band of a single rank uses the wording for one rank: after an end of 3, an end of 4
        // gives first = last = 4.
        kit::label(*row, {.at = {40, MIDDLE}, .anchor = {0, .5f}},
                   first < last ? text(TEXT_RANKS, {first, last}) : text(TEXT_RANK, {last}), style::PAPER.sized(21));
        float x = 300;
        for (auto& prize : app.role().getItemsByDropId(static_cast<int64_t>(band[1]))) {
            row->add({.at = {x, MIDDLE}}, itemOf(prize, ITEM));
            x += ITEM + 12;
        }
        lastBefore = last;
        height -= ROW.h + 6;
    }
}

}
