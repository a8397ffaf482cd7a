#include "files/clipboard.h"

#include "base/interface_text.h"
#include "base/lists.h"
#include "base/strings.h"
#include "editing/deletion.h"
#include "editing/session.h"
#include "editing/session_steps.h"
#include "editing/undo.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/state.h"
#include "files/copied_objects.h"
#include "files/picture.h"
#include "files/state.h"
#include "platform/alerts.h"
#include "platform/figure_view.h"
#include "platform/system.h"
#include "texts/records.h"
#include "texts/rtf.h"
#include "texts/text_view.h"

#include <new>

namespace tirva {

namespace {

constexpr int PASTE_STEP = 5;  // pixels

// One paragraph for each text. Empty when anything else is selected.
rich_text _represent_selection_as_text() {
    rich_text all;
    std::vector<const object*> done;
    for (const picked& p : *build.info->selection) {
        constexpr int types[] = {TYPE_TEXT, TYPE_NUMBER, TYPE_PROPERTY, TYPE_EQUATION};
        if (!contains(types, p.obj->type->number) || !p.obj->text()) return {};
        if (contains(done, p.obj)) continue;  // a text is selected part by part
        if (!done.empty()) all.text += "\r\n";
        done.push_back(p.obj);
        refreshAllNeededDatas(p.obj);
        append_text(all, p.obj->text()->shown);
    }
    return all;
}

std::string _represent_selection_as_table() {
    std::string cells;
    for (const picked& p : *build.info->selection) {
        if (p.obj->type->number != TYPE_TABLE || !p.obj->text()) continue;
        for (const std::vector<std::string>& row : p.obj->text()->rows) {
            for (const std::string& cell : row)
                cells += (&cell == row.data() ? "" : "\t") + replaceExponents(cell);
            cells += '\n';
        }
    }
    return cells;
}

// None when there is no memory for them.
std::optional<std::string> selected_objects() {
    try {
        return selection_to_records();
    } catch (const std::bad_alloc&) {
        return {};
    }
}

}  // namespace

bool copy(const std::optional<TMRECT>& area) {
    const auto records = selected_objects();
    std::vector<flavour> flavours{{FLAVOUR_OBJECTS, records.value_or("")}};
    if (const auto picture = figure_picture(windows.FrontHwnd, area)) {
        flavours.push_back({FLAVOUR_PNG, picture->encoded("png")});
        flavours.push_back({FLAVOUR_TIFF, picture_as_tiff(*picture)});
    }
    const rich_text words = _represent_selection_as_text();
    if (!words.text.empty()) flavours.push_back({FLAVOUR_RTF, rich_text_to_rtf(words)});
    std::string plain = words.text + _represent_selection_as_table();  // one of them at most
    std::erase(plain, '\r');
    flavours.push_back({FLAVOUR_TEXT, std::move(plain)});
    std::erase_if(flavours, [](const flavour& f) { return f.bytes.empty(); });

    if (!sys->AddDataToPasteboard(flavours) || !records) {
        ShowMessage(not_copy_str);
        return false;
    }
    files.paste_offset = 0;
    return true;
}

void cut(const std::optional<TMRECT>& area) {
    if (!copy(area) || !selection_can_be_deleted()) return;
    MaJ_UNDO();
    supp_select_object();
    save_file_step_session(build.info, STEP_DELETE);
}

void paste() {
    const auto records = sys->GetDataFromPasteboard(FLAVOUR_OBJECTS);
    if (!records || !paste_records(*records, files.paste_offset + PASTE_STEP)) return;
    files.paste_offset += PASTE_STEP;
    windows.FrontHwnd->InvalidateRect(nullptr);
}

}  // namespace tirva
