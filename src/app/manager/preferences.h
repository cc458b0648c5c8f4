#pragma once
#include <cstdint>
#include <span>

/// Something that the player switches on and off for this device.
struct Preference
{
    int64_t name; // text
    const char* key;
    bool usual; // unless he has said otherwise
    void (*apply)(bool on);

    bool isOn() const;
    void set(bool on) const;
};

std::span<const Preference> preferences();
/// As he left them: once when the game starts.
void applyPreferences();
