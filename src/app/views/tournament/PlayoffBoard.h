#pragma once
#include "app/views/tournament/pieces.h"

namespace tournament {

/// Eight of the best 32 and their way to the cup, or the last four. In the middle stands the match that is on.
class PlayoffBoard : public Node
{
public:
    static constexpr int SECTIONS = 4, FINAL = SECTIONS; // pages

    explicit PlayoffBoard(Model model) : Node(DRAWN), model_(std::move(model)) { anchor = {0, 0}; }

    void showPage(int page);
    int page() const { return page_; }
    /// The page on which the player stands, or the one that goes on.
    int bestPage() const;
    /// That in the middle. None before it has been drawn.
    const msg::PlayoffMatch* match() const;

private:
    void showSide(Side side);
    void showRow(Side side, float y, const msg::PlayoffMatch* match, bool isFirst);
    void showJoint(Vec2 at, const msg::PlayoffMatch* match);
    void showWay(Side side, Vec2 from, Vec2 to, bool isGold);
    void showMiddle();
    void showBet(const msg::PlayoffMatch& match);
    void showLikes();
    void turn(int by);
    const msg::PlayoffMatch* matchOf(int round, int screen) const { return model_->match(round, screen); }

    Model model_;
    int page_ = 0;
};

}
