#pragma once
#include "controls.h"
#include "vz/Random.h"
#include <map>
#include <set>

namespace players {

enum class Personality { Thrifty, Greedy, Hasty, Social };
enum class PlayStyle { Free, Casual, Paying };

/// Something that a player does from the home screen, such as claiming prizes or playing the campaign.
struct Goal
{
    std::vector<std::string_view> icons;   // icons of the home screen that lead there; empty: taps at random
    std::vector<std::string_view> actions; // texts or pictures of the controls to tap there, the most important first
    std::vector<std::string_view> pages = {}; // tabs to open when nothing is left to tap
    int taps = 60;                            // ends after so many taps
    int repeats = 4;                          // of the same action on one visit
    int patience = 12;                        // ends after so many taps without effect
    int64_t energy = 0;                       // ends after spending so much; 0: no limit
    int64_t reserve = 6;                      // energy that must be left for other goals
    bool isFight = false;                     // also ends after two defeats, or without energy
    bool isCampaign = false;                  // after a defeat, tried again only with more power
    int visits = 0;         // how often an icon is tapped; 0: once a day, or whenever it has a red dot
    bool isCurious = false; // also taps controls that are new to him
};

/// Chooses what a player taps. He pursues the same goals in each session, then goes on with the rotating ones where he
/// stopped.
class Strategy
{
public:
    Strategy(Personality personality, PlayStyle playStyle, vz::Random& random)
        : personality_(personality), playStyle_(playStyle), random_(random)
    {}

    void beginDay();
    /// To be called at the start of a session.
    void beginSession();
    bool isFinished() const { return goal_ >= plan().always.size() + plan().round.size(); }

    /// Null if there is nothing to tap. `look` describes the whole screen.
    const Control* choose(const std::vector<Control>& controls, const std::string& top, const std::string& look);
    /// To be called after each tap with its effects.
    void onTapped(const Control& control, bool hasChanged, bool hasChangedItems);
    void onDefeat();

private:
    struct Tried
    {
        int times = 0, ineffective = 0;
        std::string look;   // the screen at the last tap
        int sameScreen = 0; // how often it led back to the same screen
        int deadEnds = 0;   // how often there was nothing to do behind it
    };
    struct Plan
    {
        std::vector<Goal> always, round;
    };
    static const Plan& plan();
    const Goal& goal() const;
    void next();
    void enterScreen(const std::string& top);
    bool isGoalDone() const;
    bool isExcluded(const Control& control) const;
    bool isExhausted(const Control& control, int most);
    std::string nameKey(const Control& control) const;
    std::string positionKey(const Control& control) const;
    std::string refusalKey(const Control& control) const;
    bool isNew(const Control& control) const;

    const Control* find(const std::vector<Control>& controls, std::string_view word, int most);
    bool matches(const Control& control, std::string_view word) const;
    const Control* chooseIcon(const std::vector<Control>& controls);
    const Control* chooseAction(const std::vector<Control>& controls);
    const Control* fillTeams(const std::vector<Control>& controls);
    const Control* openPage(const Control& control);
    const Control* chooseMode(const std::vector<Control>& controls);
    const Control* chooseExit(const std::vector<Control>& controls);
    const Control* chooseAtRandom(const std::vector<Control>& controls);
    double weightOf(const Control& control);

    Personality personality_;
    PlayStyle playStyle_;
    vz::Random& random_;
    size_t goal_ = 0;
    size_t resumeAt_ = 0; // where the last session stopped, among the rotating goals
    int taps_ = 0, ineffective_ = 0, defeats_ = 0;
    int tapsBeforeMode_ = 0;                       // `taps_` when the current mode was opened; 0: no mode is open
    int64_t powerAtDefeat_ = 0;                    // power at the last defeat in the campaign
    int64_t energyAtStart_ = 0;                    // at the start of the goal
    std::vector<std::string> path_{""};            // open screens, from the home screen on
    std::map<std::string, Tried> tried_;           // by screen and position, for the current goal
    std::map<std::string, int> exhaustedUpgrades_; // for how many heroes in a row an upgrade wasn't possible
    std::set<std::string> tappedEver_;             // controls that were ever tapped
    std::map<std::string, int> uses_;              // how often each mode was ever opened
    std::set<std::string> waysToActions_;          // controls that have led to a wanted action
    std::string last_;                             // control chosen last
    bool hasChangedItems_ = false;                 // whether it changed the player's items
    std::string icon_;                             // icon by which he left the home screen
    std::set<std::string> visitedToday_;           // places already visited today
};

}
