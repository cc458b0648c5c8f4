#include "app/manager/Resumable.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/bounty.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/bounty/BountyModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/models/lineup/checkTeam.h"
#include "app/rules/bounty.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/common/ReportPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/ScoreBarNode.h"
#include "app/views/common/purchases.h"
#include "app/views/common/speech.h"
#include "app/views/common/stage.h"
#include "app/views/rankings/RankingDialog.h"
#include "table/heroes.pb.h"
#include "table/towers.pb.h"
#include "vz/Audio.h"
#include "vz/Text.h"
#include "vz/at.h"

using vz::Size;
using vz::Vec2;

namespace bounty {

namespace {

enum Text : int64_t {
    TEXT_RULES = 2085,
    TEXT_BEATEN = 2086,
    TEXT_AGAIN = 2087,
    TEXT_FIGHT = 2088,
    TEXT_TODAY = 2089,
    TEXT_PLACE = 2090,
    TEXT_NO_PLACE = 2092,
    TEXT_MANY = 2093,
    TEXT_MORE = 2095,
    TEXT_POINTS_THIS_WEEK = 2096,
    TEXT_ALL_DONE = 2097,
    TEXT_TITLE = 2099,
    TEXT_UNTIL_MONDAY = 2100,
    TEXT_CLAIM_ALL = 2101,
    TEXT_LOSE_TOP = 2113,
    TEXT_MANY_HEAD = 2401,
    TEXT_MANY_BODY = 2403,
    TEXT_MANY_COUNT = 2404,
    TEXT_MANY_COST = 2405,
    TEXT_BOX = 2410,
    TEXT_NO_MORE = 2412,
    TEXT_PLAYER_LEAST = 4288,
    TEXT_GUILD_LEAST = 4289,
    TEXT_SINGLE = 48044,
    TEXT_OF_GUILD = 48045,
    TEXT_LEADER = 48047,
    TEXT_ERRANDS_TODAY = 9504477,
    TEXT_NO_ERRAND_YET = 9504478,
    TEXT_TOP_ONES,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a}, FREE{0x8be07a};
constexpr int64_t MESSENGER = 6031; // the figure beside the board
constexpr int64_t GUIDE_BOARD = 20871;

int64_t fightsPerDay()
{
    return static_cast<int64_t>(app.configUtils->getVariable("BOUNTY_CHALLENGE_TIMES").number());
}

/// Checks attempts and diamonds before a refresh, and asks first if it would remove a top target.
void confirmRefresh(const BountyModel& model, std::function<void()> go)
{
    if (model.getEnemyBountyInfo().enemy().empty())
        return; // the board hasn't been loaded yet
    if (!model.canChallenge())
        return toast(TEXT_NO_MORE);
    if (!diamondEnoughJudge(model.priceOf(1)))
        return;
    if (!model.isHadSS())
        return go();
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(WORD_NOTICE),
                                            .alertTxt = text(TEXT_LOSE_TOP),
                                            .cancelTxt = text(WORD_CANCEL),
                                            .okFun = std::move(go)})
        ->open();
}

