#include "app/config/texts.h"
#include "app/manager/Sockets.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/constants/words.h"
#include "app/manager/gained.h"
#include "app/manager/prizetext.h"
#include "app/manager/screens/guild.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/activity/ActivityModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/home/Door.h"
#include "app/views/common/BuyDialog.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/ScoreBarNode.h"
#include "app/views/common/closeWhenGoingHome.h"
#include "app/views/common/countDown.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/speech.h"
#include "app/views/common/stage.h"
#include "app/views/rankings/RankingDialog.h"
#include "message/login.pb.h"
#include "vz/Clock.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace guild {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_NOT_NOW = 71000,
    TEXT_NO_GUILD = 71013,
    TEXT_SALE = 95300101,
    TEXT_TIME_LEFT,
    TEXT_GUILD_POINTS,
    TEXT_MY_POINTS,
    TEXT_LEFT,
    TEXT_SOLD_OUT,
    TEXT_TOGETHER,
    TEXT_LADDER,
    TEXT_ALL_RULES,
    TEXT_POINTS,
    TEXT_LEVEL,
    TEXT_WAIT,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a};

const msg::HappyBuyData* saleNow()
{
    auto activity = app.activityModel->getActivityDataByType(activity_type::AC_HAPPYBUY);
    int64_t now = vz::Clock::get().serverTime();
    bool isOpen = activity && activity->gb_date().start_time() <= now && now < activity->gb_date().end_time_show();
    return isOpen ? &activity->gb_date() : nullptr;
}

}

/// Chooses how many to buy. It doesn't send the request itself.
class HappyBuyDetailDialog : public QuantityDialog
{
public:
    struct Options
    {
        Item::Data goods;
        Price cost;
        int64_t maxNum = 999;
        std::function<void(int64_t quantity)> okFun;
    };
    explicit HappyBuyDetailDialog(Options options)
        : QuantityDialog(options.goods, {options.cost}, std::max<int64_t>(1, maxQuantityOf(options)),
                         {WORD_BUY, WORD_OK, WORD_BUY_QUANTITY, WORD_COST}),
          canBuy_(maxQuantityOf(options)), buy_(std::move(options.okFun))
    {}

private:
    static int64_t maxQuantityOf(const Options& options)
    {
        auto owned = static_cast<double>(app.role().getItemNum(options.cost.entry));
        return std::max<int64_t>(0, std::min(options.maxNum, static_cast<int64_t>(owned / options.cost.num)));
    }
    bool isTooDear() const
    {
        auto& price = prices_.front();
        return costOf(price, quantity()) > static_cast<double>(app.role().getItemNum(price.entry));
    }
    std::pair<int64_t, int64_t> shownCounts() const override { return {quantity(), canBuy_}; }
    void changed() override { amounts.front()->setColor(isTooDear() ? style::NOT_ENOUGH : style::COST); }
    void onOk() override
    {
        if (isTooDear())
            return toast(text(WORD_NOT_ENOUGH, {displayInfo(prices_.front().entry).name}));
        if (canBuy_ && buy_)
            buy_(quantity());
    }

    int64_t canBuy_; // if the player can't pay for any, the dialog still shows one, and its price
    std::function<void(int64_t)> buy_;
};

/// The guild's group sale, open at certain times. It opens above the present screen, once at most.
class HappyBuyPanel : public vz::Node
{
public:
    HappyBuyPanel() : Node(vz::Stage::get().size) { anchor = {0, 0}; }
    void build() override;

    static void enter();
    void open(vz::Node& on) { on.add({.z = 1000}, std::static_pointer_cast<HappyBuyPanel>(shared_from_this())); }
    void setClosedCall(std::function<void()> call) { closed_ = std::move(call); }

private:
    static constexpr float STALL = 1280;
    float stretchFactor() const;
    float stretchedX(float x) const;
    void showStall();
    void showTimeLeft();
    void close();
    void showFooter();
    void show(const HappyBuy& sale);
    void showGoods(const HappyBuy::Goods& goods, size_t place, bool isHighlighted);
    static void showPriceTag(Node& face, const HappyBuy::Goods& goods, bool isHighlighted);
    void choose(const HappyBuy::Goods& goods);
    void onBought(const Prizes& prizes);
    static void showRanking();

