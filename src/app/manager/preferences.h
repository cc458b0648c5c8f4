#pragma once
#include <cstdint>
#include <span>

/// A setting of this device that the player can switch on and off.
struct Preference
{
    int64_t name; // text
    const char* key;
    bool isOnByDefault;
    void (*apply)(bool on);

    bool isOn() const;
    void set(bool on) const;
};

std::span<const Preference> preferences();
/// Applies all settings. Called once, when the game starts.
void applyPreferences();