/// Refreshes many times at once, until a top target appears.
class BountyExtremeRefreshDialog : public BaseConfirmDialog
{
public:
    explicit BountyExtremeRefreshDialog(vz::Ref<BountyModel> model)
        : BaseConfirmDialog({.titleTxt = text(TEXT_MANY)}), model_(std::move(model))
    {}
    void build() override
    {
        BaseConfirmDialog::build();
        showOkOnly();
        auto& paper = *infoWarpBg;
        float middle = paper.size.w / 2, top = paper.size.h;
        kit::label(paper, {.at = {middle, top - 36}}, text(TEXT_MANY_HEAD), style::PAPER.sized(20));
        kit::label(
            paper, {.at = {middle, top - 70}}, text(TEXT_MANY_BODY),
            style::PAPER.sized(16).colored(style::INK_LABEL).wrapped(paper.size.w - 50).aligned(vz::Align::Center));
        count_ = kit::label(paper, {.at = {middle - 100, top - 120}}, "", style::PAPER.sized(20));
        auto costs = kit::label(paper, {.at = {middle + 20, top - 120}, .anchor = {0, .5f}}, text(TEXT_MANY_COST),
                                style::PAPER.sized(20));
        float x = middle + 28 + costs->size.w;
        paper.add<vz::Sprite>({.at = {x + 14, top - 120}}, "ui/res_diamond")->size = {30, 30};
        cost_ = kit::label(paper, {.at = {x + 34, top - 120}, .anchor = {0, .5f}}, "", style::PAPER.sized(20));
        int64_t affordable = affordableRefreshes();
        picker_ = paper.add<QuantityPicker>({.at = {middle, 46}, .anchor = {.5f, .5f}}, affordable, paper.size.w - 60);
        picker_->onChange = [this](int64_t count) {
            count_->setText(fmt::format("{} {}", text(TEXT_MANY_COUNT), count));
            cost_->setText(std::to_string(model_ ? model_->priceOf(count) : 0));
        };
        constexpr int64_t CHOSEN_AT_FIRST = 10;
        picker_->choose(std::min(CHOSEN_AT_FIRST, affordable));
    }

private:
    /// How many refreshes the player can pay for, up to the limit of the game.
    int64_t affordableRefreshes() const
    {
        int64_t limit = setting("BOUNTY_MULTI_REFRESH_TIMES"), affordable = 0;
        while (model_ && affordable < limit && model_->priceOf(affordable + 1) <= app.role().getDiamond())
            affordable++;
        return affordable;
    }

    void onOk() override
    {
        if (model_ && picker_->quantity() > 0)
            model_->BountyRefreshOnekeyReq(picker_->quantity());
    }

    vz::Ref<BountyModel> model_;
    QuantityPicker* picker_ = nullptr;
    vz::Label *count_ = nullptr, *cost_ = nullptr;
};

/// A poster on the board, held by a dagger.
class BountyItem : public vz::Node
{
public:
    BountyItem(BountyModel& model, int index) : Node(Size{280, 372}), model_(model), index_(index)
    {
        anchor = {.5f, .5f};
    }
    void build() override { updateData(); }
    void updateData();
    void hideNail() { nail_->visible = false; }
    void nailWithDagger()
    {
        nail_->visible = true;
        nail_->position = NAIL + Vec2{60, 90};
        nail_->run(vz::seq(vz::moveTo(NAIL, .1f), vz::call([this] {
                               vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_DAGGER);
                               run(vz::seq(vz::rotateTo(tilt() + 2, .08f), vz::rotateTo(tilt() - 1.5f, .1f),
                                           vz::rotateTo(tilt(), .1f)));
                           })));
    }

private:
    static constexpr Vec2 NAIL{250, 340};
    float tilt() const { return index_ == 0 ? 1.5f : index_ == 1 ? -1.f : 1.f; }
    void showFace(Node& on, const msg::ClientSimpleLineup& lineup);
    void showLeader(Node& on, const msg::ClientSimpleLineup& lineup);
    void showStamp();

    BountyModel& model_;
    int index_;
    vz::Sprite* nail_ = nullptr;
};

void BountyItem::showFace(Node& on, const msg::ClientSimpleLineup& lineup)
{
    auto window = on.add<Node>({.at = {28, 142}, .anchor = {0, 0}}, Size{224, 167});
    window->clips = true;
    auto hero = lineup.hero().empty() ? nullptr : app.configUtils->getHeroInfoByEntry(lineup.hero(0).entry());
    if (!hero)
        return;
    constexpr float HIGHER = 14, SIDE = 236; // a tall hat may be cut off, but not the chin
    window
        ->add<vz::Sprite>({.at = {112, 167 + HIGHER}, .anchor = {.5f, 1}},
                          fmt::format("image/configImage/heroIcon2/{}", hero->head_icon_id()))
        ->size = {SIDE, SIDE};
}

void BountyItem::showLeader(Node& on, const msg::ClientSimpleLineup& lineup)
{
    int64_t power = 0;
    for (auto& hero : lineup.hero())
        power += hero.ability();
    auto leader = lineup.hero().empty() ? "" : displayInfo(lineup.hero(0).entry(), TYPE_HERO).name;
    kit::label(on, {.at = {30, 110}, .anchor = {0, .5f}, .z = 1}, leader, style::PAPER.sized(20))->shrinkTo(130, 12);
    auto shortPower = vz::numberSwitch(static_cast<double>(power)); // such as 123萬
    kit::label(on, {.at = {250, 110}, .anchor = {1, .5f}, .z = 1}, shortPower,
               style::PAPER.sized(18).colored(style::INK_LABEL));
}

