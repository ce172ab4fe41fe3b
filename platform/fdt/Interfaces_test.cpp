/*
 * Checks the proxies by calling the operations of FDT_INTERFACES from one apartment on an object
 * that lives in another. CheckOperation builds a tuple with an Argument for each parameter and
 * leaves it with the Receiver. The call then runs through the proxy into Forward, where Take
 * compares what arrived and writes the answers. Back at the caller, CheckAnswer looks at what came
 * out. A last test searches the headers for interfaces without a row.
 */
#include "platform/fdt/Interfaces.h"

#include <any>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <regex>
#include <set>

#include "platform/Format.h"
#include "platform/Text.h"
#include "platform/com/Apartment_test.h"
#include "platform/com/Proxy.h"

namespace dtm {

FDT_INTERFACES(OPERATIONS);

namespace {

// Declared early because Argument makes objects of this class for interface parameters, while the
// class itself needs Argument.
template <typename Interface>
class Receiver;
template <typename Interface>
using Object = Implementation<Interface, Receiver<Interface>>;

// A value that no other argument has.
template <typename Type>
Type Next() {
  // Each Type has a counter of its own that starts at 1, so values differ within a type only. The
  // first text is "text 1".
  static std::uint32_t number = 0;
  ++number;
  if constexpr (std::same_as<Type, std::u16string>) {
    return FormatText(u"text %u", number);
  } else if constexpr (std::is_pointer_v<Type>) {
    // A made-up address: the test compares it and never reads from it.
    return reinterpret_cast<Type>(std::uintptr_t{number});
  } else {
    return static_cast<Type>(number);
  }
}

// One argument of a call: what the caller gives, what the receiver must get and answers, and what the caller must have
// afterwards.
template <typename Type>
struct Argument {
  Type Give() { return sent; }
  void Take(Type received) { EXPECT_EQ(received, sent); }
  void CheckAnswer(Apartment&) {}

  const Type sent = Next<Type>();
};

// An out parameter of a plain type. `answer` starts at zero and `sent` does not, so a value that
// got lost on the way back is noticed. A void pointer falls to the general template and is
// compared as an address.
template <typename Type>
requires(!std::is_void_v<Type> && !std::derived_from<Type, IUnknown>) struct Argument<Type*> {
  Type* Give() { return &answer; }
  void Take(Type* place) { *place = sent; }
  void CheckAnswer(Apartment&) { EXPECT_EQ(answer, sent); }

  const Type sent = Next<Type>();
  Type answer{};
};

template <>
struct Argument<BSTR> {
  BSTR Give() { return sent.Get(); }
  // Compares the texts and not the pointers, as a proxy may pass a copy.
  void Take(BSTR received) { EXPECT_EQ(ViewText(received), sent.View()); }
  void CheckAnswer(Apartment&) {}

  const Bstr sent{Next<std::u16string>()};
};

template <>
struct Argument<BSTR*> {
  BSTR* Give() { return answer.Out(); }
  void Take(BSTR* place) { *place = AllocateText(sent); }
  void CheckAnswer(Apartment&) { EXPECT_EQ(answer.View(), sent); }

  const std::u16string sent = Next<std::u16string>();
  Bstr answer;
};

// An object arrives as a proxy, and back at home it is itself.
template <std::derived_from<IUnknown> Interface>
struct Argument<Interface*> {
  Interface* Give() { return sent.Get(); }
  void Take(Interface* received) {
    EXPECT_NE(received, sent.Get());
    // `received` is only lent for the call, so a reference is kept for CheckAnswer, which runs
    // later in the caller's apartment.
    seen = GlobalInterface<Interface>(received);
  }
  void CheckAnswer(Apartment&) { EXPECT_EQ(seen.Get(), sent); }

  const ComPtr<Interface> sent{MakeCom<Object<Interface>>()};
  GlobalInterface<Interface> seen;
};

template <std::derived_from<IUnknown> Interface>
struct Argument<Interface**> {
  Interface** Give() { return answer.Out(); }
  // Detach passes the only reference to the caller, whose `answer` releases it. `sent` stays
  // behind as a bare address for comparisons.
  void Take(Interface** place) { *place = sent = MakeCom<Object<Interface>>().Detach(); }
  void CheckAnswer(Apartment& receiver) {
    EXPECT_NE(answer.Get(), sent);
    const GlobalInterface<Interface> seen(answer.Get());
    // Only in the receiver's own apartment does the reference lead back to the object itself
    // rather than to a proxy.
    receiver.Call([&] {
      EXPECT_EQ(seen.Get().Get(), sent);
      return S_OK;
    });
  }

  Interface* sent = nullptr;
  ComPtr<Interface> answer;
};

template <>
struct Argument<const Variant&> {
  const Variant& Give() { return sent; }
  void Take(const Variant& received) {
    EXPECT_EQ(received.text, sent.text);
    object.Take(received.object.Get());
  }
  void CheckAnswer(Apartment& receiver) { object.CheckAnswer(receiver); }

