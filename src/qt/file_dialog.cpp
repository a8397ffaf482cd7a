#include "qt/file_dialog.h"

#include "platform/messages.h"
#include "qt/titles.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QMessageBox>
#include <QPushButton>
#include <QScreen>
#include <QSplitter>
#include <QTreeView>

namespace tirva {

namespace {

// "Figures (*.fig)"
QString name_filter(const file_kind& kind) {
    std::string patterns;
    for (const std::string& extension : kind.extensions) patterns += " *." + extension;
    return QString::fromStdString(kind.words + " (" +
                                  (patterns.empty() ? "*" : patterns.substr(1)) + ")");
}

template <class Widget>
Widget* numbered(Widget* widget, int item) {
    widget->setProperty("tag", item);
    return widget;
}

// Qt cuts sizes, dates and places short, and calls our files by other programs' kinds.
void widen_columns(const QFileDialog& dialog) {
    enum { NAME, SIZE, TYPE, DATE };
    QHeaderView* head = dialog.findChild<QTreeView*>("treeView")->header();
    const int digit = dialog.fontMetrics().horizontalAdvance('0');
    head->hideSection(TYPE);
    head->setStretchLastSection(false);
    head->setSectionResizeMode(NAME, QHeaderView::Stretch);
    head->resizeSection(SIZE, 12 * digit);
    head->resizeSection(DATE, 22 * digit);
    dialog.findChild<QSplitter*>("splitter")->setSizes({16 * digit, 70 * digit});
}

}  // namespace

FileDialog::FileDialog(QWidget* parent, file_question asked)
    : QFileDialog(parent), question(std::move(asked)) {
    setOption(DontUseNativeDialog);  // a desktop's own has no room for items of ours
    setWindowTitle(QString::fromStdString(question.title));
    setAcceptMode(question.save ? AcceptSave : AcceptOpen);
    setFileMode(question.save ? AnyFile : ExistingFile);
    setDirectory(question.folder.empty()
                     ? QDir::homePath()
                     : QDir(QString::fromStdString(question.folder)).absolutePath());
    name = numbered(findChild<QLineEdit*>("fileNameEdit"), FILE_NAME_ITEM);
    kinds = numbered(findChild<QComboBox*>("fileTypeCombo"), FILE_KINDS_ITEM);
    const auto* buttons = findChild<QDialogButtonBox*>();
    for (QAbstractButton* button : buttons->buttons())
        numbered(button, buttons->buttonRole(button) == buttons->AcceptRole ? IDOK : IDCANCEL);

    resize(QSize(760, question.options.empty() ? 460 : 580)
               .boundedTo(screen()->availableSize() * 0.9));
    widen_columns(*this);

    QStringList filters;
    for (const file_kind& kind : question.kinds) filters << name_filter(kind);
    if (!filters.isEmpty()) setNameFilters(filters);
    selectNameFilter(filters.value(question.kind));
    if (!question.save) return;

    selectFile(
        QString::fromStdString(with_extension(question.name, question.kinds, question.kind)));
    addOptions();
    tell(WM_INITDIALOG);
    connect(name, &QLineEdit::textChanged, this, &FileDialog::kindFollowsName);
    connect(kinds, &QComboBox::currentIndexChanged, this, [this] {
        showKind();
        tell(WM_COMMAND, FILE_KINDS_ITEM);
    });
}

// The page may go while Qt asks whether to replace a file. That question lives on the stack.
FileDialog::~FileDialog() {
    for (QMessageBox* asking : findChildren<QMessageBox*>()) {
        asking->reject();
        asking->setParent(nullptr);
    }
}

void FileDialog::addOptions() {
    if (question.options.empty()) return;
    auto* rows = new QVBoxLayout;
    QHBoxLayout* row = nullptr;
    for (const file_option& option : question.options) {
        if (option.label) {
            auto* label = numbered(new QLabel, option.label);
            auto* field = numbered(new QLineEdit, option.item);
            set_title(label, *option.title);
            label->setBuddy(field);
            field->setEchoMode(QLineEdit::Password);
            row->addSpacing(12);
            row->addWidget(label);
            row->addWidget(field, 1);
            continue;
        }
        auto* box = numbered(new QCheckBox, option.item);
        set_title(box, *option.title);
        connect(box, &QCheckBox::clicked, this, [=, this] { tell(WM_COMMAND, option.item); });
        rows->addLayout(row = new QHBoxLayout);
        row->addWidget(box);
    }
    auto* grid = static_cast<QGridLayout*>(layout());
    grid->addLayout(rows, grid->rowCount(), 1, 1, -1);
}

void FileDialog::tell(unsigned message, int item) {
    const int kind = kinds->currentIndex();
    if (question.hook) question.hook(items, message, item);
    if (kinds->currentIndex() != kind) showKind();
}

// Name and kind agree, whichever of the two the user changes.
void FileDialog::showKind() {
    std::string typed = name->text().toStdString();
    const int kind = kinds->currentIndex(), caret = name->cursorPosition();
    if (const int named = kind_of_file(typed, question.kinds, kind); named >= 0 && named != kind)
        typed.resize(typed.size() - extension_of(typed).size());
    if (!QFileInfo(directory(), name->text()).isDir())  // no name is this folder
        typed = with_extension(typed, question.kinds, kind);
    const QSignalBlocker quiet(name);
    selectNameFilter(nameFilters().value(kind));  // which has its own idea of an extension
    name->setText(QString::fromStdString(typed));
    name->setCursorPosition(caret);
}

void FileDialog::kindFollowsName() {
    const int kind =
        kind_of_file(name->text().toStdString(), question.kinds, kinds->currentIndex());
    if (kind >= 0) kinds->setCurrentIndex(kind);
}

// The name is completed first, so that the question is about the very file that is replaced.
void FileDialog::accept() {
    if (question.save && !name->text().isEmpty() && !QFileInfo(path()).isDir()) {
        findChild<QListView*>("listView")->clearSelection();  // it would count before the name
        const int kind = kinds->currentIndex();
        const std::string typed = with_extension(name->text().toStdString(), question.kinds, kind);
        name->setText(QString::fromStdString(typed));
        if (!can_have_name(typed, question.kinds, kind)) return;
    }
    hasQuotes() ? acceptQuotes() : QFileDialog::accept();
}

// Qt takes quotes for the marks of a list of files.
bool FileDialog::hasQuotes() const {
    return name->text().contains('"');
}

QString FileDialog::path() const {
    return hasQuotes() ? directory().absoluteFilePath(name->text()) : selectedFiles().value(0);
}

// As Qt accepts other names, and in its words.
void FileDialog::acceptQuotes() {
    const QFileInfo file(path());
    if (file.isDir()) return setDirectory(file.filePath());
    if (question.save && file.exists() &&
        QMessageBox::warning(
            this, windowTitle(),
            tr("%1 already exists.\nDo you want to replace it?").arg(file.fileName()),
            QMessageBox::Yes | QMessageBox::No, QMessageBox::No) != QMessageBox::Yes)
        return;
    QDialog::accept();
}

void FileDialog::done(int result) {
    if (result == Accepted) tell(WM_NOTIFY);
    QFileDialog::done(result);
}

chosen_file FileDialog::chosen() const {
    return {path().toStdString(), kinds->currentIndex()};
}

}  // namespace tirva
