// Finds, reads, adds and removes the language files, and switches between them.
#include "base/files.h"
#include "base/interface_text.h"
#include "base/screen.h"
#include "base/strings.h"
#include "measures/state.h"
#include "platform/alerts.h"
#include "platform/application.h"
#include "platform/languages.h"
#include "platform/system.h"
#include "qt/titles.h"

#include <QCoreApplication>
#include <QDirIterator>
#include <QFileInfo>
#include <QLibraryInfo>
#include <QLocale>
#include <QStandardPaths>
#include <QTranslator>
#include <QXmlStreamReader>

#include <map>

namespace tirva {

namespace {

QString user_folder() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) +
           "/tirva/languages";
}

// The program's own come first, so that one of them always works.
std::map<std::string, QString> language_files() {
    std::map<std::string, QString> files;
    for (auto& folder : {QString::fromStdString(addApplicationPath("languages")), user_folder()})
        for (QDirIterator it(folder, {"*.xtl"}, QDir::Files, QDirIterator::Subdirectories);
             it.hasNext();) {
            it.next();
            files.emplace(it.fileInfo().completeBaseName().toStdString(), it.filePath());
        }
    return files;
}

// A text as it stands in the file, where "%20" keeps a blank at an end and "$1" stands for the
// placeholder "%1". One that doesn't decode is empty.
std::string decoded(const QString& raw) {
    auto bytes = raw.trimmed().toUtf8();
    for (auto at = bytes.indexOf('%'); at >= 0; at = bytes.indexOf('%', at + 1)) {
        bool hex = false;
        bytes.mid(at + 1, 2).toUInt(&hex, 16);
        if (!hex || at + 2 >= bytes.size()) return {};
    }
    bytes = QByteArray::fromPercentEncoding(bytes);
    return bytes.replace('$', '%').toStdString();
}

// The texts of a file by place; answers how many it holds.
int read_texts(const QString& path, std::array<std::string, 976>& texts, QString& code) {
    QXmlStreamReader xml(QByteArray::fromStdString(read_file(path.toStdString()).value_or("")));
    int count = 0, place = -1;
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement) continue;
        if (xml.name() == u"language") code = xml.attributes().value("code").toString();
        if (xml.name() != u"string") continue;
        if (auto id = xml.attributes().value("ID"); !id.isEmpty()) {
            bool number = false;
            place = id.chopped(id.endsWith(u'.')).toInt(&number);
            if (!number) place = -1;
        }
        auto text = decoded(xml.readElementText(QXmlStreamReader::SkipChildElements));
        if (xml.hasError()) break;
        ++count;
        if (place >= 0 && place < int(texts.size())) texts[std::size_t(place)] = std::move(text);
    }
    return count;
}

// A file that isn't whole is reported.
bool read_all_texts(const QString& path, std::array<std::string, 976>& texts, QString& code) {
    const int count = read_texts(path, texts, code);
    if (count != int(texts.size()))
        ShowMessage("There are not enough strings in this language file.\nExpecting " +
                    std::to_string(texts.size()) + " strings, found " + std::to_string(count) +
                    ".\n" + path.toStdString());
    return count == int(texts.size());
}

// A file that was translated for an earlier program has no words for what came later.
void fill_gaps(std::array<std::string, 976>& texts, const QString& default_path) {
    std::array<std::string, 976> usual;
    QString code;
    read_texts(default_path, usual, code);
    for (std::size_t i = 0; i < texts.size(); ++i)
        if (texts[i].empty()) texts[i] = usual[i];
}

constexpr const char* flag_extensions[] = {".png", ".tif"};

QString beside(const QFileInfo& file, const char* extension) {
    return file.path() + "/" + file.completeBaseName() + extension;
}

void report_folder_of(const QFileInfo& file) {
    ShowMessage(file.path().toStdString() + "\n" + filecreatefailedstr);
}

// Whatever stood under that name is replaced; by nothing when there is no such file to copy.
bool copy_beside(const QFileInfo& from, const QFileInfo& to, const char* extension) {
    const auto bytes = read_file(beside(from, extension).toStdString());
    if (!bytes) QFile::remove(beside(to, extension));
    return bytes && write_file(beside(to, extension).toStdString(), *bytes);
}

