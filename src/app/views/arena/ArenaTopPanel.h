#pragma once
#include "app/views/common/heads.h"
#include "message/arena.pb.h"

namespace arena {

/// The player's rank and power, and buttons for shop, rankings and so on.
class ArenaTopPanel : public vz::Node
{
public:
    enum Button { Ranking, Reports, Store, RankPrizes, ScorePrizes, LineUp };

    explicit ArenaTopPanel(const msg::ArenaEnterRes& data);
    void build() override;

    void updateUI(const msg::ArenaEnterRes& data);
    void showDot(Button place, bool shows) { dots_[place]->visible = shows; }
    vz::Button* button(Button place) const { return buttons_[place]; }

private:
    void showPlayer();
    void addButton(Button place, float x);
    void showStoreDot();
    void addPrizeBubble(Button place, const char* picture, float later);
    void onButton(Button place);

    const msg::ArenaEnterRes& data_;
    vz::Label* rank_ = nullptr;
    vz::Label* power_ = nullptr;
    std::vector<vz::Button*> buttons_;
    std::vector<vz::Node*> dots_;
};

}
