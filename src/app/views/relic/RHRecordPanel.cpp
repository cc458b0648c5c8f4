#include "app/views/relic/RHRecordPanel.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleBase.h"
#include "app/views/common/ConfirmDialog.h"
#include "table/heroes.pb.h"

namespace relic {

namespace {

enum Text : int64_t {
    TEXT_TIRED = 9051,
    TEXT_TIRED_BUT_TEA = 48050,
    TEXT_NUMBER = 9504411,
    TEXT_ROBBED,
    TEXT_WON_IN_VAIN,
    TEXT_LOST,
    TEXT_FOUND,
    TEXT_IN_VAIN,
    TEXT_DRANK,
    TEXT_GOT_IT = 9504426,
    TEXT_NOT_HERE,
    TEXT_TITLE = 9504437,
};

constexpr int64_t THIEF = 3161;
constexpr int64_t ONE_ATTEMPT = 1;

}

void showGotoBuyVitality()
{
    if (RobHolyEquipModel::isCanOfferCost(ONE_ATTEMPT))
        return;
    bool hasTea = app.role().getItemNum(ITEM_VITALITY_PELLET_ENTRY) > 0; // the same dialog serves to drink it
    vz::make<AlertDialog>(
        ConfirmDialogData{.titleTxt = text(WORD_TIP),
                          .alertTxt = text(hasTea ? TEXT_TIRED_BUT_TEA : TEXT_TIRED),
                          .okTxt = text(WORD_YES),
                          .okFun = [] { app.scene->openPanel(BUY_ENERGY_DIALOG, {.eType = BuyEnergy::VITALITY}); }})
        ->open();
}

RHRecordPanel::RHRecordPanel(std::shared_ptr<RobHolyEquipModel> model, int64_t relic, int64_t piece, Run run,
                             bool usesPellets, std::vector<RobRecordEntry> records)
    : ReportPanel(text(TEXT_TITLE), THIEF, 1.75f), model_(std::move(model)), relic_(relic), piece_(piece), run_(run),
      usesPellets_(usesPellets), records_(std::move(records))
{}

void RHRecordPanel::build()
{
    ReportPanel::build();
    ignoreMaskClick = true; // a tap beside the panel would end the series
    // After a replay the earlier attempts are shown again, the latest first.
    std::vector<ReportRow> rows;
    for (size_t number = records_.size(); number > 0; number--)
        rows.push_back(rowOf(records_[number - 1], number));
    show(rows);
    listen(model_->events, RobHolyEquipModel::RH_ADD_ROB_RECORD, [this](const std::vector<RobRecordEntry>& records) {
        constexpr double PAUSE = .5; // before the next attempt
        for (auto& record : records)
            addRecord(record);
        delay(PAUSE, [this] { startNextAttempt(); });
    });
    listen(model_->events, RobHolyEquipModel::RH_ROB_ERROE, [this] { isOver_ = true; }); // the server refused one

    startNextAttempt(); // the first one
}

int RHRecordPanel::totalGetNum() const
{
    return static_cast<int>(std::ranges::count(records_, true, &RobRecordEntry::isDrop));
}

void RHRecordPanel::addRecord(const RobRecordEntry& record)
{
    records_.push_back(record);
    insert(rowOf(record, records_.size()));
    setHostText(text(record.isDrop ? TEXT_GOT_IT : TEXT_NOT_HERE));
}

/// Whether the series of attempts that the player asked for is complete.
bool RHRecordPanel::isSeriesComplete() const
{
    if (run_ == ROBBERY) // the fight was over before the panel opened
        return true;
    if (run_ == UNTIL_WHOLE) // no number of attempts ends it, only the last missing piece
        return false;
    // `FIVE` needs a single request, too: the server then makes up to five attempts.
    return std::ranges::count(records_, RobRecordEntry::TRIED, &RobRecordEntry::showType) > 0;
}

/// Starts the next attempt of the series, if there is one. If vitality runs out, drinks tea first, or ends the series.
void RHRecordPanel::startNextAttempt()
{
    auto missing = RobHolyEquipModel::getLackItemsEntry(relic_);
    if (isOver_ || missing.empty() || isSeriesComplete())
        return;
    if (!RobHolyEquipModel::isCanOfferCost(ONE_ATTEMPT)) {
        if (usesPellets_ && app.role().getItemNum(ITEM_VITALITY_PELLET_ENTRY) > 0)
            return model_->usePellet();
        isOver_ = true;
        return showGotoBuyVitality();
    }
    int64_t piece = std::ranges::count(missing, piece_) ? piece_ : missing.front();
    run_ == ONCE ? model_->explore(piece) : model_->exploreRepeatedly(piece);
}

/// Describes a robbery, a search for the piece, or the tea that the player drank in between.
ReportRow RHRecordPanel::rowOf(const RobRecordEntry& record, size_t number)
{
    ReportRow row{.when = text(TEXT_NUMBER, {static_cast<int64_t>(number)}),
                  .isGood = record.isDrop || record.isWon,
                  .prizes = record.prize,
                  .isBest = record.isDrop};
    if (record.isDrop) { // the piece itself comes first
        auto& piece = *row.prizes.emplace(row.prizes.begin());
        piece.set_category(TYPE_ITEM);
        piece.set_refer(record.entry);
        piece.set_amount(1);
    }
    if (record.showType == RobRecordEntry::DRANK) {
        row.item = ITEM_VITALITY_PELLET_ENTRY;
        row.words = text(TEXT_DRANK);
    } else if (record.fightInfo.empty()) { // a search, which needs no fight
        row.item = record.entry;
        row.words = text(record.isDrop ? TEXT_FOUND : TEXT_IN_VAIN);
    } else { // a robbery
        row.outcome = record.isWon ? ReportRow::WON : ReportRow::LOST;
        row.avatar = record.enemy.model();
        row.name = record.enemy.name();
        row.words = text(record.isDrop ? TEXT_ROBBED : record.isWon ? TEXT_WON_IN_VAIN : TEXT_LOST);
        row.play = [this, id = record.fightInfo] {
            model_->requestFightReport(id, {.entry1 = relic_, .entry2 = piece_, .recordData = records_});
        };
    }
    if (row.item)
        row.name = displayInfo(row.item).name;
    return row;
}

}
