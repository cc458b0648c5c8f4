#include "app/config/Template.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/battlefield.h"
#include "app/manager/screens/battlefield.h"
#include "app/manager/screens/modes.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "app/views/battlefield/LegendOfEmpireBuffPanel.h"
#include "app/views/battlefield/LegendOfEmpireHeadPanel.h"
#include "app/views/battlefield/Rocker.h"
#include "app/views/common/FixedRateView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/countDown.h"
#include "table/spells.pb.h"
#include "vz/Audio.h"
#include "vz/Text.h"

namespace battlefield {

namespace {

enum Text : int64_t { TEXT_NEWCOMER = 48670, TEXT_WON = 91100688, TEXT_LOST, TEXT_EVEN };

constexpr int ABOVE_MAP = 10;

}

/// The battlefield. All figures on it, the player's included, follow the server's frames.
class LegendOfEmpireView : public FixedRateView
{
public:
    explicit LegendOfEmpireView(msg::BattleField field) : field_(std::move(field)) {}
    void build() override;
    void onFocus() override;
    void left() override;

private:
    void showControls();
    void addScore(vz::Node& on);
    void addReportButton(vz::Node& on);
    void listenToFrames();
    void showRoom(const msg::BattlefieldRoom& room);
    void addRole(const Member& member, Model::Formation formation);
    void onPlayerJoined(const msg::BattlefieldPlayerAddNotify& notice);
    LegendOfEmpireRole* find(int64_t number) const;
    void onFight(const msg::BattlefieldFightOp& op);
    void onPortalUsed(const msg::BattlefieldTransferOp& op);
    void showReachableEnemies();
    void spreadFigures();
    void showPing();
    template<class Notice>
    std::pair<int64_t, int64_t> pointsOf(const Notice& notice) const;
    void onEnded(const msg::BattlefieldEndNotify& notice);
    void leave();

    msg::BattleField field_;
    Model model_;
    bool isLeaving_ = false;
    LegendOfEmpireBg* map_ = nullptr;
    std::map<int64_t, LegendOfEmpireRole*> roles_; // by number
    LegendOfEmpireHeadPanel* heads_ = nullptr;
    vz::Label *time_ = nullptr, *ping_ = nullptr;
    vz::Label* points_[2] = {}; // ours, theirs
    vz::Node* news_ = nullptr;  // line beside the clock that names new players
    vz::Label* newsText_ = nullptr;
    vz::Timer newsTimer_;
    vz::Button* report_ = nullptr; // shows the player's last fight, `lastFight_`
    std::string lastFight_;
};

static const vz::RegisterScreen<LegendOfEmpireView> registration{LEGEND_OF_EMPIRE_VIEW};

void LegendOfEmpireView::build()
{
    model_.initModel(field_);
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x3f86d8)); // until the map is there
    showControls();

    auto& events = model_.events;
    listen(events, Model::BATTLEFIELD_ENTER_RES, &LegendOfEmpireView::showRoom);
    listen(events, Model::BATTLEFIELD_PLAYER_ADD_NOTIFY, &LegendOfEmpireView::onPlayerJoined);
    listen(events, Model::BATTLEFIELD_START_NOTIFY, [this] { countDown(*time_, model_.getEndTime()); });
    listen(events, Model::BATTLEFIELD_END_NOTIFY, &LegendOfEmpireView::onEnded);
    listen(events, Model::BATTLEFIELD_ENTER_FAILED, &LegendOfEmpireView::leave);
    listen(events, Model::PING_TIME, &LegendOfEmpireView::showPing);
    listen(app.events, ROCKER_DIRECTION_CHANGE, [this](const RockerDirection& to) {
        model_.BattlefieldMoveReq({to.x, to.y}, {to.moveNum, to.frame});
    });
    listenToFrames();
}

void LegendOfEmpireView::onFocus()
{
    FixedRateView::onFocus();
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::COMBAT_TOURNAMENT);
}

