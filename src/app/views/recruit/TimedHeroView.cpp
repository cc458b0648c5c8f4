#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/home.h"
#include "app/manager/gained.h"
#include "app/manager/screens/recruit.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/scripted.h"
#include "app/models/home/Door.h"
#include "app/models/recruit/TimedDrawModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/protocol.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/Marquee.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/ScoreBarNode.h"
#include "app/views/common/purchases.h"
#include "app/views/recruit/CrystalPanel.h"
#include "app/views/recruit/DrawView.h"
#include "app/views/recruit/addDrawButton.h"
#include "table/functions.pb.h"
#include "table/heroes.pb.h"
#include "vz/Clock.h"
#include "vz/GridView.h"
#include "vz/TabGroup.h"
#include "vz/bits.h"
#include <span>

namespace recruit {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_RULES = 1576,
    TEXT_WHO = 48871,
    TEXT_FOUND,
    TEXT_LADDER = 990062,
    TEXT_RANKS,
    TEXT_LUCKIEST = 990400,
    TEXT_AFTER,
    TEXT_PRAISE,
    TEXT_PRAISES,
    TEXT_SERVERS = 990407,
    TEXT_NO_CRYSTAL = 500000256,
    TEXT_NO_PRIZE = 500000850,
};

enum Tab { RECORDS, RANKING, RANK_PRIZES, LUCKIEST };
constexpr int ALL_TABS[] = {RECORDS, RANKING, RANK_PRIZES, LUCKIEST};
constexpr int SHARED_TABS[] = {RANKING, RANK_PRIZES}; // servers that take part together only share the ranking

/// The differences between the three kinds.
struct Kind
{
    int64_t function;
    vz::Screen<> view;
    const char* gate;
    int64_t rules, chances;
    std::span<const int> tabs = ALL_TABS;
};
constexpr Kind HERO{FUNCTION_LIMIT_HERO, TIMED_HERO_VIEW, "ui/timed_gate_hero", 1573, 9504531};
constexpr Kind CRYSTAL{FUNCTION_LIMIT_DRAGON_CRYSTAL, TIMED_DRAGON_CRYSTAL_VIEW, "ui/timed_gate_crystal", 90100502,
                       90100501};
constexpr Kind GOD{FUNCTION_LIMIT_TIME_GOD, LIMITED_TIME_GOD_VIEW, "ui/timed_gate_god", 9560001, 9504532, SHARED_TABS};

constexpr Size PANEL{424, 386}, ROW{376, 72}, LOW_ROW{376, 50};
constexpr float FLOOR = 234; // height of the gate's floor, where the hero stands

}

/// A draw that is open for a few days, with one main prize: a hero, a dragon crystal, or a hero for all servers.
class TimedHeroView : public DrawView
{
public:
    TimedHeroView(const Kind& kind, std::unique_ptr<TimedDrawModel> model) : kind_(kind), model_(std::move(model)) {}
    void build() override;
    void left() override;

protected:
    void showContent(bool isShown) override;

private:
    using Tabs = vz::TabGroup<int>;

    void createGate();
    void createLists();
    void update();
    void updateHeroRole();
    void showFigure(int64_t image);
    void showPicture(const TimedDrawModel::Prize& prize);
    void listenToModel();
    void onDrawn(const GachaShowData& result);
    void onBoxOpened(int box);
    void updateScore();
    void updateButtons();
    void updateTime();
    void showTab(int tab);
    void refill(int tab);
    std::string rules() const;
    vz::Ptr<vz::Node> recordCell(const msg::TimedSummonRecord& record) const;
    vz::Ptr<vz::Node> rankingCell(const msg::TimedHeroLadderRow& row, int64_t rank) const;
    vz::Ptr<vz::Node> luckyCell(const msg::TimedHeroLuckyRow& row, int64_t rank);
    vz::Ptr<vz::Node> tierCell(const TimedDrawModel::Tier& tier) const;
    void draw(bool ten);
    void leave();
    bool isOpen() const;

