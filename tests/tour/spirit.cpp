/*
 * Shows the spirit screen, its three tabs and the dialogs behind them. The prepare step fills one
 * state message with nine spirits and twelve jewels, and links some of them to heroes and to each
 * other. The stops go through openSpirit, which opens the wanted tab and returns the player so
 * that taps can be chained on.
 */
#include "app/manager/screens/spirit.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "message/login.pb.h"

namespace {

/// A player whose first four heroes have spirits, one of them with jewels, and who has more of both in the bag.
const Player::Options OPTIONS{
    .has = {{200131, 12400}, {200132, 300}, {2302, 900}, {26100, 12}, {ITEM_GOLD_ENTRY, 3652000}},
    .level = 62,
    .prepare = [](server::Player& role) {
        auto& all = role.state.change<msg::QueryMyselfHeroRes>();
        int hero = 0;
        // The first pair is written out to give the list its element type; bare braces alone could
        // not be deduced.
        for (auto [entry, level] : {std::pair(2323009, 38),
                                    {2352007, 30},
                                    {2373004, 42},
                                    {2312008, 21},
                                    {2333006, 30},
                                    {2362008, 26},
                                    {2331010, 18},
                                    {2371009, 12},
                                    {2361002, 1}}) {
            role.give(TYPE_SPRITE, entry, 1);
            // give adds the new spirit at the end of the list, so the last element is the one just
            // made. The same holds for the jewels below.
            auto& spirit = *all.mutable_element_sprite()->rbegin();
            spirit.set_level(level);
            // The counter goes up for every spirit, but just the first four get a hero, and fewer
            // if the player has fewer: with three heroes the fourth spirit stays free.
            if (++hero <= 4 && hero <= all.heroes_size())
                spirit.set_hero_entry(all.heroes(hero - 1).entry());
        }
        // Must come after the loop above, because the jewels copy the hero that was set there.
        auto& first = *all.mutable_element_sprite(0);
        int64_t slot = 0;
        for (int64_t entry : {2620203, 2650105, 2670101, 2630104, 2640102, 2610101, 2620101, 2660301, 2680204, 2640101,
                              2610102, 2650101}) {
            role.give(TYPE_ELEMENT_JEWEL, entry, 1);
            auto& jewel = *all.mutable_element_jewel()->rbegin();
            // Four jewels go into the spirit and the other eight stay in the bag.
            if (++slot > 4)
                continue;
            jewel.set_sprite_id(first.id());
            jewel.set_hero_entry(first.hero_entry());
            // Positions count from 1 but holes from 0: the third jewel, 2670101, gets position 3
            // and hole 2.
            jewel.set_position(slot);
            // The link is kept on both sides, so change them together. set_holes replaces a value
            // and does not lengthen the list, so the spirit must already have these four holes.
            first.set_holes(static_cast<int>(slot - 1), jewel.id());
        }
    }};

constexpr int ATTRIBUTES = 1, JEWELS = 2, TALENTS = 3; // tabs

Player& openSpirit(Player& player, int tab = ATTRIBUTES)
{
    return player.opens(SPIRIT_VIEW, {.hero_tab_index = tab}).waits(1);
}

const Stop attributes{"spirit", OPTIONS, [](Player& player) { openSpirit(player); }};
const Stop jewels{"spirit_beads", OPTIONS, [](Player& player) { openSpirit(player, JEWELS); }};
const Stop talents{"spirit_talents", OPTIONS, [](Player& player) { openSpirit(player, TALENTS); }};
// Leaves OPTIONS out, so no spirits are handed to this player.
const Stop nobody{"spirit_none", {.level = 31}, [](Player& player) { openSpirit(player); }};
// The present spirit is put down first; the label for choosing one is tapped after that.
const Stop choose{"spirit_choose", OPTIONS,
                  [](Player& player) { openSpirit(player).taps("放下").waits(1).taps("選擇星火").waits(1); }};
const Stop level{"spirit_level", OPTIONS, [](Player& player) { openSpirit(player).taps("升級").waits(1); }};
const Stop grade{"spirit_grow", OPTIONS, [](Player& player) { openSpirit(player).taps("進階").waits(1); }};
const Stop fed{"spirit_fed", OPTIONS,
               [](Player& player) { openSpirit(player).taps("升級").waits(1).taps("餵他").waits(.5); }};
// Needs a slot that is still free, so filling more holes in OPTIONS could leave this tap without a
// target.
const Stop bag{"spirit_bag", OPTIONS,
               [](Player& player) { openSpirit(player, JEWELS).tapsPicture("ui/spirit_slot_free").waits(1); }};
const Stop one{"spirit_bead", OPTIONS, [](Player& player) { openSpirit(player, JEWELS).taps("二品").waits(1); }};
const Stop feeding{"spirit_bead_grow", OPTIONS, [](Player& player) {
                       openSpirit(player, JEWELS).taps("二品").waits(1).taps("升級").waits(1).taps("全選").waits(.5);
                   }};
const Stop rise{"spirit_bead_grade", OPTIONS,
                [](Player& player) { openSpirit(player, JEWELS).taps("一品").waits(1).taps("升品").waits(1); }};
const Stop book{"spirit_book", OPTIONS,
                [](Player& player) { openSpirit(player).tapsPicture("ui/func_collection").waits(1); }};

}
