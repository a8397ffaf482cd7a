// Opening and closing the box, its rules, and how its words get into the object.
#include "interaction/text_editor.h"

#include "base/lists.h"
#include "base/numbers.h"
#include "base/palette.h"
#include "base/screen.h"
#include "base/strings.h"
#include "base/utf8.h"
#include "editing/changes.h"
#include "editing/drag_state.h"
#include "editing/redraw.h"
#include "editing/session.h"
#include "editing/session_steps.h"
#include "editing/text_entry.h"
#include "editing/traces.h"
#include "figure/codes.h"
#include "figure/compute.h"
#include "figure/labels.h"
#include "figure/object_type.h"
#include "figure/registry.h"
#include "figure/store.h"
#include "figure/unit_factors.h"
#include "interaction/font_panel.h"
#include "interaction/long_way.h"
#include "interaction/number_entry.h"
#include "measures/entry_rules.h"
#include "measures/formulas.h"
#include "measures/units.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/figure_view.h"
#include "platform/messages.h"
#include "platform/system.h"
#include "rendering/layers.h"
#include "texts/codes.h"
#include "texts/naming.h"
#include "texts/records.h"
#include "texts/rtf.h"
#include "texts/runs.h"
#include "texts/state.h"
#include "texts/text_view.h"
#include "tools/filters.h"
#include "tools/included_numbers.h"

#include <algorithm>

