#pragma once
#include "app/models/halvane/HalvaneModel.h"
#include "vz/Node.h"

namespace halvane {

/// The leader's menu for a member.
class HalvaneMemberDialog : public vz::Node
{
public:
    HalvaneMemberDialog(std::string guid, std::shared_ptr<HalvaneModel> model);
    void build() override;
    /// Opens above this point of the screen, without leaving the screen.
    void open(vz::Vec2 worldPos);

private:
    std::string guid_;
    std::shared_ptr<HalvaneModel> model_;
    Node* box_ = nullptr;
};

}
