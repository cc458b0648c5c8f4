#include "app/views/campaign/SweepPanel.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/campaign/LevelModel.h"
#include "app/views/campaign/SweepReviewPanel.h"
#include "app/views/common/Item.h"

namespace campaign {

using vz::Size;

namespace {

constexpr Size WINDOW{640, 500};
constexpr Size LIST{WINDOW.w - 64, 340};
constexpr float ICON = 62, PITCH = 70;
constexpr int COLUMNS = 7;

enum Text : int64_t { TEXT_AGAIN = 990205, TEXT_TURN = 990207, TEXT_COMPLETE = 990208 };

}

SweepPanel::SweepPanel(const Stage& stage, const LevelViewParam& open)
    : LayerDialog(text(WORD_SWEEP), WINDOW), stage_(stage), open_(open)
{}

void SweepPanel::build()
{
    LayerDialog::build();
    kit::field(*bg, {.at = {WINDOW.w / 2, 94 + LIST.h / 2}}, {LIST.w + 12, LIST.h + 8}, .8f);
    list_ = bg->add<vz::ScrollView>({.at = {32, 94}, .anchor = {0, 0}}, LIST);
    rows_ = list_->content()->add<vz::Node>({});
    footer_ = bg->add<vz::Node>({.anchor = {0, 0}}, Size{WINDOW.w, 92});
    notice_ = kit::label(*bg, {.at = {WINDOW.w / 2, WINDOW.h - 50}}, "", style::LABEL.colored(colors::GREEN4));
    for (auto event : {&STAGE_CHANGED, &DAILY_STAGE_INFO_CHANGED, &UPDATE_AFTER_BUY_DAILY_CHALLENGE_TIME})
        listen(app.events, *event, &SweepPanel::showRepeatButtons);
    listen(app.events, ITEM_INFO_CHANGED, [this] { showRepeatButtons(); }); // more energy
}

void SweepPanel::sweepAgain(const StageSweep& sweep, bool isComplete)
{
    for (auto& result : sweep.results)
        addRow(text(TEXT_TURN, {++times_}), prizesOf(result));
    list_->setContentSize({LIST.w, std::max(LIST.h, height_)});
    rows_->position = {0, list_->content()->size.h};
    constexpr float END = 100; // percent
    list_->scrollTo(END, .3f);
    if (isComplete)
        notice_->setText(text(TEXT_COMPLETE));
    showRepeatButtons();
}

void SweepPanel::addRow(const std::string& title, const Prizes& prizes)
{
    auto merged = RoleBase::merged(prizes);
    int lines = std::max(1, (static_cast<int>(merged.size()) + COLUMNS - 1) / COLUMNS);
    float height = 34 + PITCH * static_cast<float>(lines) + 8;
    auto row = rows_->add<vz::Node>({.at = {0, -height_}, .anchor = {0, 1}}, Size{LIST.w, height});
    kit::label(*row, {.at = {12, height - 18}, .anchor = {0, .5f}}, title, style::LABEL.colored(vz::Color(0xffe98a)));
    for (int i = 0; i < static_cast<int>(merged.size()); i++)
        row->add({.at = {44 + PITCH * static_cast<float>(i % COLUMNS),
                         height - 34 - PITCH * (static_cast<float>(i / COLUMNS) + .5f)},
                  .anchor = {.5f, .5f}},
                 itemOf(merged[static_cast<size_t>(i)], ICON));
    height_ += height;
}

/// Shows a button that sweeps as often again as possible, and one that closes the panel. Without energy for a sweep the
/// first button offers one, and a tap shows where to get energy.
void SweepPanel::showRepeatButtons()
{
    footer_->removeChildren();
    int64_t possible = SweepReviewPanel::maxSweeps(stage_), offered = std::max<int64_t>(possible, 1);
    bool hasFightsLeft = app.levelModel->restTimes(stage_) != 0; // today
    kit::button(*footer_, {.at = {WINDOW.w / 2 - 110, 52}}, text(TEXT_AGAIN, {offered}), kit::ButtonKind::Blue,
                [this, possible] { SweepReviewPanel::sweep(stage_, possible, open_); })
        ->setEnabled(hasFightsLeft);
    kit::button(*footer_, {.at = {WINDOW.w / 2 + 110, 52}}, text(WORD_ALL_RIGHT), kit::ButtonKind::Yellow,
                [this] { close(); });
}

}