    const Kind& kind_;
    std::unique_ptr<TimedDrawModel> model_;
    vz::Node* content_ = nullptr;
    PublicPanel* header_ = nullptr;
    vz::Node* hero_ = nullptr;
    vz::Node* buttons_ = nullptr;
    vz::Label* time_ = nullptr;
    ScoreBarNode* score_ = nullptr;
    Tabs* tabs_ = nullptr;
    vz::Node* list_ = nullptr;
    bool hasLeft_ = false;
};

/// A class for each kind, since screens are registered by class.
class TimedHero : public TimedHeroView
{
public:
    TimedHero() : TimedHeroView(HERO, std::make_unique<TimedHeroModel>(TimedHeroModel::HERO)) {}
};
class TimedDragonCrystal : public TimedHeroView
{
public:
    TimedDragonCrystal() : TimedHeroView(CRYSTAL, std::make_unique<TimedHeroModel>(TimedHeroModel::CRYSTAL)) {}
};
class LimitedTimeGod : public TimedHeroView
{
public:
    LimitedTimeGod() : TimedHeroView(GOD, std::make_unique<LimitedTimeGodModel>()) {}
};
static const vz::RegisterScreen<TimedHero> heroRegistration{TIMED_HERO_VIEW};
static const vz::RegisterScreen<TimedDragonCrystal> crystalRegistration{TIMED_DRAGON_CRYSTAL_VIEW};
static const vz::RegisterScreen<LimitedTimeGod> godRegistration{LIMITED_TIME_GOD_VIEW};
static const Door hero{FUNCTION_LIMIT_HERO, TIMED_HERO_VIEW};
static const Door crystal{FUNCTION_LIMIT_DRAGON_CRYSTAL, TIMED_DRAGON_CRYSTAL_VIEW};
static const Door god{FUNCTION_LIMIT_TIME_GOD, LIMITED_TIME_GOD_VIEW};

void TimedHeroView::build()
{
    DrawView::build();
    showBg("ui/bg_timed");
    content_ = add<Node>({.anchor = {0, 0}}, size);
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = functionName(kind_.function), .resType = {ITEM_DIAMOND_ENTRY}, .backCall = [this] { leave(); }}));
    header_->showEnterAction();
    createGate();
    buttons_ = content_->add<Node>({.at = {0, -18}, .anchor = {0, 0}, .z = 2}, size); // keeps clear of the boxes
    createLists();
    // The rules are put together when they are opened, since they contain values from the server.
    rulesButton(*content_, {.at = {41, 42}, .z = 3}, TEXT_RULES, "")->onClick = [this] {
        vz::make<RulePanel>(text(TEXT_RULES), rules())->open();
    };

    listenToModel();
    every(1, [this] { updateTime(); });
    // While this screen is open, the server also tells what other players draw.
    app.roleModel->registerSocketNotify(proto::MSG_TIMED_COMMON);
    model_->requestMainData();
}

void TimedHeroView::createGate()
{
    // The time stands at the left of the gate. Where there is little room for it, it is smaller; where that isn't
    // enough, the gate also moves aside.
    bool isNarrow = size.w < 1100, isNarrowest = size.w < 1000;
    float middle = size.w / 2 - (isNarrowest ? 230.f : 240.f);
    time_ = kit::label(*content_, {.at = {28, size.h - 88}, .anchor = {0, .5f}, .z = 2}, "",
                       style::LABEL.sized(isNarrow ? 16.f : 19.f));
    content_->add<vz::Sprite>({.at = {middle, FLOOR - 51}, .anchor = {.5f, 0}, .scale = .84f}, kind_.gate);
    hero_ = content_->add<Node>({.at = {middle, FLOOR}, .z = 1}, Size{0, 0});
    // Announcements mustn't cover the hero.
    content_->add<NoMarqueeArea>({.at = {middle, FLOOR}, .anchor = {.5f, 0}}, Size{280, 330});
    float besideLists = size.w - PANEL.w - 36;
    float bar = std::min(520.f, besideLists - 36);
    score_ = content_->add<ScoreBarNode>({.at = {middle - bar / 2 - 2, 116}, .anchor = {0, 0}, .z = 2}, bar);
    score_->onClaim = [this](int box) { model_->requestGetScoreBox(box); };
    score_->onPreview = [this](int box) {
        vz::make<BoxRewardsDialog>(text(WORD_BOX_PRIZES), model_->boxes()[static_cast<size_t>(box - 1)])->open();
    };
}

