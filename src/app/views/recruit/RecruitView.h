#pragma once
#include "app/models/recruit/RecruitModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/kit.h"

namespace recruit {

/// Lamps are lit to call heroes, one at a time or ten.
class RecruitView : public BaseView
{
public:
    void build() override;
    void onFocus() override;

private:
    void choose(int64_t pool);
    void refresh();
    void showPicture();
    void showChances();
    void showButtons();

    std::shared_ptr<RecruitModel> model_;
    int64_t pool_ = RecruitModel::COMMON;
    vz::Node* content_ = nullptr;
    std::map<int64_t, vz::Button*> pools_;
};

/// What the draw has brought, card by card.
class RecruitResult : public vz::Node
{
public:
    RecruitResult(std::shared_ptr<RecruitModel> model, RecruitModel::Result result);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

private:
    vz::Ptr<vz::Node> cardOf(const msg::ClientPrizeEntry& prize) const;
    void showButtons();

    std::shared_ptr<RecruitModel> model_;
    RecruitModel::Result result_;
};

}
