#include "app/views/campaign/LevelView3.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/events/fight.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/views/common/PublicPanel.h"
#include "table/stages.pb.h"
#include "vz/GridView.h"

static const vz::Shows<campaign::LevelView3> shows{LEVEL_VIEW};

namespace campaign {

namespace {

constexpr vz::Size ROW{640, 74}, WINDOW{720, 540};

enum Text { TEXT_FIGHT = 1021, TEXT_STAGES = 500001008 };

/// The next stage, a few of those behind it, and none of those that are still closed.
std::vector<const table::StageInfo*> openStages()
{
    std::vector<const table::StageInfo*> open;
    for (auto& stage : app.configUtils->getTable<table::StageInfo>()) {
        auto chapter = app.configUtils->getChapterInfo(stage.chapter());
        constexpr int NORMAL = 1;
        if (!chapter || chapter->catalog() != NORMAL)
            continue;
        open.push_back(&stage);
        if (!app.roleModel->getStageStatusByEntry(stage.entry(), 0))
            break;
    }
    std::ranges::reverse(open);
    return open;
}

}

void LevelView3::build()
{
    showBg("ui/backdrop");
    attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = text(TEXT_STAGES), .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY}}));
    window_ = kit::panel(*this, {.at = {size.w / 2, WINDOW.h / 2 + 14}}, WINDOW);
}

void LevelView3::onFocus()
{
    window_->removeChildren();
    auto list = window_->add<vz::GridView<const table::StageInfo*>>(
        {.at = {40, 30}, .anchor = {0, 0}}, vz::GridOptions{.view = {ROW.w, WINDOW.h - 60}, .cell = ROW, .gap = {0, 6}},
        [](const table::StageInfo* const& stage, int) -> vz::Ptr<vz::Node> {
            auto chapter = app.configUtils->getChapterInfo(stage->chapter());
            auto passed = app.roleModel->getStages().find(stage->entry());
            int stars = passed == app.roleModel->getStages().end() ? 0 : static_cast<int>(passed->second.star());
            auto cell = vz::make<vz::Node>(ROW);
            kit::row(*cell, {.at = cell->center()}, ROW, stars ? kit::Row::Plain : kit::Row::Mine);
            kit::label(*cell, {.at = {22, 48}, .anchor = {0, .5f}},
                       fmt::format("{}-{}  {}", chapter->idx(), stage->idx(), text(stage->name())),
                       style::PAPER.sized(19))
                ->shrinkTo(400, 12);
            kit::stars(*cell, {.at = {22, 22}, .anchor = {0, .5f}}, stars, 3);
            kit::button(*cell, {.at = {ROW.w - 76, ROW.h / 2}}, text(TEXT_FIGHT),
                        stars ? kit::ButtonKind::Small : kit::ButtonKind::SmallYellow,
                        [entry = stage->entry()] { app.events.dispatch(START_STAGE, entry); });
            return cell;
        });
    list->fill(openStages());
}

}
