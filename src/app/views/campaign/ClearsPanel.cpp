#include "app/views/campaign/ClearsPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/models/RoleBase.h"
#include "app/models/campaign/LevelModel.h"
#include "app/views/common/ReportPanel.h"
#include "app/views/common/heads.h"
#include "vz/Clock.h"
#include "vz/GridView.h"

namespace campaign {

using vz::Size;

namespace {

constexpr Size WINDOW{620, 480}, ROW{556, 92};

enum Text : int64_t { TEXT_TITLE = 990603, TEXT_NOBODY = 990604 };

}

ClearsPanel::ClearsPanel(msg::StageRecordRes clears, LevelViewParam back)
    : LayerDialog(text(TEXT_TITLE), WINDOW), clears_(std::move(clears)), back_(back)
{}

void ClearsPanel::build()
{
    LayerDialog::build();
    using List = vz::GridView<msg::StageClear>;
    auto list = bg->add<List>({.at = {WINDOW.w / 2, 28}, .anchor = {.5f, 0}},
                              vz::GridOptions{.view = {ROW.w, WINDOW.h - 84}, .cell = ROW, .gap = {0, 8}},
                              [this](auto& clear, int) { return makeRow(clear); });
    fitHeightToRows(*list, clears_.clears_size());
    list->fill(clears_.clears());
    if (clears_.clears().empty())
        kit::label(*bg, {.at = bg->center()}, text(TEXT_NOBODY), style::LABEL.sized(22));
}

vz::Ptr<vz::Node> ClearsPanel::makeRow(const msg::StageClear& clear) const
{
    constexpr float MIDDLE = ROW.h / 2;
    auto row = vz::make<Node>(ROW);
    kit::row(*row, {.at = row->center()}, ROW);
    row->add<PlayerHeadIcon>({.at = {56, MIDDLE}}, PlayerHeadIcon::Data{clear.avatar(), clear.frame(), clear.level()},
                             72.f);
    kit::label(*row, {.at = {108, MIDDLE + 18}, .anchor = {0, .5f}}, clear.name(), style::PAPER.sized(21))
        ->shrinkTo(180);
    kit::label(*row, {.at = {108, MIDDLE - 16}, .anchor = {0, .5f}},
               getReportTimeTxt(vz::Clock::get().serverTime() - clear.created()),
               style::PAPER.sized(17).colored(style::INK_LABEL));
    kit::label(*row, {.at = {296, MIDDLE}, .anchor = {0, .5f}}, fmt::format("{} {}", text(WORD_POWER), clear.ability()),
               style::PAPER.sized(18).colored(style::COST))
        ->shrinkTo(114, 12); // up to the button
    kit::button(*row, {.at = {ROW.w - 76, MIDDLE}}, text(WORD_WATCH), kit::ButtonKind::Small, [this, clear] {
        auto stage = app.levelModel->stage(clears_.stage_entry());
        app.role().reportFight({clear.reporter_ids().begin(), clear.reporter_ids().end()}, clears_.stage_entry(),
                               {.back = {LEVEL_VIEW, back_}, .title = stage ? text(stage->name) : ""});
    });
    return row;
}

}
