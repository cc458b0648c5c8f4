#pragma once
#include "app/models/home/FunctionModel.h"
#include "app/views/common/kit.h"

namespace home {

/// The icon of a function with its name and its own red dot.
class FunctionWidget : public vz::Button
{
public:
    /// Its place decides its size; the corner's is the way to battle.
    FunctionWidget(const table::Function& function, int64_t place);
    void build() override;

    const table::Function& row() const { return function_; }
    static vz::Size sizeOf(int64_t place);

private:
    void refreshDot();

    const table::Function& function_;
    int64_t place_;
    vz::Sprite* dot_ = nullptr;
};

}
