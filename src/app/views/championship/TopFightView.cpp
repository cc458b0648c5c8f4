/*
 * Runs the main screen of the championship and turns the model's events into updates of its
 * labels, buttons and windows. `build` first lays out everything with placeholders, then
 * subscribes to the model; `onFocus` requests the data, and the reply reaches `refreshUI`, which
 * fills the placeholders in. Between replies a timer adds coins locally each second, and another
 * watches for the moment when fights open or close. The model is shared through `app`, so it can
 * outlive this screen while a fight runs. Prize claims go out through the model, and their replies
 * rebuild the bubble above the footer.
 */
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/championship.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/rules/profile.h"
#include "app/views/championship/TopFightAwardView.h"
#include "app/views/championship/TopFightMatchingView.h"
#include "app/views/championship/TopFightReportView.h"
#include "app/views/championship/TopFightSjReview.h"
#include "app/views/championship/openTopFightRanks.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BuyTimesDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/smallFooterButton.h"
#include "table/contests.pb.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Json.h"
#include "vz/Random.h"
#include "vz/Text.h"

namespace championship {

using vz::Size;
using vz::Vec2;

namespace {

// Entries without a number continue from the one above, so TEXT_NOT_YET is 48914 and TEXT_MORE
// 48920. An entry inserted in between would shift the text ids of those after it.
enum Text : int64_t {
    TEXT_LINE = 14010,
    TEXT_REACHED = 48051,
    TEXT_REACHED_END,
    TEXT_DATE = 48100,
    TEXT_WAITING = 48443,
    TEXT_COLLECT = 48492,
    TEXT_TITLE = 48909,
    TEXT_SEASON = 48913,
    TEXT_NOT_YET,
    TEXT_AN_HOUR,
    TEXT_START,
    TEXT_CLOSED,
    TEXT_NO_FIGHTS,
    TEXT_FIGHTS,
    TEXT_MORE,
    TEXT_ALL_RULES = 990700,
    TEXT_NO_SEASON = 500000570,
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a}, GREEN{0x8be07a};
constexpr float SLIDE = .2f, FOOTER = 78, COLUMN = 73;
constexpr Size WINDOW{300, 452};
constexpr double ENOUGH = 5; // coins worth collecting

int64_t now()
{
    return static_cast<int64_t>(vz::Clock::get().serverTime());
}

}

/// The championship's screen: the player's score level, the coins that it yields, and the button for the next fight.
class TopFightView : public BaseView
{
public:
    void build() override;
    void onFocus() override;

private:
    void showGround();
    void showFigure();
    void showStanding();
    void showHeader();
    void showCoins();
    void showFooter();
    void showFights();
    void showLinks();
    void slideIn();
    void slideOut();
    void leave();

    float percentToNextLevel() const;
    void refreshUI();
    void refreshStanding();
    void refreshFightTime();
    void openWaitingWindows();
    void refreshNextLevel();
    void refreshFights();
    void refreshAmount();
    void refreshBubble();
    void showHint(int64_t missing, int64_t item);
    void showPrize(int64_t times, int64_t item);
    void celebrateNewLevel();

    bool checkOpened() const;
    void openLevels() const;
    void start();
    void buyFights();
    void growCoins();

