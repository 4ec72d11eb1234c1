#pragma once

#include <functional>
#include <string>
#include <tuple>

#include "designeragent/document/universe_document.h"
#include "reporting/databases/connection.h"
#include "reporting/universe/element_fields.h"

// A class, object or condition that is edited in a dialog. Apply writes it to the universe.
class ItemEdit {
public:
    explicit ItemEdit(UniverseDocument& ofDocument) : document(ofDocument) {}
    virtual ~ItemEdit() = default;
    ItemEdit(const ItemEdit&) = delete;
    ItemEdit& operator=(const ItemEdit&) = delete;

    // Discard removes an added item that was never applied.
    void Open(reporting::ElementReference opened, bool isAdded = false);
    reporting::ElementReference Item() const { return item; }
    std::string WhyReadOnly() const;  // empty: it can be changed
    bool IsReadOnly() const { return !WhyReadOnly().empty(); }

    // Called after changes of the universe. Fields that the user hasn't edited take its new values. False:
    // the item was deleted.
    virtual bool Refresh() = 0;

    virtual std::string& Name() = 0;
    virtual std::string& Description() = 0;
    virtual bool IsChanged() const = 0;
    bool HasName();

    // Throws a UniverseError, after which nothing is stored.
    void Apply();
    void Discard();

    // Checks the item's SQL in the database; none for an item without SQL. It works on copies, so it can run
    // in another thread.
    using Check = FormulaText::Check;
    virtual Check SqlCheck() const { return {}; }

protected:
    virtual void Read() = 0;
    virtual void Store(reporting::Universe& universe) = 0;
    virtual void Prepare() {}  // for Store; throws if the values aren't allowed

    UniverseDocument& document;

private:
    reporting::ElementReference item;
    bool isNew = false;
};

template <class Values>
class ItemEditOf : public ItemEdit {
public:
    using ItemEdit::ItemEdit;

    Values values;  // as edited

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
            std::string name = target.name;  // Apply renames the item, and all references to it
            target = values;
            target.name = name;
        });
    }

    // Checks the edited values in a copy of the universe that contains them, since their SQL may refer to the
    // item itself.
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

class ConditionEdit : public ItemEditOf<reporting::ConditionValues> {
public:
    using ItemEditOf::ItemEditOf;

    Check SqlCheck() const override;
};
