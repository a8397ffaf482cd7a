#include "measures/formulas.h"

#include "base/numbers.h"
#include "base/screen.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/geometry.h"
#include "figure/registry.h"
#include "figure/state.h"
#include "figure/unit_factors.h"
#include "measures/state.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <numbers>
#include <ranges>
#include <utility>

// A compiled formula begins with the unit of its result. Operations follow, operands first, as a
// stack machine takes them. Behind some stands what the search for the unit found out.
namespace tirva {
namespace {

enum operation_code : unsigned char {
    END,
    CONSTANT,      // 8 bytes
    VARIABLE,      // place of the parent, the family of its unit, which of its values enters
    FROM_RADIANS,  // of an angle found: which of its values enters
    TO_RADIANS,    // of an angle to be taken: whether it is a plain number
    NEGATE,
    SIN,
    COS,
    TAN,
    ARCSIN,
    ARCCOS,
    ARCTAN,
    ROOT,
    LN,
    LOG,
    EXP,
    ABS,
    SIGN,
    INT,
    ROUND,
    ADD,  // from here on with two operands
    SUBTRACT,
    MULTIPLY,
    DIVIDE,
    POWER,
    MIN,
    MAX
};
// Which value of a number enters: in internal units, the digits shown, or, in the argument of sin,
// cos and tan, the digits that an angle has in the unit of plain numbers there.
enum : unsigned char { WITH_UNIT, AS_SHOWN, AS_ARGUMENT };
constexpr unsigned char UNKNOWN_FAMILY = 0xFF;
constexpr int DEEPEST = 500;  // parentheses in parentheses, and values waiting for their operation

int bytes_of(unsigned char code) {
    return code == CONSTANT ? 9 : code == VARIABLE ? 4 : code <= TO_RADIANS ? 2 : 1;
}

struct function {
    std::string_view name;
    operation_code code;
};
constexpr function functions[] = {
    {"sin", SIN},       {"cos", COS},     {"tan", TAN},     {"arcsin", ARCSIN}, {"arccos", ARCCOS},
    {"arctan", ARCTAN}, {"asin", ARCSIN}, {"acos", ARCCOS}, {"atan", ARCTAN},   {"sqrt", ROOT},
    {"ln", LN},         {"log", LOG},     {"log10", LOG},   {"exp", EXP},       {"abs", ABS},
    {"sign", SIGN},     {"int", INT},     {"round", ROUND}, {"min", MIN},       {"max", MAX}};

bool is_letter(char c) {
    return c >= 'a' && c <= 'z';
}

// Letters in small form, no blanks. Control codes stand for exponents.
std::string compact(std::string_view formula) {
    std::string out;
    for (char c : with_plain_signs(formula))
        if (c != ' ' && c != '\r' && c != '\n') out += small_letter(c);
    return out;
}

// The function whose name and parenthesis begin there, or null.
const function* function_at(std::string_view formula, std::size_t at) {
    for (const function& f : functions)
        if (formula.substr(at).starts_with(f.name) && at + f.name.size() < formula.size() &&
            formula[at + f.name.size()] == '(')
            return &f;
    return nullptr;
}
bool pi_at(std::string_view formula, std::size_t at) {
    return formula.substr(at).starts_with("pi");
}

// Calls act with each number, name and sign, and whether it is a letter that stands for a variable.
template <typename Act>
void each_word(std::string_view formula, Act act) {
    for (std::size_t i = 0, length; i < formula.size(); i += length) {
        const std::string_view rest = formula.substr(i);
        const function* f = function_at(formula, i);
        double value;
        length = is_digit(rest[0])   ? std::max<std::size_t>(read_number(rest, value), 1)
                 : f                 ? f->name.size()
                 : pi_at(formula, i) ? 2
                                     : 1;
        act(rest.substr(0, length), length == 1 && is_letter(rest[0]));
    }
}

// The digit that a raised one shows, or -1.
int raised_digit(char32_t c) {
    constexpr std::u32string_view raised = U"⁰¹²³⁴⁵⁶⁷⁸⁹";
    const std::size_t digit = raised.find(c);
    return digit < raised.size() ? int(digit) : -1;
}

// Exact where rounding of the argument would leave a trace: sin(pi), and 1/cos(90°).
double clean(double value, double argument) {
    return std::abs(value) < 2e-16 * std::abs(argument) ? 0 : value;
}

// What rounding leaves of equal measures is nothing, so that it can be divided by as such.
double sum(double a, double b) {
    const double value = a + b, size = std::abs(a) + std::abs(b);
    return std::abs(value) < 1e-9 && std::abs(value) < 1e-13 * size ? 0 : value;
}

double quotient(double a, double b) {
    return b == 0 ? a * std::numeric_limits<double>::infinity() : a / b;
}

// A side is as long as the hypotenuse when the triangle is flat, but for rounding.
double ratio_of_sides(double x) {
    return std::abs(std::abs(x) - 1) < 1e-13 ? std::copysign(1, x) : x;
}

// What rounding leaves beside a whole number is that number: 0.29*100 is 29.
double whole_if_near(double x) {
    const double whole = std::round(x), trace = std::clamp(1e-14 * std::abs(x), 1e-10, 0.05);
    return std::abs(x - whole) < trace ? whole : x;
}

double unary(unsigned char code, double x) {
    switch (code) {
        case NEGATE:
            return 0 - x;
        case SIN:
            return clean(std::sin(x), x);
        case COS:
            return clean(std::cos(x), x);
        case TAN:
            return quotient(clean(std::sin(x), x), clean(std::cos(x), x));
        case ARCSIN:
            return std::asin(ratio_of_sides(x));
        case ARCCOS:
            return std::acos(ratio_of_sides(x));
        case ARCTAN:
            return std::atan(x);
        case ROOT:
            return std::sqrt(x);
        case LN:
            return std::log(x);
        case LOG:
            return std::log10(x);
        case EXP:
            return std::exp(x);
        case ABS:
            return std::abs(x);
        case SIGN:
            return std::isnan(x) ? x : (x > 0) - (x < 0);
        case INT:
            return std::floor(whole_if_near(x));
        default:
            return std::round(whole_if_near(2 * x) / 2);
    }
}

// C answers 1 for 0^0, for 1 to an infinite power and for any power of nothing.
double raised(double a, double b) {
    const bool undetermined =
        b == 0 ? !std::isfinite(a) || a == 0 : std::abs(a) == 1 && !std::isfinite(b);
    return undetermined ? std::nan("") : std::pow(a + 0.0, b);
}

double binary(unsigned char code, double a, double b) {
    switch (code) {
        case ADD:
            return sum(a, b);
        case SUBTRACT:
            return sum(a, -b);
        case MULTIPLY:
            return a * b;
        case DIVIDE:
            return quotient(a, b);
        case POWER:
            return raised(a, b);
        case MIN:
            return a < b || std::isnan(a) ? a : b;
        default:
            return a > b || std::isnan(a) ? a : b;
    }
}

class compiler {
public:
    compiler(std::string_view formula, std::vector<unsigned char>& out)
        : text(formula), code(out) {}

