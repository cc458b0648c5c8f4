#pragma once
#include "app/rules/equipment.h"
#include "message/login.pb.h"
#include "table/equipment.pb.h"

struct Artifact
{
    msg::ArtifactRecord record;
    const table::ArtifactInfo* info = nullptr;

    bool isUnequipped() const { return record.hero_entry() == 0; }
    bool isMaterial() const { return ::isMaterial(*info); }
};
