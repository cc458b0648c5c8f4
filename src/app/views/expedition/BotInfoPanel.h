#pragma once
#include "app/models/expedition/BotModel.h"
#include "app/views/common/LayerDialog.h"
#include "vz/Button.h"

namespace expedition {

/// How long an expedition takes yet, in the fewest parts: "07:59:59", "59:59", then seconds.
std::string timeLeft(int64_t seconds);

/// One site: who goes there, what they'll bring, how long it takes.
class BotInfoPanel : public LayerDialog
{
public:
    explicit BotInfoPanel(const BotModel::Site& site);
    void build() override;

private:
    void showPlace();
    void showFoot();
    void refresh();    // everything that follows the state
    void showHeroes(); // on the picture
    void showSlots();  // under it
    void showPrizes(); // base and found
    void showVip(float x, float y);
    void showTime();
    void stopBar();
    void pick(int slot);
    void pickAll();
    void start();
    void rewarded(const Prizes& prizes);
    BotModel::State state() const;
    std::vector<int64_t> chosen() const;

    const BotModel::Site& site_;
    std::vector<int64_t> picks_; // by slot from the left; 0: nobody
    vz::Node* place_ = nullptr;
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
