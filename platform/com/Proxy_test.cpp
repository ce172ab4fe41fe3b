/*
 * Tests calls between apartments through interface proxies: where an object runs, which interfaces
 * may cross, and what a caller gets once an apartment has ended. The fixture opens an apartment on
 * the test thread and lends a guest from a server apartment; guests note the thread of each call
 * in vectors that the tests compare. The last two tests build their own apartments instead. Meet
 * without a partner returns S_FALSE, so this result, and not S_OK, proves that a nested call
 * arrived.
 */
#include "platform/com/Proxy.h"

#include <gtest/gtest.h>
#include <random>

#include "platform/com/Apartment_test.h"
#include "platform/com/Host_test.h"

namespace dtm {

namespace {

class IPlain : public IUnknown {
 public:
  static constexpr Guid kIid{0x5B1C5E0C, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};

 protected:
  ~IPlain() = default;
};

class IGuest : public IUnknown {
 public:
  static constexpr Guid kIid{0x5B1C5E0D, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};

  // Calls `other` and gives it back in `same`.
  virtual HRESULT Meet(IGuest* other, IGuest** same) = 0;
  virtual HRESULT Take(IPlain* plain) = 0;

 protected:
  ~IGuest() = default;
};

class IHost : public IGuest {
 public:
  using Parent = IGuest;
  static constexpr Guid kIid{0x5B1C5E0F, 0x11, 0x4D, {1, 2, 3, 4, 5, 6, 7, 8}};

  virtual HRESULT Invite() = 0;

 protected:
  ~IHost() = default;
};

// Only the operations are described, without a registration, so proxy::Find has no factory for
// IPlain until a test creates a ProxyRegistration itself.
OPERATIONS(IPlain);
PROXY(IGuest, Meet, Take);
PROXY(IHost, Invite);

// Writes down on which threads it is called and where it ends.
class Guest : public Unknown<IHost, IPlain> {
 public:
  explicit Guest(std::vector<std::thread::id>& threads) : threads_(threads) {}
  // Lends the object once more while it ends. Inner::Release has set the count back to 1 before
  // the delete, so a reference taken and given back here brings it to 2 and to 1 again, not to 0,
  // which would delete the object twice.
  ~Guest() override {
    const Apartment::Scope scope;
    const GlobalInterface<IGuest> last(this);
    threads_.push_back(std::this_thread::get_id());
  }

  // With a partner, makes one nested call with nulls, which ends the recursion and supplies
  // S_FALSE. The caller must release what it gets in `same`.
  HRESULT Meet(IGuest* other, IGuest** same) override {
    threads_.push_back(std::this_thread::get_id());
    if (!other) return S_FALSE;
    *same = ComPtr(other).Detach();
    return other->Meet(nullptr, nullptr);
  }
  HRESULT Take(IPlain* plain) override { return plain ? S_OK : E_POINTER; }
  HRESULT Invite() override { return S_FALSE; }

 private:
  std::vector<std::thread::id>& threads_;
};

// QueryInterface always succeeds, and gives a null pointer for an interface that the object does not have.
class Optimist final : public IGuest {
 public:
  HRESULT QueryInterface(const Guid& iid, void** object) override {
    *object = iid == IUnknown::kIid || iid == IGuest::kIid ? this : nullptr;
    return S_OK;
  }
  std::uint32_t AddRef() override { return 1; }
  std::uint32_t Release() override { return 1; }
  HRESULT Meet(IGuest*, IGuest**) override { return S_OK; }
  HRESULT Take(IPlain*) override { return S_OK; }
};

// Calls its best friend when it ends, and lends the friend out.
class Friend : public Unknown<IGuest> {
 public:
  using Lent = std::vector<GlobalInterface<IGuest>>;
  Friend(std::vector<HRESULT>& visits, Lent& lent) : visits_(visits), lent_(lent) {}
  // The friend may have ended before; the call is then expected to return RPC_E_DISCONNECTED. The
  // result of Get is used without a check, so it must not be null even then.
  ~Friend() override {
    const auto other = best_friend.Get();
    visits_.push_back(other->Meet(nullptr, nullptr));
    lent_.emplace_back(other.Get());
  }

  HRESULT Meet(IGuest*, IGuest**) override { return S_FALSE; }
  HRESULT Take(IPlain*) override { return E_NOTIMPL; }

  GlobalInterface<IGuest> best_friend;

