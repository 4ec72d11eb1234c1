/*
 * Turns the text of a formula into nested functions that compute its value. Parser goes through
 * the text once from left to right, with one level of Operations for each rank of operators, and
 * all its methods share the position that they move on. Errors in the writing are thrown while
 * parsing, whereas columns are looked up and values computed only when the finished expression is
 * called. It can be called for many rows, each time with a function that finds the columns.
 */
#include "reporting/documents/formula.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/character_kinds.h"
#include "platform/letter_case.h"
#include "reporting/documents/formula_operations.h"

namespace reporting {

namespace {

using Expression = std::function<Value(const FormulaColumns&)>;

// Each level of nesting is a recursion of the parser and later of the expression, so a limit keeps
// long chains of parentheses from using up the stack.
constexpr int deepest = 200;  // nested parentheses and signs

class Parser {
public:
    explicit Parser(std::string_view source) : text(source) {}

    Expression Whole() {
        Skip("=");
        Expression whole = Operations(0);
        // Operations stops at the first thing that isn't an operator, such as the second column in
        // "[A] [B]" or a surplus parenthesis.
        if (!AtEnd()) throw FormulaError("Unexpected text: " + shownValue(text.substr(position)));
        return whole;
    }

private:
    // Parses a chain of operators of one rank, whose operands are chains of the next higher rank.
    // So "1 + 2 * 3" is a sum at rank 4, with the product from rank 5 as its second operand.
    Expression Operations(int rank) {
        if (rank == formulaRanks) return Operand();
        Expression first = Operations(rank + 1);
        std::vector<std::pair<FormulaOperation, Expression>> others;
        while (FormulaOperation operation = NextOperation(rank)) {
            others.emplace_back(operation, Operations(rank + 1));
        }
        if (others.empty()) return first;
        return [first = std::move(first), others = std::move(others)](const FormulaColumns& columns) {
            Value value = first(columns);
            // Computes from left to right: 10 - 3 - 2 is 5. All operands are evaluated, also those
            // of And and Or, so an error in the right one is thrown even if the left one decides.
            for (auto& [operation, operand] : others) value = operation(value, operand(columns));
            return value;
        };
    }

    // Moves behind the next operator if it has this rank. Otherwise the position stays before it,
    // for a caller further up with a lower rank.
    FormulaOperation NextOperation(int rank) {
        // Called for its skipping of blanks, not for its result.
        AtEnd();
        for (const FormulaOperator& candidate : formulaOperators) {
            std::size_t end = position + candidate.sign.size();
            // An operator made of letters must not be the beginning of a longer word, as "Or" is
            // in "Orders".
            bool isPartOfWord =
                platform::isLetter(candidate.sign[0]) && end < text.size() && platform::isLetter(text[end]);
            if (isPartOfWord ||
                !platform::equalNoCase(text.substr(position, candidate.sign.size()), candidate.sign))
                continue;
            // The first match in the table decides, so the search must not go on: after "<=" of
            // another rank, a shorter "<" could match as well.
            if (candidate.rank != rank) return nullptr;
            position += candidate.sign.size();
            return candidate.operation;
        }
        return nullptr;
    }

    Expression Operand() {
        if (++depth > deepest) Fail("Too many parentheses");
        // The sign belongs to the operand alone, so it binds tighter than all operators: -2 * 3 is
        // (-2) * 3. Repeated signs recurse and count towards the depth.
        Expression operand = Skip("-") ? Negated(Operand()) : Primary();
        --depth;
        return operand;
    }
    Expression Primary() {
        if (Skip("(")) return Parenthesis();
        if (AtEnd()) Fail("A value is missing");
        const char first = text[position];
        if (first == '"') return Constant(Quoted());
        if (first == '[') return FirstCell(ColumnName());
        if (first == '.' || platform::isDigit(first)) return Number();
        return Name();
    }

    static Expression Negated(Expression operand) {
        return [operand = std::move(operand)](const FormulaColumns& columns) {
            return negated(operand(columns));
        };
    }
    static Expression Constant(Value value) {
        return [value = std::move(value)](const FormulaColumns&) { return value; };
    }

    Expression Parenthesis() {
        // Within parentheses, the ranks begin again with the lowest.
        Expression inner = Operations(0);
        Expect(")");
        return inner;
    }

    Expression Number() {
        std::size_t start = position;
        // Takes digits and points in any order and leaves it to parseNumber to refuse them.
        while (position < text.size() && (platform::isDigit(text[position]) || text[position] == '.'))
            ++position;
        std::size_t exponent = position + 1;  // 1E+20
        if (exponent < text.size() && (text[exponent] == '+' || text[exponent] == '-')) ++exponent;
        // The exponent counts only if a digit follows. In "1E+20", exponent moves from 2 to 3,
        // behind the sign. In "1E", the number ends before the E, which is then unexpected text.
        bool hasExponent = position < text.size() && (text[position] | 0x20) == 'e' &&
                           exponent < text.size() && platform::isDigit(text[exponent]);
        if (hasExponent) position = std::min(text.find_first_not_of("0123456789", exponent), text.size());
        Value number = parseNumber(text.substr(start, position - start));
        if (isMissing(number)) Fail("This is no number");
        return Constant(number);
    }

    std::string Quoted() {
        std::size_t end = endOfQuoted(text, position);
        if (end == text.npos) Fail("The text has no closing quotation mark");
        std::string value;
        // The end is behind the closing quote, so end - 1 is that quote. Of two quotes in a row
        // the first is taken and the second skipped: "a""b" gives a"b.
        for (++position; position < end - 1; ++position) {
            value += text[position];
            if (text[position] == '"') ++position;
        }
        position = end;
        return value;
    }

