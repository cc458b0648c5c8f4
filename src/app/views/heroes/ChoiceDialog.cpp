#include "app/views/heroes/ChoiceDialog.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/events/role.h"

namespace heroes {

static constexpr float HEIGHT = 88;

void ChoiceDialog::build()
{
    LayerDialog::build();
    vz::Size cell{bg->size.w - 64, HEIGHT};
    float footer = 34;
    if (footer_.act) {
        footer = 84;
        kit::button(*bg, {.at = {bg->size.w / 2, 52}, .scale = .86f}, footer_.title, kit::ButtonKind::Yellow,
                    footer_.act);
    }
    rows_ = bg->add<vz::GridView<Row>>(
        {.at = {32, footer}, .anchor = {0, 0}},
        vz::GridOptions{.view = {cell.w, bg->size.h - footer - 48}, .cell = cell, .gap = {0, 6}},
        [this](const Row& row, int) { return cellOf(row); });
    empty_ = kit::label(*bg, {.at = bg->center()}, whenEmpty_, style::LABEL.sized(22));
    refresh();
    auto refreshSoon = [this] { // one notification can trigger both events: refresh only once
        if (!refreshing_.isRunning())
            refreshing_ = nextFrame([this] { refresh(); });
    };
    listen(app.events, ITEM_INFO_CHANGED, refreshSoon);
    listen(app.events, ARTIFACT_CHANGED, refreshSoon);
}

void ChoiceDialog::refresh()
{
    float offset = rows_->offset();
    auto rows = list_();
    fitHeightToRows(*rows_, static_cast<int>(rows.size()));
    empty_->visible = rows.empty();
    empty_->position = bg->center();
    rows_->fill(rows);
    rows_->setOffset(offset);
}

vz::Ptr<vz::Node> ChoiceDialog::cellOf(const Row& row)
{
    auto cell = vz::make<Node>(vz::Size{bg->size.w - 64, HEIGHT});
    kit::row(*cell, {.at = cell->center()}, cell->size, row.isGray ? kit::Row::Done : kit::Row::Plain);
    cell->add({.at = {52, HEIGHT / 2}, .anchor = {.5f, .5f}}, row.icon);
    float left = 100, right = row.action.empty() ? 24 : 146, textWidth = cell->size.w - left - right;
    kit::label(*cell, {.at = {left, 62}, .anchor = {0, .5f}}, row.name,
               style::PAPER.sized(20).colored(style::qualityInk(row.quality)))
        ->shrinkTo(textWidth, 12);
    kit::label(*cell, {.at = {left, 46}, .anchor = {0, 1}}, row.words,
               style::PAPER.sized(16).colored(style::INK_LABEL).wrapped(textWidth));
    if (!row.action.empty()) {
        auto button = kit::button(*cell, {.at = {cell->size.w - 76, HEIGHT / 2}}, row.action, kit::ButtonKind::Small,
                                  [this, act = row.act, stays = row.staysOpen] {
                                      act();
                                      if (!stays)
                                          close();
                                  });
        button->gray = row.isGray;
    }
    return cell;
}

}
