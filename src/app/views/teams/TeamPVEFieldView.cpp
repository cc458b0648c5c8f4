#include "app/config/ConfigUtils.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/teamfight.h"
#include "app/manager/screens/teams.h"
#include "app/manager/texts.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/views/battle/BattleBG.h"
#include "app/views/common/BaseView.h"
#include "app/views/result/NewBattleResultPanel.h"
#include "app/views/teams/field.h"
#include "app/views/teams/texts.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"
#include "vz/Audio.h"
#include "vz/Effect.h"

namespace teams {

using vz::Size;
using vz::Vec2;
using FieldModel = TeamPVEFieldModel;

namespace {

constexpr float ROLES_LENGTH = 200; // from the middle to where somebody stands
constexpr float BAND = 200;         // the lower edge, with the heroes
constexpr float ICON = .6f;
constexpr int WALK = 1; // tag

}

/// Shows a team fight that the server has decided: three roads, turn by turn, one short duel for every fight.
class TeamPVEFieldView : public BaseView
{
public:
    TeamPVEFieldView(std::shared_ptr<const TeamFieldData> data, bool isGotoEnd)
        : data_(std::move(data)), isGotoEnd_(isGotoEnd), opensLog_(isGotoEnd)
    {}
    void build() override;
    void left() override;

private:
    enum Side { LEFT, RIGHT };
    LaneSlot& slot(Side side, int lane) { return slots_[side][lane]; }
    float rowOf(int lane) const { return size.h - static_cast<float>(lane + 1) * 120 - 50; }

    void start();
    void showFightProgress();
    void showSlots();
    void showPlayers();
    void showMonsters(bool slides);
    void showHeroes(LaneSlot& slot, Side side, int lane, const std::vector<HeroIcon::Data>& heroes);
    void nextTurn();
    void step();

    void duel(const msg::TeamLaneFight& fight);
    void push(const FieldModel::FightShowInfo& info);
    void endPush(const FieldModel::FightShowInfo& info);
    static void grey(LaneSlot& slot, const std::vector<int64_t>& order, float seconds);

    void showFinalResult();
    static void showSummary(LaneSlot& slot, const FieldModel::Summary& summary);
    void showResult();
    void showLog();
    void leave();

    std::shared_ptr<const TeamFieldData> data_;
    bool isGotoEnd_;
    bool opensLog_; // he has watched one of the fights, and may want another
    std::shared_ptr<FieldModel> model_;
    Node* field_ = nullptr; // everything that a new start makes anew
    LaneSlot slots_[2][FieldModel::LANES];
    FieldModel::GameState state_ = FieldModel::GAME_STATE_PREPARE;
};

static const vz::Shows<TeamPVEFieldView> shows{TEAM_FIELD_VIEW};

void TeamPVEFieldView::build()
{
    constexpr float HIGHER = 220;
    battle::BackgroundOptions ground{.id = data_->stageInfo->fight_bg()};
    add({.at = {0, HIGHER}, .z = -1}, vz::make<battle::BattleBGMultiLayer>(ground));
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::COMBAT_GENERIC);
    start();
}

void TeamPVEFieldView::left()
{
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_TRIAL);
}

/// Also when it is to be seen once more.
void TeamPVEFieldView::start()
{
    if (field_)
        field_->remove();
    model_ = std::make_shared<FieldModel>(data_);
    state_ = FieldModel::GAME_STATE_PREPARE;
    field_ = add<Node>({.anchor = {0, 0}}, size);
    showSlots();
    showPlayers();
    showMonsters(false);
    if (isGotoEnd_)
        return showFinalResult();
    auto skip = kit::button(
        *field_, {.at = {size.w / 2, size.h - 36}, .z = 20}, text(TEXT_SKIP), kit::ButtonKind::Small,
        [this] {
            isGotoEnd_ = true;
            start();
        },
        110);
    skip->opacity = .9f;
    showFightProgress();
    field_->everyFrame([this](float) { step(); });
}

