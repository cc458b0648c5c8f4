#pragma once
#include "../player.h"
#include "Strategy.h"
#include "vz/Json.h"

namespace players {

/// The duration of a player's simulation, compared with the others.
int64_t costOf(int64_t number);

/// A player's world after some days, which an earlier run has saved.
struct SavedWorld
{
    std::string file;
    int64_t day = 0, time = 0;
};

/// Simulates a player from his first start of the game, or from a saved world on. He taps what the screen shows and
/// never calls a model. Meanwhile the connection breaks, the server restarts, and midnight comes.
class SimulatedPlayer
{
public:
    SimulatedPlayer(int number, uint64_t seed, const SavedWorld& start = {});
    /// Plays until this day and returns the results for the report. Saves the player's world after each week in the
    /// folder `worlds`, and a line about each day in the folder `diaries`, if there are such.
    vz::Json run(int64_t days, const std::string& worlds = {}, const std::string& diaries = {});
    /// What the player is doing, readable for the parent process after a crash.
    static char* currentAction;
    static constexpr size_t ACTION_SIZE = 1000; // bytes

private:
    void playDay();
    void startSession(int64_t hour);
    void play(double minutes);
    void disturb();
    void restartServer();
    void playOverMidnight();
    void endDay();
    void skipToNextDay();
    void saveWorld(const std::string& folder);
    void wait(double seconds);
    void restartAndSignIn();

    void act();
    bool waitForOthers(const std::vector<Control>& controls);
    void handleNothingToTap(const std::string& top);
    void tap(const Control& control, const std::string& top, const std::string& before);
    void hold(const Control& control);
    void drag(const Control& control);
    void undoLineupChange(const Control& control);
    void countRequests();
    bool followTutorial();
    bool isFighting() const { return !player_.sees("確定") && !player_.sees("繼續"); }
    void playFight();

    void log(const std::string& what);
    void addFault(const std::string& what);
    void compareWithServer();
    /// Reports what the player could do, but hasn't done for days: then he may not see the button for it.
    void checkNeglect();
    void recordDay();
    void writeDiary(const std::string& folder);
    void recordTotals();

    int number_;
    PlayStyle playStyle_;
    vz::Random random_;
    Strategy strategy_;
    Player player_;
    int64_t day_;
    bool isPastMidnight_ = false;
    int nothingToTap_ = 0, tutorialSteps_ = 0, waitedForOthers_ = 0, waitedForChange_ = 0;
    int64_t taps_ = 0, effectiveRequests_ = 0;
    std::vector<std::string> screensOnTheWay_; // at each tap since the last effective request, without detours
    int daysWithEasyStage_ = 0, daysWithEnergy_ = 0; // in a row
    size_t logPosition_ = 0, fightsInDiary_ = 0;
    vz::Json result_;
    std::set<std::string> screens_, effective_;
    std::set<int64_t> functions_, tasks_, stores_;
    std::map<std::string, int64_t> ineffective_, refusals_, errors_;
    std::map<std::string, int64_t> gold_; // by type of request
    // One map for each DAYS_TOGETHER days.
    std::vector<std::map<std::string, int64_t>> tapped_;     // by control
    std::vector<std::map<std::string, int64_t>> requests_;   // by type
    std::vector<std::map<std::string, int64_t>> neededTaps_; // that led to them, by type
    std::vector<std::string> faults_;
};

}
