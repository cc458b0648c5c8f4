#pragma once
#include <algorithm>
#include <iterator>
#include <tuple>

namespace vz {

/// Loops over several lists in parallel, as far as the shortest goes:
///
///     for (auto [kind, value] : vz::zip(row.attr_class(), row.attr_value()))
template<class... Lists>
auto zip(Lists&... lists) // references, so that no temporary list is accepted
{
    class Places
    {
    public:
        Places(std::tuple<decltype(lists.begin())...> at, int64_t left) : at_(at), left_(left) {}

        Places begin() const { return *this; }
        std::default_sentinel_t end() const { return {}; }

        auto operator*() const
        {
            return std::apply([](auto&... each) { return std::tuple<decltype(*each)...>(*each...); }, at_);
        }
        Places& operator++()
        {
            std::apply([](auto&... each) { (++each, ...); }, at_);
            left_--;
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return left_ == 0; }

    private:
        std::tuple<decltype(lists.begin())...> at_;
        int64_t left_;
    };
    return Places({lists.begin()...}, std::min({static_cast<int64_t>(lists.size())...}));
}

}
