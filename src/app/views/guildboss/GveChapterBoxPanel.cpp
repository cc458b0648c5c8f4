#include "app/views/guildboss/GveChapterBoxPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/views/guildboss/GveItem.h"
#include "message/login.pb.h"

namespace guildboss {

using arena::AwardRender;

static AwardRender::State stateOf(GveModel::BoxState box)
{
    return box == GveModel::CLAIMED ? AwardRender::Claimed
           : box == GveModel::READY ? AwardRender::Ready
                                    : AwardRender::NotYet;
}

GveChapterBoxPanel::GveChapterBoxPanel(GveModel& model)
    : LayerDialog(text(WORD_BOSS_CLEAR_BOXES), {850, 520}), model_(model)
{}

void GveChapterBoxPanel::build()
{
    constexpr float GAP = 12;
    LayerDialog::build();
    auto now = static_cast<int>(model_.getStage()) - 1; // place of today's stage in the list
    list_ = bg->add<vz::GridView<const table::GveInfo*>>(
        {.at = {bg->size.w / 2, 40}, .anchor = {.5f, 0}},
        vz::GridOptions{.view = {bg->size.w - 44, AwardRender::SIZE.h + 24},
                        .cell = AwardRender::SIZE,
                        .gap = {GAP, 0},
                        .margin = {.left = 6, .top = 12},
                        .way = vz::ScrollView::Way::Sideways,
                        .atOnce = now + 4}, // up to those that are in view
        [this](auto& row, int) { return cardOf(*row); });
    std::vector<const table::GveInfo*> stages;
    for (auto& row : app.configUtils->getTable<table::GveInfo>())
        stages.push_back(&row);
    list_->fill(stages);
    list_->setOffset(static_cast<float>(std::max(0, now - 1)) * (AwardRender::SIZE.w + GAP));
    listen(model_.events, GveModel::GVE_NOTIFY_VIEW, [this] {
        for (int i = 0; i < list_->count(); i++)
            if (auto card = list_->cell<AwardRender>(i))
                card->show(stateOf(model_.getStageBox(i + 1)));
    });
}

vz::Ptr<AwardRender> GveChapterBoxPanel::cardOf(const table::GveInfo& row)
{
    int64_t stage = row.stage();
    // The prizes of later stages look more precious: every eighth stage begins a finer quality.
    constexpr int64_t STAGES = 8, PLAINEST = 2, FINEST = 6;
    auto quality = std::min(PLAINEST + stage / STAGES, FINEST);
    return vz::make<AwardRender>(AwardRender::Options{.title = text(TEXT_LESSON_NUMBER, {stage}),
                                                      .quality = static_cast<int>(quality),
                                                      .awards = app.role().getItemsByDropId(row.clear_award()),
                                                      .state = stateOf(model_.getStageBox(stage)),
                                                      .claim = [this, stage] { model_.gveGetStageBoxReq(stage); },
                                                      .notReachedText = text(WORD_NOT_REACHED)});
}
}