    // Shares ownership with `app.topFightModel`. The callbacks below can therefore still use it
    // after `leave` has cleared the pointer in `app`.
    std::shared_ptr<TopFightModel> model_;
    Node *ground_ = nullptr, *left_ = nullptr, *footer_ = nullptr, *next_ = nullptr;
    PublicPanel* header_ = nullptr;
    Role* figure_ = nullptr;
    vz::Sprite *ring_ = nullptr, *icon_ = nullptr;
    vz::Label *season_ = nullptr, *power_ = nullptr, *level_ = nullptr, *score_ = nullptr, *yield_ = nullptr,
              *amount_ = nullptr, *fights_ = nullptr;
    vz::ProgressBar* bar_ = nullptr;
    vz::Button *collect_ = nullptr, *start_ = nullptr, *prizes_ = nullptr;
    Node* dot_ = nullptr;
    // These double as guards: a set `matching_` or `purchase_` stops a second window from opening,
    // and a set `bubble_` tells `refreshBubble` that the next prize has been found.
    vz::Ref<vz::Node> bubble_, purchase_, matching_;
    // Runs only while fights are open; `refreshFightTime` stops and restarts it.
    vz::Timer coinTimer_;
    bool isFightTime_ = false; // as shown
    // Index into the figure's list of animations. It is advanced before use, so the first one
    // played is number 1, and number 0 follows only after a full round.
    size_t action_ = 0;
};

static const vz::RegisterScreen<TopFightView> registration{TOP_FIGHT_VIEW};
static const Door door{FUNCTION_TOP_FIGHT, TOP_FIGHT_VIEW};

// The order matters: the figure is placed on the ground at the ring's position, and `slideIn`
// moves the header, footer and left panel, which must exist by then.
void TopFightView::build()
{
    if (!app.topFightModel) // after a fight it is still there, with the result
        app.topFightModel = std::make_shared<TopFightModel>();
    model_ = app.topFightModel;
    showGround();
    showFigure();
    showStanding();
    showFooter();
    showHeader();
    auto& events = model_->events;
    // The events after this one refresh only the part that they concern; this one refreshes the
    // whole screen.
    listen(events, TopFightModel::VIEW_DATA, &TopFightView::refreshUI);
    listen(events, TopFightModel::FIGHTS_BOUGHT, &TopFightView::refreshFights);
    listen(events, TopFightModel::PRIZES_LOADED, &TopFightView::refreshBubble);
    listen(events, TopFightModel::RANK_PRIZE_CLAIMED, &TopFightView::refreshBubble);
    listen(events, TopFightModel::FIGHT_PRIZE_CLAIMED, [this](const Prizes& prizes) {
        RewardsPanel::show(prizes);
        refreshBubble();
    });
    listen(events, TopFightModel::COINS_COLLECTED, [this](const Prizes& coins) {
        RewardsPanel::show(coins);
        refreshAmount();
    });
    // `refreshUI` stores the new state in `isFightTime_`, so each change causes one refresh and
    // not one per second.
    every(1, [this] { // the season's fights may begin or end while the screen is open
        if (model_->isOpened() && model_->canFight() != isFightTime_)
            refreshUI();
    });
    slideIn();
}

// Requests the data anew whenever the screen gets the focus, so that fights, score and coins are
// brought up to date after another view has covered it.
void TopFightView::onFocus()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::COMBAT_TOURNAMENT);
    model_->rqstView();
}

// --- the mountain

void TopFightView::showGround()
{
    constexpr Size PICTURE{1280, 720};
    constexpr float TERRACE = 160; // the height in the picture at which the figure stands
    // On wide screens the picture grows around that point, so that the bar never hides the figure.
    ground_ = add<Node>({.at = {size.w / 2, 120}, .anchor = {.5f, TERRACE / PICTURE.h}, .z = -2}, PICTURE);
    // A screen 1600 wide gives 1600 / 1280 = 1.25. Up to 1280 the factor stays 1, and the
    // picture's sides are cut off rather than shrunk.
    float wider = std::max(1.f, size.w / PICTURE.w);
    ground_->scale = {wider, wider};
    ground_->add<vz::Sprite>({.at = ground_->center()}, "ui/bg_topfight");
    // The two clouds mirror each other: the left one drifts 50 to the right and back, the right
    // one 50 to the left and back, so both move towards the middle first.
    for (float x : {60.f, 1220.f}) {
        auto cloud = ground_->add<vz::Sprite>({.at = {x, 70}, .z = 2}, "ui/topfight_cloud");
        float way = x < PICTURE.w / 2 ? 50 : -50;
        cloud->scale.x = x < PICTURE.w / 2 ? 1 : -1;
        cloud->run(vz::forever(
            vz::seq(vz::moveBy({way, 0}, 9, vz::Ease::SineInOut), vz::moveBy({-way, 0}, 9, vz::Ease::SineInOut))));
    }
    ring_ = ground_->add<vz::Sprite>({.at = {640, TERRACE}, .z = 1}, "ui/fx_ring_magic_gold");
    ring_->size = {380, 142};
    ring_->run(vz::forever(vz::seq(vz::fadeTo(.55f, 1.6f, vz::Ease::SineInOut), vz::fadeTo(1, 1.6f))));
}