void BountyItem::showStamp()
{
    auto stamp = add<Node>({.at = {140, 205}, .anchor = {.5f, .5f}, .z = 3}, Size{150, 58});
    stamp->rotation = 14;
    kit::row(*stamp, {.at = stamp->center()}, stamp->size, kit::Row::Plain);
    kit::label(*stamp, {.at = stamp->center(), .z = 1}, text(TEXT_BEATEN),
               style::TITLE.sized(30).colored(vz::Color(0xc82a34)));
}

void BountyItem::updateData()
{
    removeChildren();
    auto& target = vz::at(model_.getEnemyBountyInfo().enemy(), index_);
    auto& lineup = model_.getEnemyRoleInfo(index_);
    auto row = app.configUtils->getBountyConfigByEntry(target.quality());
    // 1: won, -1: lost, 0: not fought yet.
    bool isWon = target.fighted() > 0, isBest = target.quality() == TOP_BOUNTY && !isWon;
    rotation = tilt();
    if (isBest)
        kit::glow(*add<Node>({.at = center(), .anchor = {.5f, .5f}}, Size{size.w - 24, size.h - 26}),
                  {size.w - 24, size.h - 26});
    auto paper = add<Node>({.anchor = {0, 0}}, size);
    paper->add<vz::Sprite>({.at = paper->center()},
                           fmt::format("ui/bounty_poster_{}", std::clamp<int64_t>(target.quality(), 1, TOP_BOUNTY)));
    showFace(*paper, lineup);
    kit::label(*paper, {.at = {140, 332}, .z = 1}, text(TEXT_TITLE), style::TITLE.sized(23));
    kit::stars(*paper, {.at = {140, 142}, .anchor = {.5f, .5f}, .z = 1}, static_cast<int>(target.quality()), TOP_BOUNTY,
               32);
    showLeader(*paper, lineup);
    paper->add<vz::Sprite>({.at = {49, 62}, .z = 1}, "ui/res_star_coin")->size = {42, 42};
    kit::label(*paper, {.at = {76, 62}, .anchor = {0, .5f}, .z = 1}, fmt::format("+{}", row ? row->score() : 0),
               style::PAPER.sized(27).colored(vz::Color(0xb4580a)));
    paper->gray = isWon;
    if (isWon) {
        showStamp();
    } else {
        auto fight = kit::button(
            *this, {.at = {198, 62}, .z = 2}, text(target.fighted() < 0 ? TEXT_AGAIN : TEXT_FIGHT),
            isBest ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
            [this] { model_.canChallenge() ? model_.fight(index_) : toast(TEXT_NO_MORE); }, 128);
        fight->gray = !model_.canChallenge();
    }
    nail_ = add<vz::Sprite>({.at = NAIL, .z = 4}, "ui/bounty_nail");
    nail_->size = {48, 66};
}

/// The rankings of players and of guilds. `columns` and `ownColumns` are what the server sends of every place and of
/// the player's own, in its order. Shown are rank, name and the two `values`, under the four headings in `title`.
std::vector<RankingModel::Tab> rankingTabs()
{
    using Row = RankingModel::Row;
    constexpr auto LEADER = &Row::arg1, POINTS = &Row::arg2;
    auto pointsNeeded = [](int64_t words, const char* setting) {
        return text(words, {static_cast<int64_t>(app.configUtils->getVariable(setting).number())});
    };
    return {{.rank_type = RANKING_BOUNTY,
             .fun_id = FUNCTION_BOUNTY,
             .name = TEXT_SINGLE,
             .columns = RankingModel::withPlayerColumns({&Row::guid_name, POINTS, &Row::level}),
             .ownColumns = {&Row::rank, &Row::guid_name, POINTS},
             .title = {WORD_RANK, WORD_PLAYER, TEXT_OF_GUILD, WORD_POINTS},
             .values = {&Row::guid_name, POINTS},
             .request = RankingModel::rankingRequest<msg::BountyLadderRes>(&msg::BountyLadderReq::set_ladder_type,
                                                                           RANKING_BOUNTY),
             .footer = pointsNeeded(TEXT_PLAYER_LEAST, "BOUNTY_PLAYER_RANK_MIN_SCORE")},
            {.rank_type = RANKING_BOUNTY_SOCIATY,
             .cell_type = RANKING_TYPE_SOCIATY,
             .fun_id = FUNCTION_BOUNTY,
             .name = WORD_ITS_GUILD,
             .columns = {&Row::rank, &Row::district, &Row::guid, &Row::name, &Row::avatar, LEADER, POINTS,
                         &Row::guid_people, &Row::guid_level},
             .ownColumns = {&Row::rank, &Row::avatar, LEADER, POINTS},
             .title = {WORD_RANK, WORD_ITS_GUILD, TEXT_LEADER, WORD_POINTS},
             .values = {LEADER, POINTS},
             .request = RankingModel::rankingRequest<msg::BountyLadderRes>(&msg::BountyLadderReq::set_ladder_type,
                                                                           RANKING_BOUNTY_SOCIATY),
             .footer = pointsNeeded(TEXT_GUILD_LEAST, "BOUNTY_GUILD_RANK_MIN_SCORE")}};
}

