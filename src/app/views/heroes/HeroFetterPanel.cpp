/*
 * Lists a hero's friendships with their goals and bonuses and lets the player activate those whose
 * goal is reached. `show` fills the list through `cellOf`, then records the reached goals as seen,
 * and has the red dots counted anew in the next frame if there was something new. Activating only
 * sends a request; the cell itself isn't changed here.
 */
#include "app/views/heroes/HeroFetterPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/rules/friendships.h"
#include "table/heroes.pb.h"
#include "vz/GridView.h"

namespace heroes {

namespace {

constexpr int64_t TEXT_FIRST = 990151;
// Leaves 16 free on either side of the card, which fits the list's position in `show`.
constexpr vz::Size CELL{GrowthPanel::CARD.w - 32, 92};

std::string effectOf(const table::FriendshipInfo& row)
{
    std::string words;
    for (auto [kind, value] : bonusesOf(row))
        words += bonusText(kind, value) + "  ";
    return words;
}

/// Marks reached goals as seen. Returns whether any of them was new.
bool markSeen(HeroModel& hero, const std::vector<const table::FriendshipInfo*>& rows)
{
    bool isNews = false;
    for (auto row : rows)
        if (hero.isHeroOwned() && app.roleModel->getFetterStatusByConfig(*row) && !hero.hasSeen(*row)) {
            // The key is made from the hero and the friendship's order, so each pair has a mark of
            // its own: hero 12 and order 3 add "12_3" to the prefix.
            app.roleModel->setRoleItem(fmt::format("{}{}_{}", FETTER_KEY, hero.entry(), row->order()), "1");
            isNews = true;
        }
    return isNews;
}
}

/// Lists the hero's friendships. In this file, "fetter" stands for them. In messages it is a bond, which another panel
/// shows.
void HeroFetterPanel::show()
{
    using Row = const table::FriendshipInfo*;
    auto list = card->add<vz::GridView<Row>>(
        {.at = {16, 14}, .anchor = {0, 0}}, vz::GridOptions{.view = {CELL.w, SIZE.h - 28}, .cell = CELL, .gap = {0, 6}},
        [this](const Row& row, int) { return cellOf(*row); });
    auto friendships = app.roleModel->getFetterConfigByEntry(hero().entry());
    list->fill(friendships);
    if (friendships.empty())
        kit::label(*card, {.at = card->center()}, text(WORD_NO_FRIENDS), style::PAPER.sized(20));
    bool hasSeenNews = markSeen(hero(), friendships);
    if (hasSeenNews) // the tab's red dot goes out, once this panel has been built
        nextFrame([entry = hero().entry()] {
            // Looks the hero up again by entry instead of keeping the panel or its model, as
            // either may be gone by the next frame.
            if (auto model = app.roleModel->getHeroByHeroEntry(entry))
                model->calRedPot();
        });
}

vz::Ptr<vz::Node> HeroFetterPanel::cellOf(const table::FriendshipInfo& row)
{
    bool isActive = hero().getFriendShipOpen(row.order());
    // True only for a goal that is reached but not activated yet. An active friendship is thus
    // never highlighted, and gets a label in place of the button.
    bool isMet = !isActive && app.roleModel->getFetterStatusByConfig(row);
    auto cell = vz::make<Node>(CELL);
    kit::row(*cell, {.at = cell->center()}, CELL, isMet ? kit::Row::Gold : kit::Row::Plain);
    kit::label(*cell, {.at = {18, 70}, .anchor = {0, .5f}}, text(row.name()),
               {.size = 20, .color = style::COST, .face = vz::Face::Serif});
    kit::label(*cell, {.at = {18, 47}, .anchor = {0, .5f}}, text(row.des()), style::PAPER.sized(16))
        ->shrinkTo(CELL.w - 160, 12);
    kit::label(*cell, {.at = {18, 25}, .anchor = {0, .5f}}, effectOf(row),
               style::PAPER.sized(16).colored(isActive ? style::GAIN : style::INK_LABEL));
    if (isActive) {
        kit::label(*cell, {.at = {CELL.w - 66, CELL.h / 2}}, text(WORD_ACTIVE),
                   style::PAPER.sized(18).colored(style::GAIN));
        return cell;
    }
    // The callback refers to the row without copying it, so the table's rows must outlast the
    // cell.
    auto button = kit::button(
        *cell, {.at = {CELL.w - 70, CELL.h / 2}}, text(WORD_ACTIVATE), kit::ButtonKind::Small,
        [this, &row, isMet] {
            if (!checkHeroOwned())
                return;
            // A gray button still reacts to taps: it names the goal to reach first, and no request
            // is sent.
            if (!isMet)
                return toast(text(TEXT_FIRST, {text(row.des())}));
            app.roleModel->ActiveFriendshipReq(hero().entry(), row.order());
        },
        104);
    button->gray = !isMet;
    if (isMet)
        kit::dot(*button);
    return cell;
}

}
