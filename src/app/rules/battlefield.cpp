#include "app/rules/battlefield.h"
#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "vz/Files.h"
#include "vz/Json.h"
#include <cmath>
#include <fmt/format.h>

namespace {

constexpr int64_t PART = (1 << 14) - 1; // mask for a part of a packed number
constexpr int PART_BITS = 14, HIGHEST = 2 * PART_BITS;

int64_t thousandths(double value)
{
    return static_cast<int64_t>(std::floor(std::abs(value * 1000)));
}

/// The quadrant into which a direction points, clockwise from the upper left. Y grows upwards. An axis belongs to the
/// quadrant that follows it clockwise: straight up is `UPPER_RIGHT`.
int64_t quadrantOf(double x, double y)
{
    enum { UPPER_LEFT, UPPER_RIGHT, LOWER_RIGHT, LOWER_LEFT };
    if (x >= 0 && y > 0)
        return UPPER_RIGHT;
    if (x > 0 && y <= 0)
        return LOWER_RIGHT;
    if (x <= 0 && y < 0)
        return LOWER_LEFT;
    return UPPER_LEFT;
}

}

LegendOfEmpireConfig::Position LegendOfEmpireConfig::posServerToClient(int64_t packed)
{
    return {packed >> HIGHEST, static_cast<double>(packed >> PART_BITS & PART), static_cast<double>(packed & PART)};
}

int64_t LegendOfEmpireConfig::posClientToServer(int64_t road, double x, double y)
{
    return road << HIGHEST | static_cast<int64_t>(x) << PART_BITS | static_cast<int64_t>(y);
}

/// A direction is sent as its quadrant, clockwise from the upper left, and the amounts of x and y in thousandths.
LegendOfEmpireConfig::Direction LegendOfEmpireConfig::dirServerToClient(int64_t packed)
{
    constexpr Direction SIGNS[] = {{-1, 1}, {1, 1}, {1, -1}, {-1, -1}}; // of the quadrants
    int64_t quadrant = packed >> HIGHEST;
    auto sign = quadrant >= 0 && quadrant < std::ssize(SIGNS) ? SIGNS[quadrant] : Direction{1, 1};
    return {sign.x * static_cast<double>(packed >> PART_BITS & PART) / 1000,
            sign.y * static_cast<double>(packed & PART) / 1000};
}

int64_t LegendOfEmpireConfig::dirClientToServer(double x, double y)
{
    return quadrantOf(x, y) << HIGHEST | thousandths(x) << PART_BITS | thousandths(y);
}

LegendOfEmpireConfig::Moment LegendOfEmpireConfig::frameServerToClient(int64_t packed)
{
    return {packed >> 16, packed & 0xffff};
}

int64_t LegendOfEmpireConfig::frameClientToServer(int64_t moveNum, int64_t frame)
{
    return moveNum << 16 | frame;
}

// --- the ground

BattlefieldRoad BattlefieldRoad::read(int64_t map, int64_t road)
{
    auto path = fmt::format("image/configImage/legendOfEmpire/data/{}_{}/map.data", map, road);
    auto data = vz::readJson(vz::readFile(tableFiles().folder() + "/" + path).value_or(""));
    auto whole = [](const vz::Json& record, const char* name) {
        return static_cast<int64_t>(vz::numberIn(record, name));
    };
    BattlefieldRoad made;
    for (auto& cell : vz::partOf(data, "arr")) // the ground
        made.cells.emplace(whole(cell, "x"), whole(cell, "y"));
    for (auto& thing : vz::partOf(data, "build"))
        made.build.push_back({whole(thing, "id"), {road, vz::numberIn(thing, "x"), vz::numberIn(thing, "y")}});
    return made;
}

const BattlefieldRoad::Build* BattlefieldRoad::find(int64_t id) const
{
    auto found = std::ranges::find(build, id, &Build::id);
    return found == build.end() ? nullptr : &*found;
}

/// Whether players can walk there. `cells` has the parts of the road that are ground. A road is one cell deep.
bool BattlefieldRoad::isGround(double x, double y) const
{
    constexpr double CELL_LENGTH = 71, CELL_DEPTH = DEPTH;
    return x >= 0 && y >= 0 &&
           cells.contains({static_cast<int64_t>(x / CELL_LENGTH), static_cast<int64_t>(y / CELL_DEPTH)});
}

BattlefieldRoad::Position BattlefieldRoad::walk(const Position& from, const LegendOfEmpireConfig::Direction& dir,
                                                double distance) const
{
    double x = from.x + dir.x * distance, y = from.y + dir.y * distance;
    if (isGround(x, y))
        return {from.road, x, y};
    if (isGround(x, from.y))
        return {from.road, x, from.y};
    return {from.road, from.x, isGround(from.x, y) ? y : from.y};
}