  // Must stand before `sent`, whose initializer reads `object.sent`.
  Argument<IUnknown*> object;
  const Variant sent{VarType::kUnknown, 0, Next<std::u16string>(), object.sent};
};

template <>
struct Argument<Variant*> {
  Variant* Give() { return &answer; }
  void Take(Variant* place) {
    place->text = sent;
    object.Take(place->object.Out());
  }
  void CheckAnswer(Apartment& receiver) {
    EXPECT_EQ(answer.text, sent);
    object.answer = std::move(answer.object);
    object.CheckAnswer(receiver);
  }

  const std::u16string sent = Next<std::u16string>();
  Argument<IUnknown**> object;
  Variant answer;
};

// The call that a receiver expects.
template <typename Owner, typename... Parameters>
struct ExpectedCall {
  HRESULT (Owner::*operation)(Parameters...);
  // Points into the running CheckOperation, so it is valid only until that returns.
  std::tuple<Argument<Parameters>...>* arguments;
  HRESULT result;
};

template <typename Interface>
class Receiver : public Unknown<Interface> {
 public:
  // Holds an ExpectedCall of whatever signature is tested at the moment.
  std::any expected;

 protected:
  template <typename Owner, typename... Parameters>
  HRESULT Forward(HRESULT (Owner::*operation)(Parameters...), std::type_identity_t<Parameters>... received) {
    // The cast gives null for another signature. Operations of the same signature, such as Notify1
    // and Notify2, are told apart by the pointer. E_UNEXPECTED is neither of the results that
    // CheckOperation expects, so a mixed-up call fails the test.
    const auto* call = std::any_cast<ExpectedCall<Owner, Parameters...>>(&expected);
    if (!call || call->operation != operation) return E_UNEXPECTED;
    std::apply([&](auto&... argument) { (argument.Take(received), ...); }, *call->arguments);
    return call->result;
  }
};

// An object of another apartment, reached through its proxy.
template <typename Interface>
class Connection {
 public:
  Connection() {
    server_->Call([this] {
      const auto object = MakeCom<Object<Interface>>();
      // A bare pointer, since `shared_` keeps the object alive after this function ends.
      receiver_ = object.Get();
      shared_ = GlobalInterface<Interface>(object.Get());
      return S_OK;
    });
    proxy_ = shared_.Get();
    EXPECT_NE(proxy_.Get(), receiver_);
  }

  // Climbs from the interface to its parents, for example from IFdtDialog to IDispatch and
  // IUnknown, and asks the proxy for each.
  template <typename Parent>
  void CheckAnswersFor() {
    EXPECT_TRUE(proxy_.template As<Parent>()) << ToUtf8(ToString(Parent::kIid));
    if constexpr (!std::same_as<Parent, IUnknown>) CheckAnswersFor<ParentOf<Parent>>();
  }

  template <typename Owner, typename... Parameters>
  void CheckOperation(const char* name, HRESULT (Owner::*operation)(Parameters...)) {
    // S_FALSE shows that a success other than S_OK survives the trip. With E_FAIL, the answers
    // must still arrive.
    for (const HRESULT result : {S_FALSE, E_FAIL}) {
      std::tuple<Argument<Parameters>...> arguments;
      receiver_->expected = ExpectedCall<Owner, Parameters...>{operation, &arguments, result};
      std::apply(
          [&](auto&... argument) {
            EXPECT_EQ((proxy_.Get()->*operation)(argument.Give()...), result) << name;
            (argument.CheckAnswer(*server_.Get()), ...);
          },
          arguments);
    }
  }

 private:
  // Members are destroyed from the last to the first, so the scope outlasts the COM pointers below
  // it.
  const Apartment::Scope scope_;
  Receiver<Interface>* receiver_ = nullptr;
  GlobalInterface<Interface> shared_;
  ComPtr<Interface> proxy_;
  TestApartment server_;
};

}  // namespace

#define CHECK_OPERATION(Name) connection.CheckOperation(#Name, &Owner::Name);
// A row without operations, such as IDTMCore, leaves `Owner` unused. The static_assert takes the
// semicolon that follows each row.
#define TEST_INTERFACE(Interface, ...)           \
  TEST(FdtInterfaces, Interface) {               \
    using Owner [[maybe_unused]] = Interface;    \
    Connection<Interface> connection;            \
    connection.CheckAnswersFor<Interface>();     \
    EACH_OPERATION(CHECK_OPERATION, __VA_ARGS__) \
  }                                              \
  static_assert(true)
FDT_INTERFACES(TEST_INTERFACE);

TEST(FdtInterfaces, HaveAProxyEach) {
  std::set<std::string> rows;
#define ADD_ROW(Interface, ...) rows.insert(#Interface)
  FDT_INTERFACES(ADD_ROW);
  // Finds only direct children of IDispatch. ILanguageTexts derives from IUnknown and so needs no
  // row.
  const std::regex declaration("class (\\w+) : public IDispatch");
  for (const auto& header : std::filesystem::directory_iterator(SOURCE_FOLDER "/platform/fdt")) {
    std::ifstream file(header.path());
    const std::string text{std::istreambuf_iterator(file), {}};
    for (std::sregex_iterator found(text.begin(), text.end(), declaration), end; found != end; ++found) {
      const auto name = found->str(1);
      EXPECT_TRUE(rows.contains(name)) << name << " has no row in FDT_INTERFACES: other threads can't call it";
    }
  }
}

}  // namespace dtm
