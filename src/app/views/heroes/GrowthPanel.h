#pragma once
#include "app/manager/constants/items.h"
#include "app/models/heroes/SlayersModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/kit.h"
#include "vz/zip.h"

namespace heroes {

/// Base of the panels for upgrading a hero, one for each way: a card with the present values, and below it the costs
/// and buttons.
class GrowthPanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{514, 462}, CARD{514, 256};

    GrowthPanel(int64_t hero, SlayersModel& model) : Node(SIZE), model(model), entry_(hero) {}
    void build() override;

protected:
    using Costs = std::vector<std::pair<int64_t, int64_t>>; // items and amounts

    /// Builds the content. Called again whenever the hero or the player's belongings have changed.
    virtual void show() = 0;
    void refresh();
    void refreshSoon();
    /// Whether the player has this hero. If not, says so.
    bool checkHeroOwned() const;
    /// For upgrades whose result covers the screen: ignores touches until the reply to such an upgrade has come.
    static void lockTouchesUntilResult();

    /// Looked up each time: when the player gets the hero, another object takes the place of the preview.
    HeroModel& hero() const;

    /// "生命 12840 +320" in one of the card's fields, which stand in two columns.
    static constexpr int PLACES = 10, BELOW_TITLE = 2;
    void showValue(int place, const std::string& name, const std::string& value, const std::string& gain = "");
    /// Shows what an upgrade changes: each attribute that the present step grants, and how much more the next step
    /// does. `now` and `next` are the steps' table rows; one is null before the first step or after the last. `place`
    /// is the card's first field to use.
    template<class Row>
    void showAttributeBonuses(const Row* now, const Row* next, int place = BELOW_TITLE)
    {
        auto& row = next ? *next : *now;
        for (int i = 0; i < std::min(row.attr_class_size(), row.attr_base_size()); i++)
            if (row.attr_class(i))
                showAttributeBonus(place++, row.attr_class(i), now && i < now->attr_base_size() ? now->attr_base(i) : 0,
                                   next && i < next->attr_base_size() ? next->attr_base(i) : 0);
    }
    /// Shows an attribute and, if `next` is higher, how much the upgrade adds.
    void showAttributeBonus(int place, int64_t attrClass, double now, double next = 0);
    void showTitle(const std::string& words);
    /// A line that says why the upgrade isn't possible yet, at the bottom of the card or below it.
    void showLimit(const std::string& words, bool isBelowCard = false);
    /// Notes that the player has too little of an item. A tap on the grey button shows where to get the first of these.
    void noteLacking(int64_t item, int64_t needed);
    void showHighestReached();
    /// Whether the player has the highest level. Then what is limited by the player's level can't rise any more.
    static bool isAtMaxPlayerLevel();
    /// Shows the costs, each with the amount that the player owns; a tap shows where to get more. True when there is
    /// enough.
    bool showCosts(const Costs& costs, float y = 190);
    /// Shows several ways to pay side by side below the card, the chosen one highlighted. True when the player can pay
    /// that one.
    bool showPaymentOptions(const std::vector<Costs>& ways);
    /// Shows items that give experience below the card, and a bar of the experience so far. A tap calls `feed`. With
    /// `buy`, items that have a price get a plus button.
    void showExpItems(const std::vector<int64_t>& items, int64_t now, int64_t needed, std::function<void(int64_t)> feed,
                      std::function<void(int64_t)> buy = {});
    /// An attribute that training raises up to a limit, as a bar: "生命 +320 / 4000". Behind it `change`, which the
    /// player can still refuse.
    void showTrainedAttribute(float y, const std::string& name, int64_t now, int64_t most,
                              const std::string& change = "");
    /// Whether the upgrade is possible. If not, showAction's button is grey; a tap then says why, or shows where to get
    /// what is missing. It is also grey for heroes that the player doesn't have.
    static constexpr bool ALWAYS = true;
    vz::Button* showAction(const std::string& title, bool isPossible, std::function<void()> act, float x = SIZE.w / 2,
                           kit::ButtonKind kind = kit::ButtonKind::Yellow, float width = 0);

    template<class Row>
    static Costs costsOf(const Row& row)
    {
        Costs costs;
        for (auto [item, amount] : vz::zip(row.item(), row.amount()))
            costs.emplace_back(item, amount);
        costs.emplace_back(ITEM_GOLD_ENTRY, row.gold());
        return costs;
    }

    SlayersModel& model;
    vz::NinePatch* card = nullptr;
    float cardHeight = CARD.h; // to be set before `build`
    size_t chosenWay = 0;      // index of the way to pay, for panels that offer several

private:
    /// Says why the upgrade isn't possible. False when no reason is known.
    bool explainRefusal() const;

    int64_t entry_;
    std::string limit_;                                  // why the upgrade isn't possible yet
    std::optional<std::pair<int64_t, int64_t>> lacking_; // the first item that is missing, and the amount needed
    Node* content_ = nullptr;                            // rebuilt on each refresh; effects beside it go on
    vz::Timer refreshing_;
};

std::string attributeName(int64_t id);
/// The name of the attribute that an attribute class raises.
std::string bonusName(int64_t attrClass);
/// The value as text; rates as percentages.
std::string bonusValueText(int64_t attrClass, double value);
/// "生命 +120"
std::string bonusText(int64_t attrClass, double value);
/// The same for all attributes of a table row.
template<class Classes, class Values>
std::string bonusText(const Classes& classes, const Values& values, std::string_view between = "  ")
{
    std::string words;
    for (auto [kind, value] : vz::zip(classes, values))
        if (kind && value != 0)
            words.append(words.empty() ? "" : between).append(bonusText(kind, static_cast<double>(value)));
    return words;
}

}