 private:
  std::vector<HRESULT>& visits_;
  Lent& lent_;
};

// Makes sure that only its own thread touches it.
class Walker : public Unknown<IGuest> {
 public:
  Walker() { ++alive; }
  ~Walker() override {
    EXPECT_EQ(std::this_thread::get_id(), home_);
    --alive;
  }

  HRESULT Meet(IGuest* other, IGuest** same) override {
    EXPECT_EQ(std::this_thread::get_id(), home_);
    if (!other) return S_FALSE;
    *same = ComPtr(other).Detach();
    return other->Meet(nullptr, nullptr);
  }
  HRESULT Take(IPlain*) override { return E_NOTIMPL; }

  static inline std::atomic<int> alive = 0;
  // Keeps the host as long as the walker lives, which may be longer than the test's local pointer:
  // that one goes before the apartment's scope.
  std::shared_ptr<TestHost> host;

 private:
  const std::thread::id home_ = std::this_thread::get_id();
};

// With no time to wait, Wait::Until makes one pass at most: a successful ServeOne or else one
// Sleep. The event is never set, so only the deadline ends the wait.
void ServeWhatCame() {
  Event never(Event::Reset::kManual);
  Wait::For(never, {}, Pump::kMessages);
}

class ProxyTest : public testing::Test {
 protected:
  ProxyTest() {
    server_->Call([this] {
      server_thread_ = std::this_thread::get_id();
      guest_ = GlobalInterface<IGuest>(MakeCom<Guest>(far_).Get());
      return S_OK;
    });
  }