/// Lets the player's figure play its animations one after the other.
void TopFightView::showFigure()
{
    static constexpr const char* ACTIONS[] = {"style",  "attack", "skill0", "skill1",
                                              "skill2", "skill3", "skill4", "attack1"};
    // 0 means that the player has chosen no model; the avatar's default model is used then.
    int64_t chosen = app.role().getPlayerModel();
    auto model = app.configUtils->getHeroModelInfo(chosen ? chosen : defaultModelOf(app.role().getAvatar()));
    // Without a model or its hero there is no figure: `figure_` stays null, and the timer below,
    // which uses it unchecked, is never started.
    if (!model)
        return toast(std::to_string(chosen) + text(WORD_NO_MODEL));
    auto hero = app.configUtils->getHeroInfoByEntry(model->hero_entry());
    if (!hero)
        return toast(std::to_string(model->hero_entry()) + text(WORD_NO_HERO));
    // Dividing by the ground's scale cancels it for the figure. At a ground scale of 1.25 the
    // figure gets 1.76, and 1.76 * 1.25 is 2.2 again, so it has the same size on every screen.
    figure_ = ground_->add<Role>({.at = ring_->position, .anchor = {.5f, 0}, .z = 1}, hero->image_id(),
                                 2.2f / ground_->scale.x);
    // Every four seconds the next animation plays once, and its end callback returns the figure to
    // "idle". The remainder wraps the index from the last entry to the first.
    every(4, [this] {
        action_ = (action_ + 1) % std::size(ACTIONS);
        figure_->playAction(ACTIONS[action_], vz::ONCE, [this] { figure_->playAction("idle"); });
    });
}

// --- the player's level

void TopFightView::showStanding()
{
    float middle = WINDOW.w / 2;
    left_ = add<Node>({.at = {8, 104}, .anchor = {0, 0}, .z = 2}, WINDOW);
    kit::panel(*left_, {.at = left_->center()}, WINDOW);
    // The button has no picture of its own, only a size to tap on; the level's icon lies on its
    // face and is exchanged by `refreshStanding`.
    auto emblem = left_->add<vz::Button>({.at = {middle, 362}}, vz::Button::Options{.picture = "", .size = {170, 140}});
    icon_ = emblem->face()->add<vz::Sprite>({.at = emblem->center()}, "image/topFight/icon/1.png");
    icon_->size = {140, 140};
    emblem->onClick = [this] { openLevels(); };
    level_ = kit::label(*left_, {.at = {middle, 284}}, "", style::TITLE.sized(30).colored(GOLD));
    left_->add<vz::Sprite>({.at = {middle - 42, 251}}, "ui/res_honour")->size = {38, 38};
    constexpr const char* UNTIL_LOADED = "1000+"; // the server's reply brings the player's score
    score_ = kit::label(*left_, {.at = {middle - 18, 251}, .anchor = {0, .5f}}, UNTIL_LOADED, style::LABEL.sized(24));
    bar_ = kit::bar(*left_, {.at = {middle, 222}}, kit::Bar::Experience, {220, 20});
    showCoins();
}

// Needs `left_`, on which the field and the button are placed. The button starts disabled and
// waits for `refreshAmount` to find enough coins.
void TopFightView::showCoins()
{
    float middle = WINDOW.w / 2;
    auto field = kit::field(*left_, {.at = {middle, 146}}, {248, 108});
    // Adds one line with words on the left, a coin, and a number that ends at the right edge, so
    // that longer numbers grow to the left. The number's label is returned for later updates.
    auto line = [field](float y, int64_t words, const std::string& value, vz::TextStyle style, float icon) {
        kit::label(*field, {.at = {14, y}, .anchor = {0, .5f}}, text(words), style::LABEL.sized(18).colored(PALE));
        auto number = kit::label(*field, {.at = {236, y}, .anchor = {1, .5f}}, value, style);
        field->add<vz::Sprite>({.at = {132, y}}, "ui/res_star_coin")->size = {icon, icon};
        return number;
    };
    constexpr const char* UNTIL_LOADED = "1000"; // the server's reply brings the true amounts
    yield_ = line(80, TEXT_AN_HOUR, UNTIL_LOADED, style::LABEL.sized(18), 28);
    amount_ = line(32, TEXT_WAITING, UNTIL_LOADED, style::LABEL.sized(23).colored(GOLD), 34);
    collect_ = kit::button(
        *left_, {.at = {middle, 50}}, text(TEXT_COLLECT), kit::ButtonKind::Blue,
        [this] {
            // Only the request is sent here. The rewards panel opens when COINS_COLLECTED arrives,
            // and the button stays disabled until a later `refreshAmount` counts at least ENOUGH
            // coins.
            model_->getDBReward(); // the coins
            collect_->setEnabled(false);
        },
        192);
    collect_->setEnabled(false);
}