void TimedHeroView::createLists()
{
    auto panel = kit::panel(*content_, {.at = {size.w - 20, 128}, .anchor = {1, 0}}, PANEL);
    list_ = panel->add<Node>({.at = {24, 24}, .anchor = {0, 0}}, Size{ROW.w, PANEL.h - 48});
    tabs_ = content_->add<Tabs>(
        {.at = {size.w - PANEL.w - 8, 128 + PANEL.h - 8}}, Tabs::Options{.gap = 2}, [](int tab, int) {
            constexpr int64_t TITLES[] = {WORD_DRAW_RECORDS, TEXT_LADDER, TEXT_RANKS, TEXT_LUCKIEST};
            return kit::topTab(text(TITLES[tab]), 102);
        });
    tabs_->onLook = kit::styleTab;
    tabs_->onChange = [this](int tab) {
        if (tab == LUCKIEST)
            model_->requestLuckyLadder();
        showTab(tab);
    };
}

void TimedHeroView::listenToModel()
{
    listen(model_->events, TimedDrawModel::MAIN_DATA, &TimedHeroView::update);
    listen(model_->events, TimedDrawModel::RECORDS, [this] { refill(RECORDS); });
    listen(model_->events, TimedDrawModel::PLACES, [this] { refill(RANKING); });
    listen(model_->events, TimedDrawModel::LUCKIEST, [this] { refill(LUCKIEST); });
    listen(model_->events, TimedDrawModel::PRAISED, [this] {
        showGained(app.roleModel->getItemsByDropId(setting("ACTIVITY_TIMED_HERO_PRAISE")));
        refill(LUCKIEST);
    });
    listen(model_->events, TimedDrawModel::GACHA, &TimedHeroView::onDrawn);
    listen(model_->events, TimedDrawModel::BOX, &TimedHeroView::onBoxOpened);
}

void TimedHeroView::onDrawn(const GachaShowData& result)
{
    updateScore();
    updateButtons();
    reveal(result, [this, ten = result.gachaTenFlag] {
        // Only after ten draws for the timed hero can the player turn off the cards of heroes that he knows.
        bool canHideKnownCards = ten && kind_.function == FUNCTION_LIMIT_HERO;
        return RepeatDraw{.item = ITEM_DIAMOND_ENTRY,
                          .cost = ten ? model_->getTenCost() : model_->getOneCost(),
                          .draw = [this, ten] { draw(ten); },
                          .hideKnownCardsKey = canHideKnownCards ? "_timed_hero_cards_" : ""};
    });
}

/// The player has claimed a box for points: shows its prizes. `box` counts from 1.
void TimedHeroView::onBoxOpened(int box)
{
    if (box <= std::ssize(model_->boxes())) // since the tap, the server may have sent another list of boxes
        RewardsPanel::show(model_->boxes()[static_cast<size_t>(box - 1)]);
    updateScore();
}

void TimedHeroView::left()
{
    app.roleModel->unRegisterSocketNotify(proto::MSG_TIMED_COMMON);
    DrawView::left();
}

void TimedHeroView::showContent(bool isShown)
{
    content_->visible = header_->visible = isShown;
}

void TimedHeroView::update()
{
    updateHeroRole();
    updateScore();
    updateButtons();
    updateTime();
    if (!tabs_->count())
        tabs_->fill({kind_.tabs.begin(), kind_.tabs.end()});
    else
        showTab(tabs_->value());
}

