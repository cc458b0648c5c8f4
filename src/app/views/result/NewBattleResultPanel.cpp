#include "app/views/result/NewBattleResultPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/profile.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/views/common/Item.h"
#include "app/views/result/StatisticsPanel.h"
#include "app/views/result/sharing.h"
#include "message/bounty.pb.h"
#include "message/campaign.pb.h"
#include "message/championship.pb.h"
#include "message/guildboss.pb.h"
#include "table/contests.pb.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/player.pb.h"
#include "table/stages.pb.h"
#include "table/towers.pb.h"
#include "vz/Stage.h"

namespace result {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size CONTENT{600, 640};
constexpr float MIDDLE = CONTENT.w / 2;
constexpr float STEP = .1f, FADE = .3f;

enum Text : int64_t {
    TEXT_REPORT = 1051,
    TEXT_SHARE = 2609,
    TEXT_AGAIN = 2610,
    TEXT_REWARDS = 2612,
    TEXT_ADVICE = 2614,
    TEXT_NO_PRIZES = 2615,
    TEXT_POINTS_WON = 2616,
    TEXT_DAMAGE_DONE = 2617,
    TEXT_RANK = 2618,
    TEXT_POINTS = 2619,
    TEXT_UNCHANGED = 2622,
    TEXT_MATCH_POINTS = 2623,
    TEXT_MOST = 2640,
    TEXT_POWER_HELP = 2670,
    TEXT_SHARE_OF_DAMAGE = 2674,
    TEXT_STAR_CONDITION = 2676, // then those of one, two and three stars
    TEXT_DAMAGE = 2728,
    TEXT_CONTINUE = 48228,
    TEXT_STATISTICS = 48239,
    TEXT_LEVEL = 91100491,
};

int64_t whole(const vz::Json& record, const char* name)
{
    return static_cast<int64_t>(vz::numberIn(record, name));
}

}

NewBattleResultPanel::NewBattleResultPanel(FightEnd end)
    : Node(vz::Stage::get().size), end_(std::move(end)), extra_(end_.param->resultExtraData)
{
    touchable = true;
}

bool NewBattleResultPanel::isOf(std::initializer_list<int> types) const
{
    return std::ranges::find(types, end_.fightType) != types.end();
}

void NewBattleResultPanel::build()
{
    keepExtraData();
    add<vz::Shade>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x0c0a28, isOfTeams() ? 190 : 130));
    // The field stays in sight beside it.
    float x = isSpecial() || isOfTeams() ? size.w / 2 : end_.isWin() ? size.w - MIDDLE + 14 : MIDDLE - 14;
    content_ = add<Node>({.at = {x, size.h / 2}, .anchor = {.5f, .5f}}, CONTENT);
    vz::playButtonSound(isSpecial()    ? UI_EFFECT_MUSIC::FINISH
                        : end_.isWin() ? UI_EFFECT_MUSIC::VICTORY
                                       : UI_EFFECT_MUSIC::FAILURE);
    createTitle();
    createContent();
    createButtons();
    delay(STEP * static_cast<float>(parts_) + FADE, [this] {
        if (onShown)
            onShown();
    });
}

/// What the server's answer said of this mode stays with the fight: who sees it again sees the same.
void NewBattleResultPanel::keepExtraData()
{
    if (!extra_.is_null())
        return;
    extra_ = vz::Json::object();
    auto keepStage = [this](auto& reply) {
        extra_ = {{"old_level", reply.old_level() ? reply.old_level() : app.roleModel->getRoleLevel()},
                  {"old_exp", reply.old_exp()},
                  {"add_xp", reply.add_xp()}};
    };
    auto reply = end_.serverResult.get();
    if (auto stage = dynamic_cast<const msg::StageCompletedRes*>(reply))
        keepStage(*stage);
    else if (auto daily = dynamic_cast<const msg::DailyStageCompletedRes*>(reply))
        keepStage(*daily);
    else if (auto bounty = dynamic_cast<const msg::BountyFightFinishRes*>(reply))
        extra_ = {
            {"now_point", bounty->now_point()}, {"add_point", bounty->add_point()}, {"quality", bounty->quality()}};
    else if (auto boss = dynamic_cast<const msg::GveFightCompletedRes*>(reply))
        extra_ = {{"damage_per", boss->damage_per()}};
    else if (auto match = dynamic_cast<const msg::ChampionshipFightRes*>(reply); match && match->has_player())
        if (auto before = std::any_cast<ChampionshipFightParam>(&end_.param->param))
            extra_ = {{"old_level", before->old_level},
                      {"old_score", before->old_score},
                      {"new_level", std::max<int64_t>(1, match->player().score_level())},
                      {"new_score", match->player().score()}};
}

