#pragma once
#include "app/views/spirit/SpiritPanel.h"
#include "vz/GridView.h"
#include <set>

namespace spirit {

/// The spare jewels, to choose one for a slot of the hero's spirit.
class SpiritJewelBagPanel : public SpiritPanel
{
public:
    SpiritJewelBagPanel(SpiritModel& model, int64_t slot);
    void updateUI() override;

private:
    vz::Ptr<vz::Node> cellOf(const SpiritModel::Jewel& jewel);
    void showChosen(const SpiritModel::Jewel& chosen);
    bool mayAdd(const SpiritModel::Jewel& jewel) const;

    int64_t slot_;
    int64_t chosen_ = 0;
    vz::GridView<SpiritModel::Jewel>* list_ = nullptr;
};

/// Base of the panels for one jewel. They close when the jewel is gone.
class JewelPanel : public SpiritPanel
{
public:
    JewelPanel(SpiritModel& model, int64_t jewel, int64_t title, vz::Size size);
    void updateUI() override;

protected:
    virtual void show(const SpiritModel::Jewel& jewel, const table::ElementJewel& row) = 0;

    int64_t jewel_;
};

/// Details of a jewel that a spirit wears.
class SpiritJewelAttrPanel : public JewelPanel
{
public:
    SpiritJewelAttrPanel(SpiritModel& model, int64_t jewel);

private:
    void show(const SpiritModel::Jewel& jewel, const table::ElementJewel& row) override;
    void showButtons(const SpiritModel::Jewel& jewel, const table::ElementJewel& row);
};

/// Raises a jewel's level by using up others.
class SpiritJewelUpLevelPanel : public JewelPanel
{
public:
    SpiritJewelUpLevelPanel(SpiritModel& model, int64_t jewel);

private:
    void show(const SpiritModel::Jewel& jewel, const table::ElementJewel& row) override;
    vz::Ptr<vz::Node> cellOf(const SpiritModel::Jewel& jewel);
    SpiritModel::Jewel afterFeeding(const SpiritModel::Jewel& jewel) const;
    void preview(const SpiritModel::Jewel& jewel, const table::ElementJewel& row);
    void chooseAll(const SpiritModel::Jewel& jewel);

    std::set<int64_t> chosen_;
    int64_t highestGrade_ = 0; // highest grade of jewels that it can use up
    vz::GridView<SpiritModel::Jewel>* list_ = nullptr;
};

class SpiritJewelUpGradePanel : public JewelPanel
{
public:
    SpiritJewelUpGradePanel(SpiritModel& model, int64_t jewel);

private:
    void show(const SpiritModel::Jewel& jewel, const table::ElementJewel& row) override;
};

}
