"""What C++ sources declare, with the comments beside it. Reads the sources as they are, without a compiler."""
import bisect
import functools
import re

TEXT = r'"(?:\\.|[^"\\])*"'
# What is no code is blanked, so that brackets and quotes match and every place stays where it was.
NO_CODE = re.compile(
    r'R"(\w*)\(.*?\)\1"|(//[^\n]*)|/\*.*?\*/|^[ \t]*#(?:\\\n|[^\n])*|' + TEXT + r"|(?<![0-9a-fA-F])'(?:\\.|[^'\\])+'",
    re.S | re.M,
)
FOR_CPP_ONLY = re.compile(r"\w\.(h|cpp|md)\b|^(Main|Any) thread|\bRef\b|std::|NOLINT|clang-format")
STOP = re.compile(r"[;{}(]")
SCOPE = re.compile(
    r".*\b(enum\s+class|(?<!enum )class|namespace|struct|union|enum)\b"
    r"\s*([\w:]*)[^;(){}=]*?((?<!:):(?!:)[^;{}]*)?$",
    re.S,
)
LEAD = re.compile(r"\s*(?:(?:public|protected|private):\s*)*")
MACRO = re.compile(r"[A-Z_0-9]+(\()")
NO_DECLARATION = re.compile(r"(using|typedef|friend|return|enum|template\s*<[^{]*>\s*friend)\b|$")
FUNCTION = re.compile(r"(?:(\w+)(?:<\w+>)?::)?(operator\s*\S+?|~?\w+)\s*\(")
CALLBACK = re.compile(r"\b(?:Delegate|Event)<\s*[\w:*& ]+\(((?:[^()]|\([^()]*\))*)\)>")
NO_FUNCTIONS = {"requires", "alignas", "decltype", "noexcept", "operator", "static_assert"}


def last(path):
    """"Shop::Row" gives "Row"."""
    return path.rpartition("::")[2]


def split(text):
    """At the commas outside of all brackets."""
    parts, depth, start = [], 0, 0
    for found in re.finditer(TEXT + r"|->|<<|>>(?=\s*\w)|[(){}\[\]<>,]", text):
        if found.group() in ("(", "[", "{", "<"):
            depth += 1
        elif found.group() in (")", "]", "}", ">"):
            depth -= 1
        elif found.group() == "," and depth == 0:
            parts.append(text[start : found.start()])
            start = found.end()
    return [part.strip() for part in parts + [text[start:]] if part.strip()]


def read_parameters(text):
    """"int a, const Vec2& b = {}, float" gives [("int", "a"), ("Vec2", "b"), ("float", "")]."""
    parameters = []
    for parameter in split(text) if text.strip() != "void" else []:
        kind, name = re.match(r"(.*?)(\w*)\s*$", parameter.split("=")[0], re.S).groups()
        if not re.search(r"[\s&*>]$", kind) or name in ("const", "int", "bool", "float"):
            kind, name = kind + name, ""
        parameters.append((re.sub(r"tessel::|\bconst\b|[\s&]", "", kind), name))
    return parameters


def plain(comment):
    """The lines of a comment as one text, without what only C++ needs: examples in it, files, threads."""
    sentences = []
    for paragraph in re.split(r"\n\s*\n", "\n".join(line[2:] for line in comment)):
        if not re.match(r"   +[^{<]", paragraph):
            sentences += re.split(r"(?<=[.;]) ", " ".join(paragraph.split()))
    return re.sub(r"\b(\w+)::(\w+)", r"\1.\2", " ".join(one for one in sentences if not FOR_CPP_ONLY.search(one)))


