#pragma once
#include "app/manager/events/guild.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/QuantityPicker.h"

namespace guild {

/// Settings for new members: the level needed to apply, and the level from which applications are accepted
/// automatically. They are saved when the dialog closes.
class GuildLevelLimitedDialog : public BaseConfirmDialog
{
public:
    GuildLevelLimitedDialog(std::string title, JoinSettings settings);
    void build() override;

private:
    /// A picker for a level from 0 to the highest, with its text. Pickers begin at 1, so its quantity is one more.
    QuantityPicker* addLevel(float y, int64_t caption, int64_t level, int64_t levelText);
    void save();

    bool isAuto_;              // whether applications are accepted automatically
    int64_t limitText_;        // for the level needed to apply
    vz::Node* card_ = nullptr; // above the dialog's background, which takes no touches
    QuantityPicker* approval_ = nullptr;
    QuantityPicker* limit_ = nullptr;
};

}
