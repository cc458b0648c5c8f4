#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/championship.h"
#include "app/manager/screens/mine.h"
#include "app/manager/screens/modes.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/rules/openHours.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/stage.h"
#include "app/views/modes/Mode.h"
#include "app/views/modes/hubs.h"
#include "table/functions.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"

namespace modes {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 9504354,
    TEXT_CLOSED = 9504356,
    TEXT_OPEN = 9504357,
    TEXT_MINE_COUNTS = 9504510,
    TEXT_MINE_OPENS = 9504511,
    TEXT_MINE_RESTS = 9504512,
};

constexpr Size CARD{270, 500};
constexpr float STEP = 280, ZOOM = .92f, MIDDLE = 296;
constexpr int ABOVE_CARDS = 1000, PANEL = 1100;
constexpr int64_t DRUMMER = 4201;     // a figure that stands beside the signs on wide screens
constexpr float DRUMMERS_WIDTH = 110; // the room that this figure needs

constexpr vz::Screen<> HALVANE{"HalvaneView"};

vz::Date localNow()
{
    return vz::localDate(static_cast<int64_t>(vz::Clock::get().serverTime()));
}

void enterMines()
{
    auto hours = mineHours(localNow());
    if (hours == MineHours::Open)
        return app.scene->pushView(MINE_VIEW);
    if (hours == MineHours::Counting)
        return toast(TEXT_MINE_RESTS);
    if (auto ranking = vz::Screens::make(MINE_RANK_VIEW.name, {})) // while they are closed
        app.scene->getTopView()->add({.anchor = {0, 0}, .z = PANEL}, ranking);
}

std::string mineNote()
{
    auto hours = mineHours(localNow());
    return hours == MineHours::Open       ? ""
           : hours == MineHours::Counting ? text(TEXT_MINE_COUNTS)
                                          : text(TEXT_MINE_OPENS);
}

struct Contest
{
    int64_t function;
    int picture;
    std::vector<int64_t> guides = {}; // steps of the tutorial that point at it
    std::vector<CardFigure> figures;  // from back to front
    void (*enter)();
    bool (*isOpen)(const vz::Date&);
    std::string (*note)() = [] { return std::string(); }; // about its hours
};

/// Whether a player can ever reach the level that the contest needs.
bool isReachable(const Contest& contest)
{
    constexpr int64_t NEVER = 255; // a player level that nobody reaches
    auto function = app.configUtils->getFunctionByEntry(contest.function);
    return function && function->player_level() < NEVER;
}

/// The contests that get a sign, from left to right.
std::vector<Contest> contests()
{
    const std::vector<Contest> cards{
        {.function = FUNCTION_TOP_FIGHT,
         .picture = 1,
         .figures = {{3131, {138, 128}, 1.65f}},
         .enter = [] { app.scene->pushView(TOP_FIGHT_VIEW); },
         .isOpen = isTopFightOpen},
        {.function = FUNCTION_MINE_NORMAL,
         .picture = 2,
         .guides = {41060},
         .figures = {{7091, {112, 98}, 1.6f}},
         .enter = enterMines,
         .isOpen = [](const vz::Date& date) { return mineHours(date) == MineHours::Open; },
         .note = mineNote},
        {.function = FUNCTION_HALVANE,
         .picture = 3,
         .figures = {{1031, {52, 148}, .94f},
                     {3141, {222, 150}, .94f, LOOKS_LEFT},
                     {2091, {84, 108}, 1.04f},
                     {3021, {196, 106}, 1.04f, LOOKS_LEFT},
                     {3011, {140, 76}, 1.22f}},
         .enter = [] { app.scene->pushView(HALVANE); },
         .isOpen = isHalvaneOpen,
         .note = [] { return doHalvanePointsCountTwice(localNow()) ? text(WORD_MATCH_DOUBLE_POINTS) : ""; }},
        {.function = FUNCTION_ARENA,
         .picture = 4,
         .figures = {{4011, {72, 108}, 1.1f}, {2071, {194, 108}, 1.1f, LOOKS_LEFT}},
         .enter = [] { Door::open(FUNCTION_ARENA); },
         .isOpen = [](const vz::Date&) { return true; }},
    };
    auto shown = availableCards(FUNCTION_PVP_SELECT, cards);
    std::erase_if(shown, std::not_fn(isReachable));
    return shown;
}

}

