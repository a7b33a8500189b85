// A regular expression over UTF-16, in the common syntax with Unicode classes (\p{Cs}, \uXXXX, a \w of all scripts).
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tessel {

class Pattern { // any thread; copies share the compiled form
public:
    enum Option : unsigned { None = 0, SingleLine = 1 }; // SingleLine: a dot also matches a line break

    struct Span {
        size_t m_Begin = 0, m_End = 0;
        std::u16string_view In(std::u16string_view text) const { return text.substr(m_Begin, m_End - m_Begin); }
    };
    using Match = std::vector<Span>; // the whole, then the groups; one that took no part is empty

    // None for a faulty pattern, with what is wrong in `reason`.
    static std::optional<Pattern> Compile(std::u16string_view pattern, Option option = None,
                                          std::string* reason = nullptr);

    // A search that backtracks without end is given up with an error entry, and finds no more.
    bool IsFoundIn(std::u16string_view text) const { return !Find(text, 1).empty(); }
    std::vector<Match> FindAll(std::u16string_view text) const { return Find(text, SIZE_MAX); }
    std::u16string RemoveFrom(std::u16string_view text) const;

private:
    struct Compiled;
    explicit Pattern(std::shared_ptr<const Compiled> compiled) : m_Compiled(std::move(compiled)) {}
    std::vector<Match> Find(std::u16string_view text, size_t most) const;

    std::shared_ptr<const Compiled> m_Compiled;
};

} // namespace tessel
