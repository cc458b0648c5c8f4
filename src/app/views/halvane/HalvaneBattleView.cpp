#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/developer.h"
#include "app/manager/events/teamfight.h"
#include "app/manager/screens/halvane.h"
#include "app/models/halvane/HalvaneBattleModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/Marquee.h"
#include "app/views/common/stage.h"
#include "app/views/common/versus.h"
#include "app/views/halvane/BattleLogPanel.h"
#include "app/views/halvane/members.h"
#include "app/views/result/NewBattleResultPanel.h"
#include "vz/Audio.h"
#include "vz/Stage.h"

namespace halvane {

using vz::Vec2;
using Battle = HalvaneBattleModel;

namespace {

constexpr int64_t TEXT_MEMBERS = 91100544;

constexpr int BOTH = 2;       // sides
constexpr float PACE = 1.5f;  // speed of the whole playback
constexpr float WALK = 420;   // points a second
constexpr float GROUND = 112; // below the middle of the screen
constexpr auto SIDES = {Battle::LINE_LEFT, Battle::LINE_RIGHT};

/// Returns a function that calls `done` when it has been called that often itself.
std::function<void()> afterAll(int calls, std::function<void()> done)
{
    return [left = std::make_shared<int>(calls), done = std::move(done)] {
        if (--*left == 0)
            done();
    };
}

}

/// Shows a fight of five against five that the server has computed. One of each side fights at a time, until one side
/// has nobody left.
class HalvaneBattleView : public BaseView
{
public:
    HalvaneBattleView(const msg::FinalBattleReport& report, const Battle::Prize& prize) : model_(report, prize) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    void left() override;

private:
    struct Place
    {
        std::string guid;
        HeadItem* head;
        vz::Ref<Fighter> fighter; // null after the member has fallen
    };
    void begin();
    void showControls();
    Place* placeOf(const Battle::Turn& turn, Battle::Side side);
    Vec2 start(Battle::Side side) const;
    Vec2 stand(Battle::Side side) const;

    // One fight, step by step
    void nextTurn();
    void runToMiddle(const Battle::Turn& turn);
    void introduce(const Battle::Turn& turn);
    void showVersus();
    void strike(const Battle::Turn& turn);
    void showOutcome(const Battle::Turn& turn);
    void fall(Fighter& fighter);
    void stepBack(Battle::Side side, Fighter& fighter);

    void showResult();
    std::shared_ptr<FightEnd::Team> teamResult();
    void playAgain();

    Battle model_;
    Node *field_ = nullptr, *ui_ = nullptr;
    std::vector<Place> teams_[2];
    FighterIntroCard* cards_[2] = {};
    bool isOver_ = false;
    std::string oldMusic_; // of the screen below, which can be any
};

static const vz::RegisterScreen<HalvaneBattleView> registration{HALVANE_BATTLE_VIEW};

void HalvaneBattleView::build()
{
    oldMusic_ = vz::Audio::get().music();
    showBg("ui/bg_halvane_fight");
    begin();
}

void HalvaneBattleView::onFocus()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::COMBAT_GENERIC);
    vz::Stage::get().timeScale = isOver_ ? 1 : PACE;
}

/// Other screens run at normal speed.
double HalvaneBattleView::onLoseFocus()
{
    vz::Stage::get().timeScale = 1;
    return BaseView::onLoseFocus();
}

/// Called when the screen is removed.
void HalvaneBattleView::left()
{
    // `onLoseFocus` has done this, too. But if the player tapped "leave" and "play again" with two fingers at once, the
    // playback has begun again since then.
    vz::Stage::get().timeScale = 1;
    vz::Audio::get().playMusic(oldMusic_);
}

void HalvaneBattleView::begin()
{
    constexpr float EDGE = 80, FIRST = 55, STEP = 90, NAME = 200;
    field_ = add<Node>({.anchor = {0, 0}}, size);
    ui_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    kit::title(*ui_, {.at = {size.w / 2, size.h - 40}}, text(WORD_HALVANE));
    for (auto side : SIDES) {
        bool isOurs = side == Battle::LINE_LEFT;
        float y = size.h - FIRST;
        for (auto& member : model_.line(side)) {
            auto fighter = field_->add<Fighter>({.at = start(side)}, member, isOurs);
            fighter->faceAt(size.w / 2);
            fighter->visible = false;
            auto head = ui_->add<HeadItem>({.at = {isOurs ? EDGE : size.w - EDGE, y}}, member, isOurs);
            teams_[side].push_back({member.guid(), head, fighter});
            y -= STEP;
        }
        // The news that run across the screen must not cover a fighter's name and life, which will be shown here.
        field_->add<NoMarqueeArea>({.at = stand(side), .anchor = {.5f, 0}}, vz::Size{NAME, size.h});
        cards_[side] = ui_->add<FighterIntroCard>({.z = 2}, isOurs);
        cards_[side]->visible = false;
    }
    showControls();
    // In the next frame, after `onFocus`: a report without fights shows its result at once, and that ends the music.
    delay(0, [this] { nextTurn(); });
}

