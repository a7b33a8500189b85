// Vectors, matrices, colours and boxes. World: y up, +z forward, +x right; a camera looks along -z of its view space;
// column vectors, local to world = T * R * S. Angles in degrees.
#pragma once
#include <cstdint>
#include <string>

#define GLM_FORCE_XYZW_ONLY
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace tessel {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Quat = glm::quat;
using Matrix = glm::mat4;

struct Color { // not clamped
    float r = 0, g = 0, b = 0, a = 1;
    bool operator==(const Color&) const = default;
    static Color White() { return {1, 1, 1, 1}; }
    static Color Black() { return {0, 0, 0, 1}; }
    static Color Clear() { return {0, 0, 0, 0}; }
    static bool Parse(const std::string& text, Color& to); // "#RRGGBB", "#RRGGBBAA"
};
Color Lerp(const Color& from, const Color& to, float t); // t clamped to 0…1

struct Color32 { // 0…255: nothing else fits
    uint8_t r = 0, g = 0, b = 0, a = 255;
    Color32() = default;
    Color32(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha = 255) : r(red), g(green), b(blue), a(alpha) {}
    Color32(const Color& color); // clamped and rounded
    operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    bool operator==(const Color32&) const = default;
};

struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
    float XMax() const { return x + width; }
    float YMax() const { return y + height; }
    Vec2 Center() const { return {x + width / 2, y + height / 2}; }
    Vec2 Size() const { return {width, height}; }
    bool Contains(Vec2 point) const { return point.x >= x && point.x < XMax() && point.y >= y && point.y < YMax(); }
    bool Overlaps(const Rect& other) const
    {
        return other.XMax() > x && other.x < XMax() && other.YMax() > y && other.y < YMax();
    }
};

struct Ray {
    Vec3 m_Origin{0}, m_Direction{0, 0, 1};
    Vec3 At(float distance) const { return m_Origin + m_Direction * distance; }
};

struct Plane {
    Vec3 m_Normal{0, 1, 0};
    float m_Distance = 0; // dot(normal, point) + distance = 0 on the plane
    static Plane Through(Vec3 normal, Vec3 point);
    float DistanceTo(Vec3 point) const { return glm::dot(m_Normal, point) + m_Distance; }
    bool Hit(const Ray& ray, float& distance) const;
};

struct Bounds {
    Vec3 m_Center{0}, m_Extents{0};
    Vec3 Min() const { return m_Center - m_Extents; }
    Vec3 Max() const { return m_Center + m_Extents; }
    Vec3 Size() const { return m_Extents * 2.0f; }
    void Include(Vec3 point);
    bool Contains(Vec3 point) const;
    bool Intersects(const Bounds& other) const;
    Vec3 ClosestPoint(Vec3 point) const;  // the point itself when inside
    Bounds Moved(const Matrix& by) const; // the box around the turned box
};

// Euler angles apply z, x, y and are read back in 0…360.
Quat FromEuler(Vec3 degrees);
Vec3 ToEuler(Quat rotation);
Quat LookRotation(Vec3 forward, Vec3 up = {0, 1, 0});

float Clamp01(float value);
float Lerp(float from, float to, float t); // t clamped to 0…1
float Repeat(float value, float length);
double RoundHalfEven(double value);
float SignedAngle(Vec2 from, Vec2 to); // -180…180, counter-clockwise
float Perlin(float x, float y);        // 0…1
float SmoothDamp(float current, float target, float& velocity, float time, float dt);
Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float time, float dt);

struct Random { // main thread
    static void Seed(uint64_t seed);
    static int Range(int least, int most); // both included
    static float Range(float least, float most);
    static float Value() { return Range(0.0f, 1.0f); }
};

void DescribeGeometry(); // vectors and colours for templates and scripts

} // namespace tessel