namespace tirva {
namespace {

constexpr std::size_t LONGEST_TEXT = 1 << 16, LONGEST_NUMBER = 40;  // bytes

int characters(std::string_view text) {
    return int(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
}

void show_figure_anew() {
    show_anew();
}

// A point or comma typed alone is the decimal separator, whichever the keyboard has.
std::string as_digits(std::string letters) {
    letters = with_plain_signs(letters);
    if (letters.size() > 1) letters = without_thousands(letters);
    for (char& c : letters) c = c == '.' || c == ',' ? lang.pt_decimal : c == 'e' ? 'E' : c;
    return letters;
}

}  // namespace

TirvaTextEditor* open_editing_box() {
    return dynamic_cast<TirvaTextEditor*>(windows.texteditwindow);
}

void editing_box_menu(TMPOINT where) {
    enum { FONT = 1, CLEAR, SELECT_ALL };  // the others are their messages
    const Draft& words = open_editing_box()->content();
    const bool selected = words.start() < words.end();
    const int chosen = my_trackpopupmenu({{.id = WM_CUT, .text = cutstr, .enabled = selected},
                                          {.id = WM_COPY, .text = copystr, .enabled = selected},
                                          {.id = WM_PASTE, .text = pastestr},
                                          {.id = CLEAR, .text = erasestr, .enabled = selected},
                                          {.id = SELECT_ALL, .text = selectallstr},
                                          {.separator = true},
                                          {.id = FONT, .text = choosefontstr}},
                                         where);
    TirvaTextEditor* box = open_editing_box();
    if (!box || !chosen) return;
    if (chosen == FONT)
        show_font_panel();
    else if (chosen == CLEAR)
        box->type("");
    else if (chosen == SELECT_ALL)
        box->selectAll();
    else
        box->sendMessage(unsigned(chosen), 0, 0);
}

TirvaTextEditor::~TirvaTextEditor() {
    if (windows.texteditwindow == this) windows.texteditwindow = nullptr;
}

std::intptr_t TirvaTextEditor::sendMessage(unsigned message, std::intptr_t wparam,
                                           std::intptr_t lparam) {
    if (message == WM_TEXT_SHOW && wparam) enterObjectEdit(reinterpret_cast<object*>(lparam));
    if (!attachedObject) return 0;
    auto* range = reinterpret_cast<int*>(lparam);
    switch (message) {
        case WM_TEXT_SHOW:
            return !wparam && close();
        case WM_TEXT_POINT:
            take_click(*reinterpret_cast<const TMPOINT*>(lparam));
            break;
        case WM_USER:
            follow_figure();
            break;
        case WM_CHAR:
            if (wparam == CHAR_OBJECT) return insertObjectInText(reinterpret_cast<object*>(lparam));
            return (wparam == '0' && type("0")) || (wparam == '@' && type(""));
        case EM_REPLACESEL:
            return type(reinterpret_cast<const char*>(lparam));
        case WM_COPY:
        case WM_CUT:
            copy_selection();
            return message == WM_CUT && type("");
        case WM_PASTE:
            pasteRTFText();
            break;
        case EM_EXGETSEL:
            range[0] = draft.start(), range[1] = draft.end();
            break;
        case EM_EXSETSEL:
            setSelectedRange(range[0], range[1]);
            break;
        case EM_SETMODIFY:
            restyle(
                [=](text_run& run) { run.style.size = scaled_size(run.style.size, lparam / 1e8); });
            break;
        case EM_SETBKGNDCOLOR:
            background = COLORREF2TMCOLOR(std::uint32_t(lparam));
            redisplay();
            break;
    }
    return 0;
}

// Opening and closing.

void TirvaTextEditor::enterObjectEdit(object* obj) {
    attachedObject = obj;
    kind = kind_of_box(obj);
    TErec& te = *obj->text();
    corner.reset();
    // The record was put over its place in the text for this box alone.
    if (kind == BOX_NUMBER && obj->display_flags & DISPLAY_IN_TEXT) {
        corner = {te.pos.h - TEXT_MARGIN, te.pos.v};
        te.pos = {to_int(obj->values[0].h), to_int(obj->values[0].v)};
    }
    load();
    original = stored;
    lasting = false;
    drag.typed.goes_on = false;
    const bool roomy = layout && te.size.height > layout->height();
    least_height = roomy || is_type(obj, TYPE_BUTTON) ? te.size.height : 0;
    setSelectedRange(te.sel_start, te.sel_end);
}

// True when the figure is no longer as the box found it.
bool TirvaTextEditor::close() {
    object* obj = std::exchange(attachedObject, nullptr);
    bool changed = step.is_recorded();
    if (obj == build.info->active_text && obj->text()) {  // else it was deleted
        TErec& te = *obj->text();
        const bool as_found = te.text == original.te.text &&
                              (te.text.empty() || (te.source.runs == original.te.source.runs &&
                                                   te.style == original.te.style));
        if (changed && !lasting && as_found) {
            te = std::move(original.te);
            obj->label_offset = original.label_offset;
            changed = !step.take_back();
        }
        Calc_Areas_For_Included_Text(obj);
        te.sel_start = draft.start(), te.sel_end = draft.end();
    }
    step = {};
    draft = {};
    original = stored = {};
    layout = nullptr;
    close_font_panel();
    redisplay();
    show_figure_anew();
    return changed;
}

TirvaTextEditor::record TirvaTextEditor::as_it_is() const {
    const object& obj = *attachedObject;
    record now{*obj.text(),
               {},
               obj.label_offset,
               kind == BOX_NUMBER ? obj.values[0].info.rayon : 0,
               obj.settings.nbre_decimales,
               obj.display_flags};
    for (const insert_object& shown : obj.included) now.values.push_back(shown.object);
    return now;
}

void TirvaTextEditor::load() {
    const TErec& te = *attachedObject->text();
    refreshAllNeededDatas(attachedObject);
    if (kind == BOX_NUMBER) {
        const std::string digits = te.text.substr(0, length_of_number(te.text));
        draft = Draft(digits, te.style);
    } else {
        draft = Draft(attachedObject);
    }
    note_stored();
    lay_out();
}

void TirvaTextEditor::note_stored() {
    const TErec& te = *attachedObject->text();
    stored = as_it_is();
    const std::size_t digits = kind == BOX_NUMBER ? length_of_number(te.text) : 0;
    unit = {};
    if (digits) append(unit, prepareReplaceExponents(te.text.substr(digits)), {0, te.style, 0});
    replaceExponents(unit);
}

// With what isn't stored: the point of "3.", a style for the next letters.
void TirvaTextEditor::take_up(const Draft& was) {
    if (was.values() == draft.values()) draft = was;
    lay_out();
    setSelectedRange(was.anchor(), was.caret());
}

void TirvaTextEditor::follow_figure() {
    if (!attachedObject) return;
    const TErec& te = *attachedObject->text();
    const bool same =
        te.text == stored.te.text && te.style == stored.te.style && te.align == stored.te.align &&
        (kind == BOX_NUMBER || te.source.runs == stored.te.source.runs) &&
        std::ranges::equal(attachedObject->included, stored.values, {}, &insert_object::object);
    if (same) {
        for (object* value : draft.values()) refreshAllNeededDatas(value);
        if (draft.values().empty() || displayed() == laid_out) return;
        lay_out();
        return redisplay();
    }
    const int anchor = draft.anchor(), caret = draft.caret();
    lasting = true;
    load();
    original = stored;
    setSelectedRange(anchor, caret);
}

// What is accepted.

bool TirvaTextEditor::shouldChangeText(const Draft& changed) const {
    const bool grows = changed.size() > draft.size();
    if (kind == BOX_NUMBER) return !grows || changed.text().size() <= LONGEST_NUMBER;
    if (kind == BOX_FORMULA) return !grows || characters(changed.text()) <= LONGEST_FORMULA;
    const std::size_t longest = of_text_type(attachedObject) ? LONGEST_TEXT : LONGEST_NAME;
    return (!grows ||
            (changed.text().size() <= longest && changed.values().size() <= Draft::MOST_VALUES)) &&
           changed.reads_back();
}

bool TirvaTextEditor::change_to(Draft changed) {
    if (!shouldChangeText(changed)) return false;
    draft = std::move(changed);
    didChangeText();
    show_caret();
    return true;
}

bool TirvaTextEditor::type(std::string_view letters) {
    rich_text typed;
    append(typed, letters, {});
    std::string clean = typable(typed, is_type(attachedObject, TYPE_TEXT)).text;
    if (clean.empty() && (!letters.empty() || draft.start() == draft.end())) return false;
    if (kind == BOX_NUMBER) clean = as_digits(clean);
    if (kind == BOX_FORMULA) clean = with_plain_signs(clean);
    if (kind == BOX_FORMULA && !clean.empty()) {
        const int place = characters(std::string_view(draft.text()).substr(0, draft.start()));
        if (_must_insert_multiply_Mac(draft.text(), place, character_at(clean, 0)))
            clean.insert(0, "*");
    }
    Draft changed = draft;
    changed.replace(clean);
    if (kind != BOX_NUMBER) return change_to(std::move(changed));
    if (letters.empty() || begins_a_number(changed.text())) return change_to(regrouped(changed));
    app->displayHelp(number_takes_str);
    return false;
}

void TirvaTextEditor::press_return() {
    if (is_type(attachedObject, TYPE_TEXT)) {
        type("\n");
        return;
    }
    change_active_text(nullptr);
    filtre_select(build.default_const);
}

void TirvaTextEditor::erase(motion by, bool forward) {
    const int anchor = draft.anchor(), caret = draft.caret();
    if (anchor == caret) {
        draft.select(caret, reached(by, forward).byte);
        // A value shows that it is about to go.
        if (by == LETTER && draft.start() < draft.end() &&
            draft.text()[draft.start()] == Draft::VALUE_SIGN)
            return setSelectedRange(caret, draft.caret());
    }
    if (!type("")) draft.select(anchor, caret);
}

void TirvaTextEditor::stepperDoIncrement(int direction) {
    drag.typed.goes_on = false;
    if (kind == BOX_NUMBER && draft.text().find('E') == std::string::npos)
        change_to(stepped(draft, direction));
}

bool TirvaTextEditor::insertObjectInText(object* value) {
    if (!value || !value->text() || !is_type(attachedObject, TYPE_TEXT) ||
        depends_on(value, attachedObject))
        return false;
    refreshAllNeededDatas(value);
    Draft changed = draft;
    changed.insert_value(value);
    return change_to(std::move(changed));
}

// The clipboard.

void TirvaTextEditor::copy_selection() const {
    if (draft.start() == draft.end()) return;
    const rich_text words = draft.shown(draft.start(), draft.end());
    std::string plain = words.text;
    std::erase(plain, '\r');
    copied_text& copied = textedit.copied;
    copied = {rich_text_to_rtf(words), draft.part(draft.start(), draft.end()), {}};
    auto value = draft.values().begin();
    for (int at = 0; at < draft.end(); ++at) {
        if (draft.text()[at] != Draft::VALUE_SIGN) continue;
        const object* shown = *value++;
        if (at >= draft.start())
            copied.values.push_back(
                {shown->identity, shown->display_flags, draft.shown(at, at + 1)});
    }
    if (!sys->AddDataToPasteboard({{FLAVOUR_RTF, copied.rtf}, {FLAVOUR_TEXT, plain}})) sys->beep();
}

// Values that the figure still has go on following it.
bool TirvaTextEditor::paste_own() {
    const copied_text& copied = textedit.copied;
    rich_text words;
    std::vector<object*> values;
    std::size_t at = 0;
    for (const copied_text::value& value : copied.values) {
        const std::size_t sign = copied.letters.text.find(Draft::VALUE_SIGN, at);
        append(words, copied.letters, at, sign);
        at = sign + 1;
        object* shown = with_identity(value.identity);
        if (!shown || !shown->text() || depends_on(shown, attachedObject) ||
            parts_a_macro(shown, attachedObject)) {
            append(words, value.words, 0, value.words.text.size());
            continue;
        }
        append(words, copied.letters, sign, at);
        values.push_back(shown);
    }
    append(words, copied.letters, at, copied.letters.text.size());
    Draft changed = draft;
    changed.replace(words, values);
    if (!change_to(std::move(changed))) return false;
    for (const copied_text::value& value : copied.values)  // one that was cut may stand by itself
        if (object* shown = with_identity(value.identity); contains(values, shown))
            shown->display_flags |= value.display_flags & (DISPLAY_IN_TEXT | DISPLAY_HAS_TEXT);
    return true;
}

void TirvaTextEditor::pasteRTFText() {
    const auto rtf = sys->GetDataFromPasteboard(FLAVOUR_RTF);
    if (is_type(attachedObject, TYPE_TEXT) && !textedit.copied.values.empty() &&
        rtf == textedit.copied.rtf && paste_own())
        return;
    const rich_text words =
        typable(rich_text_from_rtf(rtf.value_or("")), is_type(attachedObject, TYPE_TEXT));
    bool taken = false;
    if (words.text.empty()) {
        const std::string plain = sys->GetDataFromPasteboard(FLAVOUR_TEXT).value_or("");
        taken = !plain.empty() && type(plain);
    } else if (kind != BOX_RICH) {
        taken = type(words.text);
    } else {
        Draft changed = draft;
        changed.replace(words);
        taken = change_to(std::move(changed));
    }
    if (!taken) sys->beep();
}

// Styles.

void TirvaTextEditor::restyle(const Draft::restyling& change) {
    const rich_text before = draft.shown(0, draft.size());
    if (kind == BOX_RICH)
        draft.restyle(change);
    else
        draft.restyle_all(change);
    if (draft.shown(0, draft.size()) != before) return didChangeText();
    lay_out();
    update_font_panel();
    redisplay();
}

void TirvaTextEditor::changeSubscripting(int level) {
    if (takes_scripts())
        restyle([=](text_run& run) { run.level = static_cast<signed char>(level); });
}

void TirvaTextEditor::changeTextColor(TMCOLOR color) {
    // Other programs take pure white for no colour at all.
    restyle([=](text_run& run) { run.style.color = color == BLANC ? 0xFEFEFE : color; });
}

void TirvaTextEditor::changeFrameColor(TMCOLOR color, bool fill) {
    object* obj = attachedObject;
    change_frame();
    const bool text = of_text_type(obj);
    if (!text && !obj->label_settings) obj->label_settings = newlabelsettings();
    if (fill)
        fill_text(obj, color);
    else if (text)
        set_color_of(obj, color);
    else
        obj->label_settings->Color = color;
    background = ground_of_text(obj);
    redisplay();
}

// Into the object.

// The frame of a new text is a change only with the words in it.
void TirvaTextEditor::change_frame() {
    if (original.te.text.empty()) return;
    step.record();
    lasting = true;
}

void TirvaTextEditor::didChangeText() {
    step.record();
    column = caret_line = -1;
    picked_by = LETTER;
    textToObject();
    note_stored();
    lay_out();
    selfResize();
    update_font_panel();
    redisplay();
}

void TirvaTextEditor::textToObject() {
    object* obj = attachedObject;
    const before_a_trace before;
    if (kind == BOX_NUMBER)
        store_number();
    else
        store_letters();
    if (kind == BOX_RICH) {
        if (first_associated_text_to_number(obj)) show_figure_anew();
        return;
    }
    if (kind == BOX_FORMULA) values_changed({obj});
    before.draw_marked_object();
    show_figure_anew();
    save_file_step_session(build.info, STEP_NUMBER);
}

void TirvaTextEditor::store_letters() {
    object* obj = attachedObject;
    TErec& te = *obj->text();
    te.source = draft.source(obj->included);
    te.text = te.source_text = te.source.text;
    if (!te.source.runs.empty()) te.style = te.source.runs[0].style;
    te.view = nullptr;
    if (!is_type(obj, TYPE_TEXT) && !is_type(obj, TYPE_BUTTON)) te.style_platform = FRAME_FITS;
    if (!wrap_width(obj)) FormatNameRect(obj);
    if (draft.values() == stored.values) return;
    lasting = true;
    for (object* value : stored.values) release_number(value, obj);
    parents_changed();
}

// While the box holds no number the object is as it was found.
void TirvaTextEditor::store_number() {
    object* obj = attachedObject;
    object* changes = obj->construction == &classe_equation ? obj->parents[0] : obj;
    const typed_way way(changes);
    TErec& te = *obj->text();
    te.style = draft.style().style;
    te.source = {};
    textNeedsRegen(te);
    obj->settings.nbre_decimales = original.decimals;
    obj->display_flags = original.display_flags;
    const std::string& was = original.te.text;
    const auto number = whole_number(draft.text());
    const bool is_new = number && number != whole_number(was.substr(0, length_of_number(was)));
    if (is_new) type_number(obj, *number);
    if (changes != obj) {
        if (!is_new && lasting) move_point_par_coord(obj, original.value / convert_ratio(obj));
        way.compute();
        values_changed({changes});
        lasting |= obj->values[0].info.rayon != original.value;
        return;
    }
    if (!is_new) te.text = was, obj->values[0].info.rayon = original.value;
    FormatNameRect(obj);
    way.compute();
    values_changed({changes});
}

}  // namespace tirva
