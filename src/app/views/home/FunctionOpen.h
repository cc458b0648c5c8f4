#pragma once
#include "app/models/home/FunctionModel.h"
#include "app/views/common/kit.h"

namespace home {

/// A function has been unlocked: its icon flies to its place on the home screen, then `callF` is called.
struct NewFunctionIcon
{
    int64_t entry = 0;
    std::function<void()> callF;
};
inline constexpr vz::Event<NewFunctionIcon> FUNCTION_OPEN_ACTION{"FUNCTION_OPEN_ACTION"};

/// The card that announces an unlocked function. It closes by itself, and takes all touches until then.
class FunctionOpen : public vz::Node
{
public:
    explicit FunctionOpen(const table::Function& function) : function_(function) {}
    void build() override;
    bool touched(const vz::Touch&) override { return true; }
    bool covers(vz::Vec2) const { return true; }

    /// Shows the card above everything. Null for functions that are unlocked without one.
    static FunctionOpen* functionOpenJudge(const table::Function& function);
    /// Whether any such card is on the screen.
    static bool isShown();
    /// Called when the icon has landed.
    void setCloseCall(std::function<void()> call) { closeCall_ = std::move(call); }

private:
    void close();

    const table::Function& function_;
    std::function<void()> closeCall_;
};

}
