#pragma once
#include "app/rules/displayInfo.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

/// One report: the opponent, the outcome, and what it brought or cost.
struct ReportRow
{
    enum Outcome { NONE, WON, LOST };
    Outcome outcome = NONE;
    int64_t avatar = 0, frame = 0, level = 0; // the opponent's
    int64_t item = 0;                         // an item, shown when there is no opponent
    std::string name, when, words;
    bool isGood = false;
    Prizes prizes = {}; // negative amounts were lost
    std::function<void()> play = {};
    bool isNew = false;
    bool isBest = false; // highlighted
};

/// How long ago a report is from, in its largest unit: "3小時前".
std::string getReportTimeTxt(int64_t seconds);

/// A mode's list of reports. A figure beside the window sums it up.
class ReportPanel : public LayerDialog
{
public:
    ReportPanel(std::string title, int64_t host, float zoom);
    void build() override;

protected:
    void show(const std::vector<ReportRow>& rows);
    /// Adds a row at the top, with an animation.
    void insert(const ReportRow& row);
    void setHostText(const std::string& words);

private:
    static vz::Ptr<Node> cellOf(const ReportRow& row);

    int64_t host_;
    float zoom_;
    vz::GridView<ReportRow>* list_ = nullptr;
    vz::Ref<Node> words_;
};

/// Shows a figure beside a dialog's window, which moves aside for it.
vz::Node* showHost(LayerDialog& dialog, vz::Node& window, int64_t host, float zoom);
