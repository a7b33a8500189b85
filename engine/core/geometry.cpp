/*
 * Does the arithmetic of colours, planes, boxes, rotations, easing and noise, and describes the
 * value types among them to scripts. Most functions depend on their arguments alone. The random
 * ranges share one generator that Random::Seed restarts, while the noise reads a table of its own
 * that is built on first use and then stays fixed. DescribeGeometry registers the types: the three
 * float vectors share DescribeVector, and the matrix gets its fields by hand.
 */
#include "engine/core/geometry.h"

#include "engine/core/type.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <numeric>
#include <random>

namespace tessel {

bool Color::Parse(const std::string& text, Color& to)
{
    // Checked before text[0] is read, and it limits the digits to eight, which just fill 32 bits.
    // `to` keeps its old value on each failure.
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#')
        return false;
    uint32_t number = 0;
    auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), number, 16);
    // from_chars stops at the first character that is no digit without calling it an error, so the
    // end has to be compared too.
    if (error != std::errc() || end != text.data() + text.size())
        return false;
    // Six digits carry no alpha, so an opaque one is appended: "#102030" becomes 0x102030ff.
    if (text.size() == 7)
        number = number << 8 | 0xff;
    to = Color32(number >> 24, number >> 16, number >> 8, number);
    return true;
}

Color Lerp(const Color& from, const Color& to, float t)
{
    return {Lerp(from.r, to.r, t), Lerp(from.g, to.g, t), Lerp(from.b, to.b, t), Lerp(from.a, to.a, t)};
}

Color32::Color32(const Color& color)
{
    // Clamping comes first, so that the rounded number fits a byte: 2 gives 255, -1 gives 0, and
    // 0.5 gives 127.5, rounded to 128.
    auto byte = [](float part) { return static_cast<uint8_t>(std::lround(Clamp01(part) * 255)); };
    r = byte(color.r), g = byte(color.g), b = byte(color.b), a = byte(color.a);
}

// The normal may have any length but zero. Normal (0, 2, 0) through (0, 3, 0) gives (0, 1, 0) and
// distance -3.
Plane Plane::Through(Vec3 normal, Vec3 point)
{
    normal = glm::normalize(normal);
    return {normal, -glm::dot(normal, point)};
}

// The distance counts in lengths of the ray's direction, as Ray::At takes it. From height 5
// straight down to the ground the slope is -1 and the distance -5 / -1 = 5. A ray along the plane
// leaves `distance` untouched; a plane behind the origin returns false but has written a negative
// one.
bool Plane::Hit(const Ray& ray, float& distance) const
{
    float slope = glm::dot(ray.m_Direction, m_Normal);
    if (std::abs(slope) < 1e-6f)
        return false;
    distance = -DistanceTo(ray.m_Origin) / slope;
    return distance > 0;
}

// A default box is the point at the origin, and that point counts: including (2, 0, 0) gives
// centre 1 and extent 1 along x. To enclose points alone, start with the centre at the first of
// them.
void Bounds::Include(Vec3 point)
{
    Vec3 least = glm::min(Min(), point), most = glm::max(Max(), point);
    *this = {(least + most) * 0.5f, (most - least) * 0.5f};
}

bool Bounds::Contains(Vec3 point) const
{
    // Clamping leaves a point unchanged just when it lies within the box, faces included.
    return ClosestPoint(point) == point;
}

bool Bounds::Intersects(const Bounds& other) const
{
    return glm::all(glm::lessThanEqual(Min(), other.Max())) && glm::all(glm::lessThanEqual(other.Min(), Max()));
}

Vec3 Bounds::ClosestPoint(Vec3 point) const
{
    return glm::clamp(point, Min(), Max());
}

Bounds Bounds::Moved(const Matrix& by) const
{
    Vec3 extents(0);
    // A column of the matrix is where a local axis goes, and its absolute values say how far the
    // box then reaches along the world axes. A unit extent turned 45° about y reaches 0.707 +
    // 0.707 = 1.414 along x. There is no division by w, so the matrix must not be a projection.
    for (int axis = 0; axis < 3; ++axis)
        extents += glm::abs(Vec3(by[axis])) * m_Extents[axis];
    return {Vec3(by * Vec4(m_Center, 1)), extents};
}

