#pragma once
#include "app/models/heroes/RenascenceModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/Item.h"
#include "app/views/common/kit.h"

namespace rebirth {

using Model = std::shared_ptr<RenascenceModel>;

/// Base of the panels that undo or move upgrades: the player chooses something, sees the result, and is asked for
/// confirmation.
class RebirthPanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{880, 460};

    explicit RebirthPanel(Model model) : Node(SIZE), model(std::move(model)) {}
    void build() override;

    /// The rules are hidden once the player has chosen something, and shown again after the action.
    std::function<void()> hideRules, showRules;
    virtual void choose(HeroModel&) {}
    /// Called when the player's heroes and items may have changed: after a reconnection, and on the way back from
    /// another screen. Keeps the choice if it still exists.
    virtual void reload() { refresh(); }

protected:
    /// Rebuilds the content after a choice or a success.
    virtual void show() = 0;
    void refresh();

    using Heroes = RenascenceModel::Heroes;
    /// A hero's card, or a free place if none is chosen yet.
    void showHero(vz::Vec2 at, const HeroModel* hero, std::function<void()> tapped);
    void showPlace(vz::Vec2 at, vz::Size place, std::function<void()> tapped);
    void showArrow(vz::Vec2 at);
    /// Adds the action's button with the cost above it: in the lower right corner, unless `buttonPlace` is set.
    void showAction(const std::string& title, int64_t item, int64_t cost, std::function<void()> act);
    /// Lets the player choose a hero. `heroes` is called again after a reconnection. If there are none, the text
    /// `whyNone` is shown.
    void chooseHero(std::function<Heroes()> heroes, int64_t whyNone, std::function<void(HeroModel&)> chosen);

    /// A question mark. The screen around the panel hears its event, and shows the picture above everything.
    void addHelpButton(vz::Vec2 at, const vz::Event<HelpPicture>& event, const HelpPicture& help);
    /// Shows what the player will get back.
    void showPrizes(const std::string& title, const Prizes& prizes);

    Model model;
    vz::NinePatch* paper = nullptr;
    vz::Vec2 buttonPlace{SIZE.w - 130, 54};
    vz::TextStyle priceStyle = style::PAPER.sized(22).colored(style::COST);
};

/// What a panel's button does, and the word on it.
enum class Action { Exchange, Rebirth, RaiseQuality, Transform };
std::string wordFor(Action action);

inline constexpr vz::Size CARD{200, 240};
vz::Ptr<vz::Node> cardOf(const HeroModel& hero);

/// Lets the player choose one of several artifacts. `chosen` gets its index.
void chooseArtifact(const std::vector<Item::Data>& artifacts, std::function<void(size_t place)> chosen);
/// Chooses one of the player's artifacts. If there are none, the text `whyNone` is shown.
void chooseOwned(const RoleModel::Artifacts& artifacts, int64_t whyNone, std::function<void(int64_t id)> chosen);

}