/// The hub of the contests. A sign for each of them hangs down on ropes.
class PVPSelectView : public BaseView
{
public:
    /// `arrow`: the sign to point at, from 1; 0: none.
    explicit PVPSelectView(int arrow = 0) : arrow_(arrow) {}
    void build() override;
    void onFocus() override { showStates(); }

private:
    struct Sign
    {
        Contest contest;
        vz::Button* card;
        Node* state = nullptr;
        Node* dot = nullptr;
    };
    void addSign(const Contest& contest, int place);
    void showStates();
    void showState(Sign& sign);
    void showArrow(int place);
    void goBack();

    int arrow_;
    PublicPanel* header_ = nullptr;
    Node* row_ = nullptr; // holds the signs
    std::vector<Sign> signs_;
};

static const vz::RegisterScreen<PVPSelectView> registration{PVP_SELECT_VIEW};
static const Door door{FUNCTION_PVP_SELECT, PVP_SELECT_VIEW};

void PVPSelectView::build()
{
    showBg("ui/bg_pvp");
    bool hasRoomForDrummer = size.w > DESIGN_SIZE.w + 2 * DRUMMERS_WIDTH;
    if (hasRoomForDrummer)
        add<Role>({.at = {size.w - 80, 28}, .anchor = {.5f, 0}}, DRUMMER, 1.55f)->faceLeft();
    header_ = attach(
        vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_TITLE), .backCall = [this] { goBack(); }}));
    header_->showEnterAction();
    row_ = addDesignNode(*this);
    row_->z = 1;
    for (auto& contest : contests())
        addSign(contest, static_cast<int>(signs_.size()));
    showStates();
    every(1, [this] { showStates(); }); // contests may open or close meanwhile
    if (arrow_ > 0 && arrow_ <= static_cast<int>(signs_.size()))
        showArrow(arrow_ - 1);
}

void PVPSelectView::showStates()
{
    for (auto& sign : signs_)
        showState(sign);
}

static void showPicture(vz::Node& face, const Contest& contest)
{
    auto scene = face.add<vz::Node>({.at = face.center(), .anchor = {.5f, .5f}}, CARD);
    scene->clips = true;
    scene->add<vz::Sprite>({.at = scene->center()}, fmt::format("ui/pvp_card_{}", contest.picture));
    for (auto& figure : contest.figures) {
        auto role = scene->add<Role>({.at = figure.feet}, figure.image, figure.zoom);
        figure.looksLeft ? role->faceLeft() : role->faceRight();
    }
    scene->add<vz::NinePatch>({.at = {CARD.w / 2, 0}, .anchor = {.5f, 0}}, "ui/card_veil", Size{CARD.w, 130});
    face.add<vz::Sprite>({.at = face.center(), .z = 1}, fmt::format("ui/pvp_frame_{}", contest.picture));
}

static constexpr float ROPE = 800; // length of a rope: the sign comes down from as far above

static void showRopes(vz::Node& face)
{
    for (float x : {60.f, 210.f})
        face.add<vz::ColorRect>({.at = {x, CARD.h}, .anchor = {.5f, 0}, .z = -1}, Size{7, ROPE}, vz::Color(0x3a1a20));
}

/// The contest's name at the lower edge, with its red dot, and a description at the upper one. Returns the dot.
static vz::Node* showNameAndDot(vz::Node& face, const table::Function& function)
{
    auto name = kit::label(face, {.at = {CARD.w / 2, 58}, .z = 2}, text(function.name()),
                           style::TITLE.sized(32).colored(vz::Color(0xffe98a)));
    if (function.unlock_des())
        kit::label(face, {.at = {CARD.w / 2, CARD.h - 58}, .z = 2}, text(function.unlock_des()), style::LABEL.sized(19))
            ->shrinkTo(CARD.w - 30, 12);
    auto dot = kit::dot(face);
    dot->position = {CARD.w / 2 + name->size.w / 2 + 16, 76};
    dot->visible = false;
    return dot;
}

