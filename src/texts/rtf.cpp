#include "texts/rtf.h"

#include "base/lists.h"
#include "base/palette.h"
#include "base/utf8.h"
#include "rendering/fonts.h"
#include "texts/codes.h"
#include "texts/locale.h"
#include "texts/records.h"

#include <algorithm>
#include <charconv>
#include <functional>
#include <map>
#include <optional>
#include <utility>

namespace tirva {
namespace {

enum { SKIP, TEXT, FONT_TABLE, COLOR_TABLE };  // what the characters of a group are
enum { GREEK = 161, CYRILLIC = 204 };          // character sets of fonts
constexpr int FACE_RAISED = 0x1000, FACE_LOWERED = 0x2000;

struct rtf_style {
    int font = -1;  // its number; -1 the document's own
    int size = 24;  // half points
    int color = 0;  // place in the table
    int face = 0;
    bool operator==(const rtf_style&) const = default;
};

// clang-format off
constexpr std::string_view skipped_groups[] = {
    "author", "buptim", "comment", "creatim", "doccomm", "footer", "footerf", "footerl", "footerr", "footnote", "ftncn",
    "ftnsep", "ftnsepc", "header", "headerf", "headerl", "headerr", "info", "keywords", "operator", "pict", "printim",
    "private1", "pntxta", "pntxtb", "revtim", "rxe", "stylesheet", "subject", "tc", "title", "txe", "xe"};
constexpr struct { std::string_view word; int bit; } faces[] = {
    {"b", FACE_BOLD}, {"i", FACE_ITALIC}, {"u", FACE_UNDERLINE}, {"ul", FACE_UNDERLINE}, {"outl", FACE_OUTLINE},
    {"shad", FACE_SHADOW}, {"strike", FACE_STRIKE}};
constexpr struct { std::string_view word; char32_t character; } characters[] = {
    {"par", '\n'}, {"line", '\n'}, {"tab", '\t'}, {"row", '\n'}, {"nestrow", '\n'}, {"ldblquote", '"'}, {"rdblquote", '"'}, {"lquote", U'‘'},
    {"rquote", U'’'}, {"endash", U'–'}, {"emdash", U'—'}, {"bullet", U'•'}};
constexpr char32_t upper_characters[] =              // bytes 128 to 159
    U"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ";
// clang-format on

// Reads a document and hands on each character of its text with its style.
class rtf_reader {
public:
    void read(std::string_view document,
              const std::function<void(char32_t, const rtf_style&)>& on_character) {
        text = document;
        at = text.find('{');
        sink = on_character;
        while (at < text.size()) {
            const char c = text[at++];
            if (c == '{')
                groups.push_back(groups.empty() ? group() : groups.back());
            else if (c == '}')
                groups.pop_back();
            else if (c == '\\')
                control();
            else if (c != '\r' && c != '\n')
                plain_character();
            if (groups.empty()) return;
        }
    }
    std::string font_name(int font) const {
        auto found = fonts.find(font);
        return found == fonts.end() ? "" : found->second;
    }
    TMCOLOR color_at(int place) const {
        return place >= 0 && place < int(colors.size()) ? colors[place] : NOIR;
    }
    unsigned char align = ALIGN_LEFT;  // of the paragraph being read

private:
    struct group {
        int kind = TEXT;
        rtf_style style;
        int substitutes = 1;  // characters behind one given by its number, for old readers
    };

    std::string_view text;
    std::size_t at = 0;
    std::map<int, std::string> fonts;
    std::map<int, int> scripts;  // of fonts
    std::vector<TMCOLOR> colors;
    int default_font = 0;
    std::vector<group> groups;
    std::function<void(char32_t, const rtf_style&)> sink;
    int font = -1;  // whose name is being read; its number may come first
    bool in_name = false;
    TMCOLOR color = 0;  // being put together
    bool mac = false;   // bytes mean what they meant on older Macs
    int to_skip = 0;    // substitutes still to come
    bool cell_ended = false;
    char32_t first_half = 0;