    static vz::Ref<HappyBuyPanel> open_;

    std::function<void()> closed_;
    vz::Node *scene_ = nullptr, *goods_ = nullptr;
    vz::Label *guildPoints_ = nullptr, *myPoints_ = nullptr;
    ScoreBarNode* boxes_ = nullptr;
};
vz::Ref<HappyBuyPanel> HappyBuyPanel::open_;

static const Door door{FUNCTION_GUILD_HAPPYBUY, &HappyBuyPanel::enter};

void HappyBuyPanel::enter()
{
    if (!app.role().isInGuild()) {
        toast(TEXT_NO_GUILD);
        return app.scene->pushView(NO_GUILD_VIEW);
    }
    if (!saleNow())
        return toast(TEXT_NOT_NOW);
    auto screen = app.scene->getView(app.scene->getTopViewName());
    if (open_ || !screen)
        return;
    auto panel = vz::make<HappyBuyPanel>();
    panel->open(*screen);
    open_ = panel;
}

/// On wide screens the stall is stretched, and what stands at it moves apart accordingly.
float HappyBuyPanel::stretchFactor() const
{
    return std::max(1.f, size.w / STALL);
}
float HappyBuyPanel::stretchedX(float x) const
{
    return scene_->size.w / 2 + (x - scene_->size.w / 2) * stretchFactor();
}

void HappyBuyPanel::build()
{
    auto mask = add<MaskLayer>({.anchor = {0, 0}}, vz::Color(0x0c0a28));
    mask->onClick = [](vz::Vec2) {}; // takes the taps, but doesn't close the panel
    scene_ = addDesignNode(*this);
    scene_->z = 1;
    showStall();
    goods_ = scene_->add<Node>({.anchor = {0, 0}, .z = 1}, scene_->size);
    showTimeLeft();
    auto header = attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_SALE),
                                                                    .resType = {ITEM_DIAMOND_ENTRY},
                                                                    .backCall = [this] { close(); },
                                                                    .hideBg = true}));
    header->z = 3;
    header->showEnterAction();
    showFooter();
    closeWhenGoingHome(*this);
    listen(app.events, GUILD_HAPPY_BUY_QUERY_RES, &HappyBuyPanel::show);
    listen(app.events, GUILD_HAPPY_BUY_BUY_RES, &HappyBuyPanel::onBought);
    listen(app.sockets->events, EVENT_DATA, [this](const Reply& reply) {
        if (dynamic_cast<const msg::MyselfZeroNotify*>(&reply.body))
            close(); // another day
        else if (dynamic_cast<const msg::LoginRes*>(&reply.body))
            app.GuildModel->guildHappyBuyQueryReq(); // after a reconnection: something may have been bought
    });
    app.GuildModel->guildHappyBuyQueryReq();
}

/// The stall with its keeper. On high screens the whole scene moves up, so that the stall reaches the upper edge.
void HappyBuyPanel::showStall()
{
    constexpr int64_t KEEPER = 8071;
    auto stall = scene_->add<vz::Sprite>({.at = scene_->center(), .z = -1}, "ui/bg_happybuy");
    stall->size = {STALL * stretchFactor(), 720};
    float top = stall->position.y + stall->size.h / 2;
    float topAboveAnchor = (top - scene_->anchor.y * scene_->size.h) * scene_->scale.y; // on the screen
    scene_->position.y = std::max(scene_->position.y, size.h - topAboveAnchor);
    scene_->add<Role>({.at = {stretchedX(176), 120}}, KEEPER, 2);
    speech(*scene_, {.at = {stretchedX(196), 502}, .z = 2}, text(TEXT_TOGETHER));
}

