#pragma once
#include "app/views/common/stage.h"
#include "app/views/tournament/match.h"

namespace tournament {

/// The playoff: one page for each eight of the best 32 players, and one for the final. The match in the middle is the
/// present one.
class PlayoffBoard : public Node
{
public:
    /// Pages count from 0: first the sections, then the final.
    static constexpr int FIRST_SECTION = 0, SECTIONS = 4, FINAL_PAGE = SECTIONS;

    explicit PlayoffBoard(Model model) : Node(DESIGN_SIZE), model_(std::move(model)) { anchor = {0, 0}; }

    void showPage(int page);
    int page() const { return page_; }
    /// The section with which to begin: the player's own, as long as sections are played.
    int initialSection() const;
    /// The match in the middle: the next to be played, preferably the player's own. Null before any is drawn.
    const msg::PlayoffMatch* match() const;

private:
    void showSide(Side side);
    void showRow(Side side, float y, const msg::PlayoffMatch* match, bool isFirst);
    void showPairWinner(Vec2 at, const msg::PlayoffMatch* match);
    void addLine(Side side, Vec2 from, Vec2 to, bool isGold);
    void showMiddle();
    void showBet(const msg::PlayoffMatch& match);
    void showLikes();
    void turn(int by);
    const msg::PlayoffMatch* matchOf(int64_t round, int64_t screen) const { return model_->match(round, screen); }

    Model model_;
    int page_ = 0;
};

}
