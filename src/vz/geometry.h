#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

namespace vz {

struct Vec2
{
    float x = 0;
    float y = 0;

    constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vec2 operator*(float k) const { return {x * k, y * k}; }
    constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
    constexpr bool operator==(const Vec2&) const = default;
    float length() const { return std::hypot(x, y); }
};

struct Size
{
    float w = 0;
    float h = 0;

    constexpr Size operator*(float k) const { return {w * k, h * k}; }
    constexpr bool operator==(const Size&) const = default;
    constexpr Vec2 center() const { return {w / 2, h / 2}; }
};

struct Rect
{
    float x = 0;
    float y = 0;
    float w = 0;
    float h = 0;

    constexpr bool contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < x + w && p.y < y + h; }
    constexpr Vec2 center() const { return {x + w / 2, y + h / 2}; }
    constexpr bool operator==(const Rect&) const = default;
};

/// The widths of a nine-patch's borders, in points.
struct Insets
{
    float left = 0, right = 0, top = 0, bottom = 0;
    constexpr bool any() const { return left > 0 || right > 0 || top > 0 || bottom > 0; }
};

struct Color
{
    uint8_t r = 255;
    uint8_t g = 255;
    uint8_t b = 255;
    uint8_t a = 255;

    constexpr Color() = default;
    /// From a hexadecimal number, such as 0xffd03c.
    constexpr explicit Color(uint32_t rgb, uint8_t alpha = 255)
        : r(static_cast<uint8_t>(rgb >> 16)), g(static_cast<uint8_t>(rgb >> 8)), b(static_cast<uint8_t>(rgb)), a(alpha)
    {}
    constexpr Color(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}

    constexpr Color operator*(Color o) const
    {
        auto mul = [](int x, int y) { return static_cast<uint8_t>((x * y + 127) / 255); };
        return {mul(r, o.r), mul(g, o.g), mul(b, o.b), mul(a, o.a)};
    }
    constexpr bool operator==(const Color&) const = default;
};

inline constexpr Color WHITE{0xffffff};

/// Transforms a node's coordinates to those of its parent, or of the screen.
struct Affine
{
    float a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;

    constexpr Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + x, b * p.x + d * p.y + y}; }
    constexpr Affine operator*(const Affine& o) const
    {
        return {a * o.a + c * o.b, b * o.a + d * o.b,     a * o.c + c * o.d,
                b * o.c + d * o.d, a * o.x + c * o.y + x, b * o.x + d * o.y + y};
    }
    constexpr Affine inverse() const
    {
        float det = a * d - b * c;
        if (det == 0)
            return {0, 0, 0, 0, 0, 0};
        float k = 1 / det;
        return {d * k, -b * k, -c * k, a * k, (c * y - d * x) * k, (b * x - a * y) * k};
    }
};

}