    char32_t coded(unsigned char byte) const {
        const int script = !groups.empty() && scripts.contains(groups.back().style.font)
                               ? scripts.at(groups.back().style.font)
                               : 0;
        // Windows keeps these letters in the order of their numbers.
        if (script == GREEK && byte >= 0xB8 && byte != 0xBB && byte != 0xBD) return byte + 0x2D0;
        if (script == CYRILLIC && byte >= 0xC0) return byte + 0x350;
        return mac                         ? mac_character(byte)
               : byte >= 128 && byte < 160 ? upper_characters[byte - 128]
                                           : byte;
    }

    // Letters beyond ASCII should be escaped; some programs leave them as UTF-8 or as single bytes.
    void plain_character() {
        const std::size_t start = at - 1, length = _mbclen(text, start);
        at = start + length;
        character(length == 1 ? coded(text[start]) : character_at(text, start));
    }

    void control() {
        const std::size_t start = at;
        while (at < text.size() && text[at] >= 'a' && text[at] <= 'z') ++at;
        if (at == start) return symbol();
        const std::string_view word = text.substr(start, at - start);
        int value = 0;
        auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), value);
        const bool has_value = end != text.data() + at;
        at = end - text.data();
        if (at < text.size() && text[at] == ' ') ++at;
        control_word(word, error == std::errc() ? value : 0, has_value);
    }

    void symbol() {
        const char c = at < text.size() ? text[at++] : '\0';
        int byte = 0;
        switch (c) {
            case '\'':
                std::from_chars(text.data() + at, text.data() + std::min(at + 2, text.size()), byte,
                                16);
                at = std::min(at + 2, text.size());
                return character(coded(byte));
            case '*':
                groups.back().kind = SKIP;
                return;
            case '_':
                return character('-');
            case '~':
                return character(' ');
            case '\r':
                if (at < text.size() && text[at] == '\n') ++at;
                [[fallthrough]];
            case '\n':
                return character('\n');
            case '\\':
            case '{':
            case '}':
                return character(c);
        }
    }

    void control_word(std::string_view word, int value, bool has_value) {
        group& now = groups.back();
        if (word == "fonttbl")
            now.kind = FONT_TABLE;
        else if (word == "colortbl")
            now.kind = COLOR_TABLE;
        else if (contains(skipped_groups, word))
            now.kind = SKIP;
        else if (now.kind == TEXT)
            text_word(now, word, value, has_value);
        else if (now.kind == FONT_TABLE && word == "f")
            font = value;
        else if (now.kind == FONT_TABLE && word == "fcharset")
            scripts[font] = value;
        else if (now.kind == FONT_TABLE && word == "u")
            numbered_character(static_cast<char16_t>(value));
        else if (now.kind == COLOR_TABLE)
            color |= TMCOLOR(value & 0xFF) << (word == "red"     ? 16
                                               : word == "green" ? 8
                                               : word == "blue"  ? 0
                                                                 : 24);
    }

    void text_word(group& now, std::string_view word, int value, bool has_value) {
        rtf_style& style = now.style;
        const bool on = !has_value || value;
        const int level = FACE_RAISED | FACE_LOWERED;
        if (word == "u" && (value < 0 || value > 1))
            return numbered_character(static_cast<char16_t>(value));
        for (const auto& face : faces)
            if (word == face.word) style.face = on ? style.face | face.bit : style.face & ~face.bit;
        if (word == "row" || word == "nestrow") cell_ended = false;
        if (word == "cell" || word == "nestcell") {
            part_cells();
            cell_ended = true;
        }
        for (const auto& named : characters)
            if (word == named.word) character(named.character);
        if (word == "up" || word == "super")
            style.face = (style.face & ~level) | (on ? FACE_RAISED : 0);
        if (word == "dn" || word == "sub")
            style.face = (style.face & ~level) | (on ? FACE_LOWERED : 0);
        if (word == "nosupersub") style.face &= ~level;
        if (word == "ulnone") style.face &= ~FACE_UNDERLINE;
        if (word == "plain") style = {.size = style.size};
        if (word == "f") style.font = value;
        if (word == "fs") style.size = value;
        if (word == "cf") style.color = value;
        if (word == "uc") now.substitutes = std::max(value, 0);
        if (word == "ql" || word == "pard") align = ALIGN_LEFT;
        if (word == "qr") align = ALIGN_RIGHT;
        if (word == "qc") align = ALIGN_CENTRE;
        if (word == "deff") default_font = value;
        if (word == "mac") mac = true;
    }

