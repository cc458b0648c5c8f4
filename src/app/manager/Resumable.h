#pragma once
#include <any>

/// A screen whose arguments tell where the player is in it, such as a stage or a page. When it has to be built again,
/// it opens there.
class Resumable
{
public:
    virtual ~Resumable() = default;
    virtual std::any arguments() const = 0;
};
