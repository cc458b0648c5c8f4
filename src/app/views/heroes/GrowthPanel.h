#pragma once
#include "app/manager/constants/items.h"
#include "app/models/heroes/SlayersModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/kit.h"
#include "vz/zip.h"

namespace heroes {

/// One way in which a hero grows: a card with what there is to know, and below it what it takes.
class GrowthPanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{514, 462}, CARD{514, 256};

    GrowthPanel(int64_t hero, SlayersModel& model) : Node(SIZE), model(model), entry_(hero) {}
    void build() override;

protected:
    using Costs = std::vector<std::pair<int64_t, int64_t>>; // items and amounts

    /// Everything anew, after the hero or what the player owns has changed.
    virtual void show() = 0;
    void refresh();

    HeroModel& hero() const { return *hero_; }

    /// "生命 12840 +320" in one of the card's places, two in a row.
    static constexpr int PLACES = 10;
    void showValue(int place, const std::string& name, const std::string& value, const std::string& gain = "");
    /// What attributes a row grants, and how much more the next one does, from this place on.
    template<class Row>
    void showGrants(const Row* now, const Row* next, int place = 2)
    {
        auto& row = next ? *next : *now;
        for (int i = 0; i < std::min(row.attr_class_size(), row.attr_base_size()); i++)
            if (row.attr_class(i))
                showGrant(place++, row.attr_class(i), now && i < now->attr_base_size() ? now->attr_base(i) : 0,
                          next && i < next->attr_base_size() ? next->attr_base(i) : 0, next != nullptr);
    }
    void showGrant(int place, int64_t attrClass, double now, double next, bool hasNext);
    void showTitle(const std::string& words);
    /// One line at the foot of the card: why it doesn't go on yet.
    void showLimit(const std::string& words);
    void showMost();
    /// What may rise as far as the player's own level goes has come to its end with him.
    static bool isPlayerHighest();
    /// What a step costs, each with what the player owns; a tap leads to more of it. True when there is enough.
    bool showCosts(const Costs& costs, float y = 190);
    /// Ways to pay, side by side below the card; the chosen one, from 0, shines. True when that one can be paid.
    bool showWays(const std::vector<Costs>& ways, size_t& chosen);
    /// Things that a tap feeds, below the card, and how far the last of them have brought him. `buy` gets a plus.
    void showFood(const std::vector<int64_t>& things, int64_t now, int64_t needed, std::function<void(int64_t)> feed,
                  std::function<void(int64_t)> buy = {});
    /// "生命 +320 / 4000" as a bar on the card.
    void showPart(float y, const std::string& name, int64_t now, int64_t most, const std::string& change = "");
    /// Grey when it can't be done now; a tap then says why not, or where to get what is missing. Nobody can raise who
    /// hasn't joined yet.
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
    float cardHeight = CARD.h; // to be set before it is built
    std::string limit;         // why it doesn't go on yet
    /// The first thing that the player has too little of, and how much it takes.
    std::optional<std::pair<int64_t, int64_t>> lacking;

private:
    void refreshSoon();
    /// Answers whether anything could be said.
    bool refuse() const;

    int64_t entry_;
    HeroModel* hero_ = nullptr;
    Node* content_ = nullptr; // made anew, while what shines above it goes on
    vz::Timer refreshing_;
};

std::string attributeName(int64_t id);
/// The attribute that a grant raises.
std::string grantName(int64_t attrClass);
/// By how much, as it reads: rates as percentages.
std::string grantText(int64_t attrClass, double value);
/// "生命 +120"
std::string grantWords(int64_t attrClass, double value);
/// All of a row's, side by side.
template<class Classes, class Values>
std::string grantWords(const Classes& classes, const Values& values, std::string_view between = "  ")
{
    std::string words;
    for (auto [kind, value] : vz::zip(classes, values))
        if (kind && value != 0)
            words.append(words.empty() ? "" : between).append(grantWords(kind, static_cast<double>(value)));
    return words;
}

}
