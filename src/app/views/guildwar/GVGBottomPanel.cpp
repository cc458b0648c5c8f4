/*
 * Draws the bar at the bottom of the war screen and the windows its buttons open. The buttons are
 * rebuilt at each change of the war's state, because the third one depends on the phase: matches,
 * attacks or last week's results. The list windows share a template that turns records into rows,
 * and each supplies the look of one row. Some fill their list from data at hand, while others ask
 * the server as they open and fill it when the reply event arrives. Two buttons have a dot for
 * unread news, which compares a key in the device's storage with the newest news.
 */
#include "app/views/guildwar/GVGBottomPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/fights.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/ReportPanel.h"
#include "app/views/common/footerButton.h"
#include "app/views/common/heads.h"
#include "app/views/common/ranks.h"
#include "app/views/common/stage.h"
#include "app/views/guildwar/WarPanel.h"
#include "app/views/guildwar/texts.h"
#include "message/login.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/GridView.h"
#include "vz/Storage.h"
#include "vz/Text.h"

namespace guildwar {

namespace {

/// Storage keys for the last war and the last attack whose results the player has read.
constexpr const char *SEEN_WAR_KEY = "gvg_last_war", *SEEN_ATTACK_KEY = "gvg_last_attack";

// With the gap of 8 a row takes 84 of the list's 446 units of height, so five rows fit whole (420)
// and the top of a sixth shows that the list goes on.
constexpr Size ROW{700, 76};

/// A window with a list.
template<class Record>
class Rows : public LayerDialog
{
protected:
    explicit Rows(Text title) : LayerDialog(text(title), {760, 520}) {}
    void show(const std::vector<Record>& records, Text whenEmpty)
    {
        // A reply without records is a normal case, so the window then says why it is empty.
        // Windows that are sure to have rows call the overload below directly.
        if (records.empty())
            kit::label(*bg, {.at = bg->center()}, text(whenEmpty), style::LABEL.sized(22));
        else
            show(records);
    }
    void show(const std::vector<Record>& records)
    {
        auto list = bg->add<vz::GridView<Record>>({.at = {30, 30}, .anchor = {0, 0}},
                                                  vz::GridOptions{.view = {ROW.w, 446}, .cell = ROW, .gap = {0, 8}},
                                                  [this](const Record& record, int) { return cellOf(record); });
        list->fill(records);
    }
    // Called by the grid for each record it shows. The cell must have the size of ROW, as the grid
    // places cells by it.
    virtual vz::Ptr<Node> cellOf(const Record& record) = 0;