Quat FromEuler(Vec3 degrees)
{
    // Whole angles in radians, in spite of the name: angleAxis does the halving. In the product
    // the rightmost turn, z, acts first.
    Vec3 half = glm::radians(degrees);
    return glm::angleAxis(half.y, Vec3(0, 1, 0)) * glm::angleAxis(half.x, Vec3(1, 0, 0)) *
           glm::angleAxis(half.z, Vec3(0, 0, 1));
}

// Inverts FromEuler as a rotation, not number by number. asin yields x within -90…90, which reads
// back as 0…90 or 270…360, so (100, 0, 0) returns as the equal turn (80, 180, 180).
Vec3 ToEuler(Quat q)
{
    // Columns of the rotation y · x · z.
    glm::mat3 m = glm::mat3_cast(glm::normalize(q));
    // Rounding can push the entry slightly past 1, where asin would give NaN.
    float sinX = std::clamp(-m[2][1], -1.0f, 1.0f);
    Vec3 angles;
    angles.x = std::asin(sinX);
    if (std::abs(sinX) < 0.99999f) {
        angles.y = std::atan2(m[2][0], m[2][2]);
        angles.z = std::atan2(m[0][1], m[1][1]);
    } else { // looking straight up or down: z and y turn about the same axis
        // With cos x near zero both atan2 pairs above vanish. The whole turn goes to y instead:
        // (90, 30, 10) reads back as (90, 20, 0).
        angles.y = std::atan2(-m[0][2], m[0][0]);
        angles.z = 0;
    }
    Vec3 degrees = glm::degrees(angles);
    for (int i = 0; i < 3; ++i) {
        degrees[i] = Repeat(degrees[i], 360);
        if (degrees[i] > 359.9999f) // rounding below zero
            degrees[i] = 0;
    }
    return degrees;
}

Quat LookRotation(Vec3 forward, Vec3 up)
{
    // A direction of no length cannot be normalized, so it gives the identity.
    if (glm::length(forward) < 1e-6f)
        return Quat(1, 0, 0, 0);
    forward = glm::normalize(forward);
    Vec3 right = glm::cross(up, forward);
    // Looking along `up` leaves no cross product. For a forward of +y the substitute (0, 0, -1)
    // gives right = (1, 0, 0), and for -y the substitute (0, 0, 1) gives the same.
    if (glm::length(right) < 1e-6f)
        right = glm::cross(Vec3(0, 0, forward.y > 0 ? -1 : 1), forward);
    right = glm::normalize(right);
    return glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward));
}

float Clamp01(float value)
{
    return std::clamp(value, 0.0f, 1.0f);
}
float Lerp(float from, float to, float t)
{
    return from + (to - from) * Clamp01(t);
}
float Repeat(float value, float length)
{
    // floor, unlike fmod, brings negative values up into the range: -30 with length 360 is -30 +
    // 360 = 330. The clamp holds back rounding, and the result can equal `length`.
    return std::clamp(value - std::floor(value / length) * length, 0.0f, length);
}
double RoundHalfEven(double value)
{
    double whole = std::floor(value), rest = value - whole;
    // Halves are found after floor, so negative ones work too: -2.5 has whole -3 and rest 0.5; -3
    // is odd, so the result is -2.
    if (rest != 0.5)
        return std::floor(value + 0.5);
    return std::fmod(whole, 2) == 0 ? whole : whole + 1;
}
float SignedAngle(Vec2 from, Vec2 to)
{
    // The cross product over the dot product: lengths cancel out in atan2, so neither vector has
    // to be normalized.
    return glm::degrees(std::atan2(from.x * to.y - from.y * to.x, from.x * to.x + from.y * to.y));
}

float SmoothDamp(float current, float target, float& velocity, float time, float dt)
{
    float w = 2 / std::max(time, 0.0001f), y = current - target, t = velocity + w * y, fade = std::exp(-w * dt);
    velocity = (velocity - w * t * dt) * fade;
    return target + (y + t * dt) * fade;
}
Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float time, float dt)
{
    Vec3 result;
    for (int i = 0; i < 3; ++i)
        result[i] = SmoothDamp(current[i], target[i], velocity[i], time, dt);
    return result;
}

