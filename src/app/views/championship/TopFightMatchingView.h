#pragma once
#include "app/models/championship/TopFightModel.h"
#include "app/views/common/versus.h"

namespace championship {

/// Shows the search for an opponent, and then the opponent; after that the fight begins.
class TopFightMatchingView : public vz::Node
{
public:
    explicit TopFightMatchingView(std::shared_ptr<TopFightModel> model);
    void build() override;
    void beginMatch(int64_t strangersAfterwards);

private:
    void showPlace();
    void showNext();
    void showFound();
    vz::Vec2 feetOf(versus::Side side) const;
    void showSide(versus::Side side, const std::string& name, int64_t hero, int64_t power);

    std::shared_ptr<TopFightModel> model_;
    vz::Node* opponentFigure_ = nullptr;
    vz::Label* words_ = nullptr;
    int64_t strangersLeft_ = 0; // to be shown once the opponent has been found
    bool isFound_ = false;
};

}
