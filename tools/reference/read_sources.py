#!/usr/bin/env python3
"""read_sources.py ROOT TABLES DEPFILE: what only the sources tell an author of scripts, as tables for reference.cpp.

    .Method("Dim", &Lamp::Dim) // lasts until the next frame
    bool Dim(float brightness, int steps); // counts from now on

A description names a member and the function behind it, whose declaration names the arguments. What the comments beside
both say is for authors as well; so it is with fields, constants and classes. Two kinds of comment are for them alone:

    /// @gives requireall(excluded): a global function for scripts, beside the code that gives it to them
    /// @calls StarGameNew(): a function of theirs, beside the code that calls it
"""
import json
import pathlib
import re
import sys

from declarations import TEXT, Declaration, Declarations, Source, last, plain, read_parameters, split

# The begin of a description, `lamp = Describe<Lamp>("Lamp")`, or of more that is said to its variable.
DESCRIBED = re.compile(
    r"(?:(\w+) = )?(?:tessel::)?(Describe\w*)<([^;()]*?)>\(\s*(" + TEXT + r")?"
    r"|^\s*(\w+)(?=\s*\.(?:template )?[A-Z]\w+[<(])",
    re.M,
)
MEMBER = re.compile(r"\s*\.(?:template )?(\w+)\s*")
LOOKED_UP = re.compile(r'(?:GetFunction\(|Find\(lua, |Forward\(|InvokeMethod\()"([^"]+)"')


class Descriptions:
    """What the descriptions of all classes say of their members."""

    def __init__(self, declarations):
        self.m_Declarations = declarations
        self.m_Names, self.m_Notes = {}, {}  # "Shop:Buy": its arguments for each overload; what comments say
        self.m_Callbacks = {}  # "Shop:Buy/onSold", "Shop:OnSold": what that function gets
        self.m_Globals, self.m_Calls = [], []  # functions that scripts get, and that they define
        self.m_LookedUp = set()
        self.m_Faults = []  # class, what it logs
        self.m_Users = []  # Describe…() that describes several classes, one of them

    def read(self, source):
        text = source.m_Text
        described, users = {}, []  # variable: class; what is said to variables, also before they are made
        for found in DESCRIBED.finditer(text):
            variable, helper, types, name, known = found.groups()
            if known:
                users.append((found.end(), known))
                continue
            owner = self.resolve(source, found.start(), types.partition(",")[0])
            if name:
                name = name.strip('"')
                self.m_Users.append((helper, name))
            elif functions := re.findall(r"\b(Describe\w*)\(const [^()]*\bname\b", text[: found.start()]):
                name = functions[-1]  # that we are in, and which gets the name
            else:
                continue
            if helper == "Describe" or last(name.replace(".", "::")) == last(owner):  # else it is of a list's items
                self.note(name, self.class_note(source, owner), source.above(found.start()))
            for value in self.m_Declarations.m_Values.get(last(owner), []):
                self.note(f"{name}:{value}", self.m_Declarations.find(source, owner, value)[0].note)
            described[variable] = (owner, name)
            self.members(source, source.m_Closes[text.index("(", found.end(3))] + 1, owner, name)
        for at, variable in users:
            if variable in described:
                self.members(source, at, *described[variable])
        self.borders(source)
        if "LogFault(" in text:
            self.faults(text)

    def resolve(self, source, at, name):
        """What `using` calls so just before."""
        first, colons, rest = re.sub(r"<.*|tessel::|BaseUtil::", "", name).partition("::")
        aliases = [known for place, alias, known in source.m_Aliases if alias == first and place < at]
        return (self.resolve(source, 0, aliases[-1]) if aliases else first) + colons + rest

    def note(self, key, *comments):
        said = list(dict.fromkeys(filter(None, comments)))
        if said:
            joined = re.sub(r"\.; (?=[a-z])", "; ", "; ".join(said))
            self.m_Notes.setdefault(key, re.sub(r"([.:>}]); ", r"\1 ", joined))

    def class_note(self, source, owner):
        """At the class, or what its header begins with."""
        for declared in self.m_Declarations.find(source, owner, ""):
            if declared.note:
                return declared.note
            if declared.m_Source.m_Path.stem.replace("_", "") == owner.lower():
                return plain(declared.m_Source.opening())
        return ""

    def members(self, source, at, owner, described):
        text = source.m_Text
        while member := MEMBER.match(text, at):
            kind, opening, depth = member.group(1), member.end(), 0
            while text[opening] != "(" or depth:  # template arguments may hold brackets themselves
                depth += {"<": 1, ">": -1}.get(text[opening], 0)
                opening += 1
            at = source.m_Closes[opening] + 1
            types, given = split(text[member.end() : opening].strip()[1:-1]), split(text[opening + 1 : at - 1])
            if kind == "New":
                self.overload(f"{described}:New", self.m_Declarations.find(source, owner, last(owner)), types)
            if kind == "New" or not given or not given[0].startswith('"'):
                continue
            key = described + ":" + given[0].strip('"')
            functions = [self.function(source, at, part) for part in given[1:3]]  # a property has two
            if kind in ("Method", "Static", "Raw"):
                cast = re.match(r"static_cast<.*?\)\s*\((.*?)\)", given[1], re.S)
                types = split(cast.group(1)) if cast else types[2 if kind == "Method" else 1 :] if types else None
                self.overload(key, functions[0], types, kind == "Method")
            else:
                for one in (one for found in functions for one in found if one.m_End):
                    self.callback(key, one, one.m_Source.m_Text[one.m_Start : one.m_End])
            if not given[0].startswith('"__'):
                declared = next((one.note for found in functions for one in found if one.note), "")
                self.note(key, declared, source.beside(at - 1) or source.above(member.start(1)))

    def overload(self, key, declared, types, on_object=False):
        """Names the arguments after the declaration that fits best. `types` are known where there are several."""
        wanted = read_parameters(", ".join(types or []))  # .New<float /*diagonal*/>() has names of its own
        best, names = -1, [name for _, name in wanted]
        for one in declared:
            if one.m_Parameters is None:
                continue
            found = one.parameters[1 if on_object and not one.m_Owner else 0 :]  # else it takes the object first
            for (_, name), text in zip(one.parameters, split(one.m_Parameters)):
                self.callback(f"{key}/{name}", one, text)
            same = [kind for kind, _ in found] == [kind for kind, _ in wanted]
            fit = sum(bool(name) for _, name in found) + 100 * same
            if fit > best and (types is None or len(found) == len(wanted)):
                best, names = fit, [name for _, name in found]
        self.m_Names.setdefault(key, []).append(names)

    def callback(self, key, declared, text):
        if any(names := self.m_Declarations.callback(declared.m_Source, declared.m_Owner, text)):
            self.m_Callbacks.setdefault(key, names)

    def function(self, source, at, given):
        """The declarations of a function, field or enumerator that a description names."""
        inline = r"\+?\s*\[\]\s*(?:<[^>]*>)?\s*\(([^()]*(?:\([^()]*\)[^()]*)*)\)"
        if own := re.match(inline, given):
            return [Declaration(source, "", own.group(1))]
        named = re.match(r"(?:static_cast<.*>\()?[&+]?\s*([\w:]+?)(?:<.*>)?(?:::(\w+))?\)?$", given, re.S)
        path, _, name = "::".join(filter(None, named.groups())).rpartition("::") if named else ("", "", "")
        if path:
            return self.m_Declarations.find(source, self.resolve(source, at, path), name)
        if local := re.findall(r"\b" + name + " = " + inline, source.m_Text[:at]) if name else []:
            return [Declaration(source, "", local[-1])]
        return self.m_Declarations.find(source, "", name) if name else []

    def borders(self, source):
        """What goes by name between the client and its scripts."""
        told = []
        for line, (_, comment) in source.m_Comments.items():
            if begin := re.match(r"/// @(gives|calls) (.*)", comment):
                told.append([self.m_Globals if begin.group(1) == "gives" else self.m_Calls, begin.group(2)])
            elif comment.startswith("///"):
                told[-1][1] += " " + comment.lstrip("/ ")
        for to, text in told:
            function, _, note = text.partition(": ")
            to.append((function, note))
        self.m_LookedUp.update(LOOKED_UP.findall(source.m_Text))

    def untold_calls(self):
        told = {word for function, _ in self.m_Calls for word in re.findall(r"[\w.]+", function)}
        return sorted(name for name in self.m_LookedUp if name not in told and "." + name not in told)

    def faults(self, text):
        """What components say when they miss something: `LogFault(*this, "needs a Button")`."""
        for fault in re.finditer(r'(?<!\()"([^"]*\bneeds? [^"]*)"(?! \+)', text):
            if inside := re.findall(r"^\S.*?\b(\w+)::~?\w+\(", text[: fault.start()], re.M):
                self.m_Faults.append((inside[-1], fault.group(1)))

    def share(self):
        """What a Describe…() says of all its classes."""
        for table in (self.m_Names, self.m_Notes, self.m_Callbacks):
            common = {}
            for key in [key for key in table if key.startswith("Describe")]:
                helper, _, member = key.partition(":")
                common.setdefault(helper, []).append((member, table.pop(key)))
            for helper, name in self.m_Users:
                for member, told in common.get(helper, []):
                    if member:
                        table.setdefault(f"{name}:{member}", told)


