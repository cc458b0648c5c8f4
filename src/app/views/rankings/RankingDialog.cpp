/*
 * Puts several rankings and their prizes into one window with side tabs. A single index runs
 * through both kinds of tab, and rankingIndex() turns it into the ranking whose page is needed.
 * openTab() shows what the model already has and requests the rest; an arriving page comes back
 * through onPage and redraws the open tab. The header, the figure and the prize rows are removed
 * and built anew each time they are shown.
 */
#include "app/views/rankings/RankingDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/ranks.h"
#include "app/views/common/stage.h"
#include "app/views/rankings/RankingCell.h"
#include "vz/GridView.h"
#include "vz/TabGroup.h"
#include <ranges>

namespace rankings {

namespace {

constexpr int64_t TEXT_OWN_PLACE = 91200210;

constexpr vz::Size WINDOW{664, 572};
// 664 - 2 * 28 = 608, shared by the header and the rows so that their columns line up.
constexpr float EDGE = 28, WIDTH = WINDOW.w - 2 * EDGE;
constexpr float TAB_WIDTH = 150;
constexpr vz::Vec2 FIRST{790, 0}; // beside the window

}

// Turns last places into ranges, each starting just after the one before: [[1, a], [10, b]] gives
// 1 to 1 and 2 to 10. The pairs must therefore be in ascending order. An entry with fewer than two
// values is skipped and doesn't move the start of the next range.
std::vector<PrizeTab::Band> PrizeTab::bandsOf(const Setting& setting)
{
    std::vector<Band> bands;
    int64_t last = 0;
    for (auto& pair : setting.pairs()) {
        if (pair.size() < 2)
            continue;
        auto to = static_cast<int64_t>(pair[0]), drop = static_cast<int64_t>(pair[1]);
        // A drop of 0 or less makes a band without prizes, which still takes up its places.
        bands.push_back({last + 1, to, drop > 0 ? app.role().getItemsByDropId(drop) : Prizes()});
        last = to;
    }
    return bands;
}

// The base class is initialized first, so the title is read before the options are moved. After
// that, model_ must take its tabs from options_, which is declared before it, and not from the
// emptied parameter.
RankingDialog::RankingDialog(Options options)
    : LayerDialog(text(options.title), WINDOW), options_(std::move(options)), model_(options_.tabs)
{}

/// A player's row opens his card; a guild, which has no id, has none.
vz::Ptr<vz::Node> RankingDialog::rowOf(const Row& row)
{
    auto cell = vz::make<RankingCell>(row, ranking(), RankingCell::Whose::Others, vz::Size{WIDTH, 68});
    // The callback keeps its own copy of the row, so it doesn't depend on the page from which the
    // row came.
    if (!row.id.empty())
        cell->onClick = [this, row] {
            showCard({.owner = row.playerId(), .district = row.districtId(), .isRobot = row.isRobot == "1"});
        };
    return cell;
}

/// Whether some of the rankings have a line of text below the list.
static bool haveFooters(const std::vector<RankingModel::Tab>& rankings)
{
    return std::ranges::any_of(rankings, [](auto& ranking) { return !ranking.footer.empty(); });
}

void RankingDialog::build()
{
    LayerDialog::build();
    bg->position = bg->position + vz::Vec2{-22, -12}; // leaves more room for the figure
    shrinkOnTablet(*bg, size);
    first_ = bg->add<Node>({.at = FIRST, .anchor = {.5f, 0}}, vz::Size{220, WINDOW.h});
    header_ = bg->add<Node>({.at = {EDGE, 0}, .anchor = {0, 0}}, vz::Size{WIDTH, WINDOW.h});
    // One height serves all tabs: a footer in any ranking shortens the list in each of them, from
    // 426 - 26 = 400 to 426 - 70 = 356.
    float footerHeight = haveFooters(model_.getFuncs()) ? 70 : 26;
    constexpr float UNDER_HEADER = 426;
    list_ = bg->add<vz::GridView<Row>>(
        {.at = {EDGE, footerHeight}, .anchor = {0, 0}},
        vz::GridOptions{.view = {WIDTH, UNDER_HEADER - footerHeight}, .cell = {WIDTH, 68}, .gap = {0, 4}, .atOnce = 6},
        [this](const Row& row, int) { return rowOf(row); });
    prizes_ = bg->add<vz::ScrollView>({.at = {16, 26}, .anchor = {0, 0}}, vz::Size{WINDOW.w - 32, 508});
    nobody_ = kit::label(*bg, {.at = {WINDOW.w / 2, 240}}, text(WORD_NOBODY_LISTED), style::LABEL.sized(22));
    nobody_->visible = false;
    footer_ = kit::label(*bg, {.at = {WINDOW.w / 2, 40}}, "", style::LABEL.colored(vz::Color(0xffe6b6)));
    // Set before showTabs(), since opening a tab can request a page.
    model_.onPage = [this](size_t loaded) {
        // Compares with rankingIndex() and not index_, so that a prize tab is also redrawn when
        // the page of its ranking arrives.
        if (loaded != rankingIndex()) // the player has turned to another tab since
            return;
        isPrizeTab() ? showPrizes() : showPage();
    };
    // Needs the nodes above, all of which openTab() or the functions it calls use.
    showTabs();
    if (options_.shown.owner) // after a duel: the card from which it was started
        showCard(options_.shown);
}

/// The tabs' values are indices: first those of the rankings, then those of the prizes.
void RankingDialog::showTabs()
{
    // With two rankings, index 1 is the second of them and index 2 is prizes[0]. The prize tabs
    // shift if the number of unlocked rankings differs.
    auto titleOf = [this](size_t index) {
        auto& rankings = model_.getFuncs(); // those that are unlocked
        bool isRanking = index < rankings.size();
        return text(isRanking ? rankings[index].name : options_.prizes[index - rankings.size()].name);
    };
    auto tabs = bg->add<vz::TabGroup<size_t>>(
        {.at = {10 - TAB_WIDTH, WINDOW.h - 42}, .z = -1}, vz::TabGroup<size_t>::Options{.column = true, .gap = 24},
        [titleOf](size_t index, int) { return kit::sideTab(titleOf(index), TAB_WIDTH); });
    tabs->onLook = [](vz::Button& tab, bool chosen) {
        constexpr float PUSHED_IN = 12; // the tabs that aren't chosen, behind the window
        kit::styleTab(tab, chosen);
        tab.position.x = chosen ? 0 : PUSHED_IN;
    };
    tabs->onChange = [this](size_t index) { openTab(index); };
    std::vector<size_t> all(model_.getFuncs().size() + options_.prizes.size());
    for (size_t i = 0; i < all.size(); i++)
        all[i] = i;
    // Since each value equals its position, the index of a ranking also says which tab to select
    // first.
    tabs->fill(all, static_cast<int>(model_.getIndexByRankType(options_.shown.rank_type)));
}

// For a prize tab, looks up the ranking by its type: with two rankings, index_ 3 means prizes[1],
// and the result is the index of the ranking with that rank_type.
size_t RankingDialog::rankingIndex() const
{
    size_t count = model_.getFuncs().size();
    return index_ < count ? index_ : model_.getIndexByRankType(options_.prizes[index_ - count].rank_type);
}

/// A list that has been loaded isn't requested again, unless it was empty. Prizes need it, too, since they show the
/// player's place.
void RankingDialog::openTab(size_t index)
{
    // Comes first, because isPrizeTab() and rankingIndex() depend on it.
    index_ = index;
    bool showsPrizes = isPrizeTab();
    // Removes the former ranking's rows, which would otherwise stay until the new page arrives.
    list_->clear();
    list_->visible = header_->visible = !showsPrizes;
    prizes_->visible = showsPrizes;
    footer_->setText(showsPrizes ? "" : model_.getFuncs()[index].footer);
    auto page = model_.getRankDataByType(rankingIndex());
    bool isLoaded = page && !page->rows.empty();
    // Prizes are drawn even without a page. The player's place then counts as 0 until onPage draws
    // them again.
    if (showsPrizes)
        showPrizes();
    else if (isLoaded)
        showPage();
    if (!isLoaded)
        model_.requestRanking(rankingIndex());
}

// Uses index_ as the index of a ranking, so a ranking's tab must be open and its page must be in
// the model.
void RankingDialog::showPage()
{
    auto& page = *model_.getRankDataByType(index_);
    showHeader(page);
    list_->fill(page.rows);
    nobody_->visible = page.rows.empty();
    showFirst(&page);
}

void RankingDialog::showHeader(const RankingModel::Page& page)
{
    // The middles of the titles above the rows' columns. A ranking may have at most four titles,
    // one for each value here.
    constexpr float COLUMNS[] = {42, 178, 388, 554};
    auto& tab = ranking();
    header_->removeChildren();
    header_->add<RankingCell>({.at = {0, 460}, .anchor = {0, 0}}, page.mySelf, tab, RankingCell::Whose::Own,
                              vz::Size{WIDTH, 74});
    for (size_t i = 0; i < tab.title.size(); i++)
        kit::label(*header_, {.at = {COLUMNS[i], 442}}, text(tab.title[i]),
                   style::LABEL.sized(17).colored(vz::Color(0xb9c8ff)));
}

// Here `tab` counts the prize tabs alone, so 0 is the first of them, unlike index_. If a ranking
// is open, the bands are just stored and appear when their tab is opened.
void RankingDialog::setPrizes(size_t tab, std::vector<PrizeTab::Band> bands)
{
    options_.prizes[tab].bands = std::move(bands);
    if (isPrizeTab())
        showPrizes();
}

void RankingDialog::showPrizes()
{
    auto page = model_.getRankDataByType(rankingIndex());
    nobody_->visible = false;
    showFirst(page);
    constexpr float STEP = 92;
    auto& bands = options_.prizes[index_ - model_.getFuncs().size()].bands;
    // Ten bands need 92 * 10 + 8 = 928. Two would need 192, but the content is at least as high as
    // the view, so that few rows start at its top and not lower down.
    float height = std::max(prizes_->size.h, STEP * static_cast<float>(bands.size()) + 8);
    auto content = prizes_->content();
    content->removeChildren();
    prizes_->setContentSize({prizes_->size.w, height});
    // Rows are 84 high and hang from their top edge, so a step of 92 leaves 8 between them. With
    // ten bands, the first top is at 920 and the last bottom at 8.
    float y = height - 8;
    for (auto& band : bands) {
        content->add({.at = {content->size.w / 2, y}, .anchor = {.5f, 1}},
                     PrizeTab::rowOf(band, page ? page->mySelf.place() : 0));
        y -= STEP;
    }
    prizes_->scrollTo(0);
}

vz::Ptr<vz::Node> PrizeTab::rowOf(const Band& band, int64_t rank)
{
    constexpr vz::Size CELL = ROW;
    constexpr float ITEM = 70;
    auto cell = vz::make<vz::Node>(CELL);
    // Ranges made by bandsOf() start at 1, so a rank of 0 lies in none of them and no row is
    // golden.
    bool isOwn = rank >= band.from && rank <= band.to;
    if (isOwn)
        kit::glow(*cell, CELL);
    kit::row(*cell, {.at = cell->center()}, CELL, isOwn ? kit::Row::Gold : kit::Row::Plain);
    // A single place is drawn like a rank in the list, a range as text such as "2 - 10".
    if (band.from == band.to)
        showRank(*cell, {.at = {68, CELL.h / 2}}, band.to, 64);
    else
        kit::label(*cell, {.at = {68, CELL.h / 2}}, fmt::format("{} - {}", band.from, band.to),
                   style::PAPER.sized(25).colored(style::COST))
            ->shrinkTo(120);
    // Items are laid out from the right edge: the first middle is at 604 - 24 - 35 = 545, the next
    // 82 further left. Going through the prizes backwards keeps their order from left to right.
    float x = CELL.w - 24 - ITEM / 2;
    for (auto& prize : std::views::reverse(band.prizes)) {
        cell->add({.at = {x, CELL.h / 2}, .anchor = {.5f, .5f}}, itemOf(prize, ITEM));
        x -= ITEM + 12;
    }
    if (isOwn)
        kit::label(*cell, {.at = {150, CELL.h / 2}, .anchor = {0, .5f}}, text(TEXT_OWN_PLACE, {rank}), style::PAPER);
    return cell;
}

void RankingDialog::showFirst(const RankingModel::Page* page)
{
    // Comes before the test, so the former ranking's figure disappears even if this one has no
    // page or no rows.
    first_->removeChildren();
    if (!page || page->rows.empty())
        return;
    auto& row = page->rows.front();
    float middle = first_->size.w / 2;
    auto light = first_->add<vz::Sprite>({.at = {middle, 240}}, "ui/glow_soft_gold");
    light->size = {380, 480};
    light->opacity = .5f;
    showOnPedestal(*first_, {middle, 62}, row, ranking());
    showRank(*first_, {.at = {middle, 452}}, row.place(), 84);
    kit::field(*first_, {.at = {middle, 377}}, {224, 70}, .75f);
    kit::label(*first_, {.at = {middle, 390}}, row.name, style::TITLE.sized(25))->shrinkTo(200, 14);
    kit::label(*first_, {.at = {middle, 362}}, row.guid_name, style::LABEL.sized(17))->shrinkTo(200, 12);
}

/// A player's card, with buttons to write a message, compare heroes or fight a duel. After a duel, the same card opens
/// again above the same ranking.
void RankingDialog::showCard(RankingReturn card)
{
    // The card is a copy, completed here before it goes to `back`. On a prize tab this is the
    // ranking that the prizes belong to, so the return leads to that ranking and not to the
    // prizes.
    card.rank_type = ranking().rank_type;
    auto afterDuel = options_.back ? options_.back(card) : ReturnTarget(); // by default the home screen
    app.chatModel->requestOtherInfo(card.owner, card.district,
                                    {.isRobot = card.isRobot, .offersComparison = true, .back = afterDuel});
}

}
