#pragma once

#include <QPixmap>
#include <QString>

namespace zeb::main {

class ProgrammDescription
{
public:
    virtual ~ProgrammDescription();

    /// The program picture, 101 × 361.
    virtual QPixmap getPixmap() const;
    QString getVersion() const;
    QString getBuild() const;
    /// 0 unknown, 1 "x86", 2 "x86_64".
    int getArchitecture() const;
};

} // namespace zeb::main
