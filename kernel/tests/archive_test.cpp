/*
 * Checks gzip files, tar archives, CSV rows and file replacement by writing to temporary folders
 * or memory buffers and comparing what comes back. Generated bytes repeat for the same size and
 * seed, so a test can build its expected content anew. The gzip and tar tools read what the
 * classes wrote and write what they read, so both have to be installed. Damage comes from cutting
 * or changing finished data, and failing writes from a lowered file size limit of the process,
 * which is raised again afterwards.
 */
#include "kernel/io/csvwriter.h"
#include "kernel/io/replacementfile.h"
#include "kernel/io/zgzfile.h"
#include "kernel/io/ztarfile.h"
#include "tests/support/files.h"

#include <QBuffer>
#include <QDir>
#include <QTemporaryDir>

#include <gmock/gmock.h>

#include <csignal>
#include <random>
#include <thread>

#include <sys/resource.h>

using namespace testing;
using zeb::io::CSVWriter;
using zeb::io::ZGZFile;
using zeb::io::ZTarFile;
using zeb::test::readFile;
using zeb::test::runTool;
using zeb::test::writeFile;

namespace {

/// Packs to about a half, and differs everywhere.
QByteArray content(int size, unsigned seed = 1)
{
    QByteArray bytes(size, '\0');
    std::mt19937 random(seed);
    // Sixteen letters, a to p, carry four bits in a byte of eight, hence the packing to a half.
    for (char& byte : bytes)
        byte = char('a' + random() % 16);
    return bytes;
}

QByteArray readGzip(const QString& path)
{
    ZGZFile file(path);
    // The marker keeps a refused file apart from one that is merely empty.
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("not opened");
}

QByteArray entry(ZTarFile& archive, const QString& name)
{
    // The caller owns the device that getFile() returns; a null one means that there is no such
    // entry.
    const std::unique_ptr<QIODevice> device(archive.getFile(name));
    return device ? device->readAll() : QByteArray("no entry");
}

bool add(ZTarFile& archive, const QString& name, const QByteArray& bytes)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    buffer.write(bytes);
    // The buffer is still open for writing only, with its position at the end, so addFile() can't
    // count on a source that is ready to be read.
    return archive.addFile(&buffer, name);
}

class Archives : public Test
{
protected:
    QTemporaryDir m_Directory;
    // Initialised from m_Directory, which therefore has to be declared first.
    const QString m_Path = m_Directory.filePath("archive.gz");
};

} // namespace

TEST_F(Archives, GzipFilesComeBackAndAreReadByOtherPrograms)
{
    constexpr int Block = 1024 * 1024;
    // Nothing, one byte, exactly 1 MiB, one byte more, and 41943057 bytes, which are 40 MiB and
    // 17.
    for (const int size : {0, 1, Block, Block + 1, 40 * Block + 17}) {
        for (const int level : {0, 9}) {
            const QByteArray bytes = content(size);
            ZGZFile file(m_Path);
            file.setCompressionLevel(level);
            ASSERT_TRUE(file.open(QIODevice::WriteOnly));
            // Pieces of 300000 bytes don't line up with 1 MiB: that size takes four writes, the
            // last of 148576 bytes. Size 0 takes none and still has to give a valid gzip file.
            for (int begin = 0; begin < size; begin += 300000)
                ASSERT_GT(file.write(bytes.mid(begin, 300000)), 0);
            // Closed before the error is asked for, so that a failure in the last bytes counts
            // too.
            file.close();
            EXPECT_FALSE(file.hasError());
            EXPECT_TRUE(readGzip(m_Path) == bytes) << size << " bytes, level " << level;
            EXPECT_TRUE(runTool("gzip", {"-dc", m_Path}) == bytes) << size << " bytes, level " << level;
        }
    }
}