    void compile() {
        code = {0};
        expression();
        if (at < text.size()) fail(text[at] == ')' ? FORMULA_RIGHT_OPEN : FORMULA_UNEXPECTED);
        code.push_back(END);
    }

    short error = FORMULA_GOOD;
    std::size_t place = 0;

private:
    char next() const { return at < text.size() ? text[at] : '\0'; }
    bool take(char c) {
        if (next() != c) return false;
        ++at;
        return true;
    }
    void fail(short what) {
        if (error == FORMULA_GOOD) error = what, place = std::min(at, text.size());
        at = text.size();
    }

    void emit(unsigned char op, std::initializer_list<unsigned char> found = {}) {
        code.push_back(op);
        code.insert(code.end(), found);
        depth += op == VARIABLE ? 1 : op >= ADD ? -1 : 0;
    }
    void emit(double constant) {
        unsigned char bytes[sizeof constant];
        std::memcpy(bytes, &constant, sizeof constant);
        code.push_back(CONSTANT);
        code.insert(code.end(), bytes, bytes + sizeof constant);
        ++depth;
    }

    void expression() {
        term();
        while (next() == '+' || next() == '-') {
            const bool add = text[at++] == '+';
            term();
            emit(add ? ADD : SUBTRACT);
        }
    }
    void term() {
        factor();
        for (;;) {
            const char c = next();
            const bool sign = c == '*' || c == '/';
            if (!sign && !is_letter(c) && !is_digit(c) && c != '(') return;
            at += sign;
            factor();
            emit(c == '/' ? DIVIDE : MULTIPLY);
        }
    }
    void factor() {
        if (++nesting > DEEPEST || depth >= DEEPEST) fail(FORMULA_LEFT_OPEN);
        if (take('-')) {
            factor();
            emit(NEGATE);
        } else if (take('+')) {
            factor();
        } else {
            power();
        }
        --nesting;
    }
    void power() {
        atom();
        if (int digit = raised(); digit >= 0) {
            double exponent = 0;
            for (; digit >= 0; digit = raised()) exponent = 10 * exponent + digit;
            emit(exponent);
            emit(POWER);
        }
        // In files raised digits may be single codes, or a backslash and the digit.
        for (; (next() >= 1 && next() <= 9) || next() == '\\'; ++at) {
            if (next() == '\\') {
                ++at;
                if (!is_digit(next())) return fail(FORMULA_UNEXPECTED);
            }
            emit(is_digit(next()) ? next() - '0' : next() + 1.0);
            emit(POWER);
        }
        if (take('^')) {
            factor();
            emit(POWER);
        }
    }

