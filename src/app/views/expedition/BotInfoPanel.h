#pragma once
#include "app/models/expedition/BotModel.h"
#include "app/views/common/LayerDialog.h"
#include "vz/Button.h"

namespace expedition {

/// The remaining time as short as possible: "07:59:59", "59:59", then seconds.
std::string timeLeft(int64_t seconds);

/// A site: the heroes to send, what they bring, and the duration.
class BotInfoPanel : public LayerDialog
{
public:
    explicit BotInfoPanel(const BotModel::Site& site);
    void build() override;

private:
    void showView(); // the picture of the site
    void showFooter();
    void refresh();    // everything that depends on the state
    void showHeroes(); // on the picture
    void showWalkingHero(int64_t entry);
    void showSlots();  // below the picture
    void showPrizes(); // basic and found prizes
    void showRow(float y, const Prizes& prizes, bool hasAmounts);
    void showVip(float x, float y);
    void showHint(); // in the footer
    void showTime();
    void pick(int slot);
    void pickAll();
    void sendOrClaim();
    void setGuideSteps();
    BotModel::State state() const;
    std::vector<int64_t> chosen() const;
    std::vector<int64_t> chosenGrades() const;

    const BotModel::Site& site_;
    std::vector<int64_t> picks_; // heroes by slot, from the left; 0: nobody
    vz::Node* view_ = nullptr;
    vz::Node* slots_ = nullptr;
    vz::Node* prizes_ = nullptr;
    vz::Label* time_ = nullptr;
    vz::Label* hint_ = nullptr;
    vz::ProgressBar* bar_ = nullptr;
    vz::Button* all_ = nullptr;
    vz::Button* go_ = nullptr;
    vz::Timer moving_;
};

}
