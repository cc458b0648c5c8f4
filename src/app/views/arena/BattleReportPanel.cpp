#include "app/views/arena/BattleReportPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include "app/views/common/ReportPanel.h"
#include "app/views/common/heads.h"
#include "vz/Clock.h"
#include "vz/GridView.h"

namespace arena {

using vz::Size;

namespace {

constexpr Size WINDOW{780, 540}, ROW{716, 112};

constexpr int64_t TEXT_SHARED = 1410;

}

BattleReportPanel::BattleReportPanel(ArenaModel& model, const msg::ArenaReportRes& reports)
    : LayerDialog(text(WORD_REPORTS), WINDOW), model_(model), reports_(reports)
{}

void BattleReportPanel::build()
{
    LayerDialog::build();
    if (reports_.reports().empty()) {
        bg->add<vz::Sprite>({.at = bg->center() + vz::Vec2{0, 40}}, "image/common/other/mail_empty");
        kit::label(*bg, {.at = bg->center() - vz::Vec2{0, 70}}, text(WORD_NOBODY_YET), style::LABEL.sized(22));
        return;
    }
    using List = vz::GridView<msg::ArenaReportEntry>;
    auto list = bg->add<List>({.at = {WINDOW.w / 2, 28}, .anchor = {.5f, 0}},
                              vz::GridOptions{.view = {ROW.w, WINDOW.h - 88}, .cell = ROW, .gap = {0, 8}},
                              [this](auto& report, int) { return makeRow(report); });
    fitHeightToRows(*list, reports_.reports_size());
    list->fill(reports_.reports());
}

vz::Ptr<vz::Node> BattleReportPanel::makeRow(const msg::ArenaReportEntry& report)
{
    constexpr float MIDDLE = ROW.h / 2;
    bool isWin = !report.has_fight_result() || report.fight_result(); // a report without a result is about a win
    auto row = vz::make<Node>(ROW);
    kit::row(*row, {.at = row->center()}, ROW, isWin ? kit::Row::Gold : kit::Row::Plain);
    row->add<vz::Sprite>({.at = {74, MIDDLE}}, isWin ? "image/arenaView/arenaWinImg" : "image/arenaView/arenaLoseImg")
        ->size = {120, 62};
    kit::label(*row, {.at = {74, MIDDLE - 6}}, text(isWin ? WORD_WON : WORD_LOST), style::TITLE.sized(26));
    showChange(*row, report.rank_change());
    row->add({.at = {268, MIDDLE}},
             vz::make<PlayerHeadIcon>(PlayerHeadIcon::Data{report.avatar(), report.frame(), report.level()}, 84));
    kit::label(*row, {.at = {324, MIDDLE + 18}, .anchor = {0, .5f}}, report.name(), style::PAPER.sized(21))
        ->shrinkTo(200);
    kit::label(*row, {.at = {324, MIDDLE - 18}, .anchor = {0, .5f}},
               getReportTimeTxt(vz::Clock::get().serverTime() - report.fight_time()),
               style::PAPER.sized(17).colored(style::INK_LABEL));
    addButtons(*row, report);
    return row;
}

/// Adds the buttons that replay a fight and share it. Fights without an id weren't recorded.
void BattleReportPanel::addButtons(Node& row, const msg::ArenaReportEntry& report)
{
    constexpr float MIDDLE = ROW.h / 2;
    auto replay = row.add<vz::Button>({.at = {ROW.w - 64, MIDDLE}},
                                      vz::Button::Options{.picture = "ui/func_replay", .size = {76, 76}});
    replay->onClick = [this, id = report.report_id()] {
        id.empty() ? toast(WORD_NOT_RECORDED) : model_.requestFightReport(id);
    };
    auto share = row.add<vz::Button>({.at = {ROW.w - 150, MIDDLE}},
                                     vz::Button::Options{.picture = "ui/func_chat", .size = {70, 70}});
    share->onClick = [report] {
        report.report_id().empty() ? toast(WORD_NOT_RECORDED) : BattleReportPanel::share(report);
    };
}

void BattleReportPanel::share(const msg::ArenaReportEntry& report)
{
    // Whoever taps the line sees this fight, on the arena's stage.
    auto replay = fmt::format("{}|{}", report.report_id(), int{ARENA_STAGE_ENTRY});
    app.chatModel->sendeMessage(scene::WORLD, NOTICE_ENTRY_ARENA_REPORT,
                                {app.role().getNickName(), report.name(), replay}, {.toast = text(TEXT_SHARED)});
}

void BattleReportPanel::showChange(Node& row, int64_t places)
{
    if (!places)
        return;
    auto arrow = row.add<vz::Sprite>({.at = {156, ROW.h / 2}}, places > 0 ? "ui/arrow_up" : "ui/arrow_down");
    arrow->size = {26, 26};
    kit::label(row, {.at = {174, ROW.h / 2}, .anchor = {0, .5f}}, std::to_string(std::abs(places)),
               style::PAPER.sized(20).colored(places > 0 ? style::GAIN : style::NOT_ENOUGH))
        ->shrinkTo(48);
}

}
