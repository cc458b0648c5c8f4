/*
 * Plays a match in which both friends queue for a battlefield, are disturbed once, go back to it
 * and wait for its end. The helpers read the players' screens and not the server's records, so the
 * scene checks what the players themselves are told. The two results are compared once both
 * screens show one.
 */
#include "app/manager/screens/battlefield.h"
#include "Scene.h"
#include "app/rules/battlefield.h"

namespace duo {

/// Both fight on the same battlefield, and read the same result.
static const Scene battlefield{
    "battlefield", [](Evening& evening) {
        auto isThere = [](Friend& each) { return each.view() == LEGEND_OF_EMPIRE_VIEW.name; };
        auto enter = [&](Friend& each) {
            each.opens(FUNCTION_BATTLEFIELD);
            if (!isThere(each)) // else he has come back
                each.taps("開始配對");
        };
        for (auto& each : evening.friends)
            enter(each);
        evening.waits(1);
        evening.trouble();
        for (auto& each : evening.friends) { // their places are kept
            each.goesHome();
            enter(each);
            evening.expect(evening.waitsFor([&] { return isThere(each); }), "a player doesn't get to the battlefield");
        }
        // The message at the end: our points, theirs.
        auto resultOf = [](Friend& each) {
            // -1 stands for a message that isn't there yet, so that a side with 0 points still
            // counts as a result.
            std::pair<int, int> points{-1, -1};
            auto texts = each.reads();
            if (auto at = texts.find("戰場結束，"); at != std::string::npos) {
                auto digits = texts.find_first_of("0123456789", at);
                // "戰場結束，120比95" becomes {120, 95}.
                sscanf(texts.c_str() + digits, "%d比%d", &points.first, &points.second);
            }
            return points;
        };
        auto isOver = [&] {
            return resultOf(evening.friends[0]).first >= 0 && resultOf(evening.friends[1]).first >= 0;
        };
        evening.expect(evening.waitsFor(isOver, 660), "a player doesn't read the result");
        auto [ours, theirs] = resultOf(evening.friends[0]);
        auto other = resultOf(evening.friends[1]);
        // Opponents read mirrored results, such as 120:95 and 95:120, while players on the same
        // side read the same pair.
        evening.expect(other == std::pair(ours, theirs) || other == std::pair(theirs, ours),
                       "the two read different results");
    }};

}