/// Opens the stair of all score levels. A tap beside it closes it.
void TopFightView::openLevels() const
{
    if (checkOpened())
        app.scene->pushView(TOP_FIGHT_LEVEL_VIEW, /*ignoreMaskClick=*/false);
}

/// Updates the next score level, on the right.
void TopFightView::refreshNextLevel()
{
    // The button is rebuilt on each refresh, since the player may have moved to another level.
    // When there is no next level, the old button is gone and none replaces it.
    if (next_)
        next_->remove();
    next_ = nullptr;
    auto level = model_->getLevelVo(model_->getNextLevel());
    if (!level)
        return;
    auto button =
        add<vz::Button>({.at = {size.w - 72, 450}, .z = 1}, vz::Button::Options{.picture = "", .size = {136, 160}});
    button->onClick = [this] { openLevels(); };
    next_ = button;
    button->face()->add<vz::Sprite>({.at = {68, 102}}, model_->getLevelIcon(level->entry()))->size = {104, 104};
    auto plate = button->face()->add<vz::NinePatch>({.at = {68, 26}}, "ui/name", Size{136, 52});
    kit::label(*plate, {.at = {68, 37}}, model_->getLevelName(level->entry()), style::TITLE.sized(20));
    kit::label(*plate, {.at = {68, 15}}, fmt::format("{}+", level->score()), style::LABEL.sized(18).colored(GOLD));
}

void TopFightView::showHeader()
{
    header_ = attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(TEXT_TITLE), .backCall = [this] { leave(); }, .hideBg = true}));
    // Runs before the back action, so the panels start to slide out while the screen still exists.
    header_->backPreCall = [this] {
        slideOut();
        return true; // nothing prevents the player from leaving
    };
    constexpr float TITLE = 262, POWER = 292; // widths of the title and of the number beside it
    // Keeps the season's plate between the title and the power. At a width of 1280 it is 500 wide
    // and centred at 640. At 1000 only 446 remain, and both limits of the clamp meet at 485, which
    // moves it left of the centre.
    float width = std::min(500.f, size.w - TITLE - POWER);
    float middle = std::clamp(size.w / 2, TITLE + width / 2, size.w - POWER - width / 2);
    auto plate = kit::row(*header_, {.at = {middle, 30}}, {width, 44}, kit::Row::Blue);
    season_ = kit::label(*plate, {.at = plate->center()}, text(TEXT_NO_SEASON), style::LABEL.sized(20));
    kit::label(*header_, {.at = {size.w - 280, 30}, .anchor = {0, .5f}}, text(WORD_STRENGTH),
               style::LABEL.sized(18).colored(PALE));
    power_ = kit::label(*header_, {.at = {size.w - 238, 30}, .anchor = {0, .5f}},
                        std::to_string(app.role().getTotalAbility()), style::LABEL.sized(23).colored(GOLD));
    rulesButton(*header_, {.at = {size.w - 101, 31}}, WORD_REGULATIONS,
                text(TEXT_ALL_RULES, {FIGHTS_A_DAY, WON, LOST}));
}

// --- the lower edge

void TopFightView::showFooter()
{
    footer_ =
        add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2}, "ui/bottom", Size{size.w, FOOTER});
    showFights();
    showLinks();
}

