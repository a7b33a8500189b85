-- Results that take time come back under the id of their call.
local calls = {}
local waiting, last = {}, 0

function calls.expect(on_result)
    last = last + 1
    waiting[tostring(last)] = on_result
    return tostring(last)
end

function calls.answer(id, code, content)
    local on_result = waiting[id]
    waiting[id] = nil
    if on_result then on_result(code, content) end
end

return calls
