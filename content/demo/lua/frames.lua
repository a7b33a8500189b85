-- Counts frames.
local frames = { count = 0 }

function frames.update(delta, unscaled_delta, time) -- milliseconds
    frames.count = frames.count + 1
end

return frames