void TopFightView::showFights()
{
    kit::label(*footer_, {.at = {20, 34}, .anchor = {0, .5f}}, text(TEXT_FIGHTS), style::LABEL.sized(20).colored(PALE));
    fights_ = kit::label(*footer_, {.at = {112, 34}, .anchor = {0, .5f}}, "1/3", style::LABEL.sized(26).colored(GREEN));
    kit::plus(*footer_, {.at = {189, 34}}, 42, [this] { buyFights(); });
    // WAYS is 6 * 73 + 8 = 446, the room for six link buttons. On a screen 1280 wide the start
    // button is centred at 640; at 1000 it moves to 430, so that its right edge ends at 554, just
    // where that room begins. Another link needs a larger factor here.
    constexpr float START = 248, WAYS = 6 * COLUMN + 8; // width of the buttons on its right
    start_ = kit::button(
        *footer_, {.at = {std::min(size.w / 2, size.w - WAYS - START / 2), 58}}, text(TEXT_START),
        kit::ButtonKind::Yellow, [this] { start(); }, START);
    // Stays disabled until `refreshUI` has the player's data. From then on it is only greyed, so
    // that a tap still reaches `start`, which tells why no fight is possible.
    start_->setEnabled(false);
}

/// The small buttons on the right. Some of them need the championship to have begun.
void TopFightView::showLinks()
{
    // Wraps a click so that the check runs at the time of the tap, not when the button is made.
    // The championship may begin while the screen is open.
    auto whenReady = [this](auto open) {
        return [this, open] {
            if (checkOpened())
                open();
        };
    };
    // The buttons are placed from right to left in the order of the calls, each COLUMN further
    // left. The fourth, for prizes, lands at size.w - 40 - 3 * 73 = size.w - 259, the same x that
    // `showPrize` uses for its bubble. Reordering the calls would part the two.
    float x = size.w - 40;
    auto add = [&](const char* picture, int64_t words, std::function<void()> click) {
        return smallFooterButton(*footer_, std::exchange(x, x - COLUMN), picture, text(words), std::move(click));
    };
    add("ui/func_replay", WORD_REPORTS, whenReady([this] { vz::make<TopFightReportView>(model_)->open(this); }));
    add("ui/func_rank", WORD_LEADERBOARD, whenReady([this] { openTopFightRanks(*this); }));
    add("ui/func_lineup", TEXT_LINE, [] { app.scene->pushView(LINE_VIEW, {.lineType = LINEUP_TYPE_TOPFIGHT}); });
    prizes_ = add("ui/func_gift", WORD_PRIZES, whenReady([this] { vz::make<TopFightAwardView>(model_)->open(this); }));
    add("ui/func_shop", WORD_STORES, [] { app.scene->pushView(STORE_VIEW, STORE_TOPFIGHT_ENTRY); });
    add("ui/func_hero", WORD_HEROES, [] { app.scene->pushView(NEW_HERO_LIST_VIEW); });
    dot_ = kit::dot(*prizes_->face());
    // Hidden until `refreshBubble` knows whether there is anything to claim.
    dot_->visible = false;
}

void TopFightView::slideIn()
{
    constexpr float LATER = .2f;
    // Shifts the panel back by `way` and then moves it forward by the same amount, so it ends
    // where it was laid out. The left panel starts at x = 8 - 320 = -312 and returns to 8.
    auto slide = [](Node& panel, Vec2 way, std::function<void()> done) {
        panel.position = panel.position - way;
        panel.run(vz::seq(vz::wait(LATER), vz::moveBy(way, SLIDE, vz::Ease::SineOut), vz::call(std::move(done))));
    };
    header_->showEnterAction();
    slide(*footer_, {0, 150}, [] {});
    // The new level is celebrated only after the panel has arrived, .2 s of waiting and .2 s of
    // sliding later, so that the rewards don't cover the entrance.
    slide(*left_, {WINDOW.w + 20, 0}, [this] { celebrateNewLevel(); });
}

/// The panels leave together with the header, which then calls `leave`.
void TopFightView::slideOut()
{
    // The distances are those of `slideIn`, reversed; they take each panel fully past the edge of
    // the screen.
    left_->run(vz::moveBy({-WINDOW.w - 20, 0}, SLIDE));
    footer_->run(vz::moveBy({0, -150}, SLIDE));
}