void LegendOfEmpireView::listenToFrames()
{
    auto& events = model_.events;
    listen(events, Model::BATTLEFIELD_FRAME_NOTIFY_MOVE, [this](const Model::Move& move) {
        if (auto role = find(move.moveData.number()))
            role->move(move.moveData);
    });
    listen(events, Model::BATTLEFIELD_FRAME_NOTIFY_TRANSMIT, &LegendOfEmpireView::onPortalUsed);
    listen(events, Model::BATTLEFIELD_FRAME_NOTIFY_BATTLE, &LegendOfEmpireView::onFight);
    listen(events, Model::BATTLEFIELD_FRAME_NOTIFY_MINING, [this](const msg::BattlefieldCollectOp& op) {
        if (auto role = find(op.number()))
            role->setBusy(op.status() == Model::option_type_mining_start);
    });
    listen(events, Model::BATTLEFIELD_FRAME_NOTIFY_MONSTER, [this](const msg::BattlefieldFightNpcOp& op) {
        if (auto role = find(op.number()); role && op.status() != Model::option_type_monster_error)
            role->setBusy(op.status() == Model::option_type_monster_start);
    });
    listen(events, Model::BATTLEFIELD_BUILD_SHOW_CHANGE, [this] {
        if (map_) // not before the room has been loaded
            map_->showObjects();
    });
    listen(events, Model::BATTLEFIELD_FRAME_NOTIFY, [this](const msg::BattlefieldFrameNotify& frame) {
        showReachableEnemies();
        auto [ours, theirs] = pointsOf(frame);
        points_[0]->setText(std::to_string(ours));
        points_[1]->setText(std::to_string(theirs));
    });
    everyFrame([this](float) {
        if (auto self = find(model_.getMyNumber())) // then there is a map, too
            map_->lookAt(self->position.x);
    });
}

void LegendOfEmpireView::addScore(vz::Node& on)
{
    vz::Vec2 middle{size.w / 2, size.h - 31};
    on.add<vz::NinePatch>({.at = middle}, "ui/ribbon_toast", vz::Size{420, 58});
    time_ = kit::label(on, {.at = middle}, "", style::LABEL.sized(40).colored(vz::Color(0xffe98a)));
    points_[0] = kit::label(on, {.at = middle - vz::Vec2{120, 0}}, "0", style::LABEL.sized(30));
    points_[1] = kit::label(on, {.at = middle + vz::Vec2{120, 0}}, "0", style::LABEL.sized(30));
}

/// The button that shows the player's last fight again. It appears after the first fight.
void LegendOfEmpireView::addReportButton(vz::Node& on)
{
    report_ = on.add<vz::Button>({.at = {size.w - 44, size.h - 110}},
                                 vz::Button::Options{.picture = "ui/func_replay", .size = {64, 64}});
    kit::label(*report_->face(), {.at = {32, 0}}, text(WORD_REPORTS), style::LABEL.sized(17));
    report_->visible = false;
    report_->onClick = [this] {
        auto returnToBattlefield = [field = field_] {
            app.scene->pushView(CHALLENGE_SELECT_VIEW); // where the battlefield's back button leads
            app.scene->pushView(LEGEND_OF_EMPIRE_VIEW, field);
        };
        constexpr int64_t STAGE = COMPETE_STAGE_ENTRY; // for the background and the music
        app.role().reportFight({lastFight_}, STAGE, {.back = returnToBattlefield});
    };
}

void LegendOfEmpireView::showControls()
{
    auto dusk = add<vz::Sprite>({.at = center(), .z = ABOVE_MAP - 1}, "ui/fade_middle");
    dusk->size = {size.w * 1.01f, size.h * 1.07f}; // its own edges are soft
    dusk->tint = vz::Color(0x1a1250);
    dusk->opacity = .5f;
    auto panel = add<Node>({.anchor = {0, 0}, .z = ABOVE_MAP}, size);
    addScore(*panel);
    news_ = panel->add<vz::NinePatch>({.at = {size.w / 2 - 345, size.h - 31}}, "ui/name", vz::Size{264, 32});
    newsText_ = kit::label(*news_, {.at = news_->center()}, "", style::LABEL.sized(18));
    news_->visible = false;
    ping_ = kit::label(*panel, {.at = {size.w - 80, size.h - 32}, .anchor = {1, .5f}}, "", style::LABEL.sized(22));
    panel->add<Rocker>({.at = {18, 12}, .anchor = {0, 0}}, model_);
    heads_ = panel->add<LegendOfEmpireHeadPanel>({.at = {size.w, 0}}, model_);
    panel->add<LegendOfEmpireBuffPanel>({.at = {8, size.h - 76}}, model_);
    addReportButton(*panel);
    auto header =
        panel->attach(vz::make<PublicPanel>(PublicPanel::Options{.backCall = [this] { leave(); }, .hideBg = true}));
    header->showEnterAction();
}

