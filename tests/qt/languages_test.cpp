// The language files, and how they are read.
#include "platform/languages.h"

#include "app/engine.h"
#include "base/files.h"
#include "base/strings.h"
#include "measures/state.h"
#include "platform/commands.h"
#include "qt/qt_dialog_items.h"
#include "qt/qt_system.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QDir>
#include <QFile>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <map>
#include <regex>

using namespace tirva;

namespace {

// What the program fills in or reads: placeholders, and whether a letter is underlined.
std::string marks(const std::string& text) {
    std::string found;
    for (std::size_t i = 0; i + 1 < text.size(); ++i)
        if (text[i] == '%') found += text.substr(i, 2);
    return found + (text.find('&') != std::string::npos ? "&" : "");
}

}  // namespace

TEST(Languages, EveryTextOfTheDefaultLanguageHasItsTranslation) {
    install_qt_system();
    ASSERT_TRUE(loadLanguageFile(default_language));
    auto english = lang.strings_table;
    ASSERT_GE(availableLanguages().size(), 2u);
    for (auto& name : availableLanguages()) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(loadLanguageFile(name));
        for (std::size_t i = 0; i < english.size(); ++i) {
            EXPECT_EQ(lang.strings_table[i].empty(), english[i].empty()) << i;
            EXPECT_EQ(marks(lang.strings_table[i]), marks(english[i])) << i;
        }
    }
}

TEST(Languages, ItemsOfAMenuHaveLettersOfTheirOwn) {
    static std::map<int, std::string> named;
    TirvaHost host{};
    host.menu_text = [](int command, const char* text) { named[command] = text; };
    const auto menu = [](std::vector<std::string> texts, const std::vector<int>& commands) {
        for (int command : commands) texts.push_back(named[command]);
        return texts;
    };
    const std::vector<int> edit = {CMD_CUT,        CMD_COPY,   CMD_PASTE,  CMD_CLEAR,
                                   CMD_SELECT_ALL, CMD_REPLAY, CMD_REDRAW, CMD_PREFERENCES};
    const std::vector<int> view = {CMD_PRESENTATION, CMD_ZOOM_IN, CMD_ZOOM_OUT, CMD_ENLARGE_FIGURE,
                                   CMD_REDUCE_FIGURE};
    install_qt_system();
    for (auto& name : availableLanguages()) {
        ASSERT_TRUE(loadLanguageFile(name));
        engine().setHost(host);
        const std::vector<std::string> menus[] = {
            menu({}, {MENU_FILE, MENU_EDIT, MENU_NUMBER, MENU_VIEW, MENU_SESSION}),
            menu({}, {CMD_NEW, CMD_OPEN, CMD_SAVE, CMD_CLOSE, CMD_SAVE_AS, CMD_EXPORT, CMD_REVERT,
                      CMD_PAGE_LAYOUT, CMD_PRINT, CMD_CLOSE_ALL, CMD_QUIT}),
            menu({Undostr}, edit),
            menu({Redostr}, edit),
            menu({Show_Settings, Show_TextualDesc}, view),
            menu({Hide_Settings, Hide_TextualDesc}, view),
            menu({}, {CMD_STOP_RECORDING, CMD_RECORD_SESSION, CMD_READ_SESSION, CMD_NEXT_STEP,
                      CMD_PREVIOUS_STEP, CMD_PRINT_SESSION}),
            menu({}, {TIRVA_LANGUAGES, TIRVA_ABOUT})};
        for (auto& items : menus) {
            std::string letters;
            for (auto& item : items) {
                char letter = char(std::tolower((item + "&")[item.find('&') + 1]));
                EXPECT_TRUE(std::isalpha(letter)) << name << ": " << item;
                EXPECT_EQ(letters.find(letter), std::string::npos) << name << ": " << item;
                letters += letter;
            }
        }
    }
    engine().setHost({});
}

TEST(Languages, HintsHaveThePlaceWhereTheirObjectIsNamed) {
    // What replaces the object's words in a hint is written where the article begins a word.
    install_qt_system();
    for (auto& name : availableLanguages()) {
        ASSERT_TRUE(loadLanguageFile(name));
        std::regex word("(^| )" + article_str.substr(0, 2), std::regex::icase);
        for (int row = 49; row <= 189; ++row) {
            auto& hint = lang.strings_table[std::size_t(row)];
            EXPECT_TRUE(std::regex_search(hint, word)) << name << ": " << hint;
        }
    }
}

