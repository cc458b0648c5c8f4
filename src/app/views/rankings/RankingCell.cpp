#include "app/views/rankings/RankingCell.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/rules/profile.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/ranks.h"
#include "table/heroes.pb.h"
#include "vz/Text.h"

namespace rankings {

std::string shortNumber(const std::string& value)
{
    auto number = vz::toNumber(value);
    return number ? vz::numberSwitch(*number) : value;
}

/// A guild's row has its badge where a player's row has the avatar.
static void showBadge(vz::Node& on, vz::Vec2 at, const RankingModel::Row& guild, float width)
{
    on.add<vz::Sprite>({.at = at}, fmt::format("image/configImage/badgeIcon/{}", guild.avatar))->size = {width, width};
}

void showOnPedestal(vz::Node& on, vz::Vec2 feet, const RankingModel::Row& first, const RankingModel::Tab& tab)
{
    constexpr float HEADROOM = 305; // from the feet up to the name, which the figure mustn't cover
    constexpr float LARGEST_ZOOM = 1.65f;
    constexpr vz::Vec2 PEDESTAL{0, -20}, BADGE{0, 98}; // their middles, from the feet
    on.add<vz::Sprite>({.at = feet + PEDESTAL}, "ui/ranking_pedestal");
    if (tab.cell_type == RANKING_TYPE_SOCIATY)
        return showBadge(on, feet + BADGE, first, 188);
    if (auto model = app.configUtils->getHeroModelInfo(defaultModelOf(first.avatarId())))
        on.add<Role>({.at = feet}, model->image(), zoomToFit(HEADROOM, model->image(), LARGEST_ZOOM));
}

RankingCell::RankingCell(const RankingModel::Row& row, const RankingModel::Tab& tab, Whose whose, vz::Size size)
    : Node(size), row_(row), tab_(tab), isOwn_(whose == Whose::Own)
{
    touchable = true;
}

void RankingCell::build()
{
    float middle = size.h / 2;
    kit::row(*this, {.at = center()}, size, isOwn_ ? kit::Row::Gold : kit::Row::Plain);
    showRank(*this, {.at = {42, middle}}, row_.place());
    showFace();
    // Each ranking has two values of its own: one beside the name, and the one that counts.
    bool isName = tab_.values[0] == &RankingModel::Row::guid_name; // never shortened, even if it is "5201314"
    auto beside = isName ? row_.guid_name : shortNumber(row_.*tab_.values[0]);
    kit::label(*this, {.at = {154, middle}, .anchor = {0, .5f}}, row_.name, style::PAPER.sized(21))
        ->shrinkTo(beside.empty() ? 290 : 150, 13);
    kit::label(*this, {.at = {388, middle}}, beside, style::PAPER.colored(style::INK_LABEL))->shrinkTo(140, 12);
    kit::label(*this, {.at = {size.w - 26, middle}, .anchor = {1, .5f}}, shortNumber(row_.*tab_.values[1]),
               style::PAPER.sized(22).colored(style::COST));
}

void RankingCell::showFace()
{
    constexpr float WIDTH = 62;
    vz::Vec2 at{78 + WIDTH / 2, size.h / 2};
    if (tab_.cell_type == RANKING_TYPE_SOCIATY) {
        bool hasBadge = row_.avatarId() != 0; // the player's own row has none while his guild isn't ranked
        if (hasBadge)
            showBadge(*this, at, row_, WIDTH);
        return;
    }
    add<PlayerHeadIcon>({.at = at}, PlayerHeadIcon::Data{row_.avatarId(), row_.frameId(), row_.playerLevel()}, WIDTH)
        ->touchable = false;
}

bool RankingCell::touched(const vz::Touch& touch)
{
    if (!onClick)
        return false;
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        onClick();
    return true;
}

}
