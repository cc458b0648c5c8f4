#pragma once
#include "app/views/common/Role.h"
#include "table/guild.pb.h"

namespace guild {

/// A keeper in the guild's town, under the sign of what he offers.
class GuildNpcItem : public vz::Node
{
public:
    explicit GuildNpcItem(const table::GuildNpcInfo& row);
    void build() override;

    const table::GuildNpcInfo& row() const { return row_; }
    /// What a tap does.
    void clickCall();
    void playNpcAction(std::string_view name, bool loops, std::function<void()> ended = {});
    void showDot();
    /// Above his head, from his feet.
    float signHeight() const;

    Role* npcRole = nullptr;

private:
    void showSign();

    const table::GuildNpcInfo& row_;
    vz::Node* sign_ = nullptr;
    vz::Node* dot_ = nullptr;
};

}
