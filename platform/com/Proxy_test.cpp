#include "platform/com/Proxy.h"

#include <gtest/gtest.h>

#include "platform/com/TestApartment.h"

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

  // Greets the other one and gives it back.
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

OPERATIONS(IPlain);
PROXY(IGuest, Meet, Take);
PROXY(IHost, Invite);

// Writes down on which threads it is called and where it ends.
class Guest : public Unknown<IHost, IPlain> {
 public:
  explicit Guest(std::vector<std::thread::id>& threads) : threads_(threads) {}
  ~Guest() override {
    const Apartment::Scope scope;
    const GlobalInterface<IGuest> last(this);
    threads_.push_back(std::this_thread::get_id());
  }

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
  EXPECT_EQ(near_, Threads(2, own_thread_));

  guest_ = {};
  server_->Call([] { return S_OK; });
  EXPECT_EQ(far_, Threads(2, server_thread_));
}

TEST_F(ProxyTest, OffersInheritedOperations) {
  const auto host = guest_.Get().As<IHost>();
  ASSERT_TRUE(host);
  EXPECT_EQ(host->Invite(), S_FALSE);
  EXPECT_EQ(host->Meet(nullptr, nullptr), S_FALSE);
}

TEST_F(ProxyTest, RefusesInterfacesThatCanNotCross) {
  const auto own = MakeCom<Guest>(near_);
  const auto guest = guest_.Get();
  EXPECT_THROW(GlobalInterface<IPlain>(own.Get()), ComError);
  EXPECT_EQ(guest->Take(own.Get()), E_NOINTERFACE);
  EXPECT_FALSE(guest.As<IPlain>());
  {
    const ProxyRegistration<IPlain> loaded;
    EXPECT_EQ(guest->Take(own.Get()), S_OK);
    EXPECT_TRUE(guest.As<IPlain>());
  }
  EXPECT_EQ(guest->Take(own.Get()), E_NOINTERFACE);
}

}  // namespace dtm
