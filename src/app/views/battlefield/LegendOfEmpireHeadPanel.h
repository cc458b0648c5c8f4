#pragma once
#include "app/views/battlefield/map.h"

namespace battlefield {

/// The enemies whom the player can reach, the nearest large. A tap attacks.
class LegendOfEmpireHeadPanel : public vz::Node
{
public:
    explicit LegendOfEmpireHeadPanel(Model& model);

    // Both can be called repeatedly for the same member.
    void createOneHead(const Member& member);
    void deleteOneHead(const Member& member);
    void setNearest(const std::string& guid);

private:
    void show();

    Model& model_;
    std::vector<Member> members_;
    std::string nearest_;
};

}