void HappyBuyPanel::showTimeLeft()
{
    auto time = scene_->add<vz::NinePatch>({.at = {480, 616}}, "ui/name", Size{300, 36});
    if (auto sale = saleNow())
        countDown(*kit::label(*time, {.at = time->center()}, "", style::LABEL.sized(18)), sale->end_time_show(),
                  text(TEXT_TIME_LEFT), [this] { close(); });
}

void HappyBuyPanel::close()
{
    auto closed = std::exchange(closed_, {});
    remove();
    if (closed)
        closed();
}

// --- the lower edge

void HappyBuyPanel::showFooter()
{
    auto bar = add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2}, "ui/bottom", Size{size.w, 84});
    auto footer = addDesignNodeAtBottom(*bar);
    footer->add<vz::Sprite>({.at = {43, 42}}, "ui/func_groupbuy")->size = {62, 62};
    auto number = [footer](float x, int64_t caption) {
        kit::label(*footer, {.at = {x, 56}, .anchor = {0, .5f}}, text(caption), style::LABEL.sized(17).colored(PALE));
        return kit::label(*footer, {.at = {x, 26}, .anchor = {0, .5f}}, "", style::LABEL.sized(26).colored(GOLD));
    };
    guildPoints_ = number(82, TEXT_GUILD_POINTS);
    boxes_ = footer->add<ScoreBarNode>({.at = {200, 10}, .anchor = {0, 0}}, 540.f);
    myPoints_ = number(800, TEXT_MY_POINTS);
    footerButton(*footer, 960, "ui/func_rank", TEXT_LADDER, [] { showRanking(); });
    footerButton(*footer, 1060, "ui/func_rules", WORD_RULES,
                 [] { vz::make<RulePanel>(text(WORD_RULES), text(TEXT_ALL_RULES))->open(); });
}

void HappyBuyPanel::showRanking()
{
    using Row = RankingModel::Row;
    constexpr auto LEVEL = &Row::level, POINTS = &Row::arg1;
    RankingModel::Tab ranking{
        .rank_type = RANKING_GUILD,
        .fun_id = FUNCTION_GUILD_HAPPYBUY,
        .name = TEXT_LADDER,
        // The fields of a place, and of the player's own, as the server lists them.
        .columns = RankingModel::withPlayerColumns({LEVEL, POINTS}),
        .ownColumns = {&Row::rank, LEVEL, POINTS},
        .title = {WORD_RANK, WORD_PLAYER, TEXT_LEVEL, TEXT_POINTS},
        .values = {LEVEL, POINTS}, // below the last two titles
        .request = RankingModel::rankingRequest<msg::GuildHappyBuyLadderReq, msg::GuildHappyBuyLadderRes>()};
    vz::make<rankings::RankingDialog>(rankings::RankingDialog::Options{.tabs = {ranking}})->open();
}

// --- the goods

void HappyBuyPanel::show(const HappyBuy& sale)
{
    guildPoints_->setText(vz::formatThousands(sale.guild_point));
    myPoints_->setText(vz::formatThousands(sale.my_point));
    constexpr const char* NO_WORDS = "";
    boxes_->show(sale.guild_point, prizeBoxesOf("HAPPYBUY_BOXES"), sale.award, NO_WORDS);
    goods_->removeChildren();
    auto isLeft = [](const HappyBuy::Goods& goods) { return goods.buy_times < goods.goods.buy_limit_times(); };
    auto firstLeft = std::ranges::find_if(sale.itemInfo, isLeft);
    for (size_t i = 0; i < sale.itemInfo.size(); i++) {
        bool isHighlighted = firstLeft == sale.itemInfo.begin() + static_cast<ptrdiff_t>(i);
        showGoods(sale.itemInfo[i], i, isHighlighted);
    }
}