def table(kind, name, lines):
    quoted = (", ".join(json.dumps(text, ensure_ascii=False) for text in line) for line in lines)
    return f"const {kind} {name} = {{\n" + "".join(f"    {{{line}}},\n" for line in quoted) + "};\n"


def main(root, tables, depfile):
    tops = [root / "engine", root / "src"]
    folders = tops + sorted(folder for top in tops for folder in top.rglob("*") if folder.is_dir())
    paths = [path for folder in folders for path in sorted(folder.iterdir()) if path.suffix in (".h", ".cpp")]
    sources = [Source(path) for path in paths if not re.search(r"_(test|fuzz)(_base)?\.", path.name)]
    declarations = Declarations()
    for source in sources:
        declarations.read(source)
    told = Descriptions(declarations)
    for source in sources:
        told.read(source)
    told.share()
    template = next(source for source in sources if source.m_Path.match("engine/scene/template.h"))
    told.m_Notes["templates"] = "\n".join(line.replace("//", " ", 1).rstrip() for line in template.opening())

    by_name = "std::map<std::string_view, std::string_view>"
    in_order = "std::vector<std::pair<std::string_view, std::string_view>>"
    arguments = [(f"{key}/{i}", ",".join(names)) for key, all in told.m_Names.items() for i, names in enumerate(all)]
    arguments += [(key, ",".join(names)) for key, names in told.m_Callbacks.items()]
    tables.write_text(
        table(by_name, "kArguments", sorted(line for line in arguments if line[1]))
        + table(by_name, "kNotes", sorted(told.m_Notes.items()))
        + table(in_order, "kGlobals", told.m_Globals)
        + table(in_order, "kCalls", sorted(told.m_Calls))
        + table(in_order, "kFaults", told.m_Faults)
        + table("std::vector<std::string_view>", "kUntoldCalls", ((name,) for name in told.untold_calls()))
    )
    # Folders, too: they change when a file comes or goes.
    depfile.write_text(f"{tables}: " + " ".join(str(path) for path in folders + paths) + "\n")


if __name__ == "__main__":
    main(*(pathlib.Path(argument) for argument in sys.argv[1:]))