// Qt's own dialogs speak the same language, where its translations are installed.
void translate_dialogs(const QString& code) {
    static QTranslator dialogs;
    if (dialogs.load("qtbase_" + code, QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QCoreApplication::installTranslator(&dialogs);
}

void install(std::array<std::string, 976> texts) {
    lang.strings_table = std::move(texts);
    // Family by family as in the file, where the one without unit has a single name.
    constexpr std::size_t first = 5, last = 22, names = 12, short_names = 30;
    calc.unites[0] = lang.strings_table[names - 1];
    for (auto i = first; i <= last; ++i) {
        calc.unites[i] = lang.strings_table[names + i - first];
        calc.unites_abrv[i] = lang.strings_table[short_names + i - first];
    }
    if (number_formatstr.size() == 3) {
        lang.pt_decimal = number_formatstr[0];
        lang.sep_milliers = number_formatstr[1];
        lang.sep_coord = number_formatstr[2];
    }
}

}  // namespace

std::vector<std::string> availableLanguages() {
    std::vector<std::string> names;
    for (auto& [name, path] : language_files()) names.push_back(name);
    return names;
}

bool loadLanguageFile(const std::string& name) {
    auto files = language_files();
    auto found = files.find(name);
    if (found == files.end()) found = files.find(default_language);
    if (found == files.end()) {
        ShowMessage(
            "No language file was found: the program has no texts. Please install it again.");
        return false;
    }
    if (found->first == lang.name) return true;
    auto texts = lang.strings_table;
    QString code;
    if (!read_all_texts(found->second, texts, code))
        return lang.name.empty() && found->first != default_language &&
               loadLanguageFile(default_language);
    if (found->first != default_language) fill_gaps(texts, files[default_language]);
    app->languageWillChange();
    lang.name = found->first;
    install(std::move(texts));
    translate_dialogs(code);
    update_titles();
    app->languageLoaded();
    return true;
}

// Until one is chosen, the desktop's language.
bool MacOpenLanguageFile() {
    const QString desktop = QLocale::languageToString(QLocale::system().language());
    return loadLanguageFile(
        sys->GetUserDefault("Language File Location").value_or(desktop.toStdString()));
}

std::string language_code() {
    std::array<std::string, 976> texts;
    QString code;
    read_texts(language_files()[lang.name], texts, code);
    return code.isEmpty() ? "en" : code.toStdString();
}

std::string flag_file(const std::string& name) {
    const QFileInfo file(language_files()[name]);
    for (const char* extension : flag_extensions)
        if (QFile::exists(beside(file, extension))) return beside(file, extension).toStdString();
    return {};
}

std::string addLanguage(const std::string& path) {
    const QFileInfo file(QString::fromStdString(path));
    const std::string name = file.completeBaseName().toStdString();
    std::array<std::string, 976> texts;
    QString code;
    if (file.suffix() != "xtl" || !file.isFile()) {
        ShowMessage(fileopenfailedstr);
        return {};
    }
    if (!read_all_texts(file.filePath(), texts, code)) return {};

    const QString known = language_files()[name];
    const QFileInfo copy(known.isEmpty() ? user_folder() + "/" + file.fileName() : known);
    const bool users = copy.filePath().startsWith(user_folder());  // the program's own stay
    if (users && !known.isEmpty() &&
        CautionAlert(ALERT_OK_NO, replaceParam(replace_language_str, {name})) != ANSWER_OK)
        return {};
    if (!users || !QDir().mkpath(copy.path()) || !copy_beside(file, copy, ".xtl")) {
        report_folder_of(copy);
        return {};
    }
    for (const char* extension : flag_extensions) copy_beside(file, copy, extension);
    return name;
}

bool can_be_removed(const std::string& name) {
    return !name.empty() && name != lang.name && name != default_language;
}

bool removeLanguage(const std::string& name) {
    const QFileInfo file(language_files()[name]);
    if (!can_be_removed(name) || !file.exists()) return false;
    if (!QFile::remove(file.filePath())) {
        report_folder_of(file);
        return false;
    }
    for (const char* extension : flag_extensions) QFile::remove(beside(file, extension));
    return true;
}

}  // namespace tirva
