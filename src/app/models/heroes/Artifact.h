#pragma once
#include "message/login.pb.h"
#include "table/equipment.pb.h"

struct Artifact
{
    msg::ArtifactRecord record;
    const table::ArtifactInfo* info = nullptr;

    bool isLoose() const { return record.hero_entry() == 0; }
    /// It can only be fed to others.
    bool isMaterial() const { return info->catalog() == 0; }
};
