#pragma once
#include "app/rules/store.h"
#include "app/views/common/ConfirmDialog.h"

class StoreModel;

namespace table {
class StoreInfo;
}

namespace store {

/// The bar below the goods: when a store's goods change next, and the button to refresh them.
class RefreshBar : public vz::Node
{
public:
    explicit RefreshBar(StoreModel& model);
    void build() override;

    /// Called for another store, or after its goods have changed.
    void show(const table::StoreInfo& store);

private:
    struct Cost
    {
        int64_t item, amount;
    };

    vz::Label* append(const std::string& words, const vz::TextStyle& style);
    vz::Label* addInMiddle(const std::string& words);
    std::string reachedText() const;
    void showRefreshesLeft();
    void showTokens();
    void showButton();
    void showCost();
    void showNextChange();
    void showFree();
    void reload();
    void reloadWhenChanged();
    int64_t tokens() const;
    int64_t freeRefreshes() const;
    int64_t nextFreeRefresh() const;
    Cost cost() const;

    bool sells(bool (*test)(int64_t item)) const;
    void onButton();
    void confirm(RefreshConfirm::Options question, void (RefreshBar::*goOn)());
    void warn(int64_t text, const std::string& silenceKey);
    static void showLack(const Cost& price);
    void pay();
    void refresh();

    StoreModel& model_;
    const table::StoreInfo* store_ = nullptr;
    RefreshRule rule_;
    std::string nextChange_; // time of day
    std::string lastCheck_;  // time of day
    vz::Node* content_ = nullptr;
    float end_ = 0; // where the texts on the left end
    vz::Label* tokens_ = nullptr;
    vz::Label* nextChangeLabel_ = nullptr;
    vz::Label* freeLabel_ = nullptr;
    vz::Label* nextFreeLabel_ = nullptr;
    vz::Node* cost_ = nullptr;
};

}
