#pragma once
#include "app/views/rebirth/RebirthPanel.h"
#include "message/login.pb.h"

namespace rebirth {

/// Turns one of the player's artifacts into another kind of the same quality. It keeps its upgrades.
class ArtifactTransferPanel : public RebirthPanel
{
public:
    explicit ArtifactTransferPanel(Model model);

private:
    void show() override;
    void showArtifact(vz::Vec2 at, const table::ArtifactInfo& info, int64_t refinements, std::function<void()> tapped);
    void pickSource();
    void pickTarget();
    void celebrate();

    int64_t from_ = 0;                          // id of the artifact
    const table::ArtifactInfo* into_ = nullptr; // the kind that it will become
    msg::ArtifactRecord before_;                // the artifact as it was before
};

}
