/*
 * Compares the program's settings format with the INI format of QSettings, and checks that a
 * failed save harms nothing. The fixture writes values to a file, or a given content to a file,
 * and reads it back through either format. Each step uses a new path, so that it is the file that
 * is read and not what QSettings remembers.
 */
#include "kernel/io/settingsformat.h"
#include "tests/support/files.h"

#include <QColor>

#include <csignal>

#include <sys/resource.h>

using zeb::io::getSettingsFormat;
using zeb::test::readFile;
using zeb::test::writeFile;

namespace {

class SettingsFile : public testing::Test
{
protected:
    QByteArray write(QSettings::Format format, const QVariantMap& values) const
    {
        const QString path = newPath();
        QSettings settings(path, format);
        for (auto value = values.begin(); value != values.end(); ++value)
            settings.setValue(value.key(), value.value());
        // Writes the file now; the bytes are read before the settings object is destroyed.
        settings.sync();
        EXPECT_EQ(settings.status(), QSettings::NoError);
        return readFile(path);
    }

    QVariantMap read(QSettings::Format format, const QByteArray& content) const
    {
        const QString path = newPath();
        writeFile(path, content);
        const QSettings settings(path, format);
        QVariantMap values;
        for (const QString& key : settings.allKeys())
            values.insert(key, settings.value(key));
        return values;
    }

    /// QSettings remembers what it has read of a file, whatever the format.
    QString newPath() const { return m_Folder.filePath(QString::number(++m_Files)); }

    const QTemporaryDir m_Folder;
    // Changes in const helpers too, since each of them needs a new name.
    mutable int m_Files = 0;
};

} // namespace

// Each format reads what the other has written. The yardstick is what QSettings reads from its own
// file, not the values put in, because INI text does not keep types: the number -7 comes back as a
// string.
TEST_F(SettingsFile, IsTheSameAsThatOfOlderVersions)
{
    // The split literals keep a hexadecimal escape from swallowing the character after it, and the
    // length 8 keeps the byte array from ending at its first zero byte.
    const QVariantMap values{{"plain", "a"},
                             {"text", QString::fromUtf8(" a, b; \"c\" \\ =\n\r\t\x01"
                                                        "f ä€f ")},
                             {"empty", ""},
                             {"number", -7},
                             {"fraction", 0.1},
                             {"@", "@Invalid()"},
                             {"General/switch", true},
                             {"General/deep/key", 1},
                             {QString::fromUtf8("a b\\%ä€/[c]=;d"), "x"},
                             {"mainwindow/state", QByteArray("\0\xff)\"\n\x1f"
                                                             "1,",
                                                             8)},
                             {"settings/names", QStringList{"a, b", "", "@c", " d "}},
                             {"settings/nobody", QStringList()},
                             {"settings/mixed", QVariantList{1, "a", QByteArray("b")}},
                             {"settings/color", QColor(1, 2, 3)}};
    const QByteArray older = write(QSettings::IniFormat, values);
    const QByteArray newer = write(getSettingsFormat(), values);
    const QVariantMap expected = read(QSettings::IniFormat, older);
    // A lost key would make the comparisons below say less than they seem to.
    ASSERT_EQ(expected.size(), values.size());
    EXPECT_EQ(read(getSettingsFormat(), older), expected) << older.toStdString();
    EXPECT_EQ(read(QSettings::IniFormat, newer), expected) << newer.toStdString();
    EXPECT_EQ(read(getSettingsFormat(), newer), expected) << newer.toStdString();

    // As if edited by hand: notes, spaces around names, a value continued on the next line, a line
    // without a value, and hexadecimal and octal escapes. Both formats must read it alike.
    const QByteArray typed =
        "; a note\r\na = 1 ; one\r\n\r\n[ settings ]\r\n b=\"x\\\r\ny\" , z\r\nno value\r\n[c]\r\nd=\\x41g\\101";
    EXPECT_EQ(read(getSettingsFormat(), typed), read(QSettings::IniFormat, typed));
}

// The limit of 200 bytes is too small for the 300 characters of the template, so the write fails
// partway. The old file must remain whole, and the change must stay in memory for the next sync.
TEST_F(SettingsFile, StaysAsItWasWhenTheNewOneFindsNoRoom)
{
    const QString path = newPath();
    writeFile(path, "a=1\n");
    QSettings settings(path, getSettingsFormat());
    settings.setValue("template", QString(300, 'x'));
    rlimit former;
    getrlimit(RLIMIT_FSIZE, &former);
    // Lowers the soft limit alone; the hard one is kept, so the former limit can be set again
    // without privileges.
    const rlimit small{200, former.rlim_max};
    // By default this signal ends the process; ignored, it lets the write fail with an error
    // instead.
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    settings.sync();
    // The limit holds for the whole process, so it is lifted before anything else is written.
    setrlimit(RLIMIT_FSIZE, &former);
    EXPECT_EQ(settings.status(), QSettings::AccessError);
    EXPECT_EQ(readFile(path), "a=1\n");

    settings.sync();
    EXPECT_TRUE(readFile(path).contains("template=x")) << "nothing is forgotten";
}
