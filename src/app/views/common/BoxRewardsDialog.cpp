#include "app/views/common/BoxRewardsDialog.h"
#include "app/manager/App.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/centeredRows.h"
#include "vz/ScrollView.h"

namespace {

constexpr int COLUMNS = 3;
constexpr float CELL = 82;
constexpr float PEEK = 14; // visible part of the third row

int rowsOf(size_t count)
{
    return (static_cast<int>(count) + COLUMNS - 1) / COLUMNS;
}

float shownHeight(size_t count)
{
    int rows = rowsOf(count);
    return rows > 2 ? 2 * CELL + PEEK : static_cast<float>(rows) * CELL;
}

}

BoxRewardsDialog::BoxRewardsDialog(std::string title, Prizes prizes)
    : LayerDialog(std::move(title), {380, 100 + shownHeight(prizes.size())}), prizes_(std::move(prizes))
{}

BoxRewardsDialog::BoxRewardsDialog(std::string title, int64_t drop)
    : BoxRewardsDialog(std::move(title), app.role().getItemsByDropId(drop))
{}

void BoxRewardsDialog::build()
{
    LayerDialog::build();
    float width = COLUMNS * CELL, shown = shownHeight(prizes_.size());
    int count = static_cast<int>(prizes_.size()), rows = rowsOf(prizes_.size());
    auto list = bg->add<vz::ScrollView>({.at = {bg->size.w / 2, 42}, .anchor = {.5f, 0}}, vz::Size{width, shown});
    list->setContentSize({width, std::max(shown, static_cast<float>(rows) * CELL)});
    for (int i = 0; i < count; i++) {
        vz::Vec2 at{xInCenteredRow(i, count, COLUMNS, CELL, width),
                    list->content()->size.h - CELL * (static_cast<float>(i / COLUMNS) + .5f)};
        list->content()->add({.at = at}, itemOf(prizes_[static_cast<size_t>(i)], 74));
    }
}