    int raised() {
        const int digit = raised_digit(character_at(text, at));
        if (digit >= 0) at += _mbclen(text, at);
        return digit;
    }

    void atom() {
        const char c = next();
        double value;
        if (is_digit(c) || c == '.') {
            const std::size_t length = read_number(text.substr(at), value);
            if (!length) return fail(FORMULA_UNEXPECTED);
            at += length;
            emit(value);
        } else if (const function* f = function_at(text, at)) {
            at += f->name.size();
            call(*f);
        } else if (pi_at(text, at)) {
            at += 2;
            emit(std::numbers::pi);
        } else if (is_letter(c)) {
            ++at;
            emit(VARIABLE, {static_cast<unsigned char>(c - 'a'), UNKNOWN_FAMILY, 0});
        } else if (take('(')) {
            expression();
            close();
        } else {
            fail(!c || std::strchr("+-*/^),", c) ? FORMULA_INCOMPLETE : FORMULA_UNEXPECTED);
        }
    }
    // At the end of the formula parentheses close by themselves.
    void close() {
        if (!take(')') && at < text.size()) fail(FORMULA_UNEXPECTED);
    }
    void call(const function& f) {
        const bool several = f.code >= ADD;
        take('(');
        expression();
        if (several != (next() == ','))
            return fail(next() ? FORMULA_ARGUMENTS : FORMULA_INCOMPLETE);
        while (take(',')) {
            expression();
            emit(f.code);
        }
        close();
        if (several) return;
        if (f.code >= SIN && f.code <= TAN) emit(TO_RADIANS, {1});
        emit(f.code);
        if (f.code >= ARCSIN && f.code <= ARCTAN) emit(FROM_RADIANS, {0});
    }

    std::string_view text;
    std::vector<unsigned char>& code;
    std::size_t at = 0;
    int depth = 0, nesting = 0;
};

// Follows the units through a formula. Where they don't fit together all numbers count as they are
// shown, and the result has no unit. The argument of sin, cos or tan is a formula of its own.
class unit_search {
public:
    unit_search(std::vector<unsigned char>& formula, const object* calculation)
        : code(formula), calculation(calculation) {}

    unsigned char find() {
        std::size_t at = 1;
        for (; code[at] != END; at += bytes_of(code[at])) step(at);
        const unsigned char unit = unit_of(stack.back());
        code[0] = clash ? 0 : unit;
        enter(1, at, clash ? AS_SHOWN : WITH_UNIT);
        for (const argument& a : arguments | std::views::reverse)  // those within others last
            enter(a.begin, a.end, a.mixed ? AS_ARGUMENT : WITH_UNIT);
        return code[0];
    }

private:
    struct quantity {
        int halves = 0;  // length to the power of half of this
        bool angle = false;
        bool mixed = false;  // of units that don't fit together
        double constant = std::nan("");
        std::size_t begin = 0;  // of its code
        bool plain() const { return !halves && !angle; }
    };
    struct argument {
        std::size_t begin, end;
        bool mixed;
    };

