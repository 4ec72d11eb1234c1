-- Calls a C function on userdata.
local meter = require("meter").new()
local total
for i = 1, 3000000 do
    total = meter:add(i, 2)
end
assert(total == 6000000)