  using Threads = std::vector<std::thread::id>;
  const Apartment::Scope scope_;
  const std::thread::id own_thread_ = std::this_thread::get_id();
  std::thread::id server_thread_;
  Threads far_;
  Threads near_;
  GlobalInterface<IGuest> guest_;
  // Declared last to be destroyed first: the guest writes into far_ when it ends, so far_ must
  // still exist when the server goes.
  TestApartment server_;
};

}  // namespace

TEST_F(ProxyTest, CallsEveryObjectOnItsOwnThread) {
  {
    const auto own = MakeCom<Guest>(near_);
    ComPtr<IGuest> same;
    EXPECT_EQ(guest_.Get()->Meet(own.Get(), same.Out()), S_FALSE);
    EXPECT_EQ(same, ComPtr<IGuest>(own.Get())) << "at home an object is itself";
  }
  // One entry comes from the nested Meet, the other from the destructor at the end of the block.
  EXPECT_EQ(near_, Threads(2, own_thread_));

  guest_ = {};
  // The empty call makes this thread wait for the server, so that the guest's end, set off by the
  // line above, is in far_ before the comparison.
  server_->Call([] { return S_OK; });
  EXPECT_EQ(far_, Threads(2, server_thread_));
}

TEST_F(ProxyTest, OffersInheritedOperations) {
  const auto host = guest_.Get().As<IHost>();
  ASSERT_TRUE(host);
  EXPECT_EQ(host->Invite(), S_FALSE);
  EXPECT_EQ(host->Meet(nullptr, nullptr), S_FALSE);
}

// The object's thread may stand in a call to this thread, or still have to come to it.
TEST_F(ProxyTest, LetsAnObjectsThreadWorkWithoutWaitingForIt) {
  const auto reference = ObjectReference::Lend(guest_.Get().Get(), IGuest::kIid);
  Threads worked;
  Event is_done(Event::Reset::kAutomatic);
  const auto work = [&] {
    worked.push_back(std::this_thread::get_id());
    is_done.Set();
  };
  Event go_on(Event::Reset::kManual);
  server_->Post([&] { Wait::For(go_on, Clock::kForever); });
  reference->Post(work);
  EXPECT_FALSE(Wait::For(is_done, {}));
  go_on.Set();
  EXPECT_TRUE(Wait::For(is_done, Clock::kForever));

  // The server waits in a call to this thread, which in turn waits for work on the server. This
  // ends only if the server runs posted work during its own outgoing call. `own` is captured here,
  // before the lambda runs on the server.
  server_->Call([&, own = Apartment::Current()] {
    return own->Call([&] {
      reference->Post(work);
      return Wait::For(is_done, Clock::kForever) ? S_OK : E_FAIL;
    });
  });
  EXPECT_EQ(worked, Threads(2, server_thread_));
}

TEST_F(ProxyTest, RefusesInterfacesThatCanNotCross) {
  const auto own = MakeCom<Guest>(near_);
  const auto guest = guest_.Get();
  EXPECT_THROW(GlobalInterface<IPlain>(own.Get()), ComError);
  // Passage::IsOpen refuses this before anything is sent. The S_OK below also shows that a pointer
  // arrived, as Guest::Take returns E_POINTER for null.
  EXPECT_EQ(guest->Take(own.Get()), E_NOINTERFACE);
  EXPECT_FALSE(guest.As<IPlain>());
  {
    const ProxyRegistration<IPlain> loaded;
    EXPECT_EQ(guest->Take(own.Get()), S_OK);
    EXPECT_TRUE(guest.As<IPlain>());
  }
  EXPECT_EQ(guest->Take(own.Get()), E_NOINTERFACE);
}

TEST_F(ProxyTest, HasNoInterfaceThatItsObjectAnswersWithANullPointer) {
  Optimist optimist;
  const GlobalInterface<IGuest> lent(&optimist);
  server_->Call([&lent] {
    const auto guest = lent.Get();
    EXPECT_FALSE(guest.As<IHost>());
    ComPtr<IGuest> same;
    EXPECT_EQ(guest->Meet(nullptr, same.Out()), S_OK);
    EXPECT_FALSE(same);
    return S_OK;
  });
}

TEST(EndingApartment, LetsItsObjectsGoOneByOne) {
  std::vector<HRESULT> visits;
  Friend::Lent lent;
  {
    const Apartment::Scope scope;
    const auto first = MakeCom<Friend>(visits, lent);
    const auto second = MakeCom<Friend>(visits, lent);
    first->best_friend = lent.emplace_back(second.Get());
    second->best_friend = lent.emplace_back(first.Get());
  }
  // The friend that ends first still reaches the other and gets S_FALSE; the other then finds its
  // friend gone.
  EXPECT_EQ(visits, (std::vector<HRESULT>{S_FALSE, RPC_E_DISCONNECTED}));
  // The thread is the same but the apartment is new, so the old objects stay disconnected. `lent`
  // has four entries by now: two from above and two from the destructors.
  const Apartment::Scope scope;
  for (const auto& guest : lent) EXPECT_EQ(guest.Get()->Meet(nullptr, nullptr), RPC_E_DISCONNECTED);
}

// Apartments that come and go, some with a host, lend each other objects, which call each other in any order, and leave
// each other messages.
TEST(EndingApartment, DoesNoHarmToThoseThatCallIt) {
  std::mutex mutex;
  GlobalInterface<IGuest> lent[4];
  std::shared_ptr<Apartment> apartments[4];
  std::vector<std::unique_ptr<Thread>> threads;
  std::atomic<int> met = 0;
  for (unsigned seed = 0; seed < 4; ++seed) {
    threads.push_back(std::make_unique<Thread>([&, seed] {
      std::minstd_rand random(seed);
      // Puts `own` into a random slot and returns what was there, so the old entry is let go by
      // the caller, after the mutex is released.
      const auto exchange = [&](GlobalInterface<IGuest> own) {
        const std::lock_guard lock(mutex);
        std::swap(own, lent[random() % std::size(lent)]);
        return own;
      };
      const auto leave_message = [&] {
        std::unique_lock lock(mutex);
        auto other =
            std::exchange(apartments[random() % std::size(apartments)], Apartment::Current()->shared_from_this());
        lock.unlock();
        if (other) other->Post(ServeWhatCame);
      };
      for (int i = 0; i < 500; ++i) {
        const Apartment::Scope scope;
        const auto host = random() % 2 ? std::make_shared<TestHost>() : nullptr;
        for (auto steps = random() % 8; steps > 0; --steps) {
          const auto own = MakeCom<Walker>();
          own->host = host;
          leave_message();
          const auto other = exchange(GlobalInterface<IGuest>(own.Get()));
          ComPtr<IGuest> same;
          const auto guest = other.Get();
          const auto result = guest ? guest->Meet(own.Get(), same.Out()) : RPC_E_DISCONNECTED;
          EXPECT_TRUE(result == S_FALSE || result == RPC_E_DISCONNECTED) << result;
          met += result == S_FALSE;
          if (random() % 4 == 0) ServeWhatCame();
          if (result == S_FALSE) exchange(GlobalInterface<IGuest>(guest.Get()));
        }
      }
    }));
  }
  // The destructor of each Thread waits for its function to end. The slots may still hold
  // references afterwards, but their apartments have ended, so no walker may be left.
  threads.clear();
  EXPECT_GT(met, 0);
  EXPECT_EQ(Walker::alive, 0);
}

}  // namespace dtm
