#pragma once

#include <QMainWindow>

#include <boost/function.hpp>

#include <memory>

class QTextDocument;
class QTextEdit;

namespace zeb::gui::diagram {

class TextFormatTools;

/// A window that edits a text as HTML, and opens no file that the HTML names. Saving hands a copy of the document,
/// which lives during that call only, first to the callback and then to the signal; either may refuse it.
class ZTextEditor : public QMainWindow
{
    Q_OBJECT
public:
    using SaveCallback = boost::function<bool(const QTextDocument*)>;

    explicit ZTextEditor(QWidget* parent = nullptr);
    ~ZTextEditor() override;

    /// What does not look like HTML is taken as plain text.
    void setText(const QString& html);
    QTextDocument* getDocument() const;
    /// Takes the callback, in place of an earlier one.
    void addSaveCallback(SaveCallback* callback) { mp_SaveCallback.reset(callback); }

    /// Offers the names in a dock, to be inserted as "{name}".
    void setPlaceholders(const QStringList& names);
    /// Takes the action.
    void addCustomAction(QAction* action);
    QAction* addCustomAction(const QString& text, const QIcon& icon);

public slots:
    /// Shows it like a modal dialog, and returns when it has finished.
    void exec();
    /// Without a question.
    void finishEditor() { emit finish(); }

signals:
    void saveChanges(bool& ok, const QTextDocument* doc);
    void finish();

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void createFileTools();
    void createEditTools();
    void fileNew();
    bool fileSave();
    bool askToSave();
    void textDelete();

    QTextEdit* mp_TextEdit;
    TextFormatTools* mp_FormatTools = nullptr;
    QDockWidget* mp_PlaceholderDock = nullptr;
    QToolBar* mp_CustomToolBar = nullptr;
    std::unique_ptr<SaveCallback> mp_SaveCallback;
};

} // namespace zeb::gui::diagram
