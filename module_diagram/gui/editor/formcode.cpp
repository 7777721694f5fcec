/*
 * Translates between the XML in a code editor and the form in a scene. Typing restarts a timer;
 * when it runs out, the text is validated and loaded into a new form, which replaces the one in
 * the scene only if both steps succeed. The other way, updateText saves the form, breaks up long
 * data and puts the result into the editor. Both ways record where each element stands in the
 * text, for highlight to use, and any change of the text discards those positions.
 */
#include "module_diagram/gui/editor/formcode.h"

#include "module_diagram/gui/editor/waitcursor.h"
#include "module_diagram/report/content/safetextdocument.h"
#include "module_diagram/report/storage/loadvisitor.h"
#include "module_diagram/report/storage/savevisitor.h"

#include <QXmlStreamReader>

#include <algorithm>

namespace zeb::diagram::report::gui {

namespace {

constexpr int PauseMs = 500;
constexpr int DataLineLength = 1000;

/// Where to break the Base64 data in the XML that a form has written, ascending: nothing else stands between its tags
/// outside CDATA. As one line, a picture would cost the code editor seconds at every painting.
std::vector<int> findDataBreaks(const QString& xml)
{
    std::vector<int> breaks;
    // Each round looks at the gap between the end of one tag and the start of the next. With an
    // end at 100 and the next tag at 2500, the breaks are 1100 and 2100. After the last tag the
    // search gives -1, which ends both loops.
    for (int tag = xml.indexOf('<'); tag >= 0;) {
        const int end = xml.indexOf(xml.midRef(tag).startsWith("<![CDATA[") ? "]]>" : ">", tag);
        tag = xml.indexOf('<', end);
        for (int position = end + DataLineLength; position < tag; position += DataLineLength)
            breaks.push_back(position);
    }
    return breaks;
}

// The breaks must ascend. Each newline goes in front of the character at its position: "abcdef"
// with 2 and 4 becomes "ab", "cd" and "ef" on three lines.
QString insertBreaks(const QString& text, const std::vector<int>& breaks)
{
    QString broken;
    int copied = 0;
    for (const int position : breaks) {
        broken.append(text.midRef(copied, position - copied)).append('\n');
        copied = position;
    }
    return broken.append(text.midRef(copied));
}

QString toPlainText(const QString& html)
{
    SafeTextDocument document;
    document.setHtml(html);
    return document.toPlainText().simplified();
}

} // namespace

FormCode::FormCode(CodeEdit* edit, graphics::GraphicsScene* scene, QObject* parent)
    : QObject(parent)
    , mp_Edit(edit)
    , mp_Scene(scene)
{
    // Each change starts the timer anew, so validation waits until typing has rested for the whole
    // interval.
    m_Pause.setSingleShot(true);
    m_Pause.setInterval(PauseMs);
    connect(&m_Pause, &QTimer::timeout, this, &FormCode::validateSyntax);
    connect(edit, &CodeEdit::textChanged, this, &FormCode::textChanged);
}

void FormCode::setText(const QString& xml)
{
    replaceText(xml);
    mp_Edit->document()->setModified(false);
    // If the new text proves invalid, the scene keeps this form that has been reset, not the
    // contents from before.
    mp_Scene->getForm()->reset();
    mp_Scene->setForm(mp_Scene->getForm());
    validateSyntax();
}

// A running timer means that the text has changed since it was last validated.
void FormCode::takeTypedText()
{
    if (m_Pause.isActive())
        validateSyntax();
}

void FormCode::updateText()
{
    takeTypedText();
    // Goes on only if the text is empty, or if it is valid and the form has changed since.
    if (!mp_Edit->document()->isEmpty() && !(m_IsValid && mp_Scene->getForm()->isModified()))
        return;

    const auto waiting = showWaitCursor();
    // To look at the text for the first time changes nothing.
    const bool hasUnsavedWork = mp_Edit->document()->isModified() || mp_Scene->getForm()->isModified();
    // Collected apart from the member, because replacing the text below clears that.
    decltype(m_ElementPositions) positions;
    SaveVisitor visitor;
    connect(&visitor, &SaveVisitor::elementSaved, [&](const Element* element) {
        positions[element] = {visitor.toCharacterPosition(visitor.getStartPosition()),
                              visitor.toCharacterPosition(visitor.getEndPosition())};
    });
    QString xml;
    if (!mp_Scene->getForm()->save(&xml, &visitor))
        return;
    const std::vector<int> breaks = findDataBreaks(xml);
    // Counts the breaks in front of a position, since each adds one character. With breaks at 1100
    // and 2100, a tag at 2500 moves to 2502.
    const auto shift = [&breaks](int position) {
        return position + int(std::lower_bound(breaks.begin(), breaks.end(), position) - breaks.begin());
    };
    for (auto& range : positions)
        range = {shift(xml.indexOf('<', range.first)), shift(range.second)};
    replaceText(insertBreaks(xml, breaks));
    m_Validator.trust(mp_Edit->getText());
    m_ElementPositions = positions;
    // Saving has cleared the mark of the form.
    mp_Edit->document()->setModified(hasUnsavedWork);
    setValid(true);
}

// An element without a known position, or null, leaves the highlight and the cursor as they are.
void FormCode::highlight(const Element* element)
{
    const auto range = m_ElementPositions.constFind(element);
    if (range == m_ElementPositions.cend())
        return;
    mp_Edit->setHighlightRange(range->first, range->second);
    QTextCursor cursor = mp_Edit->textCursor();
    cursor.setPosition(range->first);
    mp_Edit->setTextCursor(cursor);
    mp_Edit->centerCursor();
}

// Positions, highlight and error line all refer to the text as it was, so they go with any change,
// also one made by the program.
void FormCode::textChanged()
{
    m_ElementPositions.clear();
    mp_Edit->setHighlightRange(-1, -1);
    mp_Edit->setErrorLine(-1);
    m_Pause.start();
}

void FormCode::validateSyntax()
{
    // A direct call may come before the timer has run out; it must not validate the same text a
    // second time.
    m_Pause.stop();
    const QString xml = mp_Edit->getText();
    if (m_Validator.validate(xml)) {
        const bool isRead = loadForm(xml);
        return setValid(isRead, isRead ? QString() : tr("The code cannot be read as a report of version 0.1."));
    }
    // The editor gets one less than the validator's line: 5 becomes 4.
    mp_Edit->setErrorLine(m_Validator.getLine() - 1);
    setValid(false, toPlainText(m_Validator.getMessage()));
}

/// The text is the user's own, and may name files: what a stored document named is not written into it.
bool FormCode::loadForm(const QString& xml)
{
    // The schema accepts any element alone.
    QXmlStreamReader root(xml);
    if (!root.readNextStartElement() || root.name() != "form")
        return false;
    LoadVisitor visitor;
    connect(&visitor, &LoadVisitor::elementLoaded, [&](const Element* element) {
        // While loading, the search for the start of the tag goes backwards; updateText searches
        // forwards from the position that saving reports.
        m_ElementPositions[element] = {xml.lastIndexOf('<', visitor.getStartPosition() - 1),
                                       int(visitor.getEndPosition())};
    });
    const zeb::util::ZPointer<Form> form = new Form;
    if (!form->load(xml, &visitor, FileAccess::RegularFiles)) {
        // The elements entered so far go with the form that failed, and their pointers must not
        // stay behind as keys.
        m_ElementPositions.clear();
        return false;
    }
    mp_Scene->setForm(form);
    return true;
}

/// Unlike typing, it starts no validation.
void FormCode::replaceText(const QString& xml)
{
    mp_Edit->setPlainText(xml);
    m_Pause.stop();
}

// The state is set before the signal, so that a receiver who asks isValid() gets the new answer.
void FormCode::setValid(bool isValid, const QString& message)
{
    m_IsValid = isValid;
    emit validated(isValid, message);
}

} // namespace zeb::diagram::report::gui
