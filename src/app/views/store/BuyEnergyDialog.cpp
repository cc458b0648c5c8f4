#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/store/DiamondSwitchModel.h"
#include "app/rules/explore.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/QuantityPicker.h"
#include "app/views/common/Rewards.h"
#include "app/views/common/purchases.h"
#include "message/login.pb.h"
#include "table/items.pb.h"
#include "vz/TabGroup.h"

namespace store {

namespace {

enum Text : int64_t {
    TEXT_BUY_TAB = 4393,
    TEXT_USE_COUNT = 4394,
    TEXT_RESTORES = 4395,
    TEXT_SOLD_OUT = 4396,
    TEXT_BOUGHT_TODAY = 4397,
    TEXT_MORE_VIP = 4398,
    TEXT_BUY_COUNT = 4399,
    TEXT_COSTS = 4400,
    TEXT_SOLD_OUT_FOR_ALL = 91100598,
};

/// The differences between energy, vitality, tickets and steps.
struct Kind
{
    int64_t pellet, resource;
    int titleText, noPelletText, fullText;
    const char* prices;
    int limit = 0;                                        // privilege: how many can be bought in a day
    int64_t (msg::DailyStats::*bought)() const = nullptr; // null for pellets that can't be bought
};
constexpr Kind KINDS[]{
    {.pellet = ITEM_ENERGY_PELLET_ENTRY,
     .resource = ITEM_ENERGY_ENTRY,
     .titleText = 4387,
     .noPelletText = 4389,
     .fullText = 4391,
     .prices = "BUY_ENERGY_COST",
     .limit = VIP_BUY_ENERGY_LIMITED,
     .bought = &msg::DailyStats::buy_energy_times},
    {.pellet = ITEM_VITALITY_PELLET_ENTRY,
     .resource = ITEM_VITALITY_ENTRY,
     .titleText = 4388,
     .noPelletText = 4390,
     .fullText = 4392,
     .prices = "BUY_POWER_COST",
     .limit = VIP_BUY_VITALITY_LIMITED,
     .bought = &msg::DailyStats::buy_power_times},
    {.pellet = ITEM_EXPLORE_FIGHT_PAPER,
     .resource = ITEM_EXPLORE_FIGHT,
     .titleText = 3161,
     .noPelletText = 3160,
     .fullText = 0,
     .prices = "EXPLORE_ATTACK_COIN_COST",
     .limit = EXPLORE_PAPER_VIP_ENTRY,
     .bought = &msg::DailyStats::buy_explore_fight_times},
    {.pellet = ITEM_EXPLORE_ACTION_PAPER,
     .resource = ITEM_EXPLORE_ACTION,
     .titleText = 3168,
     .noPelletText = 3169,
     .fullText = 0,
     .prices = "EXPLORE_SEARCH_COIN_COST"},
};
}

/// Buys pellets or tickets for diamonds, with a daily limit, and uses them.
class BuyEnergyDialog : public BaseConfirmDialog
{
public:
    explicit BuyEnergyDialog(const BuyEnergy& options)
        : BaseConfirmDialog({.titleTxt = text(kindOf(options).titleText),
                             .closeHandle = [call = options.closeHandle](Answer) { call ? call() : void(); }}),
          kind_(kindOf(options)), start_(options.index)
    {}
    void build() override;

private:
    enum Tab { USE = 1, BUY = 2 };
    static int placeOf(Tab tab) { return tab - 1; }

    static const Kind& kindOf(const BuyEnergy& options) { return KINDS[options.eType - 1]; }
    int64_t owned() const { return app.role().getItemNum(kind_.pellet); }
    int64_t bought() const { return kind_.bought ? std::invoke(kind_.bought, app.role().getDailyStats()) : 0; }
    int64_t limit() const { return app.role().getVipTimes(kind_.limit); }
    int64_t restores(int64_t pellets) const;
    int64_t cost(int64_t pellets) const;

    void showTabs();
    void updateUseTab();
    void show(int tab);
    void showSoldOut();
    void showCount(int64_t most);
    vz::Place inLine(float x, float below) const;
    void showPellet();
    void addCountLine(int64_t most);
    void addValueLine();
    void updateTotals();
    void onButton();
    void buy();
    void use();

    static constexpr float LEFT = 146; // where the lines beside the pellet's icon begin
    static constexpr vz::TextStyle SMALL = style::PAPER.sized(19).colored(style::INK_LABEL);