void HalvaneBattleView::showControls()
{
    constexpr float LINE = 44;
    kit::button(*ui_, {.at = {size.w / 2, LINE}}, text(TEXT_MEMBERS), kit::ButtonKind::Small, [this] {
        for (auto& team : teams_)
            for (auto& place : team)
                place.head->showInfo();
    });
    auto skip = kit::button(*ui_, {.at = {size.w - 80, LINE}}, text(WORD_SKIP), kit::ButtonKind::Small,
                            [this] { showResult(); });
    onBackKey(*skip, [this] { showResult(); });
    if (isDeveloper())
        kit::button(*ui_, {.at = {size.w - 200, LINE}}, "stop", kit::ButtonKind::Small, [this] { pop(); });
}

Vec2 HalvaneBattleView::start(Battle::Side side) const
{
    constexpr float BEYOND = 200;
    return {side == Battle::LINE_LEFT ? -BEYOND : size.w + BEYOND, size.h / 2 - GROUND};
}

/// Where a member fights.
Vec2 HalvaneBattleView::stand(Battle::Side side) const
{
    constexpr float FREE = 340; // room for the members' cards
    float inFront = std::max(FREE, .3f * size.w);
    return {side == Battle::LINE_LEFT ? inFront : size.w - inFront, start(side).y};
}

/// Null when the member isn't there or has fallen.
HalvaneBattleView::Place* HalvaneBattleView::placeOf(const Battle::Turn& turn, Battle::Side side)
{
    auto found = std::ranges::find(teams_[side], turn.units[side].guid(), &Place::guid);
    return found == teams_[side].end() || !found->fighter ? nullptr : &*found;
}

// --- one fight

/// Shows the next fight of the report, or the result after the last one. A damaged report could let members fight who
/// aren't in the teams or have fallen: such fights are left out.
void HalvaneBattleView::nextTurn()
{
    while (auto turn = model_.getNextTurnInfo())
        if (placeOf(*turn, Battle::LINE_LEFT) && placeOf(*turn, Battle::LINE_RIGHT))
            return runToMiddle(*turn);
    showResult();
}

void HalvaneBattleView::runToMiddle(const Battle::Turn& turn)
{
    auto arrived = afterAll(BOTH, [this, &turn] { introduce(turn); });
    for (auto side : SIDES) {
        for (auto& place : teams_[side])
            place.head->showTurn(place.guid == turn.units[side].guid());
        auto& fighter = *placeOf(turn, side)->fighter;
        fighter.visible = true;
        fighter.moveTo(stand(side), WALK, arrived);
    }
}

void HalvaneBattleView::introduce(const Battle::Turn& turn)
{
    if (isOver_) // the player has skipped the fight while they ran
        return;
    for (auto side : SIDES) {
        auto& fighter = *placeOf(turn, side)->fighter;
        auto& member = *model_.getMemberInfoByGuid(turn.units[side].guid(), side);
        bool strikesFirst = turn.first == side;
        cards_[side]->show(member, strikesFirst, fighter.life());
        fighter.showAboveHead(false); // name and life, which are on the card now
    }
    showVersus();
    delay(2 * FighterIntroCard::SLIDE + FighterIntroCard::STAY, [this, &turn] { strike(turn); });
}