    static vz::Ptr<Node> row(kit::Row kind = kit::Row::Plain)
    {
        auto cell = vz::make<Node>(ROW);
        kit::row(*cell, {.at = cell->center()}, ROW, kind);
        return cell;
    }
    // The words begin at x and are shrunk to the width, so the caller has to choose a width that
    // ends before the next thing in the row. In LastWar a name begins at 148 and may take 200,
    // which leaves the space from 348 on to the points.
    static void addName(Node& cell, float x, const std::string& words, float width)
    {
        kit::label(cell, {.at = {x, ROW.h / 2}, .anchor = {0, .5f}}, words, style::PAPER.sized(22))
            ->shrinkTo(width, 13);
    }
};

// Places the prizes from the right edge to the left, so the first item of the drop is the
// rightmost: 654, 584, 514 and so on. Nothing limits their number here. Beside the points in
// LastWar, which end at 480, there is room for three.
void showPrizes(vz::Node& cell, int64_t drop)
{
    float x = ROW.w - 46;
    for (auto& prize : app.role().getItemsByDropId(drop)) {
        cell.add({.at = {x, ROW.h / 2}, .anchor = {.5f, .5f}}, itemOf(prize, 62));
        x -= 70;
    }
}

/// The drop with the prizes for a place.
int64_t dropOfPlace(int64_t place)
{
    return dropOfRank(app.configUtils->getVariable("GVG_RANK_PRIZE").pairs(), place);
}

/// Prizes for the places and for each fight.
class PrizeRows : public Rows<int64_t>
{
public:
    PrizeRows() : Rows(TEXT_PRIZES) {}
    void build() override
    {
        LayerDialog::build();
        // The records are places, not data from the server, and the rows appear in this order. The
        // prize for each fight comes last although its value is the lowest.
        show({1, 2, 3, 4, OTHERS, FIGHT});
    }

private:
    // OTHERS is looked up in the prize table like a real place, so the drop of place 5 stands for
    // the places below the fourth. FIGHT can be 0 because places count from 1.
    static constexpr int64_t OTHERS = 5, FIGHT = 0;
    vz::Ptr<Node> cellOf(const int64_t& place) override
    {
        auto cell = row();
        if (place && place < OTHERS)
            showRank(*cell, {.at = {46, ROW.h / 2}}, place);
        addName(*cell, 86,
                place == FIGHT    ? text(TEXT_EACH_FIGHT)
                : place == OTHERS ? text(TEXT_OTHERS)
                                  : text(TEXT_PLACE, {place}),
                240);
        // The prize for a fight has a setting of its own. FIGHT must not reach dropOfPlace, which
        // expects a place.
        showPrizes(*cell, place == FIGHT ? setting("GVG_FIGHT_DROP") : dropOfPlace(place));
        return cell;
    }
};

/// The places in last week's war.
class LastWar : public Rows<msg::GvgGuild>
{
public:
    explicit LastWar(GuildGVGModel& model) : Rows(TEXT_LAST_WEEK), model_(model) {}
    void build() override
    {
        LayerDialog::build();
        // Listens before it sends the request, so that the reply can't come unheard. Until then
        // the window stays without rows.
        listen(app.events, GuildGVGModel::GVG_LAST_BATTLE_INFO_RES, [this](const msg::GvgLastBattleInfoRes& reply) {
            show({reply.guilds().begin(), reply.guilds().end()}, TEXT_NO_LAST_WAR);
        });
        model_.GvgLastBattleInfoReq();
    }

private:
    vz::Ptr<Node> cellOf(const msg::GvgGuild& guild) override
    {
        auto cell = row(guild.id() == ownGuild().id() ? kit::Row::Gold : kit::Row::Plain);
        showRank(*cell, {.at = {46, ROW.h / 2}}, guild.place());
        cell->add<vz::Sprite>({.at = {110, ROW.h / 2}}, fmt::format("image/configImage/badgeIcon/{}", guild.badge()))
            ->size = {56, 56};
        addName(*cell, 148, guild.name(), 200);
        // A guild without points gets no label instead of a zero.
        if (guild.point()) // points of the days before the playoff, which decided the places
            kit::label(*cell, {.at = {480, ROW.h / 2}, .anchor = {1, .5f}},
                       text(TEXT_POINTS, {vz::formatThousands(guild.point())}),
                       style::PAPER.sized(18).colored(style::INK_LABEL));
        showPrizes(*cell, dropOfPlace(guild.place()));
        return cell;
    }

    GuildGVGModel& model_;
};

/// The members who guard the guild's lamps.
class Fighters : public Rows<msg::GvgFighter>
{
public:
    explicit Fighters(GuildGVGModel& model) : Rows(TEXT_NAMES), model_(model) {}
    void build() override
    {
        LayerDialog::build();
        // As in LastWar, the listener has to be there before the request is sent.
        listen(app.events, GuildGVGModel::GVG_GUILD_JOIN_INFO_RES, [this](const msg::GvgGuildJoinInfoRes& reply) {
            show({reply.members().begin(), reply.members().end()}, TEXT_NOBODY);
        });
        model_.GvgGuildJoinInfoReq();
    }

private:
    vz::Ptr<Node> cellOf(const msg::GvgFighter& fighter) override
    {
        auto cell = row(fighter.id() == app.role().getRoleId() ? kit::Row::Gold : kit::Row::Plain);
        cell->add<PlayerHeadIcon>({.at = {48, ROW.h / 2}, .anchor = {.5f, .5f}},
                                  PlayerHeadIcon::Data{fighter.avatar(), fighter.frame(), fighter.level()}, 62.f);
        addName(*cell, 96, fighter.name(), 300);
        kit::label(*cell, {.at = {ROW.w - 30, ROW.h / 2}, .anchor = {1, .5f}}, vz::formatThousands(fighter.ability()),
                   style::PAPER.sized(20).colored(style::COST));
        return cell;
    }

    GuildGVGModel& model_;
};

/// Attacks on the player's lamp.
class Attacks : public ReportPanel
{
public:
    // Copies the attacks, so the open window keeps its list even if a new state of the war
    // replaces the one it was made from.
    explicit Attacks(const msg::GvgEnterRes& war)
        : ReportPanel(text(TEXT_ATTACKS), KEEPER, 2), attacks_(war.attacks().begin(), war.attacks().end())
    {}
    void build() override
    {
        ReportPanel::build();
        std::vector<ReportRow> rows;
        // The newest attack is at the end of the list, where showAttacks looks for it, too.
        // Walking backwards puts it first.
        for (auto& attack : std::views::reverse(attacks_)) {
            auto& who = attack.attacker();
            // The outcome is told from the defender's side: if the lamp went out, the player lost,
            // even though the row names the attacker. The age in the row is the server's present
            // time minus the time of the attack.
            rows.push_back({.outcome = attack.is_out() ? ReportRow::LOST : ReportRow::WON,
                            .avatar = who.avatar(),
                            .frame = who.frame(),
                            .level = who.level(),
                            .name = who.name(),
                            .when = getReportTimeTxt(vz::Clock::get().serverTime() - attack.time()),
                            .words = text(attack.is_out() ? TEXT_WENT_OUT : TEXT_STAYED_LIT, {who.name()}),
                            .isGood = !attack.is_out(),
                            .play = replayAction(attack)});
        }
        show(rows);
    }

private:
    static constexpr int64_t KEEPER = 6021;