// --- players

void LegendOfEmpireView::showRoom(const msg::BattlefieldRoom& room)
{
    if (map_)
        map_->remove();
    roles_.clear();
    map_ = add<LegendOfEmpireBg>({}, model_);
    for (auto& member : room.team_a())
        addRole(member, Model::type_formation_a);
    for (auto& member : room.team_b())
        addRole(member, Model::type_formation_b);
    // Our points stand on the left, in the colour of our fort.
    constexpr vz::Color BLUE{0x8fd0ff}, RED{0xff8a7a};
    bool isBlue = model_.getMyFormation() == Model::type_formation_a;
    points_[0]->setColor(isBlue ? BLUE : RED);
    points_[1]->setColor(isBlue ? RED : BLUE);
}

void LegendOfEmpireView::addRole(const Member& member, Model::Formation formation)
{
    auto role = map_->add<LegendOfEmpireRole>({}, member, model_);
    role->setStartPosition(Model::posServerToClient(member.stats().pos()));
    role->setFormation(formation);
    roles_[member.number()] = role;
}

void LegendOfEmpireView::onPlayerJoined(const msg::BattlefieldPlayerAddNotify& notice)
{
    auto& player = notice.player();
    if (!map_ || find(player.number()))
        return;
    addRole(player, static_cast<Model::Formation>(notice.team()));
    constexpr double READ = 4;
    newsText_->setText(vz::format(text(TEXT_NEWCOMER), player.name()));
    newsText_->shrinkTo(news_->size.w - 16, 12);
    news_->visible = true;
    newsTimer_ = after(READ, [this] { news_->visible = false; });
}

LegendOfEmpireRole* LegendOfEmpireView::find(int64_t number) const
{
    auto found = roles_.find(number);
    return found == roles_.end() ? nullptr : found->second;
}

// --- frames

/// Shows that two players fight, or that their fight is over. The player's own last fight can be seen again.
void LegendOfEmpireView::onFight(const msg::BattlefieldFightOp& op)
{
    auto attacker = find(op.attacker()), defender = find(op.defender());
    if (!attacker || !defender)
        return;
    if (op.status() == Model::option_type_battle_start)
        return attacker->fight(*defender);
    attacker->setBusy(false);
    defender->setBusy(false);
    bool isMine = op.attacker() == model_.getMyNumber() || op.defender() == model_.getMyNumber();
    if (!isMine || op.fight_result().reporter_id().empty())
        return;
    lastFight_ = op.fight_result().reporter_id();
    report_->visible = true;
}

void LegendOfEmpireView::onPortalUsed(const msg::BattlefieldTransferOp& op)
{
    auto row = app.configUtils->getBattleBuildById(op.id());
    auto role = find(op.number());
    if (!role || !row || row->catalog() != Model::transmit_catalog)
        return;
    auto exit = model_.getMapData(row->arg(Model::BUILD_ROAD)).find(row->arg(Model::OTHER_GATE));
    if (!exit)
        return;
    role->comeOutOfPortal(exit->at);
    map_->flash(op.id());
    if (op.number() == model_.getMyNumber())
        vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_PORTAL);
}

/// Shows the enemies whom the player can attack now, on the same road and within the attack radius: their portraits
/// appear, and their figures move next to the player's.
void LegendOfEmpireView::showReachableEnemies()
{
    auto self = find(model_.getMyNumber());
    if (!self)
        return;
    auto& from = self->getCurPosition();
    auto radius = static_cast<double>(model_.getMyAttackRadius());
    double least = INFINITY;
    std::string nearest;
    for (auto& [number, role] : roles_) {
        if (role->getFormation() == self->getFormation())
            continue;
        auto& to = role->getCurPosition();
        double x = to.x - from.x, y = to.y - from.y, square = x * x + y * y;
        bool isNear = role->getRoad() == self->getRoad() && square <= radius * radius;
        role->setReachable(isNear);
        if (!isNear) {
            heads_->deleteOneHead(role->getData());
            continue;
        }
        heads_->createOneHead(role->getData());
        if (square < least) {
            least = square;
            nearest = role->getGuid();
        }
    }
    heads_->setNearest(nearest);
    spreadFigures();
}

