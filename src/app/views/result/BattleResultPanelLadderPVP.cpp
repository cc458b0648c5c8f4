#include "app/views/result/BattleResultPanelLadderPVP.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/result/TeamAfterFight.h"
#include "app/views/result/sharing.h"
#include "table/contests.pb.h"
#include "vz/Audio.h"
#include "vz/Stage.h"
#include "vz/Text.h"
#include <charconv>
#include <fmt/ranges.h>

namespace result {

using vz::Size;
using vz::Vec2;

namespace {

const msg::FightTeamInfo& teamOf(const msg::FightArg& fight, int side)
{
    auto& teams = side == 0 ? fight.attackers() : fight.defenders();
    return teams.empty() ? msg::FightTeamInfo::default_instance() : teams[0].team_info();
}

int64_t numberOf(std::string_view text)
{
    int64_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

constexpr const char* CUP = "ui/res_honour";

enum Field { ROLE, DISTRICT, GRADE, POINTS, POINTS_BEFORE, FIELDS }; // of a side in a shared fight's text

/// Whether a side of the text belongs to this team.
bool isAbout(const std::vector<std::string>& fields, const msg::FightTeamInfo& team)
{
    return fields[ROLE] == std::to_string(team.refer()) && fields[DISTRICT] == std::to_string(team.district());
}

LadderResultSide resultOf(const msg::FightTeamInfo& team, const std::vector<std::string>& fields)
{
    bool isViewer = team.name().empty(); // a fight's message may leave out the name of the player to whom it is sent
    return {.nickname = isViewer ? app.role().getNickName() : team.name(),
            .face = {team.avatar(), team.frame(), team.level()},
            .grade = numberOf(fields[GRADE]),
            .new_point = numberOf(fields[POINTS]),
            .old_point = numberOf(fields[POINTS_BEFORE])};
}

}

std::string ladderScore(const msg::FightArg& fight, const msg::RealtimeFinishNotify& result)
{
    std::vector<std::string> groups;
    for (int side = 0; side < 2; side++) {
        auto& team = teamOf(fight, side);
        std::string standing = "||"; // grade, points and points before, if they aren't known
        if (side < result.points_size()) {
            auto& points = result.points(side);
            standing = fmt::format("{}|{}|{}", points.grade(), points.point(), points.point() - points.point_change());
        }
        groups.push_back(fmt::format("{}|{}|{}", team.refer(), team.district(), standing));
    }
    return fmt::format("{}", fmt::join(groups, ","));
}

std::array<std::optional<LadderResultSide>, 2> ladderSides(const msg::FightArg& fight, const std::string& score)
{
    std::array<std::optional<LadderResultSide>, 2> sides;
    for (auto& group : vz::split(score, ",")) {
        auto fields = vz::split(group, "|");
        if (fields.size() < FIELDS)
            continue;
        for (int side = 0; side < 2; side++) {
            auto& team = teamOf(fight, side);
            if (isAbout(fields, team))
                sides[static_cast<size_t>(side)] = resultOf(team, fields);
        }
    }
    return sides;
}

BattleResultPanelLadderPVP::BattleResultPanelLadderPVP(FightEnd end) : Node(vz::Stage::get().size), end_(std::move(end))
{
    touchable = true;
    bool isReplay = end_.isReporter;
    if (!isReplay) // only a live fight changes the player's points
        live_ = dynamic_cast<const msg::RealtimeFinishNotify*>(end_.serverResult.get());
}

void BattleResultPanelLadderPVP::build()
{
    vz::Audio::get().playMusic("");
    vz::playButtonSound(end_.isWin() ? UI_EFFECT_MUSIC::VICTORY : UI_EFFECT_MUSIC::FAILURE);
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x0c0a28, 150));
    content_ = add<Node>({.at = center(), .anchor = {.5f, .5f}}, Size{600, 640});
    live_ ? createLive() : createReport();
    createButtons();
}

