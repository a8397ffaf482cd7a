// Save As and Export: names, kinds and options.
#include "files/save_as.h"

#include "app/document.h"
#include "base/files.h"
#include "base/interface_text.h"
#include "base/meanwhile.h"
#include "base/strings.h"
#include "editing/redraw.h"
#include "editing/traces.h"
#include "figure/compute.h"
#include "figure/file_codes.h"
#include "figure/store.h"
#include "files/state.h"
#include "platform/commands.h"
#include "platform/languages.h"
#include "qt/file_dialog.h"
#include "rendering/devices.h"
#include "rendering/images.h"
#include "support/figure_fixture.h"
#include "support/figure_in_a_page.h"
#include "support/temporary_folder.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMessageBox>
#include <QTimer>

#include <sys/resource.h>

#include <csignal>
#include <set>

namespace tirva {
namespace {

struct Saving : FigureInAPage {
    temporary_folder folder;
    QtSystem& system = static_cast<QtSystem&>(*sys);
    Saving() {
        system.unattended = true;
        EXPECT_TRUE(loadLanguageFile(default_language));
        files.last_path = folder / "last.fig";
    }

    void open(const std::string& path) {
        ASSERT_EQ(page->document()->readFromFile(path, ""), "");
        files.last_path = folder / "last.fig";
    }
    // The dialog as a user works it.
    struct Hands : QtDialogItems {
        using QtDialogItems::QtDialogItems;
        void push(int item) { qobject_cast<QAbstractButton*>(getDlgItem(item))->click(); }
        void fill(int item, const char* text) { getDlgItem(item)->setProperty("text", text); }
        void pick(int kind) { getDlgItem(FILE_KINDS_ITEM)->setProperty("currentIndex", kind); }
        bool enabled(int item) { return getDlgItem(item)->isEnabled(); }
    };
    bool save(save_mode mode, const std::function<void(Hands&)>& work,
              const construct_class* macro = nullptr) {
        QTimer::singleShot(0, [&] {
            auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            Hands hands(dialog);
            work(hands);
            if (dialog->isVisible()) dialog->reject();
        });
        const ViewLock lock(page->figureView());
        return SaveAs(page->figureView(), mode, macro);
    }
    bool save(save_mode mode, std::deque<std::string> answers) {
        system.answers = std::move(answers);
        const ViewLock lock(page->figureView());
        return SaveAs(page->figureView(), mode);
    }
    bool holds(const char* name, const char* words) {
        return read_file(folder / name).value_or("").find(words) != std::string::npos;
    }
    // Without a password the box is not checked. The answers are for what is asked afterwards.
    bool protect(const char* name, const char* password, std::deque<std::string> answers = {}) {
        return save(SAVE_MODE_FIGURE, [=, this](Hands& dialog) {
            if (dialog.getDlgItemInt(1207) != bool(password)) dialog.push(1207);
            EXPECT_EQ(dialog.enabled(1103), bool(password));
            dialog.fill(1103, password);
            dialog.fill(FILE_NAME_ITEM, name);
            system.answers = answers;
            dialog.push(IDOK);
        });
    }
    static std::string refusal(const char* extension) {
        return replaceParam(foreign_extension_str, {extension});
    }
    using names = std::set<std::string>;
    names written() {
        names found;
        for (const auto& file : std::filesystem::directory_iterator(folder))
            found.insert(file.path().filename());
        return found;
    }
};

TEST_F(Saving, NameAndKindAgree) {
    open(PROJECT_DIR "/examples/triangle.fig");
    EXPECT_TRUE(save(SAVE_MODE_FIGURE, [](Hands& dialog) {
        EXPECT_EQ(dialog.getDlgItemText(FILE_NAME_ITEM), "triangle.fig");
        for (int option : {1207, 1103, 1214, 1222, 2045}) EXPECT_FALSE(dialog.enabled(option));
        dialog.pick(2);
        EXPECT_EQ(dialog.getDlgItemText(FILE_NAME_ITEM), "triangle.env");
        dialog.push(2042);
        EXPECT_EQ(dialog.getDlgItemInt(FILE_KINDS_ITEM), 1);
        EXPECT_EQ(dialog.getDlgItemText(FILE_NAME_ITEM), "triangle.fig");
        dialog.fill(FILE_NAME_ITEM, "Lesson 2.1");
        dialog.pick(2);
        EXPECT_FALSE(dialog.getDlgItemInt(2042));
        dialog.push(IDOK);
    }));
    EXPECT_TRUE(holds("Lesson 2.1.env", "Situations Tirva"));
    EXPECT_EQ(page->title(), "Lesson 2.1.env");
    EXPECT_TRUE(save(SAVE_MODE_EXPORT, [](Hands& dialog) {
        EXPECT_EQ(dialog.getDlgItemText(FILE_NAME_ITEM), "Lesson 2.1.html");
        dialog.fill(FILE_NAME_ITEM, "a.png");
        dialog.push(IDOK);
    }));
    EXPECT_TRUE(save(SAVE_MODE_FIGURE, {folder / "OLD.FIG"}));
    EXPECT_TRUE(save(SAVE_MODE_FIGURE, {folder / "a.b.fig"}));
    EXPECT_TRUE(save(SAVE_MODE_FIGURE, [](Hands& dialog) {
        dialog.pick(2);
        EXPECT_EQ(dialog.getDlgItemText(FILE_NAME_ITEM), "a.b.env");
        dialog.push(IDOK);
    }));
    EXPECT_EQ(written(), (names{"Lesson 2.1.env", "a.png", "OLD.FIG", "a.b.fig", "a.b.env"}));
}

// Which has no background, for one.
TEST_F(Saving, ACopyForThePreviousEditionIsNotEnoughToClose) {
    for (const bool previous : {true, false}) {
        _do_dirty(build.info);
        system.answers = {"OK"};
        QTimer::singleShot(0, [=] {
            Hands dialog(QApplication::activeModalWidget());
            if (previous) dialog.push(2042);
            dialog.fill(FILE_NAME_ITEM, previous ? "copy" : "own");
            dialog.push(IDOK);
        });
        EXPECT_EQ(page->mayClose(), !previous);
        EXPECT_EQ(std::exchange(system.unanswered, {}).size(), std::size_t(previous));
    }
    EXPECT_TRUE(holds("copy.fig", "FIGURE TirvaZev") && holds("own.fig", "Figure Tirva Vexa"));
}

TEST_F(Saving, OnlyAKnownExtensionIsNoPartOfTheName) {
    open(PROJECT_DIR "/examples/triangle.fig");
    for (const char* name : {"Exercise 3.b", "Mr.Smith", "lesson.v2", "Leçon.", "Old.FIG"})
        EXPECT_TRUE(save(SAVE_MODE_FIGURE, [=](Hands& dialog) {
            dialog.fill(FILE_NAME_ITEM, "photo.JPG");
            dialog.push(IDOK);
            EXPECT_EQ(dialog.getDlgItemText(FILE_NAME_ITEM), "photo.JPG");
            dialog.fill(FILE_NAME_ITEM, name);
            dialog.push(IDOK);
        })) << name;
    EXPECT_EQ(system.unanswered, std::vector(5, refusal("JPG")));
    EXPECT_EQ(written(),
              (names{"Exercise 3.b.fig", "Mr.Smith.fig", "lesson.v2.fig", "Leçon.fig", "Old.FIG"}));
}

TEST_F(Saving, AFolderTakesNoExtension) {
    std::filesystem::create_directory(folder / "lessons");
    save(SAVE_MODE_FIGURE, [&](Hands& dialog) {
        for (const std::string typed : {"", "lessons/", "lessons"}) {
            dialog.fill(FILE_NAME_ITEM, typed.c_str());
            dialog.pick(0);
            dialog.pick(2);
            EXPECT_EQ(dialog.getDlgItemText(FILE_NAME_ITEM), typed);
        }
    });
}

TEST_F(Saving, AMacrosNameHasNoExtension) {
    construct_class macro;
    macro.name = "Dr.No";
    EXPECT_FALSE(save(
        SAVE_MODE_MACRO,
        [](Hands& dialog) { EXPECT_EQ(dialog.getDlgItemText(FILE_NAME_ITEM), "Dr.No.mac"); },
        &macro));
}

TEST_F(Saving, QuotesBelongToTheName) {
    open(PROJECT_DIR "/examples/triangle.fig");
    ASSERT_TRUE(write_file(folder / "euler.fig", "somebody's"));
    std::string question;
    const auto save_again = [&] {
        return save(SAVE_MODE_FIGURE, [&](Hands& dialog) {
            dialog.fill(FILE_NAME_ITEM, "About \"euler\"");
            QTimer::singleShot(0, [&] {
                if (auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget())) {
                    question = box->text().toStdString();
                    box->reject();
                }
            });
            dialog.push(IDOK);
        });
    };
    EXPECT_TRUE(save_again());
    EXPECT_EQ(question, "");
    EXPECT_FALSE(save_again());
    EXPECT_TRUE(question.starts_with("About \"euler\".fig "));
    EXPECT_EQ(written(), (names{"About \"euler\".fig", "euler.fig"}));
    EXPECT_EQ(read_file(folder / "euler.fig"), "somebody's");
}

TEST_F(Saving, AFigureWithAMacroIsProtectedOrSealed) {
    open(PROJECT_DIR "/tests/fuzz/corpus/other.fig");
    EXPECT_TRUE(protect("a", "sesame"));
    EXPECT_FALSE(protect("a.doc", "refused"));
    EXPECT_EQ(std::exchange(system.unanswered, {}), std::vector{refusal("doc")});
    std::filesystem::create_symlink(folder / "nowhere" / "x", folder / "lost.fig");
    EXPECT_FALSE(protect("lost", "not written"));
    EXPECT_EQ(system.unanswered, std::vector{filewritefailedstr});
    EXPECT_TRUE(protect("b", nullptr));
    EXPECT_TRUE(protect("c", ""));
    EXPECT_TRUE(protect("d", "open\r\nsesame"));
    EXPECT_TRUE(holds("a.fig", "Password:sesame\r") && !holds("b.fig", "Password:"));
    EXPECT_TRUE(holds("c.fig", "Password:__sealed_entirely__\r"));
    EXPECT_TRUE(holds("d.fig", "Password:opensesame\r")) << "a pasted line break cuts the file";
}

TEST_F(Saving, OnlyWhoKnowsTheFiguresPasswordChangesIt) {
    open(PROJECT_DIR "/tests/fuzz/corpus/other.fig");
    ASSERT_TRUE(protect("a", "sesame") && protect("sealed", ""));
    const auto save_copy = [&](const char* name, std::deque<std::string> answers) {
        return save(SAVE_MODE_FIGURE, [&](Hands& dialog) {
            dialog.pick(1);
            dialog.fill(FILE_NAME_ITEM, name);
            system.answers = answers;
            dialog.push(IDOK);
        });
    };
    open(folder / "a.fig");
    EXPECT_FALSE(protect("b", nullptr, {"guess"}));
    EXPECT_FALSE(protect("b", "mine", {"guess"}));
    EXPECT_FALSE(save_copy("b", {"guess"})) << "it would have none";
    EXPECT_TRUE(protect("a2", "sesame"));
    EXPECT_TRUE(protect("mine", "mine", {"sesame"}));
    EXPECT_TRUE(protect("open", nullptr) && save_copy("copy", {})) << "once is enough";
    EXPECT_TRUE(holds("a2.fig", "Password:sesame\r") && holds("mine.fig", "Password:mine\r"));
    EXPECT_FALSE(holds("open.fig", "Password:"));

    open(folder / "sealed.fig");
    EXPECT_TRUE(save(SAVE_MODE_FIGURE, [](Hands& dialog) {
        EXPECT_FALSE(dialog.enabled(1207) || dialog.enabled(1103));
        dialog.fill(FILE_NAME_ITEM, "sealed2");
        dialog.push(IDOK);
    }));
    EXPECT_TRUE(holds("sealed2.fig", "Password:__sealed_entirely__\r"));
    EXPECT_TRUE(system.unanswered.empty());
    EXPECT_FALSE(save_copy("b", {}));
    EXPECT_EQ(system.unanswered, std::vector{unprotected_format_str});
    EXPECT_EQ(written(), (names{"a.fig", "a2.fig", "copy.fig", "mine.fig", "open.fig", "sealed.fig",
                                "sealed2.fig"}));
}

// The midpoint of a macro, moved to another point since: the macro would not make it so again.
TEST_F(Saving, WhatWouldNotOpenAsItIsIsTakenApartOrAskedAbout) {
    open(PROJECT_DIR "/tests/fuzz/corpus/other.fig");
    ASSERT_TRUE(save(SAVE_MODE_FIGURE, {folder / "a.fig"}));
    EXPECT_EQ(files.taken_apart_at_saving, 0);
    object* middle = build.info->last;
    set_parent(middle, 1, middle->prev);
    const_obj(middle);
    const auto application = middle->macro_application;

    const std::string old = read_file(folder / "a.fig").value();
    build.info->password = "sesame";  // its steps are nobody's business
    EXPECT_FALSE(save(SAVE_MODE_FIGURE, {folder / "a.fig", "No"}));
    EXPECT_EQ(read_file(folder / "a.fig"), old);
    EXPECT_TRUE(save(SAVE_MODE_FIGURE, {folder / "b.fig", "OK"}));
    EXPECT_TRUE(holds("b.fig", "Ma: Half") && system.unanswered.empty());

    build.info->password.clear();
    EXPECT_TRUE(save(SAVE_MODE_FIGURE, {folder / "a.fig"}));
    EXPECT_TRUE(save(SAVE_MODE_EXPORT, {folder / "c.html"}));
    EXPECT_TRUE(system.unanswered.empty()) << "nothing is lost: nothing is asked";
    EXPECT_TRUE(holds("a.fig", "6: Mid, Const: 3,  5, ") &&
                holds("c.fig", "6: Mid, Const: 3,  5, "));
    EXPECT_TRUE(middle->macro_application == application && middle->final_number == 1);
    EXPECT_EQ(std::exchange(files.taken_apart_at_saving, 0), 4);
}

TEST_F(Saving, SpringsAndImagesAreOptions) {
    open(PROJECT_DIR "/tests/scripts/springs.fig");
    build.info->background_image = create_bitmap_info(sys->createBitmap(4, 4), "sky.bmp");
    build.info->animate_on_open = false;
    const auto choose = [&](const char* name, std::vector<int> buttons) {
        return save(SAVE_MODE_FIGURE, [=](Hands& dialog) {
            EXPECT_FALSE(dialog.getDlgItemInt(1222));
            dialog.fill(FILE_NAME_ITEM, name);
            for (int button : buttons) dialog.push(button);
        });
    };
    EXPECT_FALSE(choose("cancelled", {1214, IDCANCEL}));
    EXPECT_TRUE(build.info->images_beside && !build.info->animate_on_open);
    build.info->background_image->name = "sky.png";
    EXPECT_FALSE(save(SAVE_MODE_FIGURE, {folder / "nowhere" / "a.fig"}));
    EXPECT_EQ(build.info->background_image->name, "sky.png") << "a file would call it sky.bmp";
    EXPECT_TRUE(choose("inside", {IDOK}));
    EXPECT_EQ(written(), names{"inside.fig"});
    EXPECT_TRUE(choose("beside", {1214, 1222, IDOK}));
    EXPECT_EQ(written(), (names{"beside.fig", "inside.fig", "sky.bmp"}));
    open(folder / "beside.fig");
    EXPECT_TRUE(build.info->animate_on_open && build.info->images_beside);
    EXPECT_TRUE(current_figure_has_bitmap());
    std::filesystem::remove(folder / "sky.bmp");
    open(folder / "inside.fig");
    EXPECT_TRUE(current_figure_has_bitmap() && !build.info->animate_on_open);
}

TEST_F(Saving, AnImageIsNeverTakenForAnotherOfItsName) {
    const auto picture = [](unsigned char red) {
        return sys->imageFromPixels(1, 1, {red, 0, 0, 255});
    };
    open(PROJECT_DIR "/examples/triangle.fig");
    ASSERT_TRUE(save(SAVE_MODE_FIGURE, {folder / "a.fig"}));
    ASSERT_TRUE(RecordBitmapToFile(*picture(1), folder / "photo.png"));
    build.info->images_beside = true;
    build.info->background_image = create_bitmap_info(picture(2), "photo.png");
    for (const auto& [mode, name] :
         {std::pair(SAVE_MODE_EXPORT, "b.html"), {SAVE_MODE_FIGURE, "c.fig"}}) {
        const std::string place = folder / std::string(1, name[0]);
        std::filesystem::create_directory(place);
        EXPECT_TRUE(save(mode, {place + "/" + name}));
        open(place + "/" + name[0] + ".fig");
        ASSERT_TRUE(current_figure_has_bitmap());
        EXPECT_EQ(build.info->background_image->image->pixels(), picture(2)->pixels());
    }
}

TEST_F(Saving, AnExportIsACleanCopy) {
    open(PROJECT_DIR "/tests/scripts/segment.fig");
    FigureView* view = page->figureView();
    const ViewLock lock(view);
    _do_dirty(build.info);
    build.info->background_color = 0x000040;
    InitTracedObjectOffscreen(build.info);
    build.info->traces->dc->fillRect({20, 20, 22, 22}, 0xFFFF00, true);
    update_offscreen();
    const auto expected = view->getStaticDisplayDevice()->picture->pixels();
    engine().commandeMenu(CMD_SELECT_ALL);

    ASSERT_TRUE(save(SAVE_MODE_EXPORT, {folder / "a.png"}));
    EXPECT_TRUE(load_image_file(folder / "a.png")->pixels() == expected);
    EXPECT_FALSE(save(SAVE_MODE_EXPORT, {folder / "a.html", "No"}));
    EXPECT_EQ(written(), names{"a.png"});
    EXPECT_TRUE(save(SAVE_MODE_EXPORT, {folder / "a.html", "OK"}));
    EXPECT_EQ(written(), (names{"a.fig", "a.html", "a.png"}));
    EXPECT_EQ(page->title(), "segment.fig *");
    EXPECT_TRUE(system.unanswered.empty());

    view->resize(0, 0);
    EXPECT_FALSE(save(SAVE_MODE_EXPORT, {folder / "b.html"}));
    EXPECT_FALSE(save(SAVE_MODE_EXPORT, {folder / "b.fig"}));
    EXPECT_EQ(written().size(), 3u);
    EXPECT_EQ(system.unanswered, (std::vector{filewritefailedstr, refusal("fig")}));
}

TEST_F(Saving, GivesTheSameWhenThereWasNoTimeToDraw) {
    open(PROJECT_DIR "/tests/scripts/segment.fig");
    object* cut = FigureBuilder().make(classe_droite, {ind2ptr(3), ind2ptr(4)}, FROM_TWO_POINTS);
    cut->settings.smartline_type = 1;
    struct : QtSystem {
        std::uint32_t now = 0;
        std::uint32_t processorTime() override { return now += 20'000; }
    } slow;
    {
        const meanwhile working(sys, &slow);
        EXPECT_TRUE(page->save(folder / "a.fig"));
    }
    const ViewLock lock(page->figureView());
    update_offscreen();
    EXPECT_GT(cut->settings.smartline_length[0], 0);
    EXPECT_TRUE(page->save(folder / "b.fig"));
    EXPECT_EQ(*read_file(folder / "a.fig"), *read_file(folder / "b.fig"));
}

// While it lives, no file of this process grows beyond a few bytes.
struct full_disk {
    rlimit former;
    void (*handler)(int) = std::signal(SIGXFSZ, SIG_IGN);
    full_disk() {
        getrlimit(RLIMIT_FSIZE, &former);
        const rlimit few{16, former.rlim_max};
        setrlimit(RLIMIT_FSIZE, &few);
    }
    ~full_disk() {
        setrlimit(RLIMIT_FSIZE, &former);
        std::signal(SIGXFSZ, handler);
    }
};

TEST_F(Saving, AFullDiskIsToldOnceAndSpoilsNothing) {
    open(PROJECT_DIR "/tests/scripts/segment.fig");
    _do_dirty(build.info);
    const std::pair<const char*, save_mode> cases[] = {
        {"a.fig", SAVE_MODE_FIGURE},  {"b.env", SAVE_MODE_FIGURE}, {"c.png", SAVE_MODE_EXPORT},
        {"d.html", SAVE_MODE_EXPORT}, {"e.92a", SAVE_MODE_EXPORT}, {"f.men", SAVE_MODE_MENUS}};
    names old;
    for (const auto& [name, mode] : cases) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(write_file(folder / name, "as it was"));
        old.insert(name);
        const bool saved = (full_disk(), save(mode, {folder / name}));
        EXPECT_FALSE(saved);
        EXPECT_EQ(std::exchange(system.unanswered, {}), std::vector{filewritefailedstr});
        EXPECT_EQ(read_file(folder / name), "as it was");
        EXPECT_EQ(written(), old);
        EXPECT_EQ(page->title(), "segment.fig *");
    }
}

TEST_F(Saving, MenusAreWrittenInTheirOwnFormat) {
    files.file_format = SAVE_OLD_TEXT;  // as the save before left it
    EXPECT_TRUE(save(SAVE_MODE_MENUS, {folder / "bars"}));
    EXPECT_TRUE(holds("bars.men", "Menus Tirva Vexa"));
    system.answers = {folder / "gone.men"};
    engine().commandeMenu(CMD_OPEN);
    EXPECT_EQ(system.unanswered, std::vector{fileopenfailedstr});
}

}  // namespace
}  // namespace tirva
