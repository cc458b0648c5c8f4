#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "vz/Node.h"

namespace pagoda {

/// Full-screen choice between three opponents, worth one to three stars.
class FightInfoShowPanel : public vz::Node
{
public:
    FightInfoShowPanel(ParadiseModel& model, ParadiseModel::Enemies enemies);
    void build() override;

    /// Shows the player's team with its wounds; called again when the line-up may have changed.
    void showTeam();

    std::function<void()> onBack;

private:
    void showEnemy(int64_t difficulty, bool isBest);
    void showPicture(Node& card, const msg::ParadiseEnemyOption& enemy, int64_t quality);
    void close();

    ParadiseModel& model_;
    ParadiseModel::Enemies enemies_;
    Node* footer_ = nullptr;
};

}
