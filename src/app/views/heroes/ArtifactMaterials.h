#pragma once
#include "app/views/common/LayerDialog.h"
#include <set>

struct Artifact;

namespace heroes {

/// Which loose artifacts another one may eat.
class ArtifactMaterials : public LayerDialog
{
public:
    using Chosen = std::set<int64_t>; // ids
    ArtifactMaterials(Chosen chosen, std::function<void(Chosen)> done);
    void build() override;

    /// The cheapest ones that bring so much experience, or all there are. Good ones are never taken by themselves.
    static Chosen fill(int64_t exp);

private:
    vz::Ptr<Node> cellOf(const Artifact& food);

    Chosen chosen_;
    std::function<void(Chosen)> done_;
};

}
