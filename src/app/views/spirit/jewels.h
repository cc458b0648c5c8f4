#pragma once
#include "app/views/spirit/panels.h"
#include "vz/GridView.h"
#include <set>

namespace spirit {

/// The loose jewels, one of them for a slot of the worn spirit.
class SpiritJewelBagPanel : public SpiritPanel
{
public:
    SpiritJewelBagPanel(SpiritModel& model, int64_t slot);
    void updateUI() override;

private:
    vz::Ptr<vz::Node> cellOf(const SpiritModel::Jewel& jewel);
    bool mayAdd(const SpiritModel::Jewel& jewel) const;

    int64_t slot_;
    int64_t chosen_ = 0;
    vz::GridView<SpiritModel::Jewel>* list_ = nullptr;
};

/// A panel of one jewel, which goes when the jewel does.
class JewelPanel : public SpiritPanel
{
public:
    JewelPanel(SpiritModel& model, int64_t jewel, int64_t title, vz::Size size);
    void updateUI() override;

protected:
    virtual void show(const SpiritModel::Jewel& jewel, const table::ElementJewel& row) = 0;

    int64_t jewel_;
};

/// A worn jewel in full.
class SpiritJewelAttrPanel : public JewelPanel
{
public:
    SpiritJewelAttrPanel(SpiritModel& model, int64_t jewel);

private:
    void show(const SpiritModel::Jewel& jewel, const table::ElementJewel& row) override;
};

/// It grows by swallowing others.
class SpiritJewelUpLevelPanel : public JewelPanel
{
public:
    SpiritJewelUpLevelPanel(SpiritModel& model, int64_t jewel);

private:
    void show(const SpiritModel::Jewel& jewel, const table::ElementJewel& row) override;
    vz::Ptr<vz::Node> cellOf(const SpiritModel::Jewel& jewel);
    void preview(const SpiritModel::Jewel& jewel, const table::ElementJewel& row);
    void chooseAll(const SpiritModel::Jewel& jewel);

    std::set<int64_t> chosen_;
    int64_t highestGrade_ = 0; // that it can swallow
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
