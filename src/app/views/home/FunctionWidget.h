#pragma once
#include "app/models/home/FunctionModel.h"
#include "app/views/common/kit.h"

namespace home {

/// A function's icon with its name and red dot.
class FunctionWidget : public vz::Button
{
public:
    /// `place` decides the size. The one in the corner leads to the campaign.
    FunctionWidget(const table::Function& function, int64_t place);
    void build() override;

    const table::Function& row() const { return function_; }
    static vz::Size sizeOf(int64_t place);

private:
    void showLargeIcon(const std::string& picture);
    void showIcon(const std::string& picture);
    void refreshDot();
    void listenForDot();

    const table::Function& function_;
    int64_t place_;
    vz::Sprite* dot_ = nullptr;
};

}
