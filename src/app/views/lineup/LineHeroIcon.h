#pragma once
#include "app/models/lineup/LineModel.h"
#include "app/views/common/heads.h"

namespace lineup {

/// The card of a hero who can be put into the line-up, with a ribbon while he is there.
class LineHeroIcon : public vz::Node
{
public:
    static constexpr vz::Size SIZE{156, 186};
    /// Hears every touch of the card.
    using Touched = std::function<void(LineHeroIcon& icon, const vz::Touch& touch)>;

    explicit LineHeroIcon(const LineHero& hero, Touched onTouched = {});
    void build() override;

    const LineHero& hero() const { return hero_; }
    /// By the ribbon's picture; none takes it away.
    void setMark(const char* ribbon);
    /// A second line on the card: life that is left, or another team.
    HeroCard* card() const { return card_; }

private:
    LineHero hero_;
    HeroCard* card_ = nullptr;
    vz::Ref<vz::Node> mark_;
};

/// The bar under a row of such cards; its golden edge runs above them.
void addCardBar(vz::Node& on);

}
