#pragma once
#include "app/manager/screens/mine.h"
#include "app/models/lineup/LineModel.h"

/// One of the two teams that can occupy points of the mines. A hero can only be in one of them.
class MineLineModel : public LineModel
{
public:
    explicit MineLineModel(const MineLine& line);
    void build() override;
    void getSeverLineInfo(int64_t lineup) override;

    bool isHeroInAnotherTeam(int64_t hero) const;
    const Units& otherTeam() const { return other_; }
    /// Occupies the point with this team.
    void requestLineup();
    const MineLine& line() const { return line_; }

protected:
    bool comesBefore(const LineHero& one, const LineHero& other) const override;

private:
    void onQueryLineupMoreRes(const msg::QueryLineupMoreRes& reply);

    MineLine line_;
    Units other_ = Units(PLACES);
};