    using Names =
        std::pair<std::string, std::string>;  // of the data provider, which may be empty, and the column

    // With one name, the provider stays empty: [City] gives "" and "City", and [Customers].[City]
    // gives both.
    Names ColumnName() {
        std::string first = Bracketed();
        if (!Skip(".")) return {"", first};
        if (AtEnd() || text[position] != '[') Fail("A column is missing");
        return {first, Bracketed()};
    }
    std::string Bracketed() {
        std::size_t end = endOfColumn(text, position);
        if (end == text.npos) Fail("A ] is missing");
        // Cuts off the brackets: for [City] at position 0, end is 6 and the name has 6 - 0 - 2 = 4
        // characters.
        std::string name(text.substr(position + 1, end - position - 2));
        // Quotes are removed only if they enclose the whole name. In ["a" b] they are part of it.
        if (name.starts_with('"') && endOfQuoted(text, position + 1) == end - 1) {
            ++position;
            name = Quoted();
        }
        position = end;
        return name;
    }

    // Runs when the formula is evaluated, so an unknown column isn't noticed by the constructor.
    static FormulaCell CellOf(const Names& names, const FormulaColumns& columns) {
        if (std::optional<FormulaCell> cell = columns(names.first, names.second)) return *cell;
        std::string provider = names.first.empty() ? "" : " of [" + names.first + "]";
        throw FormulaError("There is no column [" + names.second + "]" + provider + ".");
    }
    static Expression FirstCell(Names names) {
        return [names = std::move(names)](const FormulaColumns& columns) {
            auto [column, row, isInRow] = CellOf(names, columns);
            if (!isInRow && column->Count() > 1) {
                throw FormulaError("The column [" + names.second + "] of other data has several rows, and " +
                                   "nothing tells which is meant. Take a total, such as Max, of it.");
            }
            // A column without this row, such as an empty one, gives a missing value.
            return row < column->Count() ? column->At(row) : Value();
        };
    }

    Expression Name() {
        std::size_t start = position;
        while (position < text.size() && platform::isLetter(text[position])) ++position;
        std::string_view name = text.substr(start, position - start);
        if (FormulaMoment moment = formulaMoment(name)) {
            if (Skip("(")) Expect(")");
            // Keeps the function rather than its result, so every evaluation reads the clock
            // again.
            return [moment](const FormulaColumns&) { return moment(); };
        }
        FormulaAggregate aggregate = formulaAggregate(name);
        if (!aggregate)
            throw FormulaError("Unknown name: " + shownValue(text.substr(start)) +
                               ". Columns stand in brackets, such as [Quantity].");
        Expect("(");
        // Aggregates take just a column, since they compute from a ResultColumn and not from an
        // expression.
        if (AtEnd() || text[position] != '[') Fail(std::string(name) + " takes a column, such as [Quantity]");
        Names names = ColumnName();
        Expect(")");
        // Filters evaluate the formula for each row, with the same total.
        auto known = std::make_shared<std::pair<const ResultColumn*, Value>>();
        return [aggregate, names, known](const FormulaColumns& columns) {
            const ResultColumn* column = CellOf(names, columns).column;
            // The total is computed again only when the name leads to another column than last
            // time. It stands behind a shared pointer because the lambda can't change its own
            // captures, and copies of the formula share it.
            if (known->first != column) *known = {column, aggregate(*column)};
            return known->second;
        };
    }

    bool AtEnd() {
        while (position < text.size() && (text[position] == ' ' || text[position] == '\t')) ++position;
        // Besides answering, this moves the position past blanks. Callers rely on that before they
        // look at text[position].
        return position == text.size();
    }
    bool Skip(std::string_view sign) {
        if (AtEnd() || !text.substr(position).starts_with(sign)) return false;
        position += sign.size();
        return true;
    }
    void Expect(const char* sign) {
        if (!Skip(sign)) Fail(std::string("A ") + sign + " is missing");
    }
    [[noreturn]] void Fail(const std::string& what) const {
        // Shows the text from where the parser stopped, so callers should fail before they move
        // on.
        std::string where =
            position < text.size() ? "before: " + shownValue(text.substr(position)) : "at the end.";
        throw FormulaError(what + ' ' + where);
    }

    std::string_view text;
    std::size_t position = 0;
    int depth = 0;
};

}  // namespace

std::size_t endOfQuoted(std::string_view formula, std::size_t start) {
    std::size_t end = start;
    do {
        // A quote directly behind the one found means that both stand for one within the text. For
        // "a""b", the quote at 2 is followed by another at 3, the search goes on from 4, and the
        // result is 6.
        end = formula.find('"', end + 1);
        if (end == formula.npos) return end;
    } while (formula.substr(++end, 1) == "\"");
    return end;
}

std::size_t endOfColumn(std::string_view formula, std::size_t start) {
    // A quoted name is tried first, because its brackets don't count: in ["a]b"] the first ] would
    // end the name too early.
    if (formula.substr(start, 2) == "[\"") {
        std::size_t end = endOfQuoted(formula, start + 1);
        if (end != formula.npos && formula.substr(end, 1) == "]") return end + 1;
    }
    int open = 0;
    for (std::size_t position = start; position < formula.size(); ++position) {
        // Counts the pairs: in [Revenue [EUR]] the count goes 1, 2, 1, 0, and the last bracket
        // ends the name.
        if (formula[position] == '[') ++open;
        if (formula[position] == ']' && --open == 0) return position + 1;
    }
    return formula.npos;
}

// The expression has its own copies of all names and constants, so the text may go away
// afterwards.
Formula::Formula(std::string_view text) : expression(Parser(text).Whole()) {}

bool Formula::IsTrue(const FormulaColumns& columns) const {
    return isTrue(Evaluate(columns));
}

}  // namespace reporting
