#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace practice {

/// Attributes that every training changes a little, up or down; the player keeps the result or drops it.
class TrainPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void showDecision();
    void showTraining();

    size_t way_ = 0; // of paying
};

/// What the hero can do, each a few levels better than his grade makes it.
class SpellPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    void build() override;

private:
    void show() override;
};

/// Four sides of his spirit, which wake one after another and grow with what they are fed.
class FightingSpiritPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void feed(int64_t thing);

    int place_ = 0;
};

}
