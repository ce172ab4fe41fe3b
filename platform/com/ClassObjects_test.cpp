#include "platform/com/ClassObjects.h"

#include <gtest/gtest.h>
#include <random>

#include "platform/TemporaryFolder.h"
#include "platform/com/ClassRegistry.h"
#include "platform/com/ComError.h"
#include "platform/com/Counter_test.h"
#include "platform/com/Library_test.h"
#include "platform/com/Proxy.h"

namespace dtm {

PROXY(ICounter, Add, CreateAnother, StartThread, Post, Leave);

namespace {

class Outer : public Unknown<IClassFactory> {
 public:
  HRESULT CreateInstance(IUnknown*, const Guid&, void**) override { return E_NOTIMPL; }
  HRESULT LockServer(bool) override { return E_NOTIMPL; }
};

class ClassObjects : public testing::Test {
 protected:
  ClassObjects() {
    library_ = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "libClassObjects_test_library.so";
    ClassRegistry::SetFile(folder_.Path() / "classes.txt");
    EXPECT_EQ(RegisterLibrary(library_), S_OK);
  }
  ~ClassObjects() override {
    EXPECT_EQ(UnregisterLibrary(library_), S_OK);
    EXPECT_FALSE(ClassRegistry::Find(ICounter::kClassId));
    FreeUnusedLibraries();
    EXPECT_FALSE(IsLoaded());
  }

  static ComPtr<ICounter> CreateCounter() {
    ComPtr<ICounter> counter;
    EXPECT_EQ(CreateObject(ICounter::kClassId, nullptr, ICounter::kIid, reinterpret_cast<void**>(counter.Out())), S_OK);
    return counter;
  }
  void WaitForUnloading() const {
    for (FreeUnusedLibraries(); IsLoaded(); FreeUnusedLibraries()) std::this_thread::yield();
  }
  bool IsLoaded() const { return dtm::IsLoaded(library_); }

