#pragma once
#include "app/views/rebirth/RebirthPanel.h"
#include "message/login.pb.h"

namespace rebirth {

/// Turns an artifact into another one of the same quality; it keeps its upgrades.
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

    int64_t from_ = 0;                        // id of the present artifact
    const table::ArtifactInfo* to_ = nullptr; // what it will become
    msg::ArtifactRecord before_;
};

}
