#pragma once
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
    /// [[mode], [1, "08:00", "20:00"], [2, 0], [3, _, limit], [4, seconds, most]]
    struct Rule
    {
        explicit Rule(const std::string& text);
        bool isThere = false;
        int mode = 3; // 0 both, 1 only by time, 2 only by button, 3 never
        std::vector<std::string> times;
        bool isLimited = false;
        int64_t freeRefreshInterval = 0; // a free refresh comes every so many seconds
        int64_t maxFreeRefreshes = 0;
        bool hasButton() const { return mode == 0 || mode == 2; }
    };
    struct Cost
    {
        int64_t item, amount;
    };

    vz::Label* addText(float x, const std::string& words, const vz::TextStyle& style, float anchor = 0);
    void showButton();
    void showCost();
    void showNextTime();
    void showFree();
    void reload();
    void watchTime();
    int64_t tokens() const;
    int64_t freeRefreshes() const;
    Cost cost() const;

    void onButton();
    void confirm(RefreshConfirm::Options question, void (RefreshBar::*goOn)());
    void warn(int64_t text, const std::string& silenceKey);
    void pay();
    void refresh();

    StoreModel& model_;
    const table::StoreInfo* store_ = nullptr;
    Rule rule_{""};
    std::string next_;  // time of day of the next change
    std::string clock_; // time of day of the last check
    vz::Node* content_ = nullptr;
    vz::Label* tokens_ = nullptr;
    vz::Label* time_ = nullptr;
    vz::Label* free_ = nullptr;
    vz::Label* nextFreeLabel_ = nullptr;
    vz::Node* cost_ = nullptr;
};

}