void NewBattleResultPanel::fadeIn(vz::Node& part, std::function<void()> then)
{
    part.opacity = 0;
    part.run(
        vz::seq(vz::wait(STEP * static_cast<float>(parts_++)), vz::fadeIn(FADE), vz::call([then = std::move(then)] {
                    if (then)
                        then();
                })));
}

void NewBattleResultPanel::createTitle()
{
    if (end_.isWin() || isSpecial()) {
        auto rays = content_->add<vz::Sprite>({.at = {MIDDLE, 500}, .z = -1, .scale = 2.6f}, "ui/fx_rays");
        rays->blend = vz::Blend::Add;
        rays->opacity = .2f;
        rays->run(vz::forever(vz::rotateBy(360, 40)));
    }
    auto title =
        content_->add<vz::Sprite>({.at = {MIDDLE, 562}}, isSpecial()    ? "image/common/other/battle_over_new.png"
                                                         : end_.isWin() ? "image/common/other/battle_success_new.png"
                                                                        : "image/battleResult/result_top_bg_fail.png");
    title->add<vz::Sprite>({.at = title->center() + Vec2{0, 4}}, isSpecial()    ? "word/over"
                                                                 : end_.isWin() ? "word/victory"
                                                                                : "word/defeat");
    title->scale = {0, 0};
    title->run(vz::scaleTo(1, .5f, vz::Ease::BackOut));
    parts_ = 4;
}

void NewBattleResultPanel::createContent()
{
    if (isSpecial()) {
        createSpecialUI();
        createRewards(end_.prizes);
        return;
    }
    if (end_.fightType == FIGHT_TYPE_MATCH)
        return createMeleeShow();
    if (end_.fightType == FIGHT_TYPE_TOPFIGHT)
        return createTopFightResult();
    if (end_.fightType == FIGHT_TYPE_HALVANE)
        return createHalvaneResult();
    if (!end_.isWin())
        return createFailUI();

    switch (end_.fightType) {
    case FIGHT_TYPE_LEVEL:
        createStars();
        createExpProgress();
        createRewards(end_.prizes);
        break;
    case FIGHT_TYPE_DAILY_STAGE:
    case FIGHT_TYPE_TRANSPORT:
        createExpProgress();
        createRewards(end_.prizes, !extra_.contains("old_level"));
        break;
    case FIGHT_TYPE_ARENA:
        createArenaShow();
        break;
    case FIGHT_TYPE_BOUNTY:
        createBountyShow();
        break;
    case FIGHT_TYPE_TEAM:
        createTeamRewards();
        break;
    case FIGHT_TYPE_GOLD:
    case FIGHT_TYPE_MEDI:
    case FIGHT_TYPE_FEMAL_HERO:
    case FIGHT_TYPE_MAN_HERO:
        break;
    default:
        createRewards(end_.prizes, true);
    }
}

// --- the buttons

bool NewBattleResultPanel::isStoryStage() const
{
    return app.configUtils->getStoryStageInfoConfigByEntry(end_.param->stage_entry);
}

