#pragma once
#include "app/models/home/FunctionModel.h"
#include "app/views/common/kit.h"

namespace home {

/// A new function: its icon flies to its place on the home screen, which calls when it has landed.
struct FunctionArrival
{
    int64_t entry = 0;
    std::function<void()> callF;
};
inline constexpr vz::Event<FunctionArrival> FUNCTION_OPEN_ACTION{"FUNCTION_OPEN_ACTION"};

/// The card that tells of a new function. It closes by itself; until then nothing can be touched.
class FunctionOpen : public vz::Node
{
public:
    explicit FunctionOpen(const table::Function& function) : function_(function) {}
    void build() override;
    bool touched(const vz::Touch&) override { return true; }
    bool covers(vz::Vec2) const { return true; }

    /// Shows it above everything. Nothing for functions that come without a card.
    static FunctionOpen* functionOpenJudge(const table::Function& function);
    /// Whether any is still being read.
    static bool isShown();
    /// Once its icon has landed.
    void setCloseCall(std::function<void()> call) { closeCall_ = std::move(call); }

private:
    void close();

    const table::Function& function_;
    std::function<void()> closeCall_;
};

}
