#include "texts/text_view.h"

#include "base/lists.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/labels.h"
#include "figure/object.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "platform/graf_port.h"
#include "platform/system.h"
#include "rendering/layers_state.h"
#include "texts/codes.h"
#include "texts/records.h"
#include "texts/rtf.h"
#include "texts/runs.h"

#include <algorithm>

namespace tirva {
namespace {

constexpr int LEAST_LABEL_WIDTH = 40, NUMBER_ROOM = 23;

// Bytes of values that one text may show. Short ones fit whatever the figure's size; thousands of
// texts that each show a long one would need all memory.
std::size_t most_shown() {
    constexpr std::size_t IN_ALL = 3'000'000, LEAST = 200, MOST = 1 << 16;
    return std::clamp(IN_ALL / ((build.info ? build.info->count : 0) + 1), LEAST, MOST);
}

std::vector<text_reference> find_marks(const std::string& text,
                                       std::vector<insert_object>& included) {
    std::vector<text_reference> marks;
    int length = 0;
    for (std::size_t at = text.find('$'); at != std::string::npos;
         at = text.find('$', at + std::max(length, 1))) {
        unsigned short number = index_object_mark(std::string_view(text).substr(at), length);
        if (length > 4) length = 0;  // marks of 100 and more are ordinary text
        insert_object* named =
            number && length ? search_insert_obj(number, nullptr, included) : nullptr;
        if (named)
            marks.push_back({int(at), length, named});
        else
            length = 0;
    }
    return marks;
}

// The source with values in place of the marks; leaves where they came to stand in values.
rich_text text_with_values(object* obj, std::vector<text_reference>& values) {
    rich_text source = obj->text()->source;
    replaceExponents(source, obj->type && obj->type->number == TYPE_FORMULA);
    if (obj->included.empty()) return source;
    rich_text shown;
    std::size_t at = 0, room = most_shown();
    for (const text_reference& mark : find_marks(source.text, obj->included)) {
        append(shown, source, at, mark.start);
        at = mark.start + mark.length;
        const int start = int(shown.text.size());
        const object* named = mark.included->object;
        const TErec* value = named ? named->text() : nullptr;
        if (value && value->shown.text.size() <= room) {
            room -= value->shown.text.size();
            append_value(shown, *value, run_at(source, mark.start));
        }
        values.push_back({start, int(shown.text.size()) - start, mark.included});
    }
    append(shown, source, at, source.text.size());
    return shown;
}

// Values grow and shrink with their digits; other texts keep the width that the user gave them.
bool frame_follows_text(const TErec& te) {
    return te.style_platform == FRAME_FITS || te.flags & TE_KEEP_FRAME;
}

// The frame that a text is laid out in, figure coordinates: never smaller than 30 x 21.
TMRECT computeTheFrame(const object* obj) {
    const TErec* te = obj->text();
    if (!te) return {};
    int least = LEAST_WIDTH + (obj->type->number == TYPE_NUMBER ? NUMBER_ROOM : 0);
    if (te->style_origin == STYLE_VALUE && te->view)
        least = std::max(least, te->view->width() + 2 * TEXT_MARGIN);
    return {te->pos.h, te->pos.v, te->pos.h + std::max(te->size.width, least),
            te->pos.v + std::max(te->size.height, LEAST_HEIGHT)};
}

void fit_frame(object* obj, TErec& te) {
    const auto before = te.size;
    if (frame_follows_text(te)) {
        te.size = {std::max(te.view->width() + 15, of_text_type(obj) ? 0 : LEAST_LABEL_WIDTH),
                   te.view->height() + 5};
    } else if (te.style_platform == FRAME_FITS_HEIGHT) {
        te.size.height = std::max(te.view->height(), LEAST_HEIGHT);
        te.style_platform = FRAME_STAYS;
    }
    // The corner stays; the place of a name is counted from its centre.
    obj->label_offset.x += te.size.width / 2 - before.width / 2;
    obj->label_offset.y += te.size.height / 2 - before.height / 2;
}

// A frame that the user made for one line holds it when a value grows or letters are wider than
// where it was made, rather than letting its end slip below.
bool must_widen(const object* obj, const TErec& te) {
    if (te.view_width == 0 || te.style_platform != FRAME_STAYS ||
        obj->type->number == TYPE_BUTTON || te.shown.text.find('\n') != std::string::npos)
        return false;
    const TMRECT letter = te.view->range(0, 1);
    const int height = te.view->height(), line = letter.bottom - letter.top;
    return height > te.size.height && height >= 2 * line && 2 * height < 5 * line;
}

void note_boxes(const text_layout& view, const std::vector<text_reference>& values, bool wrapped) {
    for (const text_reference& value : values) {
        TMRECT box = view.range(value.start, value.start + value.length);
        TMPOINT* corners = value.included->inc_obj_box;
        corners[0] = {TEXT_MARGIN + box.left, box.top};
        corners[1] = corners[2] = corners[3] = {TEXT_MARGIN + box.right, box.bottom};
        if (!wrapped || value.length < 2) continue;
        // One that goes on in the next line leaves the words before and behind it out.
        const TMRECT first = view.range(value.start, value.start + 1);
        if (box.bottom <= first.bottom) continue;
        corners[0].x = TEXT_MARGIN + first.left;
        corners[1].y = first.bottom;
        corners[3] = {TEXT_MARGIN + box.left, first.bottom};
        corners[2].x =
            TEXT_MARGIN +
            view.range(view.position({0, box.bottom - 1}), value.start + value.length).right;
    }
}

bool is_heavy(const rich_text& text) {
    return !text.runs.empty() && text.runs[0].style.face & FACE_HEAVY;
}

void refresh(object* obj, std::vector<const object*>& seen) {
    TErec* te = obj ? obj->text() : nullptr;
    if (!te) return;
    if (!obj->included.empty()) {
        if (contains(seen, obj)) return;
        seen.push_back(obj);
        for (const insert_object& included : obj->included) refresh(included.object, seen);
    }
    const bool changed = regenrtfFromFileInfoStringTextIfNec(*te);
    const int width = wrap_width(obj);
    // A number that stands in a text is laid out there alone.
    const bool hidden = obj->display_flags & DISPLAY_IN_TEXT && obj->type->number == TYPE_NUMBER;
    const bool same_lines =
        !changed && (te->view || hidden) && te->view_width == width && te->view_align == te->align;
    if (same_lines && obj->included.empty() && layers.mode_presentation == is_heavy(te->shown))
        return;

    std::vector<text_reference> values;
    rich_text shown = text_with_values(obj, values);
    if (layers.mode_presentation)
        for (text_run& run : shown.runs) run.style.face |= FACE_HEAVY;
    if (same_lines && shown == te->shown) return;
    te->shown = std::move(shown);
    te->view_width = width;
    te->view_align = te->align;
    te->view = nullptr;
    if (hidden || te->shown.text.empty()) return;
    rich_text lines = te->shown;
    for (const text_reference& value : values)
        keep_together(value.included->object, value.start, value.start + value.length, lines);
    te->view = lay_out_for(*te, lines, width);
    if (!te->view) return;
    if (must_widen(obj, *te)) {
        te->view = lay_out_for(*te, te->shown, 0);
        const int former = te->size.width;
        te->size.width = te->view->width() + 15;
        obj->label_offset.x += te->size.width / 2 - former / 2;
    }
    fit_frame(obj, *te);
    note_boxes(*te->view, values, width);
}

}  // namespace

int wrap_width(const object* obj) {
    const TErec& te = *obj->text();
    if (frame_follows_text(te) || te.style_origin == STYLE_VALUE) return 0;
    TMRECT frame = computeTheFrame(obj);
    return frame.right - frame.left - 2 * TEXT_MARGIN;
}

std::shared_ptr<const text_layout> lay_out_for(const TErec& te, const rich_text& words, int width) {
    return sys->layout(words, width,
                       te.align == ALIGN_RIGHT    ? 2
                       : te.align == ALIGN_CENTRE ? 1
                                                  : 0);
}

// An equation may be longer than the line.
void keep_together(const object* value, int start, int end, rich_text& shown) {
    if (is_type(value, TYPE_NUMBER))
        std::replace(shown.text.begin() + start, shown.text.begin() + end, ' ', FIRM_BLANK);
}

void textNeedsRegen(TErec& te) {
    te.regen = true;
}

bool regenrtfFromFileInfoStringTextIfNec(TErec& te) {
    if (!te.regen && te.source_text == te.text && (te.rtf.empty() || !te.source.text.empty()))
        return false;
    te.regen = false;
    te.source_text = te.text;
    std::string text = prepareReplaceExponents(te.text);
    rich_text source;
    if (!te.rtf.empty()) {
        source = rich_text_from_rtf(te.rtf);
        te.rtf.clear();
        if (!source.runs.empty()) te.style = source.runs[0].style;
    }
    // The words of a value may have changed since its styles were stored; those of a text have not.
    if (source.text != text && (source.text.empty() || !(te.flags & TE_PROSE)))
        source = {std::move(text), {{0, te.style, 0}}};
    te.source = std::move(source);
    return true;
}

void refreshAllNeededDatas(object* obj) {
    std::vector<const object*> seen;
    refresh(obj, seen);
}

std::vector<text_reference> ListOfRangesAndObjects(object* obj) {
    TErec* te = obj->text();
    if (!te) return {};
    regenrtfFromFileInfoStringTextIfNec(*te);
    return find_marks(te->source.text, obj->included);
}

void suppObjectFromText(object* text, const object* obj, int place) {
    std::vector<text_reference> marks = ListOfRangesAndObjects(text);
    auto removed = obj ? std::find_if(marks.begin(), marks.end(),
                                      [&](auto& mark) { return mark.included->object == obj; })
                       : marks.begin() + std::clamp(place - 1, 0, int(marks.size()));
    if (removed == marks.end() || (!obj && place < 1)) return;
    TErec& te = *text->text();
    rich_text source;
    std::vector<insert_object> included;
    std::size_t at = 0;
    for (auto mark = marks.begin(); mark != marks.end(); ++mark) {
        append(source, te.source, at, mark->start);
        at = mark->start + mark->length;
        if (mark == removed) continue;
        included.push_back(*mark->included);
        included.back().number = static_cast<unsigned short>(included.size());
        text_run style = run_at(te.source, mark->start);
        style.start = int(source.text.size());
        add_run(source, style);
        source.text += mark_object_str(included.back().number);
    }
    append(source, te.source, at, te.source.text.size());
    te.source = std::move(source);
    text->included = std::move(included);
    te.sel_start = te.sel_end = 0;
    refreshHtext(text);
}

void spell_out_values(object* text, const std::function<bool(const object*)>& leaves) {
    const auto leaving = [&](const insert_object& shown) { return leaves(shown.object); };
    if (!text->text() || std::ranges::none_of(text->included, leaving)) return;
    refreshAllNeededDatas(text);
    TErec& te = *text->text();
    rich_text source;
    std::size_t at = 0;
    for (const text_reference& mark : ListOfRangesAndObjects(text)) {
        if (!leaving(*mark.included)) continue;
        append(source, te.source, at, mark.start);
        at = mark.start + mark.length;
        if (const TErec* value = mark.included->object->text())
            append_value(source, *value, run_at(te.source, mark.start));
    }
    append(source, te.source, at, te.source.text.size());
    te.source = std::move(source);
    std::erase_if(text->included, leaving);
    refreshHtext(text);
}

void refreshHtext(object* obj) {
    TErec& te = *obj->text();
    te.text = te.source_text = te.source.text;
    te.view = nullptr;
    const_obj(obj);
}

std::string prepareReplaceExponents(const std::string& text) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] < 1 || text[i] > 8) {
            out += text[i];
            continue;
        }
        out += {'\\', static_cast<char>('1' + text[i])};
        if (i + 1 == text.size() || text[i + 1] != ' ') out += ' ';
    }
    return out;
}

void replaceExponents(rich_text& text, bool one_digit) {
    if (text.text.find('\\', 1) == std::string::npos)
        return;  // one at the beginning has nothing to stand on
    rich_text out;
    std::size_t start = 0;
    bool raised = false;
    auto copy_to = [&](std::size_t end) { append(out, text, start, end, raised); };
    for (std::size_t i = 1; i < text.text.size(); ++i) {
        const char c = text.text[i];
        if (c != '\\' && !(raised && (c == ' ' || (one_digit && i > start)))) continue;
        copy_to(i);
        raised = c == '\\';
        start = i + raised;
    }
    copy_to(text.text.size());
    text = std::move(out);
}

std::string replaceExponentsString(std::string text) {
    for (std::size_t at = text.find('\\', 1); at != std::string::npos && at + 1 < text.size();
         at = text.find('\\', 1)) {
        const char* power = text[at + 1] == '2' ? "²" : text[at + 1] == '3' ? "³" : nullptr;
        if (!power || text[0] == '\\') break;
        text.replace(at, 2, power);
    }
    return text;
}

}  // namespace tirva
