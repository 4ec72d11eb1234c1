-- Sorts 20,000 records by name, and by weight where names are equal.
local function isBehind(a, b)
    if a.name == b.name then
        return a.weight > b.weight
    else
        return a.name > b.name
    end
end

local parcels = {}
local seed = 0
for i = 1, 20000 do
    seed = (seed * 8121 + 28411) % 134456
    parcels[i] = { name = "parcel" .. seed % 1000, weight = seed / 8 }
end

local gap = 9841
while gap > 0 do
    for i = gap + 1, 20000 do
        local moving = parcels[i]
        local j = i - gap
        while j > 0 do
            if not isBehind(parcels[j], moving) then
                break
            end
            parcels[j + gap] = parcels[j]
            j = j - gap
        end
        parcels[j + gap] = moving
    end
    gap = gap // 3
end

for i = 2, 20000 do
    assert(not isBehind(parcels[i - 1], parcels[i]))
end
assert(parcels[1].weight == 750 and parcels[20000].weight == 15624.875)