class Source:
    """A file: its code, its comments by line, what `using` calls how, and where each bracket closes."""

    def __init__(self, path):
        text = path.read_text()
        self.m_Path, self.m_Comments = path, {}  # line: (column, text)
        self.m_Lines = [0] + [found.end() for found in re.finditer("\n", text)]
        self.m_Text = NO_CODE.sub(self.blank, text)
        aliases = re.finditer(r"using (\w+) = (?:typename )?([\w:]+)", self.m_Text)
        self.m_Aliases = [(found.start(), *found.groups()) for found in aliases]
        self.m_Closes, opened = {}, []
        for found in re.finditer(TEXT + r"|[(){}]", self.m_Text):
            if found.group() in ("(", "{"):
                opened.append(found.start())
            elif found.group() in (")", "}") and opened:
                self.m_Closes[opened.pop()] = found.start()

    def blank(self, found):
        if found.group().startswith('"'):
            return found.group()
        if unused := re.fullmatch(r"/\*(\w+)\*/", found.group()):  # the name of an argument that isn't used
            return f"  {unused.group(1)}  "
        if found.group(2):
            line = self.line(found.start())
            self.m_Comments[line] = (found.start() - self.m_Lines[line], found.group())
        return re.sub(r"[^\n]", " ", found.group())

    def line(self, at):
        return bisect.bisect_right(self.m_Lines, at) - 1

    def is_alone(self, line):
        """Whether a comment has its line for itself. One with "///" is about something else."""
        comment = self.m_Comments.get(line, (0, "///"))[1]
        return not comment.startswith("///") and not self.m_Text[self.m_Lines[line] :].partition("\n")[0].strip()

    def beside(self, at):
        """What the comment behind the code at this place says."""
        line = self.line(at)
        column, text = self.m_Comments.get(line, (0, ""))
        lines = [text]
        while text and self.is_alone(line + 1) and self.m_Comments[line + 1][0] == column:
            lines.append(self.m_Comments[line := line + 1][1])
        return plain(lines)

    def above(self, at):
        """What the comment over the line of this place says."""
        line = self.line(at)
        column = re.compile(r" *").match(self.m_Text, self.m_Lines[line]).end() - self.m_Lines[line]
        lines = []
        while self.is_alone(line - 1) and self.m_Comments[line - 1][0] == column:
            lines.insert(0, self.m_Comments[line := line - 1][1])
        return plain(lines) if len(" ".join(lines).split()) > 3 else ""  # else the name of a group

    def opening(self):
        """The lines that the file begins with."""
        lines = []
        while self.is_alone(len(lines)):
            lines.append(self.m_Comments[len(lines)][1])
        return lines


class Declaration:
    def __init__(self, source, owner, parameters, start=0, end=0, place=0, places=1):
        self.m_Source, self.m_Owner, self.m_Start, self.m_End = source, owner, start, end
        self.m_Place, self.m_Places = place, places  # of several in a line
        self.m_Parameters = parameters  # as text; none: no function

    @functools.cached_property
    def parameters(self):
        return read_parameters(self.m_Parameters)

    @functools.cached_property
    def note(self):
        if not self.m_End:
            return ""
        above, beside = self.m_Source.above(self.m_Start), self.m_Source.beside(self.m_End)
        note = beside or above
        parts = note.split("; ")
        note = parts[self.m_Place] if self.m_Places == len(parts) > 1 else note
        return f"{above}; {note}" if above and beside else note


