#pragma once
#include "app/manager/screens/heroes.h"
#include "app/models/heroes/HeroModel.h"

/// Who a hero is, over the whole screen until the player taps. A new one is welcomed.
class CardPanel : public vz::Node
{
public:
    explicit CardPanel(HeroCardParam param);
    void build() override;

private:
    void showCard();
    void showFacts();
    void close();

    HeroCardParam param_;
    bool isReady_ = false; // a tap that was meant for the screen below doesn't close it
};
