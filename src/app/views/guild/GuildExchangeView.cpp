#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/guild.h"
#include "app/models/RoleModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/GainResourcePanel.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/heads.h"
#include "app/views/common/listWithPlaceholders.h"
#include "app/views/common/requestNowAndAfterReconnect.h"
#include "app/views/common/stage.h"
#include "app/views/guild/GuildDoor.h"
#include "table/guild.pb.h"
#include "vz/Clock.h"
#include "vz/GridView.h"
#include "vz/ranges.h"
#include "vz/runInstead.h"

namespace guild {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 2457,
    TEXT_GIVEN = 2458,
    TEXT_WAIT = 2459,
    TEXT_ASK = 2460,
    TEXT_RULE = 2461,
    TEXT_GOT = 2462,
    TEXT_EMPTY = 2463,
    TEXT_CHOOSE = 2474,
    TEXT_STILL = 91200201,
    TEXT_GIVE = 91200202,
    TEXT_OWNED = 91200203,
    TEXT_MINE = 91200218,
};

constexpr Size CELL{222, 330};
constexpr float GLOW = 33; // around the player's own card
constexpr float LEFT = 46, WIDTH = 1044;

/// The player's heroes, without those of qualities whose stones can't be asked for.
std::vector<int64_t> heroesToAskFor()
{
    std::vector<int64_t> heroes;
    for (auto hero : app.roleModel->getOrderHeroesData())
        if (app.configUtils->getGuildExchangeConfigByTalent(hero->quality()))
            heroes.push_back(hero->entry());
    return heroes;
}

/// Lets the player choose the hero for whom to ask for soul stones.
class ExchangeSelectDialog : public BaseConfirmDialog
{
public:
    ExchangeSelectDialog() : BaseConfirmDialog({.titleTxt = text(TEXT_CHOOSE), .size = {644, 522}}) {}
    void build() override
    {
        BaseConfirmDialog::build();
        showOkOnly();
        static constexpr Size HEAD{104, 104};
        constexpr float FAINT = .12f; // opacity of the free places
        auto heroes = heroesToAskFor();
        auto grid = listWithPlaceholders<int64_t>(
            *this, {.at = {size.w / 2, size.h / 2 + 24}, .anchor = {.5f, .5f}, .z = 3},
            vz::GridOptions{.view = {550, 300}, .cell = HEAD, .columns = 5, .gap = {6, 6}},
            [this](int64_t hero, int) {
                auto icon = vz::make<HeroIcon>(*app.roleModel->getHeroByHeroEntry(hero), HEAD.w);
                auto tick = icon->add<vz::Sprite>({.at = {HEAD.w - 18, 18}, .z = 9}, "ui/row_check_done");
                tick->size = {42, 42};
                tick->visible = false;
                ticks_[hero] = tick;
                icon->onClick = [this, hero] { choose(hero); };
                return icon;
            },
            FAINT);
        grid->fill(heroes);
        if (!heroes.empty())
            choose(heroes.front());
    }

private:
    void choose(int64_t hero)
    {
        chosen_ = hero;
        for (auto& [entry, tick] : ticks_)
            tick->visible = entry == hero;
    }
    void onOk() override
    {
        if (chosen_)
            app.GuildModel->GuildExchangeActiveReq(chosen_);
    }

    int64_t chosen_ = 0;
    std::map<int64_t, vz::Sprite*> ticks_;
};

/// Members ask each other for soul stones of heroes.
class GuildExchangeView : public BaseView
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

private:
    static constexpr float SECONDS = .3f, BAR = 120;

    vz::Ptr<Node> cellOf(const msg::GuildExchange& exchange);
    static std::vector<msg::GuildExchange> sorted();
    static std::string nameOf(int64_t member);
    void showBoard();
    void showBar();
    void showNewList();
    void showList();
    void queryNewNames();
    void update();
    void showWaitingTime();
    void showReceivedHelp();

    PublicPanel* header_ = nullptr;
    Node *board_ = nullptr, *bar_ = nullptr;
    vz::GridView<msg::GuildExchange>* list_ = nullptr;
    vz::Label *givenStones_ = nullptr, *waits_ = nullptr, *empty_ = nullptr;
    vz::Button* ask_ = nullptr;
    std::vector<int64_t> shown_; // owners of the requests
};

