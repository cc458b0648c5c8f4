#include "app/views/teams/results.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/teamfight.h"
#include "app/rules/teams.h"
#include "app/views/common/Item.h"
#include "app/views/teams/texts.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/stages.pb.h"
#include "vz/Json.h"
#include "vz/RichText.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace teams {

using vz::Size;
using vz::Vec2;

LanePrizes prizesOfLane(const msg::TeamFightResult& result, int64_t lane)
{
    switch (lane) {
    case 0:
        return {result.prizes_up(), result.extra_up()};
    case 1:
        return {result.prizes_mid(), result.extra_mid()};
    default:
        return {result.prizes_down(), result.extra_down()};
    }
}

FightEnd endOf(const TeamFieldData& data, const std::vector<const msg::TeamFightPlayer*>& players)
{
    FightEnd end{.fightType = FIGHT_TYPE_TEAM, .team = std::make_shared<FightEnd::Team>()};
    end.param = std::make_shared<FightParam>(FightParam{.stage_entry = data.stageInfo->entry()});
    end.fightResults.emplace_back().set_result(data.result.win() ? FIGHT_WIN : FIGHT_FAIL);
    for (size_t lane = 0; lane < players.size(); lane++) {
        auto player = players[lane];
        if (!player)
            continue;
        auto [prizes, isDouble] = prizesOfLane(data.result, static_cast<int64_t>(lane));
        FightEnd::Team::Member member{.awards = prizesOf(prizes), .isDouble = isDouble};
        member.info.set_name(nameOf(*player));
        member.info.set_guid(player->player_guid());
        member.info.set_avatar(player->avatar());
        member.info.set_frame(player->frame());
        member.info.set_level(player->level());
        end.team->members.push_back(std::move(member));
    }
    return end;
}

// --- the cards

CardChoice::CardChoice(std::shared_ptr<TeamPVEFieldModel> model, std::function<void()> done)
    : Node(vz::Stage::get().size), model_(std::move(model)), done_(std::move(done))
{
    touchable = true;
}

void CardChoice::build()
{
    constexpr Size CARD{170, 224};
    constexpr float STEP = 214;
    add<vz::ColorRect>({.anchor = {0, 0}, .z = -1}, size, vz::Color(0x0c0a28, 170));
    onBackKey(*this, [] {}); // the back key mustn't skip the prize
    kit::label(*this, {.at = center() + Vec2{0, 190}}, text(TEXT_CHOOSE_CARD), style::TITLE);
    for (int i = 0; i < TEAM_CARDS; i++) {
        auto card = add<vz::Button>(
            {.at = center() + Vec2{STEP * static_cast<float>(i - 1), 0}},
            vz::Button::Options{.picture = "ui/flip_back", .size = CARD, .sound = UI_EFFECT_MUSIC::UI_CARD_A});
        card->onClick = [this, i] {
            if (!std::exchange(isChosen_, true))
                model_->openCard(i);
        };
        cards_.push_back(card);
    }
    listen(model_->events, TeamPVEFieldModel::TEAM_PVE_CARD_OPEN, &CardChoice::turn);
    listen(model_->events, TeamPVEFieldModel::TEAM_PVE_NO_CARD, [this] { done_(); }); // the server has refused it
}

static void showPrize(vz::Button& card, const msg::ClientPrizeEntry& prize, bool isMine)
{
    int64_t quality = displayInfo(prize).quality;
    card.setPicture(fmt::format("ui/card_ground_{}", quality));
    card.face()->add<vz::NinePatch>({.at = card.center()}, fmt::format("ui/card_hero_{}", quality), card.size);
    card.face()->add({.at = card.center() + Vec2{0, 14}, .anchor = {.5f, .5f}}, itemOf(prize, 96));
    kit::label(*card.face(), {.at = {card.size.w / 2, 36}}, displayInfo(prize).name, style::LABEL.sized(18))
        ->shrinkTo(card.size.w - 24, 11);
    if (isMine)
        kit::glow(card, card.size);
    else
        card.face()->add<vz::ColorRect>({.at = card.center(), .z = 1}, Size{card.size.w - 12, card.size.h - 12},
                                        vz::Color(0x14103a, 130));
}

/// Turns the chosen card first, then the others. The button to go on comes as soon as the chosen card has turned.
void CardChoice::turn(const msg::TeamOpenCardRes& reply)
{
    constexpr float HALF = .13f, LATER = .5f;
    for (int i = 0; i < std::min<int>(reply.cards_size(), static_cast<int>(cards_.size())); i++) {
        auto card = cards_[static_cast<size_t>(i)];
        bool isMine = i == reply.index();
        card->onClick = {};
        card->run(vz::seq(vz::wait(isMine ? 0 : LATER), vz::scaleTo({0, 1}, HALF),
                          vz::call([card, isMine, prize = reply.cards(i)] { showPrize(*card, prize, isMine); }),
                          vz::scaleTo(isMine ? 1.08f : 1, HALF)));
    }
    delay(2 * HALF, [this] {
        auto button =
            kit::button(*this, {.at = center() - Vec2{0, 200}}, text(WORD_GO_ON), kit::ButtonKind::Yellow, done_, 214);
        onBackKey(*button, [button] { button->click(); });
    });
}

