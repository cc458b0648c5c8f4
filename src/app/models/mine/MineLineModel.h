#pragma once
#include "app/manager/screens/mine.h"
#include "app/models/lineup/LineModel.h"

/// One of the two teams that hold points of the mines. Nobody can stand in both.
class MineLineModel : public LineModel
{
public:
    explicit MineLineModel(const MineLine& line);
    void build() override;
    void getSeverLineInfo(int64_t lineup) override;

    bool isHeroInAnotherTeam(int64_t hero) const;
    const Units& otherTeam() const { return other_; }
    /// Garrisons the point.
    void requestLineup();
    const MineLine& line() const { return line_; }

protected:
    bool comesBefore(const LineHero& one, const LineHero& other) const override;

private:
    void lineupsArrived(const msg::QueryLineupMoreRes& reply);

    MineLine line_;
    Units other_ = Units(PLACES);
};
