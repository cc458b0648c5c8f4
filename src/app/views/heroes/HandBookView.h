#pragma once
#include "app/manager/Resumable.h"
#include "app/manager/screens/heroes.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"

namespace heroes {

/// One hero's page in the handbook, with a picture that can be enlarged.
class HandBookView : public BaseView, public Resumable
{
public:
    explicit HandBookView(HeroesToSee param) : param_(std::move(param)) {}
    void build() override;
    std::any arguments() const override;

private:
    vz::Button* addArrow(float x, int step);
    void setPage(int step); // 1: the next hero, -1: the one before
    void updateView();

    HeroesToSee param_;
    size_t index_ = 0;
    Node* page_ = nullptr;
    vz::Button* next_ = nullptr; // on the left side
    vz::Button* previous_ = nullptr;
};

}
