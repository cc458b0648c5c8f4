#include "app/models/powerrace/PowerRankingModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleBase.h"
#include "app/rules/powerrace.h"
#include "table/functions.pb.h"
#include "vz/Text.h"

static constexpr int64_t PLACES_WITH_PRIZES = 10;

PowerRankingModel::PowerRankingModel()
{
    rankings_.onPage = [this](size_t) {
        if (onRanking)
            onRanking();
    };
    rankings_.requestRanking(rankings_.getIndexByRankType(RANKING_ABILITY));
}

const RankingModel::Page* PowerRankingModel::page() const
{
    return rankings_.getRankDataByType(rankings_.getIndexByRankType(RANKING_ABILITY));
}

static PowerRankingModel::Place placeOf(const RankingModel::Row& row)
{
    int64_t rank = row.place();
    return {.who = row,
            .rank = rank,
            .ability = RankingModel::Row::number(row.arg2), // in this ranking, `arg2` is the player's power
            .award = PowerRankingModel::getAwardByRanking(rank)};
}

static bool getsPrize(const PowerRankingModel::Place& place)
{
    return place.rank > 0 && place.rank <= PLACES_WITH_PRIZES && place.ability >= setting("ABILITY_RANK_MIN_VALUE");
}

std::vector<PowerRankingModel::Place> PowerRankingModel::getRankingAwardAry() const
{
    std::vector<Place> places;
    if (!page())
        return places;
    for (auto& row : page()->rows)
        if (auto place = placeOf(row); getsPrize(place))
            places.push_back(std::move(place));
    std::ranges::stable_sort(places, {}, &Place::rank);
    return places;
}

std::optional<PowerRankingModel::Standing> PowerRankingModel::getSelfRankingInfo() const
{
    if (!page())
        return {};
    auto place = placeOf(page()->mySelf);
    bool isIn = getsPrize(place);
    return Standing{std::move(place), isIn};
}

/// The drop, a group of prizes, that a rank wins; 0 for none.
int64_t PowerRankingModel::getAwardByRanking(int64_t rank)
{
    for (auto& pair : app.configUtils->getVariable("ABILITY_RANK_AWARD").pairs())
        if (static_cast<int64_t>(pair[0]) == rank)
            return static_cast<int64_t>(pair[1]);
    return 0;
}

std::vector<PowerRankingModel::Goal> PowerRankingModel::getPowerAwardAry()
{
    std::vector<Goal> goals;
    for (auto& pair : app.configUtils->getVariable("ABILITY_VALUE_AWARD").pairs())
        goals.push_back({static_cast<int64_t>(pair[0]), static_cast<int64_t>(pair[1])});
    std::ranges::sort(goals, std::greater(), &Goal::power);
    return goals;
}

HeroModel* PowerRankingModel::getHeroInfo()
{
    return app.role().getHeroModeByEntry(getHeroEntry());
}

std::string PowerRankingModel::getFormatStr(int64_t ability)
{
    constexpr int64_t LARGE = 10000, TEXT_LARGE = 48043;
    if (ability < LARGE)
        return std::to_string(ability);
    auto shown = vz::format(text(TEXT_LARGE), static_cast<double>(ability) / LARGE);
    if (auto fraction = shown.find(".0"); fraction != std::string::npos && ability % LARGE == 0)
        shown.erase(fraction, 2);
    return shown;
}

PowerRankingModel::Time PowerRankingModel::getTimeForamt(int64_t seconds)
{
    if (seconds <= 0)
        return {};
    return {seconds / vz::DAY, app.timeUtils.timeToString(seconds % vz::DAY)};
}

int64_t PowerRankingModel::getTimeLeft()
{
    int64_t daysLeft = lastDayOfPowerRace() - app.role().getServerOpenDays();
    if (daysLeft < 0)
        return 0;
    return daysLeft * vz::DAY + POWER_RACE_ENDS - app.timeUtils.getDateBySec().secondsOfDay();
}