/// Leaves by the back button. The model goes, too: it only has to outlive the screen during a fight.
void TopFightView::leave()
{
    // Clearing the pointer makes the next `build` create a new model instead of showing this
    // visit's data. `model_` still holds the old one for as long as the view exists.
    pop();
    app.topFightModel = nullptr;
}

// --- replies

/// Returns false while the championship hasn't begun, and tells the player so.
bool TopFightView::checkOpened() const
{
    // Used as a guard in front of actions, hence the toast: callers just return on false and
    // needn't explain anything themselves.
    if (!model_->isOpened())
        toast(TEXT_NOT_YET);
    return model_->isOpened();
}

/// 100 on the highest level.
float TopFightView::percentToNextLevel() const
{
    // Measures from the current level's score, not from 0. With levels at 1000 and 1200 points and
    // a player at 1050, 50 of 200 points are gained, which gives 25.
    auto level = model_->getLevelVo(), next = model_->getLevelVo(model_->getNextLevel());
    if (!level || !next)
        return 100;
    int64_t needed = next->score() - level->score(), gained = model_->myPlayer().score() - level->score();
    return 100 * static_cast<float>(gained) / static_cast<float>(needed);
}

/// Shows everything that the server has told, and opens the windows that have waited for it.
void TopFightView::refreshUI()
{
    // Runs on each reply with the view data and whenever fights open or close, so each step must
    // bear repetition. The windows come last, above a screen that already shows the new values.
    refreshStanding();
    refreshAmount();
    start_->setEnabled(true);
    refreshFights();
    refreshFightTime();
    openWaitingWindows();
}

void TopFightView::refreshStanding()
{
    auto& player = model_->myPlayer();
    auto season = model_->season();
    auto day = [](int64_t time) { return vz::dateText(text(TEXT_DATE), vz::localDate(time)); };
    // `season.to` is the first moment after the season, so a second is taken off to name its last
    // day. If it were midnight at the start of the 8th, the 7th would be shown.
    season_->setText(
        vz::format(text(TEXT_SEASON), std::to_string(model_->seasonRound()), day(season.from), day(season.to - 1)));
    power_->setText(std::to_string(player.ability()));
    power_->shrinkTo(112, 14); // up to the button
    icon_->show(model_->getLevelIcon());
    // Set again after the change of picture, so that the icon keeps its size whatever the new
    // picture measures.
    icon_->size = {140, 140};
    level_->setText(model_->getLevelName());
    score_->setText(std::to_string(player.score()));
    // Without a level the label keeps its previous text.
    if (auto level = model_->getLevelVo())
        yield_->setText(fmt::format("{}/h", level->amount()));
    bar_->setPercent(percentToNextLevel());
    refreshNextLevel();
}

/// Shows whether the season's fights are open. Only then the score level yields coins.
void TopFightView::refreshFightTime()
{
    // Remembers the state that the timer in `build` compares with, and shows the ring under the
    // figure only while fights are open.
    ring_->visible = isFightTime_ = model_->canFight();
    // The old timer must stop first. This method runs again with every refresh, and a timer left
    // running would go on adding coins after the fights have closed.
    coinTimer_.stop();
    if (isFightTime_)
        coinTimer_ = every(1, [this] { growCoins(); });
}

void TopFightView::openWaitingWindows()
{
    // Both windows may be due at once; the reports then open after the review.
    if (auto review = model_->takeReview()) // of the last season, once
        vz::make<TopFightSjReview>(model_, *review)->open(this);
    if (model_->takeHasWatched()) // the player comes back from a recorded fight
        vz::make<TopFightReportView>(model_)->open(this);
}

void TopFightView::refreshFights()
{
    auto& player = model_->myPlayer();
    fights_->setText(fmt::format("{}/{}", player.rest_fight_times(), player.max_fight_times()));
    fights_->setColor(player.rest_fight_times() > 0 ? GREEN : style::NOT_ENOUGH_DARK);
    // Grey means that a tap brings only an explanation: no fights are left, or the season's fights
    // are closed.
    start_->gray = player.rest_fight_times() <= 0 || !model_->canFight();
}

