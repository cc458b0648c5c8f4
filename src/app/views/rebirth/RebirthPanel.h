#pragma once
#include "app/models/heroes/RenascenceModel.h"
#include "app/rules/things.h"
#include "app/views/common/Item.h"
#include "app/views/common/kit.h"

namespace rebirth {

using Model = std::shared_ptr<RenascenceModel>;

/// One way to take growth back: something is chosen, what comes of it is shown, and a question asked before it is done.
class RebirthPanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{880, 460};

    explicit RebirthPanel(Model model) : Node(SIZE), model(std::move(model)) {}
    void build() override;

    /// Something is chosen: the rules make room.
    std::function<void(bool isChosen)> onChoice;
    virtual void choose(HeroModel&) {}
    /// After a broken line: what was chosen stays so, if it is still there.
    virtual void comeBack() { refresh(); }

protected:
    /// Everything anew, after a choice or a success.
    virtual void show() = 0;
    void refresh();

    using Heroes = RenascenceModel::Heroes;
    /// A hero's card, or the place for one that is still to be chosen.
    void showHero(vz::Vec2 at, const HeroModel* hero, std::function<void()> tapped);
    void showPlace(vz::Vec2 at, vz::Size place, std::function<void()> tapped);
    void showArrow(vz::Vec2 at);
    /// In the lower right corner unless told otherwise, with what it costs above it.
    void showAction(const std::string& title, int64_t item, int64_t cost, std::function<void()> act);
    /// Without any heroes the text tells why. They are asked for anew after a broken line.
    void chooseHero(std::function<Heroes()> heroes, int64_t whyNone, std::function<void(HeroModel&)> chosen);

    /// A question mark that explains it with a picture.
    void showHelp(vz::Vec2 at, const vz::Event<HelpPicture>& event, const HelpPicture& help);
    /// What will come back.
    void showPrizes(const std::string& title, const Prizes& prizes);

    Model model;
    vz::NinePatch* paper = nullptr;
    vz::Vec2 action{SIZE.w - 130, 54};
    vz::TextStyle priceStyle = style::PAPER.sized(22).colored(style::COST);

private:
    void showCost();

    vz::Ref<Node> price_;
    int64_t item_ = 0, cost_ = 0;
};

/// Picks one of several things.
vz::Ptr<vz::Node> thingPicker(const std::string& title, const std::vector<Item::Data>& things,
                              std::function<void(size_t index)> chosen);

}
