#pragma once
#include "app/models/dragonsoul/DragonSoulModel.h"
#include "app/views/common/LayerDialog.h"

namespace dragonsoul {

/// The attributes that one soul grants, or all four together.
class SoulAttrDialog : public LayerDialog
{
public:
    /// `isSingle` belongs to the screen, which remembers the player's choice.
    SoulAttrDialog(const DragonSoulModel& model, int64_t soul, bool& isSingle);
    void build() override;

private:
    AttributeBonuses getAttribute() const;
    void showAttributes();

    const DragonSoulModel& model_;
    int64_t soul_;
    bool& isSingle_;
    vz::Node* area_ = nullptr;
    vz::Button* switch_ = nullptr;
    vz::Label* footer_ = nullptr;
};

}
