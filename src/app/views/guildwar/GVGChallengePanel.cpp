/*
 * Runs the phase in which the guilds of a group collect points by challenging each other's
 * fighters. A tap on a guild makes it the chosen one and sends two requests: the facts about it
 * are only stored, and the reply with its fighters then draws both the facts and the row of
 * fighters. A new state of the war redraws the guilds and the challenges left, but not the
 * fighters. A challenge is sent to the server from the button under a fighter.
 */
#include "app/views/guildwar/GVGChallengePanel.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Role.h"
#include "app/views/common/ranks.h"
#include "app/views/guildwar/WarPanel.h"
#include "app/views/guildwar/texts.h"
#include "message/login.pb.h"
#include "vz/GridView.h"
#include "vz/Stage.h"
#include "vz/Text.h"

namespace guildwar {

static constexpr Size CELL{166, 402};

void GVGChallengePanel::build()
{
    // On wide screens these two stand at the screen's edges: the guilds at the left, the challenges at the right.
    guilds_ = add<Node>({.at = {-sceneMargin(), 0}, .anchor = {0, 0}, .z = 1}, size);
    challenges_ = add<Node>({.at = {sceneMargin(), 0}, .anchor = {0, 0}, .z = 2}, Size{size.w, 84});
    list_ = add<Node>({.anchor = {0, 0}}, size);
    auto plate = add<vz::NinePatch>({.at = {700, 540}, .z = 1}, "ui/name", Size{620, 40});
    facts_ = kit::label(*plate, {.at = plate->center()}, "", style::LABEL.sized(18).colored(GOLD));
    showChallenges();
    // The listeners must be in place before the call of choose at the end, which sends the first
    // requests.
    listen(app.events, GuildGVGModel::GVG_SCORE_MEMBER_RES, &GVGChallengePanel::showFighters);
    listen(app.events, GuildGVGModel::GVG_QUERY_GUILD_INFO_RES, &GVGChallengePanel::onGuildInfo);
    listen(app.events, GuildGVGModel::GVG_REST_CHALLENGE_TIME_CHANGE, &GVGChallengePanel::showChallenges);
    listen(app.events, GuildGVGModel::GVG_ENTER_INFO_CHANGE, &GVGChallengePanel::refresh);
    // The best of the other guilds is shown first.
    for (auto& guild : model_.scoreMatch().guilds())
        if (!guild_ && guild.id() != ownGuild().id())
            guild_ = guild.id();
    // A guild_ of 0 means that the group has no other guild. The player's own fighters are shown
    // then, along with these words.
    if (!guild_)
        kit::label(*this, {.at = {700, 320}}, text(TEXT_NOBODY_ELSE), style::LABEL.sized(22));
    choose(guild_ ? guild_ : ownGuild().id());
}

/// Called whenever the server sends a new state of the war, since fights of other players change it, too.
void GVGChallengePanel::refresh()
{
    // The fighters stay as they are, since only showFighters draws them, after a reply.
    showGuilds();
    showChallenges();
}

// --- the group

void GVGChallengePanel::showGuilds()
{
    constexpr Size ROW{238, 70};
    guilds_->removeChildren();
    // The rows go down in steps of 78, the height plus a gap of 8: 524, 446, 368.
    float y = 524;
    // The place is counted, not read from the guild, so this relies on the guilds being sorted
    // from the best down.
    int64_t place = 0;
    for (auto& guild : model_.scoreMatch().guilds()) {
        bool isOwn = guild.id() == ownGuild().id();
        auto row =
            guilds_->add<vz::Button>({.at = {10 + ROW.w / 2, y}}, vz::Button::Options{.picture = "", .size = ROW});
        row->onClick = [this, id = guild.id()] { choose(id); };
        auto& face = *row->face();
        if (guild.id() == guild_)
            kit::glow(face, ROW);
        kit::row(face, {.at = ROW.center()}, ROW, isOwn ? kit::Row::Gold : kit::Row::Blue);
        showRank(face, {.at = {28, 35}}, ++place, 40);
        face.add<vz::Sprite>({.at = {76, 35}}, fmt::format("image/configImage/badgeIcon/{}", guild.badge()))->size = {
            50, 50};
        auto look = isOwn ? style::PAPER : style::LABEL;
        kit::label(face, {.at = {106, 46}, .anchor = {0, .5f}}, guild.name(), look.sized(19))->shrinkTo(124, 12);
        kit::label(face, {.at = {106, 21}, .anchor = {0, .5f}}, vz::formatThousands(guild.point()),
                   look.sized(18).colored(isOwn ? style::COST : GOLD));
        y -= ROW.h + 8;
    }
}

void GVGChallengePanel::choose(int64_t guild)
{
    // Set before anything else: showGuilds highlights this guild, and showFighters compares
    // replies with it.
    guild_ = guild;
    showGuilds();
    // `showFighters` also shows facts about the guild: so these are requested first.
    model_.GvgQueryGuildInfoReq(guild);
    model_.GvgScoreMemberReq(guild);
}

// Draws nothing. The facts appear when showFighters runs.
void GVGChallengePanel::onGuildInfo(const msg::GvgQueryGuildInfoRes& guild)
{
    about_ = guild;
}

// --- its fighters

void GVGChallengePanel::showFighters(const msg::GvgScoreMemberRes& reply)
{
    // If the player taps two guilds quickly, the reply for the first arrives when the second is
    // already chosen. It is dropped.
    if (reply.guild_id() != guild_)
        return;
    // 0 means that nobody suits, and then nobody is highlighted.
    best_ = 0;
    int64_t power = app.role().getTotalAbility(), burning = 0;
    // The strongest come first. Highlighted is the first who isn't stronger than the player.
    for (auto& fighter : reply.members()) {
        burning += !fighter.is_beaten(); // each fighter guards a lamp, which burns until he is beaten
        // Equal strength counts as beatable. With a power of 500 and fighters of 800, 500 and 300,
        // the one with 500 is chosen, or the one with 300 if he is already beaten.
        if (!best_ && !fighter.is_beaten() && fighter.ability() <= power)
            best_ = fighter.id();
    }
    facts_->setText(text(TEXT_ABOUT_GUILD, {about_.level(), about_.leader(), burning}));
    list_->removeChildren();
    // The list begins beside the guilds, which end at 248, and both move left by the margin. The
    // width has the margin twice, so that the list reaches the right edge of the screen as well.
    auto list = list_->add<vz::GridView<msg::GvgFighter>>(
        {.at = {258 - sceneMargin(), 86}, .anchor = {0, 0}},
        vz::GridOptions{
            .view = {size.w - 258 + 2 * sceneMargin(), CELL.h}, .cell = CELL, .way = vz::ScrollView::Way::Sideways},
        [this](const msg::GvgFighter& fighter, int) { return cellOf(fighter); });
    // Set before fill, so that it is there when the cells are. If best_ is 0, no fighter matches
    // and the list stays at its start.
    list->onFilled = [this, list] {
        for (int i = 0; i < list->count(); i++)
            if (list->record(i).id() == best_)
                list->scrollToChild(*list->cell(i), .3f);
    };
    list->fill(reply.members());
}

vz::Ptr<vz::Node> GVGChallengePanel::cellOf(const msg::GvgFighter& fighter)
{
    constexpr float MIDDLE = CELL.w / 2;
    // A best_ is also found among the player's own guild, but nobody can be challenged there, so
    // the highlight is left out.
    bool isOut = fighter.is_beaten(), isOwn = guild_ == ownGuild().id(), isBest = fighter.id() == best_ && !isOwn;
    auto cell = vz::make<Node>(CELL);
    cell->add<vz::Sprite>({.at = {MIDDLE + 15, 250}}, isOut   ? "ui/gvg_lamp_off"
                                                      : isOwn ? "ui/gvg_lamp_blue"
                                                              : "ui/gvg_lamp_red")
        ->size = {166, 235};
    if (isBest)
        cell->add<vz::Sprite>({.at = {MIDDLE, 118}}, "ui/glow_soft_gold")->size = {220, 84};
    auto role = cell->add<Role>({.at = {MIDDLE, 118}}, figureOf(fighter), .95f);
    isOwn ? role->faceRight() : role->faceLeft();
    if (isOut) {
        role->gray = true;
        role->playAction("weak");
        cell->add<vz::Sprite>({.at = {MIDDLE, 236}}, "ui/fx_buff_stun_2")->size = {72, 48};
    }
    auto plate = cell->add<vz::NinePatch>({.at = {MIDDLE, 87}}, "ui/name", Size{156, 50});
    kit::label(*plate, {.at = {78, 35}}, fighter.name(), style::LABEL.sized(17))->shrinkTo(146, 11);
    // The same test as for best_, so the colour tells whom the player can expect to beat.
    bool isWeaker = fighter.ability() <= app.role().getTotalAbility();
    kit::label(*plate, {.at = {78, 14}}, vz::numberSwitch(static_cast<double>(fighter.ability())),
               style::LABEL.sized(16).colored(isWeaker ? vz::Color(0x8be07a) : RED));
    // From here on the cell is about challenges: own fighters have none, and beaten ones get words
    // instead of a button.
    if (isOwn)
        return cell;
    if (isOut) {
        kit::label(*cell, {.at = {MIDDLE, 34}}, text(TEXT_BLOWN_OUT), style::LABEL.sized(19).colored(PALE));
        return cell;
    }
    auto button = kit::button(
        *cell, {.at = {MIDDLE, 34}}, text(TEXT_CHALLENGE),
        isBest ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small, [this, id = fighter.id()] { challenge(id); },
        132);
    // The grey is fixed when the cell is made, while challenge tests the number again at the tap.
    button->gray = model_.scoreMatch().rest_fight_times() <= 0;
    kit::tag(*cell, {.at = {MIDDLE + 50, 354}}, fmt::format("+{}", fighter.point()), "gold");
    return cell;
}

// --- challenges

void GVGChallengePanel::showChallenges()
{
    challenges_->removeChildren();
    auto caption = kit::label(*challenges_, {.at = {470, 34}, .anchor = {0, .5f}}, text(TEXT_CHALLENGES),
                              style::LABEL.sized(20).colored(PALE));
    // The swords follow the caption, whose width depends on the language.
    float x = 470 + caption->size.w + 30;
    for (int64_t i = 0; i < setting("GVG_FIGHT_TIMES"); i++) {
        auto sword = challenges_->add<vz::Sprite>({.at = {x, 38}}, "ui/func_guildwar");
        sword->size = {42, 42};
        // The full swords are the challenges left: with 5 in the setting and 2 left, the first two
        // are bright and three are faint.
        sword->opacity = i < model_.scoreMatch().rest_fight_times() ? 1 : .28f;
        x += 42;
    }
    kit::label(*challenges_, {.at = {1116, 34}, .anchor = {1, .5f}}, text(TEXT_HINT),
               style::LABEL.sized(18).colored(GOLD));
}

void GVGChallengePanel::challenge(int64_t player)
{
    // Stops here without asking the server when no challenge is left.
    if (model_.scoreMatch().rest_fight_times() <= 0)
        return toast(TEXT_NO_CHALLENGES);
    model_.GvgScoreFightReq(player);
}

}