void TeamPVEFieldView::showFightProgress()
{
    constexpr float BANNER = 1.5f;
    auto banner = field_->add<vz::Sprite>({.at = center() + Vec2{0, 100}, .z = 30}, "image/common/border/team_start_bg.png");
    banner->opacity = 0;
    banner->run(vz::fadeIn(.5f, vz::Ease::SineIn));
    auto title = field_->add<vz::Sprite>({.at = center() + Vec2{0, 100}, .z = 31, .scale = 2}, "image/common/other/fight_start.png");
    title->visible = false;
    title->run(vz::seq(vz::wait(.5f), vz::show(), vz::scaleTo(1, .5f, vz::Ease::BackOut)));
    field_->delay(BANNER, [this, banner, title] {
        banner->remove();
        title->remove();
        nextTurn();
    });
}

// --- who stands where

void TeamPVEFieldView::showSlots()
{
    auto band = field_->add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 5},
                                           "image/teamPVE/bottom_bg.png", Size{size.w, BAND});
    band->add<vz::Sprite>({.at = {size.w / 2 + 10, BAND / 2}}, "image/teamPVE/logo_vs.png")->size = {92, 76};
    for (auto side : {LEFT, RIGHT})
        for (int lane = 0; lane < FieldModel::LANES; lane++) {
            auto& own = slot(side, lane);
            own = {};
            float way = side == LEFT ? -1.f : 1.f;
            own.home = {size.w / 2 + way * ROLES_LENGTH, rowOf(lane)};
            own.card = field_->add<HeadCard>({.at = {side == LEFT ? 6 : size.w - 6, size.h - static_cast<float>(lane) * 106 - 54},
                                              .anchor = {side == LEFT ? 0.f : 1.f, .5f},
                                              .z = 6},
                                             side == LEFT ? HeadCard::Player : HeadCard::Monster);
        }
}

void TeamPVEFieldView::showHeroes(LaneSlot& slot, Side side, int lane, const std::vector<HeroIcon::Data>& heroes)
{
    constexpr float STEP = 65, WIDTH = 88;
    for (auto& [place, icon] : slot.heroes)
        icon->remove();
    slot.heroes.clear();
    int shown = 0;
    for (size_t place = 0; place < heroes.size(); place++) {
        if (!heroes[place].entry)
            continue;
        auto along = STEP * static_cast<float>(++shown);
        float x = side == LEFT ? size.w / 2 - 20 - along : size.w / 2 + 40 + along;
        slot.heroes[static_cast<int64_t>(place) + 1] =
            field_->add<HeroIcon>({.at = {x, 160 - 60 * static_cast<float>(lane)}, .anchor = {.5f, .5f}, .z = 7, .scale = ICON},
                                  heroes[place], WIDTH);
    }
}

void TeamPVEFieldView::showPlayers()
{
    constexpr int64_t TEXT_NO = 500000860, TEXT_MODEL = 500000581;
    for (int lane = 0; lane < FieldModel::LANES; lane++) {
        auto& own = slot(LEFT, lane);
        auto player = model_->player(lane);
        own.card->visible = player != nullptr;
        if (!player)
            continue;
        auto& info = player->info;
        own.card->fill({.avatar = info.avatar(), .frame = info.frame(), .level = info.level()}, player->name,
                       info.ability());
        std::vector<HeroIcon::Data> heroes;
        for (int64_t hero : info.lineups())
            heroes.push_back({.entry = hero});
        showHeroes(own, LEFT, lane, heroes);
        auto model = app.configUtils->getHeroModelInfo(info.model());
        if (!model) {
            toast(text(TEXT_NO) + std::to_string(info.model()) + text(TEXT_MODEL));
            continue;
        }
        own.figure = field_->add<Role>({.at = own.home, .z = lane + 1}, model->image(), .8f);
        own.figure->touchable = false;
        own.figure->faceAt(size.w);
        if (info.ghost_idx() > 0)
            own.figure->opacity = .6f;
    }
}

