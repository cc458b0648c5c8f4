/*
 * Walks through the relic screen with a player who holds some pieces and a few artifacts. Every
 * stop opens the same view; what differs is the entry it selects and the labels or buttons tapped
 * afterwards. Most start from LID, while 24010 is used where the pieces 24011 to 24014 are all at
 * hand.
 */
#include "app/manager/screens/relic.h"
#include "Stop.h"
#include "message/relic.pb.h"

/// A player with pieces of several relics, and a few artifacts.
static const Player::Options OPTIONS{
    .has = {{25041, 2}, {25043, 1}, {25044, 3}, {25045, 1}, {24011, 1}, {24012, 1}, {24013, 2}, {24014, 1}, {24031, 1}},
    .level = 57,
    .prepare = [](server::Player& role) {
        // 24010 stands in the list twice on purpose of count: each pass gives one, so the player
        // ends up with two more of it.
        for (int64_t artifact : {24030, 24010, 24010, 23510})
            role.give(TYPE_ARTIFACT, artifact, 1);
        // A point in time, not a length: 11565 seconds from the server's present, or 3 hours, 12
        // minutes and 45 seconds.
        role.changeStats().set_relic_avoid_time(role.server.now() + 11565);
    }};
// Of the entries next to this one, OPTIONS has 25041, 25043, 25044 and 25045 but no 25042, so the
// row has a gap.
static const RobHolyEquipData LID{.selectEntry = 25040};

static const Stop relics{"relic", OPTIONS, [](Player& player) { player.opens(ROB_HOLY_EQUIP_VIEW, LID).waits(1); }};
static const Stop whole{"relic_whole", OPTIONS,
                        [](Player& player) { player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = 24010}).waits(1); }};
static const Stop holders{"relic_rob", OPTIONS, [](Player& player) {
                              player.opens(ROB_HOLY_EQUIP_VIEW, LID).waits(1).taps("去搶").waits(3);
                          }};
static const Stop record{"relic_record", OPTIONS, [](Player& player) {
                             player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = 23000}).waits(1).taps("快速探索");
                             // The search repeats by itself after this tap, so six seconds are
                             // allowed for it to build up a record.
                             player.waits(1).taps("一直找到湊齊為止").waits(6);
                         }};
static const Stop robbery{"relic_robbery", OPTIONS, [](Player& player) {
                              player.opens(ROB_HOLY_EQUIP_VIEW, LID).waits(1).taps("去搶").waits(3);
                              // Two buttons in turn: the small one picks a holder, the large one
                              // goes on from there.
                              player.tapsPicture("ui/btn_small_yellow").waits(1).tapsPicture("ui/btn_yellow").waits(3);
                          }};
static const Stop explore{"relic_explore", OPTIONS, [](Player& player) {
                              player.opens(ROB_HOLY_EQUIP_VIEW, LID).waits(1).taps("快速探索").waits(1);
                          }};
static const Stop tasks{"relic_tasks", OPTIONS,
                        [](Player& player) { player.opens(ROB_HOLY_EQUIP_VIEW, LID).waits(1).taps("任務").waits(1); }};
static const Stop protection{"relic_protect", OPTIONS, [](Player& player) {
                                 player.opens(ROB_HOLY_EQUIP_VIEW, LID).waits(1).taps("護寶").waits(1);
                             }};
static const Stop fusion{"relic_fuse", OPTIONS, [](Player& player) {
                             player.opens(ROB_HOLY_EQUIP_VIEW, LID).waits(1).taps("熔煉").waits(1);
                             player.taps("好風箱").waits(1).taps("好胡椒罐").waits(1);
                         }};
// No wait after the tap, so the stop ends right at the start of what the button sets off.
static const Stop made{"relic_made", OPTIONS, [](Player& player) {
                           player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = 24010}).waits(1).taps("合成");
                       }};
// Brings its own pieces instead of OPTIONS. The smallest count is 3, against 1 in OPTIONS, so the
// same button has more than one set to work with.
static const Stop several{
    "relic_several", {.has = {{24011, 4}, {24012, 3}, {24013, 3}, {24014, 5}}, .level = 57}, [](Player& player) {
        player.opens(ROB_HOLY_EQUIP_VIEW, {.selectEntry = 24010}).waits(1).taps("合成").waits(1);
    }};
