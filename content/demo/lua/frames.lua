-- Counts frames and says so once a second.
local frames = { count = 0 }
local next_report = 1000

function frames.update(delta, unscaled_delta, time)
    frames.count = frames.count + 1
    if time >= next_report then
        print(("frame %d after %.1f s"):format(frames.count, time / 1000))
        next_report = time + 1000
    end
end

return frames
