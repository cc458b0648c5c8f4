/*
 * Lists a hero's bonds as rows, offers to raise each, and draws the hero with the partners
 * underneath. The constructor fixes the card's height from the configured bonds, and `show` sizes
 * both the list and the stage of figures by it. A row looks up the step for its bond's present
 * level; `showPartners` draws the conditions of that step and hands back the first unmet one. The
 * row's button then either shows that text or asks the server for the upgrade.
 */
#include "app/views/heroes/HeroFriendPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/views/common/heads.h"
#include "table/bonds.pb.h"
#include "table/heroes.pb.h"
#include "vz/Figure.h"
#include "vz/GridView.h"

namespace heroes {

namespace {

enum Text : int64_t { TEXT_DEEPEN = 990142, TEXT_FIND = 990149, TEXT_RAISE };
constexpr vz::Size CELL{GrowthPanel::CARD.w - 32, 124};
// `EDGES` is the margin above and below the list together, so it has to stay twice the 14 at which
// `show` places the list.
constexpr float GAP = 6, EDGES = 28;

}

/// The card is only as tall as its bonds need.
HeroFriendPanel::HeroFriendPanel(int64_t hero, SlayersModel& model) : GrowthPanel(hero, model)
{
    // Counts at least one row, so that a hero without bonds still gets a card with room for the
    // message in `show`.
    auto bonds = static_cast<float>(std::max<size_t>(1, app.configUtils->getFetterInfoByHeroEntry(hero).size()));
    // Two bonds give 28 + 2 * (124 + 6) = 288. With many bonds the panel's height is the limit,
    // and the list's view is then shorter than its rows.
    cardHeight = std::min(SIZE.h, EDGES + bonds * (CELL.h + GAP));
}

void HeroFriendPanel::show()
{
    auto list = card->add<vz::GridView<msg::HeroFetterRecord>>(
        {.at = {16, 14}, .anchor = {0, 0}},
        vz::GridOptions{.view = {CELL.w, cardHeight - EDGES}, .cell = CELL, .gap = {0, GAP}},
        [this](const msg::HeroFetterRecord& bond, int) { return cellOf(bond); });
    std::vector<msg::HeroFetterRecord> bonds(hero().record.fetters().begin(), hero().record.fetters().end());
    // Only the entry is set here, so level and status keep the protobuf default of 0, and the rows
    // show the conditions of level 0.
    if (bonds.empty()) // heroes that the player doesn't have show their bonds too
        for (auto& row : app.configUtils->getFetterInfoByHeroEntry(hero().entry()))
            bonds.emplace_back().set_entry(row.entry());
    list->fill(bonds);
    showFriends(bonds);
    if (bonds.empty())
        kit::label(*card, {.at = card->center()}, text(WORD_NO_FRIENDS), style::PAPER.sized(20));
}

/// The heroes with whom these bonds are.
static std::vector<const table::HeroInfo*> partnersOf(const std::vector<msg::HeroFetterRecord>& bonds)
{
    // Follows the order of the bonds. A hero who is a partner in two bonds is listed twice.
    std::vector<const table::HeroInfo*> partners;
    for (auto& bond : bonds)
        if (auto step = app.configUtils->getFetterUpgradeInfo(bond.entry(), bond.level()))
            for (int64_t partner : step->hero())
                if (auto info = app.configUtils->getHeroInfoByEntry(partner))
                    partners.push_back(info);
    return partners;
}

/// Shows the figures of the hero and the partners in the space below the bonds, if there is enough. Heroes that the
/// player doesn't have are grey.
void HeroFriendPanel::showFriends(const std::vector<msg::HeroFetterRecord>& bonds)
{
    constexpr float SPACE = 10, APART = 150;
    constexpr float FULL_HEIGHT = 260, LEAST_HEIGHT = 150; // in less than the full height the figures are smaller
    // What the card and the gap leave over: the more bonds, the lower this is, until the figures
    // are left out.
    vz::Size view{SIZE.w, SIZE.h - cardHeight - SPACE};
    if (view.h < LEAST_HEIGHT)
        return;
    auto friends = partnersOf(bonds);
    // The hero stands leftmost. This also keeps the list from being empty, which the unsigned
    // `size() - 1` below needs.
    friends.insert(friends.begin(), &hero().info());
    auto frame = card->add<vz::NinePatch>({.at = {0, -SPACE}, .anchor = {0, 1}}, "ui/inset", view);
    auto stage = frame->add<Node>({.at = {4, 4}, .anchor = {0, 0}}, vz::Size{view.w - 8, view.h - 8});
    stage->clips = true;
    // A view 195 high gives a zoom of .75; from 260 on, the figures keep their full size.
    float zoom = std::min(1.f, view.h / FULL_HEIGHT);
    stage->add<vz::Sprite>({.at = stage->center() + vz::Vec2{0, 20}, .scale = .6f}, "ui/home_dawn");
    // Centres the row: with three figures the first stands 150 left of the middle, the second in
    // it and the third 150 right.
    float x = stage->size.w / 2 - APART * static_cast<float>(friends.size() - 1) / 2;
    for (auto info : friends) {
        constexpr float FEET = 20;
        stage->add<vz::Sprite>({.at = {x, FEET + 2}, .scale = 1.3f * zoom}, "ui/shadow");
        auto figure =
            stage->add<vz::Figure>({.at = {x, FEET}, .scale = 1.25f * zoom}, std::to_string(info->image_id()));
        figure->play("idle");
        figure->gray = !app.role().getHeroByHeroEntry(info->entry());
        x += APART;
    }
}

vz::Ptr<vz::Node> HeroFriendPanel::cellOf(const msg::HeroFetterRecord& bond)
{
    bool isReady = bond.status() == BOND_READY || bond.status() == BOND_READY_AND_SEEN;
    auto cell = vz::make<Node>(CELL);
    kit::row(*cell, {.at = cell->center()}, CELL, isReady ? kit::Row::Gold : kit::Row::Plain);
    auto rows = app.configUtils->getFetterInfoByHeroEntry(hero().entry());
    auto info = std::ranges::find(rows, bond.entry(), &table::FetterInfo::entry);
    kit::label(*cell, {.at = {18, CELL.h - 22}, .anchor = {0, .5f}},
               fmt::format("{}  {}", info == rows.end() ? "" : text(info->name()), bond.level()),
               {.size = 20, .color = style::COST, .face = vz::Face::Serif});

    // The row for the present level holds the conditions for leaving it. The highest level is
    // recognised by the lack of a row for the level after it.
    auto step = app.configUtils->getFetterUpgradeInfo(bond.entry(), bond.level());
    auto missing = step ? showPartners(*cell, *step) : std::string(); // what keeps the bond from being ready
    bool isLast = !app.configUtils->getFetterUpgradeInfo(bond.entry(), bond.level() + 1);
    if (isLast) {
        kit::label(*cell, {.at = {CELL.w - 62, CELL.h / 2}}, text(WORD_LIMIT_REACHED), style::PAPER.sized(16));
        return cell;
    }
    // The colour and the dot follow the status in the record, but a tap is decided by `missing`,
    // so that a grey button can still explain what is lacking. Both captured values are copies,
    // because `bond` is just a reference.
    auto button = kit::button(
        *cell, {.at = {CELL.w - 66, CELL.h - 32}}, text(TEXT_DEEPEN), kit::ButtonKind::Small,
        [this, entry = bond.entry(), missing] {
            if (!checkHeroOwned())
                return;
            if (!missing.empty())
                return toast(missing);
            app.roleModel->FetterUpgradeReq(hero().entry(), entry);
        },
        104);
    button->gray = !isReady;
    if (isReady)
        kit::dot(*button);
    return cell;
}

std::string HeroFriendPanel::showPartners(Node& cell, const table::FetterUpgradeInfo& step)
{
    // The step's lists run parallel: index `i` gives a partner, the grade wanted of him and the
    // attribute he adds.
    std::string missing;
    float x = 48;
    for (int i = 0; i < step.hero_size(); i++) {
        auto partner = app.configUtils->getHeroInfoByEntry(step.hero(i));
        // Skipped before `x` moves on, so an unknown partner leaves no gap.
        if (!partner)
            continue;
        auto own = app.role().getHeroByHeroEntry(partner->entry());
        auto head =
            cell.add<HeroIcon>({.at = {x, 61}, .anchor = {.5f, .5f}}, HeroIcon::Data{.entry = partner->entry()}, 56.f);
        head->gray = !own;
        int64_t grade = own ? own->grade() : 0;
        // Without a condition the wanted grade is 0. Owning the partner is then enough, but still
        // necessary, which is why `isReached` tests `own` too.
        int64_t wanted = i < step.cond_value_size() ? step.cond_value(i) : 0;
        bool isReached = own && grade >= wanted;
        // Keeps the first unmet condition. If one partner is at +2 of +3 and the next isn't owned,
        // the text is about raising the first.
        if (!isReached && missing.empty())
            missing =
                own ? text(TEXT_RAISE, {text(partner->name()), wanted}) : text(TEXT_FIND, {text(partner->name())});
        kit::label(cell, {.at = {x, 20}}, fmt::format("+{}/+{}", grade, wanted),
                   style::PAPER.sized(16).colored(isReached ? style::GAIN : style::NOT_ENOUGH));
        if (i < step.attr_class_size() && i < step.attr_value_size() && step.attr_class(i)) {
            kit::label(cell, {.at = {x + 38, 72}, .anchor = {0, .5f}}, bonusName(step.attr_class(i)),
                       style::PAPER.sized(16).colored(style::INK_LABEL));
            kit::label(cell, {.at = {x + 38, 50}, .anchor = {0, .5f}},
                       "+" + bonusValueText(step.attr_class(i), step.attr_value(i)),
                       style::PAPER.sized(17).colored(style::GAIN));
        }
        x += 112;
    }
    return missing;
}
}
