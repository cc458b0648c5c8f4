/*
 * Declares the ladder screen and the state that its callbacks share: the last record, the mode of
 * the search and the state of the hours. Replies and timers change these members, and the panels
 * are drawn from them.
 */
#pragma once
#include "app/models/ladder/LadderModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/PublicPanel.h"

namespace table {
// Declared only, since this header uses them by pointer and reference.
class RealtimeInfo;
class RealtimeWinAward;
}

namespace ladder {

class LadderPanel;

/// The ladder of live fights against other players. A season takes a week, and is open at certain hours.
class LadderPVPView : public BaseView
{
public:
    void build() override;
    double onLoseFocus() override;

private:
    enum class Mode { Normal, Matching, Found };
    enum class Hours { Open, Rest, OffSeason };

    void addListeners();
    void showRecord(const msg::RealtimeQueryInfoRes& record);
    void showStanding();
    void showProgress(vz::Node& on, const table::RealtimeInfo* grade);
    void showBoxes();
    void addBox(float y, const table::RealtimeWinAward& box);
    void addBoxPreview(vz::Node& row, const table::RealtimeWinAward& box);
    void showBattles();
    void addFunctions();

    void setMode(Mode mode);
    void toggleMatching();
    void countDown(int left);
    void updateWaiting(int waited);
    void onCancelRefused();
    void onOpponentFound(const msg::RealtimeMatchingNotify& notice);

    void updateHours();
    void applyHours(Hours hours);

    // Owned here; the dialogs opened from this screen get a reference to it.
    std::unique_ptr<LadderModel> model_;
    msg::RealtimeQueryInfoRes record_;
    Mode mode_ = Mode::Normal;
    // Empty means that button and plate must be set again, whatever the hours are.
    std::optional<Hours> hours_;
    bool hasTimedOut_ = false; // the countdown has cancelled the search
    // `matching_` serves both the countdown and the wait after it, which never run together.
    vz::Timer hoursTimer_, matching_;

    PublicPanel* header_ = nullptr;
    vz::Node* home_ = nullptr; // everything that is hidden during a search
    // Empty until the first record arrives.
    vz::Ref<vz::Node> standing_, boxes_, battles_;
    LadderPanel* search_ = nullptr;
    vz::Button* matchButton_ = nullptr;
    vz::Node* closedPlate_ = nullptr;
    vz::Label* closed_ = nullptr;
    vz::Label* countdown_ = nullptr;
    vz::Label* season_ = nullptr;
    vz::Label* left_ = nullptr;
};

}
