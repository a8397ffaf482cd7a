// Cut, copy and paste, between figures and to other programs.
#include "files/clipboard.h"

#include "app/document.h"
#include "base/files.h"
#include "base/screen.h"
#include "editing/drag_state.h"
#include "figure/codes.h"
#include "figure/object_type.h"
#include "figure/reading.h"
#include "figure/store.h"
#include "files/copied_objects.h"
#include "files/figure_files.h"
#include "files/state.h"
#include "interaction/choice.h"
#include "platform/commands.h"
#include "support/figure_in_a_page.h"
#include "support/temporary_folder.h"
#include "texts/rtf.h"

#include <QImage>

#include <cmath>

namespace tirva {
namespace {

const std::string style = "\r\nTP:  0,  0, TS:  2,  1\r\np: 0, Arial, S: 12 C: 40 Fa: 0\r\n\r\n";

struct Clipboard : FigureInAPage {
    temporary_folder folder;
    Clipboard() { static_cast<QtSystem*>(sys)->unattended = true; }

    void open(const std::string& path) { ASSERT_EQ(page->document()->readFromFile(path, ""), ""); }
    // A figure of these records, which count from 3.
    void hold(const std::string& records) {
        ASSERT_TRUE(write_file(folder / "a.fig",
                               "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\n"
                               "Window center x: 0cm y: 0cm\r\nResolution: 38 ppc\r\n\r\n"
                               "1: Pt, Val: 0 0\r\ninvisible, \r\n\r\n"
                               "2: Axes, Const: 1, cart, Val: 1 0 0 1\r\ninvisible, \r\n\r\n" +
                                   records));
        open(folder / "a.fig");
    }
    static void select(const std::vector<std::uint32_t>& numbers) {
        build.info->selection->clear();
        for (std::uint32_t number : numbers) build.info->selection->push_back({ind2ptr(number)});
    }
    static void command(int number) { engine().commandeMenu(number); }
    // The classes of the objects behind the first so many; hidden ones in brackets.
    static std::string classes_after(std::uint32_t count) {
        std::string names;
        for (object* obj = ind2ptr(count + 1); obj; obj = obj->next) {
            const std::string name = obj->construction->short_name;
            names += (names.empty() ? "" : " ") + (obj->settings.visible ? name : "(" + name + ")");
        }
        return names;
    }
    static std::string flavour_of(const char* type) {
        return sys->GetDataFromPasteboard(type).value_or("");
    }
    static QImage picture() {
        return QImage::fromData(QByteArray::fromStdString(flavour_of(FLAVOUR_PNG)));
    }
};

const std::string segment =
    "3: Pt, Val: 1 1\r\n\"A\"\r\nTP: 1, 2, TS: 1, 0.5\r\n\r\n"
    "4: Pt, Val: 3 1\r\n\r\n5: Seg, Const: 3, 4, \r\n\r\n";

TEST_F(Clipboard, TakesAlongWhatTheSelectionNeeds) {
    hold(segment +
         "6: Pt/, Const: 5, Val: 1.5 1\r\n\r\n"
         "7: Cir, Const: 3, 6, \r\n\r\n"
         "8: Cir, Const: 4, 3, \r\n\r\n"
         "9: Mid, Const: 3, 6, \r\n\r\n"
         "10: Locus, Const: 6 9, lk pts, locus, nb pts: 20, \r\n\r\n"
         "11: Spr, Const: 6, Val: 1.5 1 1 1\r\n\r\n"
         "12: Lgth, Const: 5, Val: 0 0 2, nA, nP, \r\nNbD:2, nFD, cm, \r\n"
         "p: 0, Arial, S: 12 C: 40 Fa: 0\r\n\r\n"
         "14: Int, Const: 7, 8, int ind:0, \r\n\r\n"
         "15: Lgth, Const: 5, Val: 0 0 2, A, P, \r\nNbD:2, nFD, cm, \r\n"
         "p: 0, Arial, S: 12 C: 7 Fa: 0\r\n\r\n"
         "16: Text, Const: 5, inc.elmts: 15, Val: 0 0 0, nA, nP, \r\n\"\"#\"" +
         style +
         "17: PReg, Const: 3, 4, sides nb: 4, density:1, \r\n\r\n"
         "18: PReg, Const: 17, index:1, \r\n\r\n19: PReg, Const: 17, index:2, \r\n\r\n"
         "20: PolReg, Const: 4, 17, 18, 19, \r\n\r\n"
         "21: Seg, Const: 17, 19, \r\n\r\n22: Seg, Const: 3, 18, \r\n\r\n");
    const struct {
        const char* what;
        std::vector<std::uint32_t> selected;
        const char* pasted;
    } cases[] = {
        {"a segment has its ends", {5}, "Pt Pt Seg"},
        {"a point alone is free", {6}, "Pt"},
        {"and stays on its carrier", {5, 6}, "Pt Pt Seg Pt/"},
        {"a locus has its way", {10}, "Pt Pt Seg Pt/ Mid Locus"},
        {"a spring needs its object", {4, 11}, "Pt"},
        {"a measure alone is a number", {12}, "Num"},
        {"a measure with a text has it", {15}, "Pt Pt Seg Lgth Text"},
        {"a crossing with both curves", {7, 8, 14}, "Pt Pt Pt Cir Cir IntSet Int"},
        {"a crossing with one", {8, 14}, "Pt Pt Cir Pt"},
        {"a diagonal has free ends", {21}, "Pt Pt Seg"},
        {"and so has a spoke", {22}, "Pt Pt Seg"},
        {"a diagonal with its polygon", {20, 21}, "Pt Pt PReg PReg PReg PolReg Seg"},
    };
    const std::uint32_t count = build.info->count;
    for (const auto& c : cases) {
        select(c.selected);
        command(CMD_COPY);
        command(CMD_PASTE);
        EXPECT_EQ(classes_after(count), c.pasted) << c.what;
        command(CMD_UNDO);
        ASSERT_EQ(build.info->count, count) << c.what;
    }
}

// Macros, loci, regular polygons, texts and points on all sorts of objects are among them.
TEST_F(Clipboard, WholeFiguresComeBackShifted) {
    for (const auto& file : std::filesystem::directory_iterator(PROJECT_DIR "/examples")) {
        if (file.path().extension() != ".fig") continue;
        SCOPED_TRACE(file.path().filename());
        open(file.path());
        std::vector<object*> points;
        for (object* obj = build.info->first; obj; obj = obj->next) {
            build.info->selection->push_back({obj});
            if (obj->type->number == TYPE_POINT) points.push_back(obj);
        }
        const std::string before = mise_a_plat_figure();
        const object *last = build.info->last, *axes = build.info->axes;
        command(CMD_COPY);
        EXPECT_EQ(mise_a_plat_figure(), before);
        EXPECT_EQ(build.info->selection->size(), build.info->count);
        EXPECT_FALSE(page->modified() || build.info->undo_copy);

        command(CMD_PASTE);
        EXPECT_EQ(build.info->axes, axes);
        auto original = points.begin();
        for (object* obj = last->next; obj; obj = obj->next) {
            if (obj->type->number != TYPE_POINT) continue;
            ASSERT_NE(original, points.end());
            const object& was = **original++;
            EXPECT_EQ(obj->construction, was.construction) << was.index;
            EXPECT_EQ(bool(obj->settings.visible), was.settings.visible && was.final_number);
            if (was.flags & (FLAG_UNDEFINED | FLAG_INFINITY)) continue;
            EXPECT_NEAR(obj->values[0].h, was.values[0].h + 5, 0.1) << was.index;
            EXPECT_NEAR(obj->values[0].v, was.values[0].v + 5, 0.1) << was.index;
        }
        EXPECT_EQ(original, points.end());
    }
}

TEST_F(Clipboard, EachPasteLiesFurtherAndHasTheNames) {
    hold(segment + "6: Text, Val: 76 -38 0, nA, nP, \r\n\"Hi\"\r\nTP: 2, 1, TS: 2, 1\r\n\r\n");
    const auto label = ind2ptr(3)->text()->pos;
    select({3, 6});
    for (int offset : {5, 10, 15, 5}) {
        if (offset == 5) command(CMD_COPY);
        reading.DocumentPixelPerCm = 19;  // of some other file
        command(CMD_PASTE);
        const object *text = build.info->last, *point = text->prev;
        EXPECT_EQ(point->values[0].h, 38 + offset);
        EXPECT_EQ(point->text()->text, "A");
        EXPECT_EQ(point->text()->pos.v, label.v + offset);
        EXPECT_EQ(text->text()->pos.h, 76 + offset);
        EXPECT_EQ(text->values[0].v, -38 + offset);
    }
}

TEST_F(Clipboard, ATextKeepsAsWordsWhatIsLeftBehind) {
    hold(
        "3: Pt, Val: 0 0\r\n\r\n4: Cir, Const: 3, Val: 1\r\n\r\n"
        "5: Eq/Co, Const: 4, 2, X2PY2EGR2, cart, Val: 0 0 0, nA, nP, \r\n"
        "NbD:2, FD, WU, \r\np: 0, Arial, S: 12 C: 40 Fa: 0\r\n\r\n"
        "6: Num, Val: 0 0 7, A, nP, \r\nNbD:2, nFD, WU, \r\n7" +
        style + "7: Text, inc.elmts: 5,  6, Val: 0 0 0, nA, nP, \r\n\"<\"#> \"#\"" + style);
    select({7});
    command(CMD_COPY);
    const std::string shown = ind2ptr(7)->text()->shown.text;
    ASSERT_NE(shown.find("= 1"), std::string::npos) << shown;
    EXPECT_EQ(rich_text_from_rtf(flavour_of(FLAVOUR_RTF)).text, shown);
    command(CMD_PASTE);
    EXPECT_EQ(classes_after(7), "Num Text");
    EXPECT_EQ(build.info->last->text()->shown.text, shown);
    EXPECT_EQ(build.info->last->included.size(), 1u);
}

TEST_F(Clipboard, OtherProgramsGetPicturesTextsAndCells) {
    lang.pt_decimal = ',';
    hold("3: Pt, Val: 0 0\r\n\r\n4: Text, Val: 0 99 0, nA, nP, \r\n\"one\"" + style +
         "5: Text, Val: 0 99 0, nA, nP, \r\n\"two\"" + style + "6: Table, \r\n1.5\t2\r\n3\t4\r\n" +
         style);
    select({4, 5});
    command(CMD_COPY);
    EXPECT_EQ(rich_text_from_rtf(flavour_of(FLAVOUR_RTF)).text, "one\r\ntwo");
    EXPECT_EQ(flavour_of(FLAVOUR_TEXT), "one\ntwo");
    EXPECT_EQ(picture().size(), page->figureView()->size());
    select({3, 4, 6});
    command(CMD_COPY);
    EXPECT_EQ(flavour_of(FLAVOUR_RTF), "");
    EXPECT_EQ(flavour_of(FLAVOUR_TEXT), "1,5\t2\n3\t4\n");

    const int left = page->figureView()->intBounds().left;
    const struct {
        TMRECT area;
        QSize size;
    } crops[] = {{{left - 90, 0, left + 30, 20}, {30, 20}},
                 {{left - 90, 0, left - 30, 20}, page->figureView()->size()},
                 {{-10, -20, 30, 5}, {40, 25}}};
    for (const auto& [area, size] : crops) {
        ASSERT_TRUE(copy(area));
        EXPECT_EQ(picture().size(), size);
    }
    EXPECT_EQ(picture().pixel(10, 20), 0xFFFF0000);
    EXPECT_EQ(flavour_of(FLAVOUR_TIFF).substr(172 + 3 * (20 * 40 + 10), 3),
              std::string("\xFF\0\0", 3));
}

TEST_F(Clipboard, CutIsOneStepOrNone) {
    hold(segment);
    const std::string before = mise_a_plat_figure();
    struct : System {
    } without_clipboard;
    System* own = std::exchange(sys, &without_clipboard);
    select({5});
    cut({});
    sys = own;
    ind2ptr(5)->settings.sticky = true;
    command(CMD_CUT);
    ind2ptr(5)->settings.sticky = false;
    EXPECT_FALSE(page->modified() || build.info->undo_copy);

    command(CMD_CUT);
    EXPECT_EQ(build.info->count, 4u);
    command(CMD_UNDO);
    EXPECT_EQ(mise_a_plat_figure(), before);
}

// No number in them means an object of the figure.
TEST_F(Clipboard, ForeignRecordsAreInput) {
    hold(segment + "6: Num, Val: 0 0 1, nA, nP, \r\nNbD:2, nFD, WU, \r\n1" + style +
         "7: Table, \r\n1\r\n" + style);
    const std::string point = "1: Pt, Val: 0 0\r\n\r\n";
    const std::pair<std::string, const char*> cases[] = {
        {"some words", ""},
        {"1: Seg, Const: 3, 4, \r\n\r\n", ""},
        {"1: Table, \r\n2\r\n" + style, ""},
        {point + "2: Seg, Const: 1, 4, \r\n\r\n3: Pt, Val: 1 1\r\n\r\n", "Pt"},
        {point + "Ma: Compas, Const: 1, \r\n\r\n3: Pt, Val: 1 1\r\n\r\n", "Pt"},
        {"1: Pt, Val: 0 0\r\nBitmap:TI-92 Screen, Param color:red:6, \r\n\r\n"
         "2: Button, ass.elmts: 5,  0, Val: 0 0 0, nA, nP, \r\n\"B\"" +
             style,
         "Pt Button"},
    };
    for (const auto& [records, pasted] : cases) {
        SCOPED_TRACE(records);
        _undo_dirty(build.info);
        files.paste_offset = 0;
        ASSERT_TRUE(sys->AddDataToPasteboard({{FLAVOUR_OBJECTS, records}}));
        command(CMD_PASTE);
        EXPECT_EQ(classes_after(7), pasted);
        EXPECT_EQ(page->modified(), *pasted != 0);
        EXPECT_EQ(files.paste_offset, *pasted ? 5 : 0);
        for (object* obj = ind2ptr(8); obj; obj = obj->next)
            EXPECT_FALSE(obj->image || obj->param_color || !obj->button_objects.empty());
        if (*pasted) command(CMD_UNDO);
    }
}

}  // namespace
}  // namespace tirva
