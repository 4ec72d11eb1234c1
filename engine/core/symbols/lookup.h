#pragma once

#include <string_view>

#include "core/symbols/name_scopes.h"

class TypeDescriptor;

enum class AskHost { No, Yes };

// Search the scopes from the innermost: the procedure, the module, the names registered for this compile, the
// permanent names. Then ask the host, which may register the name now. Null for an unknown name.
Symbol* lookupSymbol(std::string_view name, orxInstance& instance, AskHost ask = AskHost::Yes);
TypeDescriptor* lookupType(std::string_view name, orxInstance& instance, AskHost ask = AskHost::Yes);
// The type that a name stands for, 0 for none. A hidden class answers only when `alsoHidden` says so.
ORX_DATATYPE getNamedTypeWord(orxInstance& instance, std::string_view name, bool alsoHidden);
Symbol* findRegisteredSymbol(std::string_view name, orxInstance& instance);  // for this compile
Symbol* findBuiltinSymbol(std::string_view name, orxInstance& instance);     // permanent

TypeDescriptor* descriptorFromTypeHandle(orxInstance& instance, uint16_t handle);
HostClass* classFromType(orxInstance& instance, ORX_DATATYPE type);  // null for any other type

// How many parents lie between the two; -1 when `derived` does not come from `base`. Handle 0, an object of
// no known class, comes from all.
int derivationSteps(orxInstance& instance, uint16_t derived, uint16_t base);
bool isDerivedFrom(orxInstance& instance, uint16_t derived, uint16_t base);
uint16_t commonBaseClass(orxInstance& instance, uint16_t first, uint16_t second);
bool allowsCheckedObjectConversion(orxInstance& instance, uint16_t from, uint16_t to);
bool hasClassFlag(orxInstance& instance, ORX_DATATYPE type, uint16_t flag);

void declareMe(ORX_DATATYPE classType, orxInstance& instance);
