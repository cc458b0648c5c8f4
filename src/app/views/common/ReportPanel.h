#pragma once
#include "app/rules/things.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

/// What happened once: who was involved, how it ended, and what it brought or cost.
struct ReportRow
{
    enum Outcome { NONE, WON, LOST };
    Outcome outcome = NONE;
    int64_t avatar = 0, frame = 0, level = 0; // of the other one
    int64_t thing = 0;                        // an item, where there is nobody
    std::string name, when, words;
    bool isGood = false;
    Prizes prizes = {}; // a negative amount was lost
    std::function<void()> play = {};
    bool isNew = false;
    bool isBest = false; // shines
};

/// A mode's list of reports. Its host stands beside the window and sums it up.
class ReportPanel : public LayerDialog
{
public:
    ReportPanel(std::string title, int64_t host, float zoom);
    void build() override;

protected:
    void show(const std::vector<ReportRow>& rows);
    /// On top of the others; it drops in from above.
    void insert(const ReportRow& row);
    void say(const std::string& words);

private:
    static vz::Ptr<Node> cellOf(const ReportRow& row);

    int64_t host_;
    float zoom_;
    vz::GridView<ReportRow>* list_ = nullptr;
    vz::Ref<Node> words_;
};

/// Somebody stands beside a dialog's window, which makes room for him.
vz::Node* showHost(LayerDialog& dialog, vz::Node& window, int64_t host, float zoom);