class Declarations:
    """Every class, field, enumerator and function that the sources declare. A class is found under the name ""."""

    def __init__(self):
        self.m_Found, self.m_Bases = {}, {}
        self.m_Values = {}  # of enumerations

    def add(self, source, owner, name, *declared):
        self.m_Found.setdefault((last(owner), name), []).append(Declaration(source, owner, *declared))

    def read(self, source, at=0, end=None, owner=""):
        """Statement by statement; what functions do is passed over."""
        text, closes = source.m_Text, source.m_Closes
        end, start = len(text) if end is None else end, at
        while found := STOP.search(text, at, end):
            at = found.end()
            if found.group() == "(":
                at = closes.get(found.start(), at) + 1
                continue
            if found.group() != "{":
                self.declare(source, owner, start, found.start())
                start = at
                continue
            head, close = text[start : found.start()], closes.get(found.start(), end)
            at = close + 1
            goes_on = re.match(r"\s*[;,{]", text[at : at + 40])  # they held a value, or a struct with a variable
            if scope := SCOPE.match(head):
                begin = start + len(head) - len(head.lstrip())
                self.scope(source, owner, scope, begin, found.end(), close)
            elif not goes_on:
                self.declare(source, owner, start, found.start())
            if not goes_on:
                start = at

    def scope(self, source, owner, scope, start, begin, close):
        kind, name, bases = scope.groups()
        if kind == "namespace":
            return self.read(source, begin, close, owner)
        if kind.startswith("enum"):
            self.add(source, name, "", None, start, close)
            return self.values(source, name, begin, close)
        inner = owner + "::" + name if owner else name
        self.m_Bases.setdefault(last(inner), re.findall(r"([\w:]+)\s*(?:<.*?>)?\s*(?:,|$)", bases or ""))
        self.add(source, inner, "", None, start, begin - 1)
        return self.read(source, begin, close, inner)

    def values(self, source, name, place, close):
        if "\n" not in source.m_Text[place:close]:
            return  # a comment there is about them all
        for value in source.m_Text[place:close].split(","):
            if found := re.match(r"\s*(\w+)", value):
                self.add(source, name, found.group(1), None, place + found.start(1), place + len(value))
                self.m_Values.setdefault(name, []).append(found.group(1))
            place += len(value) + 1

    def declare(self, source, owner, start, end):
        start = LEAD.match(source.m_Text, start, end).end()
        while macro := MACRO.match(source.m_Text, start, end):
            close = source.m_Closes[macro.start(1)]
            if macro.group().endswith(("PROPERTY(", "REFERENCE(")):  # PROPERTY(bool, Instancing): GetInstancing()…
                name = "Get" + split(source.m_Text[macro.end() : close])[1]
                self.add(source, owner, name, "", start, close)
            start = LEAD.match(source.m_Text, close + 1, end).end()
        text = source.m_Text[start:end]
        if (alias := re.match(r"using (\w+) =", text)) and (callback := CALLBACK.search(text)):
            self.add(source, owner, "using " + alias.group(1), callback.group(1))
        if NO_DECLARATION.match(text):
            return
        for found in FUNCTION.finditer(text):
            before = re.sub(r"->|operator\s*\S+", "", text[: found.start()])
            if "=" in before:
                break
            opening = start + found.end() - 1
            if before.count("<") == before.count(">") and found.group(2) not in NO_FUNCTIONS:
                close = source.m_Closes.get(opening, opening)
                parameters = source.m_Text[opening + 1 : close]
                return self.add(source, found.group(1) or owner, found.group(2), parameters, start, close)
        parts = split(text)
        for i, part in enumerate(parts):
            part = re.split(r"[={]", part)[0].strip()
            if name := re.search(r"(\w+)(?:\[.*\])?$", part) if i == 0 else re.match(r"\*?(\w+)", part):
                self.add(source, owner, name.group(1), None, start, end, i, len(parts))

    def callback(self, source, owner, text):
        """The names of what a callback gets, when this declares one: `tessel::Delegate<void(int32_t index)> m_OnShow`."""
        if inline := CALLBACK.search(text):
            return [name for _, name in read_parameters(inline.group(1))]
        for word in re.findall(r"\w+", text):
            for alias in self.find(source, owner, "using " + word) or self.find(source, "", "using " + word):
                return [name for _, name in alias.parameters]
        return []

    def find(self, source, owner, name):
        """What is declared so in the class or else its bases: headers first, and only those nearest to `source`."""
        found = self.m_Found.get((last(owner), name), [])
        if "::" in owner:
            found = [one for one in found if owner.endswith(one.m_Owner)] or found
        for base in [] if found else self.m_Bases.get(last(owner), []):
            found = found or self.find(source, base, name)
        found = sorted(found, key=lambda one: one.m_Source.m_Path.suffix, reverse=True)
        near = [one for one in found if one.m_Source.m_Path.stem == source.m_Path.stem]
        return near or [one for one in found if one.m_Source.m_Path.parent == source.m_Path.parent] or found