/// After a duel that began in the rankings, this screen opens them again as they were: `shown`.
void openRankings(const RankingReturn& shown)
{
    auto backAfterDuel = [](const RankingReturn& where) { return ReturnTarget(BOUNTY_VIEW, where); };
    vz::make<rankings::RankingDialog>(
        rankings::RankingDialog::Options{.tabs = rankingTabs(), .shown = shown, .back = backAfterDuel})
        ->open();
}

/// The prizes of the week.
class BountyRewardsView : public LayerDialog
{
public:
    explicit BountyRewardsView(vz::Ref<BountyModel> model)
        : LayerDialog(text(WORD_POINT_PRIZES), {840, 540}), model_(model)
    {}
    void build() override
    {
        LayerDialog::build();
        auto messenger = showHost(*this, *bg, MESSENGER, 1.9f);
        // The messenger tells how often the player has gone out to fight today.
        int64_t errands = model_ ? fightsPerDay() - model_->getOwnBountyInfo().rest_num() : 0;
        speech(*this, {.at = messenger->position + Vec2{10, 389}, .z = 2},
               errands > 0 ? text(TEXT_ERRANDS_TODAY, {errands}) : text(TEXT_NO_ERRAND_YET));
        constexpr Size ROW{760, 84};
        auto head = kit::row(*bg, {.at = {420, 468}}, {760, 64}, kit::Row::Blue);
        head->add<vz::Sprite>({.at = {46, 32}}, "ui/res_star_coin")->size = {50, 50};
        facts_ = kit::label(*head, {.at = {84, 32}, .anchor = {0, .5f}}, "", style::LABEL.sized(22).colored(GOLD));
        next_ = kit::label(*head, {.at = {734, 32}, .anchor = {1, .5f}}, "", style::LABEL.sized(19));
        list_ = bg->add<vz::GridView<Prize>>({.at = {40, 98}, .anchor = {0, 0}},
                                             vz::GridOptions{.view = {ROW.w, 330}, .cell = ROW, .gap = {0, 8}},
                                             [this](const Prize& prize, int) { return cellOf(prize); });
        kit::label(*bg, {.at = {540, 54}, .anchor = {1, .5f}}, text(TEXT_UNTIL_MONDAY),
                   style::LABEL.sized(18).colored(PALE));
        all_ = kit::button(
            *bg, {.at = {676, 54}}, text(TEXT_CLAIM_ALL), kit::ButtonKind::Yellow,
            [this] {
                if (model_)
                    model_->BountyPointRewardOnekeyReq();
            },
            240);
        if (model_)
            listen(model_->events, BountyModel::BOUNTY_OWN_STATE_CHANGE, &BountyRewardsView::refresh);
        refresh();
    }

private:
    using Prize = BountyModel::Prize;

