/*
 * Clears the constant's value along with the symbol, which needs an owning instance.
 */
#include "core/symbols/constant_symbol.h"

#include "core/instance/instance.h"
#include "core/values/variant.h"

ConstantSymbol::~ConstantSymbol() {
    if (owner) clearVariant(*owner, value);
}