/// Of the turn that is played. Later ones come in from the right.
void TeamPVEFieldView::showMonsters(bool slides)
{
    constexpr float FROM = 300, TIME = .4f, TALLEST = 190;
    for (int lane = 0; lane < FieldModel::LANES; lane++) {
        auto& own = slot(RIGHT, lane);
        if (own.figure)
            own.figure->remove();
        own.figure = nullptr;
        auto monster = model_->monsterInLane(lane);
        auto [leader, group] = app.configUtils->getMaxClassNpcByGroupId(monster ? monster->groupId : 0);
        auto hero = leader ? app.configUtils->getHeroInfoByEntry(leader->hero_entry()) : nullptr;
        own.card->visible = hero != nullptr;
        std::vector<HeroIcon::Data> heroes;
        for (int i = 0; hero && i < group->npc_size(); i++) {
            auto npc = app.configUtils->getNpcInfoByNpcEntry(group->npc(i));
            heroes.push_back(npc ? HeroIcon::Data{.entry = npc->hero_entry(), .quality = npc->quality()} : HeroIcon::Data{});
        }
        showHeroes(own, RIGHT, lane, heroes);
        if (!hero)
            continue;
        own.card->fill({.avatar = hero->head_icon_id(), .level = leader->level(), .quality = leader->quality()},
                       text(hero->name()), group->ability());
        auto model = app.configUtils->getModelHeight(hero->image_id());
        float tall = model ? static_cast<float>(std::max<int64_t>(1, model->height_y())) : TALLEST;
        own.figure = field_->add<Role>({.at = own.home, .z = lane + 1}, hero->image_id(), .8f * std::min(1.f, TALLEST / tall));
        own.figure->touchable = false;
        own.figure->faceAt(0);
        if (!slides)
            continue;
        own.figure->position.x += FROM;
        own.figure->playAction("move");
        own.figure->run(vz::seq(vz::moveTo(own.home, TIME), vz::call([figure = own.figure] { figure->playAction("idle"); })),
                        WALK);
    }
}

// --- turn by turn

void TeamPVEFieldView::nextTurn()
{
    constexpr float ARRIVING = .8f;
    bool isFirst = model_->curTurn() == 0;
    model_->continueNextTurn();
    if (isFirst) {
        state_ = FieldModel::GAME_STATE_FIGHTING;
        return;
    }
    showMonsters(true);
    field_->delay(ARRIVING, [this] { state_ = FieldModel::GAME_STATE_FIGHTING; });
}

void TeamPVEFieldView::step()
{
    if (state_ != FieldModel::GAME_STATE_FIGHTING)
        return;
    bool isAnybody = false;
    for (int lane = 0; lane < FieldModel::LANES; lane++) {
        if (auto fight = model_->nextFight(lane))
            duel(*fight);
        auto player = model_->player(lane);
        isAnybody |= player && player->status == FieldModel::STATE_FIGHTING;
    }
    state_ = model_->getCurFightStatus();
    if (state_ == FieldModel::GAME_STATE_WIN_TURN)
        return nextTurn();
    // Records that lead nowhere end it too.
    if (state_ != FieldModel::GAME_STATE_FIGHTING || !isAnybody) {
        state_ = model_->data().result.win() ? FieldModel::GAME_STATE_WIN : FieldModel::GAME_STATE_LOSE;
        showResult();
    }
}

// --- a duel

