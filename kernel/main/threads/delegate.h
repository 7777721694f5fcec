#pragma once

#include <QString>

#include <boost/function.hpp>

namespace zeb::util {

/// A bound call. It never owns its object.
class AbstractDelegate
{
public:
    virtual ~AbstractDelegate() = default;
    virtual void invoke() = 0;
};

template <class O>
class Delegate0 : public AbstractDelegate
{
public:
    Delegate0(O* object, void (O::*member)())
        : mp_Object(object)
        , mp_Member(member)
    {
    }
    void invoke() override { (mp_Object->*mp_Member)(); }

private:
    O* mp_Object;
    void (O::*mp_Member)();
};

template <class O, class A>
class Delegate : public AbstractDelegate
{
public:
    Delegate(O* object, void (O::*member)(A), A a)
        : mp_Object(object)
        , mp_Member(member)
        , m_A(a)
    {
    }
    void invoke() override { (mp_Object->*mp_Member)(m_A); }

private:
    O* mp_Object;
    void (O::*mp_Member)(A);
    A m_A;
};

template <class O, class A, class B>
class Delegate2 : public AbstractDelegate
{
public:
    Delegate2(O* object, void (O::*member)(A, B), A a, B b)
        : mp_Object(object)
        , mp_Member(member)
        , m_A(a)
        , m_B(b)
    {
    }
    void invoke() override { (mp_Object->*mp_Member)(m_A, m_B); }

private:
    O* mp_Object;
    void (O::*mp_Member)(A, B);
    A m_A;
    B m_B;
};

template <class O, class A, class B, class C, class D>
class Delegate4 : public AbstractDelegate
{
public:
    Delegate4(O* object, void (O::*member)(A, B, C, D), A a, B b, C c, D d)
        : mp_Object(object)
        , mp_Member(member)
        , m_A(a)
        , m_B(b)
        , m_C(c)
        , m_D(d)
    {
    }
    void invoke() override { (mp_Object->*mp_Member)(m_A, m_B, m_C, m_D); }

private:
    O* mp_Object;
    void (O::*mp_Member)(A, B, C, D);
    A m_A;
    B m_B;
    C m_C;
    D m_D;
};

/// Keeps a copy of the text.
template <class O>
class SafeDelegate : public AbstractDelegate
{
public:
    SafeDelegate(O* object, void (O::*member)(const QString&), const QString& text)
        : mp_Object(object)
        , mp_Member(member)
        , m_Text(text)
    {
    }
    void invoke() override { (mp_Object->*mp_Member)(QString(m_Text)); }

private:
    O* mp_Object;
    void (O::*mp_Member)(const QString&);
    QString m_Text;
};

class FunctionDelegate : public AbstractDelegate
{
public:
    explicit FunctionDelegate(boost::function<void()> function)
        : m_Function(std::move(function))
    {
    }
    void invoke() override { m_Function(); }

private:
    boost::function<void()> m_Function;
};

} // namespace zeb::util
