local total = 0
local number = 0
while number < 3000000 do
    number = number + 1
    local price = (number % 100) * 2.5
    total = total + price - number / 8
    if total < -1000000 then
        total = total + 1000000
    end
end
assert(total == -937500)