    void numbered_character(char16_t c) {
        to_skip = 0;
        if (c >= 0xD800 && c < 0xDC00)
            first_half = c;
        else
            character(c >= 0xDC00 && c < 0xE000
                          ? 0x10000 + ((first_half & 0x3FF) << 10) + (c & 0x3FF)
                          : c);
        to_skip = groups.back().substitutes;
    }

    void add_to_text(char32_t c) {
        rtf_style style = groups.back().style;
        if (style.font < 0) style.font = default_font;
        sink(c, style);
    }

    // The last cell of a row has none behind it.
    void part_cells() {
        if (std::exchange(cell_ended, false)) add_to_text('\t');
    }

    void character(char32_t c) {
        if (to_skip > 0) {
            --to_skip;
            return;
        }
        if (my_iscntrl(c) && c != '\t' && c != '\n') return;
        const group& now = groups.back();
        if (now.kind == TEXT) {
            part_cells();
            add_to_text(c);
        }
        if (now.kind == COLOR_TABLE && c == ';') {
            colors.push_back(color & 0xFFFFFF);
            color = 0;
        }
        if (now.kind == FONT_TABLE) read_font_name(c);
    }

    void read_font_name(char32_t c) {
        if (!in_name) {
            if (font < 0) font = fonts.empty() ? 0 : fonts.rbegin()->first + 1;
            fonts[font].clear();
            in_name = true;
        }
        if (c != ';') {
            append_character(fonts[font], c);
            return;
        }
        in_name = false;
        font = -1;
    }
};

void append_rtf_character(char32_t c, std::string& out) {
    if (c == '\\')
        out += "\\'5c";  // two of them before a brace would hide it
    else if (c == '{' || c == '}')
        (out += '\\') += char(c);
    else if (c == '\n')
        out += "\\par ";
    else if (c == '\t')
        out += "\\tab ";
    else if (c >= 0x80 && c < 0x10000)
        out += "\\u" + std::to_string(short(c)) + "?";
    else if (c >= 0x10000)
        for (char32_t half : {0xD800 + ((c - 0x10000) >> 10), 0xDC00 + ((c - 0x10000) & 0x3FF)})
            out += "\\u" + std::to_string(short(half)) + "?";
    else if (c != '\r')
        out += char(c);
}

void append_rtf_text(std::string_view text, std::string& out) {
    for (std::size_t i = 0; i < text.size(); i += _mbclen(text, i))
        append_rtf_character(character_at(text, i), out);
}

template <class Value>
int place_in(std::vector<Value>& table, const Value& value) {
    auto found = std::find(table.begin(), table.end(), value);
    if (found == table.end()) found = table.insert(found, value);
    return found - table.begin();
}

void append_rtf_run(const text_run& run, int font, int color, std::string_view text,
                    std::string& out) {
    out += "{\\f" + std::to_string(font) + "\\fs" + std::to_string(2 * run.style.size) + "\\cf" +
           std::to_string(color);
    constexpr std::pair<int, std::string_view> faces[] = {
        {FACE_BOLD, "\\b"},       {FACE_ITALIC, "\\i"},    {FACE_UNDERLINE, "\\ul"},
        {FACE_OUTLINE, "\\outl"}, {FACE_SHADOW, "\\shad"}, {FACE_STRIKE, "\\strike"}};
    for (auto [bit, word] : faces)
        if (run.style.face & bit) out += word;
    if (run.level) out += run.level > 0 ? "\\super" : "\\sub";
    out += ' ';
    append_rtf_text(text, out);
    out += '}';
}

}  // namespace

