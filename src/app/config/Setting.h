#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// A value of the game's settings. It is stored as a text. The caller chooses the type, and gets the fallback or an
/// empty list when the setting is missing or has another type.
class Setting
{
public:
    using Numbers = std::vector<double>;
    using Texts = std::vector<std::string>;

    Setting() = default;
    explicit Setting(std::string_view text) : text_(text), isThere_(true) {}

    explicit operator bool() const { return isThere_; }
    bool isList() const;
    std::string_view text() const { return text_; }

    /// "400"
    double number(double fallback = 0) const;
    /// "[1,3,5]"
    Numbers numbers() const;
    /// "[[10,2],[20,5]]", or the same in braces: "{{0,0.05},{1,0.2},}"
    std::vector<Numbers> pairs() const;
    /// "{{{0,0.05},{1,1},},{{0,1}}}"
    std::vector<std::vector<Numbers>> tables() const;
    /// "["12:00","14:00"]"
    Texts texts() const;
    /// "[["12:00","14:00"],["18:00","20:00"]]"
    std::vector<Texts> textPairs() const;
    /// "20:3:50", split at the sign
    Texts parts(char sign) const;

private:
    std::string_view text_; // points into the table of settings, which is never freed
    bool isThere_ = false;
};

/// The price of purchases beyond the end of the list.
enum class BeyondPriceList { LastPrice, Free };

/// The price of the n-th purchase, from 1. `tiers` are pairs of price and count: the first purchases cost the first
/// price, the next ones the second.
int64_t priceOf(const std::vector<Setting::Numbers>& tiers, int64_t purchase,
                BeyondPriceList beyond = BeyondPriceList::LastPrice);
/// The price of `more` purchases after `bought` earlier ones.
int64_t priceOfMore(const std::vector<Setting::Numbers>& tiers, int64_t bought, int64_t more);

/// The drop for a rank. `ranks` are pairs of rank and drop; the first pair whose rank is at least the player's counts.
/// 0 beyond the last one.
int64_t dropOfRank(const std::vector<Setting::Numbers>& ranks, int64_t rank);
