#include "app/views/mine/MinePointPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/mine.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/arena/ArenaModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/Role.h"
#include "app/views/common/countDown.h"
#include "app/views/common/priceButton.h"
#include "app/views/common/purchases.h"
#include "app/views/common/stage.h"
#include "table/contests.pb.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "vz/Clock.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace mine {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_A_MINUTE = 9504441,
    TEXT_FOR_WINNING,
    TEXT_THEN_PROTECTED,
    TEXT_TEAMS,
    TEXT_ATTACK,
    TEXT_GUARDS,
    TEXT_FORCE,
    TEXT_OUTPUT,
    TEXT_CHANGE_TEAM,
    TEXT_COLLECT,
    TEXT_NO_OIL,
    TEXT_BOTH_AWAY,
    TEXT_STILL_PROTECTED = 9504465,
};

constexpr Size WINDOW{338, 524};
constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff}, GREEN{0x8be07a}, FOE{0xffb0a4}, OWN{0x8cc4ff};

/// How many of the player's teams hold a point.
std::string teamsInUse(const MineModel& model)
{
    constexpr int TEAMS = 2;
    return fmt::format("{} / {}", model.getMyMines().size(), TEAMS);
}

std::string durationOf(int64_t seconds)
{
    return fmt::format("{}:{:02}", seconds / 60, seconds % 60);
}

}

MinePointPanel::MinePointPanel(std::shared_ptr<MineModel> model, int64_t point)
    : Node(vz::Stage::get().size), model_(std::move(model)), point_(point)
{}

void MinePointPanel::build()
{
    constexpr float SLIDE = .3f;
    last_ = *model_->getMinePointDataById(point_);
    auto mask = add<MaskLayer>({.at = center(), .z = -2}, vz::Color(0, 0, 0, 0));
    mask->onClick = [this](Vec2 at) {
        if (!window_->covers(at))
            close();
    };
    team_ = add<Node>({.anchor = {0, 0}}, size);
    Size window{WINDOW.w, WINDOW.h - heightSaved()}; // panels with less content are shorter
    Vec2 home{size.w - 177, size.h - 94 - window.h / 2};
    window_ = add<Node>({.at = home + Vec2{window.w + 40, 0}, .anchor = {.5f, .5f}, .z = 2}, window);
    kit::panel(*window_, {.at = window_->center()}, window);
    kit::title(*window_, {.at = {window.w / 2, window.h - 8}, .z = 2, .scale = .78f},
               text(MineModel::infoOf(last_).name()));
    auto cross = window_->add<vz::Button>({.at = {window.w - 20, window.h - 12}, .z = 3},
                                          vz::Button::Options{.picture = "ui/close", .sound = "CLOSE"});
    cross->onClick = [this] { close(); };
    onBackKey(*cross, [this] { close(); });
    // In all panels, positions count from the same top.
    content = window_->add<Node>({.at = {0, -heightSaved()}, .anchor = {0, 0}, .z = 1}, WINDOW);
    window_->run(vz::moveTo(home, SLIDE, vz::Ease::SineOut));
    listen(model_->events, MineModel::UPDATE_MINE_POINTS_DATA, &MinePointPanel::refresh);
    listen(model_->events, MineModel::QUERY_MINE_DETAIL_DATA_SUCCESS, [this](const msg::MineralDetail& detail) {
        if (detail.mineral_id() == point_)
            updateUI(detail);
    });
    listen(model_->events, MineModel::MINE_ENERGY_CHANGED, [this](int64_t) { refresh(); });
    show();
    model_->requestMinePointData(point_);
    model_->requestEnergyData(); // more may have recovered since the map was opened
}

/// If somebody else has taken the point meanwhile, this panel is wrong, so it closes.
void MinePointPanel::refresh()
{
    auto& now = point();
    if (now.status() != last_.status() || now.isoccupy() != last_.isoccupy() ||
        now.occupy_time() != last_.occupy_time())
        return close();
    content->removeChildren();
    show();
}

/// The last known state, in case another room has been loaded.
const MineModel::MinePointData& MinePointPanel::point() const
{
    auto known = model_->getMinePointDataById(point_);
    return known ? *known : last_;
}

void MinePointPanel::close()
{
    if (std::exchange(isClosing_, true))
        return;
    team_->run(vz::fadeOut(.15f));
    window_->run(vz::seq(vz::moveBy({WINDOW.w + 40, 0}, .2f, vz::Ease::SineIn), vz::call([this] {
                             auto closed = std::move(onClosed);
                             remove();
                             if (closed)
                                 closed();
                         })));
}

void MinePointPanel::caption(int64_t words, float y)
{
    kit::label(*content, {.at = {32, y}, .anchor = {0, .5f}}, text(words), style::LABEL.sized(18).colored(GOLD));
}

void MinePointPanel::showPrizes(const Prizes& prizes, float y)
{
    constexpr float CELL = 66, STEP = 70;
    float x = 32 + CELL / 2;
    for (auto& prize : prizes) {
        content->add({.at = {x, y}}, itemOf(prize, CELL));
        x += STEP;
    }
}

