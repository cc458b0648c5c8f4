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

/// Adds a prize with its name below, which pops up after so many seconds.
void addPrize(vz::Node& on, vz::Vec2 at, const msg::ClientPrizeEntry& prize, float delay)
{
    auto item = on.add({.at = at}, itemOf(prize, 88));
    auto info = displayInfo(prize);
    kit::label(on, {.at = at - vz::Vec2{0, 60}}, info.name,
               style::LABEL.sized(15).colored(style::quality(static_cast<int>(info.quality))))
        ->shrinkTo(CELL - 6, 11);
    item->scale = {0, 0};
    item->run(vz::seq(vz::wait(delay), vz::scaleTo(1, .25f, vz::Ease::BackOut)));
}

}

RewardsPanel::RewardsPanel(const Prizes& prizes, std::function<void()> closed)
    : Celebration(std::move(closed)), prizes_(RoleBase::merged(prizes))
{}

/// The prizes appear one after the other, in rows of six. Two rows are visible; with more of them the list scrolls.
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
        constexpr int ONE_BY_ONE = 12; // the rest appears together
        float delay = .1f + .06f * static_cast<float>(std::min(i, ONE_BY_ONE));
        addPrize(*list->content(), at, prizes_[static_cast<size_t>(i)], delay);
    }
    showTapHint(*this, middle - vz::Vec2{0, shown / 2 + 70});
}

RewardsPanel* RewardsPanel::show(const Prizes& prizes, std::function<void()> closed)
{
    return app.scene->getLayerPop()->attach(vz::make<RewardsPanel>(prizes, std::move(closed)));
}

void RewardsPanel::setDesMsg(const std::string& richText)
{
    constexpr float WIDTH = 700, BELOW_TITLE = 130; // from the middle of the screen up
    add<vz::RichText>({.at = center() + vz::Vec2{0, BELOW_TITLE}, .anchor = {.5f, .5f}}, WIDTH, style::LABEL.sized(20))
        ->setText(richText);
}
