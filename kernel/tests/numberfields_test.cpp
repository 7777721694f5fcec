/*
 * Types texts into number fields as a user would and checks the value, the text shown and its
 * colour. The first test calls the conversion functions directly; the others use a fixture with a
 * real, active window. There enter() replaces a field's text, then Return or a move of the focus
 * to another field ends the edit, and only after that are refused or half-typed texts put right.
 */
#include "kernel/gui/numberfield.h"
#include "kernel/gui/typedfield.h"
#include "kernel/gui/typednumber.h"
#include "tests/support/userinput.h"

#include <QClipboard>
#include <QLineEdit>
#include <QVBoxLayout>

using zeb::gui::DecimalField;
using zeb::gui::IntegerField;

namespace {

// When point and comma both occur, the last one is the decimal mark and the other groups
// thousands: "1.234,5" gives 1234.5. A single mark is always decimal, so "1,234" is 1.234, while a
// repeated one can only group. Where the groups do not fit, as in "12.34,5" or "0.123,5", the text
// comes back unchanged.
TEST(TypedNumber, HasAPointWhereItCanBeReadInOneWay)
{
    for (const auto& [typed, number] : std::map<QString, QString>{{"0,5", "0.5"},
                                                                  {" 0.5 ", "0.5"},
                                                                  {"1,234", "1.234"},
                                                                  {"-1,5e-3", "-1.5e-3"},
                                                                  {"1.234,5", "1234.5"},
                                                                  {"-1,234.5", "-1234.5"},
                                                                  {"1.234.567", "1234567"},
                                                                  {"1,234,567.8", "1234567.8"},
                                                                  {"1,2,3", "1,2,3"},
                                                                  {"12.34,5", "12.34,5"},
                                                                  {"0.123,5", "0.123,5"}})
        EXPECT_EQ(zeb::gui::withDecimalPoint(typed), number);
    // The usual conversions to double take "nan" and "inf" as numbers; a field must not.
    for (const char* text : {"", "-", "1e", "nan", "inf", "1,2,3", "1 mm"})
        EXPECT_FALSE(zeb::gui::readTypedNumber(text)) << text;
}

/// A field of each kind on a German desktop, and another one to go to.
class TypedFields : public testing::Test
{
protected:
    TypedFields()
    {
        QLocale::setDefault(QLocale(QLocale::German));
        auto* const layout = new QVBoxLayout(&m_Window);
        // The layout makes the fields children of m_Window, which deletes them. The casts give the
        // list one common type.
        for (QWidget* const field : {static_cast<QWidget*>(mp_Length), static_cast<QWidget*>(mp_Count), mp_Other})
            layout->addWidget(field);
        mp_Length->setRange(0, 2000);
        mp_Length->setSingleStep(0.1);
        mp_Length->setSuffix(" mm");
        mp_Length->setValue(7);
        m_Window.show();
        m_Window.activateWindow();
        // Keyboard focus, on which the edits here depend, needs an active window.
        EXPECT_TRUE(QTest::qWaitForWindowActive(&m_Window));
    }
    // The default locale belongs to the whole process, so later tests would inherit the German
    // one.
    ~TypedFields() override { QLocale::setDefault(QLocale::system()); }

