#pragma once

#include "module_diagram/graphics/graphicsscene.h"
#include "module_diagram/gui/editor/codeedit.h"
#include "module_diagram/report/storage/formvalidator.h"

#include <QHash>
#include <QTimer>

namespace zeb::diagram::report::gui {

/// Keeps the text of a code editor and the form of a scene in step. Typed text becomes a new form after a pause, if it
/// is valid; the form becomes text only on request.
class FormCode : public QObject
{
    Q_OBJECT
public:
    FormCode(CodeEdit* edit, graphics::GraphicsScene* scene, QObject* parent);

    /// Replaces the text and, if that is valid, the form; nothing counts as modified then.
    void setText(const QString& xml);
    /// Does not wait for the pause.
    void takeTypedText();
    /// Writes the text anew if the form is newer. Typed text that is invalid stays, unless it is empty.
    void updateText();
    /// False while the form is older than the text, since that is invalid or cannot be read.
    bool isValid() const { return m_IsValid; }
    /// Whether the text as it stands keeps to the schema; changes nothing.
    bool conforms() { return m_Validator.validate(mp_Edit->getText()); }

    /// Shows where an element stands in the text, if that is known.
    void highlight(const Element* element);

signals:
    /// The message is plain text, and empty for valid XML.
    void validated(bool isValid, const QString& message);

private:
    void textChanged();
    void validateSyntax();
    bool loadForm(const QString& xml);
    void replaceText(const QString& xml);
    void setValid(bool isValid, const QString& message = {});

    CodeEdit* mp_Edit;
    graphics::GraphicsScene* mp_Scene;
    FormValidator m_Validator;
    QTimer m_Pause;
    bool m_IsValid = true;
    /// The first character of each element, and the one behind its last.
    QHash<const Element*, QPair<int, int>> m_ElementPositions;
};

} // namespace zeb::diagram::report::gui
