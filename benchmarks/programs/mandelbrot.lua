-- Counts the points of 400 x 400 that stay near 0 for 100 steps.
local inside = 0
for row = 0, 399 do
    local y = row / 200 - 1
    for column = 0, 399 do
        local x = column / 160 - 2
        local re, im, re2, im2 = 0.0, 0.0, 0.0, 0.0
        local steps = 0
        while steps < 100 and re2 + im2 <= 4 do
            im = 2 * re * im + y
            re = re2 - im2 + x
            re2 = re * re
            im2 = im * im
            steps = steps + 1
        end
        if steps == 100 then
            inside = inside + 1
        end
    end
end
assert(inside == 49608)
