#include "app/views/common/RewardsPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/common.h"
#include "app/models/RoleModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/centeredRows.h"
#include "vz/RichText.h"
#include "vz/ScrollView.h"

static const vz::RegisterScreen<RewardsPanel> registration{REWARDS_PANEL};

namespace {

constexpr int COLUMNS = 6;
constexpr float CELL = 112;
constexpr float ROW = 138;
constexpr int ROWS_SHOWN = 2;

}

RewardsPanel::RewardsPanel(const Prizes& prizes, std::function<void()> closed)
    : Celebration(std::move(closed)), prizes_(RoleBase::merged(prizes))
{}

void RewardsPanel::build()
{
    Celebration::build();
    auto middle = center();
    showRibbon(middle + vz::Vec2{0, 190}, text(WORD_PRIZES_GAINED));

    int count = static_cast<int>(prizes_.size());
    int columns = std::clamp(count, 1, COLUMNS), rows = (count + COLUMNS - 1) / COLUMNS;
    float width = CELL * static_cast<float>(columns) + 24, shown = ROW * static_cast<float>(std::min(rows, ROWS_SHOWN));
    kit::field(*this, {.at = middle}, {std::max(width, 420.f) + 60, shown + 50}, .9f);
    auto list = add<vz::ScrollView>({.at = middle, .anchor = {.5f, .5f}}, vz::Size{width, shown});
    list->setContentSize({width, std::max(shown, ROW * static_cast<float>(rows))});
    list->scrolls = rows > ROWS_SHOWN;
    for (int i = 0; i < count; i++) {
        vz::Vec2 at{xInCenteredRow(i, count, COLUMNS, CELL, width),
                    list->content()->size.h - ROW * static_cast<float>(i / COLUMNS) - 56};
        auto item = list->content()->add({.at = at}, itemOf(prizes_[static_cast<size_t>(i)], 88));
        auto info = displayInfo(prizes_[static_cast<size_t>(i)]);
        kit::label(*list->content(), {.at = at - vz::Vec2{0, 60}}, info.name,
                   style::LABEL.sized(15).colored(style::quality(static_cast<int>(info.quality))))
            ->shrinkTo(CELL - 6, 11);
        constexpr int ONE_BY_ONE = 12; // the rest appears together
        item->scale = {0, 0};
        item->run(seq(vz::wait(.1f + .06f * static_cast<float>(std::min(i, ONE_BY_ONE))),
                      vz::scaleTo(1, .25f, vz::Ease::BackOut)));
    }
    showTapHint(*this, middle - vz::Vec2{0, shown / 2 + 70});
}

RewardsPanel* RewardsPanel::show(const Prizes& prizes, std::function<void()> closed)
{
    return app.scene->getLayerPop()->attach(vz::make<RewardsPanel>(prizes, std::move(closed)));
}

void RewardsPanel::setDesMsg(const std::string& richText)
{
    add<vz::RichText>({.at = center() + vz::Vec2{0, 130}, .anchor = {.5f, .5f}}, 700.f, style::LABEL.sized(20))
        ->setText(richText);
}