static void letTutorialPointAt(vz::Button* card, const Contest& contest)
{
    constexpr int64_t NO_SCREEN = 0; // the steps end with the card, not with a screen
    for (int64_t step : contest.guides) {
        app.guideModel->setCheckPoint(step, card, NO_SCREEN);
        app.guideModel->check(step); // shows the step if it is due
    }
}

/// The sign comes down from above the screen. The tutorial points at it only when it has arrived.
void PVPSelectView::addSign(const Contest& contest, int place)
{
    auto function = app.configUtils->getFunctionByEntry(contest.function);
    Vec2 home{STEP * (static_cast<float>(place) + .5f) + (DESIGN_SIZE.w - 4 * STEP) / 2, MIDDLE};
    auto card = row_->add<vz::Button>({.at = home + Vec2{0, ROPE}, .z = 1, .scale = ZOOM},
                                      vz::Button::Options{.picture = "", .size = CARD, .coolDown = .5});
    card->onClick = [contest] {
        if (app.roleModel->conditionsTest(contest.function, RoleModel::TellIfLocked))
            contest.enter();
    };
    auto& face = *card->face();
    showRopes(face);
    showPicture(face, contest);
    auto dot = showNameAndDot(face, *function);
    signs_.push_back({.contest = contest, .card = card, .dot = dot});

    card->run(vz::seq(vz::wait(.2f * static_cast<float>(place + 1)), vz::moveTo(home, .2f),
                      vz::call([card, contest] { letTutorialPointAt(card, contest); })));
}

/// Updates a sign: whether the contest is open now, and a text about its hours.
void PVPSelectView::showState(Sign& sign)
{
    auto& contest = sign.contest;
    auto& face = *sign.card->face();
    bool isOpen = contest.isOpen(localNow()), isReached = app.roleModel->isOpen(contest.function);
    if (sign.state)
        sign.state->remove();
    sign.state = face.add<Node>({.anchor = {0, 0}, .z = 2}, CARD);
    face.gray = !isReached;
    kit::tag(*sign.state, {.at = {CARD.w / 2, 20}, .anchor = {.5f, .5f}}, text(isOpen ? TEXT_OPEN : TEXT_CLOSED),
             isOpen ? "green" : "red");
    auto lock = [&] {
        return app.roleModel->getFunctionLockText(app.configUtils->getFunctionByEntry(contest.function));
    };
    if (auto note = isReached ? contest.note() : lock(); !note.empty()) {
        auto plate = sign.state->add<vz::NinePatch>({.at = {CARD.w / 2, CARD.h - 92}}, "ui/name", Size{220, 28});
        kit::label(*plate, {.at = plate->center()}, note, style::LABEL.sized(17).colored(vz::Color(0xa8f090)))
            ->shrinkTo(200, 11);
    }
    sign.dot->visible = app.roleModel->getRedPointState(contest.function) > 0;
}

/// An arrow swings to and fro at the right edge of a sign, then disappears.
void PVPSelectView::showArrow(int place)
{
    constexpr float NEARER = 30, SWING = 1;
    float edge = STEP * static_cast<float>(place + 1);
    auto arrow =
        row_->add<vz::Sprite>({.at = {edge + 60, size.h / 2}, .anchor = {0, .5f}, .z = ABOVE_CARDS}, "ui/arrow");
    arrow->scale = {-1, 1};
    arrow->opacity = 0;
    auto swing = [] { return vz::seq(vz::moveBy({-NEARER, 0}, SWING), vz::moveBy({NEARER, 0}, SWING)); };
    arrow->run(vz::seq(vz::wait(1), vz::fadeIn(.3f), swing(), swing(), vz::spawn(swing(), vz::fadeOut(2 * SWING)),
                       vz::removeSelf()));
}

/// The signs begin to fall, one after the other. The screen doesn't wait for the last ones: that would hold the player
/// up.
void PVPSelectView::goBack()
{
    constexpr float GAP = .1f, FALL = .2f, CLOSES_AFTER = .24f;
    enableTouch(false);
    for (size_t i = 0; i < signs_.size(); i++)
        signs_[i].card->run(vz::seq(vz::wait(GAP * static_cast<float>(i)), vz::moveBy({0, -1000}, FALL)));
    delay(CLOSES_AFTER, [this] { pop(); });
}

}
