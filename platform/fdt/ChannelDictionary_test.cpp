/*
 * Uses the dictionary as a client would: registers the built library, creates the object by its
 * class id and calls it through both interfaces.
 */
#include <gtest/gtest.h>

#include "platform/TemporaryFolder.h"
#include "platform/com/ClassObjects.h"
#include "platform/com/ClassRegistry.h"
#include "platform/com/ComError.h"
#include "platform/fdt/DtmInterfaces.h"
#include "platform/fdt/SatelliteInterfaces.h"

namespace dtm {

namespace {

class Channel : public Unknown<IUnknown> {};

class ChannelDictionary : public testing::Test {
 protected:
  ChannelDictionary() {
    // Must come before the registration, which then goes to a file in the temporary folder.
    ClassRegistry::SetFile(folder_.Path() / "classes.txt");
    // On Linux this link leads to the running program, and the library must lie in the same
    // folder.
    const auto library = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "libChannelDictionary.so";
    Check(RegisterLibrary(library));
    Check(CreateObject(IChannelDictionary::kClassId, nullptr, IChannelDictionary::kIid,
                       reinterpret_cast<void**>(dictionary_.Out())));
    channels_ = dictionary_.As<IFdtChannelCollection>();
  }

  void Add(std::u16string_view id, const ComPtr<Channel>& channel) {
    EXPECT_EQ(dictionary_->Add(Bstr(id).Get(), channel.Get()), S_OK);
  }
  // Gives up its own reference on return, so the pointer serves only for comparison while the test
  // still holds the channel.
  IUnknown* Find(const Variant& id) {
    ComPtr<IUnknown> channel;
    const HRESULT result = channels_->GetItem(id, channel.Out());
    EXPECT_EQ(Succeeded(result), static_cast<bool>(channel));
    return channel.Get();
  }
  std::int32_t Count() {
    // No valid count, so a call that leaves it unset is noticed.
    std::int32_t count = -1;
    EXPECT_EQ(channels_->GetCount(&count), S_OK);
    return count;
  }

  TemporaryFolder folder_;
  ComPtr<IChannelDictionary> dictionary_;
  ComPtr<IFdtChannelCollection> channels_;
};

}  // namespace

TEST_F(ChannelDictionary, FindsChannelsByIdAndByNumber) {
  const auto first = MakeCom<Channel>();
  const auto second = MakeCom<Channel>();
  Add(u"HART", first);
  Add(u"Relays", second);
  // The id decides, even though the channel is another one. The count below stays at 2.
  EXPECT_EQ(dictionary_->Add(Bstr(u"HART").Get(), second.Get()), E_INVALIDARG);
  EXPECT_EQ(Count(), 2);
  EXPECT_EQ(Find(Variant::Of(std::u16string(u"HART"))), first.Get());
  EXPECT_EQ(Find(Variant::Of(1)), first.Get());
  EXPECT_EQ(Find(Variant::Of(2)), second.Get());
  // Wrong case, the numbers on either side of 1 and 2, a negative one, and types that are neither
  // text nor integer.
  for (const auto& unknown : {Variant::Of(std::u16string(u"hart")), Variant::Of(0), Variant::Of(3), Variant::Of(-1),
                              Variant::Of(true), Variant()}) {
    EXPECT_EQ(Find(unknown), nullptr);
  }
  EXPECT_EQ(dictionary_->Clear(), S_OK);
  EXPECT_EQ(Count(), 0);
}

}  // namespace dtm