bool NewBattleResultPanel::canShare() const
{
    if (end_.param->isShare || !end_.isWin() || isSpecial() || isOfTeams() ||
        isOf({FIGHT_TYPE_GOLD, FIGHT_TYPE_MEDI, FIGHT_TYPE_FEMAL_HERO, FIGHT_TYPE_MAN_HERO, FIGHT_TYPE_PK,
              FIGHT_TYPE_TOWER, FIGHT_TYPE_MINE_PVE, FIGHT_TYPE_MINE_PVP, FIGHT_TYPE_HALVANE_ONE_TURN}))
        return false;
    bool isStored = std::ranges::any_of(end_.fightResults, [](auto& result) { return !result.reporter_id().empty(); });
    return end_.fightType != FIGHT_TYPE_LEVEL || !isStoryStage() || isStored;
}

void NewBattleResultPanel::createButtons()
{
    constexpr int64_t STATISTICS_FROM = 9;
    struct Entry
    {
        int64_t title;
        std::function<void()> click;
    };
    std::vector<Entry> row;
    if (canShare())
        row.push_back({TEXT_SHARE, [this] { share(); }});
    if (end_.team)
        row.push_back({TEXT_REPORT, end_.team->report});
    row.push_back({TEXT_AGAIN, [this] { replay(); }});
    if (!end_.team && !isStoryStage() && app.roleModel->getRoleLevel() >= STATISTICS_FROM)
        row.push_back({TEXT_STATISTICS, [this] { vz::make<StatisticsPanel>(end_)->open(this); }});

    constexpr float WIDTH = 146;
    float x = MIDDLE - WIDTH * static_cast<float>(row.size() - 1) / 2;
    for (auto& [title, click] : row) {
        staged(kit::button(*content_, {.at = {x, 160}}, text(title), kit::ButtonKind::Small, click));
        x += WIDTH;
    }
    auto leave = staged(
        kit::button(*content_, {.at = {MIDDLE, 76}}, text(TEXT_CONTINUE), kit::ButtonKind::Yellow, end_.leave, 214));
    onBackKey(*leave, [leave] { leave->click(); });
}

std::string NewBattleResultPanel::defenderName() const
{
    auto& tables = *app.configUtils;
    if (end_.fightType == FIGHT_TYPE_LEVEL)
        if (auto stage = tables.getStageInfoByEntry(end_.param->stage_entry))
            return text(stage->name());
    if (end_.fightType == FIGHT_TYPE_DAILY_STAGE)
        if (auto stage = tables.getDailyStageInfoByEntry(end_.param->stage_entry))
            return text(stage->name());
    if (end_.fightType == FIGHT_TYPE_DUNGEON)
        if (auto step = tables.getDungeonProgressInfo(extra_.value("dungeon_entry", int64_t{0})))
            return text(step->name());
    return end_.names[1];
}

void NewBattleResultPanel::share()
{
    static const std::map<int64_t, int64_t> NOTICES{
        {FIGHT_TYPE_LEVEL, NOTICE_ENTRY_LEVEL_REPORT},         {FIGHT_TYPE_DAILY_STAGE, NOTICE_ENTRY_DAILY_REPORT},
        {FIGHT_TYPE_TRANSPORT, NOTICE_ENTRY_TRANSPORT_REPORT}, {FIGHT_TYPE_ARENA, NOTICE_ENTRY_ARENA_REPORT},
        {FIGHT_TYPE_MATCH, NOTICE_ENTRY_MELEE_REPORT},         {FIGHT_TYPE_TEMPLE, NOTICE_ENTRY_PAGODA_REPORT},
        {FIGHT_TYPE_BOUNTY, NOTICE_ENTRY_BOUNTY_REPORT},       {FIGHT_TYPE_DUNGEON, NOTICE_ENTRY_DUNGEON_REPORT},
        {FIGHT_TYPE_TOPFIGHT, NOTICE_ENTRY_TOPFIGHT_REPORT}};
    if (auto notice = NOTICES.find(end_.fightType); notice != NOTICES.end())
        shareFight(end_, notice->second, defenderName());
}

