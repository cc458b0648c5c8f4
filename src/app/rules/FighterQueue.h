#pragma once
#include <deque>
#include <utility>

inline constexpr int WINS_BEFORE_REQUEUE = 3;

/// A queue of fighters, of whom the first one fights. A winner stays in front; from the third win on, a winner goes to
/// the end of the queue after each fight.
template<class Fighter>
class FighterQueue
{
public:
    void add(Fighter fighter) { standing_.push_back({std::move(fighter)}); }
    bool empty() const { return standing_.empty(); }
    size_t size() const { return standing_.size(); }
    const Fighter& operator[](size_t place) const { return standing_[place].fighter; }
    Fighter& first() { return standing_.front().fighter; }

    void removeFirst() { standing_.pop_front(); }
    /// The first one has won.
    void countWin()
    {
        if (++standing_.front().wins < WINS_BEFORE_REQUEUE)
            return;
        standing_.push_back(std::move(standing_.front()));
        standing_.pop_front();
    }

private:
    struct Place
    {
        Fighter fighter;
        int wins = 0;
    };
    std::deque<Place> standing_;
};
