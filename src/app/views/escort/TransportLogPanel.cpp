#include "app/views/escort/TransportLogPanel.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/escort.h"
#include "app/models/RoleBase.h"
#include "vz/Clock.h"

namespace escort {

namespace {

enum Text : int64_t {
    TEXT_ROBBED = 2161,
    TEXT_FAILED = 2163,
    TEXT_WAS_ROBBED = 2164,
    TEXT_DEFENDED = 2165,
    TEXT_SOMEBODY_DRINKS = 9504475,
    TEXT_ALL_THERE = 9504476,
};

constexpr int64_t LAMP_CHILD = 6011;

/// What the log says about a robbery, by the player or of the player's own transport.
int64_t wordsFor(bool isMine, bool hasRobberWon)
{
    if (isMine)
        return hasRobberWon ? TEXT_ROBBED : TEXT_FAILED;
    return hasRobberWon ? TEXT_WAS_ROBBED : TEXT_DEFENDED;
}

}

TransportLogPanel::TransportLogPanel(msg::TransportLogRes log)
    : ReportPanel(text(WORD_ESCORT_REPORTS), LAMP_CHILD, 3.5f), log_(std::move(log))
{}

void TransportLogPanel::build()
{
    ReportPanel::build();
    struct Line
    {
        msg::EscortLogEntry entry;
        bool isMine; // the robbery was the player's own
    };
    std::vector<Line> lines;
    for (auto& entry : log_.log_atk())
        lines.push_back({entry, true});
    for (auto& entry : log_.log_def())
        lines.push_back({entry, false});
    std::ranges::stable_sort(lines, std::greater(), [](auto& line) { return line.entry.time(); });
    std::vector<ReportRow> rows;
    for (auto& [entry, isMine] : lines) {
        bool hasRobberWon = entry.is_win(), isGood = isMine == hasRobberWon;
        rows.push_back({.outcome = isGood ? ReportRow::WON : ReportRow::LOST,
                        .avatar = entry.avatar(),
                        .level = entry.level(),
                        .name = entry.name(),
                        .when = getReportTimeTxt(vz::Clock::get().serverTime() - entry.time()),
                        .words = text(wordsFor(isMine, hasRobberWon), {entry.name()}),
                        .isGood = isGood});
        if (auto& id = entry.reporter_id(); !id.empty())
            rows.back().play = [id] {
                constexpr bool SHOWS_REPORTS = true;
                app.role().reportFight({id}, COMPETE_STAGE_ENTRY, {.back = {TRANSPORT_VIEW, SHOWS_REPORTS}});
            };
    }
    show(rows);
    bool wasRobbed = !log_.log_def().empty() && log_.log_def().rbegin()->is_win();
    setHostText(text(wasRobbed ? TEXT_SOMEBODY_DRINKS : TEXT_ALL_THERE));
}

}