void NewBattleResultPanel::replay()
{
    if (end_.team) {
        if (end_.team->replay)
            end_.team->replay();
        return;
    }
    auto& param = *end_.param;
    param.isReplay = true;
    if (end_.isReporter)
        return app.scene->openView(BATTLE_VIEW, std::make_shared<FightParam>(param));
    std::vector<std::string> reports;
    for (auto& result : end_.fightResults)
        reports.push_back(result.reporter_id());
    if (std::ranges::any_of(reports, [](auto& id) { return !id.empty(); }))
        app.roleModel->reportFight(reports, param.stage_entry, param);
    else if (end_.fightType == FIGHT_TYPE_LEVEL && isStoryStage())
        app.roleModel->replayFight(end_.fightResults, param);
}

// --- what each kind of fight tells

void NewBattleResultPanel::caption(int64_t textId, float y)
{
    auto plate = staged(content_->add<vz::NinePatch>({.at = {MIDDLE, y}}, "ui/name", Size{230, 38}));
    kit::label(*plate, {.at = plate->center()}, text(textId), style::LABEL.sized(20));
    plate->gray = !end_.isWin() && !isSpecial();
}

void NewBattleResultPanel::createStars()
{
    constexpr float WIDTH = 92;
    auto row = staged(content_->add<Node>({.at = {MIDDLE, 452}}));
    int stars = static_cast<int>(std::clamp<int64_t>(end_.star(), 1, 3));
    for (int i = 0; i < 3; i++) {
        bool isMiddle = i == 1;
        Vec2 at{WIDTH * static_cast<float>(i - 1), isMiddle ? 10.f : 0};
        float side = isMiddle ? 110 : 88;
        row->add<vz::Sprite>({.at = at}, "ui/star_big_off")->size = {side, side};
        if (i >= stars)
            continue;
        auto star = row->add<vz::Sprite>({.at = at, .z = 1}, "ui/star_big_on");
        star->size = {side, side};
        star->opacity = 0;
        star->scale = {2.4f, 2.4f};
        star->run(vz::seq(vz::wait(.4f * static_cast<float>(i + 1)),
                          vz::call([] { vz::playButtonSound(UI_EFFECT_MUSIC::STAR); }),
                          vz::spawn(vz::fadeIn(.1f), vz::scaleTo(1, .2f, vz::Ease::BackOut))));
    }
    if (!isStoryStage())
        staged(kit::label(*content_, {.at = {MIDDLE, 386}},
                          text(TEXT_STAR_CONDITION) + text(TEXT_STAR_CONDITION + stars), style::LABEL));
}

/// From the level before, through every new one, to where the player is now.
void NewBattleResultPanel::createExpProgress()
{
    if (!extra_.contains("old_level"))
        return;
    constexpr float EMPTY = 5; // a new level isn't quite empty
    auto needOf = [this](int64_t level) -> int64_t {
        if (end_.fightType == FIGHT_TYPE_TRANSPORT) {
            auto row = app.configUtils->getTransportLevelConfig(level + 1);
            return row ? row->exp() : 0;
        }
        auto row = app.configUtils->getPlayerInfo(level);
        return row ? row->need_exp() : 0;
    };
    auto valueOf = [&](int64_t level, int64_t exp, bool isEnd) {
        int64_t need = needOf(level);
        float part = need > 0 ? static_cast<float>(exp) / static_cast<float>(need) : 0;
        bool isMost = isEnd && level >= app.configUtils->getPlayerMaxLevel();
        return static_cast<float>(level) * 100 + (isMost ? 100 * part : EMPTY + (100 - EMPTY) * part);
    };
    int64_t old = whole(extra_, "old_level"), gain = whole(extra_, "add_xp"), level = old,
            exp = whole(extra_, "old_exp") + gain;
    while (gain > 0 && needOf(level) > 0 && exp >= needOf(level))
        exp -= needOf(level++);

    float from = valueOf(old, whole(extra_, "old_exp"), false), to = valueOf(level, exp, true);
    auto base = static_cast<float>(old) * 100;
    auto row = content_->add<Node>({.at = {MIDDLE, 346}});
    auto name = [](int64_t level) { return text(TEXT_LEVEL) + std::to_string(level); };
    auto label = kit::label(*row, {.at = {-148, 0}, .anchor = {1, .5f}}, name(old), style::LABEL.sized(21));
    auto bar = kit::bar(*row, {}, kit::Bar::Experience, {276, 22});
    bool isMost = old >= app.configUtils->getPlayerMaxLevel();
    bar->setPercent(isMost ? 0 : from - base);
    if (isMost)
        kit::label(*row, {.z = 2}, text(TEXT_MOST), style::LABEL.sized(16));
    auto gained =
        kit::label(*row, {.at = {148, 0}, .anchor = {0, .5f}}, "", style::LABEL.sized(21).colored(colors::GREEN4));
    staged(row, [=] {
        if (gain == 0)
            return;
        float seconds = (to - from) / 100;
        bar->runLaps(from - base, to - base, 100, [label, name, old](int lap) { label->setText(name(old + lap)); });
        gained->run(vz::tween(std::max(.1f, seconds - .1f), [gained, gain](Node&, float part) {
            gained->setText(fmt::format("+{:.0f}", static_cast<float>(gain) * part));
        }));
    });
}

