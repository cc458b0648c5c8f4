#include "app/views/tournament/panels.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/purchases.h"
#include "app/views/common/ranks.h"
#include "vz/GridView.h"
#include "vz/Text.h"

namespace tournament {

namespace {

enum Text : int64_t {
    TEXT_ALL_RULES = 9506060,
    TEXT_PLAY = 9506070,
    TEXT_DECIDING,
    TEXT_WHOM = 9506080,
    TEXT_TERMS,
    TEXT_BACK,
    TEXT_NO_BETS = 9506084,
    TEXT_OPEN,
    TEXT_RIGHT,
    TEXT_WRONG,
    TEXT_ROUND_IS_FULL,
    TEXT_CHEER_GAIN = 9506090,
    TEXT_MORALE_IS_FULL,
    TEXT_OVERALL,
    TEXT_BACKERS = 9506094,
};

constexpr vz::Color RED{0xc82a34};

vz::Label* ink(Node& on, Vec2 at, const std::string& words, float size, vz::Color color = style::INK, Side side = LEFT)
{
    return kit::label(on, {.at = at, .anchor = {side == LEFT ? 0.f : 1.f, .5f}}, words,
                      style::PAPER.sized(size).colored(color));
}

void showPrizes(Node& on, float right, float y, const Prizes& prizes, float width)
{
    for (auto& prize : prizes) {
        on.add({.at = {right - width / 2, y}}, itemOf(prize, width));
        right -= width + 8;
    }
}

}

vz::Button* replayButton(Node& on, Vec2 at, std::function<void()> click)
{
    auto film =
        on.add<vz::Button>({.at = at, .z = 3}, vz::Button::Options{.picture = "ui/func_replay", .size = {52, 52}});
    film->onClick = std::move(click);
    return film;
}

/// The rules' text contains the present settings.
void openRules()
{
    auto bets = betTerms();
    vz::make<RulePanel>(text(WORD_MATCH_RULES),
                        text(TEXT_ALL_RULES, {bets.most, bets.stake, bets.right, bets.wrong, MAX_PACKETS}),
                        Size{720, 500})
        ->open();
}

// --- prizes and points

RewardReViewPanel::RewardReViewPanel() : LayerDialog(text(WORD_MATCH_PRIZES), {860, 540}) {}

void RewardReViewPanel::build()
{
    constexpr float ITEM = 54, ROW = 72, WIDTH = 392;
    LayerDialog::build();
    auto column = [&](float x, int64_t title, const auto& ranks, auto nameOf, auto prizesOf) {
        kit::label(*bg, {.at = {x + WIDTH / 2, 478}}, text(title), style::TITLE.sized(22).colored(GOLD));
        float y = 424;
        for (size_t i = 0; i < ranks.size(); i++) {
            auto rank = static_cast<int64_t>(ranks[i][0]);
            auto row =
                kit::row(*bg, {.at = {x + WIDTH / 2, y}}, {WIDTH, ROW - 4}, i ? kit::Row::Plain : kit::Row::Mine);
            ink(*row, {20, row->size.h / 2}, nameOf(rank), 20)->shrinkTo(190, 12);
            showPrizes(*row, WIDTH - 12, row->size.h / 2, prizesOf(rank), ITEM);
            y -= ROW;
        }
    };
    column(
        28, WORD_MATCH_PLAYOFF, MeleeModel::getEliminateRankInfo(),
        [place = 0](int64_t) mutable { return text(WORD_MATCH_PLACES + place++); },
        MeleeModel::getReardsByEliminateRank);
    column(440, TEXT_OVERALL, MeleeModel::getGroupRankInfo(), MeleeModel::getTitleStrByRank,
           MeleeModel::getRewardsByRank);
}

ScoreDetailPanel::ScoreDetailPanel() : LayerDialog(text(WORD_MATCH_POINTS), {520, 360}) {}

void ScoreDetailPanel::build()
{
    LayerDialog::build();
    auto rule = MeleeModel::getScoreRuleInfo();
    float y = 276;
    for (auto [words, place] : {std::pair(WORD_MATCH_WON, 0),
                                {WORD_MATCH_EACH_STANDING, 2},
                                {WORD_MATCH_LOST, 1},
                                {WORD_MATCH_EACH_FALLEN, 3}}) {
        auto row = kit::row(*bg, {.at = {260, y}}, {460, 58});
        ink(*row, {24, 29}, text(words), 20);
        ink(*row, {436, 29}, fmt::format("+{}", rule[static_cast<size_t>(place)]), 24, style::GAIN, RIGHT);
        y -= 66;
    }
}

// --- cheers

EnsureEmbravePanel::EnsureEmbravePanel(Model model)
    : LayerDialog(text(WORD_MATCH_CHEER), {560, 380}), model_(std::move(model)), isFinal_(model_->isFinal())
{}

void EnsureEmbravePanel::build()
{
    LayerDialog::build();
    auto rule = cheeringOf(isFinal_);
    auto card = kit::card(*bg, {.at = {280, 222}}, {500, 196});
    gain_ = kit::label(*card, {.at = {250, 138}}, "", style::PAPER.sized(18).wrapped(470).aligned(vz::Align::Center));
    picker_ =
        card->add<QuantityPicker>({.at = {250, 50}, .anchor = {.5f, .5f}}, (rule.most - model_->morale()) / rule.each);
    picker_->onChange = [this](int64_t) { showPrice(); };
    kit::button(*bg, {.at = {280, 62}}, text(WORD_MATCH_CHEER), kit::ButtonKind::Yellow, [this] {
        int64_t times = picker_->quantity();
        if (times < 1)
            return toast(TEXT_MORALE_IS_FULL);
        if (model_->isClaiming() || !diamondEnoughJudge(cheeringOf(isFinal_).price(model_->morale(), times)))
            return;
        model_->requestEmbrave(times);
        close();
    });
    // On a slow line, the cheer before may be counted only now.
    listen(model_->events, MeleeModel::UPDATE_ELIMINATE_MATCH_INFO_EVENT, &EnsureEmbravePanel::showPrice);
    showPrice();
}

void EnsureEmbravePanel::showPrice()
{
    auto rule = cheeringOf(isFinal_);
    int64_t times = picker_->quantity(), gain = times * rule.each, price = rule.price(model_->morale(), times);
    gain_->setText(text(TEXT_CHEER_GAIN, {gain, moraleBonus(model_->morale() + gain), times * rule.packets}));
    if (price_)
        price_->remove();
    price_ = kit::price(*bg, {.at = {280, 112}, .z = 2}, "ui/res_diamond", std::to_string(price),
                        style::LABEL.sized(20), {ITEM_DIAMOND_ENTRY, price});
}

// --- bets

BetPanel::BetPanel(Model model, const msg::PlayoffMatch& match)
    : LayerDialog(text(TEXT_WHOM), {640, 420}), model_(std::move(model)), match_(match)
{}

void BetPanel::build()
{
    LayerDialog::build();
    auto terms = betTerms();
    int64_t left = terms.most - model_->getBetNumByMatchIndex(match_.match_index());
    kit::label(*bg, {.at = {320, 364}},
               text(TEXT_TERMS, {terms.stake, terms.right, terms.wrong, std::max<int64_t>(0, left)}),
               style::LABEL.sized(17).wrapped(560));
    showSide(LEFT);
    showSide(RIGHT);
    showVersus(*bg, {320, 190}, 44);
}

void BetPanel::showSide(Side side)
{
    auto fighter = model_->fighter(side == LEFT ? match_.player1() : match_.player2());
    if (!fighter)
        return;
    auto card = kit::card(*bg, {.at = {side == LEFT ? 166.f : 474.f, 186}}, {236, 280});
    card->add({.at = {118, 214}}, headOf(*fighter, 92));
    ink(*card, {118, 150}, fighter->name(), 21)->anchor = {.5f, .5f};
    ink(*card, {118, 122}, powerText(fighter->ability()), 18, style::INK_LABEL)->anchor = {.5f, .5f};
    ink(*card, {118, 96}, text(TEXT_BACKERS, {side == LEFT ? match_.backers1() : match_.backers2()}), 16,
        style::INK_LABEL)
        ->anchor = {.5f, .5f};
    kit::button(*card, {.at = {118, 46}}, text(TEXT_BACK), kit::ButtonKind::Small, [this, id = fighter->id()] {
        auto terms = betTerms();
        if (model_->getBetNumByMatchIndex(match_.match_index()) >= terms.most)
            return toast(TEXT_ROUND_IS_FULL);
        if (app.role().getItemNum(ITEM_GOLD_ENTRY) < terms.stake)
            return openSourceOf(ITEM_GOLD_ENTRY);
        model_->requestChipIn(match_.match_index(), match_.screen_index(), id);
        close();
    });
}

MyChipInPanel::MyChipInPanel(Model model, msg::MatchStakes stakes)
    : LayerDialog(text(WORD_MATCH_BET), {854, 540}), model_(std::move(model)),
      stakes_(stakes.stakes().begin(), stakes.stakes().end())
{}

void MyChipInPanel::build()
{
    constexpr Size ROW{790, 84};
    LayerDialog::build();
    auto list = bg->add<vz::GridView<msg::MatchStakes::Stake>>(
        {.at = {32, 26}, .anchor = {0, 0}}, vz::GridOptions{.view = {ROW.w, 466}, .cell = ROW, .gap = {0, 8}},
        [this](const msg::MatchStakes::Stake& stake, int) { return cellOf(stake); });
    shrinkToList(*list, static_cast<int>(stakes_.size()));
    list->fill(stakes_);
    if (stakes_.empty())
        kit::label(*bg, {.at = bg->center()}, text(TEXT_NO_BETS), style::LABEL.sized(22));
    listen(model_->events, MeleeModel::MELEE_CHIP_IN_REWARD, [this, list](const msg::StakePrize& prize) {
        for (size_t i = 0; i < stakes_.size(); i++)
            if (stakes_[i].id() == prize.id()) {
                stakes_[i].set_is_claimed(true);
                list->refresh(static_cast<int>(i), stakes_[i]);
            }
        RewardsPanel::show(prizesOf(prize.prizes()));
    });
}

vz::Ptr<Node> MyChipInPanel::cellOf(const msg::MatchStakes::Stake& stake)
{
    using Stake = msg::MatchStakes::Stake;
    constexpr Size ROW{790, 84};
    auto cell = vz::make<Node>(ROW);
    bool canClaim = stake.state() != Stake::OPEN && !stake.is_claimed();
    auto row = kit::row(*cell, {.at = cell->center()}, ROW,
                        canClaim             ? kit::Row::Mine
                        : stake.is_claimed() ? kit::Row::Done
                                             : kit::Row::Plain);
    ink(*row, {22, 42}, MeleeModel::getMatchStrByMatchIndex(stake.match_index()), 18, style::INK_LABEL);
    row->add({.at = {152, 42}}, headOf(stake.backed(), 62));
    ink(*row, {192, 42}, stake.backed().name(), 20)->shrinkTo(130, 10);
    kit::label(*row, {.at = {346, 42}}, "VS", style::TITLE.sized(20).colored(vz::Color(0xffe27a)));
    auto foe = row->add({.at = {402, 42}}, headOf(stake.foe(), 52));
    foe->gray = stake.state() == Stake::RIGHT;
    ink(*row, {436, 42}, stake.foe().name(), 18, style::INK_LABEL)->shrinkTo(130, 10);
    auto [words, color] = stake.state() == Stake::RIGHT   ? std::pair(TEXT_RIGHT, style::GAIN)
                          : stake.state() == Stake::WRONG ? std::pair(TEXT_WRONG, RED)
                                                          : std::pair(TEXT_OPEN, style::INK_LABEL);
    ink(*row, {570, 42}, text(words), 18, color);
    if (canClaim)
        kit::button(*row, {.at = {712, 42}}, text(WORD_PICK_UP), kit::ButtonKind::SmallYellow,
                    [this, id = stake.id()] { model_->rqstChipInReward(id); });
    else if (stake.is_claimed())
        ink(*row, {712, 42}, text(WORD_PICKED_UP), 18, style::INK_LABEL)->anchor = {.5f, .5f};
    return cell;
}

// --- reports

GroupMatchReportPanel::GroupMatchReportPanel(msg::MatchReport report, Play play)
    : LayerDialog(text(WORD_MATCH_REPORT), {840, report.fights_size() > 2 ? 590.f : 484.f}), report_(std::move(report)),
      play_(std::move(play))
{}

void GroupMatchReportPanel::build()
{
    LayerDialog::build();
    bg->position.y -= 14;
    showSide(LEFT);
    showSide(RIGHT);
    kit::label(*bg, {.at = {420, bg->size.h - 98}}, ":", style::TITLE.sized(44));
    float y = bg->size.h - 224;
    for (auto& fight : report_.fights()) {
        showFight(fight, report_.fights_size() > 2 ? y + 16 : y);
        y -= report_.fights_size() > 2 ? 132 : 142;
    }
}

/// One side of the match: the player, the result, and the points.
void GroupMatchReportPanel::showSide(Side side)
{
    constexpr Size CARD{330, 104};
    auto& fighter = side == LEFT ? report_.left() : report_.right();
    int64_t base = 0, more = 0;
    for (auto& fight : report_.fights()) {
        auto& points = side == LEFT ? fight.left() : fight.right();
        base += points.base();
        more += points.more();
    }
    bool hasWon = report_.winner() == fighter.id();
    float x = side == LEFT ? 195 : 645, top = bg->size.h - 100;
    auto card = kit::row(*bg, {.at = {x, top}}, CARD, hasWon ? kit::Row::Mine : kit::Row::Blue);
    card->add<PlayerHeadIcon>({.at = {side == LEFT ? 56.f : CARD.w - 56, CARD.h / 2}},
                              PlayerHeadIcon::Data{fighter.avatar(), fighter.frame(), fighter.level()}, 84.f);
    float edge = side == LEFT ? 112 : CARD.w - 112;
    auto line = [&](const std::string& words, float y, float size) {
        kit::label(*card, {.at = {edge, y}, .anchor = {side == LEFT ? 0.f : 1.f, .5f}}, words, style::LABEL.sized(size))
            ->shrinkTo(200, 12);
    };
    line(fighter.name(), 70, 22);
    line(report_.has_points() ? fmt::format("{} + {}", base, more) : powerText(fighter.ability()), 36, 18);
    auto look =
        style::TITLE.sized(report_.has_points() ? 40 : 54).colored(hasWon ? vz::Color(0xffe27a) : vz::Color(0xc6cdf0));
    look.outline = 5;
    constexpr float MIDDLE = 420, COLON = 14;
    kit::label(
        *bg, {.at = {MIDDLE + (side == LEFT ? -COLON : COLON), top}, .anchor = {side == LEFT ? 1.f : 0.f, .5f}, .z = 2},
        std::to_string(base + more), look)
        ->shrinkTo(44);
}

void GroupMatchReportPanel::showFight(const msg::MatchReport::Fight& fight, float y)
{
    constexpr Size ROW{780, 126};
    constexpr float HEAD = 72, STEP = 80;
    auto row = kit::row(*bg, {.at = {420, y}}, ROW);
    int64_t words = fight.teams() == msg::MatchReport::Fight::A   ? WORD_MATCH_TEAM_A
                    : fight.teams() == msg::MatchReport::Fight::B ? WORD_MATCH_TEAM_B
                                                                  : TEXT_DECIDING;
    auto name = row->add<vz::NinePatch>({.at = {ROW.w / 2, 100}}, "ui/name", Size{120, 28});
    kit::label(*name, {.at = name->center()}, text(words), style::LABEL.colored(GOLD));
    for (auto side : {LEFT, RIGHT}) {
        auto& team = side == LEFT ? fight.left() : fight.right();
        bool hasWon = fight.is_won() == (side == LEFT);
        auto look = style::TITLE.sized(42).colored(hasWon ? vz::Color(0xffe27a) : vz::Color(0xb9bfe0));
        look.outlineColor = hasWon ? vz::Color(0x8a2a1c) : vz::Color(0x3a3a60);
        kit::label(*row, {.at = {side == LEFT ? 42.f : ROW.w - 42, ROW.h / 2}}, text(hasWon ? WORD_WON : WORD_LOST),
                   look)
            ->rotation = -8;
        for (int i = 0; i < team.heroes_size(); i++) {
            float x = 114 + STEP * static_cast<float>(i);
            auto head = row->add<HeroIcon>(
                {.at = {side == LEFT ? x : ROW.w - x, ROW.h / 2}},
                HeroIcon::Data{.entry = team.heroes(i).entry(), .quality = team.heroes(i).quality()}, HEAD);
            head->gray = !team.heroes(i).stands();
        }
    }
    kit::button(*row, {.at = {ROW.w / 2, 46}}, text(TEXT_PLAY), kit::ButtonKind::Small, [this, fight] {
        if (fight.report_id().empty())
            return toast(WORD_NOT_RECORDED);
        play_(fight);
    });
}

}
