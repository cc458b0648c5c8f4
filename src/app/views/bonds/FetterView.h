#pragma once
#include "app/models/heroes/FetterModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"
#include "message/common.pb.h"
#include "vz/PageView.h"
#include "vz/Restorable.h"

namespace fetter {

/// The collection book: all heroes, eight per page, and the bonuses for having them.
class FetterView : public BaseView, public vz::Restorable
{
public:
    void build() override;
    int64_t choice() const override { return selected_; }
    void restore(int64_t hero) override;

private:
    void showTab(vz::Node& on, float x);
    void loadNewHeroes();
    void showPages();
    void showPageDots(int pageCount);
    void highlightDot(int page);
    void fill(vz::Node& sheet, int page);
    void runItemAction(int page);
    void showCollection();
    void select(int64_t hero);
    void highlight(vz::Node& card);
    void showHero();
    void showFigure(const HeroModel& model);
    void showBonus(vz::Node& on, float y);
    void showStones();
    void showMissingStones(vz::Node& on, int64_t owned, int64_t needed);
    void onNewHero(const msg::HeroRecord& hero);
    const HeroModel* hero() const;

    FetterModel model_;
    int64_t selected_ = 0;
    std::set<int64_t> unseenHeroes_; // heroes that are new since the book was last open, until one is chosen
    std::vector<vz::Ref<vz::Node>> newTags_;

    vz::Node* dot_ = nullptr;
    vz::Node* left_ = nullptr;
    vz::Node* right_ = nullptr;
    vz::PageView* pages_ = nullptr;
    std::vector<vz::Sprite*> pageDots_;
    vz::Node* collection_ = nullptr;
    vz::Ref<vz::Node> stones_;
    vz::Ref<vz::Node> choice_;
};

}
