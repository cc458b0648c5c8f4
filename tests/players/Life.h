#pragma once
#include "../player.h"
#include "Mind.h"
#include "vz/Json.h"

namespace players {

/// How long he plays each day, beside the others.
int64_t hoursOf(int64_t number);

/// One player's days, from his first step in the game on. He taps what he sees and never calls a model. His line drops,
/// the server restarts, midnight comes while he plays.
class Life
{
public:
    Life(int number, uint64_t seed);
    /// The story of so many days, for the report. Leaves his world in the folder after each week, if there is one.
    vz::Json live(int64_t days, const std::string& worlds = {});
    /// What he does now, for whom he leaves behind. A thousand letters.
    static char* lastWords;

private:
    void spendDay();
    void comesBack(int64_t hour);
    void play(double minutes);
    void suffer();
    void restartServer();
    void stayOverMidnight();
    void sleep();
    void tomorrow();
    void keepWorld(const std::string& folder);
    void rest(double seconds);
    void startAgain();

    void act();
    bool waitForOthers(const std::vector<Spot>& spots);
    void standStill(const std::string& top);
    void tap(const Spot& spot, const std::string& top, const std::string& before);
    void hold(const Spot& spot);
    void drag(const Spot& spot);
    void takeBack(const Spot& spot);
    void arriveAtDeeds();
    bool followHand();
    bool isFighting() const { return !player_.sees("確定") && !player_.sees("繼續"); }
    void watchFight();

    void say(const std::string& what);
    void fault(const std::string& what);
    void settle();
    void note();
    void tellStory();

    int number_;
    Habit habit_;
    vz::Random random_;
    Mind mind_;
    Player player_;
    int64_t day_ = 1;
    bool isPastMidnight_ = false;
    int idle_ = 0, hands_ = 0, waits_ = 0, watches_ = 0;
    int64_t taps_ = 0, deeds_ = 0;
    std::vector<std::string> way_; // what he saw at each tap since his last deed
    size_t heard_ = 0;
    vz::Json story_;
    std::set<std::string> screens_, useful_;
    std::set<int64_t> functions_, tasks_, stores_;
    std::map<std::string, int64_t> dull_, refusals_, errors_;
    std::vector<std::map<std::string, int64_t>> tapped_;        // by control, in so many days each
    std::vector<std::map<std::string, int64_t>> done_, needed_; // by deed: how often, and the taps that led to it
    std::vector<std::string> faults_;
};

}