    void step(std::size_t at) {
        const unsigned char op = code[at];
        if (op == CONSTANT) {
            quantity q{.begin = at};
            std::memcpy(&q.constant, &code[at + 1], sizeof q.constant);
            stack.push_back(q);
        } else if (op == VARIABLE) {
            constexpr int halves[] = {0, 2, 4, 6, 0, 1, 0, 0};
            const std::size_t parent = code[at + 1];
            const object* number =
                parent < calculation->parents.size() ? calculation->parents[parent] : nullptr;
            code[at + 2] = number ? family_of(number->settings.unite) : 0;
            stack.push_back(
                {.halves = halves[code[at + 2]], .angle = code[at + 2] == UNIT_ANGLE, .begin = at});
        } else if (op >= ADD) {
            const quantity b = stack.back();
            stack.pop_back();
            const std::size_t begin = stack.back().begin;
            stack.back() = combine(op, stack.back(), b);
            stack.back().begin = begin;
        } else {
            change(op, at, stack.back());
        }
    }

    void change(unsigned char op, std::size_t at, quantity& q) {
        if (op == NEGATE || op == ABS) {
            q.constant = unary(op, q.constant);
        } else if (op == TO_RADIANS) {
            expect(q, q.angle || q.plain());
            code[at + 1] = !q.angle;
            arguments.push_back({q.begin, at, q.mixed});
            q = {.begin = q.begin};
        } else if (op == FROM_RADIANS) {
            q.angle = true;
        } else if (op == ROOT && !q.angle && q.halves % 2 == 0) {
            q.halves /= 2;
            q.constant = unary(op, q.constant);
        } else {
            // Rounding is about the digits that are shown.
            expect(q, q.plain() || op == SIGN);
            q = {.mixed = q.mixed, .begin = q.begin};
        }
    }

    quantity combine(unsigned char op, const quantity& a, const quantity& b) {
        quantity q{.mixed = a.mixed || b.mixed, .constant = binary(op, a.constant, b.constant)};
        bool fits = true;
        if (op == MULTIPLY || op == DIVIDE) {
            q.halves = op == MULTIPLY ? a.halves + b.halves : a.halves - b.halves;
            // An angle is a length over a length: lengths prevail.
            if (!a.halves && !b.halves) {
                q.angle = a.angle != b.angle;
                fits = op == MULTIPLY ? !(a.angle && b.angle) : a.angle || !b.angle;
            }
        } else if (op == POWER) {
            const double halves = a.halves * b.constant;
            fits = b.plain() && (a.plain() || (!a.angle && halves == std::round(halves) &&
                                               std::abs(halves) < 1000));
            if (fits && a.halves) q.halves = int(halves);
        } else {
            fits = a.halves == b.halves && a.angle == b.angle;
            q.halves = a.halves;
            q.angle = a.angle;
        }
        expect(q, fits);
        return q;
    }

    unsigned char unit_of(const quantity& q) {
        const formula_choices& made_with = calculation->made_with;
        if (q.angle) return make_unit(UNIT_ANGLE, made_with.angle_unit);
        switch (q.halves) {
            case 0:
                return 0;
            case 1:
                return make_unit(UNIT_ROOT, 1);
            case 2:
                return make_unit(UNIT_LENGTH, made_with.length_unit);
            case 4:
                return make_unit(UNIT_AREA, made_with.length_unit);
            case 6:
                return make_unit(UNIT_VOLUME, 1);
        }
        clash = true;
        return 0;
    }

    // What doesn't fit together is a plain number from there on.
    void expect(quantity& q, bool fits) {
        q.mixed |= !fits;
        clash |= q.mixed;
        if (q.mixed) q.halves = 0, q.angle = false;
    }
    void enter(std::size_t begin, std::size_t end, unsigned char which) {
        for (std::size_t at = begin; at < end; at += bytes_of(code[at])) {
            if (code[at] == VARIABLE) code[at + 3] = which;
            if (code[at] == FROM_RADIANS) code[at + 1] = which;
        }
    }

