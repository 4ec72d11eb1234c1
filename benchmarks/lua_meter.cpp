// The Lua module `meter`: what macro_runner's object Meter is to macros.

#include <lua.hpp>

static constexpr const char* typeName = "meter";

static int add(lua_State* state) {
    auto* total = static_cast<lua_Integer*>(luaL_checkudata(state, 1, typeName));
    luaL_checkinteger(state, 2);
    *total += luaL_checkinteger(state, 3);
    lua_pushinteger(state, *total);
    return 1;
}

static int create(lua_State* state) {
    *static_cast<lua_Integer*>(lua_newuserdatauv(state, sizeof(lua_Integer), 0)) = 0;
    luaL_setmetatable(state, typeName);
    return 1;
}

extern "C" [[gnu::visibility("default")]] int luaopen_meter(lua_State* state);

int luaopen_meter(lua_State* state) {
    luaL_newmetatable(state, typeName);
    lua_pushcfunction(state, add);
    lua_setfield(state, -2, "add");
    lua_pushvalue(state, -1);
    lua_setfield(state, -2, "__index");
    lua_newtable(state);
    lua_pushcfunction(state, create);
    lua_setfield(state, -2, "new");
    return 1;
}