void MinePointPanel::showFacts(const std::vector<std::pair<int64_t, std::string>>& facts, float y)
{
    constexpr float ROW = 40;
    float height = ROW * static_cast<float>(facts.size()) + 14;
    auto field = kit::field(*content, {.at = {WINDOW.w / 2, y}}, {282, height});
    float line = height - 7 - ROW / 2;
    for (auto& [name, value] : facts) {
        kit::label(*field, {.at = {16, line}, .anchor = {0, .5f}}, text(name), style::LABEL.sized(18).colored(PALE));
        kit::label(*field, {.at = {266, line}, .anchor = {1, .5f}}, value, style::LABEL.sized(19).colored(GREEN));
        line -= ROW;
    }
}

void MinePointPanel::showEnergy(float y)
{
    int64_t needed = MineModel::infoOf(point()).need_energy();
    kit::price(*content, {.at = {WINDOW.w / 2, y}}, displayInfo(MINE_ENERGY_ITEM_ENTRY).picture, std::to_string(needed),
               style::LABEL.sized(21), needed <= model_->getEnergy());
}

void MinePointPanel::showProtection(float y)
{
    if (!isProtected())
        return;
    auto field = kit::field(*content, {.at = {WINDOW.w / 2, y}}, {282, 54});
    kit::label(*field, {.at = {16, 27}, .anchor = {0, .5f}}, text(TEXT_STILL_PROTECTED),
               style::LABEL.sized(18).colored(PALE));
    auto left =
        kit::label(*field, {.at = {266, 27}, .anchor = {1, .5f}}, "00:00", style::LABEL.sized(19).colored(GREEN));
    countDown(*left, point().prototect_time(), [this] {
        content->removeChildren();
        show();
    });
}

/// The first hero stands in front. They appear one after the other, from the back.
void MinePointPanel::showTeam(const std::vector<int64_t>& heroes)
{
    struct
    {
        float x, y; // from the middle of the map's visible part, and from the lower edge
        float zoom;
    } constexpr PLACES[] = {{2, 92, .9f},      {-200, 128, .72f}, {184, 120, .78f},
                            {-304, 194, .56f}, {300, 188, .6f},   {-90, 200, .5f}};
    constexpr float LARGE = 1.55f; // since the map is zoomed in
    team_->removeChildren();
    float middle = (size.w - WINDOW.w) / 2, delay = 0;
    float narrower = designScale(size.w); // on tablets they stand closer together
    for (size_t i = std::min(heroes.size(), std::size(PLACES)); i-- > 0;) {
        auto& place = PLACES[i];
        auto who = team_->add<Role>(
            {.at = {middle + narrower * place.x, place.y}, .anchor = {.5f, 0}, .z = static_cast<int>(-place.y)},
            imageOfHero(heroes[i]), LARGE * place.zoom);
        bool isOnRight = place.x > 0;
        isOnRight ? who->faceLeft() : who->faceRight(); // towards the middle
        who->opacity = 0;
        who->run(vz::seq(vz::wait(.2f + delay), vz::fadeIn(.15f)));
        delay += .1f;
    }
}

void MinePointPanel::showName(const std::string& words, vz::Color color)
{
    auto plate =
        team_->add<vz::NinePatch>({.at = {(size.w - WINDOW.w) / 2, 57}, .z = 5}, "ui/ribbon_toast", Size{360, 38});
    kit::label(*plate, {.at = plate->center()}, words, style::LABEL.sized(20).colored(color))->shrinkTo(300, 13);
}

bool MinePointPanel::isProtected() const
{
    return static_cast<double>(point().prototect_time()) > vz::Clock::get().serverTime();
}

/// False, with a message, when both teams are away or oil is missing.
bool MinePointPanel::canAttack() const
{
    bool hasTeam = model_->getMineLineType(point_) != 0;
    bool hasOil = model_->getEnergy() >= MineModel::infoOf(point()).need_energy();
    if (!hasTeam || !hasOil)
        toast(hasTeam ? TEXT_NO_OIL : TEXT_BOTH_AWAY);
    return hasTeam && hasOil;
}

void MinePointPanel::attack()
{
    if (!canAttack())
        return;
    isProtected() ? toast(TEXT_STILL_PROTECTED) : model_->requestAttackMinePoint(point_);
}

void MinePointPanel::attackByForce()
{
    auto cost = model_->getRoomForceAttrCost();
    if (canAttack() && (cost.empty() || diamondEnoughJudge(cost.front().amount())))
        model_->requestAttackMinePoint(point_, /*isForce=*/true);
}

void MinePointMonsterPanel::show()
{
    auto& row = MineModel::infoOf(point());
    caption(TEXT_A_MINUTE, 452);
    showPrizes(model_->getMineAwardsPerMin(point()), 402);
    caption(TEXT_FOR_WINNING, 340);
    auto prizes = model_->getRoomPVEAward();                           // the same for all points of the room
    for (auto& prize : app.role().getItemsByDropId(row.fight_award())) // for this point
        prizes.push_back(prize);
    showPrizes(prizes, 290);
    showFacts({{TEXT_THEN_PROTECTED, durationOf(row.protect_second())}, {TEXT_TEAMS, teamsInUse(*model_)}}, 196);
    showEnergy(122);
    kit::button(
        *content, {.at = {WINDOW.w / 2, 66}}, text(TEXT_ATTACK), kit::ButtonKind::Yellow, [this] { attack(); }, 246);
    if (auto group = app.configUtils->getNpcGroupInfo(row.defence_group()))
        showGuards(*group);
}