// --- main prize

/// A tap on the figure lets the hero show off.
void TimedHeroView::showFigure(int64_t image)
{
    auto role = hero_->add<Role>({}, image, 1.75f);
    role->onClick = [role] { role->playAction("style", vz::ONCE, [role] { role->playAction("idle"); }); };
}

/// The picture of a prize that isn't a hero; it floats up and down. A tap on a dragon crystal shows its effects.
void TimedHeroView::showPicture(const TimedDrawModel::Prize& prize)
{
    auto picture = hero_->add<vz::Button>(
        {.at = {0, 140}},
        vz::Button::Options{.picture = displayInfo(prize.entry, prize.category).picture, .size = {210, 210}});
    if (prize.category == TYPE_DRAGON_CRYSTAL)
        picture->onClick = [this, entry = prize.entry] { vz::make<CrystalPanel>(entry)->open(this); };
    picture->run(vz::forever(
        seq(vz::moveBy({0, 12}, 1.2f, vz::Ease::SineInOut), vz::moveBy({0, -12}, 1.2f, vz::Ease::SineInOut))));
}

/// Shows the main prize in its gate, with its name, and a button to try a hero in a fight.
void TimedHeroView::updateHeroRole()
{
    auto& prize = model_->prize();
    bool isOfCrystals = kind_.function == FUNCTION_LIMIT_DRAGON_CRYSTAL;
    // The server could name any kind of prize.
    bool isOfThisKind = !isOfCrystals || prize.category == TYPE_DRAGON_CRYSTAL;
    if (prize.entry <= 0 || !isOfThisKind)
        return toast(isOfCrystals ? TEXT_NO_CRYSTAL : TEXT_NO_PRIZE);
    hero_->removeChildren();
    auto info = displayInfo(prize.entry, prize.category);
    auto row = prize.category == TYPE_HERO ? app.configUtils->getHeroInfoByEntry(prize.entry) : nullptr;
    if (row)
        showFigure(row->image_id());
    else
        showPicture(prize);
    auto plate = hero_->add<vz::NinePatch>({.at = {0, -26}, .z = 2}, "ui/ribbon_toast", Size{380, 44});
    kit::label(*plate, {.at = {prize.trialStage ? 150.f : 190.f, 22}}, info.name,
               style::LABEL.sized(23).colored(style::quality(static_cast<int>(info.quality))));
    if (prize.trialStage)
        kit::button(
            *hero_, {.at = {88, -26}, .z = 2}, text(WORD_TRY_OUT), kit::ButtonKind::Small,
            [this] { openTryOut(model_->prize().trialStage, kind_.view); }, 110);
}

// --- points and draws

void TimedHeroView::updateScore()
{
    constexpr int FINEST = 5; // number of the last picture of a box; all later boxes have it
    std::vector<ScoreBarNode::Box> boxes;
    for (size_t i = 0; i < model_->boxes().size(); i++) {
        int box = static_cast<int>(i) + 1;
        boxes.push_back({.points = model_->boxPoints()[i],
                         .isClaimed = vz::hasBit(model_->stats().box_stats(), box),
                         .picture = std::min(FINEST, box)});
    }
    score_->show(model_->stats().points(), boxes, text(WORD_POINTS_OF, {model_->stats().points()}));
}

bool TimedHeroView::isOpen() const
{
    int64_t now = vz::Clock::get().serverTime();
    return model_->startTime() <= now && now <= model_->endTime();
}

void TimedHeroView::updateButtons()
{
    buttons_->removeChildren();
    if (!isOpen())
        return;
    for (bool ten : {false, true})
        addDrawButton(*buttons_, {.title = text(ten ? WORD_DRAW_TEN : WORD_DRAW_ONE),
                                  .isTen = ten,
                                  .isFree = !ten && model_->isFree(),
                                  .item = ITEM_DIAMOND_ENTRY,
                                  .amount = ten ? model_->getTenCost() : model_->getOneCost(),
                                  .draw = [this, ten] { draw(ten); }});
}

