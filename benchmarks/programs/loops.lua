-- 10,000 times an inner loop of 10,000 steps.
local sum = 0
for outer = 1, 10000 do
    local small = outer % 7
    for inner = 1, 10000 do
        sum = (sum + inner * small) % 65537
    end
end
assert(sum == 8411)
