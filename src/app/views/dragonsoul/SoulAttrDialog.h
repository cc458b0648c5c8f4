#pragma once
#include "app/views/common/LayerDialog.h"

class DragonSoulModel;

namespace dragonsoul {

/// Everything that one soul gives, or all four together.
class SoulAttrDialog : public LayerDialog
{
public:
    /// `isSingle` is its screen's, and stays as it was chosen.
    SoulAttrDialog(const DragonSoulModel& model, int64_t soul, bool& isSingle);
    void build() override;

private:
    void getAttribute();

    const DragonSoulModel& model_;
    int64_t soul_;
    bool& isSingle_;
    vz::Node* area_ = nullptr;
    vz::Button* switch_ = nullptr;
    vz::Label* foot_ = nullptr;
};

}
