local function fibonacci(n)
    if n < 2 then
        return n
    else
        return fibonacci(n - 1) + fibonacci(n - 2)
    end
end

for _ = 1, 5 do
    assert(fibonacci(30) == 832040)
end
