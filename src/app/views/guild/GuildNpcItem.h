#pragma once
#include "app/views/common/Role.h"
#include "table/guild.pb.h"

namespace guild {

/// An NPC in the guild's town, below the sign of the feature that it opens.
class GuildNpcItem : public vz::Node
{
public:
    explicit GuildNpcItem(const table::GuildNpcInfo& row);
    void build() override;

    const table::GuildNpcInfo& row() const { return row_; }
    /// Does the same as a tap.
    void clickCall();
    void playNpcAction(std::string_view name, bool loops, std::function<void()> ended = {});
    void showDot();
    /// Height above the feet, over the head.
    float signHeight() const;

    Role* npcRole = nullptr;

private:
    void showSign();

    const table::GuildNpcInfo& row_;
    vz::Node* sign_ = nullptr;
    vz::Node* dot_ = nullptr;
};

}