void TopFightView::refreshAmount()
{
    // The cast drops the fraction, while the comparison below uses the exact amount: 4.9 coins are
    // shown as 4 and don't enable the button, 5.0 do. Nothing here disables it again; the click on
    // it does.
    amount_->setText(vz::formatThousands(static_cast<int64_t>(model_->amount())));
    if (model_->amount() >= ENOUGH)
        collect_->setEnabled(true);
}

/// Adds what the score level yields in a second.
void TopFightView::growCoins()
{
    // The count goes on in the model between replies, so the label can rise each second without a
    // request.
    model_->accumulateCoins();
    refreshAmount();
}

/// Says that the player has reached this score level, whose name is large and green.
static std::string reachedText(const std::string& level)
{
    // Builds one piece of rich text. The three pieces are joined in order: words, the level's
    // name, words.
    auto run = [](const std::string& words, const char* color, int size) {
        return vz::Json{
            {"Type", "TEXT"},  {"Color", color}, {"Text", words}, {"FontSize", size}, {"OutlineColor", "#2a1330"},
            {"OutlineSize", 2}};
    };
    return vz::Json::array({run(text(TEXT_REACHED), "#fff6dc", 20), run(level, "#8be07a", 26),
                            run(text(TEXT_REACHED_END), "#fff6dc", 20)})
        .dump();
}

/// Shows the prize of the score level that the last fight has brought, if it has brought a new one.
void TopFightView::celebrateNewLevel()
{
    int64_t level = model_->takeNewLevel(); // 0 without a new one; no prize belongs to 0
    // Each pair holds a score level and the id of its drop, which is resolved to the items shown.
    for (auto& pair : app.configUtils->getVariable("CHAMPIONSHIP_GRADE_REWARD").pairs()) {
        auto rewarded = static_cast<int64_t>(pair[0]), drop = static_cast<int64_t>(pair[1]);
        if (rewarded == level)
            RewardsPanel::show(app.role().getItemsByDropId(drop))->setDesMsg(reachedText(model_->getLevelName(level)));
    }
}

// --- the bubble with the next prize

/// Whether this place in a ranking has a prize that the player hasn't claimed yet. `rank` is 0 for players without one.
static bool canClaimRankPrize(int64_t rank, const char* setting, bool isClaimed)
{
    // The order of the conditions keeps players without a place, or with a claimed prize, from a
    // needless search in the setting. A result of 0 from the search means that the place has no
    // prize.
    return rank && !isClaimed && dropOfRank(app.configUtils->getVariable(setting).pairs(), rank);
}

/// The bubble shows the next prize for a number of fights. The dot tells of any prize that can be claimed.
void TopFightView::refreshBubble()
{
    auto& prizes = model_->prizes();
    // A prize for a place lights the dot but gets no bubble; those prizes are claimed in the prize
    // window.
    bool canClaim = canClaimRankPrize(prizes.local_rank(), LOCAL_PRIZES, prizes.local_reward_stat()) ||
                    canClaimRankPrize(prizes.group_rank(), GROUP_PRIZES, prizes.group_reward_stat());
    // Empties the reference before the old bubble is removed, so that the loop below starts with
    // none and can tell when it has added one.
    if (auto last = std::exchange(bubble_, {}))
        last->remove();
    // Pairs hold a number of fights and an item. With steps at 3, 6 and 10, seven fights done and
    // the first prize claimed, 3 is skipped, 6 becomes the bubble and lights the dot, and 10
    // changes nothing. With two fights done, the bubble would be a hint that 3 - 2 = 1 fight is
    // missing. The loop doesn't stop at the bubble, because a later step may still light the dot.
    // The setting's order decides which prize counts as next.
    for (auto& pair : app.configUtils->getVariable("TOP_FIGHT_BUBBLE_AWARD").pairs()) {
        auto times = static_cast<int64_t>(pair[0]), item = static_cast<int64_t>(pair[1]);
        bool isReached = prizes.fight_times() >= times, isClaimed = model_->getTimesStatusByIndex(times);
        if (isClaimed)
            continue;
        canClaim |= isReached;
        if (!bubble_)
            isReached ? showPrize(times, item) : showHint(times - prizes.fight_times(), item);
    }
    dot_->visible = canClaim;
}

