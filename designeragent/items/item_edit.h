#pragma once

#include <functional>
#include <string>
#include <tuple>

#include "designeragent/document/universe_document.h"
#include "reporting/databases/connection.h"
#include "reporting/universe/element_fields.h"

// A class, an object or a condition while a user changes it. The universe takes over what was changed when it
// is applied.
class ItemEdit {
public:
    explicit ItemEdit(UniverseDocument& ofDocument) : document(ofDocument) {}
    virtual ~ItemEdit() = default;
    ItemEdit(const ItemEdit&) = delete;
    ItemEdit& operator=(const ItemEdit&) = delete;

    // A new item is taken out again when it is discarded before it was ever applied.
    void Open(reporting::ElementReference opened, bool isAdded = false);
    reporting::ElementReference Item() const { return item; }
    std::string WhyReadOnly() const;  // empty: it can be changed
    bool IsReadOnly() const { return !WhyReadOnly().empty(); }

    // To be called after changes of the universe: what the user has not changed follows them. False: the item
    // is gone.
    virtual bool Refresh() = 0;

    virtual std::string& Name() = 0;
    virtual std::string& Description() = 0;
    virtual bool IsChanged() const = 0;
    bool HasName();

    // A UniverseError tells what can't be stored; then nothing is.
    void Apply();
    void Discard();

    // What is wrong with its SQL; empty: nothing is. This works on copies, so it may be asked in a thread of
    // its own. Nothing: the item has no SQL.
    using Check = FormulaText::Check;
    virtual Check SqlCheck() const { return {}; }

protected:
    virtual void Read() = 0;
    virtual void Store(reporting::Universe& universe) = 0;
    virtual void Prepare() {}  // for being stored

    UniverseDocument& document;

private:
    reporting::ElementReference item;
    bool isNew = false;
};

template <class Values>
class ItemEditOf : public ItemEdit {
public:
    using ItemEdit::ItemEdit;

    Values values;  // as the user has them

    bool Refresh() override {
        const reporting::Element<Values>* element = ListIn(document.Universe()).Find(Item().id);
        if (!element) return false;
        const Values& present = **element;
        auto follow = [&](const auto& field) {
            auto member = field.member;
            if (values.*member == stored.*member) values.*member = present.*member;
        };
        std::apply([&](const auto&... fields) { (follow(fields), ...); }, reporting::fieldsOf<Values>);
        stored = present;
        return true;
    }

    std::string& Name() override { return values.name; }
    std::string& Description() override { return values.description; }
    bool IsChanged() const override { return values != stored; }

protected:
    void Read() override {
        const reporting::Element<Values>* element = ListIn(document.Universe()).Find(Item().id);
        values = stored = element ? **element : Values();
    }

    void Store(reporting::Universe& universe) override {
        ListIn(universe).Modify(Item().id, [&](Values& target) {
            std::string name = target.name;  // changed by itself, with the texts that refer to it
            target = values;
            target.name = name;
        });
    }

    // Asks in a universe that has the item as it stands here, since its texts may lead back to it.
    template <class Ask>
    Check CheckBy(Ask ask) const {
        return [ask, id = Item().id, edited = values](const reporting::Universe& universe,
                                                      reporting::Connection& connection) {
            reporting::Universe changed;
            changed.Restore(universe.TakeSnapshot());
            ListIn(changed).Put(edited, id);
            return ask(changed, connection, edited);
        };
    }

private:
    template <class Universe>
    static auto& ListIn(Universe& universe) {
        if constexpr (std::is_same_v<Values, reporting::ClassValues>)
            return universe.Classes();
        else if constexpr (std::is_same_v<Values, reporting::ObjectValues>)
            return universe.Objects();
        else
            return universe.Conditions();
    }

    Values stored;  // as the universe has them
};

using ClassEdit = ItemEditOf<reporting::ClassValues>;
