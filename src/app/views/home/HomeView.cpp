#include "app/views/home/HomeView.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/manager/screens.h"
#include "app/manager/texts.h"
#include "app/manager/constants/guide.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/heads.h"
#include "table/player.pb.h"
#include "table/stages.pb.h"
#include "vz/GridView.h"
#include "vz/Stage.h"

static const vz::Shows<home::HomeView> shows{HOME_VIEW};

namespace home {

namespace {

constexpr vz::Size ROW{370, 74}; // of a stage

enum Text { TEXT_POWER = 0, TEXT_FIGHT = 1021, TEXT_STAGES = 500001008 };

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

void HomeView::build()
{
    showBg("ui/home_day");
    showPlayer();
    auto resources = add<ResWidgetGroup>({.at = {size.w - 16, size.h - 32}, .z = 5});
    resources->showRes({ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY});
    showStages();
    for (auto& event : {PLAYER_HEAD_INFO_CHANGE_EVENT, LEVEL_UP_EVENTS})
        listen(app.events, event, &HomeView::refreshPlayer);
    listen(app.events, PLAYER_INFO_CHANGED, &HomeView::refreshPlayer);
}

void HomeView::onFocus()
{
    refreshPlayer();
    fillStages();
    if (std::exchange(isNew_, false))
        delay(0, [] { resumeTutorial(); });
}

/// After the first fight comes the story with which the town opens.
void HomeView::resumeTutorial()
{
    auto& guide = *app.guideModel;
    if (guide.getLastGuideIndex() > GuideModel::id2index(GUIDE_FORCE_START))
        return;
    guide.setLastGuideId(GUIDE_FORCE_START);
    guide.check(GUIDE_FORCE_START, true);
}

void HomeView::showPlayer()
{
    add<vz::NinePatch>({.at = {6, size.h - 8}, .anchor = {0, 1}}, "ui/name", vz::Size{330, 84});
    add({.at = {56, size.h - 52}, .z = 1}, PlayerHeadIcon::mine(84));
    name_ = kit::label(*this, {.at = {108, size.h - 32}, .anchor = {0, .5f}, .z = 1}, "", style::LABEL.sized(20));
    power_ = kit::label(*this, {.at = {108, size.h - 58}, .anchor = {0, .5f}, .z = 1}, "",
                        style::LABEL.sized(17).colored(colors::GRADE_COLOR));
    experience_ =
        kit::bar(*this, {.at = {108, size.h - 80}, .anchor = {0, .5f}, .z = 1}, kit::Bar::Experience, {200, 14});
}

void HomeView::refreshPlayer()
{
    auto& role = *app.roleModel;
    name_->setText(role.getNickName());
    name_->shrinkTo(210, 12);
    power_->setText(text(TEXT_POWER) + " " + std::to_string(role.getTotalAbility()));
    auto level = app.configUtils->getPlayerInfo(role.getRoleLevel());
    auto needed = static_cast<float>(level ? std::max<int64_t>(level->need_exp(), 1) : 1);
    experience_->setPercent(100 * static_cast<float>(role.getRoleExp()) / needed);
}

void HomeView::showStages()
{
    constexpr vz::Size WINDOW{430, 470};
    stages_ = kit::panel(*this, {.at = {size.w - WINDOW.w / 2 - 20, WINDOW.h / 2 + 24}}, WINDOW);
    kit::title(*stages_, {.at = {WINDOW.w / 2, WINDOW.h - 8}}, text(TEXT_STAGES));
}

void HomeView::fillStages()
{
    if (auto old = stages_->find([](Node& node) { return dynamic_cast<vz::ScrollView*>(&node); }))
        old->remove();
    using Stages = vz::GridView<const table::StageInfo*>;
    auto list = stages_->add<Stages>(
        {.at = {30, 30}, .anchor = {0, 0}},
        vz::GridOptions{.view = {ROW.w, stages_->size.h - 80}, .cell = ROW, .gap = {0, 6}},
        [](const table::StageInfo* const& stage, int) -> vz::Ptr<vz::Node> {
            auto chapter = app.configUtils->getChapterInfo(stage->chapter());
            auto passed = app.roleModel->getStages().find(stage->entry());
            int stars = passed == app.roleModel->getStages().end() ? 0 : static_cast<int>(passed->second.star());
            auto cell = vz::make<vz::Node>(ROW);
            kit::row(*cell, {.at = cell->center()}, ROW, stars ? kit::Row::Plain : kit::Row::Mine);
            kit::label(*cell, {.at = {22, 48}, .anchor = {0, .5f}},
                       fmt::format("{}-{}  {}", chapter->idx(), stage->idx(), text(stage->name())),
                       style::PAPER.sized(19))
                ->shrinkTo(210, 12);
            kit::stars(*cell, {.at = {22, 22}, .anchor = {0, .5f}}, stars, 3);
            kit::button(*cell, {.at = {ROW.w - 76, ROW.h / 2}}, text(TEXT_FIGHT),
                        stars ? kit::ButtonKind::Small : kit::ButtonKind::SmallYellow,
                        [entry = stage->entry()] { app.events.dispatch(START_STAGE, entry); });
            return cell;
        });
    list->fill(openStages());
}

}