void BattleResultPanelLadderPVP::createEmblem(bool isWin)
{
    Vec2 at{content_->size.w / 2, 540};
    if (isWin) {
        auto rays = content_->add<vz::Sprite>({.at = at, .z = -1, .scale = 2.6f}, "ui/fx_rays");
        rays->blend = vz::Blend::Add;
        rays->opacity = .2f;
        rays->run(vz::forever(vz::rotateBy(360, 40)));
    }
    auto title = content_->add<vz::Sprite>({.at = at}, isWin ? "image/common/other/battle_success_new.png"
                                                             : "image/battleResult/result_top_bg_fail.png");
    title->add<vz::Sprite>({.at = title->center() - Vec2{0, 9}}, isWin ? "word/victory" : "word/defeat");
}

void BattleResultPanelLadderPVP::createLive()
{
    constexpr float RIBBON = 420; // width of the widest part in the middle; the heroes stand beside it
    addHeroesOnBothSides(*this, end_, RIBBON);
    createEmblem(end_.isWin());
    if (live_->points_size() < 2) // then only the outcome is known
        return;
    auto& points = live_->points(0); // the player's own; the opponent's come second
    auto grade = app.configUtils->row<table::RealtimeInfo>(points.grade());
    int64_t badge = grade ? std::max<int64_t>(1, grade->icon()) : 1;
    auto emblem =
        content_->add<vz::Sprite>({.at = {300, 380}}, fmt::format("image/ladderPVP/title/title_{}.png", badge));
    emblem->size = {150, 150};
    if (grade)
        kit::label(*content_, {.at = {300, 284}}, text(grade->name()), style::LABEL.sized(22).colored(colors::GOLD));

    auto change = fmt::format("{}{}", points.point_change() > 0 ? "+" : "", points.point_change());
    if (end_.isWin() && points.win_streak_point() > 0)
        change += fmt::format("(+{})", points.win_streak_point());
    auto ribbon = content_->add<vz::NinePatch>({.at = {300, 232}}, "ui/ribbon_toast", Size{RIBBON, 60});
    kit::price(*ribbon, {.at = ribbon->center(), .anchor = {.5f, .5f}}, CUP, change,
               style::LABEL.sized(28).colored(end_.isWin() ? colors::YELLOW : colors::RED));
}

void BattleResultPanelLadderPVP::createReport()
{
    createEmblem(/*isWin=*/true);                                // the winner stands below it
    auto score = std::any_cast<std::string>(&end_.param->param); // came with the shared fight
    auto sides = ladderSides(end_.param->fight_arg, score ? *score : "");
    auto& winner = sides[end_.isWin() ? 0 : 1];
    auto& loser = sides[end_.isWin() ? 1 : 0];
    if (winner) {
        content_->add<PlayerHeadIcon>({.at = {220, 410}}, winner->face, 96.f);
        kit::label(*content_, {.at = {290, 410}, .anchor = {0, .5f}}, winner->nickname, style::LABEL.sized(24));
        createScoreNode(*winner, 310);
    }
    if (loser)
        createScoreNode(*loser, 246);
}

void BattleResultPanelLadderPVP::createScoreNode(const LadderResultSide& side, float y)
{
    int64_t change = side.new_point - side.old_point;
    auto row = content_->add<vz::NinePatch>({.at = {300, y}}, "ui/inset", Size{420, 54});
    kit::label(*row, {.at = {22, 27}, .anchor = {0, .5f}}, side.nickname, style::LABEL.sized(20))->shrinkTo(230, 12);
    kit::price(*row, {.at = {290, 27}, .anchor = {0, .5f}}, CUP, std::to_string(change),
               style::LABEL.sized(24).colored(change > 0 ? colors::YELLOW : colors::RED));
}

void BattleResultPanelLadderPVP::createButtons()
{
    float x = live_ ? 410 : 300;
    if (live_)
        kit::button(*content_, {.at = {190, 120}}, text(WORD_SHARE), kit::ButtonKind::Blue, [this] { share(); });
    auto leave = kit::button(*content_, {.at = {x, 120}}, text(WORD_ALL_RIGHT), kit::ButtonKind::Yellow, end_.leave);
    onBackKey(*leave, [leave] { leave->click(); });
}

void BattleResultPanelLadderPVP::share()
{
    auto& defender = end_.names[1];
    shareFight(end_, NOTICE_FIGHT_TYPE_RT, defender, {ladderScore(end_.param->fight_arg, *live_)});
}

}
