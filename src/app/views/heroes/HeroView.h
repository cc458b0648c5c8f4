#pragma once
#include "app/manager/screens.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"
#include "vz/Figure.h"

namespace heroes {

/// One hero in full: himself on a stage, and beside him every way in which he can grow.
class HeroView : public BaseView
{
public:
    explicit HeroView(HeroViewParam param) : param_(std::move(param)) {}
    void build() override;
    void onFocus() override;

private:
    enum Tab { Attributes, Evolution, Stars, Equipment };

    void showStage();
    void showHero();
    void showPanel(int tab);
    void turn(int by);
    void refreshDots();
    void tellGrowth();
    HeroModel* hero() const;

    HeroViewParam param_;
    std::vector<int64_t> heroes_; // to leaf through
    size_t index_ = 0;
    int tab_ = 0;
    std::shared_ptr<HeroModel> before_; // as he was shown last

    vz::Node* window_ = nullptr;
    vz::Node* stage_ = nullptr;
    vz::Ref<vz::Figure> figure_;
    vz::Node* facts_ = nullptr;
    vz::Ref<vz::Node> panel_;
    std::vector<vz::Button*> tabs_;
    std::vector<vz::Sprite*> dots_;
};

}
