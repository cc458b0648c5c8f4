/*
 * Declares a screen whose choice has two levels: a Feature lists the Ways it offers, and panelOf()
 * turns one Way into the RebirthPanel for it. The two numbers from the constructor are kept as
 * members, and the raw pointers are null until something assigns them.
 */
#pragma once
#include "app/views/common/BaseView.h"
#include "app/views/rebirth/RebirthPanel.h"
#include "vz/TabGroup.h"

namespace rebirth {

/// All features that undo upgrades or move them to something else.
class RenascenceViewNew : public BaseView
{
public:
    /// `top_select` and `left_select` count from 1; 0 means the first.
    RenascenceViewNew(int top_select, int left_select) : top_select_(top_select), left_select_(left_select) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;

private:
    enum class Way { Exchange, Rebirth, Quality, Transform, Artifact, ArtifactTransfer, Spirits, Jewels, Crystals };
    struct Feature
    {
        int64_t function;
        int64_t title;
        int icon;
        // One feature can offer several ways, so picking a feature alone doesn't settle which
        // panel is meant.
        std::vector<Way> ways;
        // Stays 0 for a feature that is listed without a level.
        int64_t level = 0; // the player's level that unlocks it
    };
    static std::vector<Feature> features();
    static std::string titleOf(Way way);

    void addWayTabs();
    void showFeatures(Node& stage);
    void listenForReturnedItems();
    void reload();
    void showFeature(const Feature& feature);
    void showWay(Way way);
    void showRule(int64_t rule);
    void showHelp(const HelpPicture& help);
    vz::Ptr<RebirthPanel> panelOf(Way way) const;

    int top_select_, left_select_;
    bool isNew_ = true;
    Model model_;
    vz::Node* window_ = nullptr;
    vz::TabGroup<Way>* ways_ = nullptr;
    vz::Ref<RebirthPanel> panel_;
    vz::Ref<vz::Node> rule_;
};

}
