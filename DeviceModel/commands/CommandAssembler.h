#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "DeviceModel/commands/CommandStore.h"
#include "DeviceModel/parameters/VirtualMemory.h"

namespace dtm {

// The value that a parameter has in its image.
RequestValue GetRequestValue(const CPrimitiveParameter& parameter);

// Turns parameter values into the data of a request, and the data of an answer into parameter values. The caller has
// locked the image. A transaction that the device does not have, and a transaction without data, asks for nothing and
// delivers nothing.
//
// The values of an identifier replace those of the image, also where a value decides which parameters an answer holds.
class CCommandAssembler {
 public:
  explicit CCommandAssembler(const CCommandStore& store) : store_(store) {}

  // Raises for a parameter that the image lacks. Also raises for a write with the online image when `identifier` does
  // not give all values of the request: by now, the device may have other values than the image.
  std::vector<std::uint8_t> AssembleRequest(const CCommandIdentifier& identifier, const CVirtualMemory& image) const;
  // How many bytes the answer must have.
  std::uint32_t GetExpectedResponseLength(const CCommandIdentifier& identifier, const CVirtualMemory& image) const;
  // Returns the parameters that the answer brought. Raises kErrorInvalidData for the answer to another request than
  // `request`, and takes none of its values. Raises kErrorInvalidData also for data that end too early, but takes the
  // values before the end.
  std::vector<ParameterId> DisassembleResponse(const CCommandIdentifier& identifier, CVirtualMemory& image,
                                               std::span<const std::uint8_t> request,
                                               std::span<const std::uint8_t> data) const;
  // The parameters whose values the request carries, and those that the answer will bring.
  std::vector<ParameterId> GetRequestParameters(const CCommandIdentifier& identifier,
                                                const CVirtualMemory& image) const;
  std::vector<ParameterId> GetResponseParameters(const CCommandIdentifier& identifier,
                                                 const CVirtualMemory& image) const;

 private:
  const TransactionDefinition& FindTransaction(const CCommandIdentifier& identifier) const;
  void CheckRepeatedBytes(const CCommandIdentifier& identifier, const CVirtualMemory& image,
                          std::span<const std::uint8_t> request, std::span<const std::uint8_t> data) const;

  const CCommandStore& store_;
};

}  // namespace dtm
