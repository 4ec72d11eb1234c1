#include "interp/calls/lent_texts.h"

#include <cstddef>

#include "core/errors/error.h"
#include "core/instance/context.h"
#include "interp/ops/strings.h"

void LentTexts::Add(const ORX_VARIANT& argument) {
    if (argument.type != (ORX_VT_STRING | ORX_VT_BYREF)) return;
    char* data = static_cast<char*>(argument.asReference.Get());
    auto* variable = reinterpret_cast<ORX_DESCR*>(data - offsetof(ORX_DESCR, data));
    takeText(*variable);
    variables.push_back(variable);
}

LentTexts::~LentTexts() {
    for (ORX_DESCR* variable : variables) {
        ORX_ERROR error = resultOf([&] { return restoreText(context, *variable), ORX_ERROR{0}; });
        if (error) context.SetError(error);
    }
}
