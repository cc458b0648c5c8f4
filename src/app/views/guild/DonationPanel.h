#pragma once
#include "app/views/common/LayerDialog.h"
#include "app/views/guild/GuildHallView.h"

namespace guild {

/// Three ways to give, once a day, and the boxes that all fill together.
class DonationPanel : public HallPage
{
public:
    void build() override;

private:
    void refresh();
    void showBoxes();
    void showClasses();
    vz::Node* content_ = nullptr;
};

/// What is in a box of donations, and the way to take it.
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