TEST(Languages, SetUnitsAndSeparators) {
    install_qt_system();
    ASSERT_TRUE(loadLanguageFile("French"));
    EXPECT_EQ(lang.pt_decimal, ',');
    EXPECT_EQ(lang.sep_coord, ';');
    EXPECT_EQ(calc.unites[6], "Centimètres");
    EXPECT_EQ(calc.unites_abrv[11], "cm²");
    EXPECT_EQ(calc.unites_abrv[21], "°");
    ASSERT_TRUE(loadLanguageFile("Klingon"));
    EXPECT_EQ(lang.pt_decimal, '.');
    EXPECT_EQ(OKstr, "OK");
}

namespace {

struct AddedLanguages : testing::Test {
    AddedLanguages() {
        system.unattended = true;
        EXPECT_TRUE(loadLanguageFile("English"));  // as a desktop calls it
    }
    ~AddedLanguages() override { QDir(users).removeRecursively(); }

    // The French file under another name, with one change.
    std::string file(const QString& name, const char* from = "", const char* to = "") {
        const std::string path = folder.filePath(name).toStdString();
        auto text =
            QByteArray::fromStdString(*read_file(addApplicationPath("languages/French.xtl")));
        EXPECT_TRUE(write_file(path, text.replace(from, to).toStdString()));
        return path;
    }

    QtSystem& system = install_qt_system();
    QTemporaryDir folder;
    const QString users =
        QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/tirva/languages";
};

}  // namespace

TEST_F(AddedLanguages, AShortFileIsReportedAndChangesNothing) {
    const std::string path = folder.filePath("Short.xtl").toStdString();
    ASSERT_TRUE(write_file(path,
                           "<!DOCTYPE l [<!ENTITY x SYSTEM 'file:///etc/passwd'>]><language>"
                           "<string ID='342'>Oui &x;</string></language>"));
    EXPECT_EQ(addLanguage(path), "");
    EXPECT_EQ(availableLanguages().size(), 2u);
    ASSERT_TRUE(QDir().mkpath(users) && QFile::copy(path.c_str(), users + "/Short.xtl"));
    EXPECT_FALSE(loadLanguageFile("Short"));
    EXPECT_EQ(OKstr, "OK");
    ASSERT_EQ(system.unanswered.size(), 2u);
    for (auto& said : system.unanswered) EXPECT_NE(said.find("Expecting 976"), std::string::npos);
}

TEST_F(AddedLanguages, ComeAndGoWithTheirFlags) {
    EXPECT_EQ(lang.name, default_language);
    file("Walloon.png");
    ASSERT_EQ(addLanguage(file("Walloon.xtl", "ID=\"1\"", "ID=\"one\"")), "Walloon");
    EXPECT_EQ(flag_file("Walloon"), users.toStdString() + "/Walloon.png");

    EXPECT_EQ(addLanguage(file("Walloon.xtl", ">Annuler<", ">Rinoncî<")), "") << "answered No";
    ASSERT_TRUE(loadLanguageFile("Walloon"));
    EXPECT_EQ(cancelstr, "Annuler");
    EXPECT_EQ(entete_impr, "Tirva") << "an ID that is no number has no place";
    EXPECT_FALSE(removeLanguage("Walloon") || removeLanguage(default_language));

    system.answers = {"OK"};
    EXPECT_EQ(addLanguage(folder.filePath("Walloon.xtl").toStdString()), "Walloon");
    ASSERT_TRUE(loadLanguageFile(default_language) && loadLanguageFile("Walloon"));
    EXPECT_EQ(cancelstr, "Rinoncî");
    ASSERT_TRUE(loadLanguageFile(default_language));
    EXPECT_TRUE(removeLanguage("Walloon"));
    EXPECT_TRUE(QDir(users).isEmpty());

    EXPECT_EQ(addLanguage(file("French.xtl")), "") << "the program's own";
    EXPECT_TRUE(system.unanswered.back().ends_with("languages\n" + filecreatefailedstr));
}

TEST_F(AddedLanguages, WhatOneDoesNotSayIsInEnglish) {
    ASSERT_EQ(addLanguage(file("Older.xtl", ">Annuler<", "><")), "Older");
    ASSERT_TRUE(loadLanguageFile("French") && loadLanguageFile("Older"));
    EXPECT_EQ(cancelstr, "Cancel");
    EXPECT_EQ(OKstr, "OK");
    EXPECT_EQ(erasestr, "Effacer");
}

TEST_F(AddedLanguages, OpenPanelsFollow) {
    QWidget panel;
    QComboBox list(&panel);
    list.setProperty("tag", 1);
    QtDialogItems items(&panel);
    items.addString(1, cancelstr);
    items.addString(1, "Cancel");
    ASSERT_TRUE(loadLanguageFile("French"));
    EXPECT_EQ(list.itemText(0), "Annuler");
    EXPECT_EQ(list.itemText(1), "Cancel");
}