const vz::RegisterScreen<GuildExchangeView> registration{GUILD_EXCHANGE_VIEW};
const GuildDoor door{FUNCTION_GUILD_EXCHANGE, GUILD_EXCHANGE_VIEW};

void GuildExchangeView::build()
{
    showBg("ui/bg_exchange");
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -99}, size, vz::Color(0x141238, 150)); // darkens the background
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}}));
    header_->setBackAction(false); // `onLoseFocus` moves it out together with the rest
    auto content = addDesignNode(*this);
    board_ = content->add<Node>({.anchor = {0, 0}}, content->size);
    bar_ = content->add<Node>({.anchor = {0, 0}}, content->size);
    showBoard();
    showBar();

    listen(app.events, GUILD_EXCHANGE_QUERY_RES, &GuildExchangeView::showNewList);
    listen(app.events, GUILD_EXCHANGE_DATA_NEW, &GuildExchangeView::update);
    listen(app.events, GUILD_EXCHANGE_DATA_NEW, &GuildExchangeView::queryNewNames);
    listen(app.events, GUILD_EXCHANGE_DATA_CHANGE, &GuildExchangeView::update);
    listen(app.events, EXCHANGE_REST_SUPPORT_CHANGE, &GuildExchangeView::update);
    listen(app.events, ITEM_INFO_CHANGED, [this](const ItemChange&) { showList(); }); // the player may have got stones
    listen(app.events, GUILD_EXCHANGE_QUERY_RES, &GuildExchangeView::showReceivedHelp);
    listen(app.events, GUILD_EXCHANGE_ACTIVE_RES, [] { app.GuildModel->GuildExchangeQueryReq(); });
    listen(app.events, QUERY_GUILD_MEMBER_RES, [this](const msg::QueryGuildMemberRes&) { showList(); });
    requestNowAndAfterReconnect(*this, [] {
        app.GuildModel->QueryGuildMemberReq(); // for the members' names
        app.GuildModel->GuildExchangeQueryReq();
    });
}

void GuildExchangeView::showBoard()
{
    kit::panel(*board_, {.at = {568, 330}}, {1090, 440});
    list_ = board_->add<vz::GridView<msg::GuildExchange>>(
        {.at = {LEFT - GLOW, 164 - GLOW}, .anchor = {0, 0}},
        vz::GridOptions{.view = {WIDTH + 2 * GLOW, CELL.h + 2 * GLOW},
                        .cell = CELL,
                        .gap = {12, 0},
                        .margin = {GLOW, GLOW, GLOW, GLOW},
                        .way = vz::ScrollView::Way::Sideways},
        [this](const msg::GuildExchange& exchange, int) { return cellOf(exchange); });
    empty_ = kit::label(*board_, {.at = {568, 330}}, text(TEXT_EMPTY), style::LABEL.sized(24));
    empty_->visible = false; // until the list has loaded
}

void GuildExchangeView::showBar()
{
    kit::field(*bar_, {.at = {568, 54}}, {1090, 76});
    rulesButton(*bar_, {.at = {66, 54}}, WORD_RULES, TEXT_RULE);
    givenStones_ = kit::label(*bar_, {.at = {110, 54}, .anchor = {0, .5f}},
                              text(TEXT_GIVEN, {0, setting("GUILD_EXCHANGE_GIVE_LIMIT")}), style::LABEL.sized(21));
    waits_ = kit::label(*bar_, {.at = {850, 54}, .anchor = {1, .5f}}, "", style::LABEL.sized(20));
    ask_ = kit::button(*bar_, {.at = {972, 54}}, text(TEXT_ASK), kit::ButtonKind::Yellow,
                       [] { vz::make<ExchangeSelectDialog>()->open(); });
}

