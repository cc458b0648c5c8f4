#pragma once
#include "app/models/lineup/LineModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "vz/TabGroup.h"

namespace lineup {

/// Chooses and trains the team spell of the line-up that is being edited. The choice is sent when the screen is left.
class TeamSpellView : public BaseView
{
public:
    explicit TeamSpellView(std::shared_ptr<LineModel> model);
    void build() override;
    void left() override;

private:
    void showTabs();
    void addTabs(vz::Node& on, vz::Vec2 at);
    vz::Ptr<vz::Button> makeTab(const TeamSpell& spell);
    void markUsed();
    std::optional<int> usedTab() const;
    void onLineupLoaded();
    void choose(const TeamSpell& spell);
    void refresh();

    void showCard();
    void showPresentEffect();
    void showUseButton(vz::Node& on, vz::Vec2 at, bool isLearned);
    void showDetails();
    vz::Node* addChange(float y, const std::string& name, const std::string& now, const std::string& next);
    float showBonuses(float y);
    void openOverview();
    void showEffects(float y);
    float addEffect(float y, const std::string& title, const std::string& description);
    void showCosts();
    void showUpgradeButton(float left);
    void updateCosts();
    void openGainPanel(int64_t item, int64_t needed);
    void upgrade();
    void use();

    bool isLocked() const { return app.role().getRoleLevel() < chosen_->level; }
    bool isUsed(const TeamSpell& spell) const;
    bool isNarrow() const { return details_->size.w < 340; } // as on a tablet

    std::shared_ptr<LineModel> model_;
    const TeamSpell* chosen_ = nullptr;
    vz::Node* list_ = nullptr;
    vz::TabGroup<const TeamSpell*>* tabs_ = nullptr;
    vz::Ref<vz::Node> chosenLight_;    // around its tab
    std::vector<vz::Node*> usedMarks_; // "in use", by tab
    vz::Node* card_ = nullptr;
    vz::Node* details_ = nullptr;
    vz::Button* useButton_ = nullptr;
    std::vector<std::pair<Item*, int64_t>> costs_;           // with the amount needed
    std::optional<std::pair<int64_t, int64_t>> missingItem_; // the missing item and the amount needed
    vz::Ref<vz::Node> gainPanel_;
};

/// The attributes that all learned team spells grant together.
class TeamSpellAttrDialog : public BaseConfirmDialog
{
public:
    explicit TeamSpellAttrDialog(std::shared_ptr<LineModel> model);
    void build() override;

private:
    std::shared_ptr<LineModel> model_;
};

}
