#include "app/views/arena/ArenaAwardPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/models/guide/GuideModel.h"

namespace arena {

using vz::Size;

namespace {

constexpr Size WINDOW{850, 534};
constexpr float GAP = 12;

enum Text : int64_t { TEXT_FIRST = 1047, TEXT_TITLE = 1393, TEXT_BEST = 1394, TEXT_SHOWN = 1395 };

/// The quality of a card's background, by rank.
int qualityOf(int64_t rank)
{
    return rank <= 10 ? 6 : rank <= 100 ? 5 : rank <= 1000 ? 4 : rank <= 5000 ? 3 : 2;
}

}

ArenaAwardPanel::ArenaAwardPanel(ArenaModel& model, const RankPrizes& prizes)
    : LayerDialog(text(TEXT_TITLE), WINDOW), model_(model), prizes_(prizes)
{}

void ArenaAwardPanel::showHead()
{
    constexpr float TOP = 464;
    kit::label(*bg, {.at = {34, TOP}, .anchor = {0, .5f}}, fmt::format("{}：{}", text(TEXT_BEST), model_.getBestRank()),
               style::LABEL.sized(21));
    auto caption = kit::label(*bg, {.at = {WINDOW.w / 2, TOP}, .anchor = {0, .5f}}, text(TEXT_SHOWN) + "：",
                              style::LABEL.sized(21));
    float x = WINDOW.w / 2 + caption->size.w + 36;
    for (auto& prize : ArenaModel::getBestAwards()) {
        bg->add<Item>({.at = {x, TOP}}, Item::Data{.entry = prize.refer(), .category = prize.category()}, 58);
        x += 68;
    }
    all_ = kit::button(
        *bg, {.at = {WINDOW.w / 2 - 100, TOP}}, text(WORD_CLAIM_ALL), kit::ButtonKind::SmallYellow,
        [this] { model_.requestAllRankPrizes(); }, 150);
    updateClaimAllButton();
}

void ArenaAwardPanel::build()
{
    model_.requestAwardsInfo();
    LayerDialog::build();
    showHead();
    showList();
    teachClaiming();
    listen(app.events, ARENA_RANK_AWARDS_INFO_RECEIVE_EVENT, [this] {
        for (int i = 0; i < list_->count(); i++)
            if (auto card = list_->cell<AwardRender>(i))
                card->showFriends(friendsWhoReached(list_->record(i)));
    });
}

void ArenaAwardPanel::showList()
{
    constexpr int IN_SIGHT = 4;
    int madeAtOnce = prizes_.moveIndex + IN_SIGHT; // all cards up to the last one in sight; the others follow
    list_ = bg->add<vz::GridView<RankAwardCell>>({.at = {WINDOW.w / 2, 26}, .anchor = {.5f, 0}},
                                                 vz::GridOptions{.view = {WINDOW.w - 44, AwardRender::SIZE.h + 24},
                                                                 .cell = AwardRender::SIZE,
                                                                 .gap = {GAP, 0},
                                                                 .margin = {.left = 6, .top = 12},
                                                                 .way = vz::ScrollView::Way::Sideways,
                                                                 .atOnce = madeAtOnce},
                                                 [this](auto& cell, int) { return makeCard(cell); });
    list_->fill(prizes_.data);
    list_->setOffset(static_cast<float>(prizes_.moveIndex) * (AwardRender::SIZE.w + GAP));
}

/// Lets the tutorial point to the first prize that can be claimed, if there is one.
void ArenaAwardPanel::teachClaiming()
{
    constexpr int64_t STEP_CLAIM = 20260;
    auto first = list_->cell<AwardRender>(prizes_.moveIndex);
    if (first && model_.isHaveAwardCanGet()) {
        app.guideModel->setCheckPoint(STEP_CLAIM, first->claimButton(), FUNCTION_ARENA);
        app.guideModel->check(STEP_CLAIM);
    }
}

/// The friends who have reached the rank, as far as the server has told.
msg::RankAwardFriendInfo ArenaAwardPanel::friendsWhoReached(const RankAwardCell& cell) const
{
    auto& friends = model_.getRankAwardsInfo();
    auto place = static_cast<size_t>(cell.index - 1); // prizes are counted from 1
    return place < friends.size() ? friends[place] : msg::RankAwardFriendInfo();
}

vz::Ptr<AwardRender> ArenaAwardPanel::makeCard(const RankAwardCell& cell)
{
    return vz::make<AwardRender>(
        AwardRender::Options{.title = cell.rank == 1 ? text(TEXT_FIRST) : text(WORD_TOP_PLACES, {cell.rank}),
                             .quality = qualityOf(cell.rank),
                             .awards = cell.awards,
                             .state = cell.isGet    ? AwardRender::Claimed
                                      : cell.canGet ? AwardRender::Ready
                                                    : AwardRender::NotYet,
                             .friendInfo = friendsWhoReached(cell),
                             .claim = [this, cell] { model_.requestGainAward(cell); }});
}

void ArenaAwardPanel::updateItemByEntry(int64_t entry)
{
    for (int i = 0; i < list_->count(); i++)
        if (auto card = list_->cell<AwardRender>(i); card && list_->record(i).index == entry)
            card->show(AwardRender::Claimed);
    updateClaimAllButton();
}

void ArenaAwardPanel::updateClaimAllButton()
{
    all_->visible = model_.isHaveAwardCanGet();
}

}