// The card for a prize not yet reached: it tells how many fights are missing and can't be claimed.
// It pulses slowly, while a prize that is ready bobs up and down.
void TopFightView::showHint(int64_t missing, int64_t item)
{
    constexpr Size CARD{228, 92};
    auto info = displayInfo(item);
    auto hint = add<Node>({.at = {size.w - 254, 154}, .anchor = {.5f, .5f}, .z = 3}, CARD);
    bubble_ = hint;
    kit::card(*hint, {.at = hint->center()}, CARD);
    hint->add<Item>({.at = {46, 46}, .anchor = {.5f, .5f}}, Item::Data{item}, 68.f);
    kit::label(*hint, {.at = {90, 62}, .anchor = {0, .5f}},
               fmt::format("{} {} {}", text(TEXT_MORE), missing, text(WORD_TIMES)),
               style::PAPER.sized(20).colored(vz::Color(0xb52a3a)));
    // Shrinks long item names to 126, so that from x = 90 they end at 216, inside the card's 228.
    kit::label(*hint, {.at = {90, 32}, .anchor = {0, .5f}}, text(WORD_GAINED) + info.name, style::PAPER.sized(20))
        ->shrinkTo(126, 12);
    hint->run(vz::forever(vz::seq(vz::scaleTo(1.05f, 1), vz::scaleTo(1, 1))));
}

void TopFightView::showPrize(int64_t times, int64_t item)
{
    constexpr float SIDE = 84;
    auto prize = add<Node>({.at = {size.w - 259, 158}, .anchor = {.5f, .5f}, .z = 3}, Size{SIDE, SIDE});
    // Must be set here, as in `showHint`: `refreshBubble` relies on it to add no second bubble and
    // to remove this one later.
    bubble_ = prize;
    kit::glow(*prize, prize->size);
    auto icon = prize->add<Item>({.at = prize->center(), .anchor = {.5f, .5f}}, Item::Data{item}, SIDE);
    // The number of fights identifies the prize in the request. The bubble stays until
    // FIGHT_PRIZE_CLAIMED makes `refreshBubble` replace it.
    icon->onClick = [this, times](Item&) { model_->getActivityReward(times); };
    kit::dot(*prize);
    kit::label(*prize, {.at = {SIDE / 2, -12}, .z = 2}, text(WORD_PRIZES), style::LABEL);
    prize->run(
        vz::forever(vz::seq(vz::moveBy({0, 8}, .5f, vz::Ease::SineOut), vz::moveBy({0, -8}, .5f, vz::Ease::SineIn))));
}

// --- fights

void TopFightView::start()
{
    // The checks go from the general to the particular, so the player is told the first reason
    // that applies. They are repeated here because a greyed button still takes taps.
    if (!checkOpened())
        return;
    if (model_->myPlayer().rest_fight_times() <= 0)
        return toast(TEXT_NO_FIGHTS);
    if (!model_->canFight())
        return toast(TEXT_CLOSED);
    // A second tap must not start another search on top of the running one.
    if (matching_)
        return;
    // The high z puts the search above the panels of this screen, which use 3 at most.
    auto matching = add<TopFightMatchingView>({.anchor = {0, 0}, .z = 200}, model_);
    matching_ = matching;
    int64_t strangers = vz::Random::get().between(5, 15); // are shown before the opponent
    matching->beginMatch(strangers);
}

void TopFightView::buyFights()
{
    if (!checkOpened() || purchase_)
        return;
    // Fights can be bought before the season's first one. After its last they would expire unused, at midnight.
    bool isSeasonOver = model_->season().fightsTo() < now();
    if (isSeasonOver)
        return toast(TEXT_CLOSED);
    // The dialog gets functions instead of numbers, so it can read the count of bought fights from
    // the model again after a purchase. The reply to it arrives as FIGHTS_BOUGHT and updates the
    // footer.
    auto dialog =
        vz::make<BuyTimesDialog>(BuyTimesDialog::Options{.what = CHAMPIONSHIP_FIGHTS,
                                                         .bought = [this] { return model_->myPlayer().buy_cnt(); },
                                                         .buy = [this](int64_t times) { model_->toBuyTimes(times); }});
    purchase_ = dialog.get();
    dialog->open(this);
}

}