void NewBattleResultPanel::createRewards(const Prizes& given, bool isHigher)
{
    constexpr size_t SHOWN = 5;
    constexpr int64_t EXTRA = 2;
    constexpr float WIDTH = 94, SIDE = 84;
    float y = isHigher ? 330 : 262;
    if (isHigher)
        caption(TEXT_REWARDS, y + 84);
    auto band = staged(content_->add<vz::NinePatch>({.at = {MIDDLE, y}}, "ui/ribbon_toast", Size{520, 118}));
    if (given.empty()) {
        kit::label(*band, {.at = band->center()}, text(TEXT_NO_PRIZES), style::LABEL);
        return;
    }
    // What came on top stands first.
    Prizes prizes;
    for (auto& prize : given)
        prizes.insert(prize.extra() == EXTRA ? prizes.begin() : prizes.end(), prize);
    size_t shown = std::min(prizes.size(), SHOWN);
    float scale =
        prizes.size() > SHOWN ? static_cast<float>(SHOWN) / static_cast<float>(std::min<size_t>(prizes.size(), 8)) : 1;
    shown = std::min<size_t>(prizes.size(), 8);
    float x = band->center().x - WIDTH * scale * static_cast<float>(shown - 1) / 2;
    for (size_t i = 0; i < shown; i++, x += WIDTH * scale)
        band->add({.at = {x, band->center().y}, .anchor = {.5f, .5f}}, itemOf(prizes[i], SIDE * scale));
}

void NewBattleResultPanel::valueRow(float y, int64_t value, const std::string& gain)
{
    auto row = staged(content_->add<Node>({.at = {MIDDLE, y}}));
    auto number = kit::label(*row, {.anchor = {0, .5f}}, std::to_string(value), style::LABEL.sized(28));
    auto more = kit::label(*row, {.anchor = {0, .5f}}, gain, style::LABEL.sized(21).colored(colors::GREEN4));
    float width = number->size.w + 12 + more->size.w;
    number->position.x = -width / 2;
    more->position.x = number->size.w + 12 - width / 2;
}

void NewBattleResultPanel::createArenaShow()
{
    if (!extra_.contains("rank"))
        return createRewards({}, true);
    caption(TEXT_RANK, 420);
    int64_t up = whole(extra_, "rank_up");
    valueRow(372, whole(extra_, "rank"), up ? fmt::format("({} ↑)", up) : fmt::format("({})", text(TEXT_UNCHANGED)));
    caption(TEXT_POINTS, 316);
    valueRow(268, whole(extra_, "score"), fmt::format("(+{})", whole(extra_, "score_add")));
}