    std::vector<unsigned char>& code;
    const object* calculation;
    std::vector<quantity> stack;
    std::vector<argument> arguments;  // of sin, cos and tan
    bool clash = false;
};

// What is wrong with operands that have no result; a is the only one of a function.
const std::string& fault_of(unsigned char op, double a, double b) {
    switch (op) {
        case ROOT:
            return SqrtofNegstr;
        case ARCSIN:
        case ARCCOS:
            return Biger1ModDivstr;
        case ADD:
        case SUBTRACT:
            return BigMinusBigstr;
        case DIVIDE:
            return b == 0 ? NullDivstr : NonExistentstr;
        case POWER:
            return a == 0 ? ZeroPowerZerostr : NegPowerstr;
        default:
            return NonExistentstr;
    }
}

enum outcome { EVALUATED, UNITS_CHANGED, NO_VALUE };

outcome evaluate(const object* calculation, double& result, const std::string** fault = nullptr) {
    double stack[DEEPEST + 8], *top = stack;  // the first stays empty
    const double angle_unit = angle_factor(calculation);
    result = std::nan("");
    for (const unsigned char* code = &calculation->exe_form[1]; *code != END;) {
        const unsigned char op = *code;
        const auto put = [&](double value, double a, double b = 0) {
            *top = value;
            if (fault && !*fault && std::isnan(value)) *fault = &fault_of(op, a, b);
        };
        if (op >= ADD) {
            --top;
            put(binary(op, top[0], top[1]), top[0], top[1]);
        } else if (op == CONSTANT) {
            std::memcpy(++top, code + 1, sizeof *top);
        } else if (op == VARIABLE) {
            const std::size_t place = code[1];
            const object* number =
                place < calculation->parents.size() ? calculation->parents[place] : nullptr;
            if (!number || number->type->number != TYPE_NUMBER || number->values.empty())
                return NO_VALUE;
            if (family_of(number->settings.unite) != code[2]) return UNITS_CHANGED;
            const valeur& value = number->values[0];
            *++top = value.info.rayon;
            if (is_direction(value))
                *top = std::copysign(std::numeric_limits<double>::infinity(), *top);
            if (code[3])
                *top /= code[3] == AS_ARGUMENT && code[2] == UNIT_ANGLE ? angle_unit
                                                                        : convert_ratio(number);
        } else if (op == FROM_RADIANS) {
            if (code[1]) *top /= angle_unit;
        } else if (op == TO_RADIANS) {
            if (code[1]) *top *= angle_unit;
        } else {
            put(unary(op, *top), *top);
        }
        code += bytes_of(op);
    }
    result = *top;
    return std::isnan(result) ? NO_VALUE : EVALUATED;
}

// How many digits a calculation shows in a unit for each one that its formula gives.
double digits_for_each(const object* calculation, unsigned char unit) {
    const unsigned char own = calculation->exe_form[0];
    if (family_of(unit) == family_of(own)) return unit_factor(own) / unit_factor(unit);
    return calculation->made_with.digits > 0 ? calculation->made_with.digits : 1;
}

}  // namespace

std::string with_plain_signs(std::string_view formula) {
    constexpr std::pair<std::string_view, std::string_view> signs[] = {
        {"÷", "/"},  {"×", "*"},      {"·", "*"},     {"−", "-"},
        {"π", "pi"}, {"\u00A0", " "}, {"\u202F", " "}};
    std::string plain;
    while (!formula.empty()) {
        const auto begins = [&](const auto& sign) { return formula.starts_with(sign.first); };
        const auto sign = std::ranges::find_if(signs, begins);
        const bool found = sign != std::end(signs);
        plain += found ? sign->second : formula.substr(0, 1);
        formula.remove_prefix(found ? sign->first.size() : 1);
    }
    return plain;
}

void cherche_variables_formule_courante(const std::string& formula) {
    calc.variables_formule_courante = {};
    each_word(compact(formula), [](std::string_view word, bool variable) {
        if (variable) calc.variables_formule_courante[word[0] - 'a'] = true;
    });
    calc.nb_variables_formule_courante =
        short(std::ranges::count(calc.variables_formule_courante, true));
}

char nom_variable(short n) {
    const auto& used = calc.variables_formule_courante;
    for (char letter = 'a'; letter <= 'z'; ++letter)
        if (letter != 'x' && used[letter - 'a'] && --n == 0) return letter;
    return used['x' - 'a'] && n == 1 ? 'x' : '\0';
}

std::string letters_in_order(const std::string& expression, std::size_t numbers) {
    cherche_variables_formule_courante(expression);
    std::string letters;
    while (letters.size() < numbers && nom_variable(short(letters.size() + 1)))
        letters += nom_variable(short(letters.size() + 1));
    return letters;
}

bool run_together(std::string_view before, std::string_view added) {
    const std::string head = compact(before), text = head + compact(added);
    if (head.empty() || text.size() == head.size()) return false;
    if (text.substr(head.size()) == "e") return is_digit(head.back());
    const auto spans = [&](std::string_view name) {
        std::size_t at = head.size() - std::min(head.size(), name.size() - 1);
        while (at < head.size() && !std::string_view(text).substr(at).starts_with(name)) ++at;
        return at < head.size();
    };
    return spans("pi") || std::ranges::any_of(functions, spans, &function::name);
}

void copy_formule_in_compilable_formule(const std::string& formula, object* calculation) {
    calc.tirvaObjet = calculation;
    std::array<char, 26> name;
    for (char i = 0; i < 26; ++i) name[i] = char('a' + i);
    if (calculation == &calc.obj_tamp) {
        const dyn_array_object& numbers = build.info->constituents;
        for (std::size_t i = 0; i < numbers.size(); ++i)
            if (numbers[i].part >= 1 && numbers[i].part <= 26)
                name[numbers[i].part - 1] = char('a' + i);
    } else if (calculation->construction == &classe_calculate_2) {
        // A letter keeps its number when the expression changes; a new one has none.
        std::string& letters = calculation->made_with.letters;
        if (letters.empty()) letters = letters_in_order(formula, calculation->parents.size() - 1);
        name.fill('z');
        for (std::size_t i = 0; i < letters.size(); ++i) name[letters[i] - 'a'] = char('a' + i);
    }
    calc.formule_str.clear();
    bool after_variable = false;
    each_word(compact(formula), [&](std::string_view word, bool variable) {
        const std::string renamed(variable ? std::string(1, name[word[0] - 'a']) : word);
        const std::size_t size = calc.formule_str.size(), longest_name = 16;
        const auto end =
            std::string_view(calc.formule_str).substr(size - std::min(size, longest_name));
        if ((variable || after_variable) && run_together(end, renamed)) calc.formule_str += '*';
        calc.formule_str += renamed;
        after_variable = variable;
    });
}

void Conform(std::string& formula) {
    if (lang.pt_decimal == '.') return;
    // Between the arguments of min and max a comma separates, unless there are semicolons.
    struct level {
        bool arguments = false;
        std::vector<std::size_t> commas{};
    };
    std::vector<level> levels(1);
    const auto change = [&](const level& l) {
        for (std::size_t at : l.commas)
            if ((at && is_digit(formula[at - 1])) ||
                (at + 1 < formula.size() && is_digit(formula[at + 1])))
                formula[at] = '.';
    };
    for (std::size_t i = 0; i < formula.size(); ++i) {
        const char c = formula[i];
        if (c == '(') {
            const std::string_view name = std::string_view(formula).substr(i < 3 ? 0 : i - 3, 3);
            levels.push_back({i >= 3 && (name == "min" || name == "max")});
        } else if (c == ')' && levels.size() > 1) {
            if (!levels.back().arguments) change(levels.back());
            levels.pop_back();
        } else if (c == ';') {
            levels.back().arguments = false;
            formula[i] = ',';
        } else if (c == lang.pt_decimal) {
            levels.back().commas.push_back(i);
        }
    }
    for (const level& l : levels)
        if (!l.arguments) change(l);
}

short Calculette(const std::string& formula, short* error) {
    if (error) *error = 0;
    calc.exe_form.clear();
    if (formula.empty()) return FORMULA_EMPTY;
    compiler c(formula, calc.exe_form);
    c.compile();
    if (c.error == FORMULA_GOOD) return FORMULA_GOOD;
    calc.exe_form.clear();
    if (error) *error = short(std::min<std::size_t>(c.place, 0x7FFF));
    return c.error;
}

short fault_in(const std::string& expression) {
    std::string formula = compact(expression);
    Conform(formula);
    const short fault = Calculette(formula, nullptr);
    calc.exe_form.clear();
    return fault;
}

void traiter_unite() {
    calc.unite_formule = unit_search(calc.exe_form, calc.tirvaObjet).find();
}

short compile_formula(object* calculation, const std::string& formula) {
    copy_formule_in_compilable_formule(formula, calculation);
    Conform(calc.formule_str);
    const short fault = Calculette(calc.formule_str, nullptr);
    if (fault == FORMULA_GOOD) traiter_unite();
    calculation->formule_str = formula;
    calculation->exe_form = std::exchange(calc.exe_form, {});
    calc.formule_str.clear();
    return fault;
}

bool rpparse(object* calculation, double& result) {
    outcome found = evaluate(calculation, result);
    if (found == UNITS_CHANGED) {
        const unsigned char former = calculation->exe_form[0];
        const unsigned char unit = unit_search(calculation->exe_form, calculation).find();
        if (calculation->settings.unite == former) calculation->settings.unite = unit;
        found = evaluate(calculation, result);
    }
    const unsigned char unit = calculation->exe_form[0];
    // Files have no word for it.
    if (family_of(unit) == UNIT_ROOT && !calculation->settings.unite &&
        !has_chosen_unit(calculation))
        calculation->settings.unite = unit;
    // The user may have chosen a unit that the formula doesn't lead to.
    if (family_of(unit) != family_of(calculation->settings.unite))
        result *= digits_for_each(calculation, calculation->settings.unite) *
                  convert_ratio(calculation) / unit_factor(unit);
    return found == EVALUATED;
}

bool has_chosen_unit(const object* calculation) {
    return calculation->made_with.digits > 0;
}

void keep_digits(object* calculation, unsigned char former) {
    if (calculation->exe_form.empty()) return;
    const unsigned char unit = calculation->settings.unite;
    double digits = digits_for_each(calculation, former);
    if (family_of(unit) == family_of(former)) digits *= unit_factor(former) / unit_factor(unit);
    if (std::abs(digits - 1) < 1e-12) digits = 1;
    const bool usual = family_of(unit) == family_of(calculation->exe_form[0]);
    calculation->made_with.digits = usual ? 0 : digits;
}

void take_choices(object* calculation, formula_choices choices) {
    calculation->made_with = std::move(choices);
    if (calculation->construction == &classe_calculate_2) calculation->formule_str.clear();
}

formula_choices choices_to_tell(const object* calculation) {
    formula_choices choices = calculation->made_with;
    if (!calculation->exe_form.empty() &&
        family_of(calculation->settings.unite) == family_of(calculation->exe_form[0]))
        choices.digits = 0;
    const object* last = calculation->parents.empty() ? nullptr : calculation->parents.back();
    const TErec* expression = last ? last->text() : nullptr;
    if (!choices.letters.empty() && expression &&
        choices.letters == letters_in_order(expression->text, calculation->parents.size() - 1))
        choices.letters.clear();
    return choices;
}

const std::string& why_no_value(const object* calculation) {
    double result;
    const std::string* fault = nullptr;
    evaluate(calculation, result, &fault);
    return fault ? *fault : NonExistentstr;
}

bool could_be_math_name(std::string_view formula, std::size_t end, char c) {
    end = std::min(end, formula.size());
    const std::string typed = compact(std::string(formula.substr(0, end)) + c);
    const std::size_t last = typed.size() - 1;
    const auto begins_name = [&](std::size_t from) {
        const std::string_view letters = std::string_view(typed).substr(from);
        return std::string_view("pi").starts_with(letters) ||
               std::ranges::any_of(functions,
                                   [&](const function& f) { return f.name.starts_with(letters); });
    };
    for (std::size_t from = last; from > 0 && last - from < 6;)
        if (begins_name(--from)) return true;
    return false;
}

}  // namespace tirva
