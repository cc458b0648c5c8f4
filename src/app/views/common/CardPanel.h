#pragma once
#include "app/manager/screens/heroes.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/Celebration.h"

/// Who a hero is. A new one is welcomed.
class CardPanel : public Celebration
{
public:
    explicit CardPanel(HeroCardParam param);
    void build() override;

private:
    void showCard();
    void showFacts();

    HeroCardParam param_;
};