    const Kind& kind_;
    int start_;
    DiamondSwitchModel model_;
    int tab_ = 0;
    int64_t sent_ = 0; // pellets in the request that is under way
    vz::TabGroup<int>* tabs_ = nullptr;
    vz::Sprite* dot_ = nullptr; // there are pellets to use
    vz::Node* content_ = nullptr;
    vz::Button* action_ = nullptr;
    QuantityPicker* picker_ = nullptr;
    vz::Label* count_ = nullptr;
    vz::Label* most_ = nullptr;
    vz::Label* value_ = nullptr;
};

static const vz::RegisterScreen<BuyEnergyDialog> registration{BUY_ENERGY_DIALOG};

/// How much energy, vitality or the like that many pellets restore. The item's first argument is the amount for one.
int64_t BuyEnergyDialog::restores(int64_t pellets) const
{
    auto row = app.configUtils->getItemInfoByEntry(kind_.pellet);
    return row && row->arg_size() ? row->arg(0) * pellets : 0;
}

int64_t BuyEnergyDialog::cost(int64_t pellets) const
{
    return priceOfMore(app.configUtils->getVariable(kind_.prices).pairs(), bought(), pellets);
}

void BuyEnergyDialog::build()
{
    BaseConfirmDialog::build();
    removeAllBtn();
    auto& parchment = *infoWarpBg;
    content_ = parchment.add<vz::Node>({}, parchment.size);
    action_ = add<vz::Button>({.at = {size.w / 2, 50}}, vz::Button::Options{.picture = "ui/btn_yellow",
                                                                            .size = {196, 68},
                                                                            .title = text(WORD_CONFIRM),
                                                                            .style = style::YELLOW_BUTTON,
                                                                            .sound = UI_EFFECT_MUSIC::ENERGY});
    action_->onClick = [this] { onButton(); };
    showTabs();

    auto gained = [this] { Rewards::addData({{.entry = kind_.pellet, .amount = sent_}}); };
    listen(app.events, BUY_ENERGY_RES, gained);
    listen(app.events, BUY_POWER_RES, gained); // vitality, or tickets for explorations
    listen(app.events, USE_RES, [this] {
        Rewards::addData({{.entry = kind_.resource, .amount = restores(sent_)}});
        close();
    });
    listen(app.events, DAILY_STATS_CHANGED, [this] {
        if (tab_ == BUY)
            show(BUY);
    });
    listen(app.events, ITEM_INFO_CHANGED, &BuyEnergyDialog::updateUseTab);
}

void BuyEnergyDialog::showTabs()
{
    tabs_ = add<vz::TabGroup<int>>(
        {.at = {-92, 238}, .z = -3}, vz::TabGroup<int>::Options{.column = true, .gap = 6}, [](int tab, int) {
            return vz::make<vz::Button>(vz::Button::Options{.picture = "ui/tab_side_off",
                                                            .size = {116, 60},
                                                            .title = text(tab == USE ? WORD_USE : TEXT_BUY_TAB),
                                                            .style = style::TAB_OFF,
                                                            .sound = UI_EFFECT_MUSIC::UI_TAB_A});
        });
    tabs_->onLook = [](vz::Button& tab, bool chosen) {
        tab.setPicture(chosen ? "ui/tab_side_on" : "ui/tab_side_off");
        tab.label()->setStyle(chosen ? style::TAB_ON : style::TAB_OFF);
    };
    tabs_->beforeChange = [this](int tab) {
        bool isOpen = tab == BUY || owned() > 0;
        if (!isOpen)
            toast(kind_.noPelletText);
        return isOpen;
    };
    tabs_->onChange = [this](int tab) { show(tab); };
    bool startsWithUse = owned() > 0 && start_ != BUY;
    tabs_->fill({USE, BUY}, placeOf(startsWithUse ? USE : BUY));
    dot_ = kit::dot(*tabs_->tab(placeOf(USE)));
    dot_->position.x = 14; // the frame covers the other corner
    updateUseTab();
}

void BuyEnergyDialog::updateUseTab()
{
    tabs_->tab(placeOf(USE))->gray = owned() == 0;
    dot_->visible = owned() > 0 && tab_ == BUY;
}

/// Shows how many pellets to use or to buy; or, if the day's limit is reached, that none can be bought.
void BuyEnergyDialog::show(int tab)
{
    tab_ = tab;
    if (dot_) // not while the tabs are being made
        updateUseTab();
    picker_ = nullptr;
    content_->removeChildren();
    action_->visible = true;
    action_->setTitle(text(tab == USE ? WORD_USE : WORD_CONFIRM));
    if (tab == USE)
        return showCount(owned());
    float top = content_->size.h;
    kit::label(*content_, {.at = {content_->size.w - 22, top - 24}, .anchor = {1, .5f}},
               text(TEXT_BOUGHT_TODAY, {bought(), limit()}), style::PAPER.colored(style::INK_LABEL));
    if (bought() < limit())
        return showCount(limit() - bought());
    showSoldOut();
}

/// If a higher VIP level allowed more, the button leads to the recharge screen.
void BuyEnergyDialog::showSoldOut()
{
    bool wouldVipHelp = static_cast<double>(limit()) < app.role().getVipMaxTimes(kind_.limit);
    kit::label(*content_, {.at = content_->center()}, text(wouldVipHelp ? TEXT_SOLD_OUT : TEXT_SOLD_OUT_FOR_ALL),
               style::PAPER.sized(22).wrapped(380).aligned(vz::Align::Center));
    action_->setTitle(text(TEXT_MORE_VIP));
    action_->visible = wouldVipHelp;
}

void BuyEnergyDialog::showCount(int64_t most)
{
    showPellet();
    addCountLine(most);
    addValueLine();
    picker_ = content_->add<QuantityPicker>({.at = {content_->size.w / 2, 48}}, most);
    picker_->onChange = [this](int64_t) { updateTotals(); };
    updateTotals();
}

/// A place for text beside the pellet's icon, so far below the upper edge.
vz::Place BuyEnergyDialog::inLine(float x, float below) const
{
    return {.at = {x, content_->size.h - below}, .anchor = {0, .5f}};
}

void BuyEnergyDialog::showPellet()
{
    constexpr float LINE = 60;
    auto info = displayInfo(kind_.pellet);
    content_->add<Item>({.at = {82, content_->size.h - 92}}, Item::Data{kind_.pellet}, 96.f);
    auto name = kit::label(*content_, inLine(LEFT, LINE), info.name,
                           style::PAPER.sized(23).colored(style::qualityInk(static_cast<int>(info.quality))));
    if (tab_ == BUY)
        kit::price(*content_, inLine(LEFT + name->size.w + 14, LINE), displayInfo(kind_.resource).picture,
                   fmt::format("+{}", restores(1)), style::PAPER.sized(20).colored(style::GAIN));
}

/// How many pellets are chosen, and how many can be, such as "3/20".
void BuyEnergyDialog::addCountLine(int64_t most)
{
    constexpr float LINE = 94;
    auto caption =
        kit::label(*content_, inLine(LEFT, LINE), text(tab_ == USE ? TEXT_USE_COUNT : TEXT_BUY_COUNT), SMALL);
    count_ = kit::label(*content_, inLine(LEFT + caption->size.w + 4, LINE), "", SMALL.sized(23).colored(style::GAIN));
    most_ = kit::label(*content_, inLine(LEFT, LINE), fmt::format("/{}", most), SMALL); // updateTotals moves it
}

/// What the chosen pellets restore, or what they cost.
void BuyEnergyDialog::addValueLine()
{
    constexpr float LINE = 128;
    bool isUse = tab_ == USE;
    auto caption = kit::label(*content_, inLine(LEFT, LINE), text(isUse ? TEXT_RESTORES : TEXT_COSTS), SMALL);
    float x = LEFT + caption->size.w + 4;
    int64_t counted = isUse ? kind_.resource : int64_t{ITEM_DIAMOND_ENTRY};
    content_->add<vz::Sprite>(inLine(x, LINE), displayInfo(counted).picture)->size = {34, 34};
    value_ =
        kit::label(*content_, inLine(x + 38, LINE), "", SMALL.sized(23).colored(isUse ? style::GAIN : style::COST));
}

void BuyEnergyDialog::updateTotals()
{
    int64_t quantity = picker_->quantity();
    count_->setText(std::to_string(quantity));
    most_->position.x = count_->position.x + count_->size.w + 2; // right behind the count
    value_->setText(std::to_string(tab_ == USE ? restores(quantity) : cost(quantity)));
    action_->about = value_->text(); // the price rises with each purchase
}

void BuyEnergyDialog::onButton()
{
    if (tab_ == USE)
        return use();
    if (picker_)
        return buy();
    gotoRecharge(RECHARGE_PRODUCTS); // sold out for today; players with a higher VIP level may buy more
    close();
}

void BuyEnergyDialog::buy()
{
    int64_t quantity = picker_->quantity();
    if (!diamondEnoughJudge(cost(quantity)))
        return close();
    sent_ = quantity;
    model_.buyPellets(kind_.pellet, quantity);
}

void BuyEnergyDialog::use()
{
    if (owned() == 0)
        return toast(kind_.noPelletText);
    auto resource = app.configUtils->getItemInfoByEntry(kind_.resource);
    int64_t quantity = picker_->quantity(), most = resource ? resource->stackable() : 0;
    if (most > 0 && app.role().getItemNum(kind_.resource) + restores(quantity) > most)
        return toast(vz::format(text(kind_.fullText), most));
    sent_ = quantity;
    model_.usePellets(kind_.pellet, quantity);
}

}
