#pragma once
#include <any>

/// A screen that can show something else while it is open. When it is opened again it is told what is wanted now, as
/// it would have been when it was made.
class AskedAgain
{
public:
    virtual ~AskedAgain() = default;
    /// False when it shows that already.
    virtual bool askedAgain(const std::any& arguments) = 0;
};
