/*
 * Registers the panel both as a screen and as a door, and fills it from the assistant table.
 * build() picks and sorts pointers to the table's rows, and the grid turns them into nodes through
 * rowOf(). The button callbacks hold references into that table, so its rows must stay in place
 * while the panel is open.
 */
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/profile.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/views/common/LayerDialog.h"
#include "table/functions.pb.h"
#include "vz/GridView.h"

namespace profile {

namespace {

constexpr vz::Size WINDOW{640, 520};
constexpr vz::Size ROW{570, 78};

std::string descriptionOf(const table::Function& function)
{
    // An id of 0 stands for no description and gives an empty line.
    return function.unlock_des() ? text(function.unlock_des()) : "";
}

}

/// Ways to make the team stronger, a row for each; a tap opens it.
class PowerHelpPanel : public LayerDialog
{
public:
    PowerHelpPanel() : LayerDialog(text(WORD_GET_STRONGER), WINDOW) {}
    void build() override;

private:
    vz::Ptr<vz::Node> rowOf(const table::AssistantInfo& way);
};

static const vz::RegisterScreen<PowerHelpPanel> registration{POWER_HELP_PANEL};
static const Door door{FUNCTION_CULTIVATE_HELP, [] { app.scene->openPanel(POWER_HELP_PANEL); }};

void PowerHelpPanel::build()
{
    LayerDialog::build();
    using Way = const table::AssistantInfo*;
    // (640 - 570) / 2 = 35 centres the list. Its view is 520 - 86 = 434 high, so at 78 + 6 per row
    // a little over five rows fit.
    auto list = bg->add<vz::GridView<Way>>({.at = {(WINDOW.w - ROW.w) / 2, 30}, .anchor = {0, 0}},
                                           vz::GridOptions{.view = {ROW.w, WINDOW.h - 86}, .cell = ROW, .gap = {0, 6}},
                                           [this](const Way& way, int) { return rowOf(*way); });
    // Unlocked ones come first.
    std::vector<Way> ways;
    // rowOf() dereferences the function's config entry without a test, so ways without one must be
    // dropped here.
    for (auto& way : app.configUtils->getTable<table::AssistantInfo>())
        if (Door::has(way.function()) && app.configUtils->getFunctionByEntry(way.function()))
            ways.push_back(&way);
    // The key is false for an open function, and false sorts before true. The sort is stable, so
    // both groups keep the table's order.
    std::ranges::stable_sort(ways, {}, [](Way way) { return !app.role().isOpen(way->function()); });
    list->fill(ways);
}

vz::Ptr<vz::Node> PowerHelpPanel::rowOf(const table::AssistantInfo& way)
{
    auto function = app.configUtils->getFunctionByEntry(way.function());
    bool isOpen = app.role().isOpen(way.function());
    auto row = vz::make<vz::Node>(ROW);
    kit::row(*row, {.at = row->center()}, ROW, isOpen ? kit::Row::Plain : kit::Row::Done);
    row->add<vz::Sprite>({.at = {48, ROW.h / 2}}, fmt::format("image/configImage/functionIcon/{}", function->entry()))
        ->size = {60, 60};
    kit::label(*row, {.at = {92, 51}, .anchor = {0, .5f}}, text(function->name()), style::PAPER.sized(22));
    kit::label(*row, {.at = {92, 25}, .anchor = {0, .5f}},
               isOpen ? descriptionOf(*function) : app.role().getFunctionLockText(function),
               style::PAPER.sized(16).colored(style::INK_LABEL))
        ->shrinkTo(ROW.w - 230, 11);
    constexpr float BUTTON_WIDTH = 118;
    auto go = kit::button(
        *row, {.at = {ROW.w - 76, ROW.h / 2}}, text(WORD_GO), kit::ButtonKind::Small,
        [this, &way] {
            // A locked way's button is gray but keeps its callback, so the tap tests the
            // conditions itself and leaves the panel open if they fail.
            if (!app.role().conditionsTest(way.function()))
                return;
            close();
            jumpTo(way.goto_());
        },
        BUTTON_WIDTH);
    go->gray = !isOpen;
    return row;
}

}
