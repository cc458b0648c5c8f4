#include "Stop.h"
#include "app/manager/constants/items.h"

static constexpr vz::Screen<> RECRUIT{"RecruitView"};
static const Player::Options RICH{.has = {{ITEM_DIAMOND_ENTRY, 50000}, {ITEM_TAVERN_NORMAL_TICKET, 30}}, .level = 30};
static const Stop common{"recruit", RICH, [](Player& player) { player.opens(RECRUIT).waits(1); }};
static const Stop diamond{"recruit_diamond", RICH, [](Player& player) { player.opens(RECRUIT).taps("鑽石召喚").waits(1); }};
static const Stop ten{"recruit_ten", RICH, [](Player& player) {
                          player.opens(RECRUIT).taps("鑽石召喚").waits(.5).taps("召喚10次").waits(4);
                      }};
static const Stop one{"recruit_one", RICH, [](Player& player) { player.opens(RECRUIT).taps("召喚1次").waits(3); }};
