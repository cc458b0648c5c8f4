#pragma once
#include "message/login.pb.h"
#include "table/equipment.pb.h"

struct Artifact
{
    msg::ArtifactRecord record;
    const table::ArtifactInfo* info = nullptr;

    bool isUnequipped() const { return record.hero_entry() == 0; }
    /// True for artifacts that can only be used up for others.
    bool isMaterial() const { return info->catalog() == 0; }
};
