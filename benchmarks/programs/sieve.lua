-- The numbers below 60,000.
local composite = {}
for _ = 1, 100 do
    local count = 0
    for i = 2, 59999 do
        composite[i] = 0
    end
    for i = 2, 59999 do
        if composite[i] == 0 then
            count = count + 1
            for j = i + i, 59999, i do
                composite[j] = 1
            end
        end
    end
    assert(count == 6057)
end
