#pragma once
#include "app/models/lineup/LineModel.h"
#include "app/views/common/heads.h"

namespace lineup {

/// The card of a hero that can join the line-up, with a ribbon while it is part of it.
class LineHeroIcon : public vz::Node
{
public:
    static constexpr vz::Size SIZE{156, 186};
    /// Called for every touch of the card.
    using Touched = std::function<void(LineHeroIcon& icon, const vz::Touch& touch)>;

    explicit LineHeroIcon(const LineHero& hero, Touched onTouched = {});
    void build() override;

    const LineHero& hero() const { return hero_; }
    /// Shows the ribbon with this picture; null removes it.
    void setMark(const char* ribbon);
    /// For adding a second line to the card: remaining life, or another team.
    HeroCard* card() const { return card_; }

private:
    LineHero hero_;
    HeroCard* card_ = nullptr;
    vz::Ref<vz::Node> mark_;
};

/// Adds the bar behind a row of such cards, at the bottom of the screen.
void addCardBar(vz::Node& on);

}
