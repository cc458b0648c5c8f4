#pragma once
#include "app/manager/developer.h"
#include "app/views/common/kit.h"

/// Developers' tools for fights.
namespace battle {

class BattleRole;
class BattleView;

/// A tap on a fighter, by a developer.
inline constexpr vz::Event<BattleRole*> ON_BATTLE_ROLE_CLICKED{"ON_BATTLE_ROLE_CLICKED"};

/// The attributes of the fighter who was touched last.
class AttributePanel : public vz::Node
{
public:
    AttributePanel();
    void build() override;

    /// Whether the developer wants to see the panel. Nothing is recorded.
    bool isRecording = false;

private:
    void refresh();

    vz::Ref<BattleRole> role_;
    vz::Label* name_ = nullptr;
    std::vector<std::pair<int, vz::Label*>> values_;
};

/// Changes the music's volume at once. Only OK stores it for the next time that this dialog opens.
void openVolumeDialog();
/// Shows the fight with the background of another stage.
void openBackgroundDialog(BattleView& view);

}
