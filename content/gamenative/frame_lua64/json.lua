-- JSON, as far as commands and events need it: encode writes every table as an object, decode reads null as nil.
local json = {}

function json.encode(value)
    if type(value) == "string" then
        return '"' .. value:gsub('[%c"\\]', function(c) return ("\\u%04x"):format(c:byte()) end) .. '"'
    elseif type(value) ~= "table" then
        return tostring(value)
    end
    local fields = {}
    for key, item in pairs(value) do
        fields[#fields + 1] = json.encode(tostring(key)) .. ":" .. json.encode(item)
    end
    table.sort(fields)
    return "{" .. table.concat(fields, ",") .. "}"
end

local escaped = { b = "\b", f = "\f", n = "\n", r = "\r", t = "\t" }
local read -- each reader answers the value and the place behind it

local function fail(at)
    error("no JSON at byte " .. at, 0)
end

local function read_text(text, at)
    local parts = {}
    while true do
        local plain, sign, behind = text:match('^([^"\\]*)(["\\])()', at)
        parts[#parts + 1] = plain or fail(at)
        if sign == '"' then return table.concat(parts), behind end
        local digits, letter = text:match("^u(%x%x%x%x)", behind), text:sub(behind, behind)
        parts[#parts + 1] = digits and utf8.char(tonumber(digits, 16)) or escaped[letter] or letter
        at = behind + (digits and 5 or 1)
    end
end

local function read_table(text, at, close)
    local result, count = {}, 0
    local behind = text:match("^%s*%" .. close .. "()", at)
    while not behind do
        count = count + 1
        local key = count
        if close == "}" then
            key, at = read(text, at)
            at = text:match("^%s*:()", at) or fail(at)
        end
        result[key], at = read(text, at)
        behind = text:match("^%s*%" .. close .. "()", at)
        at = behind or text:match("^%s*,()", at) or fail(at)
    end
    return result, behind
end

function read(text, at)
    local sign, behind = text:match('^%s*(["{%[])()', at)
    if sign == '"' then return read_text(text, behind) end
    if sign then return read_table(text, behind, sign == "{" and "}" or "]") end
    local word
    word, behind = text:match("^%s*([%w.+-]+)()", at)
    if word == "null" then return nil, behind end
    if word == "true" or word == "false" then return word == "true", behind end
    return tonumber(word or "") or fail(at), behind
end

function json.decode(text)
    return (read(text, 1))
end

return json