    void refresh()
    {
        if (!model_)
            return;
        auto prizes = model_->prizes();
        int64_t points = model_->getOwnBountyInfo().points();
        facts_->setText(fmt::format("{}  {}", text(TEXT_POINTS_THIS_WEEK), points));
        auto next = std::ranges::find_if(
            prizes, [points](auto& prize) { return !prize.isForTopTargets && prize.box.points > points; });
        next_->setText(next == prizes.end() ? text(TEXT_ALL_DONE) : text(TEXT_MORE, {next->box.points - points}));
        all_->setEnabled(std::ranges::any_of(prizes, &Prize::isReady));
        // Claimable ones first, claimed ones last.
        std::ranges::stable_sort(prizes, {}, [](auto& prize) { return prize.isReady() ? 0 : prize.isClaimed ? 2 : 1; });
        list_->refill(prizes);
    }
    vz::Ptr<Node> cellOf(const Prize& prize)
    {
        constexpr Size ROW{760, 84};
        auto cell = vz::make<Node>(ROW);
        kit::row(*cell, {.at = cell->center()}, ROW,
                 prize.isReady()   ? kit::Row::Gold
                 : prize.isClaimed ? kit::Row::Done
                                   : kit::Row::Plain);
        cell->add<vz::Sprite>({.at = {43, 42}}, prize.isForTopTargets ? "ui/func_bounty" : "ui/res_star_coin")->size = {
            46, 46};
        kit::label(*cell, {.at = {76, 42}, .anchor = {0, .5f}},
                   prize.isForTopTargets ? text(TEXT_TOP_ONES, {prize.box.points}) : std::to_string(prize.box.points),
                   style::PAPER.sized(prize.isForTopTargets ? 20 : 30).colored(vz::Color(0xb4481c)));
        float x = 246;
        for (auto& item : app.role().getItemsByDropId(prize.box.drop)) {
            cell->add({.at = {x, 42}, .anchor = {.5f, .5f}}, itemOf(item, 70));
            x += 80;
        }
        Vec2 right{664, 42};
        if (prize.isClaimed)
            cell->add<vz::Sprite>({.at = right}, "ui/row_check_done");
        else if (prize.isReady())
            kit::dot(*kit::button(
                *cell, {.at = right}, text(WORD_CLAIM), kit::ButtonKind::Small, [this, prize] { claim(prize); }, 146));
        else
            kit::bar(*cell, {.at = right}, kit::Bar::Experience, {152, 24})
                ->setPercent(100 * static_cast<float>(prize.reached) /
                             static_cast<float>(std::max<int64_t>(1, prize.box.points)));
        return cell;
    }
    void claim(const Prize& prize)
    {
        if (!model_)
            return;
        if (prize.isForTopTargets)
            model_->BountySpecRewardReq(prize.place);
        else
            model_->BountyPointRewardReq(prize.place);
    }

    vz::Ref<BountyModel> model_;
    vz::Label *facts_ = nullptr, *next_ = nullptr;
    vz::GridView<Prize>* list_ = nullptr;
    vz::Button* all_ = nullptr;
};

}

/// The bounty screen: a notice board with the posters of three opponents.
class BountyView : public BaseView, public Resumable
{
public:
    explicit BountyView(const RankingReturn& rankings = {}) : rankings_(rankings) {}
    std::any arguments() const override { return BOUNTY_VIEW.with({}); }
    void build() override;
    void onFocus() override
    {
        delay(0, [] { app.guideModel->check(GUIDE_BOARD); });
    }
    double onLoseFocus() override
    {
        app.guideModel->unsetCheckPoint(FUNCTION_BOUNTY); // the tutorial can't point at this screen any more
        return BaseView::onLoseFocus();
    }

private:
    void showTop();
    void showFooter();
    void refresh();
    void showPosters();
    void replacePosters();
    void nailCards(size_t left); // from the right, one after the other
    Vec2 slot(size_t index) const { return {size.w / 2 - 300 + 300 * static_cast<float>(index), 288}; }

    RankingReturn rankings_; // rankings to reopen after a duel
    std::shared_ptr<BountyModel> model_;
    std::vector<BountyItem*> cards_;
    vz::Label *times_ = nullptr, *places_ = nullptr, *points_ = nullptr;
    int64_t shownPoints_ = 0;
    Node* cost_ = nullptr;
    vz::Button *refresh_ = nullptr, *refreshManyButton_ = nullptr;
    vz::Sprite* prizeDot_ = nullptr;
    ScoreBarNode* boxes_ = nullptr;
};

static const vz::RegisterScreen<BountyView> registration{BOUNTY_VIEW};
static const Door door{FUNCTION_BOUNTY, [] {
                           if (checkTeam())
                               app.scene->pushView(BOUNTY_VIEW);
                       }};