namespace {

struct Push
{
    float way, seconds;
    vz::Ease ease;
};

/// The longer the fight was, the more often it turns.
std::vector<Push> pushesOf(float fightTime, bool isLeft)
{
    constexpr float SHORT = 1.2f, MEDIUM = 4, SHORTEST = .6f, SPEED = ROLES_LENGTH * 4 / 5 / SHORT;
    float way = isLeft ? 1.f : -1.f;
    if (fightTime <= SHORT) {
        float seconds = std::max(SHORTEST, fightTime);
        return {{way * SPEED * seconds, seconds, vz::Ease::Linear}};
    }
    if (fightTime <= MEDIUM)
        return {{-80 * way, .4f, vz::Ease::SineOut}, {240 * way, .8f, vz::Ease::QuadIn}};
    return {{80 * way, .4f, vz::Ease::SineOut}, {-160 * way, .6f, vz::Ease::SineOut}, {240 * way, .8f, vz::Ease::QuadIn}};
}

}

void TeamPVEFieldView::duel(const msg::TeamLaneFight& fight)
{
    constexpr float RUN_IN = .3f;
    auto info = FieldModel::getShowFightInfo(fight);
    model_->begin(fight);
    for (auto [side, lane] : {std::pair(LEFT, info.lane), std::pair(RIGHT, info.npc_line)}) {
        auto figure = slot(side, lane).figure;
        if (!figure)
            continue;
        float way = side == LEFT ? -1.f : 1.f;
        figure->position = {size.w / 2 + way * ROLES_LENGTH, rowOf(info.npc_line)};
        figure->visible = true;
        figure->playAction("move");
        figure->run(vz::moveTo({size.w / 2 + way * ROLES_LENGTH / 3, figure->position.y}, RUN_IN), WALK);
    }
    field_->delay(RUN_IN, [this, info] { push(info); });
}

void TeamPVEFieldView::push(const FieldModel::FightShowInfo& info)
{
    auto aim = field_->add<vz::Effect>({.at = {size.w / 2, rowOf(info.npc_line) + 40}, .z = 8}, "effects/zdfb_effect_a/skeleton");
    aim->play("effect", true);
    auto& left = slot(LEFT, info.lane);
    auto& right = slot(RIGHT, info.npc_line);
    auto pushes = pushesOf(info.fightTime, info.isLeft);
    float seconds = 0;
    for (auto& each : pushes)
        seconds += each.seconds;
    for (Node* moved : {static_cast<Node*>(left.figure), static_cast<Node*>(right.figure), static_cast<Node*>(aim)}) {
        std::vector<vz::ActionPtr> moves;
        for (auto& each : pushes)
            moves.push_back(vz::moveBy({each.way, 0}, each.seconds, each.ease));
        if (moved)
            moved->run(vz::sequence(std::move(moves)), WALK);
    }
    left.card->showHp(info.leftHP, info.leftHPMax, seconds);
    right.card->showHp(info.rightHP, info.rightHPMax, seconds);
    grey(left, info.left_order, seconds);
    grey(right, info.right_order, seconds);
    field_->delay(seconds, [this, info, aim] {
        aim->remove();
        endPush(info);
    });
}

/// One after the other, the last with the end of the push.
void TeamPVEFieldView::grey(LaneSlot& slot, const std::vector<int64_t>& order, float seconds)
{
    for (size_t i = 0; i < order.size(); i++)
        if (auto icon = slot.heroes.find(order[i]); icon != slot.heroes.end())
            icon->second->delay(seconds * static_cast<float>(i + 1) / static_cast<float>(order.size()),
                                [icon = icon->second] { icon->gray = true; });
}

void TeamPVEFieldView::endPush(const FieldModel::FightShowInfo& info)
{
    constexpr float RESULT = .4f, BACK = .25f;
    auto& left = slot(LEFT, info.lane);
    auto& right = slot(RIGHT, info.npc_line);
    auto& loser = info.isLeft ? right : left;
    auto& winner = info.isLeft ? left : right;
    if (loser.figure) {
        loser.figure->playAction("die", false);
        field_->add<vz::Effect>({.at = loser.figure->position + Vec2{0, 50}, .z = 8}, "effects/zdfb_effect_a_hit/skeleton")
            ->playAndLeave();
    }
    if (winner.figure)
        winner.figure->playAction("idle");
    field_->delay(RESULT, [this, &loser, &winner, lane = info.lane] {
        if (loser.figure)
            loser.figure->visible = false;
        if (winner.figure)
            winner.figure->run(vz::moveTo(winner.home, BACK), WALK);
        model_->dealAfterBattleEnd(lane);
    });
}

