#include "core/symbols/constant_symbol.h"

#include "core/instance/instance.h"
#include "core/values/variant.h"

orxConstantSymbol::~orxConstantSymbol() {
    if (owner) ClearVariant(*owner, value);
}