std::string rich_text_to_rtf(const rich_text& text, int align) {
    std::vector<std::string> fonts;
    std::vector<TMCOLOR> colors;
    std::string body;
    std::vector<text_run> runs = text.runs;
    if (runs.empty()) runs.push_back({});
    for (std::size_t i = 0; i < runs.size(); i++) {
        std::size_t end = i + 1 < runs.size() ? runs[i + 1].start : text.text.size();
        std::string_view part =
            std::string_view(text.text).substr(runs[i].start, end - runs[i].start);
        append_rtf_run(runs[i], place_in(fonts, tmGetFontName(runs[i].style.font)),
                       place_in(colors, runs[i].style.color) + 1, part, body);
    }
    std::string out = "{\\rtf1\\ansi\\deff0{\\fonttbl";
    for (std::size_t i = 0; i < fonts.size(); i++) {
        out += "{\\f" + std::to_string(i) + " ";
        append_rtf_text(fonts[i], out);
        out += ";}";
    }
    out += "}{\\colortbl;";
    for (TMCOLOR c : colors)
        out += "\\red" + std::to_string(c >> 16 & 255) + "\\green" + std::to_string(c >> 8 & 255) +
               "\\blue" + std::to_string(c & 255) + ";";
    out += align == ALIGN_CENTRE ? "}\\qc " : align == ALIGN_RIGHT ? "}\\qr " : "}";
    return out + body + "}";
}

void append_text(rich_text& to, const rich_text& more) {
    if (more.text.empty()) return;
    if (to.runs.empty() && !to.text.empty()) to.runs.emplace_back();
    for (text_run run : more.runs.empty() ? std::vector<text_run>(1) : more.runs) {
        run.start += int(to.text.size());
        to.runs.push_back(run);
    }
    to.text += more.text;
}

rich_text rich_text_from_rtf(std::string_view rtf) {
    rich_text out;
    rtf_reader reader;
    std::optional<rtf_style> last;
    reader.read(rtf, [&](char32_t c, const rtf_style& style) {
        if (last != style) {
            last = style;
            const int size = std::clamp(style.size / 2, 1, LARGEST_TEXT);
            text_run run{int(out.text.size()),
                         {.font = GetLocalFontIndex(reader.font_name(style.font), size),
                          .size = size,
                          .face = static_cast<unsigned short>(style.face & 0xFFF),
                          .color = reader.color_at(style.color),
                          .charset = 1}};
            run.level = style.face & FACE_RAISED ? 1 : style.face & FACE_LOWERED ? -1 : 0;
            if (out.runs.empty() || out.runs.back().style != run.style ||
                out.runs.back().level != run.level)
                out.runs.push_back(run);
        }
        if (c == '\n')
            out.text += "\r\n";
        else
            append_character(out.text, c);
    });
    return out;
}

unsigned char rtf_alignment(std::string_view rtf) {
    std::optional<unsigned char> first;
    rtf_reader reader;
    reader.read(rtf, [&](char32_t, const rtf_style&) { first = first.value_or(reader.align); });
    return first.value_or(ALIGN_LEFT);
}

std::string rtfConvert(std::string_view rtf, bool styles_only, std::string_view plain) {
    struct style_run {
        std::size_t position;
        rtf_style style;
    };
    std::vector<style_run> runs;
    std::string out;
    std::size_t position = 0;
    rtf_reader reader;
    reader.read(rtf, [&](char32_t c, const rtf_style& style) {
        if (runs.empty() || runs.back().style != style) runs.push_back({position, style});
        position += position < plain.size() ? my_mbclen(plain.substr(position)) : 1;
        if (!styles_only) append_character(out, c);
    });
    if (runs.empty()) return out;
    std::string separator = styles_only ? "" : "\n";
    for (const auto& [start, style] : runs) {
        out += separator + "p: " + std::to_string(start) + ", " + reader.font_name(style.font) +
               ", S: " + std::to_string(style.size / 2) +
               ", C: " + std::to_string(TMCOLORTOINDHEXCOLOR(reader.color_at(style.color))) +
               ", Fa: " + std::to_string(style.face);
        separator = ", ";
    }
    return out + "\n";
}

}  // namespace tirva
