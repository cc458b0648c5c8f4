#pragma once
#include "app/views/common/MaskLayer.h"
#include "app/views/lineup/LineHeroIcon.h"

namespace lineup {

/// The order of ultimates: cards are dragged between boxes at the bottom of the screen.
class SequencePanel : public vz::Node
{
public:
    using MakeIcon = std::function<vz::Ptr<LineHeroIcon>(const LineHero& hero, LineHeroIcon::Touched touched)>;

    SequencePanel(std::shared_ptr<LineModel> model, MakeIcon makeIcon);
    void build() override;
    bool touched(const vz::Touch& touch) override;

    void open();
    // While the panel slides, the screen should ignore touches: until `onOpened`, and from `onClosing` to `onClosed`.
    std::function<void()> onOpened, onClosing, onClosed;

private:
    struct Box
    {
        vz::Node* node;
        vz::Label* number;
        LineHeroIcon* icon = nullptr;
    };
    void addBox(const LineHero& hero);
    void drag(LineHeroIcon& icon, const vz::Touch& touch);
    void drop(size_t from, vz::Vec2 finger);
    void placeIcon(size_t box);
    size_t boxOf(const LineHeroIcon& icon) const;
    LineModel::Units order() const;
    bool hasChanged() const;
    void confirm();
    void close();

    std::shared_ptr<LineModel> model_;
    MakeIcon makeIcon_;
    vz::Node* sheet_ = nullptr; // slides
    MaskLayer* mask_ = nullptr;
    std::vector<Box> boxes_;
};

}