void TimedHeroView::draw(bool ten)
{
    bool isFree = !ten && model_->isFree();
    if (isFree || diamondEnoughJudge(ten ? model_->getTenCost() : model_->getOneCost()))
        model_->requestGacha(ten);
}

/// Shows the time that is left for draws. When several servers share the event, the ranking can be read for longer.
/// Then the screen closes, unless another one lies above it.
void TimedHeroView::updateTime()
{
    if (!model_->hasMainData())
        return;
    int64_t now = vz::Clock::get().serverTime();
    auto left = app.timeUtils.getTimeStr4_2_diff(model_->endTime() - now); // such as "3天 04:05:06"
    time_->setText(isOpen() ? text(WORD_TIME_LEFT) + left : text(WORD_EVENT_CLOSED));
    if (!isOpen() && !buttons_->children().empty())
        updateButtons(); // removes them
    if (now > model_->shownUntil() && app.scene->getTopView() == this)
        leave();
}

void TimedHeroView::leave()
{
    if (hasLeft_) // the screen is already sliding out
        return;
    hasLeft_ = true;
    app.events.dispatch(LIMITED_TIMED_GOD_BACK_CALL_EVENT); // the home screen updates its buttons
    pop();
}

// --- records and ranking

/// New data for a tab only matter while it is open.
void TimedHeroView::refill(int tab)
{
    if (tabs_->count() && tabs_->value() == tab)
        showTab(tab);
}

/// The rules, the chances, and the names of the servers that take part together, if the event has several.
std::string TimedHeroView::rules() const
{
    auto words = text(kind_.rules, {model_->vip()}) + "\n\n" + text(kind_.chances);
    if (!model_->servers().empty())
        words += "\n\n" + text(TEXT_SERVERS);
    for (auto& server : model_->servers())
        words += "\n" + server;
    return words;
}

void TimedHeroView::showTab(int tab)
{
    list_->removeChildren();
    // Shows a cell for each record, or says that there is none yet.
    auto show = [this](auto& records, auto cellOf, float height) {
        using Record = std::decay_t<decltype(*records.begin())>;
        auto list = list_->add<vz::GridView<Record>>(
            {.anchor = {0, 0}}, vz::GridOptions{.view = list_->size, .cell = {ROW.w, height}, .gap = {0, 4}}, cellOf);
        list->fill(records);
        if (records.empty())
            kit::label(*list_, {.at = list_->center()}, text(WORD_NOBODY_YET),
                       style::LABEL.sized(19).colored(style::CREAM));
    };
    if (tab == RECORDS)
        show(
            model_->records(), [this](const msg::TimedSummonRecord& record, int) { return recordCell(record); }, ROW.h);
    else if (tab == RANKING)
        show(
            model_->ladder(), [this](const msg::TimedHeroLadderRow& row, int i) { return rankingCell(row, i + 1); },
            LOW_ROW.h);
    else if (tab == LUCKIEST)
        show(
            model_->luckiest(), [this](const msg::TimedHeroLuckyRow& row, int i) { return luckyCell(row, i + 1); },
            LOW_ROW.h);
    else
        show(
            model_->getRankingInfos(), [this](const TimedDrawModel::Tier& tier, int) { return tierCell(tier); },
            ROW.h + 8);
}

