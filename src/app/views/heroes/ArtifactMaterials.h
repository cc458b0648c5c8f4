#pragma once
#include "app/views/common/LayerDialog.h"
#include <set>

struct Artifact;

namespace heroes {

inline constexpr int64_t TEXT_CHOOSE_MATERIAL = 990133;

/// Lets the player choose the spare artifacts that are used up to strengthen another one.
class ArtifactMaterials : public LayerDialog
{
public:
    using Chosen = std::set<int64_t>; // ids
    ArtifactMaterials(Chosen chosen, std::function<void(Chosen)> done);
    void build() override;

private:
    vz::Ptr<Node> cellOf(const Artifact& artifact);

    Chosen chosen_;
    std::function<void(Chosen)> done_;
};

}
