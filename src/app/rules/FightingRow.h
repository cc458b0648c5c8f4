#pragma once
#include <deque>
#include <utility>

/// So many wins, and a fighter steps back.
inline constexpr int WINS_TILL_REST = 3;

/// The first of a row fights. Whoever wins stays and takes on the next; from his third win on he steps back behind the
/// others after each.
template<class Fighter>
class FightingRow
{
public:
    void add(Fighter fighter) { standing_.push_back({std::move(fighter)}); }
    bool empty() const { return standing_.empty(); }
    size_t size() const { return standing_.size(); }
    const Fighter& operator[](size_t place) const { return standing_[place].fighter; }
    Fighter& first() { return standing_.front().fighter; }

    void lose() { standing_.pop_front(); }
    void win()
    {
        if (++standing_.front().wins < WINS_TILL_REST)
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