namespace {
std::mt19937_64& Generator()
{
    // The fixed seed makes runs without a call of Seed draw the same numbers. There is no lock
    // around the generator.
    static std::mt19937_64 generator(20200202);
    return generator;
}

const std::array<uint8_t, 512>& PerlinTable()
{
    static const auto table = [] {
        std::array<uint8_t, 512> mixed{};
        std::iota(mixed.begin(), mixed.begin() + 256, uint8_t(0));
        std::mt19937 generator(1985);
        // A shuffle with a generator of its own, so Random::Seed leaves the noise alone. The plain
        // remainder gives the same table with each standard library, which a distribution would
        // not promise.
        for (int i = 255; i > 0; --i)
            std::swap(mixed[i], mixed[generator() % (i + 1)]);
        // The second copy spares Perlin a wrap: a hash of 255 plus row 255 plus 1 is 511, the last
        // index.
        std::copy_n(mixed.begin(), 256, mixed.begin() + 256);
        return mixed;
    }();
    return table;
}
} // namespace

// Blends the slopes of the four surrounding grid corners and maps -1…1 to 0…1. On a grid point its
// own slope is zero and the others have no weight, so the result is 0.5.
float Perlin(float x, float y)
{
    auto& table = PerlinTable();
    // Also keeps the conversion to int below in range, which 3e38 would exceed; infinities and NaN
    // count as 0.
    auto wrap = [](float at) { return std::isfinite(at) ? std::fmod(at, 256.0f) : 0; }; // where the table repeats
    x = wrap(x), y = wrap(y);
    // The mask wraps negative cells as well: -3.3 has floor -4, which becomes column 252, and 0.7
    // remains of x.
    int column = int(std::floor(x)) & 255, row = int(std::floor(y)) & 255;
    x -= std::floor(x), y -= std::floor(y);
    auto fade = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
    // The two low bits of the hash pick one of four diagonal directions.
    auto slope = [](int hash, float dx, float dy) { return (hash & 1 ? -dx : dx) + (hash & 2 ? -dy : dy); };
    int left = table[column] + row, right = table[column + 1] + row;
    float low = Lerp(slope(table[left], x, y), slope(table[right], x - 1, y), fade(x));
    float high = Lerp(slope(table[left + 1], x, y - 1), slope(table[right + 1], x - 1, y - 1), fade(x));
    return Clamp01((Lerp(low, high, fade(y)) + 1) / 2);
}

void Random::Seed(uint64_t seed)
{
    Generator().seed(seed);
}
int Random::Range(int least, int most)
{
    // The distribution requires its limits in order, so swapped ones are sorted first.
    return std::uniform_int_distribution<int>(std::min(least, most), std::max(least, most))(Generator());
}
float Random::Range(float least, float most)
{
    return least + (most - least) * std::uniform_real_distribution<float>(0, 1)(Generator());
}

namespace {
template <class V>
std::string VectorText(const V& vector)
{
    std::string text = "(";
    for (int i = 0; i < V::length(); ++i) {
        char number[24];
        std::snprintf(number, sizeof number, i ? ", %g" : "%g", double(vector[i]));
        text += number;
    }
    return text + ")";
}
// Without it two equal values differ for a script: each lies in one of its own.
template <class T>
bool AreEqual(const T& a, const T& b)
{
    return a == b;
}
// Bounds has no operator== for the general template to use.
template <>
bool AreEqual(const Bounds& a, const Bounds& b)
{
    return a.m_Center == b.m_Center && a.m_Extents == b.m_Extents;
}
// Adds what vectors of any length share and returns the description, so that the caller can go on
// with constructors and components. Multiplication is there twice because the number may stand on
// either side.
template <class V>
Description<V> DescribeVector(const char* name)
{
    return Describe<V>(name)
        .template New<>()
        .template Static<V, const V&, const V&>(
            "__add", +[](const V& a, const V& b) { return a + b; })
        .template Static<V, const V&, const V&>(
            "__sub", +[](const V& a, const V& b) { return a - b; })
        .template Static<V, const V&, float>(
            "__mul", +[](const V& a, float b) { return a * b; })
        .template Static<V, float, const V&>(
            "__mul", +[](float a, const V& b) { return a * b; })
        .template Static<V, const V&, float>(
            "__div", +[](const V& a, float b) { return a / b; })
        .template Static<V, const V&>(
            "__unm", +[](const V& a) { return -a; })
        .template Static<bool, const V&, const V&>("__eq", &AreEqual<V>)
        .template Static<std::string, const V&>("__tostring", &VectorText<V>);
}

float& NumberOf(const Field& field, void* matrix)
{
    // The place counts down the columns: 6 is column 1, row 2, the number called m21.
    const int place = field.m_Getter.As<int>();
    return (*static_cast<Matrix*>(matrix))[place / 4][place % 4];
}

// Sixteen stored numbers, column by column, each named by row and column: m00, m10 … m33. A matrix has no members to
// point to, so its fields are made by hand.
void DescribeMatrix()
{
    Describe<Matrix>("Matrix")
        .New<float /*diagonal*/>(Defaults(1.0f))
        .Static<Matrix, const Matrix&, const Matrix&>(
            "__mul", +[](const Matrix& a, const Matrix& b) { return a * b; })
        .Static("__eq", &AreEqual<Matrix>);
    // Dereferenced at once, so Describe has to come first.
    Type& type = *TypeSlot<Matrix>::s_Type;
    for (int place = 0; place < 16; ++place) {
        Field& field = *type.m_Fields.emplace_back(std::make_unique<Field>());
        field.m_Name = {'m', char('0' + place % 4), char('0' + place / 4)};
        field.m_Type = &type;
        field.m_Form = &kForm<float>;
        field.m_Getter = StoredFunction(place);
        // The place comes from the field, not from a capture, so the same three functions serve
        // all sixteen fields.
        field.m_Get = [](const Field& f, Stack& s, void* self) { Pass<float>::Write(s, NumberOf(f, self)); };
        field.m_Set = [](const Field& f, Stack& s, int i, void* self) {
            return Pass<float>::Read(s, i, NumberOf(f, self));
        };
        field.m_Copy = [](const Field& f, void* to, void* from, const CopyMap*) {
            NumberOf(f, to) = NumberOf(f, from);
        };
    }
}
} // namespace

