#pragma once
#include "app/models/heroes/FetterModel.h"
#include "app/views/common/ConfirmDialog.h"

namespace fetter {

/// The attributes that the collection grants now, and the sizes at which it grants more.
class FetterAttrDialog : public BaseConfirmDialog
{
public:
    FetterAttrDialog();
    void build() override;

private:
    void showAttributeBonuses();
    void showTiers();

    FetterModel model_;
};

/// The name of the group of heroes that a bonus is for; 0: all.
std::string groupName(int64_t vocation);
vz::Color groupColor(int64_t vocation);

}
