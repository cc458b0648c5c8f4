#pragma once
#include "app/views/common/kit.h"
#include "message/dungeon.pb.h"
#include <optional>

namespace dungeon {

/// The active buffs of this run, shown below the place that was tapped. A tap outside closes it, with all other tips.
class BuffTipsDialog : public vz::Node
{
public:
    explicit BuffTipsDialog(std::vector<msg::ClientDungeonBuff> buffs);
    void build() override;
    void open(std::optional<vz::Vec2> at = {});

    static std::string nameOf(int64_t kind);
    static const char* pictureOf(int64_t kind);
    static std::string soupPictureOf(int64_t kind); // the soup that grants it

private:
    std::vector<msg::ClientDungeonBuff> buffs_;
    vz::Node* box_ = nullptr;
};

}