void HalvaneBattleView::showVersus()
{
    constexpr float FALL = .4f, GONE = 1.7f; // seconds from now
    constexpr float LETTERS = .94f;          // their scale
    auto middle = center() + Vec2{0, 4};
    auto light = field_->add<Node>({.at = middle, .z = -1});
    light->add<vz::Sprite>({}, "ui/light_round_white")->size = {520, 400};
    auto rays = light->add<vz::Sprite>({}, "ui/fx_rays");
    rays->size = {760, 760};
    rays->opacity = .6f;
    light->run(vz::seq(vz::rotateBy(10, GONE), vz::removeSelf()));
    auto letters = ui_->add<Node>({.anchor = {0, 0}, .z = 3}, size);
    versus::showVersusLetters(*letters, middle, LETTERS * designScale(size.w), FALL);
    letters->run(vz::seq(vz::wait(GONE), vz::removeSelf()));
}

void HalvaneBattleView::strike(const Battle::Turn& turn)
{
    auto ended = afterAll(BOTH, [this, &turn] { showOutcome(turn); });
    for (auto side : SIDES) {
        auto& fighter = *placeOf(turn, side)->fighter;
        fighter.showAboveHead(true);
        fighter.playAction("skill0", vz::ONCE, [&fighter, ended] {
            fighter.rest();
            ended();
        });
    }
}

void HalvaneBattleView::showOutcome(const Battle::Turn& turn)
{
    if (isOver_)
        return; // skipped by the player meanwhile
    constexpr float UNTIL_NEXT = 3, CHEST = 130;
    for (auto side : SIDES) {
        auto& unit = turn.units[side];
        auto& place = *placeOf(turn, side);
        auto& fighter = *place.fighter;
        int64_t lostInAllFights = unit.max_hp() - unit.hp();
        ui_->add<NumEffect>({.at = fighter.position + Vec2{0, CHEST}, .z = 1}, lostInAllFights);
        place.head->showHp(unit.hp());
        fighter.showLife(unit.max_hp() > 0 ? 100 * static_cast<float>(unit.hp()) / static_cast<float>(unit.max_hp())
                                           : 100);
        if (turn.win3times == place.guid)
            place.head->showTribleKill();
        if (unit.hp() <= 0)
            fall(fighter);
        else if (turn.win3times == place.guid)
            stepBack(side, fighter);
    }
    delay(UNTIL_NEXT, [this] { nextTurn(); });
}

void HalvaneBattleView::fall(Fighter& fighter)
{
    fighter.playAction("die", vz::ONCE);
    fighter.run(vz::seq(vz::fadeOut(2), vz::removeSelf()));
}

/// A member who has beaten three opponents steps back for the next one.
void HalvaneBattleView::stepBack(Battle::Side side, Fighter& fighter)
{
    fighter.moveTo(start(side), WALK, [this, &fighter] {
        fighter.visible = false;
        fighter.faceAt(size.w / 2);
    });
}

// --- the end

void HalvaneBattleView::showResult()
{
    if (std::exchange(isOver_, true))
        return;
    stopActions();
    vz::Stage::get().timeScale = 1;
    ui_->visible = field_->visible = false; // the result screen shows the best player instead
    msg::FightResult result;
    result.set_result(model_.isWin() ? FIGHT_WIN : FIGHT_FAIL);
    FightEnd end{.param = std::make_shared<FightParam>(), // the panel reads it, but these fights have no parameters
                 .fightType = FIGHT_TYPE_HALVANE,
                 .fightResults = {result},
                 .team = teamResult(),
                 .leave = [this] { pop(); }};
    add<result::NewBattleResultPanel>({.at = center(), .anchor = {.5f, .5f}, .z = 2}, end);
}

/// The best player and the prizes, and what the buttons for the report and for playing again do.
std::shared_ptr<FightEnd::Team> HalvaneBattleView::teamResult()
{
    auto team = std::make_shared<FightEnd::Team>();
    if (auto best = model_.getMvpInfo())
        team->best = *best;
    if (auto& prize = model_.getRewardsInfo()) {
        team->gains = {{prize->coin_base(), prize->coin_add(), prize->coin_odds()},
                       {prize->score_base(), prize->score_add(), prize->score_odds()}};
        team->isDouble = prize->double_();
    }
    team->report = [this] { vz::make<BattleLogPanel>(model_.getBattleLogInfo())->open(this); };
    team->replay = [this] { playAgain(); };
    return team;
}

/// Plays everything again. The prizes aren't shown a second time.
void HalvaneBattleView::playAgain()
{
    for (auto& team : teams_)
        team.clear();
    for (auto& child : std::vector(children()))
        if (child->z >= 0) // all but the background
            child->remove();
    model_ = Battle(model_.report());
    isOver_ = false;
    onFocus();
    begin();
}

}
