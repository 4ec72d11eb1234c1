/*
 * Turns P-code text into bytes in one reading and then fills in the jumps. Bytes go to the end of
 * `code` line by line, while labels and the places that name them are noted. A jump may name a
 * label further down, so the offsets are worked out once the last line is in. The opcode table
 * decides which operands an instruction takes and how wide they are.
 */
#include "interp/assembler.h"

#include <cstdlib>
#include <map>
#include <sstream>
#include <stdexcept>
#include <string>

#include "core/codes/opcodes.h"
#include "core/memory/cells.h"

namespace {

class Assembler {
public:
    std::vector<uint8_t> Assemble(std::string_view source) {
        std::istringstream lines{std::string(source)};
        while (std::getline(lines, line)) {
            std::istringstream words(line.substr(0, line.find(';')));
            std::string name;
            if (!(words >> name)) continue;
            if (name.back() == ':')
                labels[name.substr(0, name.size() - 1)] = code.size();
            else
                AddInstruction(name, words);
        }
        for (auto& [place, label] : jumps) {
            if (!labels.contains(label)) throw std::invalid_argument("no label " + label);
            // The offset counts from the end of its own two bytes: with the operand at 10 and the
            // label at 20 it is 20 - 10 - 2 = 8.
            writeAt<int16_t>(&code[place], int16_t(labels[label] - place - 2));
        }
        return code;
    }

private:
    void AddInstruction(const std::string& name, std::istringstream& operands) {
        uint16_t opcode = FindOpcode(name);
        Add(opcode);
        for (OperandKind kind : opcodeOperands(opcode)) {
            if (kind == OperandKind::JumpTable || kind == OperandKind::LockList)
                AddList(kind, operands);
            else
                AddOperand(kind, operands);
        }
        std::string rest;
        if (operands >> rest) throw std::invalid_argument("more operands than the instruction has: " + line);
    }

    uint16_t FindOpcode(const std::string& name) {
        for (const OpcodeRow& row : opcodeTable)
            if (name == row.name) return row.number;
        if (name.find_first_not_of("0123456789") == std::string::npos) return uint16_t(std::stoi(name));
        throw std::invalid_argument("no such instruction: " + line);
    }

    void AddOperand(OperandKind kind, std::istringstream& operands) {
        std::string word;
        if (!(operands >> word)) throw std::invalid_argument("an operand is missing: " + line);
        bool isNumber = word.find_first_not_of("+-.0123456789") == std::string::npos;
        // Doubles go first because stod also reads exponents, which the test above would take for
        // a label.
        if (kind == OperandKind::Double) return Add(std::stod(word));
        if (!isNumber) return AddJump(word);
        int64_t number = std::stoll(word);
        switch (operandWidth(kind)) {
            case 1: Add(uint8_t(number)); break;
            case 2: Add(uint16_t(number)); break;
            case 4: Add(uint32_t(number)); break;
            default: Add(number); break;
        }
    }

    void AddList(OperandKind kind, std::istringstream& operands) {
        size_t start = code.size();
        Add(uint16_t{0});
        std::string word;
        while (operands >> word) {
            if (kind == OperandKind::JumpTable)
                AddJump(word);
            else
                Add(uint8_t(std::stoi(word)));
        }
        // The byte 253 fills up an odd end, so the next instruction starts at an even offset. The
        // length has to be taken after it.
        if (code.size() % 2) Add(uint8_t{253});
        // The length word counts itself, so two labels give 2 + 4 = 6. A lock list counts two
        // more: three selectors from an even start take 2 + 3 + 1 bytes and give 8.
        size_t length = code.size() - start + (kind == OperandKind::LockList ? 2 : 0);
        writeAt<uint16_t>(&code[start], uint16_t(length));
    }

    void AddJump(const std::string& label) {
        // The place has to be noted before Add moves the end of the code.
        jumps.push_back({code.size(), label});
        Add(uint16_t{0});
    }

    template <typename T>
    void Add(T value) {
        code.resize(code.size() + sizeof value);
        writeAt<T>(&code[code.size() - sizeof value], value);
    }

    // A member so that the error messages can quote it.
    std::string line;
    std::vector<uint8_t> code;
    std::map<std::string, size_t> labels;
    std::vector<std::pair<size_t, std::string>> jumps;
};

}  // namespace

std::vector<uint8_t> assemble(std::string_view source) {
    return Assembler().Assemble(source);
}
