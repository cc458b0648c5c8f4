#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace practice {

/// Training, which changes attributes a little, up or down. The player keeps the result or discards it.
class TrainPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void showDecision();
    void showTraining();

    size_t way_ = 0; // index of the way to pay
};

/// The hero's spells. Each can be raised a few levels above the one that the hero's grade gives it.
class SpellPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;
    void build() override;

private:
    void show() override;
};

/// Four parts of the hero's spirit, unlocked one after another and upgraded with items.
class FightingSpiritPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void feed(int64_t item);

    int place_ = 0;
};

}
