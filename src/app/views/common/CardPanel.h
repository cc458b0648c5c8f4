#pragma once
#include "app/manager/screens/heroes.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/Celebration.h"

/// Introduces a hero, for example a new one.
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