void BountyView::build()
{
    model_ = std::make_shared<BountyModel>();
    showBg("ui/bg_bounty");
    add<Role>({.at = {size.w / 2 - 494, 84}, .anchor = {.5f, 0}}, MESSENGER, 1.54f); // peeps out behind the board
    add<vz::Sprite>({.at = {size.w / 2, 582}, .anchor = {.5f, 1}}, "ui/bounty_board");
    auto header = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = text(TEXT_TITLE), .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_GUILD_TOKEN}}));
    header->getResWidgetByIndex(2)->setBtnVisible(false); // not for sale
    header->showEnterAction();
    showTop();
    showFooter();
    listen(model_->events, BountyModel::BOUNTY_OWN_STATE_CHANGE, &BountyView::refresh);
    listen(model_->events, BountyModel::BOUNTY_ENTER_RES, &BountyView::showPosters);
    listen(model_->events, BountyModel::BOUNTY_ENEMY_CHANGE, &BountyView::replacePosters);
    listen(model_->events, BountyModel::BOUNTY_BOX_REWARDS, [](const Prizes& prizes) {
        if (!prizes.empty())
            RewardsPanel::show(prizes);
    });
    model_->BountyEnterReq();
    // Later, because dialogs open on the top screen, and this one isn't there yet.
    if (rankings_.owner)
        delay(0, [this] { openRankings(rankings_); });
}

/// Shows today's fights, the player's places in the rankings, and buttons for rules, rankings and prizes.
void BountyView::showTop()
{
    auto top = add<Node>({.at = {size.w / 2, 526}, .anchor = {.5f, .5f}, .z = 2}, Size{880, 88});
    kit::row(*top, {.at = top->center()}, top->size, kit::Row::Blue);
    top->add<vz::Sprite>({.at = {45, 44}}, "ui/func_bounty")->size = {70, 70};
    times_ = kit::label(*top, {.at = {94, 58}, .anchor = {0, .5f}}, "", style::LABEL.sized(22));
    places_ = kit::label(*top, {.at = {94, 24}, .anchor = {0, .5f}}, "", style::LABEL.sized(18).colored(GOLD));
    struct
    {
        const char* picture;
        std::string name;
        std::function<void()> click;
    } shortcuts[] = {
        {"ui/func_rules", text(WORD_RULES_OF_PLAY),
         [] { vz::make<RulePanel>(text(WORD_RULES_OF_PLAY), text(TEXT_RULES))->open(); }},
        {"ui/func_rank", text(WORD_TOP_LIST), [] { openRankings({}); }},
        {"ui/func_gift", text(WORD_POINT_PRIZES),
         [this] { vz::make<BountyRewardsView>(vz::Ref<BountyModel>(model_))->open(); }},
    };
    float x = 588;
    for (auto& shortcut : shortcuts) {
        auto button = top->add<vz::Button>({.at = {x, 42}}, vz::Button::Options{.picture = "", .size = {100, 84}});
        button->onClick = shortcut.click;
        button->face()->add<vz::Sprite>({.at = {50, 49}}, shortcut.picture)->size = {58, 58};
        kit::label(*button->face(), {.at = {50, 14}, .z = 1}, shortcut.name, style::LABEL.sized(18));
        if (shortcut.picture == std::string_view("ui/func_gift"))
            prizeDot_ = kit::dot(*button);
        x += 112;
    }
}

void BountyView::showFooter()
{
    auto bar = addFooterRow(
        *add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 3}, "ui/bottom", Size{size.w, 92}));
    float left = (bar->size.w - DESIGN_SIZE.w) / 2;
    bar->add<vz::Sprite>({.at = {left + 41, 40}}, "ui/res_star_coin")->size = {54, 54};
    points_ = kit::label(*bar, {.at = {left + 98, 40}}, "0", style::LABEL.sized(27).colored(GOLD));
    boxes_ = bar->add<ScoreBarNode>({.at = {left + 142, 12}, .anchor = {0, 0}}, 500.f);
    boxes_->onClaim = [this](int box) { model_->BountyPointRewardReq(box - 1); };
    refresh_ = kit::button(
        *bar, {.at = {left + 1027, 52}}, text(WORD_REFRESH), kit::ButtonKind::Small,
        [this] {
            vz::Audio::get().play(UI_EFFECT_MUSIC::UI_SHUFFLE);
            confirmRefresh(*model_, [model = model_] { model->BountyRefreshReq(); });
        },
        186);
    cost_ = refresh_->add<Node>({.at = refresh_->center() - vz::Vec2{0, 38}});
    refreshManyButton_ = kit::button(
        *bar, {.at = {left + 820, 52}}, text(TEXT_MANY), kit::ButtonKind::Small,
        [this] { confirmRefresh(*model_, [model = model_] { vz::make<BountyExtremeRefreshDialog>(model)->open(); }); },
        180);
    auto showForVip = [this] { refreshManyButton_->visible = app.role().getVipTimes(BOUNTY_VIP_ENTRY) > 0; };
    listen(app.events, PLAYER_INFO_CHANGED, showForVip);
    showForVip();
}

