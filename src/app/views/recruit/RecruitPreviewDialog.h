#pragma once
#include "app/views/common/LayerDialog.h"

namespace vz {
class Effect;
class ScrollView;
}

namespace recruit {

/// The heroes that a pool can bring, the best quality first.
class RecruitPreviewDialog : public LayerDialog
{
public:
    RecruitPreviewDialog(std::string title, std::vector<int64_t> heroes);
    void build() override;

private:
    struct Group
    {
        int64_t quality;
        std::vector<int64_t> heroes;
        float height() const;
    };
    void sortClassHeros();
    void createOneClassHero(const Group& group);

    std::vector<int64_t> heroes_;
    std::vector<Group> groups_;
    vz::ScrollView* list_ = nullptr;
    float top_ = 0; // of the next group
};

/// The hidden pool's heroes on a ring. One of them can be drawn now; the dialog closes when its time is over.
class RecruitMysticalPreviewDialog : public LayerDialog
{
public:
    RecruitMysticalPreviewDialog(int64_t hero, double seconds);
    void build() override;

private:
    void showRing();
    void selectHotHero();
    void timeCall();

    int64_t hero_;
    double ends_; // on the app's clock
    vz::Label* left_ = nullptr;
    vz::Label* name_ = nullptr;
    std::map<int64_t, vz::Effect*> lights_; // for each hero on the ring
};

}