// --- the end

void TeamPVEFieldView::showSummary(LaneSlot& slot, const FieldModel::Summary& summary)
{
    constexpr float AT_ONCE = .1f;
    if (slot.figure && summary.leftHp)
        slot.figure->visible = *summary.leftHp > 0;
    slot.card->showHp(summary.leftHp.value_or(1), std::max<int64_t>(1, summary.maxHp), AT_ONCE);
    for (auto& [place, icon] : slot.heroes)
        icon->gray = summary.isOut(place);
}

void TeamPVEFieldView::showFinalResult()
{
    model_->goToLastTurn();
    showMonsters(false);
    for (int lane = 0; lane < FieldModel::LANES; lane++) {
        if (model_->player(lane))
            showSummary(slot(LEFT, lane), model_->summaryOf(lane));
        if (slot(RIGHT, lane).figure)
            showSummary(slot(RIGHT, lane),
                        model_->summaryOfMonster((model_->curTurn() - 1) * FieldModel::LANES + lane));
    }
    showResult();
}

void TeamPVEFieldView::showResult()
{
    auto& result = data_->result;
    const struct
    {
        const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes;
        bool isDouble;
    } LANES[] = {{result.prizes_up(), result.extra_up()},
                 {result.prizes_mid(), result.extra_mid()},
                 {result.prizes_down(), result.extra_down()}};
    FightEnd end{.fightType = FIGHT_TYPE_TEAM, .team = std::make_shared<FightEnd::Team>(), .leave = [this] { leave(); }};
    end.param = std::make_shared<FightParam>(FightParam{.stage_entry = data_->stageInfo->entry()});
    end.fightResults.emplace_back().set_result(result.win() ? FIGHT_WIN : FIGHT_FAIL);
    for (int lane = 0; lane < FieldModel::LANES; lane++)
        if (auto player = model_->player(lane)) {
            FightEnd::Team::Member member{.awards = prizesOf(LANES[lane].prizes), .isDouble = LANES[lane].isDouble};
            member.info.set_name(player->name);
            member.info.set_guid(player->info.player_guid());
            member.info.set_avatar(player->info.avatar());
            member.info.set_frame(player->info.frame());
            member.info.set_level(player->info.level());
            end.team->members.push_back(std::move(member));
        }
    end.team->report = [this] { showLog(); };
    end.team->replay = [this] {
        isGotoEnd_ = false;
        start();
    };
    field_->add<result::NewBattleResultPanel>({.anchor = {0, 0}, .z = 50}, std::move(end));
    if (std::exchange(opensLog_, false))
        showLog();
}

void TeamPVEFieldView::showLog()
{
    auto watch = [this](const msg::TeamLaneFight& fight) {
        FightParam like{.param = data_, .isReplay = true};
        app.roleModel->reportFight({fight.report_id()}, data_->stageInfo->entry(), like);
    };
    vz::make<FightLog>(model_, watch)->open(field_);
}

/// Who has won something of his own may choose a card on top of it.
void TeamPVEFieldView::leave()
{
    bool hasWon = false;
    auto& result = data_->result;
    for (auto& player : result.players()) {
        auto& prizes = player.player_idx() == 0   ? result.prizes_up()
                       : player.player_idx() == 1 ? result.prizes_mid()
                                                  : result.prizes_down();
        hasWon |= app.roleModel->equalGuid(player.player_guid()) && !prizes.empty();
    }
    if (data_->isFromRecord || !hasWon)
        return app.scene->popView();
    field_->add<CardChoice>({.anchor = {0, 0}, .z = 60}, model_, [] { app.scene->popView(); });
}

}
