#pragma once
#include "app/manager/events/guild.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/QuantityPicker.h"

namespace guild {

/// Who may ask to join, and from which level nobody needs to decide. What is set counts when the dialog closes.
class GuildLevelLimitedDialog : public BaseConfirmDialog
{
public:
    GuildLevelLimitedDialog(std::string title, JoinSettings settings);
    void build() override;

private:
    /// A level from 0 to the highest, with its words.
    QuantityPicker* addLevel(float y, int64_t caption, int64_t level, int64_t levelText);
    void save();

    JoinSettings settings_;
    vz::Node* card_ = nullptr; // over the parchment, which takes no touch
    QuantityPicker* approval_ = nullptr;
    QuantityPicker* limit_ = nullptr;
};

}
