#include "app/views/mine/MineReportPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/words.h"
#include "table/contests.pb.h"
#include "table/heroes.pb.h"
#include "vz/Clock.h"

namespace mine {

namespace {

enum Text : int64_t {
    TEXT_DEFENDED = 9504453,
    TEXT_LOST,
    TEXT_QUIET,
    TEXT_WELL_DONE,
    TEXT_MORE_PEOPLE,
};

constexpr int64_t FOREMAN = 7091;

}

MineReportPanel::MineReportPanel(std::shared_ptr<MineModel> model)
    : ReportPanel(text(WORD_MINE_REPORTS), FOREMAN, 1.75f), model_(std::move(model))
{}

void MineReportPanel::build()
{
    ReportPanel::build();
    listen(model_->events, MineModel::QUERY_MINE_DEFENCE_REPORT_SUCCESS, &MineReportPanel::showReports);
    model_->requestReportsList();
}

void MineReportPanel::showReports(const std::vector<msg::MineDefenceReport>& reports)
{
    std::vector<ReportRow> rows;
    auto now = static_cast<int64_t>(vz::Clock::get().serverTime());
    for (auto& report : reports) {
        auto mine = app.configUtils->getMinePointInfoByEntry(report.mineral_entry());
        auto lost = prizesOf(report.lost());
        for (auto& prize : lost)
            prize.set_amount(-prize.amount());
        rows.push_back({.outcome = report.result() ? ReportRow::WON : ReportRow::LOST,
                        .avatar = report.attacker().avatar(),
                        .frame = report.attacker().frame(),
                        .level = report.attacker().level(),
                        .name = report.attacker().name(),
                        .when = getReportTimeTxt(now - report.time()),
                        .words = text(report.result() ? TEXT_DEFENDED : TEXT_LOST, {mine ? text(mine->name()) : ""}),
                        .isGood = report.result(),
                        .prizes = lost,
                        .isNew = report.is_new()});
        if (auto& id = report.report_id(); !id.empty())
            rows.back().play = [this, id] { model_->requestReportData(id); };
    }
    ReportPanel::show(rows);
    setHostText(text(reports.empty() ? TEXT_QUIET : reports.front().result() ? TEXT_WELL_DONE : TEXT_MORE_PEOPLE));
}

}
