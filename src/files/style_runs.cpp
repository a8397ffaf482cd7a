#include "files/style_runs.h"

#include "base/palette.h"
#include "base/utf8.h"
#include "figure/codes.h"
#include "figure/file_codes.h"
#include "figure/labels.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "files/object_writer.h"
#include "rendering/fonts.h"
#include "texts/codes.h"
#include "texts/locale.h"
#include "texts/records.h"
#include "texts/rtf.h"
#include "texts/text_view.h"

#include <algorithm>
#include <charconv>

namespace tirva {

namespace {

constexpr std::string_view escaped_cr = "\\'0d", escaped_lf = "\\'0a";

bool same_style(const car_info& a, const car_info& b) {
    return a.font == b.font && a.size == b.size && a.face == b.face && a.color == b.color;
}

bool in_palette(TMCOLOR color) {
    return INDHEXCOLORTOTMCOLOR(TMCOLORTOCLOSESTINDEXCOLOR(color)) == color;
}

// The entry tells all there is to tell: one style, a colour of the palette, plain letters.
bool entry_is_enough(const object* obj, const TErec& text) {
    const std::vector<text_run>& runs = text.source.runs;
    bool plain = runs.empty() ||
                 (runs.size() == 1 && runs[0].level == 0 && same_style(runs[0].style, text.style));
    bool letters_kept = !of_text_type(obj) || obj->type->number == TYPE_PROPERTY ||
                        PoorTextForPC(text.source.text) == text.source.text;
    return plain && letters_kept && in_palette(text.style.color);
}

// Those of a number, its unit too, and of a table's cells are made from values. They have the rich
// form for its style alone.
std::string letters_of_value(const TErec& text) {
    std::string letters = text.rows.empty() || text.rows[0].empty() ? text.text : text.rows[0][0];
    nombre_fromLang2US(letters);
    return letters.empty() ? "0" : prepareReplaceExponents(letters);
}

// Marks count on in the order they stand, as the record lists the objects shown.
rich_text as_in_files(const object* obj, rich_text text) {
    int count = 0;
    text.text = coordsep_fromLang2US(std::move(text.text), obj->included);
    for (std::size_t i = text.text.find('$'); i != std::string::npos; i = text.text.find('$', i)) {
        int length = 0;
        if (is_insert_object(std::string_view(text.text).substr(i), obj->included, length)) {
            std::string mark = mark_object_str(++count);
            text.text.replace(i, length, mark);
            for (text_run& run : text.runs)
                if (run.start > int(i)) run.start += int(mark.size()) - length;
            length = mark.size();
        }
        i += std::max(length, 1);
    }
    return text;
}

struct style_entry {
    int position = 0;  // in the text of the program that wrote it
    car_info style;
};

style_entry read_entry(text_cursor& in) {
    style_entry entry;
    entry.position = in.number();
    in.skip_blanks();
    std::string name(in.word(",\r\n"));
    entry.style.size = in.number();
    entry.style.color = reading.file_version == VERSION_CURRENT ? INDHEXCOLORTOTMCOLOR(in.number())
                                                                : INDCOLOR16TOTMCOLOR(in.number());
    entry.style.face = in.number();
    if (entry.style.size == 0) entry.style.size = 12;
    if (reading.file_version != VERSION_CURRENT)
        entry.style.size = Device2PointSize(entry.style.size);
    entry.style.size = std::clamp(entry.style.size, 1, 1000);
    entry.style.font = GetLocalFontIndex(name, entry.style.size);
    entry.style.charset = 1;
    return entry;
}

// Positions count characters. Programs that ended lines with one character left out the other.
int byte_position(const std::string& text, int position) {
    bool short_ends = reading.file_OS == OS_WINDOWS ||
                      (reading.file_OS == OS_MAC && reading.file_version == VERSION_OLD_TEXT);
    std::size_t at = 0;
    for (int i = 0; i < position && at < text.size(); i++) {
        if (short_ends && text[at] == '\n') position++;
        at += _mbclen(text, at);
    }
    return at;
}

// Other programs tell the style of each part by an entry.
void apply_entries(const std::vector<style_entry>& entries, TErec& text) {
    regenrtfFromFileInfoStringTextIfNec(text);
    text.source.runs.clear();
    text.view = nullptr;
    for (const style_entry& entry : entries) {
        text_run run{byte_position(text.source.text, entry.position), entry.style, 0};
        if (entry.style.face & 0x1000)
            run.level = 1;
        else if (entry.style.face & 0x2000)
            run.level = -1;
        run.style.face &= 0xFFF;
        if (run.start < int(text.source.text.size()) &&
            (text.source.runs.empty() || run.start > text.source.runs.back().start))
            text.source.runs.push_back(run);
    }
    if (text.source.runs.empty()) return;
    text.source.runs[0].start = 0;
    text.style = text.source.runs[0].style;
}

// How long the group is that an RTF text begins with, 0 when it doesn't end.
std::size_t group_length(std::string_view rtf) {
    int depth = 0;
    for (std::size_t i = 0; i < rtf.size(); i++) {
        if (i > 0 && rtf[i - 1] == '\\') continue;
        if (rtf[i] == '{') depth++;
        if (rtf[i] == '}' && --depth == 0) return i + 1;
    }
    return 0;
}

// The package holds an RTF text, with its line ends as they are, between other data.
std::string rtf_of_package(text_cursor& in) {
    std::size_t size = 0;
    std::from_chars(in.rest().data(), in.rest().data() + std::min<std::size_t>(8, in.rest().size()),
                    size, 16);
    in.at = std::min(in.at + 8, in.text.size());
    std::string bytes;
    for (; bytes.size() + 4 < size; in.at += 2) {
        int byte = 0;
        std::string_view pair = in.rest().substr(0, 2);
        if (pair.size() < 2 ||
            std::from_chars(pair.data(), pair.data() + 2, byte, 16).ptr != pair.data() + 2)
            break;
        bytes += char(byte);
    }
    bytes.erase(0, bytes.find("{\\rtf"));
    return bytes.substr(0, group_length(bytes));
}

}  // namespace

void _append_rtf_info(std::string_view rtf, std::string& out) {
    std::string offsets = "{";
    for (std::size_t i = 0; i < rtf.size(); i++) {
        if (rtf[i] != '\r' && rtf[i] != '\n') {
            out += rtf[i];
            continue;
        }
        out += rtf[i] == '\r' ? escaped_cr : escaped_lf;
        offsets += std::to_string(i) + ",";
    }
    if (offsets.size() > 1) offsets.pop_back();
    out += offsets + "}";
}

std::string _read_rtf(text_cursor& in) {
    text_cursor line = in;  // line ends are escaped inside
    std::string_view written = line.line();
    written = written.substr(0, group_length(written));
    if (written.empty()) return {};
    in.at += written.size();

    std::string rtf;
    if (!in.take("{")) return std::string(written);
    std::size_t at = 0;
    while (in.peek() >= '0' && in.peek() <= '9') {  // the offsets of escaped line ends
        std::size_t next = in.number();
        in.take(",");
        if (next < rtf.size() || next - rtf.size() > written.size() - at) break;
        std::size_t before = next - rtf.size();
        rtf += written.substr(at, before);
        at += before;
        std::string_view escape = written.substr(at, 4);
        if (escape != escaped_cr && escape != escaped_lf) break;
        rtf += escape == escaped_cr ? '\r' : '\n';
        at += 4;
    }
    rtf += written.substr(at);
    in.word("}");
    in.take("}");
    return rtf;
}

void write_run_info(const object* obj, TErec& text, std::string& out) {
    const car_info& style = text.style;
    out += "p: 0, " + tmGetFontName(style.font) + ", S: " + std::to_string(style.size);
    out += " C: " + std::to_string(TMCOLORTOCLOSESTINDEXCOLOR(style.color)) +
           " Fa: " + std::to_string(style.face);
    if (is_type(obj, TYPE_NUMBER) || is_type(obj, TYPE_TABLE)) {
        if (!in_palette(style.color))
            _append_rtf_info(rich_text_to_rtf({letters_of_value(text), {{0, style, 0}}}), out);
        return;
    }
    if (text.regen) refreshAllNeededDatas(const_cast<object*>(obj));
    regenrtfFromFileInfoStringTextIfNec(text);
    const int align = obj->type->number == TYPE_TEXT ? text.align : 0;  // buttons are all centred
    if (text.source.text.empty() || (!align && entry_is_enough(obj, text))) return;
    _append_rtf_info(rich_text_to_rtf(as_in_files(obj, text.source), align), out);
}

void read_run_info(text_cursor& in, TErec& text) {
    text_cursor next = in;
    next.skip("\r\n");
    if (next.begins("p:")) in = next;
    std::vector<style_entry> entries;
    while (in.begins("p:")) {
        entries.push_back(read_entry(in));
        if (in.peek() == '{' || in.begins("rtfd")) break;
        std::size_t end = in.at;
        in.skip(", \r\n");
        if (!in.begins("p:")) in.at = end;
    }
    if (!entries.empty())
        text.style = entries[0].style;
    else if (text.style.size == 0)
        text.style = {.font = GetLocalFontIndex("Arial", 12), .size = 12, .charset = 1};
    text.style.face &= 0xFFF;
    text.style_origin = STYLE_RUNS;
    if (!reading.file_OS_MAC) text.style_platform = FRAME_FITS_HEIGHT;

    std::string rtf;
    if (in.take("rtfd")) {
        rtf = rtf_of_package(in);
    } else if (std::size_t at = in.text.find_first_of("{\r\n", in.at);
               at != std::string_view::npos && in.text.substr(at).starts_with("{\\rtf")) {
        in.at = at;
        rtf = _read_rtf(in);
    }
    if (!rtf.empty()) {
        if (text.align == ALIGN_LEFT) text.align = rtf_alignment(rtf);
        text.rtf = std::move(rtf);
        text.style_origin = STYLE_RTF;
        textNeedsRegen(text);
    } else if (!reading.file_OS_MAC) {
        apply_entries(entries, text);
    }
}

}  // namespace tirva
