#pragma once
#include "app/models/relic/RobHolyEquipModel.h"
#include "app/views/common/kit.h"

namespace relic {

/// Players who have the piece, each in a beam of light, the weakest first.
class RHRobPanel : public vz::Node
{
public:
    explicit RHRobPanel(std::shared_ptr<RobHolyEquipModel> model);
    void build() override;
    void updateUI();

    std::function<void()> onExplore; // when nobody has the piece
    std::function<void(const msg::RelicEnemy&)> onRob;

private:
    void showEnemies();
    void showEnemy(const msg::RelicEnemy& enemy, size_t place, bool isWeakest);
    void showNobody();

    std::shared_ptr<RobHolyEquipModel> model_;
    vz::Node* content_ = nullptr;
    vz::Button* others_ = nullptr;
    vz::Label* wait_ = nullptr;
};

}
