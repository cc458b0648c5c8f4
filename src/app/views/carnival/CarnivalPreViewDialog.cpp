#include "app/views/carnival/CarnivalPreViewDialog.h"
#include "app/config/texts.h"
#include "app/models/RoleBase.h"
#include "app/models/carnival/CarnivalModel.h"
#include "app/views/common/Item.h"
#include "table/tasks.pb.h"
#include "vz/GridView.h"

namespace carnival {

constexpr vz::Size WINDOW{620, 430}, ROW{548, 112};

static std::string nameOf(int64_t day)
{
    auto& tabs = CarnivalModel::get().getDay(day);
    return tabs.empty() ? "" : text(tabs.begin()->second.front()->day_name());
}

/// Whether it is the second gift of a day, which only paying players get. It isn't shown in the preview.
static bool isForPaying(const CarnivalModel::Row& row)
{
    constexpr int64_t GIFTS = 1, SECOND = 2;
    return row.activity_sort() == GIFTS && row.task_sort() == SECOND;
}

using Rows = std::vector<const CarnivalModel::Row*>;

/// The name of a tab, and the prizes of all its rows together.
static vz::Ptr<vz::Node> cellOf(const Rows& rows)
{
    constexpr float LEFT = 146, ICON = 70;
    auto cell = vz::make<vz::Node>(ROW);
    kit::row(*cell, {.at = cell->center()}, ROW);
    kit::label(*cell, {.at = {22, ROW.h / 2}, .anchor = {0, .5f}}, text(rows.front()->activity_name()),
               style::PAPER.sized(21).colored(style::COST))
        ->shrinkTo(116, 12);
    Prizes prizes;
    for (auto row : rows)
        if (!isForPaying(*row))
            for (auto& prize : app.role().getItemsByDropId(row->drops()))
                prizes.push_back(prize);
    prizes = RoleBase::merged(prizes);
    // Shows all prizes, as large as possible.
    float step = std::min(ICON + 8, (ROW.w - LEFT - 8) / static_cast<float>(std::max<size_t>(1, prizes.size())));
    for (size_t i = 0; i < prizes.size(); i++)
        cell->add({.at = {LEFT + step * (static_cast<float>(i) + .5f), ROW.h / 2}, .anchor = {.5f, .5f}},
                  itemOf(prizes[i], std::min(ICON, step - 4)));
    return cell;
}

CarnivalPreViewDialog::CarnivalPreViewDialog(int64_t day) : LayerDialog(nameOf(day), WINDOW), day_(day) {}

void CarnivalPreViewDialog::build()
{
    LayerDialog::build();
    auto list = bg->add<vz::GridView<Rows>>({.at = {(WINDOW.w - ROW.w) / 2, 34}, .anchor = {0, 0}},
                                            vz::GridOptions{.view = {ROW.w, WINDOW.h - 84}, .cell = ROW, .gap = {0, 6}},
                                            [](const Rows& rows, int) { return cellOf(rows); });
    std::vector<Rows> tabs;
    for (auto& [tab, rows] : CarnivalModel::get().getDay(day_))
        tabs.push_back(rows);
    list->fill(tabs);
}

}
