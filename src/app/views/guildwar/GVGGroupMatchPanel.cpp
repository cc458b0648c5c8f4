#include "app/views/guildwar/GVGGroupMatchPanel.h"
#include "app/manager/constants/sounds.h"
#include "app/rules/guildwar.h"
#include "app/views/common/countDown.h"
#include "app/views/guildwar/WarPanel.h"
#include "app/views/guildwar/texts.h"
#include "vz/Audio.h"
#include <algorithm>

namespace guildwar {

namespace {

constexpr float LEFT = 420, RIGHT = 716, FLOOR = 104;

bool isPlayedBy(const msg::GvgMatch& match, int64_t guild)
{
    return match.left().id() == guild || match.right().id() == guild;
}

/// The x of a point on one side's half of the field.
float xOf(bool isLeft, float fromMiddle)
{
    return 568 + (isLeft ? -fromMiddle : fromMiddle);
}

void faceOpponents(Role& member, bool isLeft)
{
    isLeft ? member.faceRight() : member.faceLeft();
}

/// A lamp for each member. Those who were beaten are out.
void showLamps(Node& stage, bool isLeft, size_t members, size_t burning)
{
    const char* lit = isLeft ? "ui/gvg_lamp_blue" : "ui/gvg_lamp_red";
    for (size_t i = 0; i < std::min(WAR_LAMPS, members); i++) {
        Vec2 at{xOf(isLeft, 537 + sceneMargin() - 32 * static_cast<float>(i)), 470};
        stage.add<vz::Sprite>({.at = at}, i < burning ? lit : "ui/gvg_lamp_off")->size = {34, 48};
    }
}

/// The three members after the present fighter, the last one farthest behind.
void showWaiting(Node& stage, bool isLeft, const FighterQueue<msg::GvgFighter>& standing)
{
    constexpr struct
    {
        float away, up, zoom;
    } WAITING[] = {{328, 154, .95f}, {418, 184, .86f}, {490, 210, .78f}};
    for (size_t i = std::size(WAITING); i-- > 0;) {
        if (i + 1 >= standing.size())
            continue;
        auto& where = WAITING[i];
        Vec2 at{xOf(isLeft, where.away), where.up};
        faceOpponents(*stage.add<Role>({.at = at}, figureOf(standing[i + 1]), where.zoom), isLeft);
    }
}

}

/// Shows the last match of the player's guild. If it has none, the last of all is shown, the match for the first place.
void GVGGroupMatchPanel::build()
{
    footer_ = add<Node>({.at = {sceneMargin(), 0}, .anchor = {0, 0}, .z = 4}, Size{size.w, 84});
    auto& matches = model_.getGVGInfo().matches();
    if (matches.empty())
        return void(kit::label(*this, {.at = center()}, text(TEXT_NO_MATCH), style::LABEL.sized(22)));
    auto own = std::find_if(matches.rbegin(), matches.rend(),
                            [guild = ownGuild().id()](auto& match) { return isPlayedBy(match, guild); });
    show(own == matches.rend() ? *matches.rbegin() : *own);
}

/// Plays a match. The player's own guild is always on the left: if the server has it on the right, the sides change
/// places.
void GVGGroupMatchPanel::show(const msg::GvgMatch& match)
{
    bool isSwapped = match.right().id() == ownGuild().id();
    left_ = {match.left(), {match.left_team().begin(), match.left_team().end()}};
    right_ = {match.right(), {match.right_team().begin(), match.right_team().end()}};
    if (isSwapped)
        std::swap(left_, right_);
    leftWins_.clear();
    for (bool leftWins : match.left_wins())
        leftWins_.push_back(isSwapped ? !leftWins : leftWins);
    hasLeftWon_ = hasLeftWon(match) != isSwapped;
    play();
}

void GVGGroupMatchPanel::play()
{
    next_.stop();
    for (auto side : {&left_, &right_}) {
        side->standing = {};
        for (auto& fighter : side->team)
            side->standing.add(fighter);
    }
    showStage();
    // Only the matches of the last round are for a place. They are added when they are fought.
    bool isWarOver = std::ranges::any_of(model_.getGVGInfo().matches(), &msg::GvgMatch::place);
    if (leftWins_.empty() && !isWarOver) {
        bool isFirst = model_.state() == WarState::KnockoutPreparation;
        footer_->removeChildren();
        constexpr float BEFORE_EDGE = 1100;
        return countDown(*footerLabel(*footer_, BEFORE_EDGE), model_.getGVGInfo().until(),
                         text(isFirst ? TEXT_MATCH_IN : TEXT_FINAL_IN), [this] { model_.GvgEnterReq(); });
    }
    constexpr size_t FIRST = 0;
    next_ = after(1, [this] { fight(FIRST); });
}

// --- the field

void GVGGroupMatchPanel::showStage()
{
    if (stage_)
        stage_->remove();
    stage_ = add<Node>({.anchor = {0, 0}}, size);
    stage_->add<vz::Sprite>({.at = {568, 335}}, "ui/gvg_lamp_gold")->size = {208, 294};
    showSide(left_);
    showSide(right_);
}

void GVGGroupMatchPanel::showSide(Side& side)
{
    bool isLeft = &side == &left_;
    size_t burning = side.standing.size();
    guildPlate(*stage_, side.guild, text(TEXT_BURNING, {burning}), isLeft);
    showLamps(*stage_, isLeft, side.team.size(), burning);
    showWaiting(*stage_, isLeft, side.standing);
    side.fighter = nullptr;
    if (!side.standing.empty())
        showFighter(side, isLeft);
}

void GVGGroupMatchPanel::showFighter(Side& side, bool isLeft)
{
    auto& fighter = side.standing[0];
    float at = isLeft ? LEFT : RIGHT;
    side.fighter = stage_->add<Role>({.at = {at, FLOOR}, .z = 1}, figureOf(fighter), 1.45f);
    faceOpponents(*side.fighter, isLeft);
    auto plate = stage_->add<vz::NinePatch>({.at = {at, 373}, .z = 2}, "ui/name", Size{180, 34});
    kit::label(*plate, {.at = plate->center()}, fighter.name(), style::LABEL.sized(20))->shrinkTo(166, 12);
    side.life = kit::bar(*stage_, {.at = {at, 88}, .z = 2}, isLeft ? kit::Bar::Life : kit::Bar::Foe, {208, 20});
    side.life->setPercent(100);
}

// --- one fight after the other

void GVGGroupMatchPanel::fight(size_t number)
{
    constexpr float STRIKE = .5f, FALLS = .7f;
    constexpr float LEFT_FOR_WINNER = 40; // percent; the match only says who won
    if (number >= leftWins_.size() || !left_.fighter || !right_.fighter)
        return end();
    bool isLeft = leftWins_[number];
    auto &winner = isLeft ? left_ : right_, &loser = isLeft ? right_ : left_;
    auto& losers = loser.standing;
    showFooter(losers.size() == 1 ? text(TEXT_LAST_FIGHTER, {number + 1})
                                  : text(TEXT_NEXT_FIGHTER, {number + 1, losers[1].name()}));
    winner.fighter->playAction("skill0", vz::ONCE);
    winner.life->progressTo(LEFT_FOR_WINNER, STRIKE);
    loser.life->progressTo(0, STRIKE);
    next_ = after(STRIKE, [this, number, &winner, &loser] {
        loser.fighter->playAction("die", vz::ONCE);
        vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_LAMP_BLOWN);
        next_ = after(FALLS, [this, number, &winner, &loser] {
            winner.standing.countWin(); // stays in front; from the third win on, goes to the end of the queue
            loser.standing.removeFirst();
            showStage();
            next_ = after(.4, [this, number] { fight(number + 1); });
        });
    });
}

/// The match is over: the large lamp takes the winner's colour.
void GVGGroupMatchPanel::end()
{
    auto& winner = hasLeftWon_ ? left_ : right_;
    auto lamp = stage_->add<vz::Sprite>({.at = {568, 335}}, hasLeftWon_ ? "ui/gvg_lamp_blue" : "ui/gvg_lamp_red");
    lamp->size = {208, 294};
    lamp->opacity = 0;
    lamp->run(vz::fadeIn(.4f));
    vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_LAMP_LIT);
    if (winner.fighter)
        winner.fighter->playAction("happy");
    showFooter(text(TEXT_WINNER, {winner.guild.name()}));
}

void GVGGroupMatchPanel::showFooter(const std::string& words)
{
    constexpr float BEFORE_BUTTON = 812;
    footer_->removeChildren();
    footerLabel(*footer_, BEFORE_BUTTON)->setText(words);
    kit::button(
        *footer_, {.at = {979, 44}}, text(TEXT_AGAIN), kit::ButtonKind::Yellow, [this] { play(); }, 282);
}

}
