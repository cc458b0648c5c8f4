#pragma once
#include "app/views/common/LayerDialog.h"

class Role;

namespace table {
class TowerBuff;
class TowerProgress;
}

namespace tower {

/// The dialog before a fight on a floor: the player, the guards, the prizes, and drums that can be bought as buffs.
class LevelDetail : public LayerDialog
{
public:
    explicit LevelDetail(const table::TowerProgress& floor);
    void build() override;

    std::function<void()> onChallenge;

private:
    void showPlayer();
    void showDrums();
    void showSum();
    void showGuards();
    void showPrizes();
    void showChallenge();
    void tapDrum(const table::TowerBuff& drum);
    void drumSuccess();
    void cheer();
    void showGain();

    const table::TowerProgress& floor_;
    Role* player_ = nullptr;
    vz::Ref<vz::Node> sum_;
    vz::Node* drums_ = nullptr;
    int64_t requestedDrum_ = 0; // the last requested drum
};

}