  std::filesystem::path library_;
  TemporaryFolder folder_;
};

}  // namespace

TEST_F(ClassObjects, AreCreatedByNameUsedFromAnotherThreadAndUnloaded) {
  const Apartment::Scope apartment;
  ComPtr<ICounter> counter;
  ASSERT_EQ(CreateObject(u"Test.Counter", nullptr, ICounter::kIid, reinterpret_cast<void**>(counter.Out())), S_OK);

  const GlobalInterface<ICounter> shared(counter.Get());
  std::int32_t sum = 0;
  Thread user([&] {
    const Apartment::Scope own;
    const auto proxy = shared.Get();
    ComPtr<ICounter> another;
    EXPECT_EQ(proxy->CreateAnother(another.Out()), S_OK);
    EXPECT_EQ(proxy->Add(2, another.Get(), &sum), S_OK);
    EXPECT_EQ(another->Add(3, proxy.Get(), &sum), S_OK);
  });
  EXPECT_TRUE(Wait::For(user, Clock::kForever, Pump::kCalls));
  EXPECT_EQ(sum, 5);

  FreeUnusedLibraries();
  EXPECT_TRUE(IsLoaded());
}

TEST_F(ClassObjects, KeepTheirLibraryWhileItsThreadRuns) {
  const auto stop = std::make_shared<Event>(Event::Reset::kManual);
  CreateCounter()->StartThread(stop);
  FreeUnusedLibraries();
  EXPECT_TRUE(IsLoaded());
  stop->Set();
  WaitForUnloading();
}

TEST_F(ClassObjects, KeepTheirLibraryWhileAMessageOfItWaits) {
  const Apartment::Scope apartment;
  int served = 0;
  CreateCounter()->Post(&served);
  FreeUnusedLibraries();
  EXPECT_TRUE(IsLoaded());
  Apartment::PumpMessages();
  EXPECT_EQ(served, 1);
}

TEST_F(ClassObjects, ComeAndGoWithTheirLibrary) {
  const Apartment::Scope apartment;
  std::minstd_rand random;
  std::vector<std::shared_ptr<Event>> stops;
  int posted = 0;
  int served = 0;
  for (int i = 0; i < 1000; ++i) {
    {
      const auto counter = CreateCounter();
      if (random() % 2) posted += Succeeded(counter->Post(&served));
      if (random() % 2) counter->StartThread(stops.emplace_back(std::make_shared<Event>(Event::Reset::kManual)));
    }
    if (random() % 2) FreeUnusedLibraries();
    if (random() % 2) Apartment::PumpMessages();
    if (random() % 4) continue;
    for (const auto& stop : stops) stop->Set();
    stops.clear();
  }
  for (const auto& stop : stops) stop->Set();
  Apartment::PumpMessages();
  EXPECT_EQ(served, posted);
  WaitForUnloading();
}

TEST_F(ClassObjects, KeepTheirLibraryWhileAnotherThreadMayBeLeavingIt) {
  Event left(Event::Reset::kManual);
  {
    const Thread window([&left] {
      auto counter = CreateCounter();
      counter->Leave(counter, left);
    });
    Wait::For(left, Clock::kForever);
    FreeUnusedLibraries();
    EXPECT_TRUE(IsLoaded());
  }
  Clock::SetSpeed(1000);
  WaitForUnloading();
  Clock::SetSpeed(1);
}

TEST_F(ClassObjects, TellWhyTheirLibraryCanNotBeRegistered) {
  const auto broken = folder_.Write("broken.so", "no library");
  EXPECT_EQ(RegisterLibrary(broken), E_FAIL);
  EXPECT_NE(TakeErrorInfo().description.find(u"broken.so"), std::u16string::npos);
  std::filesystem::copy_file(library_, broken, std::filesystem::copy_options::overwrite_existing);
  std::filesystem::resize_file(broken, std::filesystem::file_size(broken) / 2);
  EXPECT_EQ(RegisterLibrary(broken), E_FAIL) << "a copy that was broken off";
  EXPECT_NE(TakeErrorInfo().description.find(u"cut off"), std::u16string::npos);

  ClassRegistry::SetFile(broken / "classes.txt");
  EXPECT_EQ(RegisterLibrary(library_), E_FAIL);
  EXPECT_NE(TakeErrorInfo().description.find(u"broken.so"), std::u16string::npos);
  ClassRegistry::SetFile(folder_.Path() / "classes.txt");
}

TEST_F(ClassObjects, AreRefusedWhereNothingFits) {
  void* object = nullptr;
  EXPECT_EQ(CreateObject(u"Test.Other", nullptr, ICounter::kIid, &object), REGDB_E_CLASSNOTREG);
  EXPECT_EQ(CreateObject(ICounter::kClassId, nullptr, IClassFactory::kIid, &object), E_NOINTERFACE);
  EXPECT_EQ(object, nullptr);

  EXPECT_EQ(CreateObject(u"Test.BrokenCounter", nullptr, ICounter::kIid, &object), E_ACCESSDENIED);
  EXPECT_EQ(TakeErrorInfo().description, u"It is broken");
  FreeUnusedLibraries();
  EXPECT_FALSE(IsLoaded());
}

TEST_F(ClassObjects, LiveInsideAnOuterObject) {
  const auto outer = MakeCom<Outer>();
  EXPECT_EQ(
      CreateObject(ICounter::kClassId, outer.Get(), ICounter::kIid, reinterpret_cast<void**>(ComPtr<ICounter>().Out())),
      CLASS_E_NOAGGREGATION);
  ComPtr<IUnknown> inner;
  ASSERT_EQ(CreateObject(ICounter::kClassId, outer.Get(), IUnknown::kIid, reinterpret_cast<void**>(inner.Out())), S_OK);
  const auto counter = inner.As<ICounter>();
  EXPECT_TRUE(counter.As<IClassFactory>()) << "the outer object answers for the whole";
}

}  // namespace dtm