void NewBattleResultPanel::createBountyShow()
{
    caption(TEXT_POINTS, 440);
    valueRow(394, whole(extra_, "now_point"), fmt::format("(+{})", whole(extra_, "add_point")));
    auto row = app.configUtils->getBountyConfigByEntry(whole(extra_, "quality"));
    if (!row)
        return;
    Prizes prizes;
    for (auto drop : app.configUtils->getRewardsByDropId(row->drop())) {
        auto& prize = prizes.emplace_back();
        prize.set_category(TYPE_ITEM);
        prize.set_refer(drop->item_id());
        prize.set_amount(drop->amount());
    }
    createRewards(prizes);
}

void NewBattleResultPanel::createMeleeShow()
{
    auto side = [this](const char* name, const char* base, const char* add, float x) {
        auto column = staged(content_->add<Node>({.at = {MIDDLE + x, 350}}));
        kit::label(*column, {.at = {0, 34}}, vz::textIn(extra_, name), style::LABEL.sized(22))->shrinkTo(210, 12);
        kit::label(*column, {.at = {0, -14}}, std::to_string(whole(extra_, base) + whole(extra_, add)),
                   style::TITLE.sized(36).colored(colors::GOLD));
    };
    caption(TEXT_MATCH_POINTS, 430);
    side("attackName", "attackBaseNum", "attackAddNum", -125);
    staged(kit::label(*content_, {.at = {MIDDLE, 350}}, "VS", style::TITLE.sized(26).colored(colors::GOLD)));
    side("defendName", "defendBaseNum", "defendAddNum", 125);
}

/// A boss isn't beaten but hurt.
void NewBattleResultPanel::createSpecialUI()
{
    double damage = 0;
    for (auto& result : end_.fightResults) {
        for (auto& unit : result.attacker_stats())
            damage += unit.damage();
        damage += result.attacker_team_stats().damage();
    }
    auto counts = [this](float y, const std::string& before, double number, const vz::TextStyle& look) {
        auto label = kit::label(*content_, {.at = {MIDDLE, y}}, before + "0", look);
        staged(label, [label, before, number] {
            label->run(vz::tween(.5f, [label, before, number](Node&, float part) {
                label->setText(fmt::format("{}{:.0f}", before, std::floor(number * part)));
            }));
        });
    };
    if (end_.param->points) {
        counts(430, text(TEXT_POINTS_WON), static_cast<double>(*end_.param->points), style::LABEL.sized(23));
        counts(392, text(TEXT_DAMAGE_DONE), damage, style::LABEL.sized(23));
        return;
    }
    caption(TEXT_DAMAGE, 440);
    counts(396, "", damage, style::TITLE.sized(32).colored(colors::GOLD));
    if (int64_t share = whole(extra_, "damage_per"); share > 0)
        staged(kit::label(*content_, {.at = {MIDDLE, 356}},
                          text(TEXT_SHARE_OF_DAMAGE, {fmt::format("{:g}", static_cast<double>(share) / 100)}),
                          style::LABEL.colored(colors::GREEN4)));
}

/// How to come back stronger.
void NewBattleResultPanel::createFailUI()
{
    staged(kit::label(*content_, {.at = {MIDDLE, 430}}, text(TEXT_ADVICE), style::LABEL.sized(20)));
    auto tip = staged(content_->add<vz::Button>(
        {.at = {MIDDLE, 330}},
        vz::Button::Options{.picture = "image/common/border/quality_1.png", .size = {100, 100}}));
    auto function = app.configUtils->getFunctionByEntry(FUNCTION_CULTIVATE_HELP);
    auto icon =
        tip->face()->add<vz::Sprite>({.at = tip->face()->center()}, fmt::format("image/configImage/functionIcon/{}.png",
                                                                                function ? function->icon() : 0));
    icon->size = {76, 76};
    kit::label(*tip, {.at = {50, -18}}, text(TEXT_POWER_HELP), style::LABEL.sized(19));
    tip->onClick = [] { app.scene->openPanel(POWER_HELP_PANEL); };
}

}