    // Selects and deletes first, since keyClicks adds to what is there. The edit stays open: the
    // caller ends it with Return or by moving the focus.
    static void enter(QWidget* field, const QString& text)
    {
        field->setFocus();
        QTest::keyClick(field, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(field, Qt::Key_Delete);
        QTest::keyClicks(field, text);
    }

    QWidget m_Window;
    DecimalField* const mp_Length = new DecimalField;
    IntegerField* const mp_Count = new IntegerField;
    QWidget* const mp_Other = new QLineEdit;
};

TEST_F(TypedFields, KeepTheNumberThatWasTyped)
{
    const struct
    {
        const char* typed;
        double value;
        const char* shown;
    } cases[] = {{"0,5", 0.5, "0.50 mm"},     {"0.5", 0.5, "0.50 mm"},           {"0,0125", 0.0125, "0.0125 mm"},
                 {"1e-3", 0.001, "0.001 mm"}, {"1.234,5", 1234.5, "1234.50 mm"}, {"1,234.5", 1234.5, "1234.50 mm"}};
    for (const auto& each : cases) {
        enter(mp_Length, each.typed);
        // The value follows while typing; the text is put in order only when the focus leaves.
        EXPECT_EQ(mp_Length->value(), each.value);
        mp_Other->setFocus();
        EXPECT_EQ(mp_Length->text(), each.shown);

        // Back to 7, so that the pasted text has to bring the value itself.
        mp_Length->setValue(7);
        QApplication::clipboard()->setText(QString(each.typed) + " mm");
        enter(mp_Length, "");
        QTest::keyClick(mp_Length, Qt::Key_V, Qt::ControlModifier);
        QTest::keyClick(mp_Length, Qt::Key_Return);
        EXPECT_EQ(mp_Length->text(), each.shown);
        EXPECT_EQ(mp_Length->value(), each.value);
    }
    enter(mp_Length, "0,5");
    QTest::keyClick(mp_Length, Qt::Key_Up);
    EXPECT_EQ(mp_Length->value(), 0.6);
    // After the unit too.
    QTest::keyClick(mp_Length, Qt::Key_End);
    // The step left "0.60 mm" with the cursor behind the unit; the digit still joins the number,
    // which makes 0.605.
    QTest::keyClick(mp_Length, Qt::Key_5);
    EXPECT_EQ(mp_Length->value(), 0.605);
}

// Return leaves a refused text standing in red, and leaving the field brings back the last good
// value, 7. "5000" is a number, but beyond the range of 0 to 2000 that the fixture sets.
TEST_F(TypedFields, ShowInRedWhatTheyDoNotTake)
{
    int changes = 0;
    QObject::connect(mp_Length->lineEdit(), &QLineEdit::textChanged, [&] { ++changes; });
    for (const char* text : {"", "-", "1e", "1.2.3", "0;5", "1 5", "5000", "3 inch"}) {
        enter(mp_Length, text);
        QTest::keyClick(mp_Length, Qt::Key_Return);
        EXPECT_FALSE(mp_Length->hasAcceptableInput()) << text;
        EXPECT_EQ(mp_Length->text(), QString(text) + " mm");
        EXPECT_EQ(mp_Length->lineEdit()->palette().color(QPalette::Text), QColor("#bf3030"));
        // Counts from here, so that what is counted comes from the restored text: listeners must
        // hear of it.
        changes = 0;
        mp_Other->setFocus();
        EXPECT_EQ(mp_Length->text(), "7.00 mm");
        EXPECT_EQ(mp_Length->value(), 7);
        EXPECT_GT(changes, 0);
        EXPECT_NE(mp_Length->lineEdit()->palette().color(QPalette::Text), QColor("#bf3030"));
    }
    enter(mp_Length, "-");
    // Hiding the field ends the edit just as leaving it does.
    mp_Length->hide();
    EXPECT_EQ(mp_Length->text(), "7.00 mm");
    mp_Count->setValue(3);
    for (const char* text : {"1,5", "1.5", "100"}) {
        enter(mp_Count, text);
        EXPECT_FALSE(mp_Count->hasAcceptableInput()) << text;
        mp_Other->setFocus();
        EXPECT_EQ(mp_Count->value(), 3);
    }
}

// A value from elsewhere waits while a text is being typed, and then wins over it, even over a
// valid "12".
TEST_F(TypedFields, FollowWhatChangesButNotWhileSomebodyTypes)
{
    const double converted = 210 / 25.4;
    mp_Length->showValue(converted);
    EXPECT_EQ(mp_Length->text(), "8.26772 mm");
    mp_Length->setFocus();
    // The text is rounded to 8.26772, but Return on an untouched text must not cut the value down
    // to that.
    QTest::keyClick(mp_Length, Qt::Key_Return);
    EXPECT_EQ(mp_Length->value(), converted);

    for (const char* typed : {"-", "12"}) {
        enter(mp_Length, typed);
        mp_Length->showValue(0.25);
        EXPECT_EQ(mp_Length->text(), QString(typed) + " mm");
        mp_Other->setFocus();
        EXPECT_EQ(mp_Length->text(), "0.25 mm");
        mp_Length->setValue(3);
    }
    enter(mp_Length, "-");
    mp_Length->showValue(0.25);
    // The value was 3 before the edit, so the last call brings no difference to it, yet it must
    // still replace the waiting 0.25.
    mp_Length->showValue(3);
    mp_Other->setFocus();
    EXPECT_EQ(mp_Length->text(), "3.00 mm") << "changed elsewhere, and back";
}

TEST_F(TypedFields, OfFormsStepFromTheNumberThatWasTyped)
{
    // The check passed in accepts any text, so the result depends on the field's own reading of
    // the comma. The window is its parent and deletes it.
    auto* const field = new zeb::gui::NumberField([](const QString&) { return true; }, &m_Window);
    enter(field, "0,5");
    EXPECT_EQ(field->getNumber(), "0.5");
    QTest::keyClick(field, Qt::Key_Up);
    EXPECT_EQ(field->text(), "0.6");
}

} // namespace