TEST_F(Archives, GzipFilesOfOtherProgramsAreRead)
{
    const QByteArray bytes = content(3000000);
    writeFile(m_Directory.filePath("plain"), bytes);
    const QByteArray packed = runTool("gzip", {"-c", m_Directory.filePath("plain")});
    writeFile(m_Path, packed);
    EXPECT_TRUE(readGzip(m_Path) == bytes);
    // Gzip files may be joined end to end, and unpack to their contents in a row.
    writeFile(m_Path, packed + packed);
    EXPECT_TRUE(readGzip(m_Path) == bytes + bytes);
    writeFile(m_Path, packed.left(packed.size() / 2));
    EXPECT_EQ(readGzip(m_Path), "not opened");

    writeFile(m_Path, packed);
    for (const qint64 most : {2000000, 4000000}) {
        ZGZFile file(m_Path);
        file.setUnpackingCheck([most](qint64 size) { return size < most; });
        // The content has 3000000 bytes: the check with 2000000 refuses it and open() fails, the
        // one with 4000000 lets it pass.
        EXPECT_EQ(file.open(QIODevice::ReadOnly), most > bytes.size());
    }
}

TEST_F(Archives, DamagedGzipFilesAreRefused)
{
    ZGZFile file(m_Path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(content(3000000));
    file.close();
    const QByteArray whole = readFile(m_Path);
    // The cuts run from no bytes at all to a single missing one, which belongs to the length at
    // the end of the gzip format.
    for (const int size : {0, 5, 30, 100000, whole.size() - 1}) {
        writeFile(m_Path, whole.left(size));
        EXPECT_FALSE(ZGZFile(m_Path).open(QIODevice::ReadOnly)) << size;
    }
    EXPECT_FALSE(ZGZFile(m_Directory.filePath("missing")).open(QIODevice::ReadOnly));

    QByteArray changed = whole;
    // The file keeps its length, so open() still succeeds and the damage shows only in reading: no
    // bytes, and hasError() set.
    changed[1000] = char(changed[1000] + 1);
    writeFile(m_Path, changed);
    ZGZFile damaged(m_Path);
    ASSERT_TRUE(damaged.open(QIODevice::ReadOnly));
    EXPECT_EQ(damaged.read(100), "");
    EXPECT_TRUE(damaged.hasError());
}

TEST_F(Archives, AFullDiskShows)
{
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Stands in for the full disk: 3000000 bytes pack to about 1500000, beyond the limit of
    // 1000000. The hard limit stays, so that the soft one can be raised again.
    const rlimit small{1000000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    // By default this signal ends the process; ignored, it leaves the write to fail with an error.
    const auto previousHandler = signal(SIGXFSZ, SIG_IGN);

    ZGZFile file(m_Path);
    ZTarFile archive(&file);
    ASSERT_TRUE(archive.open(QIODevice::WriteOnly));
    add(archive, "large", content(3000000));
    // The failure has to show here, whether or not add() reported it.
    EXPECT_FALSE(archive.close());

    signal(SIGXFSZ, previousHandler);
    setrlimit(RLIMIT_FSIZE, &before);
}

TEST_F(Archives, EntriesSurviveWhateverTheirNames)
{
    // In UTF-8 this name takes 609 bytes, as each of the 300 letters needs two; the name field of
    // a tar header holds 100.
    const QString international = QString("models/") + QString(300, QChar(0xe4)) + "\n?";
    const QString longName = QString(200, 'x');
    // The 512 bytes fill exactly one tar block, and the empty entry fills none.
    const std::map<QString, QByteArray> entries = {
        {"scenetree.xml", "<project/>"}, {"empty", ""},          {international, content(2000000)},
        {longName, content(512)},        {"../../outside", "x"},
    };
    ZGZFile file(m_Path);
    ZTarFile archive(&file);
    ASSERT_TRUE(archive.open(QIODevice::ReadWrite));
    for (const auto& [name, bytes] : entries) {
        EXPECT_TRUE(add(archive, name, bytes));
        // Open for both, the archive gives back an entry before it is closed.
        EXPECT_TRUE(entry(archive, name) == bytes) << name.toStdString() << " while writing";
    }
    EXPECT_TRUE(archive.close());

    ASSERT_TRUE(archive.open(QIODevice::ReadOnly));
    for (const auto& [name, bytes] : entries)
        EXPECT_TRUE(entry(archive, name) == bytes) << name.toStdString();
    EXPECT_EQ(archive.getFile("missing"), nullptr);
    EXPECT_FALSE(archive.fileExists("missing"));
    // An archive opened for reading takes no new entries.
    EXPECT_FALSE(add(archive, "more", "x"));

    // Literal quoting prints the line feed and the non-ASCII letters as they are, where other
    // styles would escape them.
    const QByteArray listing = runTool("tar", {"--quoting-style=literal", "-tPf", m_Path});
    for (const auto& [name, bytes] : entries)
        EXPECT_TRUE(listing.contains(name.toUtf8() + '\n')) << name.toStdString();
}

TEST_F(Archives, ArchivesOfOtherProgramsAreRead)
{
    // The last part alone takes 220 bytes in UTF-8, too many for the header's name field, so tar
    // has to use the format's extension for long names.
    const QString longName = QString(70, 'n') + '/' + QString(110, QChar(0xf6));
    ASSERT_TRUE(QDir(m_Directory.path()).mkpath("in/" + longName.section('/', 0, 0)));
    writeFile(m_Directory.filePath("in/" + longName), "long");
    writeFile(m_Directory.filePath("in/short"), content(5000));
    // The two formats store long names in different ways: gnu in an entry of its own, pax in an
    // extended header.
    for (const QString format : {"gnu", "pax"}) {
        runTool("tar", {"--format=" + format, "-C", m_Directory.filePath("in"), "-czf", m_Path, "short", longName});
        ZGZFile file(m_Path);
        ZTarFile archive(&file);
        ASSERT_TRUE(archive.open(QIODevice::ReadOnly));
        EXPECT_EQ(entry(archive, longName), "long") << format.toStdString();
        EXPECT_EQ(entry(archive, "short"), content(5000)) << format.toStdString();
    }
}

TEST_F(Archives, SeveralThreadsReadEntriesInTurns)
{
    QBuffer buffer;
    ZTarFile archive(&buffer);
    ASSERT_TRUE(archive.open(QIODevice::ReadWrite));
    std::vector<std::thread> threads;
    // Each thread has its own seed and reads in small pieces while others may add, so bytes of a
    // wrong entry or position would show in the comparison.
    for (unsigned seed = 0; seed < 4; ++seed)
        threads.emplace_back([&archive, seed] {
            const QString name = QString::number(seed);
            EXPECT_TRUE(add(archive, name, content(300000, seed)));
            const std::unique_ptr<QIODevice> device(archive.getFile(name));
            QByteArray bytes;
            while (!device->atEnd())
                bytes += device->read(1000);
            EXPECT_TRUE(bytes == content(300000, seed));
            // Ten bytes before the end of 300000, so a read of 100 returns just these ten.
            EXPECT_TRUE(device->seek(299990));
            EXPECT_EQ(device->read(100), content(300000, seed).right(10));
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_TRUE(archive.close());
}

TEST_F(Archives, AnEntryOutlivesItsArchiveUnread)
{
    QBuffer buffer;
    // Declared outside the block, so the device is still there when the archive is gone; reading
    // then gives nothing, though four bytes were unread.
    std::unique_ptr<QIODevice> device;
    {
        ZTarFile archive(&buffer);
        ASSERT_TRUE(archive.open(QIODevice::ReadWrite));
        ASSERT_TRUE(add(archive, "a", "text"));
        device.reset(archive.getFile("a"));
    }
    EXPECT_EQ(device->readAll(), "");
}

TEST_F(Archives, AnAbortedEntryIsDropped)
{
    QBuffer buffer;
    ZTarFile archive(&buffer);
    ASSERT_TRUE(archive.open(QIODevice::ReadWrite));
    QBuffer source;
    source.setData(content(5000));
    // With true as third argument addFile() returns false, and the entry that follows must still
    // be readable.
    EXPECT_FALSE(archive.addFile(&source, "aborted", true));
    EXPECT_TRUE(add(archive, "whole", "text"));
    EXPECT_TRUE(archive.close());
    ASSERT_TRUE(archive.open(QIODevice::ReadOnly));
    EXPECT_FALSE(archive.fileExists("aborted"));
    EXPECT_EQ(entry(archive, "whole"), "text");
}

TEST_F(Archives, DamagedArchivesAreRefused)
{
    QBuffer buffer;
    ZTarFile archive(&buffer);
    ASSERT_TRUE(archive.open(QIODevice::WriteOnly));
    ASSERT_TRUE(add(archive, QString(300, 'n'), content(5000)));
    ASSERT_TRUE(archive.close());
    const QByteArray whole = buffer.data();
    // The last cut takes 1024 bytes, the length of the two zero blocks that end a tar archive.
    for (const int size : {100, 600, 1600, 3000, whole.size() - 1024}) {
        // QBuffer ignores setData() while it is open, so each pass relies on the refused open()
        // leaving the buffer closed.
        buffer.setData(whole.left(size));
        EXPECT_FALSE(archive.open(QIODevice::ReadOnly)) << size;
    }
    buffer.setData(content(5000));
    EXPECT_FALSE(archive.open(QIODevice::ReadOnly));
}

TEST_F(Archives, RowsOfACSVFile)
{
    CSVWriter writer(3, m_Path);
    EXPECT_TRUE(writer.writeLine({"a", "b,c", "say \"x\""}));
    EXPECT_TRUE(writer.writeLine({"\u00e4", "two\nlines"}));
    EXPECT_TRUE(writer.writeLine({"1", "2;3", "4", "5"}));
    // The rows reach the path only with close().
    EXPECT_EQ(readFile(m_Path), "");
    EXPECT_TRUE(writer.close());
    // Fields with a comma, quote or line feed are quoted, and quotes inside are doubled. With
    // three columns, the row of two gets an empty third field and the row of four loses its "5".
    EXPECT_EQ(readFile(m_Path), "a,\"b,c\",\"say \"\"x\"\"\"\r\n\u00e4,\"two\nlines\",\r\n1,2;3,4,5\r\n");

    CSVWriter excel(2, m_Path);
    excel.enableNonRFCCompliandExcelMode(true);
    excel.writeLine({"a,b", "c;d"});
    EXPECT_TRUE(excel.close());
    // This mode starts with a UTF-8 byte order mark and separates by semicolons, so now "c;d"
    // needs the quotes and "a,b" doesn't. The literal is split because the a would otherwise count
    // as another hex digit of the escape before it.
    EXPECT_EQ(readFile(m_Path), "\xef\xbb\xbf"
                                "a,b;\"c;d\"\r\n");

    CSVWriter nowhere(1, m_Directory.filePath("missing/file.csv"));
    EXPECT_FALSE(nowhere.writeLine({"a"}));
    EXPECT_FALSE(nowhere.close());
}

TEST(Replacing, LeavesTheOldFileUnlessEverythingWasWritten)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("file");
    // Ignores the result of write(), so replaceFile() has to notice a failed write by itself.
    const auto replaceWith = [&](const QByteArray& bytes, bool isGood) {
        return zeb::io::replaceFile(path, [&](QIODevice& file) {
            file.write(bytes);
            return isGood;
        });
    };
    EXPECT_TRUE(replaceWith("old", true));
    EXPECT_FALSE(replaceWith("new", false));

    // A writer that does not look at its errors, with bytes that stay in the buffer and with more.
    rlimit former;
    getrlimit(RLIMIT_FSIZE, &former);
    const rlimit small{100, former.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    // The second attempt runs only when the first was refused, so a success of either one makes
    // this true.
    const bool isReplaced = replaceWith(content(200), true) || replaceWith(content(100000), true);
    // Raised before the checks, whose messages may go to a file as well.
    setrlimit(RLIMIT_FSIZE, &former);
    EXPECT_FALSE(isReplaced);
    EXPECT_EQ(readFile(path), "old");
    // The refused attempts leave no other file behind in the folder.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{"file"});
}