void GuildExchangeView::onFocus()
{
    header_->showEnterAction();
    board_->position.y = size.h;
    runInstead(*board_, vz::moveTo({0, 0}, SECONDS));
    bar_->position.y = -BAR;
    runInstead(*bar_, vz::moveTo({0, 0}, SECONDS, vz::Ease::SineIn));
}

double GuildExchangeView::onLoseFocus()
{
    header_->onlyRunOutAction();
    runInstead(*board_, vz::moveTo({0, size.h}, SECONDS, vz::Ease::SineIn));
    runInstead(*bar_, vz::moveTo({0, -BAR}, SECONDS, vz::Ease::SineIn));
    return SECONDS;
}

/// Groups of requests, in their order in the list. The last one is for other servers: ours never lets a member get more
/// stones than he has asked for.
enum class Group { Own, PlayerCanHelp, Open, Complete, GotTooMany };
Group groupOf(const msg::GuildExchange& exchange)
{
    if (exchange.id() == app.roleModel->getRoleId())
        return Group::Own;
    if (GuildModel::stonesWanted(exchange) > 0)
        return app.roleModel->getItemNum(exchange.hero_stone()) > 0 ? Group::PlayerCanHelp : Group::Open;
    return exchange.rest_cnt() < 0 ? Group::GotTooMany : Group::Complete;
}

/// All requests by their groups. Only the last group has an order of its own: the newest come first.
std::vector<msg::GuildExchange> GuildExchangeView::sorted()
{
    std::vector<msg::GuildExchange> exchanges;
    for (auto& [owner, exchange] : app.GuildModel->getExchanges())
        exchanges.push_back(exchange);
    std::ranges::stable_sort(exchanges, {}, [](auto& exchange) {
        auto group = groupOf(exchange);
        return std::pair(group, group == Group::GotTooMany ? -exchange.created() : 0);
    });
    return exchanges;
}

std::string GuildExchangeView::nameOf(int64_t member)
{
    auto& members = app.GuildModel->members();
    auto known = std::ranges::find(members, member, &msg::GuildMember::owner);
    return known == members.end() ? "" : known->name();
}

void GuildExchangeView::showNewList()
{
    shown_.clear();
    update();
}

/// Each request keeps its place until the server sends a new list, so that no other one moves under the finger. New
/// ones come behind them.
void GuildExchangeView::showList()
{
    for (auto& exchange : sorted())
        if (!vz::contains(shown_, exchange.id()))
            shown_.push_back(exchange.id());
    std::vector<msg::GuildExchange> exchanges;
    for (int64_t owner : shown_)
        if (auto exchange = app.GuildModel->getExchangeInfoByID(owner))
            exchanges.push_back(*exchange);
    constexpr float GAP = 12;
    float width = (CELL.w + GAP) * static_cast<float>(exchanges.size()) - GAP;
    list_->position.x = LEFT - GLOW + std::max(0.f, WIDTH - width) / 2; // centered when there are few
    list_->refill(exchanges);
    empty_->visible = exchanges.empty();
}

/// Somebody who has joined since the screen opened may ask for stones, too.
void GuildExchangeView::queryNewNames()
{
    auto isUnknown = [](auto& exchange) { return nameOf(exchange.first).empty(); };
    if (std::ranges::any_of(app.GuildModel->getExchanges(), isUnknown))
        app.GuildModel->QueryGuildMemberReq();
}

void GuildExchangeView::update()
{
    showList();
    int64_t limit = setting("GUILD_EXCHANGE_GIVE_LIMIT");
    givenStones_->setText(text(TEXT_GIVEN, {limit - app.GuildModel->getRestSupport(), limit}));
    showWaitingTime();
}

