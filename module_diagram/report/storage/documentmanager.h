#pragma once

#include "kernel/main/event/event.h"
#include "kernel/util/guarded.h"
#include "module_diagram/report/form.h"
#include "module_diagram/report/storage/document.h"

#include <QObject>

#include <map>

namespace zeb::diagram::report {

/// The documents of the open project, by name. Any thread; readers get copies. save(), rename() and remove() mark the
/// project as changed.
class DocumentManager : public QObject
{
    Q_OBJECT
public:
    /// Before a document's name, it makes a source for viewer and editor; any other source is a path.
    static inline const QString SourcePrefix = "project://";
    /// The document's name in such a source; nothing for a path.
    static std::optional<QString> findName(const QString& source);

    /// The module makes it at its start, and ends it.
    static DocumentManager* getInstance();
    static void recycle();

    /// Ascending.
    QStringList getNames() const;
    bool exists(const QString& name) const;
    std::optional<Document> getDocument(const QString& name) const;

    /// A name that is taken gets a number; returns the name used.
    QString addDocument(const QString& name, const Document& document);
    void remove(const QString& name);
    /// False when the new name is taken or the old one unknown.
    bool rename(const QString& oldName, const QString& newName);
    void clear();

    /// Makes the document or replaces its data. False, with a warning, leaves what was stored.
    bool save(const Form& form, const QString& name);
    /// A new form, for which no script ran and no file was opened; null when there is none to be had. A document
    /// without any data is removed, a damaged one stays.
    zeb::util::ZPointer<Form> loadForm(const QString& name);
    /// Likewise, of a source; a file of the user's may name others.
    static zeb::util::ZPointer<Form> loadSource(const QString& source);

    /// Opens the viewer in a workspace window. From another thread it does not wait for that.
    void show(const QString& name);
    /// Likewise, but behind the window in which the user works, and tells so in the console.
    void showBehind(const QString& name);
    /// Opens the editor, or brings forward the one that is open.
    void edit(const QString& name);

signals:
    void renamed(const QString& oldName, const QString& newName);
    /// Emitted on the thread that saved it, as is changed().
    void saved(const QString& name);
    /// The names have changed.
    void changed();

private:
    using Documents = std::map<QString, Document>;

    DocumentManager();
    ~DocumentManager() override;

    /// Calls the function on the application thread with the source of the document, if that is a form.
    void open(const QString& name, void (*openWindow)(const QString& source));

    void projectSave(const zeb::main::Event* event);
    void projectLoad(const zeb::main::Event* event);
    void projectNew(const zeb::main::Event*);

    static DocumentManager* mp_THIS;
    zeb::util::Guarded<Documents> m_Documents;
};

} // namespace zeb::diagram::report
