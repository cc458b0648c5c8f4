#pragma once
#include "app/views/rebirth/RebirthPanel.h"

namespace rebirth {

/// Dismantles element spirits or jewels that no hero uses, many at once.
class SpiritExchangePanel : public RebirthPanel
{
public:
    enum Kind { Spirits, Jewels };
    SpiritExchangePanel(Model model, Kind kind);
    void reload() override;

private:
    struct Material
    {
        int64_t id;
        Item::Data data;
    };
    std::vector<Material> materials() const;
    void show() override;
    void showSorting();
    void showMaterials(const std::vector<Material>& all);
    void showSum();
    void chooseAllOrdinary();
    /// Asks for confirmation if the choice contains something valuable.
    void takeApart();
    bool setChosen(int64_t id, bool chosen);

    Kind kind_;
    RenascenceModel::Sort sort_ = RenascenceModel::Sort::Ability;
    std::set<int64_t> chosen_;
    vz::Node* sum_ = nullptr;
};

}
