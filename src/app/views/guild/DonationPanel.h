#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/guild/GuildHallView.h"

namespace guild {

/// Three kinds of donations, of which each member makes one a day, and prize boxes that all donations fill together.
class DonationPanel : public HallPage
{
public:
    void build() override;

private:
    void refresh();
    void showBoxes();
    void showSalary();
    void showClasses();
    vz::Node* content_ = nullptr;
};

/// Shows what a donation box contains, with a button to claim it.
class DonateBoxAwardPanel : public LayerDialog
{
public:
    explicit DonateBoxAwardPanel(int box);
    void build() override;
    void left() override;

private:
    int box_;
};

}
