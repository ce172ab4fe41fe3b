#pragma once

#include <type_traits>

#include "platform/com/Com.h"

namespace dtm {

// Lists the operations of an interface, in the interface's own namespace and without those that it inherits:
//
//   OPERATIONS(IFoo, Bar, Baz);
//
// Implementation then overrides all of them alike, as a proxy needs it.
// clang-format off
#define OPERATIONS(Interface, ...)                                                  \
  struct Interface##Operations {                                                    \
    using Owner = Interface;                                                        \
    EACH_OPERATION(OPERATION_LAYER, __VA_ARGS__)                                    \
    template <typename Base>                                                        \
    using On = EACH_OPERATION(OPERATION_LAYER_BEGIN, __VA_ARGS__) Base              \
               EACH_OPERATION(OPERATION_LAYER_END, __VA_ARGS__);                    \
  };                                                                                \
  constexpr Interface##Operations OperationsOf(const Interface*) { return {}; }     \
  static_assert(true)

// Each operation becomes a class template, which deduces the parameters: the macro knows only the operation's name.
#define OPERATION_LAYER(Name)                                                       \
  template <typename Base, typename = decltype(&Owner::Name)>                       \
  struct Name##Layer;                                                               \
  template <typename Base, typename... Parameters>                                  \
  struct Name##Layer<Base, HRESULT (Owner::*)(Parameters...)> : Base {              \
    using Base::Base;                                                               \
    HRESULT Name(Parameters... arguments) override {                                \
      return this->Forward(&Owner::Name, arguments...);                             \
    }                                                                               \
  };
#define OPERATION_LAYER_BEGIN(Name) Name##Layer<
#define OPERATION_LAYER_END(Name) >

// Repeats a macro for up to 64 names: each scan expands the next one.
#define EACH_OPERATION(Macro, ...) __VA_OPT__(SCAN_64(NEXT_OPERATION(Macro, __VA_ARGS__)))
#define NEXT_OPERATION(Macro, Name, ...) Macro(Name) __VA_OPT__(LATER_OPERATION PARENTHESES (Macro, __VA_ARGS__))
#define LATER_OPERATION() NEXT_OPERATION
#define PARENTHESES ()
#define SCAN_64(...) SCAN_16(SCAN_16(SCAN_16(SCAN_16(__VA_ARGS__))))
#define SCAN_16(...) SCAN_4(SCAN_4(SCAN_4(SCAN_4(__VA_ARGS__))))
#define SCAN_4(...) SCAN_1(SCAN_1(SCAN_1(SCAN_1(__VA_ARGS__))))
#define SCAN_1(...) __VA_ARGS__
// clang-format on

template <typename Interface, typename Base>
struct ImplementationOf {
  using Operations = decltype(OperationsOf(static_cast<const Interface*>(nullptr)));
  using Parents = typename ImplementationOf<ParentOf<Interface>, Base>::Type;
  using Type = typename Operations::template On<Parents>;
};
template <typename Base>
struct ImplementationOf<IUnknown, Base> {
  using Type = Base;
};

// Overrides all operations of an interface for a class that has the interface. Each operation passes a pointer to
// itself and its arguments to the class's Forward. The class stays abstract when the OPERATIONS of the interface lack
// an operation.
template <typename Interface, typename Base>
using Implementation = typename ImplementationOf<Interface, Base>::Type;

OPERATIONS(IDispatch);

}  // namespace dtm