static float placeOf(const LegendOfEmpireRole* role)
{
    return static_cast<float>(role->getCurPosition().x);
}

/// Where a figure can stand without covering others. It gives way outwards, away from the player: beyond all figures
/// that are nearer to the player, then beyond monsters that it would cover.
static float clearPlace(float own, float player, const std::vector<float>& nearer, const std::vector<float>& monsters,
                        float apart)
{
    bool isLeft = own < player;
    auto beyond = [isLeft, apart](float other, float at) {
        return isLeft ? std::min(at, other - apart) : std::max(at, other + apart);
    };
    float at = own;
    for (float figure : nearer)
        at = beyond(figure, at);
    for (float monster : monsters)
        if (std::abs(at - monster) < apart)
            at = beyond(monster, at);
    return at;
}

/// Moves the figures on a road apart. `lane` begins with the nearest to the player. The player's own stays where it is.
/// Whoever is out of reach is hidden rather than moved too far.
static void spreadOnRoad(const std::vector<LegendOfEmpireRole*>& lane, const LegendOfEmpireRole* self,
                         const std::vector<float>& monsters, float apart)
{
    constexpr float FARTHEST = 100;
    std::vector<float> placed; // where the figures so far stand
    for (auto role : lane) {
        float own = placeOf(role);
        float at = role == self ? own : clearPlace(own, placeOf(self), placed, monsters, apart);
        role->isCrowdedOut = !role->isNear() && std::abs(at - own) > FARTHEST;
        if (role->isCrowdedOut)
            continue;
        role->setSideShift(at - own);
        placed.push_back(at);
    }
}

/// Keeps figures on a road from overlapping. Those that the player can reach stand next to the player, the others
/// outside of them as far as there is room.
void LegendOfEmpireView::spreadFigures()
{
    constexpr float APART = 195, BEYOND_ALL = 10000;
    auto self = find(model_.getMyNumber());
    auto distance = [self](const LegendOfEmpireRole* role) {
        constexpr float BEFORE_ALL = -1; // nobody takes the player's place
        float way = std::abs(placeOf(role) - placeOf(self));
        return role == self ? BEFORE_ALL : role->isNear() ? way : way + BEYOND_ALL;
    };
    std::vector<LegendOfEmpireRole*> lanes[Model::ROADS];
    for (auto& [number, role] : roles_)
        if (role->getRoad() >= 0 && role->getRoad() < Model::ROADS)
            lanes[role->getRoad()].push_back(role);
    for (int64_t road = 0; road < Model::ROADS; road++) {
        auto& lane = lanes[road];
        std::ranges::sort(lane, {}, distance);
        spreadOnRoad(lane, self, map_->monstersOn(road), APART * LegendOfEmpireBg::sizeOn(road));
    }
}

void LegendOfEmpireView::showPing()
{
    constexpr int64_t SLOW = 150; // milliseconds
    auto ping = static_cast<int64_t>(model_.getCurPing());
    ping_->setText(fmt::format("ping:{}", ping));
    ping_->setColor(vz::Color(ping < SLOW ? 0x8be07a : 0xff6a5a));
}

// --- leaving

/// Ours, theirs.
template<class Notice>
std::pair<int64_t, int64_t> LegendOfEmpireView::pointsOf(const Notice& notice) const
{
    std::pair points(notice.points_a(), notice.points_b());
    if (model_.getMyFormation() != Model::type_formation_a)
        std::swap(points.first, points.second);
    return points;
}

void LegendOfEmpireView::onEnded(const msg::BattlefieldEndNotify& notice)
{
    auto [ours, theirs] = pointsOf(notice);
    toast(text(ours > theirs ? TEXT_WON : ours < theirs ? TEXT_LOST : TEXT_EVEN, {ours, theirs}));
    leave();
}

void LegendOfEmpireView::leave()
{
    if (!std::exchange(isLeaving_, true))
        pop();
}

void LegendOfEmpireView::left()
{
    model_.clear();
}

}
