#pragma once
#include "app/views/common/kit.h"
#include "message/store.pb.h"
#include "vz/GridView.h"

namespace table {
class RechargeInfo;
class VipInfo;
}

namespace recharge {

using Purchases = google::protobuf::RepeatedPtrField<msg::RechargeGoodsState>;

/// Products for real money, a card for each, with the bonus of the first purchase.
class RechargePanel : public vz::Node
{
public:
    explicit RechargePanel(vz::Size size) : Node(size) {}
    void build() override;
    void updateUI(const Purchases& purchases);

private:
    const table::RechargeInfo* productForNextLevel() const;
    vz::Ptr<vz::Node> productCell(const table::RechargeInfo& product);

    std::map<std::string, int64_t> bought_;
    vz::GridView<const table::RechargeInfo*>* products_ = nullptr;
};

/// The privileges of each VIP level, and its gift.
class VipLibertyPanel : public vz::Node
{
public:
    VipLibertyPanel(vz::Size size, std::vector<bool> bought) : Node(size), bought_(std::move(bought)) {}
    void build() override;
    void update(std::vector<bool> bought);
    void updateAfterBuyGifs(int64_t vip);

private:
    void showLevel(int64_t vip);
    void showPrivileges();
    void showPrivilege(vz::Node& list, vz::Vec2 at, float width, const table::VipInfo& privilege);
    void showGift();

    std::vector<bool> bought_; // by VIP level
    int64_t level_ = 0;
    vz::Node* content_ = nullptr;
};

}