void MinePointMonsterPanel::showGuards(const table::NpcGroupInfo& group)
{
    std::vector<std::pair<int64_t, int64_t>> guards; // by rank
    for (int64_t npc : group.npc())
        if (auto guard = npc ? app.configUtils->getNpcInfoByNpcEntry(npc) : nullptr)
            guards.emplace_back(guard->class_(), guard->hero_entry());
    std::ranges::stable_sort(guards, std::greater(), &std::pair<int64_t, int64_t>::first);
    std::vector<int64_t> heroes;
    for (auto& guard : guards)
        heroes.push_back(guard.second);
    showTeam(heroes);
    showName(fmt::format("{} {}", text(TEXT_GUARDS), vz::numberSwitch(static_cast<double>(group.ability()))), FOE);
}

/// What the point yields, and the button that attacks its holder. While the point is protected, this button only says
/// so, and another one attacks all the same, for diamonds.
void MinePointEnemyPanel::show()
{
    caption(TEXT_A_MINUTE, 452);
    showPrizes(model_->getMineAwardsPerMin(point()), 402);
    showProtection(316);
    showEnergy(222);
    if (isProtected()) {
        auto cost = model_->getRoomForceAttrCost();
        int64_t price = cost.empty() ? 0 : cost.front().amount(); // diamonds
        priceButton(
            *content, {.at = {WINDOW.w / 2, 150}}, text(TEXT_FORCE), {price}, kit::ButtonKind::Blue,
            [this] { attackByForce(); }, 246);
    }
    kit::button(
        *content, {.at = {WINDOW.w / 2, 66}}, text(TEXT_ATTACK), kit::ButtonKind::Yellow, [this] { attack(); }, 246)
        ->gray = isProtected();
}

void MinePointEnemyPanel::updateUI(const msg::MineralDetail& detail)
{
    std::vector<int64_t> heroes;
    for (auto& hero : detail.lineups().hero())
        heroes.push_back(hero.entry());
    showTeam(heroes);
    showName(fmt::format("Lv.{} {}  {}", detail.player().level(), detail.player().name(),
                         vz::numberSwitch(static_cast<double>(detail.ability()))),
             FOE);
}

/// The line-up opens once this panel has closed.
void MinePointMyPanel::openLineup()
{
    int64_t id = point().mineral_id();
    int64_t lineup = model_->getMineLineType(id); // the one that holds this point, or else a free one
    if (!lineup)                                  // both hold other points
        return toast(TEXT_BOTH_AWAY);
    onClosed = [line = MineLine{lineup, id, isFree_}, closed = std::move(onClosed)] {
        if (closed)
            closed();
        app.scene->pushView(MINE_LINE_VIEW, line);
    };
    close();
}

void MinePointMyPanel::show()
{
    caption(TEXT_A_MINUTE, 452);
    showPrizes(model_->getMineAwardsPerMin(point()), 402);
    isFree_ ? showFree() : showHeld();
}

/// A button that occupies the point with one of the player's teams. A point that he has won is protected: for a while
/// only he can occupy it.
void MinePointMyPanel::showFree()
{
    showFacts({{TEXT_TEAMS, teamsInUse(*model_)}}, 332);
    showProtection(270);
    float y = 66 + heightSaved(); // at the lower edge of the shorter window
    kit::button(
        *content, {.at = {WINDOW.w / 2, y}}, text(WORD_MINE_GARRISON), kit::ButtonKind::Yellow,
        [this] { openLineup(); }, 246);
}

/// The yield so far, a button that changes the team, and one that collects the yield, which gives up the point.
void MinePointMyPanel::showHeld()
{
    caption(TEXT_OUTPUT, 340);
    showPrizes(output_, 290);
    kit::button(
        *content, {.at = {WINDOW.w / 2, 150}}, text(TEXT_CHANGE_TEAM), kit::ButtonKind::Blue, [this] { openLineup(); },
        246);
    kit::button(
        *content, {.at = {WINDOW.w / 2, 66}}, text(TEXT_COLLECT), kit::ButtonKind::Yellow,
        [this] { model_->requestAbandonMinePoint(point().mineral_id()); }, 246);
}

void MinePointMyPanel::updateUI(const msg::MineralDetail& detail)
{
    if (isFree_)
        return;
    output_ = prizesOf(detail.award_prizes());
    std::vector<int64_t> heroes;
    for (auto& hero : detail.lineups().hero())
        heroes.push_back(hero.entry());
    showTeam(heroes);
    showName(fmt::format("{} {}", text(WORD_POWER), vz::numberSwitch(static_cast<double>(detail.ability()))), OWN);
    content->removeChildren();
    show();
}

}
