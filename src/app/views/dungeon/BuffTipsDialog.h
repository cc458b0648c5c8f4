#pragma once
#include "app/views/common/kit.h"
#include "message/dungeon.pb.h"
#include <optional>

namespace dungeon {

/// The buffs that are in force for the rest of the run, under the place where it was asked for. A tap beside it closes
/// it, together with every other such card.
class BuffTipsDialog : public vz::Node
{
public:
    explicit BuffTipsDialog(std::vector<msg::ClientDungeonBuff> buffs);
    void build() override;
    void open(std::optional<vz::Vec2> at = {});

    static std::string nameOf(int64_t kind);
    static const char* pictureOf(int64_t kind);
    static std::string soupOf(int64_t kind); // that brings it

private:
    std::vector<msg::ClientDungeonBuff> buffs_;
    vz::Node* box_ = nullptr;
};

}