    static std::function<void()> replayAction(const msg::GvgAttack& attack)
    {
        // Without an id there is no fight to ask for, and the row gets an empty action.
        if (attack.reporter_id().empty())
            return {};
        // The id is copied into the action, which runs at a later tap and so doesn't depend on the
        // attack passed in.
        return [id = attack.reporter_id()] {
            const FightParam noDetails; // the server finds the fight by its id
            app.role().reportFight({id}, COMPETE_STAGE_ENTRY, noDetails);
        };
    }

    std::vector<msg::GvgAttack> attacks_;
};

/// The matches of the knockout so far; a tap shows one on the field.
class Matches : public Rows<msg::GvgMatch>
{
public:
    // Whether the matches have results is decided once, when the window is made. During the
    // preparation the pairs are known but nobody has won, so a winner must not be read from them.
    Matches(const msg::GvgEnterRes& war, std::function<void(const msg::GvgMatch&)> choose)
        : Rows(TEXT_MATCHES), matches_(war.matches().begin(), war.matches().end()),
          areFought_(static_cast<WarState>(war.state()) != WarState::KnockoutPreparation), choose_(std::move(choose))
    {}
    void build() override
    {
        LayerDialog::build();
        // The latest round comes first, so the final, once it is there, stands above the
        // semifinals.
        show({matches_.rbegin(), matches_.rend()}, TEXT_NO_MATCH);
    }

private:
    static Text roundOf(const msg::GvgMatch& match)
    {
        // Only matches of the last round are for a place. A place of 0 therefore means a
        // semifinal, 1 the final, and any other the match for third place.
        if (!match.place())
            return TEXT_SEMIFINAL;
        return match.place() == 1 ? TEXT_FINAL : TEXT_THIRD_PLACE;
    }

    vz::Ptr<Node> cellOf(const msg::GvgMatch& match) override
    {
        auto cell = vz::make<vz::Button>(vz::Button::Options{.picture = "", .size = ROW});
        auto& face = *cell->face();
        Text round = roundOf(match);
        kit::row(face, {.at = ROW.center()}, ROW, round == TEXT_FINAL ? kit::Row::Gold : kit::Row::Plain);
        addName(face, 24, text(round), 110);
        // The anchor makes both names lean towards the "VS" at 400: the left one ends at 360, the
        // right one begins at 440. Long names shrink away from the middle.
        auto guild = [&](float x, float anchor, const msg::GvgGuild& who, bool hasWon) {
            kit::label(face, {.at = {x, ROW.h / 2}, .anchor = {anchor, .5f}}, who.name(),
                       style::PAPER.sized(22).colored(hasWon ? style::COST : style::INK))
                ->shrinkTo(190, 12);
        };
        // Before the match is fought both conditions are false, so neither name gets the winner's
        // colour.
        guild(360, 1, match.left(), areFought_ && hasLeftWon(match));
        guild(440, 0, match.right(), areFought_ && !hasLeftWon(match));
        kit::label(face, {.at = {400, ROW.h / 2}}, "VS", style::TITLE.sized(20));
        bool hasFights = match.left_wins_size() > 0; // there are none to watch if one of the guilds had no fighters
        // Three cases: a match with fights has the replay picture, one still to come has words,
        // and one decided without a fight has neither.
        if (hasFights)
            face.add<vz::Sprite>({.at = {ROW.w - 42, ROW.h / 2}}, "ui/func_replay")->size = {54, 54};
        else if (!areFought_)
            kit::label(face, {.at = {ROW.w - 42, ROW.h / 2}}, text(TEXT_NOT_YET), style::PAPER.sized(16));
        cell->anchor = {.5f, .5f};
        // The match is copied, since the tap comes long after this cell was built. The window
        // closes first, then the match goes to whoever opened the window.
        cell->onClick = [this, match] {
            close();
            choose_(match);
        };
        return cell;
    }