/// After a request the player has to wait before making another one.
void GuildExchangeView::showWaitingTime()
{
    int64_t created = app.GuildModel->getLastCreatedTime();
    int64_t end = created ? created + setting("GUILD_EXCHANGE_CD") : 0;
    ask_->setEnabled(end <= vz::Clock::get().serverTime());
    std::string words = "%{1}" + text(TEXT_WAIT); // `countDown` puts in the time: "01:59:59後可以再請求"
    countDown(*waits_, end, words, [this] { ask_->setEnabled(true); });
}

vz::Ptr<vz::Node> GuildExchangeView::cellOf(const msg::GuildExchange& exchange)
{
    auto cell = vz::make<Node>(CELL);
    bool isMine = exchange.id() == app.roleModel->getRoleId();
    if (isMine)
        cell->add<vz::NinePatch>({.at = cell->center(), .z = -1}, "ui/glow_soft_gold",
                                 Size{CELL.w + 2 * GLOW, CELL.h + 2 * GLOW});
    kit::card(*cell, {.at = cell->center()}, CELL);
    kit::label(*cell, {.at = {CELL.w / 2, CELL.h - 30}}, nameOf(exchange.id()), style::PAPER.sized(20))
        ->shrinkTo(CELL.w - 24);
    kit::label(*cell, {.at = {CELL.w / 2, CELL.h - 58}}, displayInfo(exchange.hero_stone()).name,
               style::PAPER.sized(17).colored(style::COST))
        ->shrinkTo(CELL.w - 24);
    cell->add<Item>({.at = {CELL.w / 2, 202}, .anchor = {.5f, .5f}}, Item::Data{.entry = exchange.hero_stone()}, 100.f);
    kit::label(*cell, {.at = {CELL.w / 2, 132}}, text(TEXT_STILL, {GuildModel::stonesWanted(exchange)}),
               style::PAPER.sized(18));
    int64_t owned = app.roleModel->getItemNum(exchange.hero_stone());
    kit::label(*cell, {.at = {CELL.w / 2, 102}}, text(TEXT_OWNED, {owned}),
               style::PAPER.sized(17).colored(owned ? style::GAIN : style::INK_LABEL));
    if (isMine) {
        kit::tag(*cell, {.at = {CELL.w / 2, 50}}, text(TEXT_MINE), "gold");
        return cell;
    }
    auto give = kit::button(
        *cell, {.at = {CELL.w / 2, 50}}, text(TEXT_GIVE), kit::ButtonKind::SmallYellow,
        [exchange, owned] {
            if (owned > 0)
                app.GuildModel->GuildExchangeGiveReq(exchange.id(), exchange.hero_stone());
            else
                vz::make<GainResourcePanel>(exchange.hero_stone(), 1)->open();
        },
        160);
    give->setEnabled(GuildModel::stonesWanted(exchange) > 0 && app.GuildModel->getRestSupport() > 0);
    give->gray |= owned <= 0; // a tap still shows where to get one
    return cell;
}

/// Shows who gave stones while the player was offline. The server tells of each of them only once.
void GuildExchangeView::showReceivedHelp()
{
    auto [stone, helpers] = app.GuildModel->getOutlineHelp();
    if (!stone || helpers.empty())
        return;
    auto list = vz::make<Node>(Size{320, 90 + 30 * static_cast<float>(helpers.size())});
    list->add<Item>({.at = {160, list->size.h - 40}, .anchor = {.5f, .5f}}, Item::Data{.entry = stone}, 76.f);
    float y = list->size.h - 100;
    for (auto& helper : helpers) {
        kit::label(*list, {.at = {160, y}}, fmt::format("{}（×{}）", helper.name(), helper.cnt()),
                   style::PAPER.sized(19));
        y -= 30;
    }
    vz::make<AlertDialog>(ConfirmDialogData{.titleTxt = text(TEXT_GOT), .alertNode = list})->open();
}

}

}
