#include "kernel/main/parameter/castclassmanager.h"

#include "kernel/main/parameter/castclass.h"

#include <typeindex>
#include <unordered_map>

namespace zeb::main {

namespace {

template <class Converter>
CastClass* create()
{
    return new Converter;
}

} // namespace

CastClass* CastClassManager::createCastClassForType(const std::type_info& type)
{
    static const std::unordered_map<std::type_index, CastClass* (*)()> creators{
        {typeid(bool), create<BoolCastClass>},
        {typeid(int), create<IntegerCastClass>},
        {typeid(unsigned int), create<UnsignedIntegerCastClass>},
        {typeid(float), create<FloatCastClass>},
        {typeid(double), create<DoubleCastClass>},
        {typeid(QColor), create<QColorCastClass>},
        {typeid(QStringList), create<QStringListCastClass>},
        {typeid(std::vector<QString>), create<QStringVectorCastClass>},
        {typeid(std::vector<double>), create<VectorCastClass<double>>},
        {typeid(std::vector<int>), create<VectorCastClass<int>>},
        {typeid(std::vector<unsigned int>), create<VectorCastClass<unsigned int>>},
    };
    const auto creator = creators.find(type);
    return creator == creators.end() ? nullptr : creator->second();
}

} // namespace zeb::main