vz::Ptr<vz::Node> TimedHeroView::recordCell(const msg::TimedSummonRecord& record) const
{
    auto cell = vz::make<Node>(ROW);
    kit::row(*cell, {.at = cell->center()}, ROW);
    msg::ClientPrizeEntry found;
    found.set_category(record.entry_category());
    found.set_refer(record.entry());
    found.set_amount(record.number());
    cell->add({.at = {42, ROW.h / 2}, .anchor = {.5f, .5f}}, itemOf(found, 58));
    kit::label(*cell, {.at = {84, 49}, .anchor = {0, .5f}}, text(TEXT_WHO) + record.nick_name(), style::PAPER.sized(20))
        ->shrinkTo(ROW.w - 100, 12);
    kit::label(*cell, {.at = {84, 23}, .anchor = {0, .5f}},
               fmt::format("{}{} ×{}", text(TEXT_FOUND), displayInfo(found).name, record.number()),
               style::PAPER.sized(18).colored(style::COST))
        ->shrinkTo(ROW.w - 100, 11);
    return cell;
}

vz::Ptr<vz::Node> TimedHeroView::rankingCell(const msg::TimedHeroLadderRow& row, int64_t rank) const
{
    auto cell = vz::make<Node>(LOW_ROW);
    bool isMine = row.nickname() == app.roleModel->getNickName();
    kit::row(*cell, {.at = cell->center()}, cell->size, isMine ? kit::Row::Gold : kit::Row::Plain);
    kit::label(*cell, {.at = {36, 25}}, std::to_string(rank), style::PAPER.sized(22).colored(style::COST));
    kit::label(*cell, {.at = {74, 25}, .anchor = {0, .5f}}, row.nickname(), style::PAPER.sized(19))->shrinkTo(204, 12);
    kit::label(*cell, {.at = {ROW.w - 20, 25}, .anchor = {1, .5f}}, std::to_string(row.points()),
               style::PAPER.sized(19));
    return cell;
}

/// A player who drew the hero, and after how many draws. Liking one of them each day brings a prize.
vz::Ptr<vz::Node> TimedHeroView::luckyCell(const msg::TimedHeroLuckyRow& row, int64_t rank)
{
    auto cell = vz::make<Node>(LOW_ROW);
    bool isMine = row.nickname() == app.roleModel->getNickName();
    kit::row(*cell, {.at = cell->center()}, cell->size, isMine ? kit::Row::Gold : kit::Row::Plain);
    kit::label(*cell, {.at = {28, 25}}, std::to_string(rank), style::PAPER.sized(20).colored(style::COST));
    kit::label(*cell, {.at = {54, 25}, .anchor = {0, .5f}}, row.nickname(), style::PAPER.sized(18))->shrinkTo(112, 11);
    kit::label(*cell, {.at = {224, 25}}, text(TEXT_AFTER, {row.draws()}),
               style::PAPER.sized(16).colored(style::INK_LABEL))
        ->shrinkTo(106, 11);
    if (model_->canPraise() && !isMine)
        kit::button(
            *cell, {.at = {ROW.w - 48, 25}, .scale = .8f}, text(TEXT_PRAISE), kit::ButtonKind::Small,
            [this, id = row.id()] { model_->requstLuckyPraise(id); }, 100);
    else
        kit::label(*cell, {.at = {ROW.w - 48, 25}}, text(TEXT_PRAISES, {row.praises()}), style::PAPER.sized(16));
    return cell;
}

vz::Ptr<vz::Node> TimedHeroView::tierCell(const TimedDrawModel::Tier& tier) const
{
    auto cell = vz::make<Node>(Size{ROW.w, ROW.h + 8});
    float middle = cell->size.h / 2;
    kit::row(*cell, {.at = cell->center()}, cell->size);
    kit::label(*cell, {.at = {52, middle + 12}}, tier.title, style::PAPER.sized(23).colored(style::COST));
    kit::label(*cell, {.at = {52, middle - 16}}, text(WORD_POINTS_OF, {tier.score}),
               style::PAPER.sized(15).colored(style::INK_LABEL))
        ->shrinkTo(92, 10);
    float x = 138;
    for (auto& prize : tier.awards) {
        cell->add({.at = {x, middle}, .anchor = {.5f, .5f}}, itemOf(prize, 60));
        x += 68;
    }
    return cell;
}

}
