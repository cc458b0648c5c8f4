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
    TEXT_OIL_STOLEN = 9504475,
    TEXT_NO_OIL_STOLEN = 9504476,
};

constexpr int64_t LAMP_CHILD = 6011;

/// What the log says about a robbery, by the player or of the player's own transport.
int64_t wordsFor(bool isMine, bool hasRobberWon)
{
    if (isMine)
        return hasRobberWon ? TEXT_ROBBED : TEXT_FAILED;
    return hasRobberWon ? TEXT_WAS_ROBBED : TEXT_DEFENDED;
}

/// A robbery by the player, or of the player's own transport.
ReportRow rowOf(const msg::EscortLogEntry& entry, bool isMine)
{
    bool hasRobberWon = entry.is_win(), isGood = isMine == hasRobberWon;
    ReportRow row{.outcome = isGood ? ReportRow::WON : ReportRow::LOST,
                  .avatar = entry.avatar(),
                  .level = entry.level(),
                  .name = entry.name(),
                  .when = getReportTimeTxt(vz::Clock::get().serverTime() - entry.time()),
                  .words = text(wordsFor(isMine, hasRobberWon), {entry.name()}),
                  .isGood = isGood};
    if (auto& id = entry.reporter_id(); !id.empty())
        row.play = [id] {
            // Replays the fight, before the background of duels.
            app.role().reportFight({id}, COMPETE_STAGE_ENTRY, {.back = {TRANSPORT_VIEW, /*showsReports=*/true}});
        };
    return row;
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
    for (auto& [entry, isMine] : lines)
        rows.push_back(rowOf(entry, isMine));
    show(rows);
    auto& attacks = log_.log_def(); // on the player's transports; the newest comes last
    bool hasJustBeenRobbed = !attacks.empty() && attacks.rbegin()->is_win();
    setHostText(text(hasJustBeenRobbed ? TEXT_OIL_STOLEN : TEXT_NO_OIL_STOLEN));
}

}
