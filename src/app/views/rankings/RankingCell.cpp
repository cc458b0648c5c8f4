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

/// A player's figure, or a guild's badge.
void showOnPedestal(vz::Node& on, vz::Vec2 feet, const RankingModel::Row& row, const RankingModel::Tab& tab)
{
    constexpr float BELOW = 20, UNDER_NAME = 305; // the pedestal's middle below the feet; the name above them
    constexpr float LARGEST_ZOOM = 1.65f;
    on.add<vz::Sprite>({.at = feet - vz::Vec2{0, BELOW}}, "ui/ranking_pedestal");
    if (tab.cell_type == RANKING_TYPE_SOCIATY)
        on.add<vz::Sprite>({.at = feet + vz::Vec2{0, 98}}, fmt::format("image/configImage/badgeIcon/{}", row.avatar))
            ->size = {188, 188};
    else if (auto model = app.configUtils->getHeroModelInfo(defaultModelOf(row.avatarId())))
        on.add<Role>({.at = feet}, model->image(), zoomToFit(UNDER_NAME, model->image(), LARGEST_ZOOM));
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
    auto beside = shortNumber(row_.*tab_.values[0]);
    kit::label(*this, {.at = {154, middle}, .anchor = {0, .5f}}, row_.name, style::PAPER.sized(21))
        ->shrinkTo(beside.empty() ? 290 : 150, 13);
    kit::label(*this, {.at = {388, middle}}, beside, style::PAPER.colored(style::INK_LABEL))->shrinkTo(140, 12);
    kit::label(*this, {.at = {size.w - 26, middle}, .anchor = {1, .5f}}, shortNumber(row_.*tab_.values[1]),
               style::PAPER.sized(22).colored(style::COST));
}

void RankingCell::showFace()
{
    constexpr float WIDTH = 62;
    vz::Place place{.at = {78 + WIDTH / 2, size.h / 2}};
    if (tab_.cell_type == RANKING_TYPE_SOCIATY) {
        if (row_.avatarId())
            add<vz::Sprite>(place, fmt::format("image/configImage/badgeIcon/{}", row_.avatar))->size = {WIDTH, WIDTH};
        return;
    }
    add<PlayerHeadIcon>(place, PlayerHeadIcon::Data{row_.avatarId(), row_.frameId(), row_.playerLevel()}, WIDTH)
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