void BountyView::refresh()
{
    auto& own = model_->getOwnBountyInfo();
    times_->setText(fmt::format("{}  {} / {}", text(TEXT_TODAY), own.rest_num(), fightsPerDay()));
    auto place = [](int64_t rank) { return rank ? text(TEXT_PLACE, {rank}) : text(TEXT_NO_PLACE); };
    places_->setText(fmt::format("{} {}   {} {}", text(WORD_RANK), place(own.rank()), text(WORD_ITS_GUILD),
                                 place(own.guild_rank())));
    if (own.points() != shownPoints_)
        kit::countTo(*points_, std::exchange(shownPoints_, own.points()), own.points(), .5f);
    auto boxes = prizeBoxesOf("BOUNTY_SCORE_PRIZE");
    constexpr const char* NO_WORDS = "";
    boxes_->show(own.points(), boxes, own.points_reward_stats(), NO_WORDS);
    boxes_->onPreview = [boxes](int box) {
        vz::make<BoxRewardsDialog>(text(TEXT_BOX), boxes[static_cast<size_t>(box) - 1].drop)->open();
    };
    prizeDot_->visible = std::ranges::any_of(model_->prizes(), &BountyModel::Prize::isReady);
    int64_t free = model_->freeRefreshes(), price = model_->priceOf(1);
    cost_->removeChildren();
    if (price > 0)
        kit::price(*cost_, {}, "ui/res_diamond", std::to_string(price), style::LABEL.sized(17));
    else
        kit::label(*cost_, {}, fmt::format("{}{}/{}", text(WORD_FREE_TIMES), free - own.refresh_cnt(), free),
                   style::LABEL.sized(17).colored(FREE));
    for (auto button : {refresh_, refreshManyButton_})
        button->gray = !model_->canChallenge();
}

/// Shows the posters, the right one first; then the daggers hit one after the other.
void BountyView::showPosters()
{
    constexpr float SPEED = 4500;
    for (auto card : cards_)
        card->remove();
    cards_.clear();
    int count = model_->getEnemyBountyInfo().enemy_size();
    for (int i = 0; i < count; i++) {
        cards_.push_back(add<BountyItem>({.at = {-160, 288}, .z = 2}, *model_, i));
        cards_.back()->hideNail();
    }
    float wait = .1f;
    for (size_t i = cards_.size(); i-- > 0;) {
        float time = (slot(i).x + 160) / SPEED;
        cards_[i]->run(vz::seq(vz::wait(wait), vz::moveTo(slot(i), time)));
        wait += time;
    }
    delay(wait, [this] { nailCards(cards_.size()); });
}

void BountyView::nailCards(size_t left)
{
    if (left == 0 || left > cards_.size()) // all hang, or there are fewer posters by now
        return;
    cards_[left - 1]->nailWithDagger();
    delay(.16, [this, left] { nailCards(left - 1); });
}

/// Gathers the posters at the left, and shows new ones.
void BountyView::replacePosters()
{
    constexpr float TOGETHER = .12f;
    if (cards_.empty() || static_cast<int>(cards_.size()) != model_->getEnemyBountyInfo().enemy_size())
        return showPosters();
    for (auto card : cards_) {
        card->hideNail();
        card->run(vz::moveTo(slot(0), TOGETHER));
    }
    delay(TOGETHER, [this] {
        for (size_t i = 0; i < cards_.size(); i++) {
            cards_[i]->updateData();
            cards_[i]->hideNail();
            cards_[i]->run(vz::moveTo(slot(i), TOGETHER));
        }
        delay(TOGETHER, [this] { nailCards(cards_.size()); });
    });
}

}