void HappyBuyPanel::showGoods(const HappyBuy::Goods& goods, size_t place, bool isHighlighted)
{
    constexpr size_t IN_ROW = 5;
    constexpr Size CELL{150, 172};
    constexpr float MIDDLE = CELL.w / 2;
    bool isSoldOut = goods.goods.buy_limit_times() <= goods.buy_times;
    Vec2 base{stretchedX(440 + 154 * static_cast<float>(place % IN_ROW)), place < IN_ROW ? 310.f : 88.f};
    auto button =
        goods_->add<vz::Button>({.at = base + Vec2{0, CELL.h / 2}}, vz::Button::Options{.picture = "", .size = CELL});
    button->onClick = [this, goods] { choose(goods); };
    auto& face = *button->face();
    if (isHighlighted)
        face.add<vz::Sprite>({.at = {MIDDLE, 92}}, "ui/glow_soft_gold")->size = {176, 176};
    auto prize = parsePrize(goods.goods.get_item());
    auto item = face.add({.at = {MIDDLE, 92}}, itemOf(prize, 96));
    item->touchable = false;
    item->gray = isSoldOut;
    auto info = displayInfo(prize);
    kit::label(face, {.at = {MIDDLE, 154}, .z = 1}, info.name,
               style::LABEL.sized(17).colored(isSoldOut ? PALE : style::quality(static_cast<int>(info.quality))))
        ->shrinkTo(148, 11);
    showPriceTag(face, goods, isHighlighted);
}

void HappyBuyPanel::showPriceTag(Node& face, const HappyBuy::Goods& goods, bool isHighlighted)
{
    const float middle = face.size.w / 2;
    int64_t left = goods.goods.buy_limit_times() - goods.buy_times;
    if (left <= 0) {
        face.add<vz::Sprite>({.at = {middle, 22}, .z = 1}, "ui/happybuy_tag_done");
        kit::label(face, {.at = {middle + 6, 22}, .z = 2}, text(TEXT_SOLD_OUT),
                   style::PAPER.sized(19).colored(vz::Color(0x5f6a80)));
        return;
    }
    face.add<vz::Sprite>({.at = {middle, 22}, .z = 1}, isHighlighted ? "ui/happybuy_tag_on" : "ui/happybuy_tag_off");
    kit::tag(face, {.at = {34, 130}, .z = 2}, text(TEXT_LEFT, {left}), "blue");
    auto cost = parsePrize(goods.goods.cost_item());
    kit::price(face, {.at = {middle + 6, 22}, .z = 2}, displayInfo(cost).picture, vz::formatThousands(cost.amount()),
               style::PAPER.sized(21));
}

void HappyBuyPanel::choose(const HappyBuy::Goods& goods)
{
    int64_t left = goods.goods.buy_limit_times() - goods.buy_times;
    if (left <= 0)
        return toast(TEXT_WAIT);
    auto prize = parsePrize(goods.goods.get_item()), cost = parsePrize(goods.goods.cost_item());
    vz::make<HappyBuyDetailDialog>(
        HappyBuyDetailDialog::Options{
            .goods = {prize.refer(), prize.amount(), prize.category()},
            .cost = {cost.refer(), static_cast<double>(cost.amount())},
            .maxNum = left,
            .okFun = [id = goods.goods.id()](int64_t quantity) { app.GuildModel->guildHappyBuyBuyReq(id, quantity); }})
        ->open();
}

void HappyBuyPanel::onBought(const Prizes& prizes)
{
    constexpr Vec2 BASKET{43, 42};
    for (auto& prize : prizes) {
        auto item = scene_->add({.at = {600, 330}, .z = 9}, itemOf(prize, 96));
        item->touchable = false;
        item->run(
            seq(vz::spawn(vz::curveTo({560, 560}, {120, 480}, BASKET, .6f), vz::scaleTo(.3f, .6f)), vz::removeSelf()));
    }
    showGained(prizes);
    app.GuildModel->guildHappyBuyQueryReq();
}

}
