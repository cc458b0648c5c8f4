#pragma once
#include "app/models/heroes/NewTalentModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"
#include "vz/PageView.h"
#include "vz/ScrollView.h"

namespace talent {

/// The player's talents, a page for each book, and the price of the next one.
class NewTalentView : public BaseView
{
public:
    void build() override;

private:
    void showBooks();
    void fillPages();
    vz::Ptr<vz::Node> pageOf(int64_t book);
    void snapToBook();
    void select(int64_t book);
    void refresh();
    void moveGlow(int64_t book);
    void onTalentLearned();

    std::shared_ptr<NewTalentModel> model_;
    int64_t book_ = 1;
    vz::Node* window_ = nullptr;
    vz::ScrollView* strip_ = nullptr;
    std::vector<vz::Button*> books_;
    vz::Label* title_ = nullptr;
    vz::PageView* pages_ = nullptr;
    vz::Node* action_ = nullptr;
    vz::Ref<vz::Node> glow_;
};

}