// --- the log of the fights

FightLog::FightLog(std::shared_ptr<const TeamFieldData> data)
    : LayerDialog(text(WORD_FIGHTS), {755, 465}), data_(std::move(data))
{}

void FightLog::build()
{
    constexpr float HEADING = 82, ROW = 75, GAP = 10;
    constexpr Size VIEW{720, 368};
    LayerDialog::build();
    auto fights = data_->result.fight_result();
    std::ranges::stable_sort(fights, {}, &msg::TeamLaneFight::turn);
    std::set<int64_t> turns;
    for (auto& fight : fights)
        turns.insert(fight.turn());
    float headings = HEADING * static_cast<float>(turns.size()), rows = (ROW + GAP) * static_cast<float>(fights.size());
    float height = headings + rows - GAP;
    auto list = bg->add<vz::ScrollView>({.at = {bg->size.w / 2, 36}, .anchor = {.5f, 0}}, VIEW);
    list->setContentSize({VIEW.w, std::max(VIEW.h, height)});
    auto& content = *list->content();
    float y = content.size.h;
    int64_t lastTurn = 0; // they count from 1
    for (auto& fight : fights) {
        if (fight.turn() != lastTurn) {
            lastTurn = fight.turn();
            kit::label(content, {.at = {VIEW.w / 2, y - HEADING / 2}}, vz::format(text(WORD_ROUND), fight.turn()),
                       style::LABEL.sized(22));
            y -= HEADING;
        }
        addRow(content, y - ROW / 2, fight);
        y -= ROW + GAP;
    }
}

std::string FightLog::nameOfPlayer(const msg::TeamLaneFight& fight) const
{
    if (fight.has_name()) // in the older format each fight names its player
        return fight.name();
    auto& players = data_->result.players();
    auto player = std::ranges::find(players, fight.player_idx(), &msg::TeamFightPlayer::player_idx);
    return player == players.end() ? "" : nameOf(*player);
}

std::string FightLog::nameOfMonster(int64_t slot) const
{
    constexpr int64_t TEXT_NUMBER = 4437;
    auto& groups = data_->stageInfo->group();
    int64_t group = slot >= 0 && slot < groups.size() ? groups[static_cast<int>(slot)] : 0;
    auto leader = group ? app.configUtils->getMaxClassNpcByGroupId(group).first : nullptr;
    auto hero = leader ? app.configUtils->getHeroInfoByEntry(leader->hero_entry()) : nullptr;
    return hero && hero->name() ? text(hero->name()) : text(TEXT_NUMBER) + std::to_string(slot + 1);
}

/// "A met B, won", for a rich text. The game's text for it is a JSON list of two parts: who met whom, and the result.
static vz::Json sentenceAbout(const std::string& player, const std::string& monster, bool isWon)
{
    constexpr int64_t TEXT_MET = 500000044;
    auto parts = vz::readJson(text(TEXT_MET));
    if (!parts.is_array() || parts.size() != 2)
        return parts;
    auto &names = parts[0], &result = parts[1];
    // The names are inserted after parsing, so that no character in them can break the JSON.
    names["Text"] = vz::format(vz::textIn(names, "Text"), player, monster);
    result["Color"] = isWon ? "00ff00" : "ff0000";
    result["Text"] = text(isWon ? WORD_WON : WORD_LOST);
    return parts;
}

void FightLog::addRow(vz::Node& list, float y, const msg::TeamLaneFight& fight)
{
    auto row = kit::row(list, {.at = {list.size.w / 2, y}}, {660, 75}, kit::Row::Blue);
    auto words = vz::make<vz::RichText>(560.f, style::LABEL.sized(20).aligned(vz::Align::Left));
    words->setElements(sentenceAbout(nameOfPlayer(fight), nameOfMonster(fight.npc_idx()), fight.win()));
    row->add({.at = {24, row->size.h / 2}, .anchor = {0, .5f}}, words);
    if (fight.report_id().empty())
        return; // the server keeps only the newest fights
    auto replay = row->add<vz::Button>({.at = {row->size.w - 46, row->size.h / 2}},
                                       vz::Button::Options{.picture = "ui/func_replay", .size = {56, 56}});
    replay->onClick = [this, id = fight.report_id()] {
        app.role().reportFight({id}, data_->stageInfo->entry(), {.param = data_, .isReplay = true});
        close();
    };
}

}