    std::vector<msg::GvgMatch> matches_;
    bool areFought_;
    std::function<void(const msg::GvgMatch&)> choose_;
};

}

void GVGBottomPanel::build()
{
    auto bar = addDesignNodeAtBottom(*this);
    // For example, at a scale of .8 a screen 1136 wide measures 1420 in the bar's own units.
    float screenWidth = size.w / bar->scale.x; // measured in the bar, which is scaled down on tablets
    bar->add<vz::NinePatch>({.at = {bar->size.w / 2, 0}, .anchor = {.5f, 0}, .z = -1}, "ui/bottom",
                            Size{screenWidth, size.h});
    // The buttons begin at the screen's left edge, which on long phones lies left of the bar's.
    bar_ = bar->add<Node>({.at = {-sceneMargin(), 0}, .anchor = {0, 0}}, bar->size);
    // A new state can change the phase or bring an attack, and both alter the third button.
    listen(app.events, GuildGVGModel::GVG_ENTER_INFO_CHANGE, &GVGBottomPanel::showButtons);
    showButtons();
}

void GVGBottomPanel::showButtons()
{
    // The bar is built anew each time. Without this, the new buttons would lie on top of the old
    // ones.
    bar_->removeChildren();
    footerButton(*bar_, 48, "ui/func_rules", TEXT_RULES, [] { app.events.dispatch(GVG_BOTTOM_PANEL_RULE); });
    footerButton(*bar_, 138, "ui/func_gift", TEXT_PRIZES, [] { vz::make<PrizeRows>()->open(); });
    // This compares the order of the values in WarState, so a state added there must stand on the
    // right side of KnockoutPreparation. The function onMatch is read at the tap and may thus be
    // set after build.
    if (model_.state() >= WarState::KnockoutPreparation) // from then on it is known who plays against whom
        footerButton(*bar_, 228, "ui/func_tournament", TEXT_MATCHES,
                     [this] { vz::make<Matches>(model_.getGVGInfo(), onMatch)->open(); });
    else if (model_.state() == WarState::ScoreMatch)
        showAttacks();
    else
        showLastWeek();
    footerButton(*bar_, 318, "ui/func_team", TEXT_NAMES, [this] { vz::make<Fighters>(model_)->open(); });
    footerButton(*bar_, 408, "ui/func_lineup", TEXT_LINEUP, [] { app.scene->pushView(LINE_VIEW); });
}

/// The button has a dot while there are unread attacks.
void GVGBottomPanel::showAttacks()
{
    // The action is set further down, because it has to hide the dot, and the dot needs the
    // button's face first.
    auto button = footerButton(*bar_, 228, "ui/func_replay", TEXT_ATTACKS, {});
    auto& attacks = model_.getGVGInfo().attacks();
    // The time of the newest attack stands for all of them: if the stored time differs, something
    // is unread. With "1700" stored and a newest attack at 1900 the dot shows, and a tap stores
    // "1900".
    auto newest = attacks.empty() ? "" : std::to_string(attacks.rbegin()->time());
    auto dot = kit::dot(*button->face());
    dot->visible = !attacks.empty() && vz::Storage::get().getItem(SEEN_ATTACK_KEY) != newest;
    button->onClick = [this, dot, newest] {
        // Without attacks nothing is stored and no window opens.
        if (newest.empty())
            return toast(TEXT_NO_ATTACKS);
        vz::Storage::get().setItem(SEEN_ATTACK_KEY, newest);
        dot->visible = false;
        vz::make<Attacks>(model_.getGVGInfo())->open();
    };
}

/// The button has a dot until the results have been read.
void GVGBottomPanel::showLastWeek()
{
    // On the fourth day of the week the code below goes back three days and then to midnight. The
    // days of one week thus share a key, and a new week brings the dot back.
    int64_t now = vz::Clock::get().serverTime();
    // Monday's midnight stands for the week.
    auto week = std::to_string(vz::startOfDay(now - (app.timeUtils.getTodayWeekNum() - 1) * vz::DAY));
    auto button = footerButton(*bar_, 228, "ui/func_replay", TEXT_LAST_WEEK, {});
    auto dot = kit::dot(*button->face());
    // Without a place in the last war there is no dot, but the button still opens the window.
    dot->visible = model_.getGVGInfo().last_place() && vz::Storage::get().getItem(SEEN_WAR_KEY) != week;
    // The results count as read at the tap, before LastWar has asked the server for them.
    button->onClick = [this, dot, week] {
        vz::Storage::get().setItem(SEEN_WAR_KEY, week);
        dot->visible = false;
        vz::make<LastWar>(model_)->open();
    };
}
}
