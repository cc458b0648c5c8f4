#pragma once
#include "app/config/texts.h"
#include "app/models/guildwar/GuildGVGModel.h"
#include "app/rules/FighterQueue.h"
#include "app/views/common/Role.h"
#include "app/views/common/kit.h"
#include "app/views/common/stage.h"
#include "vz/Stage.h"

// The panels of the guild war, one for each phase, and the bar at the bottom.

namespace guildwar {

using vz::Node;
using vz::Size;
using vz::Vec2;

enum Text : int64_t {
    TEXT_WAR = 95300001,
    TEXT_PHASES = 95300002, // four
    TEXT_DAYS = 95300006,   // one for each phase
    TEXT_RULES = 95300010,
    TEXT_PRIZES,
    TEXT_LAST_WEEK,
    TEXT_NAMES,
    TEXT_LINEUP,
    TEXT_MATCHES,
    TEXT_LAST_PLACE,
    TEXT_NO_LAST_PLACE,
    TEXT_SIGNED_UP,
    TEXT_SIGN_UP,
    TEXT_IS_SIGNED_UP,
    TEXT_TOO_LATE,
    TEXT_SIGN_UP_LEFT,
    TEXT_FIGHTS_IN,
    TEXT_NEXT_SIGN_UP,
    TEXT_WHO_COMES,
    TEXT_YOU_GUARD,
    TEXT_COME_EARLIER,
    TEXT_CHALLENGES,
    TEXT_HINT,
    TEXT_CHALLENGE,
    TEXT_BLOWN_OUT,
    TEXT_WORTH,
    TEXT_ABOUT_GUILD,
    TEXT_NO_CHALLENGES,
    TEXT_NOBODY_ELSE,
    TEXT_BURNING,
    TEXT_AGAIN,
    TEXT_MATCH_IN,
    TEXT_FINAL_IN,
    TEXT_OVER,
    TEXT_NEXT_FIGHTER,
    TEXT_LAST_FIGHTER,
    TEXT_WINNER,
    TEXT_SEMIFINAL,
    TEXT_FINAL,
    TEXT_THIRD_PLACE,
    TEXT_NOT_YET,
    TEXT_PLACE,
    TEXT_OTHERS,
    TEXT_EACH_FIGHT,
    TEXT_NO_LAST_WAR,
    TEXT_NOBODY,
    TEXT_ALL_RULES = 95300054,
    TEXT_NO_MATCH,
    TEXT_ATTACKS,
    TEXT_WENT_OUT,
    TEXT_STAYED_LIT,
    TEXT_NO_ATTACKS,
    TEXT_POINTS,
};

inline constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a}, BLUE{0x8cc4ff}, RED{0xff9a8a};

/// The width of a wide screen beyond the scene, on each side.
inline float sceneMargin()
{
    return std::max(0.f, vz::Stage::get().size.w - DESIGN_SIZE.w) / 2;
}

/// Base of the phases' panels, in the middle of the screen.
class WarPanel : public vz::Node
{
protected:
    explicit WarPanel(GuildGVGModel& model) : Node(DESIGN_SIZE), model_(model) {}

    GuildGVGModel& model_;
};

class GVGApplyPanel : public WarPanel
{
public:
    explicit GVGApplyPanel(GuildGVGModel& model) : WarPanel(model) {}
    void build() override;

private:
    void showFighters(const msg::GvgGuildJoinInfoRes& reply);
    Role* showFighter(const msg::GvgFighter& fighter, size_t slot);
    void showCount();
    void showFooter();
    void lightLamp();

    vz::Sprite* lamp_ = nullptr;
    vz::Node *backLayer_ = nullptr, *frontLayer_ = nullptr, *count_ = nullptr, *footer_ = nullptr, *words_ = nullptr;
    bool isSignedUp_ = false;
};

class GVGChallengePanel : public WarPanel
{
public:
    explicit GVGChallengePanel(GuildGVGModel& model) : WarPanel(model) {}
    void build() override;

private:
    void showGuilds();
    void refresh();
    void choose(int64_t guild);
    void showGuildInfo(const msg::GvgQueryGuildInfoRes& guild);
    void showFighters(const msg::GvgScoreMemberRes& reply);
    vz::Ptr<Node> cellOf(const msg::GvgFighter& fighter);
    void showChallenges();
    void challenge(int64_t player);

    int64_t guild_ = 0; // the guild whose fighters are shown
    int64_t best_ = 0;  // the strongest fighter whom the player can beat
    msg::GvgQueryGuildInfoRes about_;
    vz::Node *guilds_ = nullptr, *list_ = nullptr, *challenges_ = nullptr;
    vz::Label* facts_ = nullptr;
};

/// A match between two guilds. The loser of each fight is replaced by the next member.
class GVGGroupMatchPanel : public WarPanel
{
public:
    explicit GVGGroupMatchPanel(GuildGVGModel& model) : WarPanel(model) {}
    void build() override;
    void show(const msg::GvgMatch& match);

private:
    struct Side
    {
        msg::GvgGuild guild;
        std::vector<msg::GvgFighter> team;
        FighterQueue<msg::GvgFighter> standing;
        Role* fighter = nullptr;
        vz::ProgressBar* life = nullptr;
    };
    void play();
    void showStage();
    void showSide(Side& side, bool isLeft);
    void fight(size_t number);
    void end();
    void showFooter(const std::string& words, bool canPlay);

    Side left_, right_;
    std::vector<bool> leftWins_;
    vz::Node *stage_ = nullptr, *footer_ = nullptr;
    vz::Timer next_;
};

inline constexpr vz::Event<> GVG_BOTTOM_PANEL_RULE{"GVG_BOTTOM_PANEL_RULE"};

/// The bar at the bottom, the same in all phases.
class GVGBottomPanel : public vz::Node
{
public:
    GVGBottomPanel(GuildGVGModel& model, float width) : Node(Size{width, 84}), model_(model) { anchor = {0, 0}; }
    void build() override;
    /// After a tap on a match of the knockout.
    std::function<void(const msg::GvgMatch&)> onMatch;

private:
    void showButtons();
    void showLastWeek();
    void showAttacks();

    GuildGVGModel& model_;
    vz::Node* bar_ = nullptr;
};

/// A guild's badge, name and a line of text, at the upper edge.
vz::Node* guildPlate(vz::Node& on, const msg::GvgGuild& guild, const std::string& words, bool isLeft = true);
/// A label for a countdown in the bar below the panels.
vz::Label* footerCountdown(vz::Node& on, float x, float anchor);
/// A fighter's figure.
int64_t figureOf(const msg::GvgFighter& fighter);
msg::GvgGuild ownGuild();

}
