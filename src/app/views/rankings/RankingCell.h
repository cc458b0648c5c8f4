#pragma once
#include "app/models/rankings/RankingModel.h"
#include "app/views/common/kit.h"

namespace rankings {

/// A row of a ranking; the player's own is golden.
class RankingCell : public vz::Node
{
public:
    static constexpr vz::Size SIZE{598, 74};

    enum class Whose { Others, Own };
    RankingCell(const RankingModel::Row& row, const RankingModel::Tab& tab, Whose whose, vz::Size size = SIZE);
    void build() override;

    std::function<void()> onClick;
    bool touched(const vz::Touch& touch) override;

private:
    void showFace();

    RankingModel::Row row_;
    const RankingModel::Tab& tab_;
    bool isOwn_;
};

/// The first of a ranking: a player's figure, or the badge of a guild. `feet` is where it stands.
void showOnPedestal(vz::Node& on, vz::Vec2 feet, const RankingModel::Row& first, const RankingModel::Tab& tab);

/// A number in short, anything else as it is.
std::string shortNumber(const std::string& value);
}
