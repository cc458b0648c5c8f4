#pragma once
#include "eyes.h"
#include "vz/Random.h"
#include <map>
#include <set>

namespace players {

enum class Temper { Thrifty, Greedy, Hasty, Social };
enum class Habit { Free, Casual, Paying };

/// What somebody leaves the town for.
struct Errand
{
    std::vector<std::string_view> icons;      // in the town that lead there; none: wherever he likes
    std::vector<std::string_view> deeds;      // what he does there, the dearest first
    std::vector<std::string_view> pages = {}; // to which he turns when nothing is left to do
    int taps = 60;                            // after which he has had enough
    int repeats = 4;                          // of the same deed on one visit
    int patience = 12;                        // taps in vain
    int64_t energy = 0;                       // that he spends on it at most; 0: no matter
    int64_t keeps = 6;                        // energy of a fight, or for what comes after
    bool isFight = false;                     // ends with two defeats, or without energy
    bool isRoad = false;                      // who was beaten there comes back when he is stronger
    int visits = 0;                           // without a dot too, and more than once a day
    bool isCurious = false;                   // tries what he has never tried
};

/// What a player wants: he goes through the same errands whenever he plays, then looks about for what he hasn't tried.
class Mind
{
public:
    Mind(Temper temper, Habit habit, vz::Random& random) : temper_(temper), habit_(habit), random_(random) {}

    void beginDay();
    /// He sits down to play.
    void begin();
    bool isContent() const { return errand_ >= plan().always.size() + plan().round.size(); }

    /// Nothing when there is nothing that he would tap. `look` is the whole screen as he sees it.
    const Spot* choose(const std::vector<Spot>& spots, const std::string& top, const std::string& look);
    /// What came of it.
    void learn(const Spot& spot, bool hasChanged, bool isDeed);
    void lost();

private:
    struct Tried
    {
        int times = 0, inVain = 0;
        std::string look;  // of the screen, the last time
        int nowhere = 0;   // often it led back to just that
        int fruitless = 0; // often there was nothing to do behind it
    };
    struct Plan
    {
        std::vector<Errand> always, round;
    };
    static const Plan& plan();
    const Errand& errand() const;
    void next();
    void arrive(const std::string& top);
    bool isDone() const;
    bool isOut(const Spot& spot) const;
    bool isTired(const Spot& spot, int most);
    std::string nameOf(const Spot& spot) const;
    std::string placeOf(const Spot& spot) const;
    std::string refusedNow(const Spot& spot) const;
    bool isNew(const Spot& spot) const;

    const Spot* find(const std::vector<Spot>& spots, std::string_view word, int most);
    bool isMeant(const Spot& spot, std::string_view word) const;
    const Spot* inTown(const std::vector<Spot>& spots);
    const Spot* wanted(const std::vector<Spot>& spots);
    const Spot* fillTeams(const std::vector<Spot>& spots);
    const Spot* turnTo(const Spot& spot);
    const Spot* todaysDoor(const std::vector<Spot>& spots);
    const Spot* wayBack(const std::vector<Spot>& spots);
    const Spot* anything(const std::vector<Spot>& spots);
    double appeal(const Spot& spot);

    Temper temper_;
    Habit habit_;
    vz::Random& random_;
    size_t errand_ = 0;
    size_t stopped_ = 0; // in the round
    int taps_ = 0, inVain_ = 0, losses_ = 0;
    int door_ = 0;                       // his taps when he went through one of a hub
    int64_t beaten_ = 0;                 // his power then
    int64_t energy_ = 0;                 // when the errand began
    std::vector<std::string> path_{""};  // the screens on which he stands
    std::map<std::string, Tried> tried_; // by screen and place, during this errand
    std::map<std::string, int> spent_;   // growth for which nothing is left, by hero after hero in vain
    std::set<std::string> known_;        // by name, for life
    std::map<std::string, int> uses_;    // of doors, for life
    std::set<std::string> ways_;         // after which he could do what he wanted
    std::string last_;                   // that he chose himself
    bool isDeed_ = false;                // that was one
    std::string icon_;                   // by which he left the town
    std::set<std::string> today_;        // places that are worth one visit a day
};

}