void DescribeGeometry()
{
    DescribeVector<Vec2>("Vector2").New<float, float>().Data("x", &Vec2::x).Data("y", &Vec2::y);
    DescribeVector<Vec3>("Vector3")
        .New<float, float, float>(Defaults(0))
        .Data("x", &Vec3::x)
        .Data("y", &Vec3::y)
        .Data("z", &Vec3::z);
    DescribeVector<Vec4>("Vector4")
        .New<float, float, float, float>()
        .Data("x", &Vec4::x)
        .Data("y", &Vec4::y)
        .Data("z", &Vec4::z)
        .Data("w", &Vec4::w);
    Describe<Quat>("Quaternion")
        .New<>()
        .Data("x", &Quat::x)
        .Data("y", &Quat::y)
        .Data("z", &Quat::z)
        .Data("w", &Quat::w)
        .Static("__eq", &AreEqual<Quat>);
    Describe<Color>("Color")
        .Static(
            "Parse",
            +[](const std::string& text) {
                // The flag and the output argument become one optional result, empty for text that
                // is no colour.
                Color color;
                return Color::Parse(text, color) ? std::optional(color) : std::nullopt;
            })
        .New<>()
        .New<float, float, float>()
        .New<float, float, float, float>()
        .Data("r", &Color::r)
        .Data("g", &Color::g)
        .Data("b", &Color::b)
        .Data("a", &Color::a)
        .Static("__eq", &AreEqual<Color>);
    Describe<Color32>("Color32")
        .New<uint8_t, uint8_t, uint8_t, uint8_t>(Defaults(255))
        .Data("r", &Color32::r)
        .Data("g", &Color32::g)
        .Data("b", &Color32::b)
        .Data("a", &Color32::a)
        .Static("__eq", &AreEqual<Color32>);
    Describe<glm::ivec2>("Vector2Int")
        .New<int, int>()
        .Data("x", &glm::ivec2::x)
        .Data("y", &glm::ivec2::y)
        .Static("__eq", &AreEqual<glm::ivec2>);
    Describe<glm::ivec3>("Vector3Int")
        .New<int, int, int>()
        .Data("x", &glm::ivec3::x)
        .Data("y", &glm::ivec3::y)
        .Data("z", &glm::ivec3::z)
        .Static("__eq", &AreEqual<glm::ivec3>);
    Describe<Rect>("Rect")
        .New<>()
        .New<float, float, float, float>()
        .Data("x", &Rect::x)
        .Data("y", &Rect::y)
        .Data("width", &Rect::width)
        .Data("height", &Rect::height)
        .Static("__eq", &AreEqual<Rect>);
    Describe<Bounds>("Bounds")
        .Data("center", &Bounds::m_Center)
        .Data("extents", &Bounds::m_Extents)
        .Static("__eq", &AreEqual<Bounds>);
    DescribeMatrix();
}

} // namespace tessel
