-- Builds, searches, changes and splits 100,000 lines: about 1.5 million operations on texts.
local find, sub = string.find, string.sub
local fields, characters = 0, 0
for number = 1, 100000 do
    local record = "order " .. number .. ", 12 pencils, blue, urgent"
    local found = find(record, "blue", 1, true)
    record = sub(record, 1, found - 1) .. "dark green" .. sub(record, found + 4)
    local from = 1
    while true do
        local comma = find(record, ", ", from, true)
        if not comma then
            break
        end
        local field = sub(record, from, comma - 1)
        characters = characters + #field
        fields = fields + 1
        from = comma + 2
    end
    if sub(record, from) == "urgent" then
        fields = fields + 1
    end
end
assert(fields == 400000 and characters == 3088895)
